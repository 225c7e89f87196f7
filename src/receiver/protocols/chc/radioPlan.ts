import { dataView } from './binary.ts'
import type { ChcSettingItem } from './frameSplitter.ts'

/**
 * The receiver's radio settings, as far as it reported them. The values named by their item number have no known
 * meaning and go back as they came.
 */
export interface RadioChannelPlan {
  frequencyMhz?: number
  /** 5 = 0.5 W, 10 = 1 W, 20 = 2 W. */
  outputPowerCode?: number
  value0709?: number
  baudRate?: number
  protocolCode?: number
  byte0716?: number
  byte0717?: number
  value0711?: number
  /** In channel order. */
  frequencyTableMhz: number[]
}

type NumberField = Exclude<keyof RadioChannelPlan, 'frequencyTableMhz'>

const numberFields = new Map<number, [NumberField, size: number, read: (view: DataView) => number]>([
  [0x0703, ['frequencyMhz', 4, (view) => frequencyAt(view, 0)]],
  [0x0704, ['outputPowerCode', 4, (view) => view.getUint32(0)]],
  [0x0709, ['value0709', 4, (view) => view.getUint32(0)]],
  [0x070b, ['baudRate', 4, (view) => view.getUint32(0)]],
  [0x070c, ['protocolCode', 2, (view) => view.getUint16(0)]],
  [0x0711, ['value0711', 2, (view) => view.getUint16(0)]],
  [0x0716, ['byte0716', 1, (view) => view.getUint8(0)]],
  [0x0717, ['byte0717', 1, (view) => view.getUint8(0)]],
])

export const RADIO_FREQUENCY_TABLE = 0x0719

/** The plan with the item's value in it; undefined when the item is none of the radio's. */
export function decodeChcRadioItem(
  plan: RadioChannelPlan,
  { id, data }: ChcSettingItem,
): RadioChannelPlan | undefined {
  const view = dataView(data)
  if (id === RADIO_FREQUENCY_TABLE) {
    const table = data.length < 4 ? undefined : readFrequencyTable(view)
    // A channel number means a place in the table: a list with a gap would tune another frequency.
    return table?.every(Number.isFinite) ? { ...plan, frequencyTableMhz: table } : { ...plan }
  }
  const field = numberFields.get(id)
  if (!field) return undefined
  const [name, size, read] = field
  const value = data.length < size ? Number.NaN : read(view)
  return Number.isFinite(value) ? { ...plan, [name]: value } : { ...plan }
}

/** A count, then entries of a frequency and one more byte, which the last may lack. A cut-off list gives what it has. */
function readFrequencyTable(view: DataView): number[] {
  const count = Math.min(view.getUint32(0), Math.floor((view.byteLength - 4 + 1) / 5))
  return Array.from({ length: count }, (_, i) => frequencyAt(view, 4 + 5 * i))
}

/** Single precision holds a frequency to about 30 Hz: the rounding removes that noise. */
function frequencyAt(view: DataView, offset: number): number {
  return Math.round(view.getFloat32(offset) * 1e4) / 1e4
}

/** The channel (from 1) that has the current frequency; 0 when none has. */
export function currentChannelNumber({ frequencyMhz, frequencyTableMhz }: RadioChannelPlan): number {
  if (frequencyMhz === undefined) return 0
  return frequencyTableMhz.findIndex((mhz) => Math.abs(mhz - frequencyMhz) < 5e-5) + 1
}
