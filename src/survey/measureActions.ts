import { openPlannedScreen } from '../app/plannedScreens.ts'
import { settingGet } from '../app/settings.ts'
import type { MeasureAction } from './measurementController.ts'
import { surveyModeNames } from './surveyMode.ts'
import type { PointSurveyMode } from './toleranceTable.ts'

/** What the measure button does, by mode. */
export const measureActions: Record<PointSurveyMode, () => MeasureAction> = {
  quick: () => ({ kind: 'collect', durationMs: measureDurationMs('ps_duration_sec') }),
  topo: () => openPage('topoPoint', 'topo'),
  ppk: () => openPage('ppkPoint', 'ppk'),
  control: () => openPage('controlPoint', 'control'),
  auto: () => openPage('autoPoints', 'auto'),
}

/** Whole seconds from a setting, at least one. */
export function measureDurationMs(key: string): number {
  const text = settingGet(key, 'text')?.trim() ?? ''
  return 1000 * (/^\+?\d+$/.test(text) ? Math.max(1, Number(text)) : 1)
}

function openPage(screen: string, mode: PointSurveyMode): MeasureAction {
  return { kind: 'page', open: () => openPlannedScreen(screen, surveyModeNames[mode]) }
}
