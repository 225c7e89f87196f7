/*
 * Checks each update state against a mandatory and an optional version: only 'idle' tells them
 * apart, and only 'downloading' holds back both.
 */
import { expect, test } from 'vitest'
import { mayLeaveUpdate, type UpdateState } from './updateState.ts'

test.each<[UpdateState, mandatory: boolean, optional: boolean]>([
  ['idle', false, true],
  ['downloading', false, false],
  ['installing', true, true],
  ['installerDismissed', true, true],
  ['error', true, true],
])('going back while the update is %s', (state, mandatory, optional) => {
  expect(mayLeaveUpdate(state, true)).toBe(mandatory)
  expect(mayLeaveUpdate(state, false)).toBe(optional)
})
