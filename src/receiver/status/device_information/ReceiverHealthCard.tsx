/*
 * Shows the receiver's own health as a card that redraws as two live texts change.
 * ReceiverHealthCard hands the texts to readReceiverHealth, which has already sorted and graded
 * the entries when they come back, so the pieces below only choose colours, icons and layout.
 * Gauges, storage bars, message rows and a firmware notice follow in that order, and a group
 * without entries leaves no empty block. Colours come from the level and icons from the raw entry
 * key. The gauge arcs glide to a new value through useEased, while their numbers change at once.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import BatteryChargingFullRounded from '@mui/icons-material/BatteryChargingFullRounded'
import BatteryStdRounded from '@mui/icons-material/BatteryStdRounded'
import BoltRounded from '@mui/icons-material/BoltRounded'
import ElectricBoltRounded from '@mui/icons-material/ElectricBoltRounded'
import ErrorRounded from '@mui/icons-material/ErrorRounded'
import InfoRounded from '@mui/icons-material/InfoRounded'
import MemoryRounded from '@mui/icons-material/MemoryRounded'
import MonitorHeartRounded from '@mui/icons-material/MonitorHeartRounded'
import PowerRounded from '@mui/icons-material/PowerRounded'
import SdCardRounded from '@mui/icons-material/SdCardRounded'
import SpeedRounded from '@mui/icons-material/SpeedRounded'
import StorageRounded from '@mui/icons-material/StorageRounded'
import SystemUpdateRounded from '@mui/icons-material/SystemUpdateRounded'
import ThermostatRounded from '@mui/icons-material/ThermostatRounded'
import TimerRounded from '@mui/icons-material/TimerRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { useEffect, useRef, useState } from 'react'
import { clamp } from '../../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { BlinkingDot } from '../../../app/ui/pulses.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import { ArcGauge } from '../../../survey/graphics/Gauges.tsx'
import { useLiveText } from '../../link/useLiveValue.tsx'
import { type HealthGauge, type HealthLevel, readReceiverHealth, type StorageUse } from './health.ts'
import { DeviceInfoRowsBlock, DeviceInfoSectionCard, LevelBar, StatusPill } from './infoBlocks.tsx'

/**
 * One colour for each level, so a new HealthLevel fails to compile until it has a colour here. The
 * live badge and the firmware notice borrow from the same table.
 */
const levelColors: Record<HealthLevel, string> = { good: '#2E9E5B', fair: '#E39B0B', bad: '#D64545' }

/**
 * Keyed by the entry name exactly as it stands in `device_health`, not by the translated label, so
 * the lookup works in both languages. A key without an entry falls back to a general icon where it
 * is drawn.
 */
const icons = new Map<string, SvgIconComponent>([
  ['Temperature', ThermostatRounded],
  ['CPU', SpeedRounded],
  ['Memory free', MemoryRounded],
  ['SD card free', SdCardRounded],
  ['Battery voltage', BatteryStdRounded],
  ['Current', BoltRounded],
  ['Charge current', PowerRounded],
  ['Aux battery', BatteryChargingFullRounded],
  ['Aux voltage', ElectricBoltRounded],
  ['Uptime', TimerRounded],
])

/** How the receiver itself is doing; nothing for receivers that don't tell. */
export function ReceiverHealthCard() {
  // Both live texts are read before the early return, because React needs the same hooks in the
  // same order on each render. The result is undefined when `device_health` holds no readable
  // pair, even if `device_modules` has some.
  const health = readReceiverHealth(useLiveText('device_health'), useLiveText('device_modules'))
  if (!health) return null
  const { gauges, storages, messages, firmwareUpdate } = health
  return (
    <DeviceInfoSectionCard
      icon={MonitorHeartRounded}
      title={tr('Receiver status', 'وضعیت گیرنده')}
      gradient={['#1FA67A', '#1E9BB5']}
      trailing={<LiveBadge />}
    >
      {gauges.length > 0 && (
        <Box sx={{ display: 'flex', justifyContent: 'space-around' }}>
          {gauges.map((gauge) => (
            <StatusGaugeTile key={gauge.key} gauge={gauge} />
          ))}
        </Box>
      )}
      {storages.map((storage) => (
        <StatusLevelTile key={storage.key} storage={storage} />
      ))}
      {messages.length > 0 && (
        <DeviceInfoRowsBlock>
          {messages.map(({ key, label, value }) => (
            <ReceiverStatusMessageRow
              key={key}
              icon={icons.get(key) ?? InfoRounded}
              label={label}
              value={value}
            />
          ))}
        </DeviceInfoRowsBlock>
      )}
      {firmwareUpdate && <FirmwareUpdateNotice {...firmwareUpdate} />}
    </DeviceInfoSectionCard>
  )
}

/** Says that the values beside it follow the receiver. */
export function LiveBadge() {
  // The pill and its blinking dot share this one colour.
  const color = levelColors.good
  return <StatusPill text={tr('LIVE', 'زنده')} color={color} leading={<BlinkingDot color={color} />} />
}

