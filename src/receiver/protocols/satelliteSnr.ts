import { checkedFields, integerField, realField } from './fields.ts'
import type { GnssTalker, SatelliteSnr, SnrTable } from './records.ts'

/** Collects the "$GPSNR" messages of one epoch: satellite number and signal strengths on L1, L2 and L5. */
export class SatelliteSnrAccumulator {
  #satellites = new Map<string, SatelliteSnr>()
  #expected = 1

  reset(): void {
    this.#satellites.clear()
    this.#expected = 1
  }

  /** The table of the epoch that this message completes. A lost message drops its epoch. */
  add(line: string, nowMs = Date.now()): SnrTable | undefined {
    const fields = checkedFields(line)
    if (fields?.[0] !== 'GPSNR' || fields.length < 4) return undefined
    const total = integerField(fields[1])
    const number = integerField(fields[2])
    if (total === undefined || number === undefined) return undefined
    if (number !== this.#expected) this.reset()
    if (number !== this.#expected) return undefined
    for (let i = 4; i + 3 < fields.length; i += 4) this.#collect(fields.slice(i, i + 4))
    if (number < total) {
      this.#expected++
      return undefined
    }
    const table = { satellites: [...this.#satellites.values()], receivedMs: nowMs }
    this.reset()
    return table
  }

  #collect(group: string[]): void {
    const satellite = satelliteOfGroup(group, numberRanges)
    if (satellite) this.#satellites.set(satellite.talker + satellite.prn, satellite)
  }
}

/** Signal strengths in whole dB-Hz; undefined when no signal has any. */
export function positiveSnr(fields: Record<string, string>): Record<string, number> | undefined {
  const snr: Record<string, number> = {}
  for (const [signal, field] of Object.entries(fields)) {
    const value = Math.round(realField(field) ?? 0)
    if (value > 0) snr[signal] = value
  }
  return Object.keys(snr).length ? snr : undefined
}

/** Which numbers belong to a constellation, and what they have on top of its own. */
export type SatelliteNumbers = [first: number, last: number, talker: GnssTalker, offset: number][]

const numberRanges: SatelliteNumbers = [
  [1, 32, 'GP', 0],
  [65, 96, 'GL', 0],
  [161, 260, 'GB', 160],
  [261, 297, 'GA', 261],
]

/** A satellite's number and its signal strengths; undefined when it is of no known constellation or has no signal. */
export function satelliteOfGroup(
  [numberField, L1, L2, L5]: string[],
  numbers: SatelliteNumbers,
): SatelliteSnr | undefined {
  const number = integerField(numberField) ?? 0
  const range = numbers.find(([first, last]) => number >= first && number <= last)
  const snr = positiveSnr({ L1, L2, L5 })
  return range && snr && { talker: range[2], prn: number - range[3], snr }
}
