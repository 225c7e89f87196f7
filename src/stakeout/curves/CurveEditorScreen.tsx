/*
 * Edits one element of an alignment and shows the computed geometry under its fields. All input
 * lives in one form object: the fields replace it with changed copies, `readCurveForm` turns it
 * into a definition or nothing, and `validateCurveDefinition` looks for a problem in that.
 * Geometry is computed only when both succeed. Points are typed, taken from the receiver or picked
 * from the saved ones; the last two are converted through a plane that has to be tied to the earth
 * first. Saving goes to the curve library, and the screen closes once the curve is on disk.
 */
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import MyLocation from '@mui/icons-material/MyLocation'
import Box from '@mui/material/Box'
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { formatDegreesDmsWithHemisphere } from '../../app/angles.ts'
import { showConfirmDialog, showMessageDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { readTypedCoordinate } from '../../app/numbers.ts'
import { type Text, type TextPair, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge, Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { LtrField, NumberField } from '../../app/ui/NumberField.tsx'
import { ChoiceRow, TextRow, ValueRow } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { ShortChoice } from '../../app/ui/ShortChoice.tsx'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { hasSavedPoints } from '../../map/PointSourceButtons.tsx'
import { pickSurveyPointListEntry } from '../../map/pointPickers.tsx'
import { lastEpoch } from '../../receiver/link/epochs.ts'
import { heightIn, heightReferenceNames, siteHeightReference } from '../../survey/heights.ts'
import { GuidanceRun } from '../guidanceRun.ts'
import type { ComputedCurve } from './computedCurve.ts'
import {
  type CurveAzimuthSource,
  type CurveDefinition,
  type CurveElementType,
  type PointField,
  validateCurveDefinition,
} from './curveDefinition.ts'
import {
  type AngleMode,
  type CurveForm,
  fieldText,
  fieldValue,
  type NumberFieldName,
  newCurveDefinition,
  newCurveForm,
  nextFreeCurveName,
  type PointTexts,
  pointTexts,
  readCurveForm,
  readPoint,
  withAngleMode,
  withPoint,
} from './curveForm.ts'
import { computeAlignmentCurve } from './curveLayout.ts'
import { curveLibrary, saveCurve } from './curveLibrary.ts'
import { formatChainage } from './curvePegs.ts'
import { curvePlaneProjection, setCurveTiePoint } from './curvePlane.ts'
import { cannotCalculate, curveElementTypeLabels, curveShapeLabel } from './curveTexts.ts'

/**
 * The start chainage is missing here because its label depends on the kind. `satisfies` checks the
 * keys but keeps them narrow, so `inputs` can name only fields that have a label.
 */
const fieldLabels = {
  radiusM: tr('Radius (m)', 'شعاع (متر)'),
  transitionLengthM: tr('Spiral Length (m)', 'طول قوس انتقالی (متر)'),
  cornerAngleDeg: tr('Corner Angle (°)', 'زاویه انحراف (درجه)'),
  startAzimuthDeg: tr('Start Azimuth (°)', 'آزیموت شروع (درجه)'),
  lengthM: tr('Length (m)', 'طول (متر)'),
  startRadiusM: tr('Start Radius (m)', 'شعاع ابتدا (متر)'),
  endRadiusM: tr('End Radius (m)', 'شعاع انتها (متر)'),
} satisfies Partial<Record<NumberFieldName, Text>>

/** What each kind asks for behind its chainage. */
const inputs: Record<
  CurveElementType,
  readonly (keyof typeof fieldLabels | 'angleMode' | 'side' | 'azimuthSource')[]
> = {
  spiral: [
    'radiusM',
    'transitionLengthM',
    'angleMode',
    'cornerAngleDeg',
    'side',
    'azimuthSource',
    'startAzimuthDeg',
  ],
  circleByAzimuth: ['radiusM', 'angleMode', 'cornerAngleDeg', 'side', 'azimuthSource', 'startAzimuthDeg'],
  clothoid: ['startRadiusM', 'endRadiusM', 'lengthM', 'angleMode', 'startAzimuthDeg', 'side'],
  arcByLength: ['radiusM', 'lengthM', 'angleMode', 'startAzimuthDeg', 'side'],
  circleByRadius: ['radiusM', 'side'],
  circleByPoints: [],
  line: [],
}

const azimuthSources: Record<CurveAzimuthSource, Text> = {
  azimuth: tr('Typed azimuth', 'آزیموت واردشده'),
  fromStartPoint: tr('Start point to intersection', 'از نقطه شروع به نقطه تقاطع'),
}

const startPoint = tr('Start Point', 'نقطه شروع')
const endPoint = tr('End Point', 'نقطه پایان')

/** The points that a kind is made from, in the order of their cards. */
function pointCards({ kind, azimuthSource }: CurveDefinition): [PointField, TextPair][] {
  switch (kind) {
    case 'spiral':
    case 'circleByAzimuth':
      // A corner is placed by its intersection point. The start point is asked for only where the
      // azimuth is to be derived from it.
      return [
        ['middlePoint', tr('Intersection Point (PI)', 'نقطه تقاطع (PI)')],
        ...(azimuthSource === 'fromStartPoint' ? [['startPoint', startPoint] as [PointField, TextPair]] : []),
      ]
    case 'circleByPoints':
      return [
        ['startPoint', startPoint],
        ['middlePoint', tr('Middle Point', 'نقطه میانی')],
        ['endPoint', endPoint],
      ]
    case 'line':
    // Shares the two points with the line; `inputs` adds the radius and the side to which the arc
    // bends.
    case 'circleByRadius':
      return [
        ['startPoint', startPoint],
        ['endPoint', endPoint],
      ]
    // Clothoid and arc by length: the start point is enough, as azimuth, length, radii and side
    // are typed.
    default:
      return [['startPoint', startPoint]]
  }
}

/**
 * The kinds placed by an intersection point. For them the typed chainage is labelled as that of
 * the intersection, and the tangent and external distance are shown.
 */
const isCorner = ({ kind }: CurveDefinition) => kind === 'spiral' || kind === 'circleByAzimuth'

/** Enters one element of a road's axis, and shows what comes of it while one types. */
export default function CurveEditorScreen({
  args: { curve: former },
  close,
}: ScreenProps<{ curve?: CurveDefinition }>) {
  const t = useText()
  // The form as it was on opening, kept for the life of the screen so that `form` can be compared
  // with it. A new curve gets its free name here, from the library as it stands at that moment.
  const [first] = useState(() =>
    newCurveForm(former ?? newCurveDefinition(nextFreeCurveName(curveLibrary.value))),
  )
  const [form, setForm] = useState(first)
  const [isSaving, setSaving] = useState(false)
  // What `saveCurve` is told to be the former curve; undefined while a new one has not been saved.
  // A ref will do, as nothing drawn depends on it.
  const inLibrary = useRef(former)
  // It knows which positions count: those of the mark, and of now.
  const [run] = useState(() => new GuidanceRun())
  // `start` returns what stops the run again, which the effect uses as its cleanup.
  useEffect(() => run.start(), [run])
  // Compares objects, not contents: a letter typed and deleted again leaves a new form, so leaving
  // still asks.
  useBackGuard(form === first ? undefined : confirmLeaving)
  const { curve } = form
  // Three cases follow. Unreadable input leaves `read` undefined and sets `problem`; readable but
  // invalid input sets both; a sound element has `read` alone. Code below that needs a usable
  // curve must check both.
  const read = readCurveForm(form)
  const problem = read ? validateCurveDefinition(read) : unreadable

  // For what the definition holds directly, such as name, kind and side. Numbers and points stay
  // as typed texts beside it, in `typed` and `typedPoints`.
  const change = (fields: Partial<CurveDefinition>) => setForm({ ...form, curve: { ...curve, ...fields } })

  async function save(): Promise<void> {
    // The button stays enabled with bad input, so that a press can say what is wrong.
    if (!read || problem) {
      await showMessageDialog({ title: cannotCalculate, text: problem, kind: 'error' })
      return
    }
    setSaving(true)
    // A name left empty is filled in only now, so the library is asked afresh for a free one.
    const named = { ...read, name: read.name || nextFreeCurveName(curveLibrary.value) }
    const { saved, isOnDisk } = await saveCurve(named, inLibrary.current)
    // Set even when the disk write failed: the next press then passes this saved curve as the
    // former one, not the one from opening.
    inLibrary.current = saved
    setSaving(false)
    // Without a write to disk the screen stays open with its form, so saving can be tried again.
    if (isOnDisk) close()
    else showMessage(notOnDisk, { kind: 'error', durationMs: 8000 })
  }

  // Puts a place given in latitude and longitude into the form as north and east. If the plane has
  // no projection yet, this place becomes its tie point: with north 1000 and east 2000 already
  // typed it is tied to those numbers, with both fields empty to 0, 0.
  function takePlace(field: PointField, place: LatLon, label: string, heightM: number | undefined): void {
    if (!curvePlaneProjection()) {
      // What is typed ties the plane to the earth where nothing else does.
      const { north, east } = pointTexts(form, field)
      const typed = readPoint(form, field)
      // Only two blank coordinates count as nothing typed. A north without its east must stop
      // here, before the tie point is set, because every later conversion would build on that tie.
      if (typed === 'unreadable' || (!typed && (north + east).trim() !== '')) {
        showMessage(halfTyped, { kind: 'error' })
        return
      }
      const { northM, eastM } = typed ?? { northM: 0, eastM: 0 }
      setCurveTiePoint({ latDeg: place.latDeg, lonDeg: place.lonDeg, northM, eastM })
    }
    // Asked again, since the tie point set above may just have made a projection possible. If
    // there is still none, the form is left alone.
    const grid = curvePlaneProjection()?.toGrid(place)
    // Takes the newest form, not the one of the render that started this: picking from the saved
    // points is awaited, and the form may have changed meanwhile.
    if (grid) setForm((form) => withPoint(form, field, { label, ...grid, heightM }))
  }

  // Keeps the text, not a number, so that an entry in the middle of typing is not reformatted or
  // lost.
  const number = (field: NumberFieldName, label: Text) => (
    <CurveNumberField
      key={field}
      label={label}
      form={form}
      field={field}
      onChange={(text) => setForm({ ...form, typed: { ...form.typed, [field]: text } })}
    />
  )
  return (
    <Screen
      title={former ? tr('Edit Curve', 'ویرایش قوس') : tr('New Curve', 'قوس جدید')}
      footer={
        <ActionBar>
          <MainActionButton label={tr('Save', 'ذخیره')} busy={isSaving} onClick={() => void save()} />
        </ActionBar>
      }
    >
      <SectionCard>
        <TextRow
          title={tr('Spiral Name', 'نام قوس')}
          value={curve.name}
          onChange={(name) => change({ name })}
        />
        <ChoiceRow
          title={tr('Type', 'نوع')}
          value={curve.kind}
          items={Object.keys(curveElementTypeLabels) as CurveElementType[]}
          label={(kind) => curveElementTypeLabels[kind]}
          onChange={(kind) => change({ kind })}
        />
      </SectionCard>
      <FieldCard>
        {number(
          'startChainage',
          isCorner(curve)
            ? tr('Intersection Mileage', 'کیلومتراژ نقطه تقاطع')
            : tr('Start Mileage', 'کیلومتراژ شروع'),
        )}
        {inputs[curve.kind].map((input) => {
          // The fields appear in the order listed for the kind; a name without a case of its own
          // becomes a plain number field.
          switch (input) {
            case 'angleMode':
              return (
                <ShortChoice
                  key={input}
                  label={tr('Angle entry', 'ورود زاویه')}
                  value={form.angleMode}
                  choices={{ decimal: tr('Decimal °', 'درجه اعشاری'), dms: 'd.mmss' }}
                  onChange={(mode: AngleMode) => setForm(withAngleMode(form, mode))}
                />
              )
            case 'side':
              return (
                <ShortChoice
                  key={input}
                  label={tr('Direction', 'جهت')}
                  value={curve.turnsRight ? 'right' : 'left'}
                  choices={{ left: tr('Left', 'چپ'), right: tr('Right', 'راست') }}
                  onChange={(side) => change({ turnsRight: side === 'right' })}
                />
              )
            case 'azimuthSource':
              return (
                <ChoiceRow
                  key={input}
                  title={tr('Azimuth From', 'منبع آزیموت')}
                  value={curve.azimuthSource}
                  items={['azimuth', 'fromStartPoint'] as const}
                  label={(source) => azimuthSources[source]}
                  onChange={(azimuthSource) => change({ azimuthSource })}
                />
              )
            case 'startRadiusM':
            case 'endRadiusM':
              // Ticking or unticking clears the typed radius, so that an old number cannot come
              // back unnoticed when the end is made finite again.
              return (
                <ClothoidEnd
                  key={input}
                  isStraight={form.isStraight[input]}
                  onStraight={(isStraight) =>
                    setForm({
                      ...form,
                      typed: { ...form.typed, [input]: '' },
                      isStraight: { ...form.isStraight, [input]: isStraight },
                    })
                  }
                  label={fieldLabels[input]}
                >
                  {number(input, fieldLabels[input])}
                </ClothoidEnd>
              )
            case 'startAzimuthDeg':
              // A change of kind keeps the azimuth source. Without the test for a corner, a
              // clothoid chosen after "from start point" would lose its azimuth field, though it
              // has no other source.
              if (isCorner(curve) && curve.azimuthSource !== 'azimuth') return null
              return number(input, fieldLabels[input])
            case 'lengthM':
              return number(
                input,
                curve.kind === 'arcByLength' ? tr('Arc Length (m)', 'طول کمان (متر)') : fieldLabels[input],
              )
            default:
              return number(input, fieldLabels[input])
          }
        })}
      </FieldCard>
      {curve.kind === 'clothoid' && read && (
        <div>
          <Badge
            tone="primary"
            text={tr(`Shape: ${curveShapeLabel(read).en}`, `شکل: ${curveShapeLabel(read).fa}`)}
          />
        </div>
      )}
      {pointCards(curve).map(([field, title]) => (
        <CurvePointCard
          key={field}
          run={run}
          title={title}
          texts={pointTexts(form, field)}
          onChange={(texts) => setForm({ ...form, typedPoints: { ...form.typedPoints, [field]: texts } })}
          onPlace={(place, label, heightM) => takePlace(field, place, label, heightM)}
        />
      ))}
      {problem ? (
        <Notice kind="error" title={cannotCalculate} text={problem} />
      ) : (
        read && <GeometryCard curve={computeAlignmentCurve(read)} />
      )}
      <Typography variant="body2" color="textSecondary" sx={{ px: 1 }}>
        {t(tr('Elevations: ', 'ارتفاع‌ها: '))}
        {t(heightReferenceNames[siteHeightReference()])}
      </Typography>
    </Screen>
  )
}

const unreadable = tr('One of the fields holds no number.', 'یکی از فیلدها عدد نیست.')
const halfTyped = tr(
  'Type both coordinates of this place, or none.',
  'هر دو مختصات این مکان را وارد کنید، یا هیچ‌کدام.',
)
const notOnDisk = tr(
  'The curve could not be written to the storage. It is kept until the app is closed.',
  'قوس در حافظه نوشته نشد. تا بستن برنامه نگه داشته می‌شود.',
)

function confirmLeaving(): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Leave without saving?', 'بدون ذخیره خارج می‌شوید؟'),
    confirm: tr('Discard', 'صرف‌نظر'),
    danger: true,
  })
}

