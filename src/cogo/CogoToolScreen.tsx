/*
 * Runs one calculation tool as a screen: points and parameters are kept as typed text, read into
 * numbers only when Calculate is tapped, and handed to the tool's own compute function. The
 * outcome is either a result or a problem that lists the inputs to blame, and the cards, the
 * result rows and the Save button are drawn from it. Changing an input clears the outcome, so
 * saving works on a result that matches what is on the screen. A single result goes on to a page
 * where it is named, while the points of a tool with a parts counter are stored straight away
 * under prepared names.
 */
import Add from '@mui/icons-material/Add'
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import Remove from '@mui/icons-material/Remove'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { openScreen, type ScreenProps } from '../app/navigation.ts'
import { fixedText, readTypedNumber } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { SettingsHintText } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import { ShortChoice } from '../app/ui/ShortChoice.tsx'
import type { GridConverter } from '../geodesy/gridConverter.ts'
import { storeCalculatedPoints } from '../project/calculatedPoints.ts'
import { storeFailureText, surveyPointList } from '../project/pointStore.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { AngleField } from './AngleField.tsx'
import { readAngleText } from './angleText.ts'
import { confirmComputedPlace } from './confirmPlace.ts'
import type { Side } from './planeGeometry.ts'
import { freeResultName, nextResultNames } from './resultNames.ts'
import { ToolIllustrationCard, ToolInputCard, ToolResultCard, ToolSectionHeader } from './ToolPieces.tsx'
import { ToolPointInputCard } from './ToolPointInputCard.tsx'
import { emptyToolPoint, gridForTool, readToolPoint, type ToolPoint, toolPointFrom } from './toolPoint.ts'
import {
  type CogoTool,
  type CogoToolName,
  cogoTools,
  type ToolField,
  type ToolProblem,
  type ToolResult,
} from './tools.ts'

/** What the user has entered. */
interface Inputs {
  /**
   * In the order of the tool's point letters: index 0 here belongs to the first letter, and the
   * code pairs them by index throughout.
   */
  points: ToolPoint[]
  /**
   * Raw text by field key. A field that was never touched has no entry, so readers fall back to an
   * empty string.
   */
  values: Record<string, string>
  side: Side
  /**
   * Stays from FEWEST_PARTS to MOST_PARTS because it starts at the lower bound and only the
   * counter changes it, one step at a time.
   */
  parts: number
}

/** `names` are those of several points, which are saved without a page of their own. */
type Outcome = { result: ToolResult; names: string[] } | ToolProblem

/**
 * Both ends are included: the counter can show 2 and 50 but cannot step past them.
 */
const [FEWEST_PARTS, MOST_PARTS] = [2, 50]

/** For the table of screens: each tool is a screen of its own name. */
export const cogoToolScreen = (name: CogoToolName) => ({
  // The name is bound here, so the screen needs nothing from its props. Besides choosing the tool,
  // it selects the illustration.
  default: (_: ScreenProps) => <CogoToolScreen name={name} tool={cogoTools[name]} />,
})

