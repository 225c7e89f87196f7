/*
 * Asks for the shape of a delimited export and returns it as a job; the export itself happens
 * elsewhere. A sheet offers the layouts, and for TXT the separator as well, and tapping a layout
 * closes it with the job. The custom layout needs one more step, the screen on which the columns
 * are ticked, whose keys are added to the job.
 */
import DashboardCustomizeOutlined from '@mui/icons-material/DashboardCustomizeOutlined'
import TableRowsOutlined from '@mui/icons-material/TableRowsOutlined'
import ViewColumnOutlined from '@mui/icons-material/ViewColumnOutlined'
import Box from '@mui/material/Box'
import Divider from '@mui/material/Divider'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import { useState } from 'react'
import { openScreen, openSheet } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import type { ExportDelimiter } from './delimitedText.ts'
import { type ExportLayout, exportLayouts } from './exportColumns.ts'
import { delimiterNames } from './PointListExportSheet.tsx'
import type { DelimitedExportJob } from './projectExport.ts'

/** Asks which columns a CSV or TXT file has; undefined when the user backs out. */
export async function chooseDelimitedExportJob(
  format: 'csv' | 'txt',
): Promise<DelimitedExportJob | undefined> {
  const job = await openSheet<DelimitedExportJob>((close) => (
    <DelimitedExportSheet format={format} close={close} />
  ))
  // This also covers a dismissed sheet: without a job the layout is undefined, which is not
  // "custom", so undefined is returned.
  if (job?.layout !== 'custom') return job
  const customKeys = await openScreen('exportFields')
  // Leaving the field screen without keys gives up the whole export; it does not lead back to the
  // sheet.
  return customKeys && { ...job, customKeys }
}

/**
 * Holds just the layouts with an icon of their own; the list below gives the others the column
 * icon. A new layout therefore works without an entry here.
 */
const layoutIcons = { full: TableRowsOutlined, custom: DashboardCustomizeOutlined }

function DelimitedExportSheet({
  format,
  close,
}: {
  format: 'csv' | 'txt'
  /**
   * Called without a job, it means that the user backed out.
   */
  close: (job?: DelimitedExportJob) => void
}) {
  const t = useText()
  // CSV keeps the comma, since the separator buttons are shown for TXT alone. TXT starts with a
  // space and can be switched to a comma.
  const [delimiter, setDelimiter] = useState<ExportDelimiter>(format === 'csv' ? ',' : ' ')
  return (
    <Box sx={{ py: 2, display: 'grid', gap: 1 }}>
      <LayerTitle sx={{ px: 2.5 }}>
        {t(
          format === 'csv'
            ? tr('Choose CSV format', 'انتخاب قالب CSV')
            : tr('Choose TXT format', 'انتخاب قالب TXT'),
        )}
      </LayerTitle>
      {format === 'txt' && (
        <ToggleButtonGroup
          exclusive
          fullWidth
          color="primary"
          value={delimiter}
          aria-label={t(tr('Separator', 'جداکننده'))}
          onChange={(_event, next: ExportDelimiter | null) => next && setDelimiter(next)}
          sx={{ px: 2.5 }}
        >
          {([' ', ','] as const).map((each) => (
            <ToggleButton key={each} value={each} sx={{ minHeight: 48 }}>
              {t(delimiterNames[each])}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      )}
      <Divider />
      {(Object.keys(exportLayouts) as ExportLayout[]).map((layout) => (
        <ValueRow
          key={layout}
          icon={layout in layoutIcons ? layoutIcons[layout as keyof typeof layoutIcons] : ViewColumnOutlined}
          title={exportLayouts[layout].title}
          subtitle={exportLayouts[layout].note}
          onClick={() => close({ layout, delimiter })}
        />
      ))}
    </Box>
  )
}
