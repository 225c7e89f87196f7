import { useCallback, useEffect, useMemo, useState } from 'react'
import { useValue } from '../app/ui/hooks.tsx'
import { PulseRingMarker } from '../app/ui/pulses.tsx'
import { displaySettings } from '../map/displaySettings.ts'
import { buildGeoJsonPointFeature } from '../map/geoJson.ts'
import { MapAnchor } from '../map/MapAnchor.tsx'
import { initialMapCamera, type MapTap, type Margins } from '../map/mapCamera.ts'
import type { MapOverlay } from '../map/overlay.ts'
import { goToReceiverPosition, keepReceiverInSight } from '../map/receiverPosition.ts'
import { SurveyMapView } from '../map/SurveyMapView.tsx'
import type { SurveyMap } from '../map/surveyMap.ts'
import { findSurveyPointAtTap, surveyPointOverlay, surveyPointTapRadius } from '../map/surveyPoints.ts'
import { type SurveyPointListEntry, surveyPointList } from '../project/pointStore.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { showPointDetailsSheet } from './PointDetailsSheet.tsx'
import type { PointMeasurement } from './pointMeasurement.ts'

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
  const [selected, setSelected] = useState<SurveyPointListEntry>()
  const radius = surveyPointTapRadius(settings)

  const recorded = useMemo(() => surveyPointOverlay('ps', points, settings), [points, settings])
  const marked = settings.selectedPointsDisplay ? selected : undefined
  const overlays = useMemo(() => [recorded, selectedRing(marked, radius)], [recorded, marked, radius])

  // Opened before the receiver had a position: the map goes there with the first one, unless it is in use.
  useEffect(() => {
    if (!map || livePosition.value) return
    const stop = livePosition.addListener(() => {
      if (!livePosition.value) return
      stop()
      if (map.camera.zoom === start.zoom) void map.moveTo(livePosition.value, { zoom: 17, durationMs: 0 })
    })
    return stop
  }, [map, start])
  useLaserEye(map, measurement, bottomInsetPx)

  const select = useCallback(
    async (tap: MapTap) => {
      const point = map && findSurveyPointAtTap(map, tap, recorded)
      if (!point) return
      setSelected(point)
      await showPointDetailsSheet(point)
      setSelected(undefined)
    },
    [map, recorded],
  )

  return (
    <SurveyMapView
      ref={onMap}
      initialCamera={start}
      overlays={overlays}
      onTap={select}
      topInsetPx={topInsetPx}
      bottomInsetPx={bottomInsetPx}
    >
      {marked && (
        <MapAnchor at={marked}>
          <div style={{ width: 2 * (3.4 * radius + 4), height: 2 * (3.4 * radius + 4) }}>
            <PulseRingMarker radius={radius} />
          </div>
        </MapAnchor>
      )}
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

function selectedRing(point: SurveyPointListEntry | undefined, radius: number): MapOverlay {
  return {
    id: 'ps-selected-src',
    features: point ? [buildGeoJsonPointFeature(point)] : [],
    layers: [
      {
        id: 'ps-selected-ring',
        type: 'circle',
        paint: {
          'circle-radius': radius,
          'circle-opacity': 0,
          'circle-stroke-width': 2.5,
          'circle-stroke-color': '#19E64B',
        },
      },
    ],
  }
}
