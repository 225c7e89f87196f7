/*
 * Reads the receiver's PPP log line into a plain record. A line that fails the field check, is too
 * short or has no readable position gives undefined, so a caller gets either a usable position or
 * nothing.
 */
import { checkedLogFields, integerField, realField } from '../fields.ts'

/** The receiver's own PPP solution, under `device_ppp_nav`. */
export interface PppNav {
  /** "SOL_COMPUTED" when there is one. */
  solutionStatus: string
  /** "NONE", "PPP", … */
  positionType: string
  latDeg: number
  lonDeg: number
  latSigmaM: number
  lonSigmaM: number
  heightSigmaM: number
  correctionAgeS: number
  satellitesTracked: number
  satellitesUsed: number
}

/** The "#PPPNAVA" log. */
export function parsePppNavLog(line: string): PppNav | undefined {
  const fields = checkedLogFields(line, 'PPPNAVA')
  // The last field read is number 14, so 15 fields are the least that will do.
  if (!fields || fields.length < 15) return undefined
  const [latDeg, lonDeg, heightM] = fields.slice(2, 5).map(realField)
  if (latDeg === undefined || lonDeg === undefined || heightM === undefined) return undefined
  // Accuracies and age fall back to 0 when unreadable, so 0 can also mean unknown.
  const real = (index: number) => realField(fields[index]) ?? 0
  return {
    solutionStatus: fields[0],
    positionType: fields[1],
    latDeg,
    lonDeg,
    latSigmaM: real(7),
    lonSigmaM: real(8),
    heightSigmaM: real(9),
    correctionAgeS: real(11),
    satellitesTracked: integerField(fields[13]) ?? 0,
    satellitesUsed: integerField(fields[14]) ?? 0,
  }
}
