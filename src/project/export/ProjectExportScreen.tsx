/*
 * Lets the user pick projects and point types, then starts an export as soon as a format card is
 * tapped. The tap goes through exportAs, which gathers the projects, has the choice checked, and
 * branches by the card's key: photos, delimited text that first asks for its details, or a format
 * that needs no more questions. A resulting summary is shown in its dialog, and a missing one ends
 * the run quietly. The choices are state of the screen, so several formats can be exported in a
 * row with the same settings.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import CheckCircle from '@mui/icons-material/CheckCircle'
import DatasetOutlined from '@mui/icons-material/DatasetOutlined'
import EditLocationAltOutlined from '@mui/icons-material/EditLocationAltOutlined'
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined'
import FolderCopyOutlined from '@mui/icons-material/FolderCopyOutlined'
import FolderOutlined from '@mui/icons-material/FolderOutlined'
import GpsFixed from '@mui/icons-material/GpsFixed'
import HomeWorkOutlined from '@mui/icons-material/HomeWorkOutlined'
import InterestsOutlined from '@mui/icons-material/InterestsOutlined'
import Language from '@mui/icons-material/Language'
import LayersOutlined from '@mui/icons-material/LayersOutlined'
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined'
import PublicOutlined from '@mui/icons-material/PublicOutlined'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import StorageOutlined from '@mui/icons-material/StorageOutlined'
import TableChartOutlined from '@mui/icons-material/TableChartOutlined'
import TextSnippetOutlined from '@mui/icons-material/TextSnippetOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { useState } from 'react'
import { showMessageDialog } from '../../app/dialogs.ts'
import { joinTexts, type Text, textNow, tr } from '../../app/texts.ts'
import { SectionCard, SettingsSectionHeader } from '../../app/ui/cards.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { ChoiceRow, SwitchRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { type PointTypeGroup, pointTypeGroups } from '../pointTypes.ts'
import { keptProjectChoice } from '../projectLabels.ts'
import { type ProjectRecord, projectDisplayName, projectList } from '../projectList.ts'
import { chooseDelimitedExportJob } from './DelimitedExportSheet.tsx'
import { ExportFormatCard, type ExportFormatOption } from './ExportFormatCard.tsx'
import { showExportSummary } from './ExportSummaryDialog.tsx'
import { checkExportChoice, exportPhotosOf, exportProjectsAs } from './exportDialogs.ts'
import type { ProjectExportFormat } from './projectExport.ts'

/**
 * The point formats offered here, without DXF, plus two keys that are no project export format and
 * so take their own branch in exportAs.
 */
type FormatKey = Exclude<ProjectExportFormat['format'], 'dxf'> | 'cadastre' | 'images'

interface ExportCard extends ExportFormatOption {
  key: FormatKey
  /**
   * Narrowed from Text to a plain string: the names are the same in both languages and get
   * inserted into translated sentences.
   */
  name: string
}

/**
 * Exists to keep the table below to one line per format; the order of its arguments is the order
 * of the columns there.
 */
const card = (
  key: FormatKey,
  name: string,
  fileType: string,
  extension: string,
  icon: SvgIconComponent,
  color: string,
): ExportCard => ({ key, name, fileType, extension, icon, color })

/**
 * Shown in this order. Keys must be unique, as they are the React keys of the grid, and the
 * colours need six hex digits because ExportFormatCard appends an opacity to them.
 */
const cards: readonly ExportCard[] = [
  card('cadastre', 'Cadastre', 'TXT', '.txt', HomeWorkOutlined, '#6D4C41'),
  card('csv', 'CSV File', 'CSV', '.csv', TableChartOutlined, '#1B7F3B'),
  card('txt', 'TXT', 'TXT', '.txt', TextSnippetOutlined, '#44596A'),
  card('sqlite', 'Project', 'SQL', '.sqlite', StorageOutlined, '#00588A'),
  card('shp', 'Shape File', 'SHP', '.shp', LayersOutlined, '#00796B'),
  card('kml', 'KML', 'KML', '.kml', PublicOutlined, '#3949AB'),
  card('dbf', 'DBF', 'DBF', '.dbf', DatasetOutlined, '#8E24AA'),
  card('geojson', 'GeoJson', 'JSON', '.geojson', Language, '#B25000'),
  card('images', 'Images', 'ZIP', '.zip', PhotoLibraryOutlined, '#C2185B'),
]

