/*
 * Feeds the sentences built from a device position into the line handler and reads the epoch that
 * comes out. The decoder keeps state between lines, so it is reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../../../test/receiverSession.ts'
import { setAntennaHeight } from '../antennaHeight.ts'
import { lastEpoch } from '../epochs.ts'
import { handleNmeaLine, resetReceiverFixDecoderState } from '../positionStream.ts'
import { phoneSentences } from './phoneSentences.ts'

/**
 * The latitude's minutes are 59.999999994, which round up to a full degree at fewer decimals. The
 * longitude's whole degrees are 0, so its sign cannot come from them.
 */
const position = {
  timeMs: Date.UTC(2026, 4, 2, 23, 59, 59, 250),
  latDeg: -33.9999999999,
  lonDeg: -0.5,
  heightM: 1180,
  horizontalAccuracyM: 4,
  verticalAccuracyM: 6,
  speedMS: 1.5,
  courseDeg: 90,
}

afterEach(resetReceiverFixDecoderState)

test("the phone's position arrives as an epoch with both heights; an unknown height stays unknown", () => {
  useSilentEngine()
  setAntennaHeight(0)
  for (const line of phoneSentences(position, 2.5)) handleNmeaLine(line)
  expect(lastEpoch.value).toMatchObject({
    fixQuality: 1,
    orthometricHeightM: 1177.5,
    ellipsoidalHeightM: 1180,
  })
  expect(lastEpoch.value?.latDeg).toBeCloseTo(-34, 8)
  expect(lastEpoch.value?.lonDeg).toBeCloseTo(-0.5, 8)

  // One second after 23:59:59.250 is 00:00:00.250 of the next day, hence 250 below. The heights
  // must not linger from the epoch before.
  const later = { ...position, timeMs: position.timeMs + 1000, heightM: undefined, speedMS: undefined }
  for (const line of phoneSentences(later, 2.5)) handleNmeaLine(line)
  expect(lastEpoch.value?.timeOfDayMs).toBe(250)
  expect(lastEpoch.value?.orthometricHeightM).toBeUndefined()
  expect(lastEpoch.value?.ellipsoidalHeightM).toBeUndefined()
})