/** Fields stand on white, where they are seen in the sun. */
function FieldCard({ children }: { children: ReactNode }) {
  // The grid and its padding are set here once, so the fields need no margins of their own.
  return (
    <SectionCard>
      <Box sx={{ p: 1.5, display: 'grid', gap: 1.5 }}>{children}</Box>
    </SectionCard>
  )
}

/** A number of the element; an angle is repeated under its field in degrees, minutes and seconds. */
function CurveNumberField({
  label,
  form,
  field,
  onChange,
}: {
  label: Text
  form: CurveForm
  field: NumberFieldName
  onChange: (text: string) => void
}) {
  // The text is what the field shows, the value what it means in the present angle mode. An
  // undefined value raises the error under the field and leaves the repeated angle empty.
  const text = fieldText(form, field)
  const value = fieldValue(form, field)
  const isAngle = field === 'cornerAngleDeg' || field === 'startAzimuthDeg'
  // In decimal mode the line ends with the number at full length: 12.5 adds "12.500000°" behind
  // the degrees, minutes and seconds. In the other mode that part is left out.
  const decimal = form.angleMode === 'decimal' && value !== undefined ? `  ·  ${value.toFixed(6)}°` : ''
  const shown = value === undefined ? '' : `${formatDegreesDmsWithHemisphere(value)}${decimal}`
  return (
    <div>
      <NumberField
        label={label}
        value={text}
        signed={!field.includes('Radius')}
        onChange={onChange}
        error={
          value === undefined ? tr('Minutes and seconds go up to 59', 'دقیقه و ثانیه تا ۵۹ هستند') : undefined
        }
      />
      {isAngle && (
        <Typography variant="body2" color="textSecondary" dir="ltr" sx={{ px: 1.75, minHeight: 20 }}>
          {text.trim() === '' ? (form.angleMode === 'dms' ? 'd.mmssss' : '') : shown}
        </Typography>
      )}
    </div>
  )
}

