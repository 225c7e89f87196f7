import type { Text } from '../../app/texts.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { readInsState, tiltUnavailableReason } from '../../receiver/link/tiltState.ts'

/** Why an epoch may not be measured: tilt survey wants the pole's tip, and this one is of the antenna. */
export function tiltObstacle({ tiltActive }: PositionEpoch): Text | undefined {
  if (tiltActive || !tiltSurveyEnabled.value) return undefined
  return tiltUnavailableReason(readInsState() ?? 'converging')
}
