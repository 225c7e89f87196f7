/*
 * Shows the points of the active project as a table that can be searched, filtered by code,
 * sorted, exported and edited. The loaded table passes through two derived lists: sorted holds all
 * points in the chosen order, and shown is what the search and the code filter leave of it.
 * Dialogs, sheets and screens are awaited as promises, and a missing result ends the action
 * without a change. Adding, editing and deleting do not alter the lists here; a reload follows
 * them and reads the points again. While a point is selected, the footer offers Edit and Delete in
 * place of Export and Add.
 */
import Add from '@mui/icons-material/Add'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined'
import FilterAlt from '@mui/icons-material/FilterAlt'
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Refresh from '@mui/icons-material/Refresh'
import Search from '@mui/icons-material/Search'
import SearchOff from '@mui/icons-material/SearchOff'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useEffect, useMemo, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openDialog, openScreen, openSheet } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { SearchBar } from '../../app/ui/SearchBar.tsx'
import { useLoaded } from '../../app/ui/useLoaded.tsx'
import { showExportSummary } from '../export/ExportSummaryDialog.tsx'
import { exportPointList } from '../export/exportDialogs.ts'
import { type PointListExportChoice, PointListExportSheet } from '../export/PointListExportSheet.tsx'
import { collectPointCodes, filterPointListRows, loadPointTable, type PointTable } from '../pointList.ts'
import { nextPointOrder, type PointOrder, sortPoints } from '../pointOrder.ts'
import type { ProjectPointRow } from '../pointRows.ts'
import { equalNameNote } from '../pointStore.ts'
import { confirmAndDeletePoint } from '../projectDialogs.ts'
import { projectList } from '../projectList.ts'
import { CodeFilterDialog } from './CodeFilterDialog.tsx'
import { EditPointDialog } from './EditPointDialog.tsx'
import { PointTableView } from './PointTableView.tsx'