/**
 * One end of a clothoid, either a radius or straight. A straight end replaces the number field
 * with a disabled one showing ∞; nothing is lost by that, because the text lives in the form and
 * not in the field.
 */
function ClothoidEnd({
  label,
  isStraight,
  onStraight,
  children,
}: {
  label: Text
  isStraight: boolean
  onStraight: (isStraight: boolean) => void
  children: ReactNode
}) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'flex-start', gap: 1 }}>
      <Box sx={{ flex: 1 }}>{isStraight ? <LtrField label={t(label)} value="∞" disabled /> : children}</Box>
      <FormControlLabel
        control={<Checkbox checked={isStraight} onChange={(event) => onStraight(event.target.checked)} />}
        label={t(tr('Infinite', 'بی‌نهایت'))}
        sx={{ minHeight: 56, mr: 0 }}
      />
    </Box>
  )
}

/**
 * Keeps no state: typed texts go up through `onChange`, and whole places through `onPlace`, where
 * they are converted to the plane. The two stay apart because a place arrives in latitude and
 * longitude, which these fields cannot show.
 */
function CurvePointCard({
  run,
  title,
  texts,
  onChange,
  onPlace,
}: {
  run: GuidanceRun
  title: Text
  texts: PointTexts
  onChange: (texts: PointTexts) => void
  /**
   * The label is the name of a picked point, and empty for a position from the receiver.
   */
  onPlace: (place: LatLon, label: string, heightM: number | undefined) => void
}) {
  function fromReceiver(): void {
    // Asks for the position at the moment of the press. Where there is none, the obstacle is told
    // if the run knows one, and otherwise that a position is awaited.
    const { epoch, obstacle } = run.now()
    if (!epoch) showMessage(obstacle ?? tr('Waiting for a position...', 'در انتظار موقعیت...'))
    else {
      // The height already typed stands in where the epoch has none in the site's height
      // reference, so taking a position need not cost the surveyor that entry.
      const typedM = readTypedCoordinate(texts.height) ?? undefined
      onPlace(epoch, '', heightIn(siteHeightReference(), epoch) ?? typedM)
    }
  }

  async function fromDatabase(): Promise<void> {
    // The picker opens only if there are saved points. Leaving it without a choice gives undefined
    // too, and then the card stays as it was.
    const point = (await hasSavedPoints()) ? await pickSurveyPointListEntry() : undefined
    if (!point) return
    // The geoid separation comes from the last epoch, if there has been one, as it links
    // ellipsoidal heights to those above the geoid. Unlike with the receiver, no typed height
    // stands in.
    const heightM = heightIn(siteHeightReference(), point, lastEpoch.value?.geoidSeparationM)
    onPlace(point, point.name, heightM)
  }

  // Hands up all three texts with one replaced, since the parent stores a point's texts as a
  // whole.
  const field = (key: keyof PointTexts, label: Text) => (
    <NumberField
      label={label}
      value={texts[key]}
      signed
      coordinate
      onChange={(text) => onChange({ ...texts, [key]: text })}
    />
  )
  return (
    <SectionCard
      title={title}
      action={
        <>
          <IconAction
            icon={LibraryBooksOutlined}
            label={tr('Pick from the point database', 'انتخاب از پایگاه نقاط')}
            color="primary"
            onClick={() => void fromDatabase()}
          />
          <IconAction
            icon={MyLocation}
            label={tr('Use current position', 'استفاده از موقعیت فعلی')}
            color="primary"
            onClick={fromReceiver}
          />
        </>
      }
    >
      <Box
        sx={{
          p: 1.5,
          display: 'grid',
          gap: 1.5,
          gridTemplateColumns: 'repeat(auto-fit, minmax(150px, 1fr))',
        }}
      >
        {field('north', tr('North (m)', 'شمال (متر)'))}
        {field('east', tr('East (m)', 'شرق (متر)'))}
        {field('height', tr('Elevation (m)', 'ارتفاع (متر)'))}
      </Box>
    </SectionCard>
  )
}

