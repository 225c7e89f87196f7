/*
 * Lists the collected features under a heading for each layer and offers to edit, stake out,
 * delete or export them. The features come from the feature store and are flattened with their
 * headings into one array, because the virtual list draws a single run of rows. The layers come
 * separately from the layer library and serve only to choose and name the details in a row. The
 * row actions are passed on to other modules; deletion asks for consent first.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Explore from '@mui/icons-material/Explore'
import IosShare from '@mui/icons-material/IosShare'
import LayersOutlined from '@mui/icons-material/LayersOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { memo, useMemo, useState } from 'react'
import { showConfirmDialog } from '../app/dialogs.ts'
import { failureReason } from '../app/failureReason.ts'
import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { EmptyState } from '../app/ui/EmptyState.tsx'
import { useNotified, useText, useValue } from '../app/ui/hooks.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import { atMostLines } from '../app/ui/theme.tsx'
import { VirtualList } from '../app/ui/VirtualList.tsx'
import { showExportSummary } from '../project/export/ExportSummaryDialog.tsx'
import { attributeValue } from './attributeValues.ts'
import { editCollectedFeature, stakeGisFeature } from './collectedFeatures.ts'
import { exportCollectedFeatures } from './export/featureExportDialogs.ts'
import { gisLabelValues } from './featureOverlay.ts'
import { collectedGisFeatures, deleteGisFeatureById } from './featureStore.ts'
import { featureSummary, joinParts } from './featureSummary.ts'
import type { GisFeature } from './features.ts'
import { gisLayerLibrary } from './layerLibrary.ts'
import { GisTypeIcon } from './layerLook.tsx'
import type { GisLayer } from './layers.ts'

/**
 * A heading and a feature are told apart by the presence of the heading key, so a feature must not
 * have a key of that name. Both carry an id, which the list uses as the row key.
 */
type Row = { heading: string; id: string } | GisFeature

/** All features of the project by layer, to be corrected, staked out and deleted. */
export default function CollectedFeaturesScreen() {
  const features = useValue(collectedGisFeatures)
  const layers = useNotified(gisLayerLibrary, () => gisLayerLibrary.records)
  // Looked up once per feature row. A feature whose layer is not in the library gets undefined,
  // and its row then falls back on what the feature itself carries.
  const layerOf = useMemo(() => new Map(layers.map((layer) => [layer.id, layer])), [layers])
  // Regrouped only when the features change, not when the export state or the layers do.
  const rows = useMemo(() => rowsOf(features), [features])
  const [isExporting, setExporting] = useState(false)
  const title = tr('Collected Features', 'عوارض برداشت‌شده')

  // The button is disabled while the export runs, so a second tap cannot start another one. An
  // export that returns no summary ends without a dialog.
  async function exportAll(): Promise<void> {
    setExporting(true)
    const summary = await exportCollectedFeatures()
    setExporting(false)
    if (summary) await showExportSummary(summary, { subject: title, text: title })
  }

  return (
    <Screen
      title={title}
      fill
      actions={
        <IconAction
          icon={IosShare}
          label={tr('Export', 'خروجی داده')}
          disabled={isExporting}
          onClick={() => void exportAll()}
        />
      }
    >
      {features.length === 0 ? (
        <EmptyState
          icon={LayersOutlined}
          title={tr('Nothing collected yet', 'هنوز چیزی برداشت نشده')}
          text={tr(
            'Features you collect in this project are listed here, ready to review and export.',
            'عوارضی که در این پروژه برداشت می‌کنید اینجا فهرست می‌شوند.',
          )}
        />
      ) : (
        <VirtualList
          label={title}
          items={rows}
          rowHeight={92}
          keyOf={(row) => row.id}
          renderRow={(row) =>
            'heading' in row ? (
              <Typography component="h2" sx={{ px: 2, pt: 2, pb: 0.75, fontWeight: 700 }}>
                {row.heading}
              </Typography>
            ) : (
              <GisFeatureRow feature={row} layer={layerOf.get(row.layerId)} />
            )
          }
        />
      )}
    </Screen>
  )
}

