/*
 * Publishes the position of the pole tip with roll, pitch and filter status when a survey mark
 * arrives. Position and angles come from the mark, while the status comes from the IMU report
 * stored last, which may be older than the mark.
 */
import { radians } from '../../../geodesy/coordinates.ts'
import type { DriverHost } from '../driver.ts'
import type { InsSolution } from '../records.ts'
import { raymandInsStatus } from '../texts/insStatus.ts'
import { enumName } from './enumNames.ts'
import { firmwareAtLeast } from './model.ts'
import { knownPosition } from './position.ts'
import { ImuCompensationStatusSchema, type SurveyMark, type Tilt } from './raymand_pb.ts'
import type { RaymandState } from './state.ts'

export function publishTiltSolution(state: RaymandState, host: DriverHost, mark: SurveyMark): void {
  const tip = mark.coordsTilted && knownPosition(mark.coordsTilted)
  const { rollDeg, pitchDeg } = tiltAngles(mark.tilt, state)
  // One check covers both angles, since a NaN or an infinity in either makes the sum not finite.
  // Without a known tip nothing is published, and the previous solution stays.
  if (!tip || !Number.isFinite(rollDeg + pitchDeg)) return
  const { imuStatus } = state
  host.setDeviceStateValue('device_ins', {
    ...tip,
    rollRad: radians(rollDeg),
    pitchRad: radians(pitchDeg),
    status: raymandInsStatus(
      imuStatus?.attitudeInitialized ?? false,
      imuStatus?.headingInitialized ?? false,
      enumName(ImuCompensationStatusSchema, imuStatus?.compensationStatus ?? 0),
    ),
  } satisfies InsSolution)
}

/** Older firmware counts the axes the other way round, and on the RayHand ("H7") swaps them. */
function tiltAngles(
  tilt: Tilt | undefined,
  { firmwareVersion, serialNumber }: RaymandState,
): { rollDeg: number; pitchDeg: number } {
  // A missing tilt counts as a level pole, not as an error.
  const { roll = 0, pitch = 0 } = tilt ?? {}
  if (firmwareAtLeast(firmwareVersion, '2025.13')) return { rollDeg: roll, pitchDeg: pitch }
  // A reported roll of 2 and pitch of 5 become roll 5 and pitch -2 here, but roll -2 and pitch -5
  // on the other models.
  if (serialNumber.includes('H7')) return { rollDeg: pitch, pitchDeg: -roll }
  return { rollDeg: -roll, pitchDeg: -pitch }
}
