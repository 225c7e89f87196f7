/*
 * Lets the user decide how a text table becomes points: its delimiter, its coordinate system and
 * which column holds name, X, Y and height. The dialog starts from a preview with a suggested
 * reading, keeps both as state, and derives its checks from them on each render. A new delimiter
 * fetches a new preview through readAgain, while the other choices change only the reading.
 * Submitting closes the dialog with the delimiter and the reading; the import itself is left to
 * the caller.
 */
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { openDialog } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { ChoiceRow } from '../../app/ui/rows.tsx'
import { confirmUtmEasting } from '../../project/utmEasting.ts'
import type { ColumnMappingChoice, ColumnQuestion } from './importFlows.ts'
import {
  fitsProject,
  frameOfSystem,
  hasSystem,
  type ImportCoordinateSystem,
  importCoordinateSystems,
} from './pointFrames.ts'
import { type ImportDelimiter, importDelimiters } from './pointTable.ts'
import {
  columnMapIsComplete,
  columnMapIsDistinct,
  type ImportColumnMap,
  tableCoordinates,
} from './tableColumns.ts'

/** Asks how the columns of a text file are to be read. */
export function askForColumns(question: ColumnQuestion): Promise<ColumnMappingChoice | undefined> {
  // The promise resolves with what is handed to close, and undefined stands for a dialog left
  // without a choice.
  return openDialog<ColumnMappingChoice>((close) => <ColumnMappingDialog {...question} close={close} />)
}

const delimiterLabels: Record<ImportDelimiter, string> = {
  comma: 'Comma ( , )',
  semicolon: 'Semicolon ( ; )',
  tab: 'Tab',
  space: 'Space',
}

const systemLabels: Record<ImportCoordinateSystem, Text> = {
  utm: tr('UTM (project zone)', '\u200fUTM (زون پروژه)'),
  wgs84: tr('Geographic (WGS84 lon/lat)', 'جغرافیایی (WGS84 طول/عرض)'),
  local: tr('Local site (localization)', 'محلی سایت (محلی‌سازی)'),
}

/**
 * Column numbers are array indexes from 0 up, so -1 can't collide with one. Only the height may
 * stay at this value; for the other roles it's shown as nothing chosen yet.
 */
const NONE = -1

