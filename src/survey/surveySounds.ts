import { engineDebugLog, errorText } from '../app/log.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { playSignal, type SignalName, vibrateSignal, vibrateTick } from '../platform/feedback.ts'

/** Whether the recording of points may be heard and felt; on at every start. */
export const surveySoundsEnabled = new ValueHolder(true)

/** Tells without a look at the screen how it went. Success is signalled after the point is stored. */
export function giveFeedback(signal: SignalName): void {
  if (surveySoundsEnabled.value) giveSignal(signal)
}

/** The same for what guides the surveyor, which nobody switches off. */
export function giveSignal(signal: SignalName): void {
  try {
    playSignal(signal)
  } catch (error) {
    engineDebugLog(`play ${signal} sound failed: ${errorText(error)}`)
  }
  vibrateSignal(signal)
}

/** Lets the surveyor feel that another epoch was taken. */
export function giveTick(): void {
  if (surveySoundsEnabled.value) vibrateTick()
}
