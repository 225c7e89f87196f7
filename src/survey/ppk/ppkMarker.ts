import { engineDebugLog } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { type CommandLine, runReceiverCommands } from '../../receiver/link/commandRunner.ts'
import { activeDriver } from '../../receiver/link/receiver.ts'
import type { MarkerExchange } from '../measurementController.ts'
import { isPpkMarkerReady } from '../surveyMode.ts'

/** How long the receiver may take to answer. */
const ANSWER_MS = 3000

/** Opens and closes the marker of one point, and tells the surveyor when the receiver refuses. */
export function ppkMarkerOf(name: string, code: string): MarkerExchange {
  return {
    name,
    code,
    async open() {
      const problem = activeDriver.value.ppkMarkerProblem(name, code)
      if (problem) {
        showMessage(joinTexts(tr('Point not started. ', 'برداشت نقطه شروع نشد. '), problem), {
          kind: 'error',
          atTop: true,
          durationMs: 8000,
        })
        return false
      }
      if (await startPpkMarker(name, code)) return true
      showMessage(
        tr(
          'PPK marker refused by the receiver — point not started.',
          'گیرنده نشانه PPK را نپذیرفت — برداشت نقطه شروع نشد.',
        ),
        { kind: 'error', atTop: true },
      )
      void resetPpkMarker()
      return false
    },
    close: (keep) => (keep ? finishPpkMarker() : cancelPpkMarker()),
  }
}

/** True once the receiver has opened the marker; where its dialect has no answers, once it was told to. */
async function startPpkMarker(name: string, code: string): Promise<boolean> {
  const driver = activeDriver.value
  const start = driver.ppkMarkerStartCommand(name, currentAntennaHeight.value)
  if (!start) return false
  const prepare = driver.ppkMarkerPreCommand(name, code === 'None' ? '' : code)
  const { ok, lines } = await runMarkerCommands([prepare && { line: prepare, isVital: true }, start])
  const { outcome } = lines[lines.length - 1]
  if (outcome === 'no answer') {
    engineDebugLog('DeviceManager: PPK marker start unanswered after 0:00:03.000000 — treating as refused')
  }
  return ok && (outcome === 'accepted' || !driver.ppkMarkerNeedsAck())
}

/** Closes the marker: its epochs belong to the point. */
async function finishPpkMarker(): Promise<boolean> {
  return (await runMarkerCommands([activeDriver.value.ppkMarkerFinishCommand()])).ok
}

/** Discards the marker of a point that was given up. */
async function cancelPpkMarker(): Promise<boolean> {
  const driver = activeDriver.value
  // Left open, it would take the epochs of the next point.
  return (await runMarkerCommands([driver.ppkMarkerCancelCommand() ?? driver.ppkMarkerFinishCommand()])).ok
}

/**
 * Clears a marker that an interrupted measurement has left open, also one of a page that vanished. For screens
 * that measure, when they open.
 */
export async function resetPpkMarker(): Promise<void> {
  if (isPpkMarkerReady()) await runMarkerCommands([activeDriver.value.ppkMarkerCancelCommand()])
}

function runMarkerCommands(lines: (string | CommandLine | undefined)[]) {
  return runReceiverCommands(
    lines.filter((line) => line !== undefined),
    { replyTimeoutMs: ANSWER_MS },
  )
}
