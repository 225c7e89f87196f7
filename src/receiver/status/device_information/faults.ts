import { type TextPair, tr } from '../../../app/texts.ts'
import type { RaymandFaultLog } from '../../protocols/raymand/records.ts'

/** The log under `device_faults`; an empty one while the receiver has reported nothing. */
export function faultLogOf(value: unknown): RaymandFaultLog {
  return Array.isArray(value) ? value : []
}

export function faultLogErrorCount(log: RaymandFaultLog): number {
  return log.filter((fault) => fault.isError).length
}

export function faultCountsText(log: RaymandFaultLog): TextPair {
  const errors = faultLogErrorCount(log)
  return tr(
    `${log.length} entr${log.length === 1 ? 'y' : 'ies'}, ${errors} error(s)`,
    `${log.length} مورد، ${errors} خطا`,
  )
}
