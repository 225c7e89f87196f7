import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { type CommandOutcome, runReceiverCommands } from '../link/commandRunner.ts'
import { liveValue } from '../link/liveData.ts'
import { activeDriver, receiverConnected } from '../link/receiver.ts'
import { wholeMillimetres } from '../protocols/commandText.ts'
import type { AntennaRecord } from '../protocols/records.ts'
import { onOff } from './sandingRows.ts'

/** An occupation of a point, marked in the raw data that the receiver records. */
export interface PointMark {
  name: string
  code: string
  /** Up to the phase centre of the antenna. */
  heightMm: number
  /** Seconds to stay on the point. */
  epochs: number
}

interface Occupation {
  mark: PointMark
  /** By `performance.now()`. */
  startedMs: number
  /** The user has ended it; the receiver is told as soon as it can be reached. */
  isGivenUp: boolean
}

/** The occupation whose mark is open in the receiver. */
export const occupation = new ValueHolder<Occupation | undefined>(undefined)

/** What lies between the end of the pole and the phase centre; 0 while the antenna is not known. */
export function antennaOffsetMm(antenna: AntennaRecord | '' | undefined): number {
  return antenna ? antenna.upperOffsetMm : 0
}

/** Millimetres as they go out: up to 4 decimals, without trailing zeros. */
export function markHeightText(heightMm: number): string {
  return String(Number(heightMm.toFixed(4)))
}

export function pointMarkCommand({ name, code, heightMm, epochs }: PointMark, isOpen: boolean): string {
  return `SET,DEVICE.RECORD.MARK,${name}+${code}|${markHeightText(heightMm)}|${epochs}|${onOff(isOpen)}`
}

/** pt1 becomes pt2, pt09 pt10 and 007 8; a name without a number at its end stays. */
export function nextMarkName(name: string): string {
  const [, head, digits] = /^(.*?)(\d+)$/.exec(name) ?? []
  return digits && digits.length <= 15 ? `${head}${Number(digits) + 1}` : name
}

/** Seconds on the point, by the clock: timers of a hidden page run slowly. */
export function occupiedEpochs({ startedMs }: Occupation): number {
  return Math.floor((performance.now() - startedMs) / 1000)
}

/**
 * The receiver may leave a mark without an answer, but no question: when that gets none either, the link is broken and
 * the mark got lost.
 */
async function sendMark(mark: PointMark, isOpen: boolean): Promise<CommandOutcome> {
  const { lines } = await runReceiverCommands([
    pointMarkCommand(mark, isOpen),
    'GET,DEVICE.RECORD.RTK_RECORD',
  ])
  const [sent, question] = lines
  return sent.outcome === 'sent' && question.outcome !== 'accepted' ? 'not sent' : sent.outcome
}

const isTaken = (outcome: CommandOutcome) => outcome === 'accepted' || outcome === 'sent'

function showFailure(text: Text): void {
  showMessage(text, { kind: 'error' })
}

/** Switches the recording of raw data; true once the receiver says so. A new recording needs the pole's height. */
export async function setRawRecording(isOn: boolean, poleM: number): Promise<boolean> {
  const antenna = [
    'SET,ANTENNA.MEASUREMENT.METHOD,16',
    `SET,ANTENNA.MEASUREMENT.HEIGHT,${wholeMillimetres(poleM)}`,
  ]
  const { lines } = await runReceiverCommands([
    ...(isOn ? antenna.map((line) => ({ line, pauseMs: 200 })) : []),
    `SET,DEVICE.RECORD.RTK_RECORD,${onOff(isOn)}`,
    'GET,DEVICE.RECORD.RTK_RECORD',
  ])
  const [set, told] = lines.slice(-2)
  const isSet = told.outcome === 'accepted' ? liveValue('device_ppk') === isOn : set.outcome === 'accepted'
  if (!isSet) showFailure(tr('Receiver refused the record switch', 'گیرنده تغییر ثبت داده را نپذیرفت'))
  return isSet
}

/**
 * Opens a mark, which closes by itself. Without raw data behind it, it would be worth nothing: that is switched on first.
 * `onEnd` hears how long the point was occupied.
 */
export async function startPointMark(
  mark: PointMark,
  poleM: number,
  onEnd: (epochs: number) => void,
): Promise<void> {
  if (liveValue('device_ppk') !== true && !(await setRawRecording(true, poleM))) return
  if (!isTaken(await sendMark(mark, true))) {
    return showFailure(tr('Receiver refused the mark', 'گیرنده نشانه را نپذیرفت'))
  }
  occupation.value = { mark, startedMs: performance.now(), isGivenUp: false }
  let closing = false
  const timer = setInterval(async () => {
    const { value } = occupation
    // While the link is broken, the mark stays open in the receiver.
    if (!value || closing || !receiverConnected.value) return
    const epochs = occupiedEpochs(value)
    if (!value.isGivenUp && epochs < mark.epochs) return
    closing = true
    const isClosed = activeDriver.value.family !== 'sanding' || (await closePointMark(mark, epochs))
    closing = false
    if (!isClosed) return
    clearInterval(timer)
    occupation.value = undefined
    onEnd(epochs)
  }, 200)
}

/** Ends the occupation before its time. */
export function giveUpOccupation(): void {
  const { value } = occupation
  if (value) occupation.value = { ...value, isGivenUp: true }
}

/** False while the receiver can't be reached. */
async function closePointMark(mark: PointMark, epochs: number): Promise<boolean> {
  const outcome = await sendMark(mark, false)
  if (outcome === 'not sent') return false
  const { name } = mark
  if (!isTaken(outcome)) {
    showFailure(tr('Receiver refused the closing mark', 'گیرنده پایان نشانه را نپذیرفت'))
  } else if (epochs >= mark.epochs) {
    showMessage(
      tr(
        `Point ${name} occupied for ${epochs} epochs`,
        `نقطه \u2068${name}\u2069 به مدت ${epochs} اپوک اشغال شد`,
      ),
      { kind: 'success' },
    )
  } else {
    showMessage(
      tr(
        `Point ${name} ended early at ${epochs} epochs`,
        `نقطه \u2068${name}\u2069 زودتر و پس از ${epochs} اپوک پایان یافت`,
      ),
    )
  }
  return true
}
