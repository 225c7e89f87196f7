/*
 * Feeds the sampler a run of counts with given times, so that no clock is needed, and compares the
 * rates.
 */
import { expect, test } from 'vitest'
import { byteRateSampler } from './byteRate.ts'

test('blocks that come close together count as one, and a counter that begins anew is no negative rate', () => {
  const sample = byteRateSampler()
  // At 1000 ms the 100 bytes seen at 300 ms are included: 1380 - 1000 over one second makes 380.
  const counts: [total: number | undefined, atMs: number, rate: number][] = [
    [1000, 0, 0],
    [1100, 300, 0],
    [1380, 1000, 380],
    [1500, 1300, 380],
    [undefined, 1500, 380],
    [1760, 2000, 380],
    [20, 2100, 0],
    [520, 3100, 500],
  ]
  for (const [total, atMs, rate] of counts) expect([atMs, sample(total, atMs).current]).toEqual([atMs, rate])
  for (let second = 0; second < 60; second++) sample(520 + second, 4100 + second * 1000)
  expect(sample(600, 64_100).history).toHaveLength(44)
})
