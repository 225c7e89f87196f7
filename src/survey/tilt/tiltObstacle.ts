import { type Text, tr } from '../../app/texts.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { readInsState, tiltUnavailableReason } from '../../receiver/link/tiltState.ts'

/** The epoch is of the mark: tilt survey wants the pole's tip, and a position of the antenna may lie beside it. */
export function isOfMark({ tiltActive }: PositionEpoch): boolean {
  return tiltActive || !tiltSurveyEnabled.value
}

/** Why an epoch does not count for a point that has some already. */
export function tiltObstacle(epoch: PositionEpoch, taken: readonly PositionEpoch[]): Text | undefined {
  if (!isOfMark(epoch)) return tiltUnavailableReason(readInsState() ?? 'converging')
  // Tilt survey ends with the link, and the surveyor may still lean the pole.
  return taken.length > 0 && taken[0].tiltActive !== epoch.tiltActive ? tiltSwitched : undefined
}

const tiltSwitched = tr(
  'Tilt survey was switched on or off meanwhile. Stop here, or measure this point again.',
  'برداشت با شیب در این میان روشن یا خاموش شد. همین‌جا توقف کنید یا این نقطه را از نو برداشت کنید.',
)
