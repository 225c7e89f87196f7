/*
 * Shows the photos of the active project as one list of rows: a header, day headings and rows of
 * tiles. Loading gives a listing marked with its project's id, and from it the filtered photos,
 * the rows and the selection are derived on the way to the screen. A selection swaps the title for
 * a bar of actions and makes a tap toggle a tile; otherwise a tap opens the viewer on the filtered
 * photos. Notices from the project list, refreshes and deletions lead back to a reload.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import FolderOff from '@mui/icons-material/FolderOff'
import FolderZipOutlined from '@mui/icons-material/FolderZipOutlined'
import GridView from '@mui/icons-material/GridView'
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined'
import Refresh from '@mui/icons-material/Refresh'
import Search from '@mui/icons-material/Search'
import SearchOff from '@mui/icons-material/SearchOff'
import SelectAll from '@mui/icons-material/SelectAll'
import Share from '@mui/icons-material/Share'
import ViewComfy from '@mui/icons-material/ViewComfy'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useEffect, useMemo, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { formatByteSize } from '../../app/numbers.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { PullToRefresh } from '../../app/ui/PullToRefresh.tsx'
import { BackButton, BarFrame, IconAction, Screen } from '../../app/ui/Screen.tsx'
import { SearchBar } from '../../app/ui/SearchBar.tsx'
import { useFolderPlace, useLoaded } from '../../app/ui/useLoaded.tsx'
import { VirtualList } from '../../app/ui/VirtualList.tsx'
import { showExportSummary } from '../../project/export/ExportSummaryDialog.tsx'
import { exportChosenPhotos } from '../../project/export/exportDialogs.ts'
import { listProjectPhotos, type ProjectPhoto } from '../../project/photos.ts'
import { syncPhotoThumbnails } from '../../project/photoThumbnails.ts'
import { projectList } from '../../project/projectList.ts'
import { confirmPhotoDeletion, deletePhotos } from './deletePhotos.ts'
import { ProjectPhotoTile, photoTileStyles } from './ProjectPhotoTile.tsx'
import {
  filterProjectPhotos,
  groupPhotosByDay,
  type PhotoDayGroup,
  photoCountText,
  photoDayLabel,
} from './photoGroups.ts'
import { sharePhotos } from './sharePhotos.ts'

/**
 * The kinds share one flat list, so headings scroll along with the tiles. A row of photos holds at
 * least one, which rowKey relies on.
 */
type Row =
  { kind: 'header' } | { kind: 'day'; group: PhotoDayGroup } | { kind: 'photos'; photos: ProjectPhoto[] }

/**
 * One shared array instead of a new one per render: useMemo compares by identity, so a fresh empty
 * array would filter and group again at each render without a listing.
 */
const none: ProjectPhoto[] = []
const exportLabel = tr('Export Images', 'خروجی تصاویر')

