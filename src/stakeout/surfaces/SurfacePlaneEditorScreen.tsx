/*
 * Builds a plane surface from typed, measured or picked points and stores it in the surface
 * library. The form holds the fields as text, and readPlaneForm turns that text into a plane on
 * each render, so the preview at the bottom and the save step judge the same value. The point
 * cards keep no state of their own: they hand a changed point up, and the screen puts it into a
 * new form object. Saving either updates the given record or adds a new one, and the screen closes
 * only when the library reports success.
 */
import Box from '@mui/material/Box'
import { useState } from 'react'
import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { fixedText } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard, SettingsHintText } from '../../app/ui/cards.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { NumberField } from '../../app/ui/NumberField.tsx'
import { TextRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { activeGridConverter, gridConverterToGrid } from '../../geodesy/gridConverter.ts'
import { PointSourceButtons } from '../../map/PointSourceButtons.tsx'
import type { SourcePoint } from '../../map/sourcePoint.ts'
import { lastEpoch } from '../../receiver/link/epochs.ts'
import { openMeasurePointSheet } from '../../survey/averaged_sheet/MeasurePointSheet.tsx'
import {
  type HeightReference,
  heightIn,
  heightReferenceNames,
  measuredHeightIn,
  siteHeightReference,
} from '../../survey/heights.ts'
import { newPlaneForm, type PlaneForm, readPlaneForm } from './planeForm.ts'
import { addSurface, type SavedSurface, updateSurface } from './surfaceLibrary.ts'
import { distanceBesideLine, isPlaneDegenerate, type SurfacePlane, slopesOfPlane } from './surfacePlane.ts'

/**
 * Ordered by number of points: the screen reads hints[pointCount - 1], so a plane through two
 * points gets the second text. The order has to stay as it is.
 */
const hints: Text[] = [
  tr(
    'Type the slope along an azimuth and across it, or leave both at 0 for a level pad.',
    'شیب در امتداد یک آزیموت و عرضی آن را وارد کنید، یا هر دو را صفر بگذارید تا تراز باشد.',
  ),
  tr(
    'The azimuth and slope along come from the two points. Type the slope across.',
    'آزیموت و شیب در امتداد از دو نقطه می‌آید. شیب عرضی را وارد کنید.',
  ),
  tr('The plane passes through all three points.', 'صفحه از هر سه نقطه می‌گذرد.'),
]
/**
 * Used both as the error on saving and as the notice below the form, so the two places say the
 * same.
 */
const fillIn = tr(
  'Fill in every point: northing, easting and elevation',
  'همه نقاط را پر کنید: شمالی، شرقی و ارتفاع',
)
const noPlane = tr(
  'These points do not define a plane — move one off the line',
  'این نقاط صفحه‌ای تعریف نمی‌کنند — یکی را از خط دور کنید',
)

/** So near the line through the others, a centimetre of height tilts the plane by half a metre in a hundred. */
const NEARLY_A_LINE_M = 2

/** Enters a plane through one to three points, and shows what comes of it while one types. */
export default function SurfacePlaneEditorScreen({
  args: { pointCount, surface },
  close,
}: ScreenProps<{ pointCount: number; surface?: SavedSurface }>) {
  // The initializer runs once, on the first render. The form object it makes is kept unchanged as
  // the mark that later edits are compared with.
  const [first] = useState(() => newPlaneForm(pointCount, surface?.name, surface?.plane))
  const [form, setForm] = useState(first)
  const [isSaving, setSaving] = useState(false)
  // An existing plane keeps the reference its heights were entered in; a new one takes that of the
  // site. The point cards convert measured and picked heights to it, and addSurface stores it with
  // the plane.
  const reference = surface?.heightReference ?? siteHeightReference()
  // The comparison is by identity, not by content. Each edit makes a new form object, so typing a
  // character and deleting it again still asks before leaving. Changing the form in place would
  // leave the guard off.
  useBackGuard(form === first ? undefined : confirmLeaving)
  const plane = readPlaneForm(form)

  async function save(): Promise<void> {
    const name = form.name.trim()
    // The first failing check gives the message: name, then fields, then geometry.
    // isPlaneDegenerate needs a plane, so it has to come after the test for a missing one.
    const problem =
      name === ''
        ? tr('Give the surface a name', 'برای سطح نام بگذارید')
        : !plane
          ? fillIn
          : isPlaneDegenerate(plane)
            ? noPlane
            : undefined
    // Returns before the button is marked busy, so a refused form stays open as it was typed.
    if (problem) return showMessage(problem, { kind: 'error' })
    setSaving(true)
    // The spread carries over what the editor doesn't show, such as the id and the height
    // reference, and only name and plane are replaced. A new plane has no source file, hence the
    // blank source fields.
    const isSaved = await (surface
      ? updateSurface({ ...surface, name, plane })
      : addSurface({
          name,
          kind: 'plane',
          plane,
          heightReference: reference,
          sourceName: '',
          surfaceName: '',
        }))
    // Cleared before the outcome is looked at: after a refused save the screen stays open with its
    // values, and Save can be pressed again.
    setSaving(false)
    if (isSaved) close()
    else showMessage(tr('The library could not be saved.', 'کتابخانه ذخیره نشد.'), { kind: 'error' })
  }

  // Makes a field for one of the form's plain numbers. The text is stored just as typed, and
  // reading it as a number is left to readPlaneForm. The radius is the one field here that takes
  // no sign.
  const number = (field: 'azimuth' | 'along' | 'across' | 'radius', label: Text) => (
    <NumberField
      label={label}
      value={form[field]}
      signed={field !== 'radius'}
      onChange={(text) => setForm({ ...form, [field]: text })}
    />
  )
  // The number of points decides which slopes are typed: one point asks for azimuth, slope along
  // and slope across, two points for the slope across, three for none of them. The radius is asked
  // for in each case. Points are replaced through the updating form of setForm, since a
  // measurement may end long after the render that started it, and with() copies the array so that
  // the first form stays untouched.
  return (
    <Screen
      title={surface ? tr('Edit plane', 'ویرایش صفحه') : tr('New plane', 'صفحه جدید')}
      footer={
        <ActionBar>
          <MainActionButton label={tr('Save', 'ذخیره')} busy={isSaving} onClick={() => void save()} />
        </ActionBar>
      }
    >
      <SectionCard note={hints[pointCount - 1]}>
        <TextRow
          title={tr('Surface name', 'نام سطح')}
          value={form.name}
          onChange={(name) => setForm({ ...form, name })}
        />
      </SectionCard>
      {form.points.map((point, index) => (
        <PlanePointCard
          key={index}
          number={index + 1}
          reference={reference}
          point={point}
          onChange={(next) => setForm((form) => ({ ...form, points: form.points.with(index, next) }))}
        />
      ))}
      <SectionCard>
        <Box sx={{ p: 1.5, display: 'grid', gap: 1.5 }}>
          {pointCount === 1 && number('azimuth', tr('Azimuth (°)', 'آزیموت (°)'))}
          {pointCount === 1 && number('along', tr('Slope along (%)', 'شیب در امتداد (٪)'))}
          {pointCount < 3 && number('across', tr('Slope across (%)', 'شیب عرضی (٪)'))}
          {number('radius', tr('Area radius (m)', 'شعاع ناحیه (m)'))}
          <SettingsHintText
            text={tr(
              'How far the surface extends around the points; beyond it the stakeout says out of surface.',
              'گستره سطح پیرامون نقاط؛ بیرون از آن، پیاده‌سازی «خارج از سطح» می‌گوید.',
            )}
          />
        </Box>
      </SectionCard>
      <ResultingPlane plane={plane} />
    </Screen>
  )
}

function confirmLeaving(): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Leave without saving?', 'بدون ذخیره خارج می‌شوید؟'),
    confirm: tr('Discard', 'صرف‌نظر'),
    danger: true,
  })
}

