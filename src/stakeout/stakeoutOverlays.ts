/*
 * Builds the map overlays of the stakeout: the flag on the target, the way from the rover to it,
 * the staked line and its named ends. The functions take the present state and return a
 * description with source id, features, layers and images; none of them touches the map. Without a
 * target, guidance or places the ids and layers stay as they are and only the list of features is
 * empty. Both kinds of way get their line from wayFeatures, and lineEndsOverlay hands its points
 * on to stakesOverlay.
 */
import type { Feature } from 'geojson'
import { colorToHexRgb } from '../app/argb.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { DisplaySettings } from '../map/displaySettings.ts'
import { targetFlag } from '../map/drawings/symbols.ts'
import { buildGeoJsonLineFeature, buildGeoJsonPointFeature } from '../map/geoJson.ts'
import { drawingImage } from '../map/mapImages.ts'
import { labelFont, type MapOverlay } from '../map/overlay.ts'
import { pointSymbolImage, symbolScale } from '../map/surveyPoints.ts'
import type { GuidanceState } from './guidanceRun.ts'

/** The flag on the point that is staked out. */
export function targetOverlay(target: LatLon | undefined): MapOverlay {
  // The layer finds its image by name, so 'icon-image' and the key in images must stay the same.
  // The bottom anchor sets the foot of the flag on the point.
  return {
    id: 'so-target-src',
    features: target ? [buildGeoJsonPointFeature(target)] : [],
    layers: [
      {
        id: 'so-target',
        type: 'symbol',
        layout: { 'icon-image': 'target-flag', 'icon-allow-overlap': true, 'icon-anchor': 'bottom' },
      },
    ],
    images: { 'target-flag': () => drawingImage(targetFlag, '', 60) },
  }
}

/** The way from the rover to the point; none while there is no guidance. */
export function wayToPointOverlay(state: GuidanceState): MapOverlay {
  // The white casing comes first and so lies below the grey line. Dash lengths count in line
  // widths: 1.2 * 5 and 2 * 3 both give 6 pixels, which keeps the dashes of the two layers on top
  // of each other. Change a width and its dashes together.
  return {
    id: 'so-line-src',
    features: wayFeatures(state),
    layers: [
      {
        id: 'so-line-casing',
        type: 'line',
        paint: { 'line-color': '#FFFFFF', 'line-width': 5, 'line-dasharray': [1.2, 1.2] },
      },
      {
        id: 'so-line',
        type: 'line',
        paint: { 'line-color': '#455A64', 'line-width': 3, 'line-dasharray': [2, 2] },
      },
    ],
  }
}

/** The way from the rover to the nearest place of the line, with a mark on it. */
export function wayToLineOverlays(state: GuidanceState): MapOverlay[] {
  const { guidance } = state
  return [
    {
      id: 'lso-perp-src',
      features: wayFeatures(state),
      layers: [
        {
          id: 'lso-perp',
          type: 'line',
          paint: { 'line-color': '#F44336', 'line-width': 3, 'line-dasharray': [2, 2] },
        },
      ],
    },
    {
      id: 'lso-foot-src',
      features: guidance ? [buildGeoJsonPointFeature(guidance.to)] : [],
      layers: [
        {
          id: 'lso-foot',
          type: 'circle',
          paint: {
            'circle-radius': 6,
            'circle-color': '#FF0000',
            'circle-stroke-width': 2,
            'circle-stroke-color': '#FFFFFF',
          },
        },
      ],
    },
  ]
}

function wayFeatures({ epoch, guidance }: GuidanceState) {
  // The line needs both of its ends: the rover's epoch and the place that guidance leads to.
  return epoch && guidance ? [buildGeoJsonLineFeature([epoch, guidance.to])] : []
}

/** The line itself. */
export function stakeoutLineOverlay(places: readonly LatLon[]): MapOverlay {
  return {
    id: 'lso-line-src',
    features: places.length > 0 ? [buildGeoJsonLineFeature(places)] : [],
    layers: [{ id: 'lso-line', type: 'line', paint: { 'line-color': '#1E88E5', 'line-width': 4 } }],
  }
}

/** The ends of the line with their names. */
export function lineEndsOverlay(
  places: readonly LatLon[],
  names: [start: string, end: string],
  settings: DisplaySettings,
): MapOverlay {
  // Only the first and the last place count: of five places those at 0 and 4, without the bends
  // between them. A single place serves as both ends.
  const ends = places.length > 0 ? [places[0], places[places.length - 1]] : []
  // Index 0 takes the start name and 1 the end name. The property has to be called name, as the
  // text field in stakesOverlay reads it by that key.
  const features = ends.map((end, index) => buildGeoJsonPointFeature(end, { name: names[index] }))
  return stakesOverlay('lso-ends', features, settings, settings.name.enabled)
}

/** Named places with the symbol that the display settings give to stakes. */
export function stakesOverlay(
  id: string,
  features: Feature[],
  settings: DisplaySettings,
  showsNames: boolean,
): MapOverlay {
  // A textSize of 3 gives letters of 2 * 3 + 8 = 14 pixels. The offset counts in letter heights,
  // so the name stays clear below its symbol at other sizes too.
  const { stake, name, textSize } = settings
  const [imageName, makeImage] = pointSymbolImage(stake)
  return {
    id: `${id}-src`,
    features,
    layers: [
      {
        id,
        type: 'symbol',
        layout: {
          'icon-image': imageName,
          'icon-size': symbolScale(settings),
          'icon-allow-overlap': true,
          'text-field': showsNames ? ['get', 'name'] : '',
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
  }
}
