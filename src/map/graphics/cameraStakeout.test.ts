/*
 * Pins down the camera-to-screen mapping, the clipping of guide lines and the distance label with
 * fixed numbers.
 */
import { expect, test } from 'vitest'
import { cameraImageToScreen, clipToFrame, targetDistanceText } from './cameraStakeout.ts'

test('the camera picture stands upright and covers the screen', () => {
  const size = { width: 360, height: 640 }
  expect(cameraImageToScreen(size, [0, 720])).toEqual({ x: 0, y: 0 })
  expect(cameraImageToScreen(size, [1280, 0])).toEqual({ x: 360, y: 640 })
  // The width sets the scale to 0.5, so 160 pixels are cut off above and below.
  expect(cameraImageToScreen({ width: 360, height: 320 }, [640, 360])).toEqual({ x: 180, y: 160 })
})

const size = { width: 200, height: 100 }
// The frame spans 18 to 182 across and 18 to 82 down; the corner line would enter at 0.6 of its
// length but leave at 0.4.
test.each([
  ['inside', [50, 50, 100, 60], [50, 50, 100, 60]],
  ['leaving to the right', [100, 50, 300, 50], [100, 50, 182, 50]],
  ['through the whole frame', [100, -100, 100, 200], [100, 18, 100, 82]],
  ['beside the frame', [5, 0, 5, 100], undefined],
  ['past a corner', [0, 30, 30, 0], undefined],
])('a guide line %s', (_, [x1, y1, x2, y2], expected) => {
  const clipped = clipToFrame(size, { x: x1, y: y1 }, { x: x2, y: y2 })
  expect(clipped?.flatMap(({ x, y }) => [x, y])).toEqual(expected)
})

// The unit is chosen before rounding, hence "100 cm" for 0.996.
test.each([
  [0.994, '99 cm'],
  [0.996, '100 cm'],
  [1.004, '1.00 m'],
])('%d m to the target reads %s', (metres, text) => {
  expect(targetDistanceText(metres)).toBe(text)
})