function CogoToolScreen({ name, tool }: { name: CogoToolName; tool: CogoTool }) {
  const t = useText()
  const [inputs, setInputs] = useState<Inputs>(() => ({
    points: tool.points.map(() => emptyToolPoint),
    values: {},
    side: 'right',
    parts: FEWEST_PARTS,
  }))
  // Undefined until the first calculation and again after a change of input; the result card then
  // shows the tool's hint.
  const [outcome, setOutcome] = useState<Outcome>()
  const [isSaving, setSaving] = useState(false)
  // A ref, because replacing the converter must not cause a render by itself. It is handed from
  // one filled point to the next, and its zone goes along when a result is saved.
  const grid = useRef<GridConverter>(undefined)
  const resultCard = useScrolledTo(outcome)
  // The two kinds of outcome are told apart by their keys: a result has `result`, a problem has
  // `at`. So at most one of `found` and `faulty` is set.
  const found = outcome && 'result' in outcome ? outcome : undefined
  const faulty = outcome && 'at' in outcome ? outcome : undefined

  /** A result belongs to the inputs that it was computed from: any change of them takes it away. */
  function change(next: Partial<Inputs>): void {
    // Merges into the newest state, so a partial change keeps the other inputs as they are.
    setInputs((inputs) => ({ ...inputs, ...next }))
    setOutcome(undefined)
  }

  // Puts a whole new point in place of the old one rather than merging, so whatever the new point
  // lacks, such as a name, is gone. `with` copies the array, which leaves the previous state
  // untouched.
  function changePoint(index: number, point: ToolPoint): void {
    change({ points: inputs.points.with(index, point) })
  }

  function calculate(): void {
    const result = compute(tool, inputs)
    if ('at' in result) {
      setOutcome(result)
      return
    }
    // Only a tool with a parts counter gets names here. For the others the list stays empty, and
    // that emptiness is what later sends `save` to the naming page.
    const names = tool.parameters?.parts
      ? nextResultNames(tool.saveAs ?? '', result.points.length, takenNames())
      : []
    setOutcome({ result, names })
  }

  // Takes one of two ways, depending on whether names were prepared. Neither changes the inputs,
  // and a refusal or a failure keeps the outcome, so Save can be tapped again.
  async function save({ result, names }: { result: ToolResult; names: string[] }): Promise<void> {
    // The result counts as having a place only if each input point has one: a single typed point
    // among three is enough to make this false.
    const common = {
      hasPlace: inputs.points.every((point) => point.hasPlace),
      toolZone: grid.current?.zone,
      receiver: livePosition.value,
    }
    if (names.length === 0) {
      // The inputs are read again from their text for display on that page. A result exists only
      // if they could be read, so the zeros merely satisfy the type.
      await openScreen('saveCalculatedPoint', {
        ...common,
        point: result.points[0],
        tool: tool.title,
        inputs: inputs.points.map((point, index) => ({
          label: tr(`Point ${tool.points[index]}`, `نقطه ${tool.points[index]}`),
          name: point.name ?? '',
          ...(readToolPoint(point) ?? { northM: 0, eastM: 0 }),
        })),
        defaultName: freeResultName(tool.saveAs ?? 'P', takenNames()),
      })
      return
    }
    // The first point stands for the whole series: the question is asked once, not for each point.
    if (!(await confirmComputedPlace(result.points[0]))) return
    // Disables Save and Calculate while storing, so a second tap cannot store the same names
    // twice.
    setSaving(true)
    // Taken once, so the points of one series share the same time.
    const timeMs = Date.now()
    const { hasPlace } = common
    // Name and point are paired by index, which holds because `calculate` asked for as many names
    // as the result has points.
    const points = names.map((name, index) => ({ ...result.points[index], name, timeMs, hasPlace }))
    const failure = await storeCalculatedPoints(points, common)
    setSaving(false)
    // Leaves before the outcome is cleared, so the result stays on the screen after a failure.
    if (failure) return showMessage(storeFailureText(failure), { kind: 'error' })
    const count = names.length
    showMessage(tr(`Saved ${count} point${count === 1 ? '' : 's'}`, `${count} نقطه ذخیره شد`), {
      kind: 'success',
    })
    // The names are taken now: the next tap saves new points, not these again.
    setOutcome(undefined)
  }

  const { parameters } = tool
  // Undefined without a result, which makes the card fall back to the error or the hint. Named
  // points follow the tool's own rows, one row each with northing and easting.
  const rows = found && [
    ...found.result.rows,
    ...found.names.map((name, index): [string, string] => {
      const { northM, eastM } = found.result.points[index]
      return [name, `N ${fixedText(northM, 3)}, E ${fixedText(eastM, 3)}`]
    }),
  ]
  return (
    <Screen
      title={tool.title}
      footer={
        <ActionBar>
          {tool.saveAs && (
            <Button
              fullWidth
              variant="outlined"
              startIcon={<SaveOutlined />}
              disabled={!found || isSaving}
              onClick={() => found && void save(found)}
              sx={{ minHeight: 54 }}
            >
              {t(tr('Save', 'ذخیره'))}
            </Button>
          )}
          <MainActionButton
            label={tr('Calculate', 'محاسبه')}
            icon={CalculateOutlined}
            disabled={isSaving}
            onClick={calculate}
          />
        </ActionBar>
      }
    >
      <ToolIllustrationCard image={name} description={tool.description} />
      {tool.points.map((letter, index) => (
        <ToolPointInputCard
          key={letter}
          letter={letter}
          point={inputs.points[index]}
          marked={faulty?.at.includes(letter) ?? false}
          onType={(coordinates) => changePoint(index, coordinates)}
          onSource={(source) => {
            // The converter has to be settled before the point is converted with it; in the other
            // order, the first point would be converted without one.
            grid.current = gridForTool(grid.current, source)
            changePoint(index, toolPointFrom(source, grid.current))
          }}
        />
      ))}
      {parameters && (
        <>
          <ToolSectionHeader text={parameters.title} />
          <ToolInputCard marked={parameters.fields.some(({ key }) => faulty?.at.includes(key))}>
            {parameters.fields.map((field) => (
              <ParameterField
                key={field.key}
                field={field}
                value={inputs.values[field.key] ?? ''}
                marked={faulty?.at.includes(field.key) ?? false}
                onChange={(value) => change({ values: { ...inputs.values, [field.key]: value } })}
              />
            ))}
            {parameters.note && <SettingsHintText text={parameters.note} />}
            {parameters.side && (
              <ShortChoice
                label={parameters.side.label}
                choices={{ left: parameters.side.left, right: parameters.side.right }}
                value={inputs.side}
                onChange={(side: Side) => change({ side })}
              />
            )}
            {parameters.parts && (
              <PartsCounter
                label={parameters.parts}
                value={inputs.parts}
                onChange={(parts) => change({ parts })}
              />
            )}
          </ToolInputCard>
        </>
      )}
      <div ref={resultCard}>
        <ToolResultCard
          title={typeof tool.resultTitle === 'function' ? tool.resultTitle(found?.result) : tool.resultTitle}
          hint={tool.hint}
          error={faulty?.problem}
          rows={rows}
        />
      </div>
      {tool.note && <SettingsHintText text={tool.note} />}
    </Screen>
  )
}

