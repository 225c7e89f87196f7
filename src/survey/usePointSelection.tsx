/*
 * Turns a tap on the map into an open details sheet and a highlight that lasts as long as the
 * sheet. `select` looks up the point under the tap and keeps it in state while it awaits the
 * sheet. The ring overlay and the pulsing mark both derive from that one state, so they come and
 * go together. The display setting hides both without touching the selection.
 */
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { useValue } from '../app/ui/hooks.tsx'
import { PulseRingMarker } from '../app/ui/pulses.tsx'
import { displaySettings } from '../map/displaySettings.ts'
import { buildGeoJsonPointFeature } from '../map/geoJson.ts'
import { MapAnchor } from '../map/MapAnchor.tsx'
import type { MapTap } from '../map/mapCamera.ts'
import type { MapOverlay } from '../map/overlay.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { findSurveyPointAtTap, type SurveyPointOverlay, surveyPointTapRadius } from '../map/surveyPoints.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { showPointDetailsSheet } from './PointDetailsSheet.tsx'

/** A tap on a point of the map opens its sheet; until that is closed, a ring marks the point. */
export function usePointSelection(
  map: SurveyMap | null,
  points: SurveyPointOverlay,
): {
  select: (tap: MapTap) => Promise<void>
  /** Belongs above the points. */
  ring: MapOverlay
  /** Belongs into the map's view. */
  mark: ReactNode
} {
  const settings = useValue(displaySettings)
  const radius = surveyPointTapRadius(settings)
  const [selected, setSelected] = useState<SurveyPointListEntry>()
  const marked = settings.selectedPointsDisplay ? selected : undefined
  const select = useCallback(
    async (tap: MapTap) => {
      // A null `map` ends here like a tap that hits nothing: no sheet opens and the selection
      // stays as it was.
      const point = map && findSurveyPointAtTap(map, tap, points)
      if (!point) return
      setSelected(point)
      await showPointDetailsSheet(point)
      setSelected(undefined)
    },
    [map, points],
  )
  // A radius of 10 gives 2 * (34 + 4) = 76 pixels for each side.
  const side = 2 * (3.4 * radius + 4)
  return {
    select,
    ring: useMemo(() => selectedRing(marked, radius), [marked, radius]),
    mark: marked && (
      <MapAnchor at={marked}>
        <div style={{ width: side, height: side }}>
          <PulseRingMarker radius={radius} />
        </div>
      </MapAnchor>
    ),
  }
}

/**
 * Without a point the overlay keeps its id and layer, and just its feature list is empty. The zero
 * opacity leaves the inside of the circle clear.
 */
function selectedRing(point: SurveyPointListEntry | undefined, radius: number): MapOverlay {
  return {
    id: 'selected-src',
    features: point ? [buildGeoJsonPointFeature(point)] : [],
    layers: [
      {
        id: 'selected-ring',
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
