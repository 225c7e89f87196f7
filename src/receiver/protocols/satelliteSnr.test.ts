/*
 * Feeds numbered messages to the accumulator and checks when a table comes out and what it holds.
 * Each call of `tables` has its own accumulator, whose state runs through the messages in order.
 */
import { expect, test } from 'vitest'
import { wrapNmeaSentence } from './checksums.ts'
import { SatelliteSnrAccumulator } from './satelliteSnr.ts'

/** Feeds message bodies and gives what each of them completed. */
function tables(...messages: string[]) {
  const accumulator = new SatelliteSnrAccumulator()
  return messages.map((message) => accumulator.add(wrapNmeaSentence(`GPSNR,${message}`), 1000)?.satellites)
}

test('an epoch is complete with its last message, and numbers tell the constellation', () => {
  // 40.6 rounds to 41, 165 becomes GB 5 and 261 becomes GA 0; 298 is beyond the last range, and 7
  // has no signal above 0.
  expect(
    tables('3,1,9,5,45,0,38', '3,2,9,70,40.6,,,165,30,31,32', '3,3,9,261,12,0,0,298,9,9,9,7,0,-1,x'),
  ).toEqual([
    undefined,
    undefined,
    [
      { talker: 'GP', prn: 5, snr: { L1: 45, L5: 38 } },
      { talker: 'GL', prn: 70, snr: { L1: 41 } },
      { talker: 'GB', prn: 5, snr: { L1: 30, L2: 31, L5: 32 } },
      { talker: 'GA', prn: 0, snr: { L1: 12 } },
    ],
  ])
})

test('a lost message drops its epoch, the next message 1 starts anew', () => {
  const [, third, again] = tables('3,1,9,5,45,0,0', '3,3,9,6,45,0,0', '1,1,9,7,45,0,0')
  expect(third).toBeUndefined()
  expect(again).toEqual([{ talker: 'GP', prn: 7, snr: { L1: 45 } }])
})

test('an epoch that never ends keeps no more than all satellites there are', () => {
  const accumulator = new SatelliteSnrAccumulator()
  for (let n = 1; n <= 2000; n++) {
    // The numbers repeat after 297 messages and overwrite their own entries, so the map stops
    // growing.
    accumulator.add(wrapNmeaSentence(`GPSNR,999999,${n},9,${(n % 297) + 1},40,40,40`))
  }
  expect(accumulator.add(wrapNmeaSentence('GPSNR,2001,2001,9'))?.satellites.length).toBeLessThan(300)
})