function ColumnMappingDialog({
  fileName,
  preview: firstPreview,
  target,
  readAgain,
  close,
}: ColumnQuestion & { close: (choice?: ColumnMappingChoice) => void }) {
  const t = useText()
  const [preview, setPreview] = useState(firstPreview)
  // Kept apart from the preview, because the user's changes to columns and system must not need
  // the file to be read again.
  const [reading, setReading] = useState(firstPreview.reading)
  const { table, rowCount } = preview
  const { header, rows, hasHeader, delimiter } = table
  const { columns, system } = reading
  const isDistinct = columnMapIsDistinct(columns)
  // Both checks are needed: one for columns still missing, the other for one column used in two
  // roles. While this is false the import button is disabled and submit returns at once.
  const isReady = columnMapIsComplete(columns) && isDistinct
  // The first 20 rows are enough for a plausibility check and keep each render cheap in a long
  // table. The list stays empty until the columns are usable.
  const coordinates = isReady ? tableCoordinates(rows.slice(0, 20), columns) : []
  // Only leads to a warning, so the user can still import. hasSystem is asked first, and the frame
  // is built only for a system that the target has.
  const isFar =
    isReady && hasSystem(system, target) && !fitsProject(frameOfSystem(system, target), coordinates, target)

  async function cutAt(next: ImportDelimiter): Promise<void> {
    const again = await readAgain(next)
    // Without a new preview everything stays as it was. The delimiter row shows the one of the
    // current table, so it doesn't move either.
    if (!again) return
    setPreview(again)
    // Column numbers belong to the old way of cutting and are replaced by the newly suggested
    // ones. The coordinate system doesn't depend on the delimiter, so the user's choice is kept.
    setReading({ columns: again.reading.columns, system })
  }

  async function submit(): Promise<void> {
    if (!isReady) return
    const eastM = coordinates[0]?.x
    // Asked only for UTM and only if the first point has a finite easting; with no rows eastM is
    // undefined and the question is skipped. A refusal leaves the dialog open with its choices
    // intact.
    if (system === 'utm' && Number.isFinite(eastM) && !(await confirmUtmEasting(eastM))) return
    close({ delimiter, reading })
  }

  // In the geographic system the X column carries longitude and the Y column latitude, so only
  // their labels change, not the roles.
  const isGeographic = system === 'wgs84'
  const labels: Record<keyof ImportColumnMap, Text> = {
    nameColumn: tr('Name column', 'ستون نام'),
    xColumn: isGeographic
      ? tr('Longitude column', 'ستون طول جغرافیایی')
      : tr('Easting (X) column', 'ستون شرقی (X)'),
    yColumn: isGeographic
      ? tr('Latitude column', 'ستون عرض جغرافیایی')
      : tr('Northing (Y) column', 'ستون شمالی (Y)'),
    zColumn: tr('Height (Z) column', 'ستون ارتفاع (Z)'),
  }
  // The first non-empty cell, so a gap in the first row doesn't hide what a column holds. For NONE
  // there is no such cell and the result is empty.
  const sampleOf = (column: number) => rows.find((cells) => cells[column])?.[column] ?? ''
  /** Its name, or what it holds. */
  const columnLabel = (column: number): Text => {
    if (column === NONE) return tr('None', 'ندارد')
    // A heading equal to the column's own number, counted from 1, is taken as no name. Column 0
    // headed "1" is therefore labelled with a sample of its content, one headed "East" with that
    // word.
    const isNamed = header[column] !== String(column + 1)
    // The invisible marks isolate the number as left-to-right and let the name take its own
    // direction, so Persian and Latin headings don't reorder the label.
    return `\u2066${column + 1}.\u2069 \u2068${isNamed ? header[column] : sampleOf(column)}\u2069`
  }

  return (
    <DialogFrame
      title={tr('Map columns', 'نگاشت ستون‌ها')}
      onSubmit={() => void submit()}
      buttons={<DialogButtons close={close} ok={tr('Import', 'ورود داده')} disabled={!isReady} />}
    >
      <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
        <bdi>{fileName}</bdi>
      </Typography>
      <SectionCard>
        <ChoiceRow
          title={tr('Delimiter', 'جداکننده')}
          value={delimiter}
          items={Object.keys(importDelimiters) as ImportDelimiter[]}
          label={(each) => delimiterLabels[each]}
          onChange={(next) => void cutAt(next)}
        />
        <ChoiceRow
          title={tr('Coordinate system', 'سیستم مختصات')}
          value={system}
          items={importCoordinateSystems.filter((each) => each !== 'local' || target.site)}
          label={(each) => systemLabels[each]}
          onChange={(next) => setReading({ columns, system: next })}
        />
      </SectionCard>
      <SectionCard
        title={tr(
          `Columns ( ${header.length} detected, ${rowCount} rows )`,
          `ستون‌ها (${header.length} شناسایی شد، ${rowCount} ردیف)`,
        )}
      >
        {(Object.keys(labels) as (keyof ImportColumnMap)[]).map((role) => (
          <ChoiceRow
            key={role}
            title={labels[role]}
            subtitle={hasHeader ? sampleOf(columns[role]) : undefined}
            value={columns[role] === NONE && role !== 'zColumn' ? undefined : columns[role]}
            items={[...(role === 'zColumn' ? [NONE] : []), ...header.keys()]}
            label={columnLabel}
            onChange={(column) => setReading({ columns: { ...columns, [role]: column }, system })}
          />
        ))}
      </SectionCard>
      {!isDistinct && (
        <Typography color="error">
          {t(
            tr(
              'Name, X, Y and Z must be four different columns.',
              'نام، X، Y و Z باید چهار ستون متفاوت باشند.',
            ),
          )}
        </Typography>
      )}
      {isFar && (
        <Notice
          kind="warning"
          text={tr(
            'Read like this, the points lie far from the project.',
            'با این انتخاب، نقاط دور از پروژه قرار می‌گیرند.',
          )}
        />
      )}
    </DialogFrame>
  )
}
