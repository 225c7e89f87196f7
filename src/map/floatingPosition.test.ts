/*
 * Checks where floatingOffset puts a button of 68 pixels in an area that leaves 332 by 732 free.
 */
import { expect, test } from 'vitest'
import { floatingOffset } from './floatingPosition.ts'

const area = { width: 400, height: 800 }

test.each([
  ['first start: in the middle above the panel', 200, undefined, { x: 166, y: 516 }],
  ['saved place', 0, { x: 1, y: 0.5 }, { x: 332, y: 366 }],
  ['pulled up from under a panel', 200, { x: 0, y: 1 }, { x: 0, y: 516 }],
  ['a panel higher than the area', 900, { x: 0, y: 1 }, { x: 0, y: 0 }],
])('a floating button: %s', (_, inset, saved, expected) => {
  // An inset of 200 gives 800 - 68 - 200 - 16 = 516 as the lowest place; 900 gives -184, raised to
  // 0.
  expect(floatingOffset(area, 68, inset, saved)).toEqual(expected)
})