/** All photos of the active project, by day. */
export default function PhotoGalleryScreen() {
  const t = useText()
  const project = useNotified(projectList, () => projectList.active)
  const { value, loading, reload } = useLoaded(async () => {
    // Read once, so that the photos, the small copies and the id below belong to the same project
    // even if another becomes active during the waits.
    const { active } = projectList
    if (!active) return undefined
    const listing = await listProjectPhotos(active)
    // A folder that could not be read is not empty: its small copies stay.
    if (listing.error === undefined) await syncPhotoThumbnails(active.name, listing.photos)
    // The id travels with the photos so that the screen can tell whose they are.
    return { ...listing, projectId: active.id }
  })
  // The return value of addListener becomes the effect's cleanup, so the listener goes when the
  // screen closes or reload changes.
  useEffect(() => projectList.addListener(reload), [reload])
  // After a switch from one project to another, value can still hold the photos of the first. The
  // ids differ then, and the loading sign shows instead of old photos under the new name. With no
  // project both ids are undefined and value is undefined too, so there is still no listing.
  const listing = value?.projectId === project?.id ? value : undefined
  const all = listing?.photos ?? none

  // Undefined means that the search is closed, empty text that it is open with nothing typed.
  // Tests must therefore compare with undefined and not rely on truthiness.
  const [search, setSearch] = useState<string>()
  const [isCompact, setCompact] = useState(false)
  // Paths are kept rather than photo objects, because a reload can bring new objects for the same
  // files.
  const [chosenPaths, setChosenPaths] = useState<ReadonlySet<string>>(new Set())
  const shown = useMemo(() => filterProjectPhotos(all, search ?? ''), [all, search])
  const perRow = isCompact ? 4 : 3
  // Rows depend on the width of the grid, so changing its size cuts them anew.
  const rows = useMemo(() => galleryRows(shown, perRow), [shown, perRow])
  // A photo that is gone is no longer selected.
  const selected = all.filter(({ path }) => chosenPaths.has(path))
  // A new set is needed here, as React takes the same object for an unchanged state.
  const clearSelection = () => setChosenPaths(new Set())
  const closeSearch = () => setSearch(undefined)
  const isSelecting = selected.length > 0
  useBackGuard(
    isSelecting || search !== undefined
      ? () => {
          // Back undoes one layer at a time: first the selection, then the search. With neither,
          // no guard is set.
          if (isSelecting) clearSelection()
          else closeSearch()
          return false
        }
      : undefined,
  )
  const place = useFolderPlace(listing?.folder ?? '')

  // The updater form works from the latest set, so two quick taps both count. A path that is
  // present is taken out, one that is absent is added, and the old set is left unchanged.
  const toggle = ({ path }: ProjectPhoto) =>
    setChosenPaths(
      (paths) => new Set(paths.has(path) ? [...paths].filter((one) => one !== path) : [...paths, path]),
    )

  // Serves both the selection and the whole gallery. Without a project nothing is exported, and
  // without a summary no dialog follows.
  async function exportPhotos(photos: readonly ProjectPhoto[]): Promise<void> {
    const summary = project && (await exportChosenPhotos(project.name, photos))
    if (summary) await showExportSummary(summary)
  }

  async function deleteSelected(): Promise<void> {
    // Declining leaves the selection as it was. The selected list belongs to the render that
    // started this call, so the question and the deletion concern the same photos even if the
    // gallery changes meanwhile.
    if (!(await confirmPhotoDeletion(selected))) return
    const failures = await deletePhotos(selected)
    // Clearing and reloading happen even after failures, because some of the photos may be gone
    // all the same.
    clearSelection()
    reload()
    if (failures === 0) return
    // The count holds its text in both languages, and each goes into the message of its own
    // language.
    const count = photoCountText(failures)
    showMessage(tr(`${count.en} could not be deleted`, `${count.fa} حذف نشد`), { kind: 'error' })
  }

  // The viewer gets the filtered photos, so paging stays within the search: the third of 5 matches
  // among 40 photos opens with start 2. indexOf compares by identity, so the tiles must carry the
  // very objects that are in shown.
  const openViewer = (photo: ProjectPhoto) =>
    project &&
    void openScreen('photoViewer', {
      projectName: project.name,
      photos: shown,
      start: shown.indexOf(photo),
      onDelete: reload,
    })

  // The actions work on the selected photos, while "Select all" takes the shown ones: with 5
  // matches among 40 photos it selects 5.
  const selectionBar = (
    <BarFrame>
      <BackButton label={tr('Cancel', 'انصراف')} onClick={clearSelection} />
      <Typography variant="h6" component="h1" noWrap sx={{ flex: 1 }}>
        {t(tr(`${selected.length} selected`, `${selected.length} انتخاب شده`))}
      </Typography>
      <IconAction
        icon={SelectAll}
        label={tr('Select all', 'انتخاب همه')}
        onClick={() => setChosenPaths(new Set(shown.map(({ path }) => path)))}
      />
      <IconAction
        icon={Share}
        label={tr('Share', 'اشتراک‌گذاری')}
        onClick={() => void sharePhotos(selected)}
      />
      <IconAction icon={FolderZipOutlined} label={exportLabel} onClick={() => void exportPhotos(selected)} />
      <IconAction icon={DeleteOutlined} label={tr('Delete', 'حذف')} onClick={() => void deleteSelected()} />
    </BarFrame>
  )
  // Compared with undefined, since the search opens with empty text, which is falsy and would keep
  // the bar hidden.
  const searchBar = search !== undefined && (
    <SearchBar
      text={search}
      hint={tr('Search point, code or file', 'جستجوی نقطه، کد یا نام فایل')}
      onChange={setSearch}
      onClose={closeSearch}
    />
  )

  return (
    <Screen
      fill
      title={isSelecting || searchBar ? undefined : tr('Media Database', 'پایگاه تصاویر')}
      strip={isSelecting ? selectionBar : searchBar}
      actions={
        <>
          <IconAction icon={Search} label={tr('Search', 'جستجو')} onClick={() => setSearch('')} />
          <IconAction
            icon={isCompact ? ViewComfy : GridView}
            label={tr('Grid size', 'اندازه شبکه')}
            onClick={() => setCompact(!isCompact)}
          />
          <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={loading} onClick={reload} />
        </>
      }
      footer={
        all.length > 0 &&
        !isSelecting && (
          <ActionBar>
            <MainActionButton
              icon={FolderZipOutlined}
              label={exportLabel}
              onClick={() => void exportPhotos(all)}
            />
          </ActionBar>
        )
      }
    >
      <PullToRefresh onRefresh={async () => reload()}>
        <Box
          sx={{
            ...photoTileStyles,
            height: '100%',
            display: 'flex',
            flexDirection: 'column',
            '.photo-tile .caption': isCompact ? { fontSize: 10 } : undefined,
          }}
        >
          {project && !listing ? (
            <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
          ) : !project || !listing ? (
            <EmptyState
              icon={FolderOff}
              title={tr('No active project', 'پروژه‌ای فعال نیست')}
              text={tr(
                'Open or create a project to see the photos recorded with its points.',
                'برای دیدن تصاویر ثبت‌شده با نقاط، یک پروژه باز یا ایجاد کنید.',
              )}
            />
          ) : listing.error !== undefined ? (
            <EmptyState
              icon={FolderOff}
              title={tr('Photo folder unavailable', 'پوشهٔ تصاویر در دسترس نیست')}
              text={listing.error}
            />
          ) : all.length === 0 ? (
            <EmptyState
              icon={PhotoLibraryOutlined}
              title={tr('No photos yet', 'هنوز تصویری نیست')}
              text={tr(
                "Photos you attach to a point while surveying show up here, together with that point's coordinate and solution.",
                'تصاویری که هنگام برداشت به یک نقطه پیوست می‌کنید، همین‌جا همراه مختصات و دقت آن نقطه دیده می‌شوند.',
              )}
              action={<Typography variant="caption">{place}</Typography>}
            />
          ) : shown.length === 0 ? (
            <EmptyState
              icon={SearchOff}
              title={tr('No matching photos', 'تصویر مطابقی پیدا نشد')}
              text={tr(`Nothing matches "${search}".`, `چیزی با «${search}» مطابقت ندارد.`)}
            />
          ) : (
            <VirtualList
              items={rows}
              rowHeight={isCompact ? 96 : 130}
              label={tr('Photos', 'تصاویر')}
              keyOf={rowKey}
              renderRow={(row) =>
                row.kind === 'header' ? (
                  <GalleryHeader name={project.name} all={all} shownCount={shown.length} />
                ) : row.kind === 'day' ? (
                  <DayHeading group={row.group} />
                ) : (
                  <div
                    style={{
                      display: 'grid',
                      gridTemplateColumns: `repeat(${perRow}, 1fr)`,
                      gap: 6,
                      padding: '0 12px 6px',
                    }}
                  >
                    {row.photos.map((photo) => (
                      <ProjectPhotoTile
                        key={photo.path}
                        projectName={project.name}
                        photo={photo}
                        selected={chosenPaths.has(photo.path)}
                        selecting={isSelecting}
                        onClick={() => (isSelecting ? toggle(photo) : openViewer(photo))}
                        onLongPress={() => toggle(photo)}
                      />
                    ))}
                  </div>
                )
              }
            />
          )}
        </Box>
      </PullToRefresh>
    </Screen>
  )
}

