import { engineDebugLog, errorText } from '../app/log.ts'
import { showMessage } from '../app/messages.ts'
import { settingGet } from '../app/settings.ts'
import { joinTexts, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { playSignal, vibrateSignal } from '../platform/feedback.ts'
import { ntripFaultTexts } from './correctionFaults.ts'
import {
  correctionProtocol,
  correctionStatusText,
  correctionsExpected,
  ntripStatus,
} from './correctionState.ts'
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
/** Its reason was shown. */
let toldState: NtripAlarmState | undefined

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
  toldState = undefined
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
  if (toldState !== state && panelsInView === 0) {
    toldState = state
    tellAlarm()
  }
  if (isNtripAlarmEnabled()) raiseCorrectionAlarm(state)
}

let panelsInView = 0

/** While a panel in view says how corrections stand, the alarm needs no words. Answers the function that ends it. */
export function leaveWordsToPanel(): () => void {
  panelsInView++
  return () => {
    panelsInView--
  }
}

/** Wherever the user is: who feels the alarm wants to know why, and who has muted it sees it at least. */
function tellAlarm(): void {
  const { title, hint } = ntripFaultTexts[ntripStatus.value.kind] ?? {
    title:
      correctionProtocol.value === 'ntrip'
        ? tr('NTRIP corrections stopped', 'تصحیحات NTRIP قطع شد')
        : tr('TCP corrections stopped', 'تصحیحات TCP قطع شد'),
    hint: correctionStatusText.value,
  }
  showMessage(joinTexts(title, '\n', hint), { kind: 'error', atTop: true, durationMs: 8000 })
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
