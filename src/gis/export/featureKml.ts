/*
 * Writes features as KML, in one folder for each layer name. Each feature becomes a placemark with
 * its attributes as lines of the description, its colour and, if it is complete, its geometry. The
 * coordinates come from the observed vertices, because these carry the heights.
 */
import { numberFromText, realText } from '../../app/numbers.ts'
import { xmlText } from '../../app/xmlText.ts'
import { textPieces } from '../../project/export/exportFiles.ts'
import type { GisVertex } from '../features.ts'
import type { GisLayer } from '../layers.ts'
import {
  closedRing,
  FEATURES_AT_ONCE,
  isComplete,
  namedAttributes,
  type ObservedFeature,
} from './featureGroups.ts'

const head =
  '<?xml version="1.0" encoding="UTF-8"?>\n<kml xmlns="http://www.opengis.net/kml/2.2">\n<Document>\n'

/** All features, a folder for each layer, with their attributes in the description. */
export function featuresKml(
  features: readonly ObservedFeature[],
  layers: readonly GisLayer[],
): Iterable<string> {
  const layerOf = new Map(layers.map((layer) => [layer.id, layer]))
  const folders = [...Map.groupBy(features, ({ layerName }) => layerName)]
  // The tags of a folder hang on its first and last feature, so the rows stay one flat list that
  // can be written in pieces. A folder with a single feature gets both on the same row.
  const rows = folders.flatMap(([name, ofLayer]) =>
    ofLayer.map((feature, index) => ({
      feature,
      before: index === 0 ? `<Folder>\n<name>${xmlText(name)}</name>\n` : '',
      behind: index === ofLayer.length - 1 ? '</Folder>\n' : '',
    })),
  )
  const lineOf = ({ feature, before, behind }: (typeof rows)[number]) =>
    `${before}${placemark(feature, layerOf.get(feature.layerId))}${behind}`
  return textPieces(head, rows, lineOf, { tail: '</Document>\n</kml>\n', rowsInPiece: FEATURES_AT_ONCE })
}

function placemark(feature: ObservedFeature, layer: GisLayer | undefined): string {
  const description = namedAttributes(feature, layer)
    .filter(([, value]) => value.trim() !== '')
    .map(([name, value]) => `${name}: ${value}\n`)
    .join('')
  const color = kmlColor(feature.color)
  // The area takes the colour of the line but with 7f, about half, as its alpha. Without a
  // complete geometry the placemark still holds the name and the attributes.
  const lines = [
    '<Placemark>',
    `<name>${xmlText(feature.name)}</name>`,
    `<description>${xmlText(description)}</description>`,
    `<Style><LineStyle><color>${color}</color><width>2</width></LineStyle><PolyStyle><color>7f${color.slice(2)}</color></PolyStyle></Style>`,
    ...(isComplete(feature) ? [geometry(feature)] : []),
    '</Placemark>',
  ]
  return lines.map((line) => `${line}\n`).join('')
}

/** Alpha, blue, green, red. */
function kmlColor(argb: number): string {
  // The shift makes a negative number unsigned, and the padding keeps the zeros of a low alpha, so
  // there are four pairs. From ff2196f3 come ff, 21, 96 and f3, which are put together as
  // fff39621.
  const [alpha, red, green, blue] = (argb >>> 0).toString(16).padStart(8, '0').match(/../g) as string[]
  return alpha + blue + green + red
}

/**
 * A polygon's ring is closed here but not turned. A point uses its first vertex alone.
 */
function geometry({ type, vertices }: ObservedFeature): string {
  if (type === 'polygon') {
    return `<Polygon><outerBoundaryIs><LinearRing>${coordinates(closedRing(vertices))}</LinearRing></outerBoundaryIs></Polygon>`
  }
  return type === 'polyline'
    ? `<LineString>${coordinates(vertices)}</LineString>`
    : `<Point>${coordinates(vertices.slice(0, 1))}</Point>`
}

/** An unknown height stays out. */
function coordinates(vertices: readonly GisVertex[]): string {
  // The height is parsed just to see whether it is a number; what gets written is its own trimmed
  // text, with the digits it was stored with. A vertex at 35° north, 53.999° east with height 12.5
  // gives 53.999,35,12.5.
  const tuples = vertices.map(({ latDeg, lonDeg, h }) => {
    const heightM = numberFromText(h)
    return [realText(lonDeg), realText(latDeg), ...(heightM === undefined ? [] : [h.trim()])].join(',')
  })
  return `<coordinates>${tuples.join(' ')}</coordinates>`
}
