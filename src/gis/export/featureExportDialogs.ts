/*
 * Leads the user through an export: choosing a format, loading the observed vertices, confirming
 * simulated data and writing the files. The steps run in this order, and each can end the export
 * with undefined. Loading and writing each run behind a progress display of their own, with the
 * question about simulated vertices between them, so nothing is written before it is answered.
 */
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { confirmSimulatedExport, exportBehindProgress } from '../../project/export/exportDialogs.ts'
import { type ExportSummary, filesLabel, nothingExported } from '../../project/export/exportSummary.ts'
import { projectList } from '../../project/projectList.ts'
import { collectedFeaturesListed, collectedGisFeatures, loadGisVertices } from '../featureStore.ts'
import { gisLayerLibrary } from '../layerLibrary.ts'
import { countSimulatedVertices, exportFeatures, type FeatureExportFormat } from './exportFeatures.ts'

const formats: { value: FeatureExportFormat; label: Text }[] = [
  { value: 'shp', label: tr('Shapefile (one per layer)', 'شیپ‌فایل (برای هر لایه یکی)') },
  { value: 'surpad', label: tr('SurPad text (FID;VID;X;Y;Z)', 'متن SurPad (FID;VID;X;Y;Z)') },
  { value: 'geojson', label: tr('GeoJSON (all layers)', 'GeoJSON (همه لایه‌ها)') },
  { value: 'kml', label: tr('KML (Google Earth)', 'KML (گوگل ارث)') },
  { value: 'csv', label: tr('CSV (one file per layer)', 'CSV (یک فایل برای هر لایه)') },
  { value: 'vertices', label: tr('CSV of every observed point', 'CSV تمام نقاط برداشت‌شده') },
]

/** Writes the features of the active project in a format that the user chooses; undefined when nothing was written. */
export async function exportCollectedFeatures(): Promise<ExportSummary | undefined> {
  const project = projectList.active
  if (!project || collectedGisFeatures.value.length === 0) {
    showMessage(tr('Nothing collected yet', 'هنوز چیزی برداشت نشده'))
    return undefined
  }
  const format = await showOptionPickerSheet<FeatureExportFormat>({
    title: tr('Export', 'خروجی داده'),
    options: formats,
    current: 'shp',
  })
  if (!format) return undefined

  // The stored features are joined here with their vertices, which are loaded separately.
  const observed = await exportBehindProgress(async ({ signal }) => {
    // The list has to be complete before it is read; its value is therefore taken after the wait
    // and not from the check above.
    await collectedFeaturesListed()
    const features = collectedGisFeatures.value
    const vertices = await loadGisVertices(project.name, features, signal)
    // A feature for which no vertices were found stays in the export with an empty list.
    return features.map((feature) => ({ ...feature, vertices: vertices.get(feature.id) ?? [] }))
  })
  if (!observed || !(await confirmSimulatedExport(countSimulatedVertices(observed)))) return undefined
  return exportBehindProgress(async (control) => {
    const { files, notes } = await exportFeatures(
      format,
      project.name,
      observed,
      gisLayerLibrary.records,
      control,
    )
    // The notes go along even without files, since they can tell why nothing was written.
    if (files.length === 0) return { title: nothingExported, rows: [], files, notes }
    // The first row counts the features handed to the export, and the notes tell of those left
    // out. Shapefiles count as one file, their archive.
    return {
      title: tr('Collected Features', 'عوارض برداشت‌شده'),
      rows: [
        { kind: 'points', label: tr('Features', 'عوارض'), value: String(observed.length) },
        { kind: 'files', label: filesLabel, value: String(files.length) },
      ],
      files,
      notes,
    }
  })
}
