/*
 * Runs invented series of sentences through `followLinkDelay` and compares the ages it yields,
 * written as one string with an entry per sentence. `inTime` and `backlog` build the pieces in
 * seconds, a case joins them, and `ages` converts to milliseconds and carries the delay from one
 * sentence to the next.
 */
import { expect, test } from 'vitest'
import { followLinkDelay, type LinkDelay, momentMs } from './linkDelay.ts'

/** A sentence: when it came and which second of the day it told; then the device's clock, where that differs. */
type Sentence = [arrivedS: number, toldS: number, deviceS?: number]

/** What is known after each sentence: how many seconds old its position is, or "?" as long as nobody can tell. */
function ages(sentences: Sentence[]): string[] {
  let delay: LinkDelay | undefined
  return sentences.map(([arrivedS, toldS, deviceS = arrivedS]) => {
    // A told second may run past the end of the day: 86,400 becomes 0. Rounding removes the
    // fractions that steps of 0.1 s leave.
    const timeOfDayMs = Math.round((toldS % 86_400) * 1000)
    const arrivedMs = arrivedS * 1000
    delay = followLinkDelay(delay, { arrivedMs, deviceMs: deviceS * 1000, timeOfDayMs })
    // For a repeated sentence `followLinkDelay` answers the former delay, so the moment stays and
    // the age grows: told at 2 s and repeated at 60 s gives 58.
    return delay.trial ? '?' : ((arrivedMs - momentMs(delay)) / 1000).toFixed(0)
  })
}

/** Sentences that come at their moment, for some seconds. */
function inTime(fromS: number, seconds: number, { everyS = 1, clockS = 43_200 } = {}): Sentence[] {
  // `clockS` is what the receiver's clock shows at second 0; noon unless a case says otherwise.
  return Array.from({ length: Math.round(seconds / everyS) }, (_, i) => {
    const atS = fromS + i * everyS
    return [atS, atS + clockS]
  })
}

/** Sentences of some seconds that had piled up: they come together. */
function backlog(arrivedS: number, fromS: number, seconds: number, everyS = 1): Sentence[] {
  // Arrivals lie 10 ms apart while the told times keep their spacing. `backlog(8, 3, 6)` delivers
  // seconds 3 to 8 from 8.00 s on, hence the ages 5 4 3 2 1 0.
  return inTime(fromS, seconds, { everyS }).map(([, toldS], i) => [arrivedS + i / 100, toldS])
}

// A trial lasts 900 ms. At one sentence a second the second one ends it, so '? 0'; at ten a second
// the nine from 0.0 to 0.8 s stay open.
test.each<[what: string, sentences: Sentence[], ages: string]>([
  ['a good link', inTime(0, 4), '? 0 0 0'],
  ['ten sentences a second', inTime(0, 1.3, { everyS: 0.1 }), '? ? ? ? ? ? ? ? ? 0 0 0 0'],
  ['over midnight', inTime(0, 4, { clockS: 86_398 }), '? 0 0 0'],
  [
    'a link that stood still hands out what had piled up',
    [...inTime(0, 3), ...backlog(8, 3, 6), ...inTime(9, 2)],
    '? 0 0 5 4 3 2 1 0 0 0',
  ],
  [
    'a link too slow for what the receiver sends',
    [...inTime(0, 2), ...inTime(2, 6).map(([atS, toldS], i): Sentence => [atS + i, toldS])],
    '? 0 0 1 2 3 4 5',
  ],
  [
    'a receiver that repeats its last sentence: its position grows old',
    [...inTime(0, 3), [3, 43_202], [4, 43_202], [60, 43_202], [61, 43_261]],
    '? 0 0 1 2 58 0',
  ],
  [
    'leap seconds are taken off: the clock goes back without a gap',
    [...inTime(0, 3), ...inTime(3, 3, { clockS: 43_182 })],
    '? 0 0 0 0 0',
  ],
  [
    'leap seconds are learned after a silence, and once more what had piled up comes',
    [...inTime(0, 3), ...inTime(60, 2, { clockS: 43_218 }), ...inTime(62, 2), ...backlog(74, 64, 3)],
    '? 0 0 0 0 0 0 10 9 8',
  ],
  [
    'a new link begins with what had piled up, then keeps pace',
    [...backlog(10, 2, 8), ...inTime(10.2, 3)],
    '? ? ? ? ? ? ? ? ? 0 0',
  ],
  ['one sentence was left of hours ago', [[0, 30_000], ...inTime(0.2, 3)], '? ? 0 0'],
  [
    'the receiver sends the same since the link began',
    inTime(0, 4).map(([atS]): Sentence => [atS, 43_200]),
    '? ? ? ?',
  ],
  [
    'the device slept for a minute: its clock went on, and old sentences wait',
    [
      ...inTime(0, 3),
      ...backlog(3, 3, 3).map(([atS, toldS]): Sentence => [atS, toldS, atS + 60]),
      ...inTime(63.5, 3).map(([atS, toldS]): Sentence => [atS - 60, toldS, atS]),
    ],
    '? 0 0 ? ? ? ? 0 0',
  ],
])('%s', (_what, sentences, expected) => {
  expect(ages(sentences).join(' ')).toBe(expected)
})

test.each([1.0001, 0.9999])('a clock that runs off by %d makes no delay over a day', (rate) => {
  // At 1.0001 the arrivals fall 8.64 s behind over the day. `CLOCK_ERROR` takes off more than that
  // at each step, so `lateMs` keeps returning to 0.
  const day = inTime(0, 86_400).map(([atS, toldS]): Sentence => [atS * rate, toldS])
  // The first sentence is always on trial and gives '?', so it is left out.
  expect(new Set(ages(day).slice(1))).toEqual(new Set(['0']))
})
