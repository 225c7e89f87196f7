/*
 * Lists the saved design surfaces and lets the surveyor open, edit, rename, share, delete, import
 * or define them. The components read the library and the id of the surface in use through hooks,
 * while the functions below them act on the shared surfaceLibrary and currentDesignSurface and
 * hand nothing back to the screen. The surface that is being staked out carries its own reference
 * to its record. Editing, renaming and deleting therefore have to look after the library and the
 * surface in use, each in its own way.
 */
import Add from '@mui/icons-material/Add'
import FileOpenOutlined from '@mui/icons-material/FileOpenOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import Terrain from '@mui/icons-material/Terrain'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { showConfirmDialog, showOptionPickerSheet, showTextInputDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { fixedOrDash } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText, useValue } from '../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { showExportSummary } from '../../project/export/ExportSummaryDialog.tsx'
import { currentDesignSurface, removeDesignSurface } from './designSurface.ts'
import {
  activeSurfaceId,
  deleteSurface,
  type SavedSurface,
  surfaceLibrary,
  updateSurface,
} from './surfaceLibrary.ts'
import { slopesOfPlane } from './surfacePlane.ts'
import { exportSurface, importSurfaceFile, loadSurface } from './surfaceTransfer.ts'

/** The design surfaces of the surveyor; a tap stakes one out, or hands it to the screen that asks for one. */
export default function SurfaceLibraryScreen({
  args,
  close,
}: ScreenProps<{ isPicker?: boolean } | undefined, SavedSurface>) {
  const surfaces = useNotified(surfaceLibrary, () => surfaceLibrary.records)
  const usedId = useValue(activeSurfaceId)
  return (
    <Screen
      title={tr('Surface Stakeout', 'پیاده‌سازی سطح')}
      actions={
        <IconAction
          icon={FileOpenOutlined}
          label={tr('Import', 'ورود داده')}
          onClick={() => void importSurfaceFile()}
        />
      }
      footer={
        <ActionBar>
          <MainActionButton icon={Add} label={tr('New', 'جدید')} onClick={() => void addNew()} />
        </ActionBar>
      }
    >
      {surfaces.length === 0 ? (
        <EmptyState
          icon={Terrain}
          title={tr('No saved surfaces yet.', 'هنوز سطحی ذخیره نشده.')}
          text={tr(
            'Tap New to define one, or import a LandXML file.',
            'با «جدید» یکی تعریف کنید یا فایل LandXML وارد کنید.',
          )}
        />
      ) : (
        surfaces.map((surface) => (
          <SavedSurfaceTile
            key={surface.id}
            surface={surface}
            isInUse={surface.id === usedId}
            onOpen={() => {
              // As a picker the screen closes with the surface as its result; otherwise it stays
              // open below the stakeout screen.
              if (args?.isPicker) close(surface)
              else void openScreen('surfaceStakeout', { surface })
            }}
          />
        ))
      )}
    </Screen>
  )
}

/**
 * The menu button stands beside the large button and not inside it, since HTML allows no button
 * within a button; a tap on the menu thus can't open the surface too. What opening means is left
 * to the screen.
 */
function SavedSurfaceTile({
  surface,
  isInUse,
  onOpen,
}: {
  surface: SavedSurface
  isInUse: boolean
  onOpen: () => void
}) {
  const t = useText()
  return (
    <ActiveCard isActive={isInUse}>
      <ButtonBase
        onClick={onOpen}
        sx={{
          flex: 1,
          minWidth: 0,
          minHeight: 72,
          px: 1.5,
          gap: 1.5,
          justifyContent: 'flex-start',
          textAlign: 'start',
        }}
      >
        <SettingsIconBadge icon={Terrain} />
        <Box component="span" sx={{ minWidth: 0, display: 'grid', gap: 0.25 }}>
          <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
            <Typography component="span" variant="subtitle1" noWrap>
              <bdi>{surface.name}</bdi>
            </Typography>
            {isInUse && <Badge text={tr('In use', 'در حال استفاده')} color={colors.primary} />}
          </Box>
          <Typography component="span" variant="body2" color="textSecondary">
            {t(summaryOf(surface))}
          </Typography>
        </Box>
      </ButtonBase>
      <IconAction
        icon={MoreVert}
        label={joinTexts(tr('More', 'بیشتر'), ': ', surface.name)}
        onClick={() => void showMenu(surface)}
      />
    </ActiveCard>
  )
}

/**
 * The plane decides which text is given: a surface without one is described by its triangles and
 * its range of heights, one with a plane by its points and slopes. A missing count of triangles
 * reads as 0, and fixedOrDash takes care of missing heights.
 */
function summaryOf({ plane, triangles = 0, minHeightM, maxHeightM }: SavedSurface): Text {
  if (!plane) {
    const heights = `${fixedOrDash(minHeightM, 1)}–${fixedOrDash(maxHeightM, 1)}`
    return tr(
      `LandXML · ${triangles} triangles · ${heights} m`,
      `LandXML · ${triangles} مثلث · \u2066${heights} m\u2069`,
    )
  }
  const count = plane.points.length
  const { azimuthDeg, slopeAlong, slopeAcross } = slopesOfPlane(plane)
  // Slopes come as ratios and are shown in percent: 0.025 becomes 2.50.
  const [along, across] = [slopeAlong, slopeAcross].map((slope) => (100 * slope).toFixed(2))
  const azimuth = azimuthDeg.toFixed(1)
  return tr(
    `${count}-point plane · ${along}% along ${azimuth}° · ${across}% across`,
    `صفحه ${count}نقطه‌ای · ${along}٪ در امتداد ${azimuth}° · ${across}٪ عرضی`,
  )
}

