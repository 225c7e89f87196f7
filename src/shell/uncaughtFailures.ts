import { failureReason } from '../app/failureReason.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { showMessage } from '../app/messages.ts'
import { joinTexts, tr } from '../app/texts.ts'
import { EngineError } from '../platform/engine.ts'

/** What fails without anyone who cares for it is in the log at least, and the user learns that it did not happen. */
export function tellUncaughtFailures(): void {
  window.addEventListener('unhandledrejection', ({ reason }) => {
    engineDebugLog(`uncaught: ${(reason instanceof Error && reason.stack) || errorText(reason)}`)
    if (isKnown(reason)) return
    showMessage(joinTexts(tr('This did not work: ', 'انجام نشد: '), failureReason(reason)), {
      kind: 'error',
      durationMs: 8000,
    })
  })
}

/** Given up on purpose, or told by the notice that the engine is away. */
function isKnown(reason: unknown): boolean {
  if (reason instanceof EngineError) return reason.kind === 'cancelled' || reason.kind === 'offline'
  return reason instanceof DOMException && reason.name === 'AbortError'
}
