/*
 * Shows the library's layers as a radio list and lets the user add, edit, delete, import, export
 * or choose one to collect on. The layers and the active id come from `gisLayerLibrary`, which has
 * to be loaded before any action is offered; the feature counts load on their own and are
 * optional. A tap on a row only moves the selection, which is local to the screen. The footer's
 * buttons work on that selection, and choosing a layer closes the screen with its id.
 */
import CategoryOutlined from '@mui/icons-material/CategoryOutlined'
import FileOpenOutlined from '@mui/icons-material/FileOpenOutlined'
import IosShare from '@mui/icons-material/IosShare'
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { useRef, useState } from 'react'
import { colorToHexRgb } from '../../app/argb.ts'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { Badge, Notice } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { atMostLines, colors, tint } from '../../app/ui/theme.tsx'
import { useLoaded } from '../../app/ui/useLoaded.tsx'
import { showExportSummary } from '../../project/export/ExportSummaryDialog.tsx'
import { gisLayerLibrary, loadGisLayerLibrary } from '../layerLibrary.ts'
import { GisTypeIcon } from '../layerLook.tsx'
import { type GisLayer, gisFeatureTypeLabels, gisLayerDisplayName } from '../layers.ts'
import { chooseGisLayer } from '../sketch.ts'
import { EditActionBar, selectRowFirst } from './EditActionBar.tsx'
import { fieldCountText } from './fieldTexts.ts'
import { countActiveFeatures } from './layerChanges.ts'
import { confirmAndDeleteLayer, exportLibrary, importLibraryFile } from './libraryDialogs.ts'

const TITLE = tr('Feature Library', 'کتابخانه عوارض')
const IMPORT = tr('Import', 'ورود داده')

/** All layers that features can be collected on. Answers the id of the one that is chosen for it. */
export default function FeatureLibraryScreen({ close }: ScreenProps<void, string>) {
  const t = useText()
  const library = useLoaded(loadGisLayerLibrary)
  // Loaded apart from the library, so that a failed count costs a warning and the numbers in the
  // rows, while the layers stay usable.
  const counts = useLoaded(countActiveFeatures)
  // Both are read through the store, not from what `useLoaded` returns, because the editor, an
  // import and a deletion change the store while this screen is open.
  const layers = useNotified(gisLayerLibrary, () => gisLayerLibrary.records)
  const activeId = useNotified(gisLayerLibrary, () => gisLayerLibrary.activeId)
  const [chosenId, setChosenId] = useState<string>()
  // Falls back to the active layer when no row was tapped yet, or when the tapped layer is gone
  // from the list, as after its deletion. The stale `chosenId` may therefore stay in the state.
  const selectedId = layers.some(({ id }) => id === chosenId) ? chosenId : activeId
  // A ref and not state: it changes at once, so a second tap that comes before the next render
  // already sees it.
  const isImporting = useRef(false)
  // Undefined means not counted (still loading, or failed), whereas 0 means counted and none
  // found: a layer without features has no entry in the map. Deleting is handed the same value, so
  // the two must stay apart.
  const countOf = ({ id }: GisLayer) => counts.value && (counts.value.get(id) ?? 0)

  async function add(): Promise<void> {
    // Without an id from the editor the selection stays where it was.
    const id = await openScreen('gisLayerEditor', {})
    if (id) setChosenId(id)
  }

  /** Runs with the selected layer, or says that there is none. */
  async function withSelected(run: (layer: GisLayer) => Promise<unknown>): Promise<void> {
    // Looked up at the moment of the tap, so that `run` gets the record as the library holds it
    // now.
    const layer = gisLayerLibrary.find(selectedId ?? '')
    if (layer) await run(layer)
    else showMessage(selectRowFirst)
  }

  async function use({ id }: GisLayer): Promise<void> {
    await chooseGisLayer(id)
    // Closes only if the library really has this layer as its active one after the choice.
    // Otherwise the screen stays open, and its caller is not told of a layer that is not in use.
    if (gisLayerLibrary.activeId === id) close(id)
  }

  async function importData(): Promise<void> {
    // Covers the picker as well as the import that follows it, as the flag is held until both have
    // ended.
    if (isImporting.current) return
    isImporting.current = true
    try {
      const source = await showOptionPickerSheet({
        title: IMPORT,
        options: [
          { value: 'standard', label: tr('From a data standard…', 'از استاندارد داده…') },
          { value: 'file', label: tr('From a file…', 'از فایل…') },
        ],
        current: 'standard',
      })
      // Any answer other than these two values, such as none at all, imports nothing.
      if (source === 'standard') await openScreen('networkStandard')
      if (source === 'file') await importLibraryFile()
    } finally {
      // In `finally`, because an import that throws would otherwise block each later one until the
      // screen is opened anew.
      isImporting.current = false
    }
  }

  async function exportData(): Promise<void> {
    const path = await exportLibrary()
    // Without a path there is no file to summarise, so nothing more is shown.
    if (!path) return
    const text =
      layers.length === 1 ? tr('1 layer', '۱ لایه') : tr(`${layers.length} layers`, `${layers.length} لایه`)
    await showExportSummary({ title: TITLE, rows: [], files: [path], notes: [] }, { subject: TITLE, text })
  }

  // Until this holds, the list in the store may be empty merely because it was not read. Hence the
  // actions, the footer, the rows and the "No layers yet" hint all depend on it; after a failed
  // read there is just the notice with its retry button.
  const isReady = !library.loading && library.error === undefined
  return (
    <Screen
      title={TITLE}
      actions={
        isReady && (
          <>
            <IconAction icon={FileOpenOutlined} label={IMPORT} onClick={() => void importData()} />
            <IconAction
              icon={IosShare}
              label={tr('Export', 'خروجی داده')}
              onClick={() => void exportData()}
            />
          </>
        )
      }
      footer={
        isReady && (
          <EditActionBar
            onAdd={() => void add()}
            onEdit={() => void withSelected(({ id }) => openScreen('gisLayerEditor', { id }))}
            onDelete={() => void withSelected((layer) => confirmAndDeleteLayer(layer, countOf(layer)))}
          >
            <MainActionButton label={tr('Use', 'انتخاب')} onClick={() => void withSelected(use)} />
          </EditActionBar>
        )
      }
    >
      {library.error !== undefined && (
        <Notice
          kind="error"
          title={tr('The library could not be read', 'کتابخانه خوانده نشد')}
          text={library.error}
          action={<Button onClick={library.reload}>{t(tr('Try again', 'تلاش دوباره'))}</Button>}
        />
      )}
      {counts.error !== undefined && (
        <Notice
          kind="warning"
          title={tr('The collected features could not be counted', 'عوارض برداشت‌شده شمرده نشدند')}
          text={counts.error}
        />
      )}
      {isReady && layers.length === 0 && (
        <EmptyState
          icon={CategoryOutlined}
          title={tr('No layers yet', 'هنوز لایه‌ای وجود ندارد')}
          text={tr(
            'A layer defines what you collect: its geometry, its style and the attributes recorded with every feature.',
            'لایه مشخص می‌کند چه چیزی برداشت می‌شود: هندسه، سبک و مشخصه‌هایی که با هر عارضه ثبت می‌شوند.',
          )}
          action={
            <Box sx={{ display: 'flex', flexWrap: 'wrap', justifyContent: 'center', gap: 1 }}>
              <Button variant="contained" onClick={() => void add()}>
                {t(tr('New layer', 'لایه جدید'))}
              </Button>
              <Button variant="outlined" onClick={() => void importData()}>
                {t(IMPORT)}
              </Button>
            </Box>
          }
        />
      )}
      {isReady && layers.length > 0 && (
        <Box role="radiogroup" aria-label={t(TITLE)} sx={{ display: 'grid', gap: 1.25 }}>
          {layers.map((layer, index) => (
            <LayerRow
              key={layer.id}
              layer={layer}
              number={index + 1}
              featureCount={countOf(layer)}
              isActive={layer.id === activeId}
              isSelected={layer.id === selectedId}
              onSelect={() => setChosenId(layer.id)}
              onUse={() => void use(layer)}
            />
          ))}
        </Box>
      )}
    </Screen>
  )
}