/**
 * Offers what can be done with one surface and carries out the choice. Edit is there only for
 * surfaces with a plane, as the editor works on its defining points. When the sheet is closed
 * without a choice, none of the conditions holds and nothing happens.
 */
async function showMenu(surface: SavedSurface): Promise<void> {
  const chosen = await showOptionPickerSheet({
    title: surface.name,
    options: [
      ...(surface.plane ? [{ value: 'edit', label: tr('Edit', 'ویرایش') }] : []),
      { value: 'rename', label: tr('Rename', 'تغییر نام') },
      { value: 'share', label: tr('Share', 'اشتراک‌گذاری') },
      { value: 'delete', label: tr('Delete', 'حذف') },
    ],
  })
  if (chosen === 'edit' && surface.plane) {
    await openScreen('surfacePlaneEditor', { pointCount: surface.plane.points.length, surface })
    // The editor is closed by now, and surface is still the record from before. Only a new lookup
    // shows what was saved; the same object means that there is nothing to load again.
    const edited = surfaceLibrary.find(surface.id)
    // The stakeout screen may lie below this one, and would go on with the old plane.
    if (edited && edited !== surface && currentDesignSurface.value?.record.id === surface.id) {
      // Taken out before the load, so that the old plane is not in force while loading is awaited.
      removeDesignSurface()
      await loadSurface(edited)
    }
  }
  if (chosen === 'rename') await rename(surface)
  if (chosen === 'share') {
    // No dialog follows when the export gives no summary.
    const summary = await exportSurface(surface)
    if (summary) await showExportSummary(summary, { subject: surface.name, text: surface.name })
  }
  if (chosen === 'delete') await remove(surface)
}

/**
 * Stores a renamed copy of the record and leaves the old object untouched. A dialog that was
 * dismissed or left empty changes nothing.
 */
async function rename(surface: SavedSurface): Promise<void> {
  const name = await showTextInputDialog({ title: tr('Rename', 'تغییر نام'), initial: surface.name })
  if (!name) return
  const record = { ...surface, name }
  const isSaved = await updateSurface(record)
  // The surface in use is the same under its new name.
  const current = currentDesignSurface.value
  // Only the record is exchanged; the rest of the loaded surface is carried over, so a new name
  // needs no new load. A new object is assigned because the holder's followers can't notice a
  // change inside the old one. This happens even when saving failed, which the message then tells.
  if (current?.record === surface) currentDesignSurface.value = { ...current, record }
  if (!isSaved) tellNotSaved()
}

/**
 * Deletes a surface once the surveyor has confirmed it.
 */
async function remove(surface: SavedSurface): Promise<void> {
  const { name } = surface
  const isSure = await showConfirmDialog({
    title: tr('Delete surface?', 'سطح حذف شود؟'),
    text: tr(`"${name}" will be removed from the library.`, `«${name}» از کتابخانه حذف می‌شود.`),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  if (!isSure) return
  // Ids are compared here, as the record in use may be another object for the same surface. It
  // goes out of use before it is deleted, so the stakeout doesn't go on with a surface that the
  // library no longer has.
  if (currentDesignSurface.value?.record.id === surface.id) removeDesignSurface()
  if (!(await deleteSurface(surface))) tellNotSaved()
}

function tellNotSaved(): void {
  showMessage(tr('The library could not be saved.', 'کتابخانه ذخیره نشد.'), { kind: 'error' })
}

/**
 * Asks for the kind of a new surface. The values 1 to 3 are the numbers of points that define the
 * plane and go to the editor as they are; 0 stands for a file.
 */
async function addNew(): Promise<void> {
  const pointCount = await showOptionPickerSheet({
    title: tr('Surface type', 'نوع سطح'),
    options: [
      {
        value: 1,
        label: tr('One-point area', 'ناحیه یک‌نقطه‌ای'),
        note: tr('A level or sloped plane through one point', 'صفحه تراز یا شیب‌دار گذرنده از یک نقطه'),
      },
      {
        value: 2,
        label: tr('Two-point area', 'ناحیه دونقطه‌ای'),
        note: tr('A ramp or grade along the line between two points', 'شیب در امتداد خط بین دو نقطه'),
      },
      {
        value: 3,
        label: tr('Three-point area', 'ناحیه سه‌نقطه‌ای'),
        note: tr('The plane through three points', 'صفحه گذرنده از سه نقطه'),
      },
      {
        value: 0,
        label: tr('LandXML file', 'فایل LandXML'),
        note: tr('A triangulated design surface', 'سطح طراحی مثلث‌بندی‌شده'),
      },
    ],
  })
  // Zero needs its own strict comparison, since it is as falsy as the missing value of a dismissed
  // sheet. The second condition then lets only 1 to 3 through to the editor.
  if (pointCount === 0) await importSurfaceFile()
  else if (pointCount) await openScreen('surfacePlaneEditor', { pointCount })
}
