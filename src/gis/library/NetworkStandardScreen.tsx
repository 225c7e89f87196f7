/*
 * Loads a bundled set of layers, lets the user search and tick them, and imports the ticked ones.
 * The outer screen only loads; the picker below it owns the ticks and the search text and starts
 * afresh when loading ends. Ticks are a set of layer ids, independent of the search, so layers
 * hidden by it stay ticked and are imported too. The screen closes with the count that the import
 * answers.
 */
import CheckBox from '@mui/icons-material/CheckBox'
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice } from '../../app/ui/cards.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { SearchField } from '../../app/ui/SearchField.tsx'
import { atMostLines } from '../../app/ui/theme.tsx'
import { useLoaded } from '../../app/ui/useLoaded.tsx'
import { VirtualList } from '../../app/ui/VirtualList.tsx'
import { gisLayerLibrary } from '../layerLibrary.ts'
import { GisTypeIcon } from '../layerLook.tsx'
import { type GisLayer, gisLayerDisplayName } from '../layers.ts'
import { selectRowFirst } from './EditActionBar.tsx'
import { fieldCountText } from './fieldTexts.ts'
import { importLayers } from './libraryDialogs.ts'
import { gisLayersFromJson } from './libraryFile.ts'

const SEARCH = tr('Search layers', 'جستجوی لایه')

/**
 * The JSON is imported on demand, so it is read when this screen opens. If it does not parse as
 * layers, the list is empty rather than an error.
 */
async function loadStandardLayers(): Promise<GisLayer[]> {
  const { default: json } = await import('./networkStandard.json')
  return gisLayersFromJson(json) ?? []
}

/** Offers ready-made layers for the library; answers how many were taken. */
export default function NetworkStandardScreen({ close }: ScreenProps<void, number>) {
  // Until the load is done, and also when it fails, the picker gets an empty list, so it never has
  // to deal with a missing one.
  const { value: layers = [], loading, error } = useLoaded(loadStandardLayers)
  return (
    <StandardPicker
      // The layers that the library has are ticked once all are known.
      key={String(loading)}
      layers={layers}
      loading={loading}
      error={error}
      close={close}
    />
  )
}

/**
 * The first ticks are computed only when this mounts. The changing key on it makes that happen
 * again with the loaded layers; without it the ticks would stay those of the empty list.
 */
