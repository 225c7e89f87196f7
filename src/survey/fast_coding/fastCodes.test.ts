/*
 * Checks the list of quick codes against the setting of the active project, with two projects to
 * show that their lists stay apart.
 */
import { beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { newProjectRecord, projectList } from '../../project/projectList.ts'
import { addFastCode, fastCodeList, loadFastCodes, removeFastCode } from './fastCodes.ts'

beforeEach(async () => {
  useSilentEngine()
  const projects = ['north', 'south'].map((id) => newProjectRecord({ id, name: id }))
  await projectList.replaceAll(projects, 'north')
  await settingSet('ps_fast_codes_north', undefined)
  loadFastCodes()
})

test('codes are trimmed, kept once and in order, each project its own', async () => {
  const added: boolean[] = []
  // ' Pole ' is trimmed, so the second 'Pole' is a duplicate; 'pole' differs by case and counts as
  // new, while blanks are refused.
  for (const code of [' Pole ', 'Pole', 'pole', '  ', 'درخت']) added.push(await addFastCode(code))
  expect(added).toEqual([true, false, true, false, true])
  await removeFastCode('pole')
  expect(settingGet('ps_fast_codes_north', 'text')).toBe('["Pole","درخت"]')

  await projectList.setActive('south')
  // Loaded again after each switch, so that the list is read for the project now active.
  loadFastCodes()
  expect(fastCodeList.value).toEqual([])
  await projectList.setActive('north')
  loadFastCodes()
  expect(fastCodeList.value).toEqual(['Pole', 'درخت'])
})

// Stored text is cleaned while loading: 5 becomes '5', and anything but a readable JSON list gives
// no codes.
test.each([
  ['["A"," A ","",5]', ['A', '5']],
  ['{"A":1}', []],
  ['["A"', []],
])('stored %s', async (text, codes) => {
  await settingSet('ps_fast_codes_north', text)
  loadFastCodes()
  expect(fastCodeList.value).toEqual(codes)
})
