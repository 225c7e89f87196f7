/*
 * Checks how stored text turns into display settings, and that a change outlives an engine
 * restart. Each table row names only its differences from the defaults, so an empty object means
 * that the defaults come back whole.
 */
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test/engine.ts'
import {
  changeDisplaySettings,
  defaultDisplaySettings as defaults,
  displaySettings,
  readDisplaySettings,
  restoreDisplaySettings,
} from './displaySettings.ts'

const survey = (symbol: number) => ({ survey: { ...defaults.survey, symbol } })

// Without a version the text counts as version 1, where symbol 0 becomes 1; version 2 keeps its 0.
test.each([
  [{ survey: { symbol: 0 } }, survey(1)],
  [{ version: 2, survey: { symbol: 0 } }, survey(0)],
  [{ version: 2, survey: { symbol: 9 } }, survey(5)],
  [{ version: 2, survey: { symbol: 2.9 } }, survey(2)],
  [
    { textSize: 0, surveyMarkerSize: 25, positionIcon: 7 },
    { textSize: 1, surveyMarkerSize: 10, positionIcon: 4 },
  ],
  [{ laserEye: false }, { laserEye: false }],
  [
    { stake: 'red', name: { color: 'red', enabled: false }, textSize: 4 },
    { name: { ...defaults.name, enabled: false }, textSize: 4 },
  ],
  ['[]', {}],
  ['{', {}],
])('stored display settings %j', (stored, changes) => {
  // Strings go in as they are, because stringify would quote the broken text into valid JSON.
  const text = typeof stored === 'string' ? stored : JSON.stringify(stored)
  expect(readDisplaySettings(text)).toEqual({ ...defaults, ...changes })
})

test('a change survives a restart', async () => {
  const engine = await startTestEngine()
  const stake = { symbol: 4, color: 0xff00c000, enabled: false }
  expect(await changeDisplaySettings({ stake })).toBe(true)
  // Clears the change from memory, so that the last check can pass only through the stored text.
  displaySettings.value = defaults
  await engine.restart()
  restoreDisplaySettings()
  expect(displaySettings.value).toEqual({ ...defaults, stake })
  await engine.close()
})
