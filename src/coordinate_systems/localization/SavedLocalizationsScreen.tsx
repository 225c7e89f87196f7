/*
 * Lists the saved localizations, with a card on top for work of this project that has no saved
 * entry behind it. The list, the loaded entry and the applied state come from the shared library,
 * and the cards follow its notifications. Loading, renaming, deleting and file work are left to
 * dialogs, whose answer decides whether the next screen opens. A tap on a card leads to its
 * points, loading it first if needed, while the button beside it loads or unloads without leaving
 * the list.
 */
import Add from '@mui/icons-material/Add'
import CheckCircle from '@mui/icons-material/CheckCircle'
import EditLocationAlt from '@mui/icons-material/EditLocationAltOutlined'
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined'
import FileOpenOutlined from '@mui/icons-material/FileOpenOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import TravelExplore from '@mui/icons-material/TravelExplore'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { useRef } from 'react'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { DirectionalChevron, SettingsIconBadge } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import type { SavedLocalization } from '../../geodesy/savedLocalization.ts'
import { siteCalibrationLibrary as library } from '../../geodesy/siteCalibrationLibrary.ts'
import { showExportSummary } from '../../project/export/ExportSummaryDialog.tsx'
import {
  beginLocalization,
  confirmDeleteLocalization,
  exportLocalizations,
  importLocalizations,
  loadLocalization,
  renameLocalization,
} from './savedLocalizationDialogs.ts'
import { LOCALIZATION, unloadLocalization } from './workingSetDialogs.ts'

/** The localizations that all projects share. */
export default function SavedLocalizationsScreen() {
  const saved = useNotified(library, () => library.savedLocalizations)
  // A localization can be loaded without being applied. It is then not marked as active, since
  // undefined equals no entry's id.
  const activeId = useNotified(library, () =>
    library.isApplied ? library.loadedSavedLocalization?.id : undefined,
  )
  // A ref changes at once and draws nothing anew, so a second tap finds it set even before the
  // next render. State would still hold its old value in that tap's handler.
  const importing = useRef(false)

  async function importFile(): Promise<void> {
    // A second import is ignored while the first one is still running, so a double tap does not
    // start two.
    if (importing.current) return
    importing.current = true
    await importLocalizations()
    importing.current = false
  }

  // Exports the given entry, or all of them when there is none. The button for all calls it
  // through an arrow function; handed over directly, it would get the click event as its entry.
  async function exportFile(entry?: SavedLocalization): Promise<void> {
    const path = await exportLocalizations(entry)
    const subject = tr('Orvane localization', 'محلی‌سازی Orvane')
    // With no path there is no file to report, so the summary is skipped.
    if (path) {
      await showExportSummary({ title: subject, rows: [], files: [path], notes: [] }, { subject, text: '' })
    }
  }

  return (
    <Screen
      title={LOCALIZATION}
      actions={
        <>
          <IconAction
            icon={FileOpenOutlined}
            label={tr('Import', 'ورود داده')}
            onClick={() => void importFile()}
          />
          <IconAction
            icon={FileDownloadOutlined}
            label={tr('Export all', 'خروجی همه')}
            onClick={() => void exportFile()}
          />
        </>
      }
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('New', 'جدید')}
            onClick={async () => {
              // The working set opens only after a positive answer, so backing out stays on this
              // list.
              if (await beginLocalization()) void openScreen('localizationWorkingSet')
            }}
          />
        </ActionBar>
      }
    >
      <UnsavedLocalizationCard />
      {saved.map((entry) => (
        <SavedLocalizationCard
          key={entry.id}
          entry={entry}
          isActive={entry.id === activeId}
          onExport={() => void exportFile(entry)}
        />
      ))}
      {saved.length === 0 && (
        <EmptyState
          icon={TravelExplore}
          title={tr('No saved localizations yet.', 'هنوز محلی‌سازی ذخیره‌شده‌ای نیست.')}
          text={tr('Tap New to create one, or import a file.', 'با «جدید» یکی بسازید یا یک فایل وارد کنید.')}
        />
      )}
    </Screen>
  )
}

