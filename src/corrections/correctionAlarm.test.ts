/*
 * Runs the correction alarm on a fake clock, with sound and vibration replaced by mocks that
 * count. The alarm keeps its state in its module, so the tests share it, and the order of steps
 * before and after each test matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../test/receiverSession.ts'
import { hideMessage, shownMessage } from '../app/messages.ts'
import { settingSet } from '../app/settings.ts'
import { textIn } from '../app/texts.ts'
import { correctionAlarmStatus, leaveWordsToPanel, startCorrectionAlarm } from './correctionAlarm.ts'
import { noNtripFault } from './correctionFaults.ts'
import { correctionsExpected, ntripStatus } from './correctionState.ts'
import { phoneCorrectionLastDataMs } from './phoneCorrections.ts'

/**
 * vi.mock is lifted above the imports, so its factory needs this object to exist even earlier.
 */
const feedback = vi.hoisted(() => ({ playSignal: vi.fn(), vibrateSignal: vi.fn() }))
vi.mock('../platform/feedback.ts', () => feedback)

let stop: () => void

beforeEach(() => {
  // The clock is faked before the alarm starts, so that its timer and Date.now follow
  // advanceTimersByTime.
  vi.useFakeTimers()
  useSilentEngine()
  stop = startCorrectionAlarm()
  correctionsExpected.value = true
})
afterEach(() => {
  // This goes before stop: the listener must still be there to forget since when corrections are
  // missing, or the next test would begin with an old time.
  correctionsExpected.value = false
  ntripStatus.value = noNtripFault
  stop()
  vi.useRealTimers()
  vi.clearAllMocks()
  hideMessage()
})

const alerts = () => [feedback.playSignal.mock.calls.length, feedback.vibrateSignal.mock.calls.length]

test('missing corrections are felt after 20 s and then every 30 s; the first block ends the alarm', () => {
  vi.advanceTimersByTime(19_000)
  // Accepted calls, each without data, are no corrections.
  ntripStatus.value = { kind: 'timeout', detail: '' }
  expect([correctionAlarmStatus.value, ...alerts()]).toEqual(['ok', 0, 0])
  vi.advanceTimersByTime(2000)
  expect([correctionAlarmStatus.value, ...alerts()]).toEqual(['disconnected', 0, 1])
  // The first alert came at 20 s. At 50 s exactly 30 s have passed, which is not yet more than the
  // pause; the check at 52 s repeats it.
  vi.advanceTimersByTime(29_000)
  expect(alerts()).toEqual([0, 1])
  vi.advanceTimersByTime(4000)
  expect(alerts()).toEqual([0, 2])
  phoneCorrectionLastDataMs.value = Date.now()
  expect(correctionAlarmStatus.value).toBe('ok')
  vi.advanceTimersByTime(19_000)
  expect(correctionAlarmStatus.value).toBe('ok')
  vi.advanceTimersByTime(3000)
  expect(correctionAlarmStatus.value).toBe('disconnected')
})

test('a refused login is heard at once; a muted alarm is shown only; who wants no corrections has no alarm', async () => {
  ntripStatus.value = { kind: 'authFailed', detail: 'HTTP/1.0 401 Unauthorized' }
  expect([correctionAlarmStatus.value, ...alerts()]).toEqual(['authFailed', 1, 1])
  correctionsExpected.value = false
  expect(correctionAlarmStatus.value).toBe('ok')
  await settingSet('ntrip_alarm_enabled', false)
  correctionsExpected.value = true
  expect([correctionAlarmStatus.value, ...alerts()]).toEqual(['authFailed', 1, 1])
  await settingSet('ntrip_alarm_enabled', true)
})

test('the reason is shown once, and only where no panel shows it', () => {
  const leavePanel = leaveWordsToPanel()
  vi.advanceTimersByTime(22_000)
  expect([correctionAlarmStatus.value, shownMessage.value]).toEqual(['disconnected', undefined])
  leavePanel()
  // The alert at 20 s fell silent before the panel and did not count as told, so the next one at
  // 52 s brings the words. The third, at 84 s, just vibrates.
  vi.advanceTimersByTime(32_000)
  expect(textIn('en', shownMessage.value!.text)).toContain('NTRIP corrections stopped\n')
  vi.advanceTimersByTime(10_000)
  expect(shownMessage.value).toBeUndefined()
  vi.advanceTimersByTime(25_000)
  expect([shownMessage.value, ...alerts()]).toEqual([undefined, 0, 3])
})
