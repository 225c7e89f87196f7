import { EngineError } from '../../../platform/engine.ts'

const CHECK_MS = 2000

/**
 * Asks the engine every 2 s whether it still holds a link: news of its end may have come while the page was away.
 * Answers the function that ends the watch.
 */
export function watchEngineLink(isOpen: () => Promise<boolean>, onLost: () => void): () => void {
  let stopped = false
  const timer = setInterval(async () => {
    // An engine that cannot be reached may still hold the link.
    const open = await isOpen().catch((error: unknown) => error instanceof EngineError)
    if (!open && !stopped) onLost()
  }, CHECK_MS)
  return () => {
    stopped = true
    clearInterval(timer)
  }
}
