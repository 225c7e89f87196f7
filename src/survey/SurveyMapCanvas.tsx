import { useEffect, useMemo, useState } from 'react'
import { useValue } from '../app/ui/hooks.tsx'
import { displaySettings } from '../map/displaySettings.ts'
import { initialMapCamera, type Margins } from '../map/mapCamera.ts'
import { awaitReceiverPosition, goToReceiverPosition, keepReceiverInSight } from '../map/receiverPosition.ts'
import { SurveyMapView } from '../map/SurveyMapView.tsx'
import type { SurveyMap } from '../map/surveyMap.ts'
import { surveyPointOverlay } from '../map/surveyPoints.ts'
import { surveyPointList } from '../project/pointStore.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import type { PointMeasurement } from './pointMeasurement.ts'

import { usePointSelection } from './usePointSelection.tsx'

/** What the buttons on the map and the panel at its foot leave free. */
export function freeMapMargins(bottomInsetPx: number): Margins {
  return { left: 90, top: 65, right: 60, bottom: bottomInsetPx + 115 }
}

/** The map under the survey screen, with the project's points; a tap on one shows its details. */
export function SurveyMapCanvas({
  map,
  onMap,
  measurement,
  topInsetPx,
  bottomInsetPx,
}: {
  /** The map, once `onMap` has told it. */
  map: SurveyMap | null
  onMap: (map: SurveyMap | null) => void
  measurement: PointMeasurement
  topInsetPx: number
  bottomInsetPx: number
}) {
  const points = useValue(surveyPointList)
  const settings = useValue(displaySettings)
  const [start] = useState(() => initialMapCamera(livePosition.value))
  const recorded = useMemo(() => surveyPointOverlay('ps', points, settings), [points, settings])
  const { select, ring, mark } = usePointSelection(map, recorded)
  const overlays = useMemo(() => [recorded, ring], [recorded, ring])

  useEffect(() => (map ? awaitReceiverPosition(map, start) : undefined), [map, start])
  useLaserEye(map, measurement, bottomInsetPx)

  return (
    <SurveyMapView
      ref={onMap}
      initialCamera={start}
      overlays={overlays}
      onTap={select}
      topInsetPx={topInsetPx}
      bottomInsetPx={bottomInsetPx}
    >
      {mark}
    </SurveyMapView>
  )
}

/** The map goes along with the receiver, and comes back to it for each new point. */
function useLaserEye(map: SurveyMap | null, { state }: PointMeasurement, bottomInsetPx: number): void {
  const { laserEye } = useValue(displaySettings)
  useEffect(() => {
    if (!map || !laserEye) return
    const margins = freeMapMargins(bottomInsetPx)
    const stopFollowing = keepReceiverInSight(map, margins)
    const stopMeasuring = state.addListener(() => {
      const position = livePosition.value
      const isMeasuring = state.value.phase === 'collecting'
      if (isMeasuring && position && !map.shows(position, margins)) void goToReceiverPosition(map)
    })
    return () => {
      stopFollowing()
      stopMeasuring()
    }
  }, [map, state, laserEye, bottomInsetPx])
}
