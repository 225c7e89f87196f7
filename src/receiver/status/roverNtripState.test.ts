/*
 * Runs describeRoverNtripState over pairs of state and error, and compares its English texts and
 * its error flag.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../app/texts.ts'
import { describeRoverNtripState } from './roverNtripState.ts'

// The error ' ' trims to nothing, so ERROR gives its own sentence; 'an old error' vanishes because
// RECEIVING hides details.
test.each([
  ['ERROR', ' ', 'Failed', 'The receiver gave no reason', true],
  ['ERROR', 'HTTP/1.1 404 Not Found', 'Failed', 'Mount point not found on this caster', true],
  ['ESTABLISHED', 'ICY 401 UNAUTHORIZED', 'Connected, no data yet', 'Wrong user name or password', false],
  ['SOURCETABLE', '', 'No stream — pick a mount point', '', true],
  ['RECEIVING', 'an old error', 'Receiving corrections', '', false],
  ['', 'odd ', 'Idle', 'odd', false],
])('state "%s" with error "%s"', (state, error, label, detail, isError) => {
  const described = describeRoverNtripState(state, error)
  expect([textIn('en', described.label), textIn('en', described.detail), described.isError]).toEqual([
    label,
    detail,
    isError,
  ])
})
