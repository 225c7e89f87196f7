import { engineDebugLog, errorText } from '../app/log.ts'
import { settingGet } from '../app/settings.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { playSignal, vibrateSignal } from '../platform/feedback.ts'
import { correctionsExpected, ntripStatus } from './correctionState.ts'
import { phoneCorrectionLastDataMs } from './phoneCorrections.ts'

export type NtripAlarmState = 'ok' | 'disconnected' | 'authFailed'

/** 'disconnected': no corrections for 20 s although they are expected. */
export const correctionAlarmStatus = new ValueHolder<NtripAlarmState>('ok')

const PATIENCE_MS = 20_000
const REPEAT_MS = 30_000
const CHECK_MS = 2000

/** The last corrections, or when they were first expected. */
let missingSinceMs: number | undefined
let lastAlert: { state: NtripAlarmState; atMs: number } | undefined

/** Whether the alarm is heard and felt; its state is shown in any case. */
export function isNtripAlarmEnabled(): boolean {
  return settingGet('ntrip_alarm_enabled', 'flag') !== false
}

/** Watches over the corrections from now on; answers the function that ends it. */
export function startCorrectionAlarm(): () => void {
  const onData = (): void => {
    if (phoneCorrectionLastDataMs.value === 0) return
    missingSinceMs = Date.now()
    if (correctionAlarmStatus.value !== 'ok') clearCorrectionAlarm()
  }
  const stops = [
    phoneCorrectionLastDataMs.addListener(onData),
    correctionsExpected.addListener(evaluateCorrectionAlarm),
    ntripStatus.addListener(evaluateCorrectionAlarm),
  ]
  const timer = setInterval(evaluateCorrectionAlarm, CHECK_MS)
  evaluateCorrectionAlarm()
  return () => {
    clearInterval(timer)
    for (const stop of stops) stop()
    clearCorrectionAlarm()
  }
}

function clearCorrectionAlarm(): void {
  lastAlert = undefined
  correctionAlarmStatus.value = 'ok'
}

function evaluateCorrectionAlarm(): void {
  if (!correctionsExpected.value) {
    missingSinceMs = undefined
    clearCorrectionAlarm()
    return
  }
  const now = Date.now()
  missingSinceMs ??= now
  const isRefused = ntripStatus.value.kind === 'authFailed'
  if (!isRefused && now - missingSinceMs < PATIENCE_MS) return
  const state = isRefused ? 'authFailed' : 'disconnected'
  correctionAlarmStatus.value = state
  if (lastAlert?.state === state && now - lastAlert.atMs <= REPEAT_MS) return
  lastAlert = { state, atMs: now }
  if (isNtripAlarmEnabled()) raiseCorrectionAlarm(state)
}

function raiseCorrectionAlarm(state: NtripAlarmState): void {
  const signals: [name: string, give: () => void][] = [['haptic', () => vibrateSignal('warning')]]
  if (state === 'authFailed') signals.unshift(['sound', () => playSignal('warning')])
  for (const [name, give] of signals) {
    try {
      give()
    } catch (error) {
      engineDebugLog(`ntrip alarm: ${name} failed: ${errorText(error)}`)
    }
  }
}
