import { checkedFields, integerField, realField } from '../fields.ts'

/** Progress of a running pole calibration, under `device_pole_cal`. */
export interface AtlasPoleCalSample {
  kind: 'sample'
  /** Reference azimuth of the run. */
  referenceDeg: number
  /** Which of the four directions is being shaken, 0 to 3. */
  direction: number
  /** Points collected in each direction. */
  pointCounts: number[]
  azimuthDeg: number
  tiltDeg: number
  /** 32 base-32 digits; the four low bits of each mark covered tilt ranges. */
  coverage: string
}

/** The end of a pole calibration, under the same key. */
export interface AtlasPoleCalResult {
  kind: 'result'
  /** All numbers of the reply in order: the installation angles. */
  angles: number[]
  raw: string
}

/** The "$INS.CAL" sentence. */
export function parseInsCal(line: string): AtlasPoleCalSample | AtlasPoleCalResult | undefined {
  const fields = checkedFields(line)
  if (fields?.length === 2 && /^\s*ok/i.test(fields[1])) {
    const numbers = fields[1].match(/[+-]?\d+(?:\.\d+)?/g) ?? []
    return { kind: 'result', angles: numbers.map(Number), raw: line }
  }
  return fields?.length === 10 ? sampleOf(fields) : undefined
}

function sampleOf(fields: string[]): AtlasPoleCalSample | undefined {
  const [referenceDeg, direction, ...pointCounts] = fields.slice(1, 7).map(integerField)
  const [azimuthDeg, tiltDeg] = fields.slice(7, 9).map(realField)
  const coverage = fields[9].trim()
  if (referenceDeg === undefined || direction === undefined || direction < 0 || direction > 3)
    return undefined
  if (azimuthDeg === undefined || tiltDeg === undefined || coverage.length !== 32) return undefined
  const counts = pointCounts.filter((count) => count !== undefined)
  if (counts.length !== 4) return undefined
  return { kind: 'sample', referenceDeg, direction, pointCounts: counts, azimuthDeg, tiltDeg, coverage }
}
