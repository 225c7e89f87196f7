/*
 * Turns the texts `device_health` and `device_modules` into the groups that the health card draws.
 * readReceiverHealth walks the entries in order and tries each as a gauge, then as a storage bar,
 * then as the firmware notice; what fits none of these becomes a message, so no readable entry is
 * lost. A storage bar needs both texts, since the free size stands in one and the total in the
 * other. Levels come from risingLevel, where a higher number is worse.
 */
import { clamp } from '../../../app/numbers.ts'
import { type Text, tr } from '../../../app/texts.ts'
import { receiverText } from '../../protocols/texts/receiverTexts.ts'
import { firstNumberIn, parseByteSize, parseDeviceTextPairs } from './deviceTexts.ts'

export type HealthLevel = 'good' | 'fair' | 'bad'

export interface HealthGauge {
  key: string
  label: Text
  value: string
  /** Of the whole gauge; may lie beyond 0 to 1. */
  fraction: number
  level: HealthLevel
}

export interface StorageUse {
  key: string
  label: Text
  free: string
  total: string
  usedFraction: number
  level: HealthLevel
}

export interface ReceiverHealth {
  gauges: HealthGauge[]
  storages: StorageUse[]
  messages: { key: string; label: Text; value: Text }[]
  firmwareUpdate?: { text: Text; failed: boolean }
}

interface GaugeKind {
  label: Text
  unit: string
  /**
   * The reading that fills the gauge: 60 degrees of 85 gives a fraction of about 0.71.
   */
  fullScale: number
  level(value: number): HealthLevel
}

/**
 * The worse limit is tested first, and both limits belong to the worse level: with 60 and 72, a
 * value of 60 is fair and 72 is bad.
 */
function risingLevel(value: number, fairFrom: number, badFrom: number): HealthLevel {
  if (value >= badFrom) return 'bad'
  return value >= fairFrom ? 'fair' : 'good'
}

const gaugeKinds = new Map<string, GaugeKind>([
  [
    'Temperature',
    { label: tr('Temp', 'دما'), unit: '°', fullScale: 85, level: (degrees) => risingLevel(degrees, 60, 72) },
  ],
  [
    'CPU',
    { label: tr('CPU', 'پردازنده'), unit: '%', fullScale: 100, level: (load) => risingLevel(load, 60, 85) },
  ],
  [
    'Memory free',
    {
      label: tr('Memory free', 'حافظه آزاد'),
      unit: '%',
      fullScale: 100,
      // Turned into used memory, because risingLevel expects higher to be worse: 31 free is 69
      // used and good, 30 free is 70 used and fair.
      level: (free) => risingLevel(100 - free, 70, 85),
    },
  ],
])

interface StorageKind {
  label: Text
  /** Its entry in `device_modules`, with the total size. */
  module: string
  /**
   * Used when the entry has to be shown as a message, where the label itself must say that the
   * size is free space.
   */
  messageLabel: Text
}

const storageKinds = new Map<string, StorageKind>([
  [
    'Internal storage free',
    {
      label: tr('Internal storage', 'حافظه داخلی'),
      module: 'Storage',
      messageLabel: tr('Storage free', 'حافظه آزاد دستگاه'),
    },
  ],
  [
    'SD card free',
    {
      label: tr('SD card', 'کارت حافظه'),
      module: 'SD card',
      messageLabel: tr('SD card free', 'فضای آزاد کارت حافظه'),
    },
  ],
])

/** Sorts what `device_health` tells by how it is shown; undefined when it tells nothing. */
export function readReceiverHealth(deviceHealth: string, deviceModules: string): ReceiverHealth | undefined {
  const pairs = parseDeviceTextPairs(deviceHealth)
  if (pairs.length === 0) return undefined
  // If a module key appears twice, the last entry wins.
  const modules = new Map(parseDeviceTextPairs(deviceModules))
  const health: ReceiverHealth = { gauges: [], storages: [], messages: [] }
  for (const [key, value] of pairs) {
    const gauge = gaugeOf(key, value)
    const storage = storageKinds.get(key)
    // A missing module becomes an empty text, which holds no number, so storageUse returns
    // undefined and the entry ends up as a message.
    const use = storage && storageUse(key, storage, value, modules.get(storage.module) ?? '')
    if (gauge) health.gauges.push(gauge)
    else if (use) health.storages.push(use)
    else if (key === 'Firmware update') {
      // The match is case-sensitive and looks at the raw value, before any translation. A later
      // firmware entry replaces an earlier one.
      health.firmwareUpdate = { text: valueText(value), failed: value.includes('Failed') }
    } else {
      const label = storage?.messageLabel ?? receiverText(key)
      health.messages.push({ key, label, value: valueText(value) })
    }
  }
  return health
}

function gaugeOf(key: string, value: string): HealthGauge | undefined {
  const kind = gaugeKinds.get(key)
  const number = firstNumberIn(value)
  // A known key whose value has no number, such as 'Temperature=unknown', is left for the
  // messages.
  if (!kind || number === undefined) return undefined
  return {
    key,
    label: kind.label,
    value: `${Math.round(number)}${kind.unit}`,
    fraction: number / kind.fullScale,
    level: kind.level(number),
  }
}

function storageUse(key: string, kind: StorageKind, free: string, total: string): StorageUse | undefined {
  const [freeBytes, totalBytes] = [parseByteSize(free), parseByteSize(total)]
  // A total of zero is refused as well, since the division below needs a positive one.
  if (freeBytes === undefined || !totalBytes || totalBytes < 0) return undefined
  // Free space above the total would give a negative share, which the clamp turns into 0.
  const usedFraction = clamp(1 - freeBytes / totalBytes, 0, 1)
  return {
    key,
    label: kind.label,
    free,
    total,
    usedFraction,
    level: risingLevel(usedFraction * 100, 80, 92),
  }
}

/** The words that stand among the numbers of a health value. */
const phrases: [english: string, persian: string][] = [
  [' (discharging)', ' (تخلیه)'],
  [' h ', ' ساعت '],
  [' min', ' دقیقه'],
  ['Failed: ', 'ناموفق: '],
  ['checksum', 'خطای چک‌سام'],
  ['could not extract', 'باز کردن بسته ممکن نشد'],
  ['no space', 'فضای کافی نیست'],
  ['unknown error', 'خطای ناشناخته'],
  ['Installs on next restart', 'با راه‌اندازی بعدی نصب می‌شود'],
  ['Receiving', 'در حال دریافت'],
]

function valueText(value: string): Text {
  // The first text stays as received. For the second, each phrase is replaced once at most, so '1
  // h 5 min' becomes '1 ساعت 5 دقیقه', and words without a phrase stay as they are.
  return tr(
    value,
    phrases.reduce((text, [english, persian]) => text.replace(english, persian), value),
  )
}
