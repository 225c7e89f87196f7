/*
 * Pins the limits at which the status strip changes colour or icon, using values on a limit and
 * just past it.
 */
import { expect, test } from 'vitest'
import { baseBadgeColor, correctionAgeLook } from './correctionAge.ts'
import { datalinkIcon } from './datalink.ts'

test('the age of corrections: colour by the exact age, text in whole seconds', () => {
  const [grey, green, amber, red] = ['#9E9E9E', '#43A047', '#FFA000', '#E53935']
  // 7.4 and 30.2 show that the colour follows the unrounded age: the text still says 7s and 30s,
  // but the next colour applies.
  const cases: [number | undefined, string, string][] = [
    [undefined, 'Age: —', grey],
    [0, 'Age: 0s', green],
    [0.4, 'Age: 1s', green],
    [7, 'Age: 7s', green],
    [7.4, 'Age: 7s', amber],
    [30, 'Age: 30s', amber],
    [30.2, 'Age: 30s', red],
  ]
  for (const [age, text, color] of cases) expect(correctionAgeLook(age)).toEqual({ text, color })
})

test('a base is live for 5 s after it sent corrections', () => {
  const now = 1_000_000
  const isLive = (lastSentMs: number) => baseBadgeColor(lastSentMs, now) === '#43A047'
  // An age of exactly 5000 ms still counts; now + 1 gives an age of -1 ms and does not.
  expect([now - 5000, now - 5001, 0, now + 1].map(isLive)).toEqual([true, false, false, false])
})

test('the datalink icon depends on the work mode and the kind of network', () => {
  // Stray spaces and lower case are accepted in both words.
  expect(datalinkIcon(' network', 'wifi ', false)).toBe('wifi')
  expect(datalinkIcon('NETWORK', 'GPRS', true)).toBe('sim')
  expect([datalinkIcon('BLUE', '', false), datalinkIcon('BLUE', '', true)]).toEqual(['phone', 'tower'])
  expect([datalinkIcon('', '', false), datalinkIcon('', '', true)]).toEqual(['direct', 'tower'])
})
