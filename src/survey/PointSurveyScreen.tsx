/*
 * Lays out the survey screen and owns the one point measurement that lives as long as the screen
 * does. The useMeasurement hook opens the measurement in an effect, and the map, top panel,
 * floating buttons and measure key then all work on that object. Layout runs on measured sizes:
 * the top panel and the code editor report their heights, which come back as offsets for whatever
 * floats over the map. The map canvas and the floating buttons wait until the measurement exists
 * and the map area has a width. On leaving, the cleanup ends everything the effect started.
 */
import Box from '@mui/material/Box'
import { useEffect, useState } from 'react'
import { useSetting, useValue } from '../app/ui/hooks.tsx'
import { useBackGuard } from '../app/ui/layerContext.tsx'
import { useMessageShift } from '../app/ui/MessageBar.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import type { Size } from '../map/floatingPosition.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { loadSurveyPointsFromDatabase, surveyPointList } from '../project/pointStore.ts'
import { watchLiveValue } from '../receiver/link/liveData.ts'
import { DashboardStatus } from '../receiver/strip/DashboardStatus.tsx'
import { autoRecorder, confirmLeaveWhileAutoRunning } from './auto/autoRecording.ts'
import { MeasureButton } from './MeasureButton.tsx'
import { startSurveySession } from './nextPoint.ts'
import { PointCodeEditor } from './PointCodeEditor.tsx'
import { openPointMeasurement, type PointMeasurement } from './pointMeasurement.ts'
import { resetPpkMarker } from './ppk/ppkMarker.ts'
import { RecordingMethodSelector } from './RecordingMethodSelector.tsx'
import { StatusSlotsPanel } from './StatusSlotsPanel.tsx'
import { SurveyCompassBadge } from './SurveyCompassBadge.tsx'
import { SurveyMapButtons } from './SurveyMapButtons.tsx'
import { SurveyMapCanvas } from './SurveyMapCanvas.tsx'
import { SurveyTopPanel } from './SurveyTopPanel.tsx'
import { leavePpkModeWhenUnavailable, readSurveyMode } from './surveyMode.ts'
import { showToleranceCheckDialog } from './ToleranceCheckDialog.tsx'
import { FloatingBubbleLevel } from './tilt/BubbleLevel.tsx'
import { useIsPainted } from './useIsPainted.tsx'
import { useMeasureKey } from './useMeasureKey.tsx'
import { WaitingNotice } from './WaitingNotice.tsx'

/** Measures points on a map. */
export default function PointSurveyScreen() {
  const measurement = useMeasurement()
  // Stays null until SurveyMapCanvas hands the map up through onMap, so whoever receives it must
  // cope with null.
  const [map, setMap] = useState<SurveyMap | null>(null)
  const [area, setArea] = useState({ width: 0, height: 0 })
  // The area starts at 0 by 0 and gets its real size from SizeReportingBox; floating buttons
  // placed before that would be positioned against an empty area.
  const isReady = measurement !== undefined && area.width > 0
  const isPainted = useIsPainted(isReady)
  const [editorPx, setEditorPx] = useState(0)
  const [topPanelPx, setTopPanelPx] = useState(0)
  const isAutoRunning = useValue(autoRecorder.run).phase !== 'idle'
  // With automatic recording idle, undefined is passed and no confirmation is attached to going
  // back.
  useBackGuard(isAutoRunning ? confirmLeaveWhileAutoRunning : undefined)
  const [showCompass = true] = useSetting('show_compass', 'flag')

  // What tells of a saved point lies below the fast codes: the next one is wanted at once.
  useMessageShift(topPanelPx)

  // A top panel of 88 px gives 100 here, the compass at 116 and the bubble level at 184. With no
  // panel the three are 0, 16 and 84. The 68 between the last two is the 56 px badge plus a gap of
  // 12, so it must change along with the badge size.
  const overMapPx = topPanelPx > 0 ? topPanelPx + 12 : 0
  const compassTopPx = overMapPx + 16
  return (
    <Screen strip={<DashboardStatus showBackButton />} fill>
      <Box sx={{ flex: 1, minHeight: 0, position: 'relative' }}>
        <SizeReportingBox fill onSize={setArea} />
        {isPainted && measurement && (
          <SurveyMapCanvas
            map={map}
            onMap={setMap}
            measurement={measurement}
            topInsetPx={overMapPx}
            bottomInsetPx={editorPx}
          />
        )}
        <Box sx={{ position: 'absolute' }} style={{ left: 16, top: 16, bottom: editorPx + 12 }}>
          <SurveyMapButtons map={map} bottomInsetPx={editorPx} />
        </Box>
        {showCompass && (
          <Box sx={{ position: 'absolute' }} style={{ right: 16, top: compassTopPx }}>
            <SurveyCompassBadge />
          </Box>
        )}
        {measurement && <SurveyTopPanel measurement={measurement} onHeight={setTopPanelPx} />}
        <FloatingBubbleLevel area={area} topPx={compassTopPx + 68} />
        {isReady && (
          <FloatingButtons
            measurement={measurement}
            noticeTopPx={56 + topPanelPx}
            area={area}
            bottomInsetPx={editorPx}
          />
        )}
        <Box sx={{ position: 'absolute', insetInline: 0, bottom: 0 }}>
          <SizeReportingBox onSize={({ height }) => setEditorPx(height)}>
            <PointCodeEditor />
          </SizeReportingBox>
        </Box>
      </Box>
      <StatusSlotsPanel />
    </Screen>
  )
}

function FloatingButtons({
  measurement,
  noticeTopPx,
  ...place
}: {
  measurement: PointMeasurement
  noticeTopPx: number
  area: Size
  bottomInsetPx: number
}) {
  // The phase is read here and not in PointSurveyScreen, so a change of phase does not by itself
  // redraw the whole screen. The method can be changed only while the phase is idle.
  const state = useValue(measurement.state)
  return (
    <>
      {state.phase === 'waiting' && <WaitingNotice failing={state.failing} topPx={noticeTopPx} />}
      <RecordingMethodSelector {...place} disabled={state.phase !== 'idle'} />
      <MeasureButton {...place} measurement={measurement} />
    </>
  )
}

/** Measuring is possible from the opening of the screen to its end. */
function useMeasurement(): PointMeasurement | undefined {
  // Undefined during the first render, because the measurement is opened in the effect; the screen
  // leaves out the parts that need it until then.
  const [measurement, setMeasurement] = useState<PointMeasurement>()
  useEffect(() => {
    readSurveyMode()
    void resetPpkMarker()
    // The list follows every change by itself; an empty one may be one that could not be read.
    if (surveyPointList.value.length === 0) void loadSurveyPointsFromDatabase()
    // The dialog function is handed over so that the measurement can put its question to the
    // surveyor; it resolves to true only for OK.
    const opened = openPointMeasurement(showToleranceCheckDialog)
    setMeasurement(opened)
    // Each entry is a function that ends one thing, run in this order on unmount. Since
    // opened.close is stored detached from its object, it must not rely on `this`; the arrow
    // around autoRecorder.stop keeps its receiver. Whatever else gets started in this effect needs
    // its end in this list.
    const ends = [
      startSurveySession(),
      watchLiveValue('device_recording', leavePpkModeWhenUnavailable),
      watchLiveValue('device_ppk_marker_ready', leavePpkModeWhenUnavailable),
      opened.close,
      () => autoRecorder.stop(),
    ]
    return () => {
      for (const end of ends) end()
    }
  }, [])
  useMeasureKey(measurement?.press)
  return measurement
}
