/*
 * Draws a layer's fields as a radio list and turns drags into move requests. The list keeps no
 * order or selection of its own: both come in as props, and a click or a finished drag only calls
 * back, so nothing lasts until the parent passes new values. Each row has a handle that drags and
 * a larger button that selects. The drag library's own screen reader plugin is replaced by one
 * that speaks field names in place of ids.
 */
import { Accessibility } from '@dnd-kit/dom'
import { DragDropProvider } from '@dnd-kit/react'
import { isSortable, useSortable } from '@dnd-kit/react/sortable'
import DragIndicator from '@mui/icons-material/DragIndicator'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { useMemo } from 'react'
import { joinTexts, type Text, textNow, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import type { AttributeFieldDef } from '../layers.ts'
import { fieldDefaultSummary, gisFieldTypeLabels, gisInputLimitLabels } from './fieldTexts.ts'

/** The fields of a layer in the order of its form. One can be selected; the handles drag them to another place. */
export function FieldList({
  fields,
  selectedId,
  onSelect,
  onMove,
}: {
  /**
   * The array order is the form order, and the positions handed to onMove are indexes into it.
   */
  fields: readonly AttributeFieldDef[]
  selectedId: string | undefined
  onSelect: (id: string) => void
  onMove: (from: number, to: number) => void
}) {
  const t = useText()
  // Rebuilt only when the fields change, so the plugin stays the same object over other renders,
  // such as a new selection, and still finds current names.
  const speech = useMemo(() => dragSpeech((id) => fields.find((field) => field.id === id)?.name), [fields])
  return (
    <DragDropProvider
      plugins={(defaults) => [...defaults.filter((plugin) => plugin !== Accessibility), speech]}
      onDragEnd={({ canceled, operation: { source } }) => {
        // A cancelled drag must not change the order. The source carries both places: dragging the
        // first row to third gives onMove(0, 2). A row dropped where it began still calls onMove,
        // with two equal numbers.
        if (!canceled && isSortable(source)) onMove(source.initialIndex, source.index)
      }}
    >
      <Paper
        variant="outlined"
        role="radiogroup"
        aria-label={t(tr('Attribute fields', 'فیلدهای مشخصه'))}
        sx={{ borderRadius: '18px', overflow: 'hidden' }}
      >
        {fields.map((field, index) => (
          <FieldRow
            key={field.id}
            field={field}
            index={index}
            selected={field.id === selectedId}
            onSelect={() => onSelect(field.id)}
          />
        ))}
      </Paper>
    </DragDropProvider>
  )
}

/**
 * The row as a whole is the sortable element, but the drag is bound to the handle, which leaves a
 * press on the rest of the row free to select.
 */
function FieldRow({
  field,
  index,
  selected,
  onSelect,
}: {
  field: AttributeFieldDef
  index: number
  selected: boolean
  onSelect: () => void
}) {
  const t = useText()
  // The id must stay the same while the index changes, since it is what ties the row to its drag.
  const { ref, handleRef, isDragging } = useSortable({ id: field.id, index })
  const { name, remark, type, input_limit } = field
  // Label and value stay apart so that the value can be bold and an empty one, such as a fixed
  // default of '', can show as a dash.
  const details: [label: Text, value: Text][] = [
    [tr('Type', 'نوع'), gisFieldTypeLabels[type]],
    [tr('Default', 'پیش‌فرض'), fieldDefaultSummary(field)],
    [tr('Input limit', 'محدودیت ورود'), gisInputLimitLabels[input_limit]],
  ]
  return (
    <Box
      ref={ref}
      sx={{
        display: 'flex',
        alignItems: 'stretch',
        bgcolor: selected ? colors.primaryContainer : 'background.paper',
        borderTop: index > 0 ? 1 : 0,
        borderColor: 'divider',
        boxShadow: isDragging ? 6 : 0,
      }}
    >
      <ButtonBase
        ref={handleRef}
        aria-label={t(joinTexts(tr('Move ', 'جابه‌جایی '), name))}
        sx={{ width: 48, flex: 'none', touchAction: 'none', cursor: 'grab', color: 'text.secondary' }}
      >
        <DragIndicator />
      </ButtonBase>
      <ButtonBase
        role="radio"
        aria-checked={selected}
        onClick={onSelect}
        sx={{
          flex: 1,
          minWidth: 0,
          minHeight: 64,
          display: 'block',
          py: 1,
          pr: 1.75,
          textAlign: 'start',
        }}
      >
        <Typography component="span" variant="subtitle1" sx={atMostLines(2)}>
          {index + 1}. <bdi>{name}</bdi>
        </Typography>
        {remark !== '' && (
          <Typography component="span" variant="body2" color="textSecondary" sx={atMostLines(2)}>
            <bdi>{remark}</bdi>
          </Typography>
        )}
        <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 1.5 }}>
          {details.map(([label, value]) => (
            <Typography
              key={textNow(label)}
              component="span"
              variant="body2"
              sx={{ overflowWrap: 'anywhere' }}
            >
              {t(label)}: <b>{t(value) || '—'}</b>
            </Typography>
          ))}
        </Box>
      </ButtonBase>
    </Box>
  )
}

/** What screen readers say while a field is moved. */
function dragSpeech(nameOf: (id: unknown) => string | undefined) {
  // Takes the words first and the event later, so one function serves both announcements. Picking
  // up a field called Depth says "Picked up: Depth"; an id without a field leaves the name empty.
  const say = (words: Text) => (event: { operation: { source: { id: unknown } | null } }) =>
    textNow(joinTexts(words, ': ', nameOf(event.operation.source?.id) ?? ''))
  return Accessibility.configure({
    screenReaderInstructions: {
      draggable: textNow(
        tr(
          'Press space to pick the field up, the arrow keys to move it, space to drop it, escape to cancel.',
          'برای برداشتن فیلد کلید فاصله، برای جابه‌جایی کلیدهای جهت، برای رها کردن فاصله و برای انصراف Escape را بزنید.',
        ),
      ),
    },
    announcements: {
      dragstart: say(tr('Picked up', 'برداشته شد')),
      dragend: say(tr('Dropped', 'رها شد')),
    },
  })
}
