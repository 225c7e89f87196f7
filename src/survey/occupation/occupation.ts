import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { timeOfDayStepMs } from '../../receiver/link/timeOfDay.ts'
import type { OccupationSettings } from './occupationSettings.ts'

/** An epoch that was taken. */
export interface OccupationEpoch extends PositionEpoch {
  /** The letter of its session and its number there: "a1", "a2", … "b1". */
  label: string
  /** From 0. */
  session: number
}

export type OccupationStepState =
  'waitingForFix' | 'waitingFixedAge' | 'waitingTolerance' | 'waitingInterval' | 'accepted' | 'finished'

/** A point on its way: several sessions of epochs, each begun with a fix that has settled. */
export interface Occupation {
  settings: OccupationSettings
  /** Of all sessions, in their order. */
  epochs: readonly OccupationEpoch[]
  /** The present session, from 0, and how many epochs it has. */
  session: number
  sessionEpochs: number
  /** What the last epoch of the receiver came to. */
  state: OccupationStepState
  /** How long it waits for the fix to settle or for the next epoch. */
  remainingSec?: number
  /** Times of day by the receiver's clock, which no delay of the link disturbs. */
  fixSinceMs?: number
  lastEpochMs?: number
}

export function newOccupation(settings: OccupationSettings): Occupation {
  return { settings, epochs: [], session: 0, sessionEpochs: 0, state: 'waitingForFix' }
}

/** How an epoch of the receiver stands against the tolerances. */
export interface EpochCheck {
  /** The solution is good enough. */
  fixOk: boolean
  /** So is all else. */
  tolerancesOk: boolean
}

/** Decides about one epoch of the receiver. A session has ended when the answer's `session` is another one. */
export function stepOccupation(
  occupation: Occupation,
  epoch: PositionEpoch,
  { fixOk, tolerancesOk }: EpochCheck,
): Occupation {
  const { settings, session } = occupation
  const now = epoch.timeOfDayMs
  if (occupation.state === 'finished') return occupation
  if (!fixOk) return clearFixHeld(occupation)

  const fixSinceMs = startOfWait(occupation.fixSinceMs ?? now, now)
  const lastEpochMs =
    occupation.lastEpochMs === undefined ? undefined : startOfWait(occupation.lastEpochMs, now)
  const held = { ...occupation, fixSinceMs, lastEpochMs, remainingSec: undefined }
  const fixedAgeSec = secondsBetween(fixSinceMs, now)
  if (fixedAgeSec < settings.fixedAgeSec) {
    return { ...held, state: 'waitingFixedAge', remainingSec: settings.fixedAgeSec - fixedAgeSec }
  }
  if (!tolerancesOk) return { ...held, state: 'waitingTolerance' }
  const passedSec = lastEpochMs === undefined ? Number.POSITIVE_INFINITY : secondsBetween(lastEpochMs, now)
  if (passedSec < settings.intervalSec) {
    return { ...held, state: 'waitingInterval', remainingSec: settings.intervalSec - passedSec }
  }

  const sessionEpochs = occupation.sessionEpochs + 1
  const label = String.fromCharCode(97 + session) + sessionEpochs
  const epochs = [...occupation.epochs, { ...epoch, label, session }]
  if (sessionEpochs < settings.epochsPerSession) {
    return { ...held, epochs, sessionEpochs, lastEpochMs: now, state: 'accepted' }
  }
  if (session + 1 >= settings.sessions) return { ...held, epochs, sessionEpochs, state: 'finished' }
  return { settings, epochs, session: session + 1, sessionEpochs: 0, state: 'accepted' }
}

/** The fix was lost, or is to be found anew: it must settle again. */
export function clearFixHeld(occupation: Occupation): Occupation {
  return { ...occupation, fixSinceMs: undefined, remainingSec: undefined, state: 'waitingForFix' }
}

/** Where the receiver's clock was set back meanwhile, the wait begins anew. */
function startOfWait(sinceMs: number, now: number): number {
  return timeOfDayStepMs(sinceMs, now) < 0 ? now : sinceMs
}

/** Full seconds from one time of day to a later one, also over midnight. */
function secondsBetween(fromMs: number, toMs: number): number {
  return Math.floor(timeOfDayStepMs(fromMs, toMs) / 1000)
}
