import { settingGet, settingSet } from '../app/settings.ts'
import { type Text, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { liveValue } from '../receiver/link/liveData.ts'
import { activeDriver, receiverConnected } from '../receiver/link/receiver.ts'
import { type PointSurveyMode, surveyModes } from './toleranceTable.ts'

const SETTING = 'ps_survey_mode'

/** How points are measured now; `chooseSurveyMode` changes it for good. */
export const currentSurveyMode = new ValueHolder<PointSurveyMode>('quick')

export const surveyModeNames: Record<PointSurveyMode, Text> = {
  quick: tr('Quick point', 'نقطه سریع'),
  topo: tr('Topo point', 'نقطه توپو'),
  ppk: tr('PPK point', 'نقطه PPK'),
  control: tr('Control point', 'نقطه کنترل'),
  auto: tr('Auto point', 'نقطه خودکار'),
}

/** The title of a mode's settings page, and the name of the button that opens it. */
export const surveySettingsTitle: Record<PointSurveyMode, Text> = {
  quick: tr('Quick Survey Settings', 'تنظیمات برداشت سریع'),
  topo: tr('Topo Survey Settings', 'تنظیمات برداشت توپو'),
  ppk: tr('PPK Survey Settings', 'تنظیمات برداشت PPK'),
  control: tr('Control Point Survey Settings', 'تنظیمات برداشت نقطه کنترل'),
  auto: tr('Auto Point Survey Settings', 'تنظیمات برداشت نقطه خودکار'),
}

/** The receiver records raw data and can mark a point's epochs in it. */
export function isPpkMarkerReady(): boolean {
  const driver = activeDriver.value
  if (!receiverConnected.value || !driver.capabilities().ppkMarkers) return false
  return (
    liveValue(driver.reportsPpkMarkerReadiness() ? 'device_ppk_marker_ready' : 'device_recording') === true
  )
}

/** The modes that can be chosen now, without those that a screen leaves out. */
export function availableSurveyModes(leftOut: readonly PointSurveyMode[] = []): PointSurveyMode[] {
  return surveyModes.filter((mode) => !leftOut.includes(mode) && (mode !== 'ppk' || isPpkMarkerReady()))
}

/** Takes the mode of last time, or the quick one where that cannot be had. */
export function readSurveyMode(leftOut: readonly PointSurveyMode[] = []): void {
  const stored = settingGet(SETTING, 'text')
  currentSurveyMode.value = availableSurveyModes(leftOut).find((mode) => mode === stored) ?? 'quick'
}

export function chooseSurveyMode(mode: PointSurveyMode): void {
  currentSurveyMode.value = mode
  void settingSet(SETTING, mode)
}

/** PPK ends when the receiver stops recording; the next start may return to it. */
export function leavePpkModeWhenUnavailable(): void {
  if (currentSurveyMode.value === 'ppk' && !isPpkMarkerReady()) currentSurveyMode.value = 'quick'
}