/**
 * A point type group added elsewhere fails the type check until it has a label and an icon here.
 */
const typeLooks: Record<PointTypeGroup, { label: Text; icon: SvgIconComponent }> = {
  Survey: { label: tr('Survey', 'برداشت'), icon: GpsFixed },
  Input: { label: tr('Input', 'ورودی'), icon: EditLocationAltOutlined },
  Calculate: { label: tr('Calculate', 'محاسبه'), icon: CalculateOutlined },
  Import: { label: tr('Import', 'واردشده'), icon: FileDownloadOutlined },
}

/** Writes the points of one project, or of all, for other programs. */
export default function ProjectExportScreen() {
  useText()
  const projects = useNotified(projectList, () => projectList.records)
  // The active project is only the starting value. If another one becomes active while this screen
  // is open, the choice stays where it is.
  const [chosenId, setChosenId] = useState(projectList.activeId)
  const [all, setAll] = useState(false)
  // Starts with every group included. The set is typed as read-only because React notices a change
  // by identity: altering it in place would not redraw the toggles.
  const [types, setTypes] = useState<ReadonlySet<PointTypeGroup>>(new Set(pointTypeGroups))
  // Looked up again on each render, since the list can change while the screen is open. It may be
  // undefined, which exportAs allows for.
  const chosen = keptProjectChoice(projects, chosenId)

  function toggleType(type: PointTypeGroup): void {
    const next = new Set(types)
    // Set.delete returns whether the entry was there, so a single call both removes and tests.
    // From Survey and Input, a tap on Input leaves Survey; another tap finds nothing to delete and
    // adds Input back.
    if (!next.delete(type)) next.add(type)
    setTypes(next)
  }

  async function exportAs({ key, name }: ExportCard): Promise<void> {
    // The switch for all projects wins over the single choice, which is kept and applies again
    // once the switch is off. With neither, the list is empty and goes to the check like that.
    const exported = all ? projects : chosen ? [chosen] : []
    // Photos are not filtered by point type, so for them the types are withheld from the check. A
    // falsy answer stops here, before any question about separators is asked.
    if (!(await checkExportChoice(exported, key === 'images' ? undefined : types))) return
    if (key === 'cadastre') {
      await showNotWired(name, exported, all, types)
      return
    }
    // The early return above and this condition narrow the key to the formats that exportFiles
    // accepts, so the order of the branches matters to the type check.
    const summary = key === 'images' ? await exportPhotosOf(exported) : await exportFiles(key, name, exported)
    // There is no summary when, for instance, the sheet for CSV or TXT gave no job; then nothing
    // was written and nothing is reported.
    if (summary) await showExportSummary(summary)
  }

  // Hands on the types chosen at the time of the tap, taken from the render that the tapped card
  // belongs to.
  async function exportFiles(
    format: Exclude<FormatKey, 'cadastre' | 'images'>,
    name: string,
    exported: readonly ProjectRecord[],
  ) {
    // These formats are fully described by their key. The test also narrows the type, so the
    // target below is known not to be CSV or TXT, which require a job.
    if (format !== 'csv' && format !== 'txt') {
      return exportProjectsAs(name, { projects: exported, target: { format }, types })
    }
    const job = await chooseDelimitedExportJob(format)
    // Without a job the empty result is passed on as it is, and exportAs then shows no summary.
    return job && exportProjectsAs(name, { projects: exported, target: { format, job }, types })
  }

  return (
    <Screen title={tr('Export', 'خروجی داده')}>
      <SectionCard icon={FolderOutlined} title={tr('Project', 'پروژه')}>
        <ChoiceRow
          title={tr('Project', 'پروژه')}
          value={chosen}
          items={projects}
          label={projectDisplayName}
          disabled={all || projects.length === 0}
          onChange={(project) => setChosenId(project.id)}
        />
        <SwitchRow
          icon={FolderCopyOutlined}
          title={tr('All projects', 'همه پروژه‌ها')}
          subtitle={tr(
            'Export every saved project in one go',
            'خروجی گرفتن از همه پروژه‌های ذخیره‌شده به‌صورت یکجا',
          )}
          value={all}
          onChange={setAll}
        />
      </SectionCard>

      <Box component="section" sx={{ display: 'grid', gap: 1 }}>
        <SettingsSectionHeader
          icon={InterestsOutlined}
          title={tr('Point types', 'انواع نقطه')}
          subtitle={tr('Tap a type to include or exclude it', 'برای گنجاندن یا حذف، روی نوع ضربه بزنید')}
        />
        <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(2, minmax(0, 1fr))', gap: 1.25 }}>
          {pointTypeGroups.map((type) => (
            <PointTypeToggle
              key={type}
              {...typeLooks[type]}
              selected={types.has(type)}
              onClick={() => toggleType(type)}
            />
          ))}
        </Box>
      </Box>

      <Box component="section" sx={{ display: 'grid', gap: 1 }}>
        <SettingsSectionHeader
          icon={FileDownloadOutlined}
          title={tr('Export format', 'قالب خروجی')}
          subtitle={tr('Tap to export', 'برای خروجی ضربه بزنید')}
        />
        <Box
          sx={{
            display: 'grid',
            gridTemplateColumns: 'repeat(auto-fill, minmax(min(30%, 132px), 1fr))',
            gap: 1.5,
          }}
        >
          {cards.map((each) => (
            <ExportFormatCard key={each.key} format={each} onClick={() => void exportAs(each)} />
          ))}
        </Box>
      </Box>
    </Screen>
  )
}