/**
 * One point of the plane. Typing changes a single field, while measuring or picking goes through
 * fill, which hands up all three together.
 */
function PlanePointCard({
  number,
  reference,
  point,
  onChange,
}: {
  number: number
  reference: HeightReference
  point: PlaneForm['points'][number]
  onChange: (point: PlaneForm['points'][number]) => void
}) {
  const title = tr(`Point ${number}`, `نقطه ${number}`)

  function fill(source: SourcePoint): void {
    // Read at the moment of filling, so a coordinate system set since the card was drawn already
    // counts.
    const grid = activeGridConverter()
    if (!grid) {
      showMessage(
        tr(
          "Set the project's coordinate system first — there is no grid to read coordinates from",
          'ابتدا سیستم مختصات پروژه را تنظیم کنید — شبکه‌ای برای خواندن مختصات وجود ندارد',
        ),
        { kind: 'error' },
      )
      // Nothing has been handed up yet, so the fields keep what they held.
      return
    }
    const { northM, eastM } = gridConverterToGrid(grid, source)
    // A mere place of the map leaves the typed height; another point's would be wrong for a point that has none.
    const isPlace = source.name === undefined
    // Example: with 12.5 typed as height, tapping an unnamed place on the map changes northing and
    // easting and leaves 12.5, whereas a named point brings its own height.
    const height = isPlace ? point.height : fixedText(source.heightM, 3)
    // Rounded to millimetres: a northing of 4512.34567 becomes the text 4512.346. The plane is
    // then computed from this text, not from the finer value.
    onChange({ north: northM.toFixed(3), east: eastM.toFixed(3), height })
  }

  async function measure(): Promise<SourcePoint | undefined> {
    // Without a measurement the empty result is passed on as it is, and no height is worked out.
    const measured = await openMeasurePointSheet({ title, saveKey: 'measure_point_save_surface' })
    // The height comes last so that it overrides the measured one with the height in this plane's
    // reference. Heights counted from different references would otherwise mix in one plane and
    // tilt it.
    return measured && { ...measured, heightM: measuredHeightIn(reference, measured) }
  }

  const field = (key: keyof PlaneForm['points'][number], label: Text) => (
    <NumberField
      label={label}
      value={point[key]}
      signed
      coordinate
      onChange={(text) => onChange({ ...point, [key]: text })}
    />
  )
  // The cast gives access to both languages, because the name is set into the middle of a label
  // that is itself written in both.
  const name = heightReferenceNames[reference] as { en: string; fa: string }
  return (
    <SectionCard title={title}>
      <Box sx={{ p: 1.5, display: 'grid', gap: 1.5 }}>
        <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(172px, 1fr))', gap: 1 }}>
          {field('north', tr('Northing (N)', 'شمالی (N)'))}
          {field('east', tr('Easting (E)', 'شرقی (E)'))}
        </Box>
        {field('height', tr(`Elevation (${name.en})`, `ارتفاع (${name.fa})`))}
        <PointSourceButtons
          measure={measure}
          heightOf={(entry) => heightIn(reference, entry, lastEpoch.value?.geoidSeparationM)}
          mapTitle={title}
          onPoint={fill}
        />
      </Box>
    </SectionCard>
  )
}

