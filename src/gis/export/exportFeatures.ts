/*
 * Turns collected features into files of the chosen format, in a folder made for this export. The
 * names and contents are settled first, together with notes on what differs from the collected
 * data; then the files are written one after another. Shapefiles are finally packed into one
 * archive and the loose files removed. If writing or packing fails or is stopped, the whole folder
 * goes and the error is passed on, so a caller gets either a complete result or none.
 */
import { distinctFileNames } from '../../app/fileNames.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { activeGridConverter } from '../../geodesy/gridConverter.ts'
import { callEngine } from '../../platform/engine.ts'
import { simulatedWarningText } from '../../project/export/calibrationReport.ts'
import { ownFolderExportPath, type WorkControl, writeFileInPieces } from '../../project/export/exportFiles.ts'
import type { GisLayer } from '../layers.ts'
import { featuresGeoJson } from './featureGeoJson.ts'
import { type FeatureGroup, groupFeatures, type ObservedFeature } from './featureGroups.ts'
import { featuresKml } from './featureKml.ts'
import { featureCsv, surpadText, vertexCsv } from './featureTables.ts'
import { type LayerShapefile, layerShapefile } from './layerShapefile.ts'

export type FeatureExportFormat = 'shp' | 'surpad' | 'geojson' | 'kml' | 'csv' | 'vertices'

/**
 * An empty list of files means that there was nothing to write, which is not an error.
 */
export interface FeatureExportResult {
  files: string[]
  /** What is not in the files as it was collected, with its layer. */
  notes: Text[]
}

/**
 * The name has no folder yet, and the content comes in pieces that are written one by one.
 */
type NamedFile = [name: string, content: Iterable<string | Uint8Array>]

/** Writes the features into a folder of their own below the exports. */
export async function exportFeatures(
  format: FeatureExportFormat,
  projectName: string,
  features: readonly ObservedFeature[],
  layers: readonly GisLayer[],
  { signal, onProgress }: WorkControl = {},
): Promise<FeatureExportResult> {
  // The empty file name yields the folder with its closing slash, so names can be appended
  // directly.
  const folder = ownFolderExportPath('gis_export', '')
  const notes: Text[] = []
  // This also fills the notes. It stands before the try block because there is nothing on disk to
  // remove yet.
  const files = await namedFiles(format, features, layers, notes, signal)
  const simulated = countSimulatedVertices(features)
  // The warning goes along with other files, not alone. As it joins the list before writing, it
  // also ends up in the archive of shapefiles and counts in the progress.
  if (files.length > 0 && simulated > 0) {
    const names = files.map(([name]) => name)
    files.push(['SIMULATED.txt', [simulatedWarningText(projectName, simulated, names, [])]])
  }
  const paths: string[] = []
  try {
    for (const [index, [name, content]] of files.entries()) {
      await writeFileInPieces(folder + name, content, signal)
      paths.push(folder + name)
      onProgress?.((index + 1) / files.length)
    }
    if (format !== 'shp' || paths.length === 0) return { files: paths, notes }
    // Ten layers are fifty files.
    const archive = `${folder}gis_shapefiles.zip`
    // A file that the archive lacks makes the export fail. The loose files may be removed only
    // after this check, since the archive is then their sole copy.
    const { skipped } = await callEngine('files', 'zip', { files: paths, to: archive }, { signal })
    if (skipped.length > 0) throw new Error(skipped.join(', '))
    for (const path of paths) await callEngine('files', 'remove', { path })
    return { files: [archive], notes }
  } catch (error) {
    // The slice takes the slash off the folder's path. A failure to remove it is ignored, so that
    // the first error is the one reported.
    await callEngine('files', 'remove', { path: folder.slice(0, -1) }).catch(() => undefined)
    throw error
  }
}

/**
 * Counts vertices, not features: a line with one simulated vertex out of two adds 1.
 */
export function countSimulatedVertices(features: readonly ObservedFeature[]): number {
  return features.reduce((sum, { vertices }) => sum + vertices.filter(({ sim }) => sim).length, 0)
}

/**
 * Formats in degrees return early, as they need no grid. The rest is named by layer, and the names
 * stay in step with the groups by their index.
 */
async function namedFiles(
  format: FeatureExportFormat,
  features: readonly ObservedFeature[],
  layers: readonly GisLayer[],
  notes: Text[],
  signal: AbortSignal | undefined,
): Promise<NamedFile[]> {
  if (format === 'geojson') return [['gis_features.geojson', featuresGeoJson(features, layers)]]
  if (format === 'kml') return [['gis_features.kml', featuresKml(features, layers)]]
  if (format === 'vertices') return [['gis_vertices.csv', vertexCsv(features)]]
  const groups = groupFeatures(features, layers)
  // Different groups can have the same name, and their files would overwrite each other.
  const names = distinctFileNames(
    groups.map(({ name }) => name),
    'layer',
  )
  if (format === 'csv') return groups.map((group, index) => [`${names[index]}.csv`, featureCsv(group)])

  // The first place found decides the grid for all groups. With a first point at 53.999° east, one
  // at 54.001° is also written in zone 39. Without any place there is no grid and the list stays
  // empty.
  const first = features.find(({ places }) => places.length > 0)?.places[0]
  // All layers lie in one grid, also across the edge of a zone.
  const grid = first && activeGridConverter(first)
  if (!grid) return []
  if (grid.calibration?.has_h) {
    notes.push(
      tr(
        "The coordinates are those of the site's own grid, which other programs don't know.",
        'مختصات در شبکه محلی همین سایت است که برنامه‌های دیگر آن را نمی‌شناسند.',
      ),
    )
  }
  // The text format writes the height of a vertex as it was stored, so a vertical calibration has
  // no effect on it.
  if (format === 'surpad' && grid.calibration?.has_v) {
    notes.push(
      tr(
        "Heights are those above the geoid, not the site's own elevations.",
        'ارتفاع‌ها از ژئوئید است، نه ارتفاع‌های محلی این سایت.',
      ),
    )
  }
  if (format === 'surpad')
    return groups.map((group, index) => [`${names[index]}.txt`, surpadText(group, grid)])
  const shapefiles: NamedFile[] = []
  for (const [index, group] of groups.entries()) {
    const shapefile = await layerShapefile(group, grid, signal)
    notes.push(...shapefileNotes(group, shapefile))
    shapefiles.push(
      ...shapefile.files.map(([ending, content]): NamedFile => [names[index] + ending, content]),
    )
  }
  return shapefiles
}

/**
 * When no file was made, one note says so and the number left out is not told as well. Changed
 * values are told separately.
 */
function shapefileNotes({ name }: FeatureGroup, { files, leftOut, changedValues }: LayerShapefile): Text[] {
  const notes: Text[] = []
  const tell = (text: Text) => notes.push(joinTexts(`${name}: `, text))
  if (files.length === 0) {
    tell(tr('nothing written, no complete geometry', 'چیزی نوشته نشد، هندسه کاملی ندارد'))
  } else if (leftOut > 0) {
    tell(
      tr(
        `${leftOut} feature(s) without a complete geometry left out`,
        `${leftOut} عارضه با هندسه ناقص کنار ماند`,
      ),
    )
  }
  if (changedValues > 0) {
    tell(
      tr(
        `${changedValues} value(s) were cut or did not fit their column`,
        `${changedValues} مقدار کوتاه شد یا در ستون خود جا نشد`,
      ),
    )
  }
  return notes
}
