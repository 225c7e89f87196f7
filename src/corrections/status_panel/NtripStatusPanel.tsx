/*
 * Shows how the stream from the active caster is doing and lets the user start or stop it. The
 * stores for profile, status and stream are boiled down to a trouble and a problem text for the
 * shared status card, which adds its own judgement from the time of the last data. Below the
 * card's content stand the base that the stream names and one button.
 */
import Link from '@mui/icons-material/Link'
import LinkOff from '@mui/icons-material/LinkOff'
import Place from '@mui/icons-material/PlaceOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import { useNotified, useText, useValue } from '../../app/ui/hooks.tsx'
import { Ltr, tint } from '../../app/ui/theme.tsx'
import { useLiveNumber, useLiveText } from '../../receiver/link/useLiveValue.tsx'
import { receiverNeedsRtcm3 } from '../correctionBlocks.ts'
import { startNtripCorrections, stopCorrections } from '../correctionControl.ts'
import {
  correctionProtocol,
  correctionStatusText,
  correctionStream,
  correctionsExpected,
  isNtripRunning,
  ntripStatus,
} from '../correctionState.ts'
import { ntripProfileDisplayName, ntripProfileStore } from '../ntripProfiles.ts'
import { phoneCorrectionByteCount, phoneCorrectionLastDataMs } from '../phoneCorrections.ts'
import { ReceiverStatusPanel } from './ReceiverStatusPanel.tsx'

/**
 * Kept outside the component so that the holders stay the same ones; the card subscribes to them
 * itself, and a new count holder would make it begin a new rate history.
 */
const relay = { count: phoneCorrectionByteCount, lastDataMs: phoneCorrectionLastDataMs }

/** How the corrections from the active caster are doing, with the button that starts and ends them. */
export function NtripStatusPanel() {
  const profile = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  // The results of these two calls are dropped: they are here to render the panel again on a
  // change, since isNtripRunning() is no hook.
  useValue(correctionsExpected)
  useValue(correctionProtocol)
  const isRunning = isNtripRunning()
  const fault = useValue(ntripStatus).kind
  const status = useValue(correctionStatusText)
  const needsRtcm3 = useValue(receiverNeedsRtcm3)
  // While data comes from the caster, its silence says more than its name.
  const isReceiving = useValue(correctionStream).phase === 'receiving' && !needsRtcm3
  // A stopped stream is 'off' even if the status still holds a fault. Of the faults only
  // 'authFailed' keeps its name; the others become 'failed', which makes the card say 'stalled' at
  // once instead of granting the usual start-up time.
  return (
    <ReceiverStatusPanel
      compact
      workMode="roverPhoneInternet"
      title={profile ? ntripProfileDisplayName(profile) : tr('NTRIP Not Connected', 'NTRIP متصل نیست')}
      mountpoint={profile?.mountpoint.trim()}
      relay={relay}
      trouble={!isRunning ? 'off' : fault === 'none' ? undefined : fault === 'authFailed' ? fault : 'failed'}
      problem={isReceiving ? undefined : status}
      trailing={
        <Box sx={{ display: 'grid', gap: 1.25 }}>
          {isReceiving && <CorrectionBaseStationPanel />}
          <NtripStartStopControl isRunning={isRunning} hasProfile={profile !== undefined} />
        </Box>
      }
    />
  )
}

function NtripStartStopControl({ isRunning, hasProfile }: { isRunning: boolean; hasProfile: boolean }) {
  const t = useText()

  function connect(): void {
    // Gives back a text only when the start is turned down.
    const problem = startNtripCorrections()
    if (problem) showMessage(problem, { kind: 'error' })
  }

  if (isRunning) {
    return (
      <Button
        variant="outlined"
        startIcon={<LinkOff />}
        onClick={stopCorrections}
        sx={{ color: '#fff', borderColor: tint('#fff', 45), bgcolor: tint('#fff', 10) }}
      >
        {t(tr('Disconnect', 'قطع اتصال'))}
      </Button>
    )
  }
  // Comes after the running case, so a stream can still be stopped when no profile is active.
  if (!hasProfile) return null
  return (
    <Button
      variant="contained"
      startIcon={<Link />}
      onClick={connect}
      sx={{ color: 'text.primary', bgcolor: '#fff', '&:hover': { bgcolor: '#fff' } }}
    >
      {t(tr('Connect', 'اتصال'))}
    </Button>
  )
}

/** The base that the stream tells of; nothing until it has. */
export function CorrectionBaseStationPanel() {
  const t = useText()
  const latDeg = useLiveNumber('ntrip_base_lat')
  const lonDeg = useLiveNumber('ntrip_base_lon')
  const heightM = useLiveNumber('ntrip_base_height_m')
  const station = useLiveText('ntrip_base_station_id')
  // Compared with undefined because 0 is a valid latitude and longitude.
  if (latDeg === undefined || lonDeg === undefined) return null
  // The isolate characters keep "#12" running left to right within the Persian words.
  const name =
    station === ''
      ? tr('Base station', 'ایستگاه مبنا')
      : tr(`Base station #${station}`, `ایستگاه مبنا \u2066#${station}\u2069`)
  // The height may be missing on its own. With 1190.26 the line ends in "  ·  1190.3 m"; its
  // double spaces survive through `whiteSpace: 'pre'`.
  const height = heightM === undefined ? '' : `  ·  ${heightM.toFixed(1)} m`
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 1 }}>
      <Place aria-hidden sx={{ fontSize: 18, color: tint('#fff', 72) }} />
      <Typography
        variant="body2"
        sx={{ flex: 1, whiteSpace: 'nowrap', fontWeight: 600, color: tint('#fff', 80) }}
      >
        {t(name)}
      </Typography>
      <Ltr inline>
        <Typography variant="body2" component="span" sx={{ whiteSpace: 'pre' }}>
          {`${latDeg.toFixed(6)}, ${lonDeg.toFixed(6)}${height}`}
        </Typography>
      </Ltr>
    </Box>
  )
}