/** What the cadastre's own format holds is not settled yet. */
function showNotWired(
  formatName: string,
  exported: readonly ProjectRecord[],
  all: boolean,
  types: ReadonlySet<PointTypeGroup>,
): Promise<void> {
  const project = all
    ? tr(`All projects (${exported.length})`, `همه پروژه‌ها (${exported.length})`)
    : projectDisplayName(exported[0])
  // Goes through pointTypeGroups rather than the set, so the names keep a fixed order. A set lists
  // entries by insertion, and a type switched off and on again would move to the end.
  const typeNames = pointTypeGroups.filter((type) => types.has(type)).map((type) => typeLooks[type].label)
  return showMessageDialog({
    title: tr(`Export as ${formatName}`, `خروجی به ${formatName}`),
    text: joinTexts(
      tr('Project:  ', 'پروژه:  '),
      project,
      tr('\nPoint types:  ', '\nانواع نقطه:  '),
      typeNames.map(textNow).join(', '),
      tr(
        '\n\nExport pipeline not wired yet — UI ready.',
        '\n\nخط لوله خروجی هنوز متصل نشده — رابط کاربری آماده است.',
      ),
    ),
  })
}

/**
 * A button that acts as a checkbox: role and aria-checked tell screen readers the state, which is
 * why the mark is hidden from them. The parent owns the state. The border is equally wide in both
 * states, so toggling does not shift the content.
 */
function PointTypeToggle({
  label,
  icon: Icon,
  selected,
  onClick,
}: {
  label: Text
  icon: SvgIconComponent
  selected: boolean
  onClick: () => void
}) {
  const t = useText()
  const Mark = selected ? CheckCircle : RadioButtonUnchecked
  return (
    <ButtonBase
      role="checkbox"
      aria-checked={selected}
      onClick={onClick}
      sx={{
        minHeight: 56,
        px: 1.5,
        gap: 1.25,
        textAlign: 'start',
        borderRadius: '14px',
        border: 2,
        borderColor: selected ? 'primary.main' : colors.outlineSoft,
        bgcolor: selected ? colors.primaryContainer : 'background.paper',
        color: selected ? colors.onPrimaryContainer : 'text.secondary',
        transition: 'background-color 180ms ease-out, border-color 180ms ease-out',
      }}
    >
      <Icon aria-hidden sx={{ fontSize: 20 }} />
      <Box component="span" sx={{ flex: 1, fontSize: '1rem', fontWeight: selected ? 700 : 500 }}>
        {t(label)}
      </Box>
      <Mark aria-hidden color={selected ? 'primary' : 'action'} sx={{ fontSize: 22 }} />
    </ButtonBase>
  )
}
