/*
 * Shows a computed point with the inputs it came from, lets the user edit its name, code and
 * layer, and stores it. The request arrives complete in `args`; the coordinates and the inputs are
 * only displayed, and nothing here computes them again. Saving asks for confirmation of the place
 * first, then stores, and closes the page only when the point was stored.
 */
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { localDateTimeText } from '../app/dates.ts'
import { showTextInputDialog } from '../app/dialogs.ts'
import { showMessage } from '../app/messages.ts'
import type { ScreenProps } from '../app/navigation.ts'
import { fixedOrDash } from '../app/numbers.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { SectionCard } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { TextRow, ValueRow } from '../app/ui/rows.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { type GridPoint, type KnownZone, storeCalculatedPoint } from '../project/calculatedPoints.ts'
import { equalNameNote, storeFailureText } from '../project/pointStore.ts'
import { confirmComputedPlace } from './confirmPlace.ts'
import type { KnownPoint } from './toolPoint.ts'

/** An input point of a calculation, as it is listed beside the result. */
export interface CogoResultPoint extends KnownPoint {
  label: Text
  /** Of the point that it was filled from; empty when it was typed. */
  name: string
}

/** A result that is to become a point. */
export interface SaveRequest extends KnownZone {
  /**
   * The geoid separation is not shown on the page but travels with the point into storage.
   */
  point: KnownPoint & Pick<GridPoint, 'geoidSeparationM'>
  /** The title of the tool that computed it. */
  tool: Text
  /**
   * For display only: they are not part of what is stored here.
   */
  inputs: CogoResultPoint[]
  /**
   * Fills the name at the start and steps in again if the user leaves it blank.
   */
  defaultName: string
  /**
   * Passed on unchanged to storage; the page does not judge it.
   */
  hasPlace: boolean
}

/** Gives a computed point its name, code and layer, and stores it. */
export default function SaveCalculatedPointScreen({ args, close }: ScreenProps<SaveRequest>) {
  const t = useText()
  const { point, tool, inputs, defaultName, hasPlace } = args
  const [name, setName] = useState(defaultName)
  const [code, setCode] = useState('')
  const [layer, setLayer] = useState('0')
  // Fixed when the page opens, so the time shown is the time stored, however long the user takes
  // to fill in the rest.
  const [time] = useState(() => new Date())
  const [isSaving, setSaving] = useState(false)

  async function chooseLayer(): Promise<void> {
    // The pattern covers whatever is not a digit, so the layer remains a number kept as text.
    const chosen = await showTextInputDialog({
      title: tr('Layer', 'لایه'),
      initial: layer,
      keyboard: 'numeric',
      ltr: true,
      refuse: /[^0-9]/g,
    })
    // An empty answer or a dismissed dialog keeps the previous layer, so it never becomes empty. A
    // layer of "0" is still accepted, as a non-empty string is truthy.
    if (chosen) setLayer(chosen)
  }

  async function save(): Promise<void> {
    // Asked before the button turns busy; a refusal leaves the page as it is, with nothing stored.
    if (!(await confirmComputedPlace(point))) return
    setSaving(true)
    // Blanks around name and code are cut off. A name of three spaces becomes empty and gives way
    // to the default name, while an empty code is stored as it is.
    const described = { name: name.trim() || defaultName, code: code.trim(), layer, timeMs: time.getTime() }
    // The whole request serves as the second argument, because it also carries the known zone.
    const result = await storeCalculatedPoint({ ...point, ...described, hasPlace }, args)
    setSaving(false)
    // The page stays open after a failure, with the entries intact for another attempt.
    if (result.kind !== 'stored') return showMessage(storeFailureText(result), { kind: 'error' })
    // Taken from the stored entry rather than from the text field, so the message names what was
    // really stored, including the default name.
    const stored = result.entry.name
    showMessage(joinTexts(tr(`Saved "${stored}"`, `«${stored}» ذخیره شد`), equalNameNote(result.entry)), {
      kind: 'success',
    })
    close()
  }

  // The invisible marks around the number isolate it, so that value and unit keep their
  // left-to-right order within Persian text. A missing value is a bare dash without a unit.
  const metres = (value: number | undefined) =>
    value === undefined ? '—' : `\u2066${fixedOrDash(value, 3)} m\u2069`
  return (
    <Screen
      title="Cal. Point"
      footer={
        <ActionBar>
          <MainActionButton label={tr('OK', 'تأیید')} busy={isSaving} onClick={() => void save()} />
        </ActionBar>
      }
    >
      <SectionCard>
        <TextRow title={tr('Name', 'نام')} value={name} onChange={setName} />
        <TextRow
          title={tr('Code', 'کد')}
          value={code}
          placeholder={tr('Input', 'ورودی')}
          onChange={setCode}
        />
        <ValueRow title={tr('Layer', 'لایه')} value={layer} onClick={() => void chooseLayer()} />
      </SectionCard>
      <SectionCard>
        <ValueRow title={tr('Northing', 'شمالی')} value={metres(point.northM)} />
        <ValueRow title={tr('Easting', 'شرقی')} value={metres(point.eastM)} />
        <ValueRow title={tr('Elevation', 'ارتفاع')} value={metres(point.elevationM)} />
        <ValueRow
          title={tr('Save Time', 'زمان ذخیره')}
          value={`\u2066${localDateTimeText(time).replace('T', ' ')}\u2069`}
        />
      </SectionCard>
      <SectionCard title={tr('Calculating Parameters', 'پارامترهای محاسبه')}>
        <ValueRow title={tool} />
        {inputs.map((input, index) => (
          <Box key={index} sx={{ px: 1.75, py: 1 }}>
            <Typography sx={{ fontWeight: 600 }}>
              {t(input.label)} {input.name && <bdi>· {input.name}</bdi>}
            </Typography>
            <Box dir="ltr" sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 2, color: 'text.secondary' }}>
              <span>N:{fixedOrDash(input.northM, 6)}</span>
              <span>E:{fixedOrDash(input.eastM, 6)}</span>
              <span>Elev:{fixedOrDash(input.elevationM, 6)}</span>
            </Box>
          </Box>
        ))}
      </SectionCard>
    </Screen>
  )
}