function StatusGaugeTile({ gauge }: { gauge: HealthGauge }) {
  const t = useText()
  const color = levelColors[gauge.level]
  // The gauge kinds known today all have an icon; the fallback covers a kind added in health.ts
  // without one here.
  const Icon = icons.get(gauge.key) ?? InfoRounded
  // useEased is a hook although it is called inside the markup, so no early return or condition
  // may be put ahead of it. The parent keys each tile by its entry, which lets a gauge keep its
  // own running animation across updates.
  return (
    <Box sx={{ display: 'grid', justifyItems: 'center' }}>
      <ArcGauge value={useEased(gauge.fraction)} color={color} size={84}>
        <Box sx={{ display: 'grid', justifyItems: 'center', lineHeight: 1.2 }}>
          <Icon aria-hidden sx={{ fontSize: 15, color }} />
          <Box component="span" dir="ltr" sx={{ fontWeight: 800, fontSize: '1.1rem' }}>
            {gauge.value}
          </Box>
        </Box>
      </ArcGauge>
      <Typography variant="body2" sx={{ fontWeight: 600 }}>
        {t(gauge.label)}
      </Typography>
    </Box>
  )
}

/**
 * Length of one run in milliseconds, the same as the width transition of LevelBar, so arcs and
 * bars settle together.
 */
const EASE_MS = 700

/** Follows a value with a short run that slows down towards its end. */
function useEased(value: number): number {
  // Starting at the value itself means that the first render shows it directly, without a run up
  // from zero.
  const [shown, setShown] = useState(value)
  // The last drawn position, kept in a ref so that the effect can read it without depending on
  // `shown`. As a dependency, `shown` would restart the run on every frame.
  const current = useRef(value)
  useEffect(() => {
    // A new run begins where the last one stood, so a value that changes halfway through makes the
    // arc turn smoothly instead of jumping.
    const [from, startMs] = [current.current, performance.now()]
    let frame = requestAnimationFrame(function step(nowMs) {
      // The share of the run still ahead, from 1 down to 0. The clamp is needed at both ends: a
      // frame's timestamp can lie slightly before `startMs`, and the last frame usually comes
      // after the full time.
      const left = 1 - clamp((nowMs - startMs) / EASE_MS, 0, 1)
      // The cube makes the run fast at first and slow at the end. From 0.2 to 0.6, halfway in
      // time, `left` is 0.5 and its cube 0.125, which gives 0.6 - 0.4 * 0.125 = 0.55. With `left`
      // at 0 the result is exactly `value`.
      current.current = value + (from - value) * left ** 3
      setShown(current.current)
      // Storing each new request in `frame` lets the cleanup cancel the one that is pending now,
      // not just the first.
      if (left > 0) frame = requestAnimationFrame(step)
    })
    // Stops the old run when the value changes or the tile goes away; otherwise two runs would
    // write to the same ref in turn.
    return () => cancelAnimationFrame(frame)
  }, [value])
  return shown
}

function StatusLevelTile({ storage }: { storage: StorageUse }) {
  const t = useText()
  const color = levelColors[storage.level]
  // 'Internal storage free' has no icon of its own in the map and takes the fallback; the SD card
  // is found there.
  const Icon = icons.get(storage.key) ?? StorageRounded
  // The sizes appear as the receiver wrote them, isolated from left to right so that Persian text
  // around them can't reorder number and unit. The bar gets at least 0.03, so that an empty
  // storage still shows a sliver of colour.
  return (
    <Box>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 0.75 }}>
        <Icon aria-hidden sx={{ fontSize: 18, color }} />
        <Typography variant="body2" sx={{ flex: 1, fontWeight: 700 }}>
          {t(storage.label)}
        </Typography>
        <Typography component="span" variant="body2" color="textSecondary">
          <Box component="bdi" dir="ltr" sx={{ fontWeight: 800, color: 'text.primary' }}>
            {storage.free}
          </Box>
          {t(tr(' free of ', ' آزاد از '))}
          <bdi dir="ltr">{storage.total}</bdi>
        </Typography>
      </Box>
      <LevelBar
        fraction={Math.max(0.03, storage.usedFraction)}
        height={10}
        color={`linear-gradient(90deg, ${tint(color, 60)}, ${color})`}
        trackColor={tint(colors.ink, 8)}
      />
    </Box>
  )
}

/**
 * The value stands in a `bdi` without a fixed direction, since it can be Persian words as well as
 * a plain reading; the browser then takes the direction from the text.
 */
function ReceiverStatusMessageRow({
  icon: Icon,
  label,
  value,
}: {
  icon: SvgIconComponent
  label: Text
  value: Text
}) {
  const t = useText()
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        p: 1,
        borderRadius: '12px',
        bgcolor: tint(colors.ink, 4),
      }}
    >
      <SettingsIconBadge icon={Icon} size={32} background={tint(colors.primary, 12)} />
      <Box sx={{ minWidth: 0 }}>
        <Typography variant="body2" color="textSecondary" sx={{ lineHeight: 1.25 }}>
          {t(label)}
        </Typography>
        <Typography sx={{ fontWeight: 800, fontSize: '0.9rem', lineHeight: 1.3, overflowWrap: 'anywhere' }}>
          <bdi>{t(value)}</bdi>
        </Typography>
      </Box>
    </Box>
  )
}

function FirmwareUpdateNotice({ text, failed }: { text: Text; failed: boolean }) {
  const t = useText()
  // An update that has not failed is shown as 'fair', not 'good', because it still waits for
  // something to happen.
  const color = levelColors[failed ? 'bad' : 'fair']
  const Icon = failed ? ErrorRounded : SystemUpdateRounded
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        p: 1.25,
        borderRadius: '12px',
        border: `1px solid ${tint(color, 40)}`,
        bgcolor: tint(color, 12),
      }}
    >
      <Icon aria-hidden sx={{ color }} />
      <Typography sx={{ fontWeight: 700 }}>
        {t(joinTexts(tr('Firmware update: ', 'به‌روزرسانی میان‌افزار: '), text))}
      </Typography>
    </Box>
  )
}
