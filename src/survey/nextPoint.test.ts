/*
 * Checks what is offered for the next point: its name and code, the suggestions for both, and the
 * pole heights used last. The tests replace lists or settings and then read the offered values,
 * which must have followed by then. Each begins with no points and project a as the current one. A
 * session that a test opened is ended afterwards, so that it does not react to the lists of the
 * next.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../test/receiverSession.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { codeTemplates, newCodeTemplate } from '../project/codes/codeTemplates.ts'
import { type SurveyPointListEntry, surveyPointList } from '../project/pointStore.ts'
import { newProjectRecord, projectList } from '../project/projectList.ts'
import { commitAntennaHeight, recentAntennaHeights } from './antennaHeights.ts'
import {
  codeSuggestions,
  currentPointCode,
  currentPointName,
  nextPointName,
  recentPointNames,
  startSurveySession,
} from './nextPoint.ts'

/**
 * Filled by the tests that start a session and cleared before each test, so that afterEach does
 * not end an earlier session twice.
 */
let endSession: (() => void) | undefined

beforeEach(async () => {
  useSilentEngine()
  surveyPointList.value = []
  await projectList.replaceAll([newProjectRecord({ id: 'a', name: 'a' })], 'a')
  endSession = undefined
})
afterEach(() => endSession?.())

function point(name: string, code = ''): SurveyPointListEntry {
  return { latDeg: 35, lonDeg: 51, name, code, elevation: '', comment: '' }
}

test('names are counted up with the width of their number', () => {
  // The twenty digits exceed what a JavaScript number holds exactly, so plain number arithmetic
  // would spoil the last ones. Leading zeros keep the width, 009 becoming 010, but T999 grows to
  // T1000. Persian digits are counted up in Persian.
  const names = ['', '9', '009', 'A9', 'BM', 'P-099', 'T999', '12345678901234567890', 'نقطه', 'برج ۰۹']
  expect(names.map(nextPointName)).toEqual([
    '1',
    '10',
    '010',
    'A10',
    'BM1',
    'P-100',
    'T1000',
    '12345678901234567891',
    'نقطه1',
    'برج ۱۰',
  ])
})

test('name and code follow the last point, also after one was deleted', () => {
  endSession = startSurveySession()
  const next = () => [currentPointName.value, currentPointCode.value]
  expect(next()).toEqual(['1', 'None'])
  const points = [point('P1', 'Tree'), point('P2')]
  surveyPointList.value = points
  // The last point of the list decides, so the Tree of P1 is not offered.
  expect(next()).toEqual(['P3', 'None'])
  surveyPointList.value = points.slice(1)
  // The list is back at two points, as many as before the deletion, and P3 must still be noticed
  // as new.
  surveyPointList.value = [...points.slice(1), point('P3', 'Pole')]
  expect(next()).toEqual(['P4', 'Pole'])

  // A second session starts and ends while the first goes on; the first must keep following the
  // list, as the P4 at the end shows.
  const endSecond = startSurveySession()
  endSecond()
  currentPointName.value = 'X7'
  // The same points read again are no news.
  surveyPointList.value = [...surveyPointList.value]
  expect(next()).toEqual(['X7', 'Pole'])
  // An old point is measured once more: the names behind it are taken.
  surveyPointList.value = [...surveyPointList.value, point('P2')]
  // Counting on from P2 gives P3, which is taken, so the name moves on to P4. The repeated point
  // has no code, and Pole stays.
  expect(next()).toEqual(['P4', 'Pole'])
})

test('another project begins with names of its own', async () => {
  surveyPointList.value = [point('99', 'Tree')]
  endSession = startSurveySession()
  expect(currentPointName.value).toBe('100')
  // The project changes before its empty list arrives; after both, the name that stood at 100
  // starts again at 1.
  await projectList.upsert(newProjectRecord({ id: 'b', name: 'b' }), true)
  surveyPointList.value = []
  expect([currentPointName.value, currentPointCode.value]).toEqual(['1', 'None'])
})

test('suggestions: the codes of the template, and the last ten names', async () => {
  const entry = { id: '1', description: '', group: '', type: 'point', color: 0 } as const
  // Codes are trimmed before they are compared, so " W " and "W" become one suggestion at the
  // place of the first, and the empty code is dropped.
  const codes = [' W ', '', 'V', 'W']
  const template = newCodeTemplate(
    'streets',
    codes.map((code) => ({ ...entry, code })),
  )
  await codeTemplates.upsert(template)
  await projectList.upsert(newProjectRecord({ id: 'a', name: 'a', code_template_id: template.id }))
  expect(codeSuggestions()).toEqual(['W', 'V'])
  // Of the names 1 to 15 the ten newest are offered, newest first, so 5 and those before it fall
  // out.
  surveyPointList.value = Array.from({ length: 15 }, (_, index) => point(String(index + 1)))
  expect(recentPointNames().join()).toBe('15,14,13,12,11,10,9,8,7,6')
})

test('the pole heights used last, each once', async () => {
  expect(recentAntennaHeights()).toEqual([1.8, 2])
  // The x is no number and is dropped. 1.8004 becomes 1.800 at three decimals, which matches a
  // height already there, so that one moves to the front and is not listed twice.
  await settingSet('measure_antenna_recent', '2.000,x,1.800,1.5,1.4,1.3')
  await commitAntennaHeight(1.8004)
  expect(settingGet('measure_antenna_recent', 'text')).toBe('1.800,2.000,1.500,1.400,1.300')
})
