/*
 * Sets the live position and the last epoch by hand and checks which question, if any, the entered
 * coordinates of a base raise.
 */
import { afterEach, expect, test } from 'vitest'
import { lastEpoch, livePosition, type PositionEpoch } from '../link/epochs.ts'
import { basePlaceQuestion } from './basePlace.ts'

afterEach(() => {
  livePosition.value = undefined
  lastEpoch.value = undefined
})

const site = { lat: 35.7, lon: 51.3, alt: 1170 }

// A thousandth of a degree of latitude is about 111 m, beyond the 50 m allowed; heights of 1100
// and 1170 differ by 70 m, beyond the same limit.
test.each([
  ['there', site, 4, undefined],
  ['at another site', { ...site, lat: 35.701 }, 4, /stands 111 m/],
  ['there, with a height above the geoid', { ...site, alt: 1100 }, 4, /above the ellipsoid/],
  ['there, as far as a base says that repeats its old coordinates', site, 7, /cannot tell/],
])('a base %s', (_where, place, fixQuality, question) => {
  livePosition.value = { latDeg: site.lat, lonDeg: site.lon }
  lastEpoch.value = { fixQuality, ellipsoidalHeightM: site.alt } as PositionEpoch
  const text = basePlaceQuestion(place)
  if (question) expect(text).toMatchObject({ en: expect.stringMatching(question) })
  else expect(text).toBeUndefined()
  // Even the right place raises a question once there is no position to compare it with.
  livePosition.value = undefined
  expect(basePlaceQuestion(place)).toMatchObject({ en: expect.stringMatching(/cannot tell/) })
})
