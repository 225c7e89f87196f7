import { engineDebugLog, errorText } from '../app/log.ts'
import { clamp } from '../app/numbers.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { ValueHolder } from '../app/valueHolder.ts'

/** Colours are ARGB values: 0xff0000ff is opaque blue. */
export interface LabelStyle {
  color: number
  enabled: boolean
}

export interface SymbolStyle extends LabelStyle {
  /** 0 to 5, one of `pointSymbols`. */
  symbol: number
}

/** How points, labels and the own position are drawn on all maps, and the colours of the bubble level. */
export interface DisplaySettings {
  survey: SymbolStyle
  stake: SymbolStyle
  input: SymbolStyle
  name: LabelStyle
  elevation: LabelStyle
  code: LabelStyle
  comment: LabelStyle
  graphicName: LabelStyle
  graphicCode: LabelStyle
  /** 1 to 10, as is the marker size. */
  textSize: number
  surveyMarkerSize: number
  /** Rings the point on the map whose details are open. */
  selectedPointsDisplay: boolean
  /** The map goes along with the receiver. */
  laserEye: boolean
  featureColorByDate: boolean
  /** 0 to 4, one of `positionIcons`. */
  positionIcon: number
  positionColor: number
  bubbleNotCenter: number
  bubbleCenter: number
}

const BLUE = 0xff0000ff
const RED = 0xffff0000

/** In the order in which the settings are stored. */
export const defaultDisplaySettings: DisplaySettings = {
  survey: { symbol: 1, color: BLUE, enabled: true },
  stake: { symbol: 1, color: RED, enabled: true },
  input: { symbol: 2, color: BLUE, enabled: true },
  name: { color: BLUE, enabled: true },
  elevation: { color: BLUE, enabled: false },
  code: { color: BLUE, enabled: false },
  comment: { color: BLUE, enabled: false },
  graphicName: { color: BLUE, enabled: true },
  graphicCode: { color: BLUE, enabled: false },
  textSize: 3,
  surveyMarkerSize: 5,
  selectedPointsDisplay: true,
  laserEye: true,
  featureColorByDate: false,
  positionIcon: 0,
  positionColor: RED,
  bubbleNotCenter: 0xffd32f2f,
  bubbleCenter: 0xff00c000,
}

/** Whole numbers with limits; all other numbers are colours. */
const limits: Partial<Record<string, [min: number, max: number]>> = {
  symbol: [0, 5],
  textSize: [1, 10],
  surveyMarkerSize: [1, 10],
  positionIcon: [0, 4],
}

const settingKey = 'display_settings'

/** The settings in force; maps redraw when they change. */
export const displaySettings = new ValueHolder<DisplaySettings>(defaultDisplaySettings)

/** Changes some settings, on open maps at once; false when they could not be stored. */
export function changeDisplaySettings(changes: Partial<DisplaySettings>): Promise<boolean> {
  displaySettings.value = { ...displaySettings.value, ...changes }
  return settingSet(settingKey, JSON.stringify({ version: 2, ...displaySettings.value }))
}

export function restoreDisplaySettings(): void {
  const text = settingGet(settingKey, 'text')
  displaySettings.value = text === undefined ? defaultDisplaySettings : readDisplaySettings(text)
}

/** What is missing or unreadable keeps its default; the rest is taken. */
export function readDisplaySettings(text: string): DisplaySettings {
  try {
    const json: unknown = JSON.parse(text)
    if (!isObject(json)) throw new TypeError('not an object')
    const settings = readFields(json, defaultDisplaySettings, '')
    // Symbol 0 was the circle once.
    const oldCircle = new RecordReader(json).real('version', 1) < 2 && settings.survey.symbol === 0
    return oldCircle ? { ...settings, survey: { ...settings.survey, symbol: 1 } } : settings
  } catch (error) {
    reportUnreadable(errorText(error))
    return defaultDisplaySettings
  }
}

function readFields<T extends object>(json: Record<string, unknown>, defaults: T, group: string): T {
  const reader = new RecordReader(json)
  const fields = Object.entries(defaults).map(([name, fallback]) => {
    try {
      return [name, readField(reader, name, fallback)]
    } catch (error) {
      reportUnreadable(group + errorText(error))
      return [name, fallback]
    }
  })
  return Object.fromEntries(fields) as T
}

function readField(reader: RecordReader, name: string, fallback: unknown): unknown {
  if (typeof fallback === 'boolean') return reader.flag(name, fallback)
  if (typeof fallback === 'number') {
    const [min, max] = limits[name] ?? [0, 0xffffffff]
    return clamp(reader.integer(name, fallback), min, max)
  }
  const group = reader.raw(name) ?? {}
  if (!isObject(group)) throw new TypeError(`${name} is not an object`)
  return readFields(group, fallback as object, `${name}: `)
}

function reportUnreadable(reason: string): void {
  engineDebugLog(`DisplaySettings.loadFromPrefs failed: ${reason}`)
}
