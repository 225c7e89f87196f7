/*
 * Shows the receiver's charge as rings with a percentage below. Live values are first reduced to a
 * list of levels, with one gauge drawn for each; an undefined level means that a slot gave no
 * number. Charging is known for the receiver as a whole, so all gauges share it.
 */
import BoltRounded from '@mui/icons-material/BoltRounded'
import CloseRounded from '@mui/icons-material/CloseRounded'
import Box from '@mui/material/Box'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { useLiveNumber, useLiveText, useLiveValue } from '../link/useLiveValue.tsx'
import { batteryColor, clampPercent } from './battery.ts'

/** The receiver's battery, or one small gauge for each where it has several. */
export function ReceiverBatteryIndicator() {
  const t = useText()
  const slots = useLiveValue('device_battery_slots')
  // A missing percentage counts as 0 here, so the single gauge gets a number and not the cross of
  // an unknown slot.
  const percent = clampPercent(useLiveNumber('device_battery_pct') ?? 0)
  const isExternal = useLiveText('device_power_source').toUpperCase() === 'EXTERNAL'
  const isCharging = useLiveValue('device_battery_charging') === true
  // External power is enough for the bolt, even when charging isn't reported.
  const powered = isExternal || isCharging
  // A list of one slot is ignored in favour of the overall percentage. Slots of [80, null] give
  // two compact gauges: 80 and unknown.
  const levels = Array.isArray(slots) && slots.length > 1 ? slots.map(levelOf) : [percent]
  return (
    <Box
      role="group"
      aria-label={t(tr('Receiver battery', 'باتری گیرنده'))}
      dir="ltr"
      sx={{ display: 'flex', gap: '6px' }}
    >
      {levels.map((level, slot) => (
        <BatterySlotGauge key={slot} percent={level} charging={powered} compact={levels.length > 1} />
      ))}
    </Box>
  )
}

function levelOf(slot: unknown): number | undefined {
  return typeof slot === 'number' ? clampPercent(slot) : undefined
}

/** A ring that is as full as the battery, over its percentage. */
function BatterySlotGauge({
  percent,
  charging,
  compact,
}: {
  /**
   * Undefined draws an empty ring with a cross and a dash, and the cross takes the place of the
   * bolt even while powered.
   */
  percent: number | undefined
  charging: boolean
  compact: boolean
}) {
  const color = batteryColor(percent)
  const radius = compact ? 11 : 14
  // The stroke reaches 2 px to each side of its circle, so a radius 2 px smaller makes it end at
  // the edge: 12 + 2 = 14. The upper circle sets its path length to 100, so that the percentage
  // serves directly as the dash length, and is turned by -90 degrees to start at the top.
  const ring = { cx: radius, cy: radius, r: radius - 2, fill: 'none', strokeWidth: 4 }
  return (
    <Box sx={{ display: 'grid', justifyItems: 'center', gap: '3px', minWidth: compact ? 30 : 36 }}>
      <Box sx={{ display: 'grid', placeItems: 'center', '& > *': { gridArea: '1 / 1' } }}>
        <svg aria-hidden width={2 * radius} height={2 * radius}>
          <circle {...ring} stroke={color} strokeOpacity={0.25} />
          <circle
            {...ring}
            stroke={color}
            pathLength={100}
            strokeDasharray={`${percent ?? 0} 100`}
            transform={`rotate(-90 ${radius} ${radius})`}
          />
        </svg>
        {percent === undefined ? (
          <CloseRounded aria-hidden sx={{ fontSize: compact ? 14 : 18, color: '#E53935' }} />
        ) : (
          charging && <BoltRounded aria-hidden sx={{ fontSize: compact ? 14 : 18, color }} />
        )}
      </Box>
      <Box component="span" sx={{ fontSize: compact ? 12 : 14, fontWeight: 700, lineHeight: 1 }}>
        {percent === undefined ? '—' : `${percent}%`}
      </Box>
    </Box>
  )
}