/** What comes of the typed element. */
function GeometryCard({ curve }: { curve: ComputedCurve }) {
  const t = useText()
  // The values are those of the computed curve; nothing is read from the typed texts here, so the
  // card cannot disagree with the layout.
  const { definition, startChainage, lengthM, tangentLengthM, externalDistanceM, shiftM, keyPoints } = curve
  // The two control characters isolate the value as left to right, so that number and unit keep
  // their order within Persian text. 12.3456 gives "12.346 m".
  const metres = (value: number, decimals = 3) => `\u2066${value.toFixed(decimals)} m\u2069`
  // The end is the start plus the length: a curve from 100 m that is 50 m long runs to 150 m. One
  // isolate spans both chainages and the arrow, or a right-to-left line could swap them.
  const range = `\u2066${formatChainage(startChainage)}  →  ${formatChainage(startChainage + lengthM)}\u2069`
  // A shift of 0 gets no row, and a positive one is shown to four decimals. The key points use
  // their labels as React keys, so the labels within one curve have to differ.
  return (
    <SectionCard title={tr('Geometry', 'هندسه')}>
      <ValueRow title={tr('Chainage', 'کیلومتراژ')} value={range} />
      <ValueRow title={tr('Length L', 'طول L')} value={metres(lengthM)} />
      {isCorner(definition) && <ValueRow title={tr('Tangent T', 'مماس T')} value={metres(tangentLengthM)} />}
      {isCorner(definition) && (
        <ValueRow title={tr('External E', 'فاصله خارجی E')} value={metres(externalDistanceM)} />
      )}
      {shiftM > 0 && <ValueRow title={tr('Shift p', 'انتقال p')} value={metres(shiftM, 4)} />}
      <Box sx={{ px: 1.75, py: 1.25 }}>
        <Typography variant="subtitle1">{t(tr('Key Points', 'نقاط کلیدی'))}</Typography>
        {keyPoints.map(({ label, chainage, point }) => (
          <Box key={label} dir="ltr" sx={{ display: 'flex', flexWrap: 'wrap', columnGap: 1.5 }}>
            <Box component="span" sx={{ width: 32, fontWeight: 700 }}>
              {label}
            </Box>
            <span>{formatChainage(chainage)}</span>
            <Typography component="span" variant="body2" color="textSecondary">
              {point.northM.toFixed(6)}, {point.eastM.toFixed(6)}
            </Typography>
          </Box>
        ))}
      </Box>
    </SectionCard>
  )
}
