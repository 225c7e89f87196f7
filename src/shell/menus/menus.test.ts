/*
 * Checks the menus as data, without rendering: which tiles each receiver brand gets, which pages
 * and mode marks they carry, whether their images exist, and how the grid shrinks. Real drivers
 * are created from brand and model, so a change in a driver's family or capabilities can fail
 * these tests too.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../app/texts.ts'
import { createReceiverDriver } from '../../receiver/protocols/createDriver.ts'
import { layoutDeviceMenuGrid } from './deviceGrid.ts'
import { deviceMenu } from './deviceMenu.ts'
import type { HomeMenuEntry } from './menuEntry.ts'
import { menuImage } from './menuImages.ts'
import { projectMenu, surveyMenu, toolsMenu } from './menus.ts'

const titles = (entries: HomeMenuEntry[]) => entries.map(({ title }) => textIn('en', title))

test('the device menu offers what each receiver family can do', async () => {
  const always = ['Communication', 'Rover', 'Device Settings', 'Skyplot', 'NTRIP']
  // The offline tiles are expected while connected as well; the last column holds only what a
  // connection adds. The last two brands show that a receiver may get the common tiles and nothing
  // more.
  const cases: [brand: string, model: string, offline: string[], connected: string[]][] = [
    [
      'DEMO',
      'Simulator',
      ['Base', 'Static'],
      ['Device Information', 'Work Mode Status', 'PPK Marker', 'Pole Calibration', 'Re-Positioning'],
    ],
    [
      'STONEX',
      'S11',
      ['Base', 'Static', 'Raw Data'],
      ['Device Information', 'Work Mode Status', 'PPK Marker', 'Pole Calibration', 'Re-Positioning'],
    ],
    [
      'VOREV',
      'VOR1',
      ['Static'],
      ['Device Information', 'Satellite Settings', 'NMEA Settings', 'Re-Positioning'],
    ],
    ['VOREV', 'A1', ['Base', 'Static', 'Raw Data'], ['Device Information', 'PPK Marker', 'Re-Positioning']],
    ['SANDING', 'T5', ['Base', 'Static'], ['Device Information', 'PPK Marker']],
    ['ATLAS', 'Generic', ['Base', 'Static'], ['Device Information', 'PPK Marker', 'Pole Calibration']],
    [
      'RAYMAND',
      'iRo',
      ['Base', 'Static', 'Raw Data'],
      ['Device Information', 'PPK Marker', 'Re-Positioning', 'Reboot'],
    ],
    ['CHC', 'i50', ['Base', 'Static'], ['Device Information', 'IMU', 'AR camera']],
    ['ANDROID', '', [], []],
    ['Unheard of', '', [], []],
  ]
  for (const [brand, model, offline, connected] of cases) {
    const driver = await createReceiverDriver(brand, model)
    // Both sides are sorted, so the order of the tiles is not checked. The brand is passed as the
    // message that names the failing case.
    expect(titles(deviceMenu(driver, false, '')).toSorted(), brand).toEqual(
      [...always, ...offline].toSorted(),
    )
    expect(titles(deviceMenu(driver, true, '')).toSorted(), brand).toEqual(
      [...always, ...offline, ...connected].toSorted(),
    )
  }
})

test('the work mode in force stands out, and each family opens pages of its own', async () => {
  const dotted = deviceMenu(await createReceiverDriver('STONEX', 'S11'), true, 'BASE')
  // Filtering by mode leaves the three work mode tiles, since the other entries have none.
  expect(dotted.filter(({ mode }) => mode).map(({ screen, mode }) => [screen, mode])).toEqual([
    ['esuRover', 'other'],
    ['esuBase', 'current'],
    ['esuStatic', 'other'],
  ])
  // Picked by position: this model has no base tile, so the static one comes third, right after
  // communication and rover.
  const [, rover, staticSurvey] = deviceMenu(await createReceiverDriver('VOREV', 'VOR1'), true, '')
  expect([rover.screen, rover.mode, staticSurvey.screen]).toEqual([
    'roverModeSettings',
    undefined,
    'apsStatic',
  ])
})

test('every tile has its drawing', async () => {
  // One brand for each group of special tiles, such as IMU for CHC and Reboot for RAYMAND;
  // connected, so that these are included.
  const brands = [
    ['STONEX', 'S11'],
    ['VOREV', 'VOR1'],
    ['CHC', 'i50'],
    ['RAYMAND', 'iRo'],
  ]
  const drivers = await Promise.all(brands.map(([brand, model]) => createReceiverDriver(brand, model)))
  const device = drivers.flatMap((driver) => deviceMenu(driver, true, ''))
  for (const { image } of [...projectMenu, ...surveyMenu, ...toolsMenu, ...device]) {
    expect(menuImage(image), image).toBeTruthy()
  }
})

test('tiles of the device menu shrink to fit: first the gaps go, then the images', () => {
  // Cells 100 px wide, 117.6 high, with images of 57
  const gridFor = (height: number, widestWord = 60) =>
    layoutDeviceMenuGrid({ width: 356, height }, 12, widestWord, 14)
  // Four rows need 4 × 117.6 + 3 × 12 + 2 × 16 = 538.6 px, so 539 fits the normal layout and 538
  // is the first whole height that does not.
  expect(gridFor(539)).toMatchObject({ compact: false, imageSize: expect.closeTo(57), rowGap: 12, inset: 16 })
  expect(gridFor(538)).toMatchObject({ compact: true, imageSize: expect.closeTo(57), rowGap: 12, inset: 8 })

  // The compact layout in reverse: two insets of 8, then four rows of title (14 × 1.45 × 2), frame
  // and image, and three gaps.
  const heightOf = (image: number, gap: number) => 16 + 4 * (14 * 2.9 + 12 + image) + 3 * gap
  expect(gridFor(heightOf(57, 9))).toMatchObject({ imageSize: expect.closeTo(57), rowGap: expect.closeTo(9) })
  expect(gridFor(heightOf(50, 6))).toMatchObject({ imageSize: expect.closeTo(50), rowGap: 6 })
  // Only 41.5 px are left for each row, less than title and frame need, so the image stops at its
  // minimum of 34 and the page scrolls.
  expect(gridFor(200)).toMatchObject({ imageSize: 34, cellHeight: expect.closeTo(14 * 2.9 + 12 + 34) })

  // A cell leaves 81 px for a word: 81 / 90 scales the font by 0.9 to 12.6. For a word of 200 px
  // the factor would be 0.405 and is held at 0.75, giving 10.5.
  expect(gridFor(539, 90).fontSize).toBeCloseTo(12.6)
  expect(gridFor(539, 200).fontSize).toBe(10.5)
})
