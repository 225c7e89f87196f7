/*
 * Asks how a point list is to be written: file format, separator and which rows. The answers live
 * in a single state object, and submitting hands it to the caller through close; no file is
 * written here. The note and the number of points are derived from the choice on each render, so
 * they follow every change.
 */
import Box from '@mui/material/Box'
import { useState } from 'react'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { ChoiceRow, ValueRow } from '../../app/ui/rows.tsx'
import type { ExportDelimiter } from './delimitedText.ts'
import type { PointListExport } from './pointListFile.ts'

/**
 * The caller adds the points itself: shownOnly tells it which of its two lists to take.
 */
export type PointListExportChoice = Omit<PointListExport, 'points'> & { shownOnly: boolean }

const formats = { csv: 'CSV (*.csv)', txt: 'TXT (*.txt)' }
export const delimiterNames: Record<ExportDelimiter, Text> = {
  ',': tr('Comma', 'کاما'),
  ' ': tr('Space', 'فاصله'),
}
/**
 * Ends in a dash and a space because the explanation chosen below completes the sentence; those
 * texts therefore start in lower case.
 */
const asShown = tr(
  'The point list exactly as shown on screen — same columns, same order, same values — ',
  'فهرست نقاط دقیقاً همان‌طور که نمایش داده می‌شود — همان ستون‌ها، همان ترتیب، همان مقادیر — ',
)

/** How the point list is written to a file. */
export function PointListExportSheet({
  shownCount,
  allCount,
  close,
}: {
  shownCount: number
  allCount: number
  /**
   * Gets the choice on submit; a call without an argument carries no choice.
   */
  close: (choice?: PointListExportChoice) => void
}) {
  // When both counts are equal the row question is not shown, and shownOnly stays true.
  const [{ format, delimiter, shownOnly }, setChoice] = useState<PointListExportChoice>({
    format: 'csv',
    delimiter: ',',
    shownOnly: true,
  })
  // The handlers spread this and replace what was changed. A change of format also resets the
  // separator, to a comma for CSV and a space for TXT. So CSV cannot end up with a space, and a
  // comma picked for TXT is forgotten after a detour through CSV.
  const choice = { format, delimiter, shownOnly }
  // With 12 of 40 points shown this is 12 or 40. At 0 the dialog's buttons are told to be
  // disabled, so that no empty file is asked for.
  const count = shownOnly ? shownCount : allCount
  // CSV needs no look at the separator, since it is a comma whenever that format is chosen.
  const explanation =
    format === 'csv'
      ? tr(
          'comma separated. Opens directly in a spreadsheet.',
          'با جداکنندهٔ کاما. مستقیماً در صفحه‌گسترده باز می‌شود.',
        )
      : delimiter === ','
        ? tr('as comma-separated plain text.', 'به‌صورت متن ساده با جداکنندهٔ کاما.')
        : tr(
            'space separated. Blanks are written as _ so the columns stay aligned.',
            'با جداکنندهٔ فاصله. جاهای خالی با _ نوشته می‌شوند تا ستون‌ها هم‌تراز بمانند.',
          )

  return (
    <DialogFrame
      title={tr('Export File', 'خروجی فایل')}
      onSubmit={() => close(choice)}
      buttons={<DialogButtons close={close} disabled={count === 0} />}
    >
      <Box sx={{ minWidth: 0 }}>
        <SectionCard note={joinTexts(asShown, explanation)}>
          <ChoiceRow
            title={tr('File Format', 'قالب فایل')}
            value={format}
            items={['csv', 'txt'] as const}
            label={(item) => formats[item]}
            onChange={(next) => setChoice({ ...choice, format: next, delimiter: next === 'csv' ? ',' : ' ' })}
          />
          {format === 'txt' && (
            <ChoiceRow
              title={tr('Separator', 'جداکننده')}
              value={delimiter}
              items={[',', ' '] as const}
              label={(item) => delimiterNames[item]}
              onChange={(next) => setChoice({ ...choice, delimiter: next })}
            />
          )}
          {shownCount !== allCount && (
            <ChoiceRow
              title={tr('Rows', 'سطرها')}
              value={shownOnly}
              items={[true, false]}
              label={(only) =>
                only
                  ? tr(`Shown now (${shownCount})`, `نمایش‌داده‌شده (${shownCount})`)
                  : tr(`All points (${allCount})`, `همه نقاط (${allCount})`)
              }
              onChange={(next) => setChoice({ ...choice, shownOnly: next })}
            />
          )}
          <ValueRow title={tr('Points to write', 'تعداد نقاط خروجی')} value={String(count)} />
        </SectionCard>
      </Box>
    </DialogFrame>
  )
}