/** The way back to what was begun in this project, but not saved by name. */
function UnsavedLocalizationCard() {
  const t = useText()
  // Asks whether any parameters are applied. The card is hidden as soon as a saved localization is
  // loaded, so where this value is seen they belong to the unsaved work.
  const isApplied = useNotified(library, () => library.appliedParams !== undefined)
  const pairs = useNotified(library, () => library.workingSetPoints)
  const params = useNotified(library, () => library.params)
  const loaded = useNotified(library, () => library.loadedSavedLocalization)
  // Stands after all hooks, because React needs the same hooks in the same order on each render.
  // The card shows with points but no parameters yet, and also with parameters that came without
  // points; with neither there is nothing to go back to.
  if (loaded || (pairs.length === 0 && !params)) return null
  return (
    <ActiveCard isActive={isApplied}>
      <ButtonBase
        onClick={() => void openScreen('localizationWorkingSet')}
        sx={{ flex: 1, p: 1.25, gap: 1.25, justifyContent: 'flex-start', textAlign: 'start' }}
      >
        <SettingsIconBadge icon={isApplied ? CheckCircle : EditLocationAlt} round />
        <Box component="span" sx={{ flex: 1, display: 'grid', gap: 0.5, justifyItems: 'start' }}>
          <Typography component="span" variant="subtitle1">
            {t(tr("This project's localization, not saved yet", 'محلی‌سازی این پروژه، هنوز ذخیره نشده'))}
          </Typography>
          <Badge text={tr(`${pairs.length} points`, `${pairs.length} نقطه`)} />
        </Box>
        <DirectionalChevron />
      </ButtonBase>
    </ActiveCard>
  )
}

/**
 * The loaded entry opens straight away with its working set as it stands, whether or not it is
 * applied. Any other has to be loaded first, and if that is declined or fails to give a positive
 * answer, the list stays, so the points of another entry are not shown under this tap.
 */
async function editPoints(entry: SavedLocalization): Promise<void> {
  const isLoaded = entry.id === library.loadedSavedLocalization?.id
  if (isLoaded || (await loadLocalization(entry))) void openScreen('localizationWorkingSet')
}

/**
 * Shows one saved entry. Being active here means loaded and applied, so an entry that is loaded
 * but not applied still offers Load on its button, while a tap on the card goes to its points
 * without loading.
 */
function SavedLocalizationCard({
  entry,
  isActive,
  onExport,
}: {
  entry: SavedLocalization
  isActive: boolean
  onExport: () => void
}) {
  const t = useText()
  // Either error may be null, which leaves out its badge. The check is against null, so a perfect
  // 0 still appears, as "0.000 m".
  const { name, saved_at, pairs, hrms, vrms } = entry

  // The choices are wrapped in functions, so that renaming or deleting starts after the sheet has
  // given its answer. Export is made async because its callback returns nothing, while the others
  // return a promise to wait for.
  async function showMenu(): Promise<void> {
    const run = await showOptionPickerSheet({
      title: name,
      options: [
        { value: () => editPoints(entry), label: tr('Edit points', 'ویرایش نقاط') },
        { value: () => renameLocalization(entry), label: tr('Rename', 'تغییر نام') },
        { value: async () => onExport(), label: tr('Export', 'خروجی داده') },
        { value: () => confirmDeleteLocalization(entry), label: tr('Delete', 'حذف') },
      ],
    })
    // Dismissing the menu leaves nothing to call.
    await run?.()
  }

  // The saved time is cut from its text: the first 16 characters reach as far as the minutes, and
  // the T between day and time becomes a space. It is not converted to the local time zone. The
  // name sits in a bdi element, so that its own writing direction does not disturb the text around
  // it.
  return (
    <ActiveCard isActive={isActive}>
      <ButtonBase
        onClick={() => void editPoints(entry)}
        sx={{ flex: 1, minWidth: 0, p: 1.25, gap: 1.25, justifyContent: 'flex-start', textAlign: 'start' }}
      >
        <SettingsIconBadge
          icon={isActive ? CheckCircle : TravelExplore}
          round
          {...(isActive && { color: '#fff', background: colors.primary })}
        />
        <Box component="span" sx={{ minWidth: 0, display: 'grid', gap: 0.5, justifyItems: 'start' }}>
          <Typography component="span" variant="subtitle1" sx={atMostLines(2)}>
            <bdi>{name}</bdi>
          </Typography>
          <Typography component="span" variant="body2" color="textSecondary" dir="ltr">
            {saved_at.slice(0, 16).replace('T', ' ')}
          </Typography>
          <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.5 }}>
            <Badge text={tr(`${pairs.length} points`, `${pairs.length} نقطه`)} />
            {hrms !== null && <Badge text={`HRMS ${hrms.toFixed(3)} m`} />}
            {vrms !== null && <Badge text={`VRMS ${vrms.toFixed(3)} m`} />}
          </Box>
        </Box>
      </ButtonBase>
      <Button
        variant={isActive ? 'outlined' : 'contained'}
        onClick={() => void (isActive ? unloadLocalization() : loadLocalization(entry))}
        sx={{ flex: 'none', px: 1.5 }}
      >
        {t(isActive ? tr('Unload', 'برداشتن') : tr('Load', 'بارگذاری'))}
      </Button>
      <IconAction
        icon={MoreVert}
        label={joinTexts(tr('More', 'بیشتر'), ': ', name)}
        onClick={() => void showMenu()}
      />
    </ActiveCard>
  )
}
