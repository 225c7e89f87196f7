/*
 * Checks the pure functions behind the status card, with no rendering and no real clock. Each
 * state test starts from a base case and changes only the fields in question, so a line shows
 * which input tips the result. Ages and waits are tried on both sides of their limits.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../app/texts.ts'
import {
  correctionAgeText,
  correctionStreamExplanation,
  correctionStreamStateForBase,
  correctionStreamStateForRelay,
  formatByteCount,
  secondsSinceLastCorrection,
} from './panelState.ts'

test('the state of a base follows its last corrections, its Wi-Fi and its network module', () => {
  const idle = {
    isRadio: false,
    ageS: undefined,
    startedS: 5,
    wifiSsid: '',
    wifiStatus: '',
    networkStatus: '',
  }
  const state = (changes: Partial<Parameters<typeof correctionStreamStateForBase>[0]>) =>
    correctionStreamStateForBase({ ...idle, ...changes })

  expect(state({ ageS: 8 })).toBe('transmitting')
  // At 9 s the corrections are past the 8 s limit, so the network status decides.
  expect(state({ ageS: 9, networkStatus: '435' })).toBe('connecting')
  expect(state({ ageS: 3, networkStatus: '437' })).toBe('transmitting')
  expect(state({ networkStatus: '403' })).toBe('down')
  // Wi-Fi is judged before the network module.
  expect(state({ wifiSsid: 'Site', wifiStatus: 'DISCONNECT', networkStatus: '409' })).toBe('noWifi')
  // An empty Wi-Fi status means not reported yet, which is no fault.
  expect(state({ wifiSsid: 'Site', networkStatus: '409' })).toBe('connecting')
  // A stream that never begins is not forever about to.
  for (const isRadio of [false, true]) {
    // The wait must be below 26 s to count as starting.
    expect([25, 26].map((startedS) => state({ isRadio, startedS }))).toEqual(['starting', 'stalled'])
  }
  const texts = (['baseInternet', 'baseRadio'] as const).map((mode) =>
    textIn('en', correctionStreamExplanation('stalled', mode, undefined)),
  )
  expect(texts).toEqual(['No corrections sent yet', expect.stringContaining('radio channel')])
})

test('the state of a rover tells apart what does not come and what the receiver does not use', () => {
  const flowing = {
    isLoginRefused: false,
    isOff: false,
    ageS: 2,
    startedS: 40,
    isUsed: false,
    checksUse: true,
  }
  const state = (changes: Partial<Parameters<typeof correctionStreamStateForRelay>[0]>) =>
    correctionStreamStateForRelay({ ...flowing, ...changes })

  // Data flows but is not used yet: the start-up time covers this as well.
  expect(state({ startedS: 25 })).toBe('starting')
  expect(state({})).toBe('notApplied')
  expect(state({ isUsed: true })).toBe('receiving')
  expect(state({ checksUse: false })).toBe('receiving')
  // Silence outweighs both the receiver's use and a fresh start.
  expect(state({ ageS: 9, isUsed: true, startedS: 1 })).toBe('stalled')
  expect(state({ ageS: undefined, startedS: 25 })).toBe('starting')
  expect(state({ ageS: undefined, startedS: 26 })).toBe('stalled')
  // A known failure ends the start-up time at once.
  expect(state({ ageS: undefined, startedS: 1, trouble: 'failed' })).toBe('stalled')
  expect(state({ trouble: 'off' })).toBe('off')
})

test('counts and ages as short texts', () => {
  // 9999 is below the switch to whole kilobytes, yet 9.999 rounds to "10.0".
  expect([999, 1000, 9999, 10_000, 12_345, 2_500_000].map(formatByteCount)).toEqual([
    ...['999 B', '1.0 kB', '10.0 kB', '10 kB', '12 kB', '2.5 MB'],
  ])
  // A positive age under 1 s shows as 1, not 0.
  expect([undefined, 0.4, 7.4, 7.6].map(correctionAgeText)).toEqual(['—', '1 s', '7 s', '8 s'])
  // The clock of the device was set back meanwhile.
  expect([0, 5000, 1900].map((lastMs) => secondsSinceLastCorrection(lastMs, 4800))).toEqual([
    ...[undefined, undefined, 2],
  ])
})
