/*
 * Gathers satellites from numbered messages and renders them as GSV and GSA sentences or as signal
 * strengths. The collector keeps its state between calls and hands out a list only with the last
 * message of a sequence, so one instance must see the messages in order. The three output
 * functions take such a list and group it through bySystem, which fixes the order of the systems.
 */
import { wrapNmeaSentence } from '../checksums.ts'
import { integerField } from '../fields.ts'
import type { GnssTalker, SatelliteSnr } from '../records.ts'
import { positiveSnr } from '../satelliteSnr.ts'
import { ggaQuality, type SicPositionStatus } from './sicPosition.ts'

export interface SicSatellite {
  system: string
  number: number
  elevation: string
  azimuth: string
  snr: { L1: string; L2: string; L5: string }
}

/**
 * The output follows the order of this table. Only C has two talkers: BD in the GSV sentences, GB
 * for the signal strengths.
 */
const systems: { letter: string; id: string; talker: string; snrTalker: GnssTalker }[] = [
  { letter: 'G', id: '1', talker: 'GP', snrTalker: 'GP' },
  { letter: 'R', id: '2', talker: 'GL', snrTalker: 'GL' },
  { letter: 'E', id: '3', talker: 'GA', snrTalker: 'GA' },
  { letter: 'C', id: '4', talker: 'BD', snrTalker: 'GB' },
]

/** Collects the "$PSIC,GSI" messages of one epoch. */
export class SicSatelliteCollector {
  readonly #satellites = new Map<string, SicSatellite>()
  #total = 0
  #last = 0
  unknownSystemCount = 0

  /** The satellites of the epoch that this message completes. One out of sequence changes nothing. */
  add(fields: string[]): SicSatellite[] | undefined {
    const total = integerField(fields[2]) ?? 0
    const number = integerField(fields[3]) ?? 0
    // A total or number that could not be read is 0 by now and is turned away before any state
    // changes.
    if (fields.length < 5 || total <= 0 || number <= 0) return undefined
    // Message 1 starts afresh, even if the epoch before it was never completed.
    if (number === 1) {
      this.#satellites.clear()
      this.unknownSystemCount = 0
      this.#total = total
    } else if (total !== this.#total || number !== this.#last + 1) return undefined
    // Reached only in sequence: after 1 of 3, an early 3 of 3 leaves this at 1, and 2 of 3 can
    // still follow.
    this.#last = number
    // Groups of seven fields begin at index 5, and an incomplete last group is left out. With 19
    // fields, i takes the values 5 and 12.
    for (let i = 5; i + 6 < fields.length; i += 7) this.#collect(fields.slice(i, i + 7))
    return number === total ? [...this.#satellites.values()] : undefined
  }

  #collect(group: string[]): void {
    const [id, elevation, azimuth, , L1, L2, L5] = group.map((field) => field.trim())
    // An empty or malformed id leaves letter undefined and is skipped without counting as an
    // unknown system.
    const [, letter, number] = /^(\S)(\d{1,3})$/.exec(id.toUpperCase()) ?? []
    if (!letter) return
    if (!systems.some((system) => system.letter === letter)) {
      this.unknownSystemCount++
      return
    }
    const satellite = { system: letter, number: Number(number), elevation, azimuth }
    // Number drops leading zeros, so G07 and G7 share the key G7; a repeated satellite replaces
    // the earlier entry.
    this.#satellites.set(letter + Number(number), { ...satellite, snr: { L1, L2, L5 } })
  }
}

const atLeastTwoDigits = (value: number) => String(value).padStart(2, '0')

/** Satellites by system, in the order in which they came. */
function bySystem(satellites: SicSatellite[]) {
  return systems
    .map((system) => ({
      ...system,
      members: satellites.filter(({ system: letter }) => letter === system.letter),
    }))
    .filter(({ members }) => members.length > 0)
}

export function gsvSentences(satellites: SicSatellite[]): string[] {
  return bySystem(satellites).flatMap(({ talker, members }) => {
    // Four satellites fit in a sentence: nine make three sentences, the last with one satellite.
    const count = Math.ceil(members.length / 4)
    return Array.from({ length: count }, (_, index) => {
      const groups = members
        .slice(index * 4, index * 4 + 4)
        .map(({ number, elevation, azimuth, snr }) => [atLeastTwoDigits(number), elevation, azimuth, snr.L1])
      const head = [`${talker}GSV`, count, index + 1, atLeastTwoDigits(members.length)]
      return wrapNmeaSentence([...head, ...groups.flat()].join(','))
    })
  })
}

export function gsaSentences(satellites: SicSatellite[], pst: SicPositionStatus): string[] {
  const mode = ggaQuality(pst) < 1 ? '1' : '3'
  return bySystem(satellites).map(({ id, members }) => {
    // GSA has twelve places: unused ones stay empty, and satellites of a system beyond the twelfth
    // are not listed.
    const numbers = Array.from({ length: 12 }, (_, i) =>
      members[i] ? atLeastTwoDigits(members[i].number) : '',
    )
    return wrapNmeaSentence(['GNGSA', 'M', mode, ...numbers, ...pst.slice(10, 13), id].join(','))
  })
}

/** Signal strengths under the numbers that the GSV sentences give. */
export function snrSatellites(satellites: SicSatellite[]): SatelliteSnr[] {
  return bySystem(satellites).flatMap(({ snrTalker, members }) =>
    members.flatMap((satellite) => {
      const snr = positiveSnr(satellite.snr)
      // flatMap dissolves the empty array, so a satellite without a usable strength gives no
      // entry.
      return snr ? { talker: snrTalker, prn: satellite.number, snr } : []
    }),
  )
}
