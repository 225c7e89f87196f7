/*
 * Turns the state of a point measurement into a floating button: its name, its face and its ring.
 * In auto mode the face comes from the automatic recorder instead, and so does the name while a
 * run is under way. Presses go to the measurement in either mode.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { useClock, useValue } from '../app/ui/hooks.tsx'
import { DraggableFloatingButton } from '../map/DraggableFloatingButton.tsx'
import type { Size } from '../map/floatingPosition.ts'
import { AutoMeasureFace } from './auto/AutoMeasureFace.tsx'
import { autoRecorder } from './auto/autoRecording.ts'
import { autoRunButtonText } from './auto/autoRunTexts.ts'
import { MEASURE_BUTTON_PX, MeasureProgressButton } from './MeasureProgressButton.tsx'
import type { MeasureState } from './measurementController.ts'
import type { PointMeasurement } from './pointMeasurement.ts'
import { currentSurveyMode } from './surveyMode.ts'

/** The button that measures a point. */
export function MeasureButton({
  measurement,
  area,
  bottomInsetPx,
}: {
  measurement: PointMeasurement
  area: Size
  bottomInsetPx: number
}) {
  const state = useValue(measurement.state)
  const autoRun = useValue(autoRecorder.run)
  // While the automatic run is idle, the name below falls back to the state of the single
  // measurement.
  const isAuto = useValue(currentSurveyMode) === 'auto'
  return (
    <DraggableFloatingButton
      label={isAuto && autoRun.phase !== 'idle' ? autoRunButtonText(autoRun) : measureStateLabel(state)}
      area={area}
      size={MEASURE_BUTTON_PX}
      placeKeys={['ps_capture_fab_x', 'ps_capture_fab_y']}
      bottomInsetPx={bottomInsetPx}
      onClick={measurement.press}
    >
      {isAuto ? (
        <AutoMeasureFace />
      ) : state.phase === 'collecting' ? (
        <Countdown {...state} />
      ) : (
        <MeasureProgressButton
          icon={AddLocationAlt}
          done={state.phase === 'stored'}
          waiting={state.phase === 'waiting'}
          indeterminate={state.phase === 'waiting' || state.phase === 'storing'}
        />
      )}
    </DraggableFloatingButton>
  )
}

/** What a measure button is called, and so what a press does. */
export function measureStateLabel(state: MeasureState): Text {
  // The two phases named as cancelling tell the user that a press stops the measurement; the
  // waiting one also says which condition holds it up.
  switch (state.phase) {
    case 'collecting':
      return tr('Measuring', 'در حال برداشت')
    case 'counting':
      return tr('Cancel measuring', 'لغو برداشت')
    case 'waiting':
      return joinTexts(tr('Cancel — waiting for ', 'انصراف — در انتظار '), state.failing)
    case 'storing':
      return tr('Storing', 'در حال ذخیره')
    case 'stored':
      return tr('Stored', 'ذخیره شد')
    default:
      return tr('Measure', 'برداشت')
  }
}

/** The ring empties, the seconds count down. */
function Countdown({ sinceMs, durationMs }: { sinceMs: number; durationMs: number }) {
  // The clock ticks on its own, so the rest is held at 0 if storing begins late. With 5000 ms in
  // total and 1200 gone, 3800 are left: the ring stands at 0.76 and the label, rounded up, reads
  // 4. It shows 0 only once the time is over.
  const leftMs = Math.max(0, durationMs - (useClock(100) - sinceMs))
  return (
    <MeasureProgressButton
      icon={AddLocationAlt}
      progress={leftMs / durationMs}
      label={String(Math.ceil(leftMs / 1000))}
    />
  )
}
