import { wrapNmeaSentence } from '../checksums.ts'
import { integerField, realField } from '../fields.ts'

/** The fields of a "$PSIC,PST" sentence (position and status), in their own positions. */
export type SicPositionStatus = string[]

export const PST_FIELD_COUNT = 21

/** GGA, GST and ZDA of a position sentence, each when it holds enough for it. */
export function standardSentences(pst: SicPositionStatus): string[] {
  return [ggaBody(pst), gstBody(pst), zdaBody(pst)].flatMap((body) => (body ? wrapNmeaSentence(body) : []))
}

function ggaBody(pst: SicPositionStatus): string | undefined {
  const [, , , time, lat, northSouth, lon, eastWest, , satellites, , hdop] = pst
  if (lat === '' || lon === '') return undefined
  const [altitude, separation, ageField, baseId] = pst.slice(17)
  // 99 stands for "no corrections".
  const age = (realField(ageField) ?? 99) < 99 ? ageField : ''
  const position = [time, lat, northSouth, lon, eastWest, ggaQuality(pst), satellites, hdop]
  return ['GNGGA', ...position, altitude, 'M', separation, 'M', age, baseId].join(',')
}

function gstBody(pst: SicPositionStatus): string | undefined {
  const [residuals, ...errors] = pst.slice(13, 17)
  return errors.some((error) => error !== '')
    ? ['GPGST', pst[3], residuals, '', '', '', ...errors].join(',')
    : undefined
}

function zdaBody(pst: SicPositionStatus): string | undefined {
  const date = pst[2].trim()
  if (date.length !== 8 || pst[3] === '') return undefined
  return `GPZDA,${pst[3]},${date.slice(6)},${date.slice(4, 6)},${date.slice(0, 4)},,`
}

/** GGA quality by solution code; the first range that holds the code counts. */
const qualityRanges: [first: number, last: number, quality: number][] = [
  [31, 31, 11],
  [30, 32, 12],
  [33, 33, 13],
  [20, 29, 2],
  [60, 69, 2],
  [50, 59, 5],
  [44, 44, 8],
  [40, 49, 4],
  [84, 84, 10],
  [80, 89, 8],
  [7, 7, 7],
  [70, 79, 7],
  [1, 9, 1],
]

export function ggaQuality(pst: SicPositionStatus): number {
  const code = integerField(pst[8]) ?? 0
  const range = qualityRanges.find(([first, last]) => code >= first && code <= last)
  return range ? range[2] : Math.max(0, Math.trunc(code / 10))
}
