/*
 * Shows a grid of live status values and lets the surveyor change which ones appear and in how
 * many rows. StatusSlotsPanel draws from the shared slot configuration, and each Slot follows its
 * own field. A tap runs chooseSlot, which opens SlotChooser in a sheet and saves the one answer it
 * gives: a number means rows, anything else a field. The saved configuration then comes back to
 * the panel through useValue.
 */
import Check from '@mui/icons-material/Check'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useCallback } from 'react'
import { openSheet } from '../app/navigation.ts'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { useValue } from '../app/ui/hooks.tsx'
import { useLayerTitleId } from '../app/ui/layerContext.tsx'
import { colors, Ltr } from '../app/ui/theme.tsx'
import { useFramed } from '../receiver/link/useLiveValue.tsx'
import {
  type SurveyStatusField,
  saveStatusSlotsConfig,
  statusSlots,
  statusSlotsConfig,
  statusSlotText,
  surveyStatusFields,
  watchStatusSlot,
} from './statusSlots.ts'

/** Slots beside each other where there is more width than height to spare, by the number of rows. */
const wideColumns = [0, 2, 4, 3, 4]

/**
 * Also enters the font size: the 62 px of label and padding come off the column before the rest is
 * divided by 7.7. Two columns on a 400 px screen give (200 - 62) / 7.7, about 17.9 px; on 320 px
 * the result of 12.7 is raised to the lower limit of 13.
 */
const LABEL_PX = 54

/** Live values that the surveyor has chosen, two in a row. A tap on one puts another in its place. */
export function StatusSlotsPanel() {
  // The rows count pairs, so 3 rows show the first 6 fields; on a wide screen those stand in 3
  // columns and take two lines. Fields past the cut stay in the configuration and return when the
  // rows are raised. Slots are keyed by position because two of them may hold the same field.
  const { fields, rows } = useValue(statusSlotsConfig())
  return (
    <Ltr>
      <Box
        sx={{
          display: 'grid',
          '--columns': 2,
          '@media (min-width: 700px)': { '--columns': wideColumns[rows] },
          gridTemplateColumns: 'repeat(var(--columns), minmax(0, 1fr))',
          // As large as a northing fits beside its label.
          fontSize: `clamp(13px, calc((100vw / var(--columns) - ${LABEL_PX + 8}px) / 7.7), 18px)`,
          gap: '1px',
          borderTop: `1px solid ${colors.outlineSoft}`,
          bgcolor: colors.outlineSoft,
          pb: 'env(safe-area-inset-bottom)',
        }}
      >
        {fields.slice(0, 2 * rows).map((field, index) => (
          <Slot key={index} field={field} onClick={() => void chooseSlot(index)} />
        ))}
      </Box>
    </Ltr>
  )
}

function Slot({ field, onClick }: { field: SurveyStatusField; onClick: () => void }) {
  // Keeps the same function for as long as the field is the same, so useFramed is not handed a new
  // watcher on each render.
  const watch = useCallback((changed: () => void) => watchStatusSlot(field, changed), [field])
  const text = useFramed(watch, () => statusSlotText(field))
  return (
    <ButtonBase
      onClick={onClick}
      sx={{
        height: 34,
        '@media (min-height: 800px)': { height: 44 },
        alignItems: 'stretch',
        bgcolor: '#fff',
        color: '#000',
        fontSize: 'inherit',
        fontWeight: 700,
      }}
    >
      <Box
        component="span"
        sx={{
          flex: 'none',
          width: LABEL_PX,
          display: 'grid',
          placeItems: 'center',
          fontSize: 13,
          bgcolor: colors.primaryContainer,
          color: colors.onPrimaryContainer,
        }}
      >
        {statusSlots[field].label}
      </Box>
      <Typography
        component="span"
        noWrap
        dir="auto"
        sx={{ flex: 1, px: 0.5, alignSelf: 'center', font: 'inherit', fontVariantNumeric: 'tabular-nums' }}
      >
        {text}
      </Typography>
    </ButtonBase>
  )
}

async function chooseSlot(slot: number): Promise<void> {
  // Taken once as the sheet opens, so the chooser and the save work from the same fields and rows.
  const { fields, rows } = statusSlotsConfig().value
  const choice = await openSheet<SurveyStatusField | number>((close) => (
    <SlotChooser field={fields[slot]} rows={rows} close={close} />
  ))
  // The type of the answer tells the two choices apart, and a sheet closed without one saves
  // nothing. In the other branch, with() returns a copy that differs only at the tapped index, so
  // the array held by the configuration is not changed in place.
  if (typeof choice === 'number') saveStatusSlotsConfig({ fields, rows: choice })
  else if (choice) saveStatusSlotsConfig({ fields: fields.with(slot, choice), rows })
}

function SlotChooser({
  field,
  rows,
  close,
}: {
  field: SurveyStatusField
  rows: number
  close: (choice: SurveyStatusField | number) => void
}) {
  // Ties the row buttons to the sheet's title for screen readers. Tapping the row count already
  // selected makes the exclusive group report null, which is turned back into the current count,
  // so the sheet closes on that tap too.
  const titleId = useLayerTitleId()
  return (
    <Box sx={{ py: 2 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, px: 2.5, pb: 1.5 }}>
        <LayerTitle>Rows</LayerTitle>
        <Ltr>
          <ToggleButtonGroup
            exclusive
            value={rows}
            aria-labelledby={titleId}
            onChange={(_, count: number | null) => close(count ?? rows)}
          >
            {[1, 2, 3, 4].map((count) => (
              <ToggleButton
                key={count}
                value={count}
                sx={{
                  width: 56,
                  height: 48,
                  fontSize: '1rem',
                  '&&.Mui-selected': { bgcolor: 'primary.main', color: '#fff' },
                }}
              >
                {count}
              </ToggleButton>
            ))}
          </ToggleButtonGroup>
        </Ltr>
      </Box>
      <Ltr>
        <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(3, minmax(0, 1fr))', gap: 1, px: 2 }}>
          {surveyStatusFields.map((name) => (
            <FieldChoice key={name} field={name} selected={name === field} onClick={() => close(name)} />
          ))}
        </Box>
      </Ltr>
    </Box>
  )
}

/** The value of now below the label tells what a short label stands for. */
function FieldChoice({
  field,
  selected,
  onClick,
}: {
  field: SurveyStatusField
  /**
   * Marks the field now in the tapped slot. When false, aria-current is left out altogether
   * instead of being written as false.
   */
  selected: boolean
  onClick: () => void
}) {
  // The value text is read while rendering and nothing here watches it, so unlike a Slot it does
  // not follow the receiver while the sheet is open.
  return (
    <ButtonBase
      aria-current={selected || undefined}
      onClick={onClick}
      sx={{
        minHeight: 56,
        px: 1.25,
        justifyContent: 'space-between',
        textAlign: 'start',
        borderRadius: '12px',
        border: selected ? `2px solid ${colors.primary}` : `1px solid ${colors.outlineSoft}`,
        bgcolor: selected ? colors.primaryContainer : undefined,
      }}
    >
      <Box component="span" sx={{ minWidth: 0 }}>
        <Typography component="span" sx={{ display: 'block', fontWeight: 700, lineHeight: 1.3 }}>
          {statusSlots[field].label}
        </Typography>
        <Typography component="span" noWrap sx={{ display: 'block', fontSize: 12, color: 'text.secondary' }}>
          {statusSlotText(field)}
        </Typography>
      </Box>
      {selected && <Check aria-hidden color="primary" sx={{ fontSize: 20 }} />}
    </ButtonBase>
  )
}
