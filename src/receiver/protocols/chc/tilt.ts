import { degrees, isPosition, radians } from '../../../geodesy/coordinates.ts'
import { meridianRadiusOfCurvature, primeVerticalRadiusOfCurvature } from '../../../geodesy/ellipsoid.ts'
import type { InsSolution } from '../records.ts'
import { chcInsStatus } from '../texts/insStatus.ts'
import { dataView } from './binary.ts'

/** From the top of the pole up to the antenna's phase centre: the receiver counts its pole height up to there. */
export const PHASE_CENTRE_OFFSET_MM = 76.9
export const PHASE_CENTRE_OFFSET_M = PHASE_CENTRE_OFFSET_MM / 1000

/** What the receiver told of its tilt sensor. All but the first two come only while the sensor is on. */
export interface ChcTiltState {
  imuOn: boolean
  /** Up to the phase centre. */
  poleHeightM?: number
  /** 0 is ready. */
  statusCode?: number
  pitchDeg?: number
  rollDeg?: number
  headingDeg?: number
  /** Of the antenna, like the two after it. */
  latDeg?: number
  lonDeg?: number
  /** Above the ellipsoid. */
  heightM?: number
  secondsOfWeek?: number
}

const SWITCH_SIZE = 17
const ATTITUDE_SIZE = 105

/** The state with what the tilt item tells; undefined when the item has neither of the two known sizes. */
export function decodeChcTiltItem(state: ChcTiltState, data: Uint8Array): ChcTiltState | undefined {
  const view = dataView(data)
  const real = (offset: number) => {
    const value = view.getFloat64(offset)
    // Nothing that the receiver measures is so large.
    return Math.abs(value) < 1e9 ? value : undefined
  }
  if (data.length === SWITCH_SIZE) {
    const imuOn = data[0] !== 0
    return { ...(imuOn ? state : {}), imuOn, poleHeightM: real(5) }
  }
  if (data.length < ATTITUDE_SIZE) return undefined
  return {
    imuOn: true,
    poleHeightM: state.poleHeightM,
    secondsOfWeek: real(1),
    statusCode: view.getUint32(13),
    latDeg: real(57),
    lonDeg: real(65),
    heightM: real(73),
    pitchDeg: real(81),
    rollDeg: real(89),
    headingDeg: real(97),
  }
}

/** The pole's own height as the receiver holds it; undefined while its tilt sensor is off. */
export function chcTiltAntennaHeight({ imuOn, poleHeightM = 0 }: ChcTiltState): number | undefined {
  if (!imuOn || !(poleHeightM > PHASE_CENTRE_OFFSET_M)) return undefined
  return Math.round((poleHeightM - PHASE_CENTRE_OFFSET_M) * 1e4) / 1e4
}

export function chcImuStateText({ imuOn, statusCode }: ChcTiltState): string {
  if (!imuOn) return 'IMU off'
  if (statusCode === undefined) return 'IMU on'
  return statusCode === 0 ? 'ready' : `not ready (0x${statusCode.toString(16)})`
}

/** The pole tip, from the antenna's position and attitude; undefined when one of them is missing. */
export function tiltCorrectedPosition(state: ChcTiltState): InsSolution | undefined {
  const { imuOn, poleHeightM = 0, statusCode } = state
  const { latDeg, lonDeg, heightM, pitchDeg, rollDeg, headingDeg } = state
  if (!imuOn || statusCode === undefined || !(poleHeightM > 0)) return undefined
  if (latDeg === undefined || lonDeg === undefined || heightM === undefined) return undefined
  if (pitchDeg === undefined || rollDeg === undefined || headingDeg === undefined) return undefined
  if ((latDeg === 0 && lonDeg === 0) || !isPosition({ latDeg, lonDeg })) return undefined
  const [pitch, roll, heading] = [pitchDeg, rollDeg, headingDeg].map(radians)

  // The receiver counts its heading from north against the clock.
  const north =
    poleHeightM * (Math.cos(roll) * Math.sin(pitch) * Math.cos(heading) - Math.sin(roll) * Math.sin(heading))
  const east =
    -poleHeightM * (Math.sin(roll) * Math.cos(heading) + Math.cos(roll) * Math.sin(pitch) * Math.sin(heading))
  const up = -poleHeightM * Math.cos(roll) * Math.cos(pitch)
  return {
    latDeg: latDeg + degrees(north / (meridianRadiusOfCurvature(latDeg) + heightM)),
    lonDeg:
      lonDeg +
      degrees(east / ((primeVerticalRadiusOfCurvature(latDeg) + heightM) * Math.cos(radians(latDeg)))),
    heightM: heightM + up,
    pitchRad: pitch,
    rollRad: roll,
    status: chcInsStatus(statusCode),
  }
}
