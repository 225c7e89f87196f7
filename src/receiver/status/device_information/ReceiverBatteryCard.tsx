/*
 * Shows the charge of the receiver as an icon, a number and a bar, with the power source beside
 * it. The raw live value is first turned into a percentage or undefined, and the icon, colour and
 * text all follow from that one result, so they cannot disagree.
 */
import Battery0BarRounded from '@mui/icons-material/Battery0BarRounded'
import Battery1BarRounded from '@mui/icons-material/Battery1BarRounded'
import Battery2BarRounded from '@mui/icons-material/Battery2BarRounded'
import Battery3BarRounded from '@mui/icons-material/Battery3BarRounded'
import Battery4BarRounded from '@mui/icons-material/Battery4BarRounded'
import Battery5BarRounded from '@mui/icons-material/Battery5BarRounded'
import BatteryFullRounded from '@mui/icons-material/BatteryFullRounded'
import BatteryUnknownRounded from '@mui/icons-material/BatteryUnknownRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { colors } from '../../../app/ui/theme.tsx'
import { useLiveText, useLiveValue } from '../../link/useLiveValue.tsx'
import { batteryBars, batteryLevel, batteryLevelColor } from './battery.ts'
import { LevelBar, ReceiverInfoCard, ReceiverValue } from './infoBlocks.tsx'

/**
 * The position is the number of bars, from 0 for empty to 6 for full. The order must stay, and
 * batteryBars has to return a whole number in this range, because any other index would leave no
 * component to render.
 */
const icons = [
  Battery0BarRounded,
  Battery1BarRounded,
  Battery2BarRounded,
  Battery3BarRounded,
  Battery4BarRounded,
  Battery5BarRounded,
  BatteryFullRounded,
]

export function ReceiverBatteryCard() {
  const t = useText()
  // Undefined stands for an unknown level. The checks below compare with undefined and do not test
  // for truth, because 0 is a real level and has to show as 0% and not as a dash.
  const percent = batteryLevel(useLiveValue('device_battery_pct'))
  const powerSource = useLiveText('device_power_source')
  const color = percent === undefined ? colors.muted : batteryLevelColor(percent)
  const Icon = percent === undefined ? BatteryUnknownRounded : icons[batteryBars(percent)]
  // The bar takes a fraction, so 80 percent becomes 0.8. An unknown level draws the same empty bar
  // as 0 percent; the dash, the muted colour and the icon tell the two apart.
  return (
    <ReceiverInfoCard>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, mb: 1.5 }}>
        <Icon aria-hidden sx={{ fontSize: 28, color }} />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography component="h2" variant="subtitle1">
            {t(tr('Battery Power', 'شارژ باتری'))}
          </Typography>
          <Typography variant="body2" color="textSecondary">
            {t(tr('Power Source', 'منبع تغذیه'))}
            {powerSource && (
              <>
                : <ReceiverValue value={powerSource} />
              </>
            )}
          </Typography>
        </Box>
        <Typography dir="ltr" sx={{ fontWeight: 700, fontSize: '1.3rem', color }}>
          {percent === undefined ? '—' : `${percent}%`}
        </Typography>
      </Box>
      <LevelBar fraction={(percent ?? 0) / 100} height={8} color={color} trackColor={colors.surfaceHighest} />
    </ReceiverInfoCard>
  )
}
