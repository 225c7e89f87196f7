/*
 * Translates the state code and error text of a receiver's caster connection into what a row can
 * show. The label and both flags depend on the state alone; the detail is chosen from the error
 * text, with the state deciding when to hide it or fill it in.
 */
import { type Text, tr } from '../../app/texts.ts'
import { casterRefusalText } from '../../corrections/casterRefusals.ts'

export interface RoverNtripState {
  label: Text
  /** Why it is so; '' when there is nothing to say. */
  detail: Text
  /**
   * An error text alone doesn't set this: ESTABLISHED with a 401 reply stays false.
   */
  isError: boolean
  isReceiving: boolean
}

const noConnection = tr(
  'Cannot reach the caster — check host, port and the SIM',
  'کستر در دسترس نیست — نشانی، پورت و سیم‌کارت را بررسی کنید',
)

const labels = new Map<string, Text>([
  ['RECEIVING', tr('Receiving corrections', 'در حال دریافت تصحیحات')],
  ['ESTABLISHED', tr('Connected, no data yet', 'متصل، هنوز داده‌ای نرسیده')],
  ['REQUEST_SENT', tr('Connecting…', 'در حال اتصال…')],
  ['PENDING', tr('Waiting to connect', 'در انتظار اتصال')],
  ['SOURCETABLE', tr('No stream — pick a mount point', 'بدون داده — یک مانت‌پوینت انتخاب کنید')],
  ['ERROR', tr('Failed', 'ناموفق')],
])

/** How a receiver's own caster connection is doing, from `device_rover_ntrip_state` and `..._error`. */
export function describeRoverNtripState(state: string, error: string): RoverNtripState {
  const reported = error.trim()
  // The TCP failure is tested first, in any letter case; a text that neither side knows is shown
  // trimmed, as reported.
  const known = /tcp connection error/i.test(reported) ? noConnection : casterRefusalText(reported)
  const isReceiving = state === 'RECEIVING'
  const noReason = state === 'ERROR' ? tr('The receiver gave no reason', 'گیرنده دلیلی اعلام نکرد') : ''
  return {
    label: labels.get(state) ?? tr('Idle', 'غیرفعال'),
    detail: isReceiving ? '' : (known ?? (reported || noReason)),
    isError: state === 'ERROR' || state === 'SOURCETABLE',
    isReceiving,
  }
}