/**
 * One layer as a radio button. The highlighted card and the filled mark follow the selection,
 * while the "ARMED" badge follows the layer that is collected on, so the two can stand on
 * different rows. A double click uses the layer directly; the browser sends the single clicks
 * first, so the row is selected by then.
 */
function LayerRow({
  layer,
  number,
  featureCount,
  isActive,
  isSelected,
  onSelect,
  onUse,
}: {
  layer: GisLayer
  number: number
  /**
   * Undefined while the number is not known; the row then leaves that part out instead of showing
   * 0.
   */
  featureCount: number | undefined
  isActive: boolean
  isSelected: boolean
  onSelect: () => void
  onUse: () => void
}) {
  const t = useText()
  const { type, color, fields } = layer
  const note = layer.note.trim()
  const details = [gisFeatureTypeLabels[type], fieldCountText(fields.length)]
  // Added last, so a count that arrives late only lengthens the line and moves nothing before it.
  if (featureCount !== undefined) details.push(featureCountText(featureCount))
  const Mark = isSelected ? RadioButtonChecked : RadioButtonUnchecked
  return (
    <ActiveCard isActive={isSelected}>
      <ButtonBase
        role="radio"
        aria-checked={isSelected}
        onClick={onSelect}
        onDoubleClick={onUse}
        sx={{ flex: 1, minWidth: 0, gap: 1.5, px: 1, py: 1.25, textAlign: 'start' }}
      >
        <Box
          aria-hidden
          sx={{
            flex: 'none',
            width: 42,
            height: 42,
            display: 'grid',
            placeItems: 'center',
            borderRadius: '12px',
            border: 2,
          }}
          style={{ borderColor: colorToHexRgb(color), background: tint(colorToHexRgb(color), 18) }}
        >
          <GisTypeIcon type={type} color={color} />
        </Box>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
            <Typography component="span" variant="subtitle1" sx={atMostLines(2)}>
              {number}. <bdi>{t(gisLayerDisplayName(layer))}</bdi>
            </Typography>
            {isActive && <Badge text={tr('ARMED', 'فعال')} color={colors.primary} />}
          </Box>
          <Typography component="span" variant="body2" color="textSecondary" sx={{ display: 'block' }}>
            {details.map(t).join('  ·  ')}
          </Typography>
          {note !== '' && (
            <Typography component="span" variant="body2" sx={atMostLines(2)}>
              <bdi>{note}</bdi>
            </Typography>
          )}
        </Box>
        <Mark aria-hidden color={isSelected ? 'primary' : 'action'} />
      </ButtonBase>
    </ActiveCard>
  )
}

/**
 * Words the count of a row: 0 gives "no features", 1 the singular, and 12 gives "12 features".
 */
function featureCountText(count: number): Text {
  if (count === 0) return tr('no features', 'بدون عارضه')
  return count === 1 ? tr('1 feature', '۱ عارضه') : tr(`${count} features`, `${count} عارضه`)
}
