/*
 * Reads the receiver's replies about a PPK marker: whether it was started or rejected, and how far
 * the sampling has come.
 */
import { integerField } from '../fields.ts'

/** What became of a PPK marker, under `device_ppk_marker`. */
export type AtlasPpkMarkerEvent =
  | { kind: 'started' }
  | { kind: 'rejected' }
  | { kind: 'sample'; pointName: string; pointNumber: number | undefined; sample: number; total: number }

/** "#PPK,MARKER-START,…,OK" and "#PPK,MARKER-SAMPLE,name,number,sample,total"; a name may hold commas. */
export function parsePpkMarkerReply([, event, ...values]: string[]): AtlasPpkMarkerEvent | undefined {
  if (event === 'MARKER-START') {
    // The verdict is the last value, however many stand before it; a word other than OK and ERROR
    // gives no event.
    const verdict = values.at(-1)?.trim().toUpperCase()
    if (verdict === 'OK') return { kind: 'started' }
    return verdict === 'ERROR' ? { kind: 'rejected' } : undefined
  }
  if (event !== 'MARKER-SAMPLE' || values.length < 4) return undefined
  // Counted from the end because of commas in names: "A,B,7,3,10" gives the name "A,B", number 7
  // and sample 3 of 10. An unreadable point number is let through as undefined.
  const [pointNumber, sample, total] = values.slice(-3).map(integerField)
  if (sample === undefined || total === undefined) return undefined
  return { kind: 'sample', pointName: values.slice(0, -3).join(','), pointNumber, sample, total }
}
