/*
 * Turns a computed curve and its pegs into map overlays. Points arrive as north and east in the
 * plane of the curve, and the projection takes each one to latitude and longitude before it
 * becomes a GeoJSON feature. The ids start with "spiral" whatever the kind of curve.
 */
import type { Projection } from '../../geodesy/projection.ts'
import type { DisplaySettings } from '../../map/displaySettings.ts'
import { buildGeoJsonLineFeature, buildGeoJsonPointFeature } from '../../map/geoJson.ts'
import type { MapOverlay } from '../../map/overlay.ts'
import { stakesOverlay } from '../stakeoutOverlays.ts'
import { type ComputedCurve, curvePolyline } from './computedCurve.ts'
import type { AlignmentStakeStation } from './curvePegs.ts'

/** The curve, the line at the design offset, and the key points with their names. */
export function curveOverlays(
  curve: ComputedCurve,
  plane: Projection,
  offsetM: number,
  settings: DisplaySettings,
): MapOverlay[] {
  // The offset is applied in the plane, where it is in metres, and only then are the points
  // converted.
  const lineAt = (offset: number) =>
    buildGeoJsonLineFeature(curvePolyline(curve, offset).map((point) => plane.toLatLon(point)))
  // Below a thousandth of a millimetre the offset line would lie on the centre line, so its
  // features are left empty. The overlay itself stays, which keeps the same three entries in the
  // same order.
  return [
    {
      id: 'spiral-centre-src',
      features: [lineAt(0)],
      layers: [{ id: 'spiral-centre', type: 'line', paint: { 'line-color': '#1E88E5', 'line-width': 4 } }],
    },
    {
      id: 'spiral-offset-src',
      features: Math.abs(offsetM) < 1e-6 ? [] : [lineAt(offsetM)],
      layers: [
        {
          id: 'spiral-offset',
          type: 'line',
          paint: { 'line-color': '#8E24AA', 'line-width': 3, 'line-dasharray': [3, 2] },
        },
      ],
    },
    stakesOverlay(
      'spiral-keys',
      curve.keyPoints.map(({ label, point }) =>
        buildGeoJsonPointFeature(plane.toLatLon(point), { name: label }),
      ),
      settings,
      true,
    ),
  ]
}

/** All pegs, the current one larger. */
export function pegsOverlay(
  pegs: readonly AlignmentStakeStation[],
  plane: Projection,
  current: number,
): MapOverlay {
  // The flag is the number 1 or 0 because the match expressions compare with 1: that peg gets
  // radius 7 and a solid orange fill, the others radius 4 and white. An index outside the list,
  // such as -1, marks none.
  return {
    id: 'spiral-pegs-src',
    features: pegs.map(({ point, label }, index) =>
      buildGeoJsonPointFeature(plane.toLatLon(point), { name: label, current: index === current ? 1 : 0 }),
    ),
    layers: [
      {
        id: 'spiral-pegs',
        type: 'circle',
        paint: {
          'circle-radius': ['match', ['get', 'current'], 1, 7, 4],
          'circle-color': ['match', ['get', 'current'], 1, '#FF9800', '#FFFFFF'],
          'circle-stroke-width': 2,
          'circle-stroke-color': '#FF9800',
        },
      },
    ],
  }
}
