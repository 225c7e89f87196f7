/*
 * Checks which difference between two feature lists is sent to the map, and when undefined asks
 * for a full resend.
 */
import { expect, test } from 'vitest'
import { buildGeoJsonPointFeature } from './geoJson.ts'
import { featureChanges } from './overlay.ts'

/**
 * Ids start at 0, so a falsy id must still count as one.
 */
const [a, b, c, d, e, f, g] = Array.from({ length: 7 }, (_, id) => ({
  ...buildGeoJsonPointFeature({ latDeg: id, lonDeg: 0 }),
  id,
}))
const noId = buildGeoJsonPointFeature({ latDeg: 1, lonDeg: 1 })
const known = [a, b, c, d, e, f]

// Swapping c for g makes two changes against five kept, within the limit of half. Pure additions
// skip that limit, and equal lists answer before ids are looked at.
test.each([
  ['one more', known, [...known, g], { remove: [], add: [g] }],
  ['one less', known, [a, b, d, e, f], { remove: [2], add: [] }],
  ['many more', [a, b], known, { remove: [], add: [c, d, e, f] }],
  ['one changed', known, [a, b, g, d, e, f], { remove: [2], add: [g] }],
  ['the same in a new list', known, [...known], { remove: [], add: [] }],
  ['the same without ids', [noId], [noId], { remove: [], add: [] }],
  ['most of them', known, [g], undefined],
  ['one without id', known, [...known, noId], undefined],
  ['the first one', [], [a], undefined],
])('what is sent to the map: %s', (_, before, after, changes) => {
  expect(featureChanges(before, after)).toEqual(changes)
})
