/*
 * Maps each survey mode to what a press of the measure button does: collect epochs for a time,
 * open a page, or hand over to the automatic recording. The entries are functions, so durations,
 * name and code are read when the action is asked for and not when the module loads.
 */
import { openScreen } from '../app/navigation.ts'
import { startOrToggleAutoRecord } from './auto/autoRecording.ts'
import type { MeasureAction } from './measurementController.ts'
import { type MeasurementSetting, wholeSetting } from './measurementSettings.ts'
import { currentPointCode, currentPointName, nextNumericPointNames } from './nextPoint.ts'
import { ppkMarkerOf } from './ppk/ppkMarker.ts'
import type { PointSurveyMode } from './toleranceTable.ts'

/** A run that the button starts, pauses and resumes; it looks after the tolerances itself. */
interface RunAction {
  kind: 'run'
  press(): void
}

/** What the measure button does, by mode. */
export const measureActions: Record<PointSurveyMode, () => MeasureAction | RunAction> = {
  quick: () => ({ kind: 'collect', durationMs: measureDurationMs('ps_duration_sec') }),
  topo: () => ({ kind: 'page', open: () => openScreen('topoPoint', {}) }),
  // A blank name is replaced by the first one of `nextNumericPointNames`, while the code may stay
  // empty.
  ppk: () => ({
    kind: 'collect',
    durationMs: measureDurationMs('ps_duration_sec_ppk'),
    marker: ppkMarkerOf(
      currentPointName.value.trim() || nextNumericPointNames(1)[0],
      currentPointCode.value.trim(),
    ),
  }),
  control: () => ({ kind: 'page', open: () => openScreen('controlPoint') }),
  auto: () => ({ kind: 'run', press: startOrToggleAutoRecord }),
}

/**
 * The setting is in whole seconds, the controller counts in milliseconds: 5 becomes 5000. The
 * minimum of 1 rules out a collection without duration.
 */
function measureDurationMs(key: MeasurementSetting): number {
  return 1000 * wholeSetting(key, { min: 1, fallback: 1 })
}
