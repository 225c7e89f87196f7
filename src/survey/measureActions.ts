import { openScreen } from '../app/navigation.ts'
import { settingGet } from '../app/settings.ts'
import { startOrToggleAutoRecord } from './auto/autoRecording.ts'
import type { MeasureAction } from './measurementController.ts'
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

/** Whole seconds from a setting, at least one. */
export function measureDurationMs(key: string): number {
  const text = settingGet(key, 'text')?.trim() ?? ''
  return 1000 * (/^\+?\d+$/.test(text) ? Math.max(1, Number(text)) : 1)
}