/** The layers in the order of their first features, each under its name and number. */
function rowsOf(features: readonly GisFeature[]): Row[] {
  // A Map keeps its keys in the order of insertion, which gives the layer order. Each group has at
  // least one feature, so the first can supply the layer name: three features of a layer "Trees"
  // get the heading "Trees  (3)". The prefix in the id keeps heading keys apart from feature ids.
  return [...Map.groupBy(features, ({ layerId }) => layerId)].flatMap(([layerId, group]) => [
    { heading: `${group[0].layerName}  (${group.length})`, id: `layer ${layerId}` },
    ...group,
  ])
}

/**
 * Memoized, so a row is drawn again for a new feature or layer object, but not each time the
 * screen renders, for instance when an export starts.
 */
const GisFeatureRow = memo(function GisFeatureRow({
  feature,
  layer,
}: {
  feature: GisFeature
  /**
   * Undefined if the library has no layer with the feature's layer id.
   */
  layer: GisLayer | undefined
}) {
  const t = useText()
  const details = detailsOf(feature, layer)
  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        mx: 1.5,
        mb: 1,
        borderRadius: '16px',
        border: 1,
        borderColor: 'divider',
        bgcolor: 'background.paper',
      }}
    >
      <ButtonBase
        onClick={() => void editCollectedFeature(feature)}
        sx={{
          flex: 1,
          minWidth: 0,
          minHeight: 72,
          gap: 1.5,
          px: 1.5,
          py: 1,
          justifyContent: 'flex-start',
          textAlign: 'start',
        }}
      >
        <GisTypeIcon {...feature} />
        <Box sx={{ minWidth: 0 }}>
          <Typography component="span" sx={{ display: 'block', fontWeight: 700, overflowWrap: 'anywhere' }}>
            {feature.name}
          </Typography>
          <Typography component="span" variant="body2" color="textSecondary" sx={{ display: 'block' }}>
            {t(joinParts(featureSummary(feature.type, feature.places)))}
          </Typography>
          {details !== '' && (
            <Typography component="span" variant="body2" sx={{ ...atMostLines(4), overflowWrap: 'anywhere' }}>
              {details}
            </Typography>
          )}
        </Box>
      </ButtonBase>
      <IconAction
        icon={Explore}
        color="primary"
        label={tr('Stake this feature', 'پیاده‌سازی این عارضه')}
        disabled={feature.places.length === 0}
        onClick={() => void stakeGisFeature(feature)}
      />
      <IconAction
        icon={DeleteOutlined}
        color="error"
        label={tr('Delete', 'حذف')}
        onClick={() => void confirmAndDelete(feature)}
      />
    </Box>
  )
})

/** The values that label the feature, else the first three that it has. */
function detailsOf(feature: GisFeature, layer: GisLayer | undefined): string {
  const labels = gisLabelValues(feature, layer)
  if (labels.length > 0) return labels.join('  ·  ')
  // With a layer, the values follow the order of its fields and carry the field names; a missing
  // value becomes an empty text so that it can be filtered below. Without a layer, the stored keys
  // serve as names in their stored order.
  const values = layer
    ? layer.fields.map((field) => [field.name, attributeValue(feature.attributes, field) ?? ''])
    : Object.entries(feature.attributes)
  // Blank values are dropped before the cut to three, so they do not use up a place: of "", "12",
  // " ", "oak", "x" and "y" the row shows 12, oak and x. If nothing is left the result is empty,
  // and the row leaves the line out.
  return values
    .filter(([, value]) => value.trim() !== '')
    .slice(0, 3)
    .map(([name, value]) => `${name}: ${value}`)
    .join('  ·  ')
}

async function confirmAndDelete({ id, name }: GisFeature): Promise<void> {
  // The feature's name is part of the question, since the rows of one layer can look much alike.
  const agreed = await showConfirmDialog({
    title: tr('Delete feature?', 'عارضه حذف شود؟'),
    text: tr(
      `Delete "${name}"? The points it was built from stay in the point database.`,
      `«${name}» حذف شود؟ نقاط برداشت‌شده آن در بانک نقاط باقی می‌ماند.`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  if (!agreed) return
  try {
    // The list is not touched here: the screen draws what the store's collected features hold. A
    // failed deletion is caught and told in a message, as the caller does not wait for this
    // promise.
    await deleteGisFeatureById(id)
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Feature could not be deleted: ${reason}`, `عارضه حذف نشد: ${reason}`), { kind: 'error' })
  }
}
