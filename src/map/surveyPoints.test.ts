/*
 * Checks the search for the nearest place, the zoom at which symbols begin, and which layers and
 * entries an overlay gets from the display settings. All of it runs on plain data, without a map.
 */
import { expect, test } from 'vitest'
import { defaultDisplaySettings } from './displaySettings.ts'
import { nearestPlace, surveyPointOverlay, symbolZoom } from './surveyPoints.ts'

test('the nearest point within the distance is found, also across the 180° meridian', () => {
  const east = { latDeg: 60, lonDeg: 179.9999 }
  const west = { latDeg: 60, lonDeg: -179.9998 }
  const tap = { latDeg: 60, lonDeg: -179.99999 }
  // At 60° a degree of longitude is half as long: `east` lies 0.00011° away, about 6.1 m, and
  // `west` 0.00019°, about 10.6 m. Hence 7 m finds `east` and 6 m nothing.
  expect(nearestPlace([west, east], tap, 20)).toBe(east)
  expect(nearestPlace([west, east], tap, 7)).toBe(east)
  expect(nearestPlace([west, east], tap, 6)).toBeUndefined()
})

test('symbols wait for the zoom at which the map can draw them, in a small project for none', () => {
  const grid = (count: number, stepDeg: number) =>
    Array.from({ length: count }, (_, index) => ({
      latDeg: 35 + stepDeg * Math.floor(index / 200),
      lonDeg: 51 + stepDeg * (index % 200),
    }))
  // 1500 is the most that one tile may hold, so even points on one spot need no wait.
  expect(symbolZoom(grid(1500, 0))).toBe(0)
  const wide = symbolZoom(grid(40_000, 0.001))
  expect(wide).toBeGreaterThan(8)
  // A tenth of the distance needs a bit more than three steps of the zoom.
  expect(symbolZoom(grid(40_000, 0.0001)) - wide).toBeGreaterThanOrEqual(3)
  // Zooms are whole numbers, so the 3.3 steps come out as 3 or 4.
  expect(symbolZoom(grid(40_000, 0.0001)) - wide).toBeLessThanOrEqual(4)
})

test('typed and imported points follow their own setting; what is hidden takes no taps', () => {
  const points = ['SURVEY', 'MANUAL', 'COGO', 'IMPORT'].map((type, id) => ({
    ...{ id, type, latDeg: 35.7, lonDeg: 51.4, name: type, code: '', elevation: '', comment: '' },
  }))
  const shown = (survey: boolean, input: boolean, name: boolean) => {
    // The defaults are shared and nested, so only a deep copy may be changed.
    const settings = structuredClone(defaultDisplaySettings)
    settings.survey.enabled = survey
    settings.input.enabled = input
    settings.name.enabled = name
    const { layers, entries } = surveyPointOverlay('ps', points, settings)
    return [layers.map(({ id }) => id), entries.map((entry) => entry.name)]
  }
  const all = points.map(({ name }) => name)
  expect(shown(true, true, true)).toEqual([['ps-recorded-symbol', 'ps-input-symbol', 'ps-label-name'], all])
  expect(shown(false, true, false)).toEqual([['ps-input-symbol'], ['MANUAL', 'IMPORT']])
  // One enabled label keeps every entry, even with both symbols off.
  expect(shown(false, false, true)).toEqual([['ps-label-name'], all])
})
