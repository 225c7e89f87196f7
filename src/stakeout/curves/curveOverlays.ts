import { colorToHexRgb } from '../../app/argb.ts'
import type { Projection } from '../../geodesy/projection.ts'
import type { DisplaySettings } from '../../map/displaySettings.ts'
import { buildGeoJsonLineFeature, buildGeoJsonPointFeature } from '../../map/geoJson.ts'
import { labelFont, type MapOverlay } from '../../map/overlay.ts'
import { pointSymbolImage, symbolScale } from '../../map/surveyPoints.ts'
import { type ComputedCurve, curvePolyline } from './computedCurve.ts'
import type { AlignmentStakeStation } from './curvePegs.ts'

/** The curve, the line at the design offset, and the key points with their names. */
export function curveOverlays(
  curve: ComputedCurve,
  plane: Projection,
  offsetM: number,
  settings: DisplaySettings,
): MapOverlay[] {
  const lineAt = (offset: number) =>
    buildGeoJsonLineFeature(curvePolyline(curve, offset).map((point) => plane.toLatLon(point)))
  const { stake, name, textSize } = settings
  const [imageName, makeImage] = pointSymbolImage(stake)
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
    {
      id: 'spiral-keys-src',
      features: curve.keyPoints.map(({ label, point }) =>
        buildGeoJsonPointFeature(plane.toLatLon(point), { name: label }),
      ),
      layers: [
        {
          id: 'spiral-keys',
          type: 'symbol',
          layout: {
            'icon-image': imageName,
            'icon-size': symbolScale(settings),
            'icon-allow-overlap': true,
            'text-field': ['get', 'name'],
            'text-font': labelFont,
            'text-size': 2 * textSize + 8,
            'text-offset': [0, 1],
            'text-anchor': 'top',
            'text-allow-overlap': true,
          },
          paint: {
            'text-color': colorToHexRgb(name.color),
            'text-halo-color': '#FFFFFF',
            'text-halo-width': 1.5,
          },
        },
      ],
      images: { [imageName]: makeImage },
    },
  ]
}

/** All pegs, the current one larger. */
export function pegsOverlay(
  pegs: readonly AlignmentStakeStation[],
  plane: Projection,
  current: number,
): MapOverlay {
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
