/*
 * Runs the dialogs for beginning, saving and loading a localization against a test engine, and
 * answers them as a surveyor would. A dialog holds up the function that opened it, so the tests
 * start the call, answer the dialog and only then await the result. Library, open layers, point
 * list and project are shared state, set up and cleared around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import type { DialogRequest } from '../../app/dialogs.ts'
import { shownMessage } from '../../app/messages.ts'
import { layers } from '../../app/navigation.ts'
import { textIn } from '../../app/texts.ts'
import { activeProject } from '../../geodesy/activeProject.ts'
import type { SavedLocalization } from '../../geodesy/savedLocalization.ts'
import type { SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import { siteCalibrationLibrary as library } from '../../geodesy/siteCalibrationLibrary.ts'
import { surveyPointList } from '../../project/pointStore.ts'
import { beginLocalization, loadLocalization } from './savedLocalizationDialogs.ts'
import { saveLocalization } from './workingSetDialogs.ts'

let engine: TestEngine

beforeEach(async () => {
  engine = await startTestEngine()
  activeProject.value = { id: 'p1', zoneText: 'UTM 39N' }
})
afterEach(async () => {
  // A dialog left open by a failed test would otherwise be found and answered by the next one.
  for (const layer of layers.value) layer.close()
  surveyPointList.value = []
  activeProject.value = { id: '', zoneText: '' }
  await engine.close()
})

const point: SiteCalibrationPoint = {
  id: '1',
  name: 'BM1',
  local_n: 2000,
  local_e: 5000,
  local_h: null,
  lat: 35.7,
  lon: 51.4,
  measured_h: null,
  use_h: true,
  use_v: true,
}

/** Waits for the dialog and gives it this answer; answers what it said. */
async function answer(result: unknown): Promise<string> {
  // The dialog may open only after some awaited work, hence the waiting. Layers that are already
  // closing are skipped, so an earlier dialog is not answered twice.
  const layer = await vi.waitFor(() => {
    const open = layers.value.findLast(({ closing }) => !closing)
    expect(open).toBeDefined()
    return open!
  })
  layer.close(result)
  const request = layer.content as Extract<DialogRequest, { type: 'confirm' }>
  // A dialog without a text, such as one that has only a title, is reported by its title.
  return textIn('en', request.text ?? request.title)
}

test('unsaved points and coordinates in use are given up only when the surveyor agrees', async () => {
  // Nothing is unsaved and nothing is in force, so this must resolve without a dialog; nobody
  // would answer one.
  expect(await beginLocalization()).toBe(true)
  await library.upsertWorkingPoint(point)
  const declined = beginLocalization()
  expect(await answer(false)).toBe('The current points and parameters are not saved and will be lost.')
  expect(await declined).toBe(false)
  expect(library.workingSetPoints).toEqual([point])

  await library.setCalculatedCalibration(siteCalibration({ tx: 1 }))
  const saving = saveLocalization()
  await answer('Site A')
  await saving
  expect(shownMessage.value?.text).toMatchObject({ en: 'Saved "Site A"' })
  const [siteA] = library.savedLocalizations

  // It is saved and not in force: nothing to ask.
  expect(await beginLocalization()).toBe(true)
  expect(library.workingSetPoints).toEqual([])

  // The project lies at the other end of the country.
  surveyPointList.value = [{ name: '1', code: '', elevation: '', comment: '', latDeg: 29.6, lonDeg: 52.5 }]
  // From latitude 35.7 to 29.6 is about 677 km, and 1.1 degrees of longitude add about 103 km
  // across: together some 685 km, well above the site width.
  const loading = loadLocalization(siteA)
  expect(await answer(true)).toMatch(
    /will be those of this localization\.\n\nIts control points lie 68\d.* km from/,
  )
  expect(await loading).toBe(true)
  expect(library.appliedParams).toEqual(siteA.params)

  // A scale of 4.9 is far outside 1 ± 0.002, so loading raises a doubt. After the refusal the
  // parameters of the first localization must still apply.
  const swapped: SavedLocalization = { ...siteA, params: siteCalibration({ a: 4.9 }) }
  const refused = loadLocalization(swapped)
  expect(await answer(false)).toMatch(/The scale is 4\.9/)
  expect(await refused).toBe(false)
  expect(library.appliedParams).toEqual(siteA.params)
})

test('nothing is reported as saved that did not reach the disk', async () => {
  await library.setCalculatedCalibration(siteCalibration({ tx: 1 }))
  shownMessage.value = undefined
  // The parameters are set while the engine still runs; only the saving meets a closed one. The
  // message was cleared before, so any text found at the end would come from this attempt.
  await engine.close()
  const saving = saveLocalization()
  await answer('Site A')
  await saving
  expect(shownMessage.value).toBeUndefined()
})