/** Every point of the active project with all that is known about it. */
export default function PointDatabaseScreen() {
  const t = useText()
  const project = useNotified(projectList, () => projectList.active)
  // The loader reads projectList.active when it runs, not the project of the render that started
  // it. Without an active project there is no table, and both lists below are empty.
  const {
    value: table,
    loading,
    error,
    reload,
  } = useLoaded<PointTable | undefined>(
    async (signal, showPart) => projectList.active && loadPointTable(projectList.active, signal, showPart),
  )
  // Reloads whenever projectList notifies, so a change of the active project brings in its points.
  // What addListener returns serves as the effect's cleanup, which React runs on unmount and
  // before subscribing again with another reload.
  useEffect(() => projectList.addListener(reload), [reload])

  // Undefined means that the search bar is closed. A defined text, even an empty one, keeps it
  // open, so this one state holds both the text and whether the bar is there.
  const [search, setSearch] = useState<string>()
  const [codes, setCodes] = useState<ReadonlySet<string>>(new Set())
  const [order, setOrder] = useState<PointOrder>()
  // Holds the row object itself, and the lookup below compares by identity: a row that a reload
  // built anew no longer counts as chosen, even with the same id. A point that is merely hidden by
  // the search stays here and is selected again once the search lets it through.
  const [chosen, setChosen] = useState<ProjectPointRow>()
  // Sorted apart from the filter, so that typing in the search filters again without sorting
  // again.
  const sorted = useMemo(() => (table ? sortPoints(table.points, order, table.grid) : []), [table, order])
  const shown = useMemo(() => filterPointListRows(sorted, search ?? '', codes), [sorted, search, codes])
  // A reload or another search may have taken the chosen point out of the list.
  const selected = chosen && shown.includes(chosen) ? chosen : undefined

  const closeSearch = () => setSearch(undefined)
  // While the search is open, going back closes it first, which drops its text too. With the bar
  // closed no guard is set.
  useBackGuard(
    search === undefined
      ? undefined
      : () => {
          closeSearch()
          return false
        },
  )

  // Offers the codes of the whole table, not of the shown rows, so a code that the present search
  // or filter hides can still be picked. A cancelled dialog keeps the old filter; an empty set is
  // truthy and therefore does clear it.
  async function chooseCodes(): Promise<void> {
    const all = collectPointCodes(table?.points ?? [])
    const picked = await openDialog<ReadonlySet<string>>((close) => (
      <CodeFilterDialog codes={all} initial={codes} close={close} />
    ))
    if (picked) setCodes(picked)
  }

  async function addPoint(): Promise<void> {
    const entry = await openScreen('addPoint')
    if (!entry) return
    tellSaved(entry.id, entry.name)
    reload()
  }

  // The dialog answers with the saved name. It is compared with undefined rather than tested for
  // truth, so that an empty name would still count as saved and lead to the reload.
  async function editPoint(point: ProjectPointRow): Promise<void> {
    if (!project) return
    const name = await openDialog<string>((close) => (
      <EditPointDialog projectName={project.name} point={point} close={close} />
    ))
    if (name === undefined) return
    tellSaved(point.id, name)
    reload()
  }

  // The lists and the table are those of the render in which the button was pressed, so the counts
  // in the sheet and the exported points agree even if a reload ends in between. With 120 points
  // of which 30 match, the sheet gets 30 and 120, and shownOnly decides which of the two lists is
  // exported. Both are in the order chosen on the screen.
  async function exportPoints(): Promise<void> {
    if (!project || !table) return
    const choice = await openSheet<PointListExportChoice>((close) => (
      <PointListExportSheet shownCount={shown.length} allCount={sorted.length} close={close} />
    ))
    if (!choice) return
    // shownOnly is taken out here because it only selects the list; the other choices go on to the
    // export as they are.
    const { shownOnly, ...options } = choice
    const summary = await exportPointList(project, table, { ...options, points: shownOnly ? shown : sorted })
    if (summary) await showExportSummary(summary)
  }

  // Used twice, among the screen's actions and in the search bar, so that the filter stays within
  // reach while searching. The filled icon tells that at least one code is set.
  const filterAction = (
    <IconAction
      icon={codes.size > 0 ? FilterAlt : FilterAltOutlined}
      label={tr('Filter', 'فیلتر')}
      selected={codes.size > 0}
      onClick={() => void chooseCodes()}
    />
  )

  // The order of the cases in the body matters. Rows come first, so they stay in sight during a
  // reload as long as the table is kept. If points exist but none is shown, the search or filter
  // is the reason. Only a list without points goes on to the spinner, then to the error, the empty
  // project or the missing project.
  return (
    <Screen
      fill
      title={search === undefined ? tr('Database Points', 'نقاط پایگاه داده') : undefined}
      actions={
        <>
          <IconAction icon={Search} label={tr('Search', 'جستجو')} onClick={() => setSearch('')} />
          {filterAction}
          <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={loading} onClick={reload} />
        </>
      }
      strip={
        search !== undefined && (
          <SearchBar
            text={search}
            hint={tr('Search id, name or code…', 'جستجوی شناسه، نام یا کد…')}
            onChange={setSearch}
            onClose={closeSearch}
            actions={filterAction}
          />
        )
      }
      footer={
        <ActionBar>
          {selected ? (
            <>
              <Typography noWrap sx={{ flex: 1, alignSelf: 'center', fontWeight: 700 }}>
                <bdi>{selected.name}</bdi>
              </Typography>
              <Button
                variant="outlined"
                startIcon={<EditOutlined />}
                sx={{ minHeight: 54 }}
                onClick={() => void editPoint(selected)}
              >
                {t(tr('Edit', 'ویرایش'))}
              </Button>
              <Button
                variant="contained"
                color="error"
                startIcon={<DeleteOutlined />}
                sx={{ minHeight: 54 }}
                onClick={() => project && void confirmAndDeletePoint(project, selected).then(reload)}
              >
                {t(tr('Delete', 'حذف'))}
              </Button>
            </>
          ) : (
            <>
              {sorted.length > 0 && (
                <Button
                  fullWidth
                  variant="outlined"
                  startIcon={<FileDownloadOutlined />}
                  disabled={loading}
                  sx={{ minHeight: 54 }}
                  onClick={() => void exportPoints()}
                >
                  {t(tr('Export', 'خروجی'))}
                </Button>
              )}
              <MainActionButton
                icon={Add}
                label={tr('Add point', 'افزودن نقطه')}
                disabled={loading}
                onClick={() => void addPoint()}
              />
            </>
          )}
        </ActionBar>
      }
    >
      {shown.length > 0 && table ? (
        <PointTableView
          points={shown}
          grid={table.grid}
          selected={selected}
          order={order}
          onSelect={(point) => setChosen(point === selected ? undefined : point)}
          onOrder={(column) => setOrder(nextPointOrder(order, column))}
        />
      ) : sorted.length > 0 ? (
        <EmptyState
          icon={SearchOff}
          title={tr('No points match your search', 'هیچ نقطه‌ای با جستجوی شما مطابقت ندارد')}
        />
      ) : loading ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : (
        <EmptyState
          icon={PlaceOutlined}
          title={
            error !== undefined
              ? joinTexts(tr('Error: ', 'خطا: '), error)
              : project
                ? tr('No points yet', 'هنوز نقطه‌ای وجود ندارد')
                : tr('No active project', 'پروژه فعالی وجود ندارد')
          }
        />
      )}
    </Screen>
  )
}

/**
 * Tells in one message that the point was saved and adds what equalNameNote has to say about its
 * name. The id goes along with the name, and may be undefined.
 */
function tellSaved(id: number | undefined, name: string): void {
  const saved = tr(`Point "${name}" saved`, `نقطه «${name}» ذخیره شد`)
  showMessage(joinTexts(saved, equalNameNote({ id, name })), { kind: 'success' })
}
