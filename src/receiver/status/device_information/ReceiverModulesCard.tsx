/*
 * Shows a card with one tile for each hardware module that the live text `device_modules` names,
 * and a count of the fitted ones in its title row. readReceiverModules turns the text into
 * modules, and the card passes each to a ReceiverModuleRow. Whether `fitted` is undefined decides
 * both the count and the whole look of a tile, so the two agree. Icon and accent come from the
 * module's raw key, with a neutral pair for keys that the table doesn't know.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded'
import ExtensionRounded from '@mui/icons-material/ExtensionRounded'
import MemoryRounded from '@mui/icons-material/MemoryRounded'
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded'
import SatelliteAltRounded from '@mui/icons-material/SatelliteAltRounded'
import ScreenRotationRounded from '@mui/icons-material/ScreenRotationRounded'
import SdCardRounded from '@mui/icons-material/SdCardRounded'
import SimCardRounded from '@mui/icons-material/SimCardRounded'
import StorageRounded from '@mui/icons-material/StorageRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import { useLiveText } from '../../link/useLiveValue.tsx'
import { DeviceInfoRowsBlock, DeviceInfoSectionCard, StatusPill } from './infoBlocks.tsx'
import { type ReceiverModule, readReceiverModules } from './modules.ts'

/**
 * Found by the key from the receiver's text, so the spelling must match it exactly, including the
 * space and the case in 'SD card'. The accent colours a fitted module's border, background and
 * badge.
 */
const looks = new Map<string, [icon: SvgIconComponent, accent: string]>([
  ['GNSS', [SatelliteAltRounded, '#3F6FE0']],
  ['Radio', [CellTowerRounded, '#E0782F']],
  ['SIM', [SimCardRounded, '#2E9E5B']],
  ['IMU', [ScreenRotationRounded, '#8A4FD8']],
  ['Storage', [StorageRounded, '#1E9BB5']],
  ['SD card', [SdCardRounded, '#B5761E']],
])

/** Which hardware is built in; nothing for receivers that don't tell. */
export function ReceiverModulesCard() {
  // Undefined and an empty list differ here. Without any readable pair there is no card at all,
  // while a text with nothing but 'GNSS firmware=6.1' gives an empty list, and the card then shows
  // 0 / 0 and no rows.
  const modules = readReceiverModules(useLiveText('device_modules'))
  if (!modules) return null
  // A module that the receiver lists as 'None' stays in the list with `fitted` undefined, so it
  // counts in the total only. With a GNSS board, a laser and no radio the pill reads 2 / 3.
  const fittedCount = modules.filter((module) => module.fitted !== undefined).length
  return (
    <DeviceInfoSectionCard
      icon={MemoryRounded}
      title={tr('Modules', 'ماژول‌ها')}
      gradient={['#3F6FE0', '#8A4FD8']}
      trailing={
        <StatusPill
          text={tr(
            `${fittedCount} / ${modules.length} FITTED`,
            `${fittedCount} از ${modules.length} نصب شده`,
          )}
          color={colors.primary}
        />
      }
    >
      {modules.length > 0 && (
        <DeviceInfoRowsBlock>
          {modules.map((module, index) => (
            <ReceiverModuleRow key={index} module={module} />
          ))}
        </DeviceInfoRowsBlock>
      )}
    </DeviceInfoSectionCard>
  )
}

/**
 * Draws one module in either of two looks: accent colours for a fitted one, greys for one that
 * isn't.
 */
function ReceiverModuleRow({ module }: { module: ReceiverModule }) {
  const t = useText()
  // `key` only finds the look; `label` is what the user reads, in the page's language.
  const { key, label, fitted, firmware } = module
  // A module with an unknown key, such as 'Laser', still gets a full tile, with the general icon
  // and a grey-blue accent.
  const [Icon, accent] = looks.get(key) ?? [ExtensionRounded, '#607D8B']
  // Compared with undefined, just as in the card's count, and not tested for truth. Changing one
  // of the two places alone would let the count and the tiles disagree.
  const isFitted = fitted !== undefined
  // The mark and the badge are hidden from screen readers. Nothing is lost by that, because the
  // text below names the fitted part or says that there is none. The firmware chip depends on
  // `firmware` alone, not on this state.
  const Mark = isFitted ? CheckCircleRounded : RemoveCircleOutlineRounded
  return (
    <Box
      sx={{
        p: 1.25,
        borderRadius: '14px',
        border: `1px solid ${isFitted ? tint(accent, 30) : tint(colors.outlineSoft, 60)}`,
        bgcolor: isFitted ? tint(accent, 9) : tint(colors.ink, 3.5),
      }}
    >
      <Box aria-hidden sx={{ display: 'flex', justifyContent: 'space-between', mb: 0.75 }}>
        <SettingsIconBadge
          icon={Icon}
          size={36}
          round
          color={isFitted ? accent : colors.outline}
          background={isFitted ? tint(accent, 18) : tint(colors.outline, 10)}
        />
        <Mark sx={{ fontSize: 20, color: isFitted ? '#2E9E5B' : colors.outline }} />
      </Box>
      <Typography
        variant="body2"
        color="textSecondary"
        sx={{
          fontWeight: 700,
          fontSize: '0.78rem',
          textTransform: 'uppercase',
          // Spaces between letters would tear Persian words apart.
          '&:lang(en)': { letterSpacing: '0.04em' },
        }}
      >
        {t(label)}
      </Typography>
      <Typography
        sx={{
          fontWeight: isFitted ? 700 : 400,
          overflowWrap: 'anywhere',
          color: isFitted ? 'text.primary' : 'text.secondary',
        }}
      >
        {isFitted ? <bdi>{fitted}</bdi> : t(tr('Not fitted', 'نصب نشده'))}
      </Typography>
      {firmware !== undefined && (
        <Box
          component="bdi"
          dir="ltr"
          sx={{
            display: 'inline-block',
            mt: 0.5,
            px: 1,
            borderRadius: 99,
            bgcolor: tint(accent, 16),
            color: `color-mix(in srgb, ${accent} 75%, black)`,
            fontSize: '0.8rem',
            fontWeight: 600,
            overflowWrap: 'anywhere',
          }}
        >
          fw {firmware}
        </Box>
      )}
    </Box>
  )
}