function StandardPicker({
  layers,
  loading,
  error,
  close,
}: {
  layers: readonly GisLayer[]
  loading: boolean
  error: string | undefined
  close: (count?: number) => void
}) {
  const t = useText()
  // Listens to the library, so the "in library" marks follow its changes while the screen is open.
  // The ticks do not: they are only set at the start and by the user.
  const known = useNotified(gisLayerLibrary, () => gisLayerLibrary.records)
  const [selected, setSelected] = useState<ReadonlySet<string>>(
    () => new Set(layers.map(({ id }) => id).filter((id) => gisLayerLibrary.find(id))),
  )
  const [search, setSearch] = useState('')
  const wanted = search.trim().toLowerCase()
  // The line break between name and note keeps a match from spanning both: with name "Valve" and
  // note "Large", "vel" finds nothing. An empty search matches every layer.
  const shown = layers.filter(({ name, note }) => `${name}\n${note}`.toLowerCase().includes(wanted))
  // Comparing sizes is enough because ticks only ever take ids from `layers`. The length test
  // keeps an empty list from counting as fully selected.
  const areAllSelected = layers.length > 0 && selected.size === layers.length

  function toggle(id: string): void {
    // Works on a copy, since React would see the same set as no change and skip the render.
    const next = new Set(selected)
    // `delete` answers whether the id was there: if so it is now unticked, otherwise it is added.
    if (!next.delete(id)) next.add(id)
    setSelected(next)
  }

  async function importSelected(): Promise<void> {
    if (selected.size === 0) {
      showMessage(selectRowFirst)
      return
    }
    // Filters the whole list, not the shown one, and so passes the layers in the order of the
    // standard, not of ticking. An undefined count leaves the screen open with its ticks.
    const count = await importLayers(layers.filter(({ id }) => selected.has(id)))
    if (count !== undefined) close(count)
  }

  return (
    <Screen
      fill
      title={tr('Water & Wastewater', 'آب و فاضلاب')}
      actions={
        <Button
          color="inherit"
          disabled={layers.length === 0}
          aria-pressed={areAllSelected}
          startIcon={areAllSelected ? <CheckBox /> : <CheckBoxOutlineBlank />}
          onClick={() => setSelected(new Set(areAllSelected ? [] : layers.map(({ id }) => id)))}
        >
          {t(tr('Select all', 'انتخاب همه'))}
        </Button>
      }
      footer={
        <ActionBar>
          <MainActionButton
            label={importLabel(selected.size)}
            disabled={loading || error !== undefined}
            onClick={() => void importSelected()}
          />
        </ActionBar>
      }
    >
      {loading && (
        <Box sx={{ flex: 1, display: 'grid', placeItems: 'center' }}>
          <CircularProgress aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
        </Box>
      )}
      {error !== undefined && (
        <Box sx={{ p: 2 }}>
          <Notice
            kind="error"
            text={joinTexts(tr('Could not read the standard: ', 'استاندارد خوانده نشد: '), error)}
          />
        </Box>
      )}
      {!loading && error === undefined && (
        <>
          <Typography variant="body2" color="textSecondary" sx={{ px: 2, pt: 1.5 }}>
            {t(
              tr(
                `${layers.length} ready-made layers for water and wastewater networks. Tick the layers this job collects.`,
                `${layers.length} لایه آماده برای شبکه‌های آب و فاضلاب. لایه‌های موردنیاز این پروژه را انتخاب کنید.`,
              ),
            )}
          </Typography>
          <SearchField value={search} onChange={setSearch} hint={SEARCH} />
          <VirtualList
            label={tr('Layers', 'لایه‌ها')}
            items={shown}
            rowHeight={72}
            keyOf={({ id }) => id}
            renderRow={(layer) => (
              <StandardLayerRow
                layer={layer}
                isKnown={known.some(({ id }) => id === layer.id)}
                isSelected={selected.has(layer.id)}
                onClick={() => toggle(layer.id)}
              />
            )}
          />
        </>
      )}
    </Screen>
  )
}

/**
 * Singular and plural need separate English words. With nothing ticked the button stays usable and
 * carries no number; pressing it asks for a row first.
 */
function importLabel(count: number): Text {
  if (count === 0) return tr('Import', 'ورود')
  return count === 1
    ? tr('Import 1 layer', 'ورود ۱ لایه')
    : tr(`Import ${count} layers`, `ورود ${count} لایه`)
}

function StandardLayerRow({
  layer,
  isKnown,
  isSelected,
  onClick,
}: {
  layer: GisLayer
  isKnown: boolean
  isSelected: boolean
  onClick: () => void
}) {
  const t = useText()
  // Only the part of the note before the first spaced dash is shown: "Gate valve — with chamber"
  // becomes "Gate valve". A note without one is shown whole.
  const details = [fieldCountText(layer.fields.length), layer.note.split(' — ')[0]]
  // Put in front so that it still shows when the line is cut after two lines.
  if (isKnown) details.unshift(tr('in library', 'در کتابخانه'))
  const Mark = isSelected ? CheckBox : CheckBoxOutlineBlank
  return (
    <ButtonBase
      role="checkbox"
      aria-checked={isSelected}
      onClick={onClick}
      sx={{
        width: '100%',
        minHeight: 72,
        px: 2,
        py: 1,
        gap: 1.5,
        textAlign: 'start',
        bgcolor: 'background.paper',
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      <GisTypeIcon {...layer} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography component="span" variant="subtitle1" sx={{ display: 'block' }}>
          <bdi>{t(gisLayerDisplayName(layer))}</bdi>
        </Typography>
        <Typography component="span" variant="body2" color="textSecondary" sx={atMostLines(2)}>
          {details.map((detail, index) => (
            <span key={index}>
              {index > 0 && '  ·  '}
              <bdi>{t(detail)}</bdi>
            </span>
          ))}
        </Typography>
      </Box>
      <Mark aria-hidden color={isSelected ? 'primary' : 'action'} />
    </ButtonBase>
  )
}