/**
 * Builds the set anew at each call, so points stored since the last calculation are taken into
 * account.
 */
const takenNames = () => new Set(surveyPointList.value.map(({ name }) => name))

/** Reads all inputs and computes; what is missing is said before anything else. */
function compute(tool: CogoTool, inputs: Inputs): ToolResult | ToolProblem {
  const points = inputs.points.map(readToolPoint)
  const fields = tool.parameters?.fields ?? []
  // Read in the order of the fields, so that an index finds both a field and its value below.
  const values = fields.map((field) => readField(field, inputs.values[field.key] ?? ''))
  // Point letters and field keys share one list. With points A and B, where B cannot be read, and
  // an unreadable field `d`, it is B followed by `d`, and the screen marks both cards.
  const missing = [
    ...tool.points.filter((_, index) => points[index] === undefined),
    ...fields.filter((_, index) => values[index] === undefined).map(({ key }) => key),
  ]
  if (missing.length > 0) return { problem: tool.missing, at: missing }
  // Nothing is dropped by the filter at this stage, since a missing point has already led to a
  // return; it only narrows the type. The same goes for the cast of the values.
  return tool.compute({
    points: points.filter((point) => point !== undefined),
    values: Object.fromEntries(fields.map(({ key }, index) => [key, values[index] as number])),
    side: inputs.side,
    parts: inputs.parts,
  })
}

/**
 * The readers' null and undefined differ: null becomes 0 in an optional field and counts as
 * missing in a required one, while undefined counts as missing even in an optional field.
 */
function readField({ kind, optional }: ToolField, text: string): number | undefined {
  const value = kind === 'angle' ? readAngleText(text) : readTypedNumber(text)
  return value === null ? (optional ? 0 : undefined) : value
}

/** The card moves into sight when it has something new to say. */
function useScrolledTo(outcome: unknown): RefObject<HTMLDivElement | null> {
  const card = useRef<HTMLDivElement>(null)
  // Clearing the outcome does not scroll, so typing never moves the page. A new calculation makes
  // a new object, so the effect runs even if the numbers are the same.
  useEffect(() => {
    if (outcome) card.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [outcome])
  return card
}

function ParameterField({
  field,
  value,
  marked,
  onChange,
}: {
  field: ToolField
  value: string
  marked: boolean
  onChange: (value: string) => void
}) {
  // A marked field that is blank is reported as required. One with text gets the general request
  // to check it, which also covers a value that the tool itself refused.
  const error = marked ? (value.trim() === '' ? required : outOfRange) : undefined
  if (field.kind === 'length') {
    return (
      <NumberField
        label={field.label}
        value={value}
        unit="m"
        signed={field.signed}
        onChange={onChange}
        error={error}
      />
    )
  }
  // Half an angle is no angle yet: what is being typed is judged when it is computed with.
  const problem = marked && readAngleText(value) === undefined ? noAngle : error
  // The hint on notation goes before the other errors, but only for text that the angle reader
  // cannot make sense of.
  return <AngleField label={field.label} value={value} onChange={onChange} error={problem} />
}

const noAngle = tr('Write it like 30°15\'36" or 30.26', 'آن را مانند 30°15\'36" یا 30.26 بنویسید')
const required = tr('Required', 'الزامی')
const outOfRange = tr('Check this value', 'این مقدار را بررسی کنید')

/**
 * Steps by one and relies on the disabled buttons for its limits: at 2 the minus is off, at 50 the
 * plus is off. The value itself lives with the caller.
 */
function PartsCounter({
  label,
  value,
  onChange,
}: {
  label: Text
  value: number
  onChange: (parts: number) => void
}) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
      <Typography sx={{ flex: 1 }}>{t(label)}</Typography>
      <IconAction
        icon={Remove}
        label={tr('Fewer', 'کمتر')}
        color="primary"
        disabled={value <= FEWEST_PARTS}
        onClick={() => onChange(value - 1)}
      />
      <Typography aria-live="polite" sx={{ minWidth: 32, textAlign: 'center', fontWeight: 700 }}>
        {value}
      </Typography>
      <IconAction
        icon={Add}
        label={tr('More', 'بیشتر')}
        color="primary"
        disabled={value >= MOST_PARTS}
        onClick={() => onChange(value + 1)}
      />
    </Box>
  )
}
