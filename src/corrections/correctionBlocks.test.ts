/*
 * Drives the correction queue with a mocked receiver send under fake timers, so that waits and
 * block ages are exact to the millisecond. The queue, the stream mark and the value holders live
 * at module level and outlast a test, hence the new stream before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../test/receiverSession.ts'
import type { sendCorrectionBytesToReceiver } from '../receiver/link/receiver.ts'
import { beginCorrectionStream, receiverNeedsRtcm3, takeCorrectionBlock } from './correctionBlocks.ts'
import { phoneCorrectionBlockCount, phoneCorrectionLastDataMs } from './phoneCorrections.ts'

/**
 * Hoisted because `vi.mock` is lifted above the imports, and its factory needs this mock.
 */
const send = vi.hoisted(() => vi.fn<typeof sendCorrectionBytesToReceiver>())
vi.mock('../receiver/link/receiver.ts', async (original) => ({
  ...(await original<object>()),
  sendCorrectionBytesToReceiver: send,
}))

beforeEach(() => {
  vi.useFakeTimers()
  useSilentEngine()
  beginCorrectionStream()
})
afterEach(async () => {
  // Lets a write under way end. Otherwise `isWriting` would stay true and the next test's blocks
  // would only queue.
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  send.mockReset()
})

const take = (number: number, atMs = Date.now()) => takeCorrectionBlock({ data: Uint8Array.of(number), atMs })
const sent = () => send.mock.calls.map(([data]) => data[0])

/** A link that needs so long for each block. */
function slowLink(ms: number): void {
  send.mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, ms))
    return 'sent'
  })
}

test('blocks go out in their order, the next one when the last one is out; old ones are left out', async () => {
  slowLink(4000)
  for (const number of [1, 2, 3, 4]) take(number)
  await vi.advanceTimersByTimeAsync(3999)
  expect(sent()).toEqual([1])
  // Block 2 goes out at 4000 ms and block 3 at 8000. At 12,000, block 4 is older than 10 s and is
  // dropped.
  await vi.advanceTimersByTimeAsync(5000)
  expect(sent()).toEqual([1, 2, 3])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent()).toEqual([1, 2, 3])

  // A page that was frozen for a minute gets all at once.
  const now = Date.now()
  // Blocks 60 to 11 are too old. Block 10 is exactly 10,000 ms old, which still passes.
  for (let second = 60; second >= 0; second--) take(second, now - second * 1000)
  await vi.advanceTimersByTimeAsync(1)
  expect(sent()).toEqual([1, 2, 3, 10])
  // Dropped blocks count too: 4 + 61.
  expect(phoneCorrectionBlockCount.value).toBe(65)
})

test('a block that is still on its way does not make the next stream look alive', async () => {
  slowLink(500)
  take(1)
  beginCorrectionStream()
  await vi.advanceTimersByTimeAsync(1000)
  expect([sent(), phoneCorrectionLastDataMs.value]).toEqual([[1], 0])
})

test('corrections in which a receiver finds nothing are not called received', async () => {
  send.mockResolvedValue('incomplete')
  // Block 10 comes exactly 10,000 ms after block 0, not yet over the limit; block 11 raises the
  // flag once its write settles.
  for (let second = 0; second < 12; second++) {
    take(second)
    expect(receiverNeedsRtcm3.value).toBe(false)
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect([receiverNeedsRtcm3.value, phoneCorrectionLastDataMs.value]).toEqual([true, 0])
  send.mockResolvedValue('sent')
  take(1)
  await vi.advanceTimersByTimeAsync(0)
  expect([receiverNeedsRtcm3.value, phoneCorrectionLastDataMs.value]).toEqual([false, Date.now()])
})
