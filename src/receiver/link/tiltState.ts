import { type Text, tr } from '../../app/texts.ts'
import type { InsSolution } from '../protocols/records.ts'
import { isAntennaHeightApplied } from './antennaHeight.ts'
import { liveValue, watchLiveValue } from './liveData.ts'
import { activeDriver, receiverConnected } from './receiver.ts'

/** A tilt solution older than this belongs to another pose of the pole. */
const FRESH_MS = 2000

let solutionMs: number | undefined
watchLiveValue('device_ins', () => {
  solutionMs = liveValue('device_ins') === '' ? undefined : performance.now()
})

/** Why positions of the pole tip cannot be had now. */
export type TiltUnavailable =
  'noDevice' | 'noData' | 'tiltRejected' | 'needsRtkFix' | 'converging' | 'noAntennaHeight'

const reasons: Record<TiltUnavailable, Text> = {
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
  return reasons[reason]
}

/** Why tilt survey cannot be used now; undefined when it can. */
export function readInsState(): TiltUnavailable | undefined {
  if (!receiverConnected.value || !activeDriver.value.capabilities().tiltData) return 'noDevice'
  const solution = latestSolution()
  if (!solution) return 'noData'
  const { status, latDeg } = solution
  if (status.tiltRejected) return 'tiltRejected'
  if (status.needsRtkFix || latDeg === undefined) return 'needsRtkFix'
  if (!status.initialised) return 'converging'
  return isAntennaHeightApplied() ? undefined : 'noAntennaHeight'
}

/** The receiver's position of the pole tip, as long as it can be trusted. */
export function freshTiltSolution(): InsSolution | undefined {
  return readInsState() === undefined ? latestSolution() : undefined
}

function latestSolution(): InsSolution | undefined {
  const solution = liveValue('device_ins')
  const fresh = solutionMs !== undefined && performance.now() - solutionMs <= FRESH_MS
  return fresh && typeof solution === 'object' ? (solution as InsSolution) : undefined
}