/**
 * Shows one of three things: a request to fill in the points, an error for points without a plane,
 * or the slopes.
 */
function ResultingPlane({ plane }: { plane: SurfacePlane | undefined }) {
  if (!plane) return <Notice text={fillIn} />
  // Has to come before the slopes are taken: points on one line fix no single plane, so there
  // would be no slope to show.
  if (isPlaneDegenerate(plane)) return <Notice kind="error" text={noPlane} />
  // The slopes are ratios and are shown in percent: 0.025 appears as 2.500.
  const { azimuthDeg, slopeAlong, slopeAcross } = slopesOfPlane(plane)
  // May be undefined, and then no warning is shown. The limit itself is not included: 1.40 m
  // warns, 2.00 m does not.
  const besideM = distanceBesideLine(plane)
  return (
    <>
      <SectionCard title={tr('Resulting plane', 'صفحه حاصل')}>
        <ValueRow title={tr('Azimuth (°)', 'آزیموت (°)')} value={azimuthDeg.toFixed(3)} />
        <ValueRow title={tr('Slope along (%)', 'شیب در امتداد (٪)')} value={(100 * slopeAlong).toFixed(3)} />
        <ValueRow title={tr('Slope across (%)', 'شیب عرضی (٪)')} value={(100 * slopeAcross).toFixed(3)} />
      </SectionCard>
      {besideM !== undefined && besideM < NEARLY_A_LINE_M && (
        <Notice
          kind="warning"
          text={tr(
            `The third point lies only ${besideM.toFixed(2)} m beside the line through the others: a small error of its height tilts the whole plane.`,
            `نقطه سوم تنها ${besideM.toFixed(2)} متر با خط دو نقطه دیگر فاصله دارد: خطای کوچکی در ارتفاع آن، کل صفحه را کج می‌کند.`,
          )}
        />
      )}
    </>
  )
}
