import { type OpenLink, openLink } from './receiver.ts'
import { timeOfDayStepMs } from './timeOfDay.ts'

/** A sentence that tells its own time. */
interface TimedSentence {
  timeOfDayMs: number
  /** When it came, by a clock that never jumps but stands still while the device sleeps. */
  arrivedMs: number
  /** The same by the device's clock, which counts on in its sleep but can be set. */
  deviceMs: number
}

/** How far behind the receiver a link is, as of its last sentence. */
export interface LinkDelay extends TimedSentence {
  /** How much later the sentence came than the promptest ones of this link. */
  lateMs: number
  /**
   * As long as it is there, even the promptest may have been late: the link has not kept pace with the receiver
   * for a while yet, and what comes may be what had piled up before.
   */
  trial?: { sinceMs: number; shiftMs: number }
}

/** More than any device's clock is off by. Over a day such an error would grow into a delay. */
const CLOCK_ERROR = 0.0002
/** Less than the second that lies between two sentences of most receivers. */
const TRIAL_MS = 900
/** By so much good links are irregular. */
const JITTER_MS = 300
const SLEEP_MS = 2000

/** The delay after one more sentence; `last` is that of the sentence before on the same link. */
export function followLinkDelay(last: LinkDelay | undefined, sentence: TimedSentence): LinkDelay {
  const { arrivedMs, deviceMs, timeOfDayMs } = sentence
  const newTrial = { sinceMs: arrivedMs, shiftMs: 0 }
  if (!last) return { ...sentence, lateMs: 0, trial: newTrial }
  const passedMs = arrivedMs - last.arrivedMs
  const hasSlept = deviceMs - last.deviceMs - passedMs > SLEEP_MS
  if (hasSlept) return { ...sentence, lateMs: 0, trial: newTrial }

  const stepMs = timeOfDayStepMs(last.timeOfDayMs, timeOfDayMs)
  // Another sentence of the same moment, or the same once more.
  if (stepMs === 0) return last
  // Sentences do not overtake each other: a step back is the receiver's clock being set, and no delay.
  const laterMs = stepMs < 0 ? 0 : passedMs * (1 - CLOCK_ERROR) - stepMs
  const lateMs = Math.max(0, last.lateMs + laterMs)
  if (!last.trial) return { ...sentence, lateMs }
  const { sinceMs, shiftMs } = last.trial
  const trial = { sinceMs, shiftMs: shiftMs + laterMs }
  if (Math.abs(trial.shiftMs) > JITTER_MS) return { ...sentence, lateMs, trial: newTrial }
  return arrivedMs - sinceMs < TRIAL_MS ? { ...sentence, lateMs, trial } : { ...sentence, lateMs }
}

/** The moment that the last sentence tells of, on the clock of `arrivedMs`. */
export function momentMs({ arrivedMs, lateMs }: LinkDelay): number {
  return arrivedMs - lateMs
}

/** Outlives a silence of the receiver, since what comes after it may have waited on the way. */
let current: { link: OpenLink | undefined; delay: LinkDelay } | undefined

/** To be called for each sentence with a time; answers how late the open link is with it. */
export function noteSentenceTime(timeOfDayMs: number, arrivedMs: number): LinkDelay {
  const link = openLink.value
  const last = current?.link === link ? current?.delay : undefined
  const delay = followLinkDelay(last, { timeOfDayMs, arrivedMs, deviceMs: Date.now() })
  current = { link, delay }
  return delay
}

/** How late what comes now is, as far as the sentences have shown; for data that tells no time. */
export function linkLateMs(): number {
  return current?.link === openLink.value ? (current?.delay.lateMs ?? 0) : 0
}

/** Whether what comes now tells of a moment since then (`performance.now`), and did not wait on its way before it. */
export function isOfMomentSince(sinceMs: number): boolean {
  return performance.now() - linkLateMs() >= sinceMs
}
