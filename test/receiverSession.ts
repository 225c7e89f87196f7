import { vi } from 'vitest'
import { settingSet } from '../src/app/settings.ts'
import { setEngineLink } from '../src/platform/engine.ts'
import { disconnectReceiver } from '../src/receiver/link/connect.ts'
import { startLinkCheck } from '../src/receiver/link/linkCheck.ts'
import { subscribePositionStreamToNmea } from '../src/receiver/link/positionStream.ts'
import { startReceiverConnectionSync } from '../src/receiver/link/receiverSession.ts'

/** For tests that need no engine: every call is taken and answers nothing. */
export function useSilentEngine(): void {
  setEngineLink({ call: async () => undefined, listen: () => () => {} })
}

/**
 * Fake timers, and all that runs beside a link; its transport, under 'bluetooth', is the test's own. Made for
 * `beforeEach`, which calls the answer after the test.
 */
export async function startReceiverSession(): Promise<() => Promise<void>> {
  vi.useFakeTimers()
  // biome-ignore lint/correctness/useHookAtTopLevel: it is no hook
  useSilentEngine()
  await settingSet('target_bdaddr', '00:11')
  startReceiverConnectionSync()
  subscribePositionStreamToNmea()
  const stopLinkCheck = startLinkCheck()
  return async () => {
    await disconnectReceiver()
    stopLinkCheck()
    vi.useRealTimers()
  }
}
