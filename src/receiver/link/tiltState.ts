import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { InsSolution } from '../protocols/records.ts'
import {
  antennaHeightAppliedMs,
  antennaHeightInReceiver,
  currentAntennaHeight,
  isAntennaHeightApplied,
  noteAppliedAntennaHeight,
} from './antennaHeight.ts'
import { runReceiverCommands } from './commandRunner.ts'
import { linkLateMs } from './linkDelay.ts'
import { tiltSurveyEnabled } from './linkState.ts'
import { liveValue, watchLiveValue } from './liveData.ts'
import { activeDriver, receiverConnected } from './receiver.ts'

/** A tilt solution older than this belongs to another pose of the pole. */
const FRESH_MS = 2000

let solutionMs: number | undefined
watchLiveValue('device_ins', () => {
  solutionMs = liveValue('device_ins') === '' ? undefined : performance.now() - linkLateMs()
})

/** A receiver with an IMU is connected: bubble level and tilt survey can be offered. */
export const receiverReportsTilt = new ValueHolder(false)

function followReceiver(): void {
  receiverReportsTilt.value = receiverConnected.value && activeDriver.value.capabilities().tiltData
  // Left on, it would make every epoch of a receiver without tilt useless, and no such receiver shows its switch.
  if (receiverReportsTilt.value || !tiltSurveyEnabled.value) return
  tiltSurveyEnabled.value = false
  showMessage(
    tr('Tilt survey is off. Hold the pole upright.', 'برداشت با شیب خاموش شد. ژالون را قائم نگه دارید.'),
    { kind: 'error', atTop: true, durationMs: 8000 },
  )
}
receiverConnected.addListener(followReceiver)
// Some receivers tell only then that they have one.
watchLiveValue('device_ins', followReceiver)
watchLiveValue('device_imu_state', followReceiver)

/** Why positions of the pole tip cannot be had now. */
export type TiltUnavailable =
  | 'noDevice'
  | 'noData'
  | 'tiltRejected'
  | 'needsRtkFix'
  | 'converging'
  | 'noAntennaHeight'
  | 'otherAntennaHeight'

const reasons: Record<Exclude<TiltUnavailable, 'otherAntennaHeight'>, Text> = {
  noDevice: tr('No tilt-capable receiver connected', 'گیرنده دارای قابلیت شیب متصل نیست'),
  noData: tr('No IMU data from the receiver', 'داده‌ای از IMU گیرنده دریافت نمی‌شود'),
  tiltRejected: tr('Tilt angle over the limit', 'زاویه شیب بیش از حد مجاز است'),
  needsRtkFix: tr(
    'Tilt needs an RTK fixed solution to initialize',
    'شیب برای مقداردهی اولیه به RTK Fixed نیاز دارد',
  ),
  converging: tr('IMU filter still converging', 'فیلتر IMU هنوز در حال همگرایی است'),
  noAntennaHeight: tr(
    'Set the antenna height first — the IMU needs it to locate the pole tip',
    'ابتدا ارتفاع آنتن را تنظیم کنید — IMU برای یافتن نوک ژالون به آن نیاز دارد',
  ),
}

export function tiltUnavailableReason(reason: TiltUnavailable): Text {
  return reason === 'otherAntennaHeight' ? otherHeightText() : reasons[reason]
}

function otherHeightText(): Text {
  const hereM = currentAntennaHeight.value.toFixed(3)
  const heldM = antennaHeightInReceiver()?.toFixed(3)
  return heldM === undefined
    ? tr(
        `The receiver has not taken the antenna height of ${hereM} m yet, and does not tell which one it holds. It is sent again.`,
        `گیرنده هنوز ارتفاع آنتن ${hereM} متر را نپذیرفته و ارتفاع خود را اعلام نکرده است. ارتفاع دوباره ارسال می‌شود.`,
      )
    : tr(
        `The receiver computes tilt with an antenna height of ${heldM} m, but ${hereM} m is set here. It is sent again.`,
        `گیرنده شیب را با ارتفاع آنتن ${heldM} متر حساب می‌کند، اما اینجا ${hereM} متر تنظیم شده است. ارتفاع دوباره ارسال می‌شود.`,
      )
}

/** Why tilt survey cannot be used now; undefined when it can. */
export function readInsState(): TiltUnavailable | undefined {
  if (!receiverReportsTilt.value) return 'noDevice'
  const solution = latestTiltSolution()
  if (!solution) return 'noData'
  const { status, latDeg } = solution
  if (status.tiltRejected) return 'tiltRejected'
  if (status.needsRtkFix || latDeg === undefined) return 'needsRtkFix'
  if (!status.initialised) return 'converging'
  if (isAntennaHeightApplied()) return undefined
  return currentAntennaHeight.value > 0 ? 'otherAntennaHeight' : 'noAntennaHeight'
}

/** The receiver has an IMU that is off and can be switched on. */
export function receiverCanEnableTilt(): boolean {
  return receiverConnected.value && activeDriver.value.tiltOnCommand(2) !== undefined
}

/** Switches the receiver's IMU on for the pole in use; true when the receiver took it. */
export async function enableReceiverTilt(): Promise<boolean> {
  const heightM = currentAntennaHeight.value
  const command = heightM > 0 ? activeDriver.value.tiltOnCommand(heightM) : undefined
  const { ok } = await runReceiverCommands(command ? [command] : [])
  if (ok) noteAppliedAntennaHeight(heightM)
  return ok
}

/** The receiver's position of the pole tip, as long as it can be trusted. */
export function freshTiltSolution(): InsSolution | undefined {
  const isOfPole = solutionMs !== undefined && solutionMs > antennaHeightAppliedMs()
  return isOfPole && readInsState() === undefined ? latestTiltSolution() : undefined
}

/** What the receiver's IMU last told, trusted or not; none once it is older than the given time. */
export function latestTiltSolution(maxAgeMs = FRESH_MS): InsSolution | undefined {
  const solution = liveValue('device_ins')
  const fresh = solutionMs !== undefined && performance.now() - solutionMs <= maxAgeMs
  return fresh && typeof solution === 'object' ? (solution as InsSolution) : undefined
}