/**
 * Cuts each day by itself, so a new day starts on a new row. With three per row, days of 7 and 2
 * photos give a header, a heading, rows of 3, 3 and 1, another heading and a row of 2.
 */
function galleryRows(photos: readonly ProjectPhoto[], perRow: number): Row[] {
  const rows: Row[] = [{ kind: 'header' }]
  for (const group of groupPhotosByDay(photos)) {
    rows.push({ kind: 'day', group })
    for (let first = 0; first < group.photos.length; first += perRow) {
      // slice stops at the end of the day, so the last row may be short. The grid still has perRow
      // columns, and its tiles keep their width.
      rows.push({ kind: 'photos', photos: group.photos.slice(first, first + perRow) })
    }
  }
  return rows
}

/**
 * Keys come from content and not from the position, so a row keeps its key when rows above it come
 * or go. The first photo is there because galleryRows makes no empty row, and a path, a time and
 * the word "header" do not collide.
 */
function rowKey(row: Row): string | number {
  return row.kind === 'header' ? 'header' : row.kind === 'day' ? row.group.day.getTime() : row.photos[0].path
}

/**
 * Tells the number and total size while all photos are shown, and "5 of 40 photos" once a search
 * has narrowed them.
 */
function GalleryHeader({
  name,
  all,
  shownCount,
}: {
  name: string
  all: readonly ProjectPhoto[]
  shownCount: number
}) {
  const t = useText()
  // The sum starts at 0 and runs over all photos, not just the shown ones; it is displayed only
  // when the two are the same.
  const size = formatByteSize(all.reduce((sum, photo) => sum + photo.size, 0))
  return (
    <Box sx={{ px: 1.5, pt: 1.5 }}>
      <Typography variant="subtitle1" component="h2" noWrap sx={{ fontWeight: 700 }}>
        <bdi>{name}</bdi>
      </Typography>
      <Typography variant="body2" color="textSecondary" sx={{ whiteSpace: 'pre' }}>
        {t(
          shownCount === all.length
            ? joinTexts(photoCountText(all.length), '  ·  ', `\u2066${size}\u2069`)
            : tr(`${shownCount} of ${all.length} photos`, `${shownCount} از ${all.length} تصویر`),
        )}
      </Typography>
    </Box>
  )
}

/**
 * The groups are made from the filtered photos, so the badge counts the matches of that day, not
 * all its photos.
 */
function DayHeading({ group: { day, photos } }: { group: PhotoDayGroup }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, px: 1.5, pt: 2, pb: 1 }}>
      <Typography component="h3" sx={{ fontWeight: 700 }}>
        {t(photoDayLabel(day))}
      </Typography>
      <Badge text={String(photos.length)} />
      <Box sx={{ flex: 1, borderTop: 1, borderColor: 'divider' }} />
    </Box>
  )
}
