/*
 * Offers a card for each file format and imports the picked file into the project chosen above the
 * cards. A tap on a card goes through importFrom, which insists on a project, hands card and
 * project to importPickedFile together with the column dialog as a callback, and then shows the
 * report. The screen itself keeps only the id of the chosen project; the list comes from
 * projectList, which it follows for changes.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import DatasetOutlined from '@mui/icons-material/DatasetOutlined'
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined'
import FolderOutlined from '@mui/icons-material/FolderOutlined'
import FolderZipOutlined from '@mui/icons-material/FolderZipOutlined'
import Language from '@mui/icons-material/Language'
import LayersOutlined from '@mui/icons-material/LayersOutlined'
import PublicOutlined from '@mui/icons-material/PublicOutlined'
import TableChartOutlined from '@mui/icons-material/TableChartOutlined'
import TextSnippetOutlined from '@mui/icons-material/TextSnippetOutlined'
import Box from '@mui/material/Box'
import { useState } from 'react'
import { showMessageDialog } from '../../app/dialogs.ts'
import { tr } from '../../app/texts.ts'
import { SectionCard, SettingsSectionHeader } from '../../app/ui/cards.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { ChoiceRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { ExportFormatCard, type ExportFormatOption } from '../../project/export/ExportFormatCard.tsx'
import { keptProjectChoice } from '../../project/projectLabels.ts'
import { projectDisplayName, projectList } from '../../project/projectList.ts'
import { askForColumns } from './ColumnMappingDialog.tsx'
import { showImportReportDialog } from './ImportReportDialog.tsx'
import { type ImportSource, importPickedFile } from './importFlows.ts'

/**
 * One object serves both sides: the card component draws it as a format, and the import takes it
 * as the source that says what kind of file to read.
 */
type ImportCard = ExportFormatOption & ImportSource

/**
 * Takes the fields by position. The first three are all plain strings, so the compiler won't
 * notice if they're swapped.
 */
const card = (
  name: string,
  fileType: string,
  extension: string,
  kind: ImportCard['kind'],
  icon: SvgIconComponent,
  color: string,
): ImportCard => ({ name, fileType, extension, kind, icon, color })

/**
 * The order here is the order on screen. Extensions must differ because they're the React keys of
 * the cards. The kind may repeat: TXT and CSV are both read as a table.
 */
const cards: readonly ImportCard[] = [
  card('TXT', 'TXT', '.txt', 'table', TextSnippetOutlined, '#00897B'),
  card('CSV File', 'CSV', '.csv', 'table', TableChartOutlined, '#2E7D32'),
  card('DXF', 'DXF', '.dxf', 'dxf', DatasetOutlined, '#EF6C00'),
  card('KML', 'KML', '.kml', 'kml', PublicOutlined, '#C2185B'),
  card('KMZ', 'KMZ', '.kmz', 'kmz', FolderZipOutlined, '#6D4C41'),
  card('GeoJson', 'JSON', '.geojson', 'geojson', Language, '#FFA000'),
  card('Shape File', 'SHP', '.shp', 'shp', LayersOutlined, '#D84315'),
]

/** Brings points from files of other programs into a project. */
export default function ImportScreen() {
  useText()
  // The hook draws the screen again when the list reports a change, so a project added or removed
  // elsewhere shows up in the choice.
  const projects = useNotified(projectList, () => projectList.records)
  // The active project is only the starting value. Another choice here stays within this screen
  // and doesn't change which project is active.
  const [chosenId, setChosenId] = useState(projectList.activeId)
  // Worked out anew on each render from the current list and the id, so the screen holds no
  // project record of its own that could grow stale.
  const chosen = keptProjectChoice(projects, chosenId)

  async function importFrom(card: ImportCard): Promise<void> {
    // Checked on the tap rather than by disabling the cards, so the user learns what is missing.
    if (!chosen) {
      await showMessageDialog({
        title: tr('Pick a project first', 'ابتدا یک پروژه انتخاب کنید'),
        text: tr(
          'Select a project from the Projects dropdown to import into.',
          'برای ورود داده، یک پروژه را از فهرست کشویی پروژه‌ها انتخاب کنید.',
        ),
      })
      return
    }
    // The column dialog is passed in as a function, so the import can ask in the middle of its
    // work and wait for the answer.
    const result = await importPickedFile(card, chosen, askForColumns)
    // No result means there is nothing to report, and the screen simply stays as it is.
    if (result) await showImportReportDialog(result)
  }

  return (
    <Screen title={tr('Import', 'ورود داده')}>
      <SectionCard icon={FolderOutlined} title={tr('Project', 'پروژه')}>
        <ChoiceRow
          title={tr('Import into', 'ورود به')}
          value={chosen}
          items={projects}
          label={projectDisplayName}
          disabled={projects.length === 0}
          onChange={(project) => setChosenId(project.id)}
        />
      </SectionCard>
      <Box component="section" sx={{ display: 'grid', gap: 1 }}>
        <SettingsSectionHeader
          icon={FileDownloadOutlined}
          title={tr('Import format', 'قالب ورودی')}
          subtitle={tr('Tap to import', 'برای ورود ضربه بزنید')}
        />
        <Box
          sx={{
            display: 'grid',
            gridTemplateColumns: 'repeat(auto-fill, minmax(min(30%, 132px), 1fr))',
            gap: 1.5,
          }}
        >
          {cards.map((card) => (
            <ExportFormatCard key={card.extension} format={card} onClick={() => void importFrom(card)} />
          ))}
        </Box>
      </Box>
    </Screen>
  )
}
