/*
 * Draws the coloured header of the link health screen from the health it is given, without state
 * of its own. The work mode picks the title and large icon, the datalink picks the small icon and
 * its text, and a badge appears when a signal level is known. Without health it falls back to a
 * dash and "Not connected".
 */
import type { SvgIconComponent } from '@mui/icons-material'
import AltRouteRounded from '@mui/icons-material/AltRouteRounded'
import BluetoothRounded from '@mui/icons-material/BluetoothRounded'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import ExploreRounded from '@mui/icons-material/ExploreRounded'
import LinkOffRounded from '@mui/icons-material/LinkOffRounded'
import PublicRounded from '@mui/icons-material/PublicRounded'
import RadioRounded from '@mui/icons-material/RadioRounded'
import SettingsInputAntennaRounded from '@mui/icons-material/SettingsInputAntennaRounded'
import TimerOutlined from '@mui/icons-material/TimerOutlined'
import WifiRounded from '@mui/icons-material/WifiRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { BackButton } from '../../../app/ui/Screen.tsx'
import { SignalBars } from '../../../app/ui/SignalBars.tsx'
import { colors } from '../../../app/ui/theme.tsx'
import type { LinkHealth } from './linkHealth.ts'

/**
 * Keyed by the upper-case name in LinkHealth.datalink. Names not listed, including the empty one,
 * get the broken link icon, even where the text beside it shows a name.
 */
const datalinkIcons = new Map<string, SvgIconComponent>([
  ['BLUE', BluetoothRounded],
  ['DUAL', AltRouteRounded],
  ['NETWORK', PublicRounded],
  ['EXT', SettingsInputAntennaRounded],
  ['UHF', RadioRounded],
  ['WIFI', WifiRounded],
])

/**
 * The empty key stands for a receiver that has not told a usable mode and for no receiver at all,
 * so the lookup below finds an entry in both cases.
 */
const workModes = {
  ROVER: { title: tr('ROVER', 'روور'), icon: ExploreRounded },
  BASE: { title: tr('BASE', 'بیس'), icon: CellTowerRounded },
  STATIC: { title: tr('STATIC', 'استاتیک'), icon: TimerOutlined },
  '': { title: '—', icon: ExploreRounded },
}

/** The receiver's work mode and datalink in large letters, with the way back. */
export function SummaryHeader({ health }: { health: LinkHealth | undefined }) {
  const t = useText()
  const { title, icon: ModeIcon } = workModes[health?.workMode ?? '']
  const DatalinkIcon = datalinkIcons.get(health?.datalink ?? '') ?? LinkOffRounded
  // The datalink text is already worded for the work mode, so it is only translated here.
  const datalinkText = health ? t(health.datalinkText) : t(tr('Not connected', 'متصل نیست'))
  // The top padding adds the safe area inset, which keeps the content clear of a notch or status
  // bar. The badge is tested against undefined, since a level of 0 is a real value and must still
  // show.
  return (
    <Box
      component="header"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1.25,
        px: 0.5,
        pt: 'calc(12px + env(safe-area-inset-top))',
        pb: 1.5,
        color: '#fff',
        background: `linear-gradient(135deg, ${colors.primary}, color-mix(in srgb, ${colors.primary} 78%, white))`,
      }}
    >
      <BackButton />
      <SettingsIconBadge icon={ModeIcon} size={48} color="#fff" background="rgba(255, 255, 255, 0.18)" />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography component="h1" sx={{ fontWeight: 800, fontSize: '1.5rem', lineHeight: 1.25 }}>
          {t(title)}
        </Typography>
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
          <DatalinkIcon aria-hidden sx={{ fontSize: 18 }} />
          <Typography noWrap>{datalinkText}</Typography>
        </Box>
      </Box>
      {health?.signalPercent !== undefined && <SignalLevelBadge percent={health.signalPercent} />}
    </Box>
  )
}

/**
 * One bar for each full 25 percent: 87 fills 3 bars, 100 fills 4, and 24 fills none. The number is
 * kept left to right in Persian as well.
 */
function SignalLevelBadge({ percent }: { percent: number }) {
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 0.75,
        mx: 1,
        px: 1.25,
        py: 0.75,
        borderRadius: '12px',
        bgcolor: 'rgba(255, 255, 255, 0.18)',
      }}
    >
      <SignalBars filled={Math.floor(percent / 25)} color="#fff" emptyColor="rgba(255, 255, 255, 0.35)" />
      <Box component="span" dir="ltr" sx={{ fontWeight: 700 }}>
        {percent}%
      </Box>
    </Box>
  )
}
