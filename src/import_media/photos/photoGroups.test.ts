/*
 * Checks the search over photos and the grouping, labelling and time text of days. The day test
 * sets the process time zone, and a hook puts the old one back after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { textIn } from '../../app/texts.ts'
import type { ProjectPhoto } from '../../project/photos.ts'
import { filterProjectPhotos, groupPhotosByDay, photoDayLabel, photoTimeText } from './photoGroups.ts'

/**
 * Fills the required fields, so a test states only what matters to it.
 */
const photo = (fileName: string, fields: Partial<ProjectPhoto> = {}): ProjectPhoto => ({
  path: `photos/${fileName}`,
  fileName,
  pointName: '',
  modifiedMs: 0,
  size: 1,
  ...fields,
})

test('a search looks at points, files and codes', () => {
  const photos = [
    photo('a.jpg', { pointName: 'P12' }),
    photo('p1.png'),
    photo('b.jpg', { pointName: 'Q', point: { code: 'Stop1' } as ProjectPhoto['point'] }),
    photo('c.jpg', { pointName: 'X' }),
  ]
  const found = (query: string) => filterProjectPhotos(photos, query).map(({ fileName }) => fileName)
  // Blanks are trimmed and case is ignored: "p1" is in the point name P12, in the file name p1.png
  // and in the code Stop1.
  expect(found(' P1 ')).toEqual(['a.jpg', 'p1.png', 'b.jpg'])
  expect(found('  ')).toHaveLength(4)
  expect(found('none')).toEqual([])
})

const zone = process.env.TZ
afterEach(() => {
  // Assigning undefined to an environment variable would store the text "undefined", so an unset
  // zone has to be deleted.
  if (zone === undefined) delete process.env.TZ
  else process.env.TZ = zone
})

test('days go by the calendar, also where the clock is changed', () => {
  // Must come before the first date is built. Months count from 0, so 2 is March. Going back 24
  // hours from 00:30 on the 30th would land at 23:30 on the 28th and skip yesterday.
  process.env.TZ = 'Europe/Berlin'
  // The night before had 23 hours.
  const now = new Date(2026, 2, 30, 0, 30)
  const at = (...time: [number, number, number, number, number]) =>
    photo('p.jpg', { capturedMs: new Date(...time).getTime() })
  const photos = [
    at(2026, 2, 30, 0, 0),
    at(2026, 2, 29, 23, 59),
    at(2026, 2, 29, 0, 0),
    at(2026, 2, 28, 23, 59),
  ]
  expect(
    groupPhotosByDay(photos).map(({ day, photos }) => [textIn('en', photoDayLabel(day, now)), photos.length]),
  ).toEqual([
    ['Today', 1],
    ['Yesterday', 2],
    ['2026-03-28', 1],
  ])
  expect(photoTimeText(photos[3])).toBe('2026-03-28  23:59')
})
