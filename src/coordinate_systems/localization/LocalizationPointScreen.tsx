/*
 * Edits one control point as a form of typed texts and closes with the finished point, or with
 * nothing when it is left. The known and the measured half can each be typed or filled from
 * another point, and a note about such a source stays under its half until a value there is typed
 * over. All changes run through state updates that merge into the latest form, because picking and
 * measuring take time. Saving reads the texts, checks them, compares the point with the rest of
 * the working set and then closes.
 */
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import Box from '@mui/material/Box'
import { type ReactNode, useState } from 'react'
import { confirmDiscard } from '../../app/confirmDiscard.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { readTypedNumber } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { NumberField } from '../../app/ui/NumberField.tsx'
import { SwitchRow, TextRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { type LatLon, wrappedPosition } from '../../geodesy/coordinates.ts'
import type { SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import { siteCalibrationLibrary } from '../../geodesy/siteCalibrationLibrary.ts'
import { PointSourceButtons } from '../../map/PointSourceButtons.tsx'
import type { SourcePoint } from '../../map/sourcePoint.ts'
import { openMeasurePointSheet } from '../../survey/averaged_sheet/MeasurePointSheet.tsx'
import {
  type ControlPointForm,
  confirmFarPoint,
  controlPointForm,
  knownHalfOf,
  measuredHalfOf,
  readControlPoint,
} from './controlPointForm.ts'

/**
 * These two titles serve as card headings and also as the titles of the map picker, and the second
 * one of the measuring sheet.
 */
const KNOWN = tr('Known point (local grid)', 'نقطه معلوم (مختصات محلی)')
const MEASURED = tr('GNSS measured point', 'نقطه اندازه‌گیری‌شده GNSS')

/** A control point: what is known of it, and what GNSS measured there. Closes with it; the caller stores it. */
export default function LocalizationPointScreen({
  args: { point: edited },
  close,
}: ScreenProps<{ point?: SiteCalibrationPoint }, SiteCalibrationPoint>) {
  // Built once, when the screen opens, and then kept as the state to compare with. Working it out
  // again on later renders could shift what counts as changed.
  const [initial] = useState(() => controlPointForm(edited))
  const [form, setForm] = useState(initial)
  const [notes, setNotes] = useState<{ known?: Text; measured?: Text }>({})
  // Comparing the JSON works because merging fields into the form keeps its keys in their order. A
  // value typed and then put back counts as unchanged, so leaving asks nothing.
  const isChanged = JSON.stringify(form) !== JSON.stringify(initial)
  useBackGuard(isChanged ? confirmDiscard : undefined)

  /** Something may have been typed while a point was picked or measured. */
  const change = (fields: Partial<ControlPointForm>) => setForm((latest) => ({ ...latest, ...fields }))
  // The coordinates of the source replace what stands in the form, but its name is taken only
  // where the name is blank: "BM1" stays, "  " is replaced. A source without a name leaves an
  // empty text there.
  const fill = (fields: Partial<ControlPointForm>, { name = '' }: SourcePoint) =>
    setForm((latest) => ({ ...latest, ...fields, name: latest.name.trim() === '' ? name : latest.name }))

  // Known coordinates need the project's grid. Without one there is nothing to fill in, so the
  // function stops before it touches the form or its note.
  function fillKnown(source: SourcePoint): void {
    const filled = knownHalfOf(source)
    if (!filled) {
      showMessage(
        tr(
          "Set the project's coordinate system first — there is no grid to read coordinates from",
          'ابتدا سیستم مختصات پروژه را تنظیم کنید — شبکه‌ای برای خواندن مختصات وجود ندارد',
        ),
        { kind: 'error' },
      )
      return
    }
    fill(filled.fields, source)
    // Set even when the new source has no note, which clears the one left by an earlier source.
    setNotes((latest) => ({ ...latest, known: filled.note }))
  }

  function fillMeasured(source: SourcePoint): void {
    const { fields, note } = measuredHalfOf(source)
    fill(fields, source)
    setNotes((latest) => ({ ...latest, measured: note }))
  }

  // The sheet reports its height as ellipsoidalHeightM, while a source point carries heightM, so
  // it is copied over. If the sheet is closed without a result, undefined is passed on as it is.
  async function measure(): Promise<SourcePoint | undefined> {
    const measured = await openMeasurePointSheet({ title: MEASURED, name: form.name.trim() })
    return measured && { ...measured, heightM: measured.ellipsoidalHeightM }
  }

  // Opens the map where the typed position lies. Checking the type instead of the truth lets 0
  // through: "0" and "51" are a place on the equator, whereas an empty or unreadable field gives
  // no start at all.
  function mapStart(): LatLon | undefined {
    const [latDeg, lonDeg] = [form.lat, form.lon].map(readTypedNumber)
    return typeof latDeg === 'number' && typeof lonDeg === 'number'
      ? wrappedPosition({ latDeg, lonDeg })
      : undefined
  }

  // A text that cannot be read ends in a message and leaves the screen open with everything typed
  // still in it.
  async function save(): Promise<void> {
    const read = readControlPoint(form, edited)
    if ('problem' in read) {
      showMessage(read.problem, { kind: 'error' })
      return
    }
    // When editing, the working set still holds the former version of this point. Left in, it
    // would be compared with itself.
    const others = siteCalibrationLibrary.workingSetPoints.filter(({ id }) => id !== read.point.id)
    // Declining the question keeps the screen open, so the coordinates can be corrected.
    if (await confirmFarPoint(read.point, others)) close(read.point)
  }

  // Builds one number field. The half says whose note a change clears, the key which text of the
  // form it edits; latitude and longitude go without the unit and the coordinate setting that the
  // metric fields have.
  const field = (
    half: keyof typeof notes,
    key: 'north' | 'east' | 'elevation' | 'lat' | 'lon' | 'height',
    label: Text,
  ) => (
    <NumberField
      label={label}
      value={form[key]}
      signed
      coordinate={key !== 'lat' && key !== 'lon'}
      unit={key === 'lat' || key === 'lon' ? undefined : 'm'}
      onChange={(text) => {
        // The text is stored as typed and read as a number only on saving or for the map, so a
        // half-typed value such as "-" can stand.
        change({ [key]: text })
        // The note spoke of a picked or measured source, which no longer holds once a value of
        // that half is typed by hand.
        setNotes({ ...notes, [half]: undefined })
      }}
    />
  )

  return (
    <Screen
      title={edited ? tr('Edit Point', 'ویرایش نقطه') : tr('Add Point', 'افزودن نقطه')}
      footer={
        <ActionBar>
          <MainActionButton icon={SaveOutlined} label={tr('Save', 'ذخیره')} onClick={() => void save()} />
        </ActionBar>
      }
    >
      <SectionCard>
        <TextRow
          title={tr('Point name', 'نام نقطه')}
          value={form.name}
          onChange={(name) => change({ name })}
        />
      </SectionCard>
      <Half title={KNOWN} note={notes.known}>
        <SideBySide>
          {field('known', 'north', tr('Northing (N)', 'شمالی (N)'))}
          {field('known', 'east', tr('Easting (E)', 'شرقی (E)'))}
        </SideBySide>
        {field('known', 'elevation', tr('Elevation', 'ارتفاع'))}
        <PointSourceButtons mapTitle={KNOWN} onPoint={fillKnown} />
      </Half>
      <Half title={MEASURED} note={notes.measured}>
        <SideBySide>
          {field('measured', 'lat', tr('Latitude', 'عرض جغرافیایی'))}
          {field('measured', 'lon', tr('Longitude', 'طول جغرافیایی'))}
        </SideBySide>
        {field('measured', 'height', tr('Ellipsoidal height (h)', 'ارتفاع بیضوی (h)'))}
        <PointSourceButtons
          measure={measure}
          mapTitle={MEASURED}
          mapStart={mapStart}
          onPoint={fillMeasured}
        />
      </Half>
      <SectionCard>
        <SwitchRow
          title={tr('Use in horizontal localization', 'استفاده در محلی‌سازی افقی')}
          value={form.use_h}
          onChange={(use_h) => change({ use_h })}
        />
        <SwitchRow
          title={tr('Use in vertical localization', 'استفاده در محلی‌سازی ارتفاعی')}
          value={form.use_v}
          onChange={(use_v) => change({ use_v })}
        />
      </SectionCard>
    </Screen>
  )
}

function Half({ title, note, children }: { title: Text; note?: Text; children: ReactNode }) {
  return (
    <SectionCard title={title}>
      <Box sx={{ display: 'grid', gap: 1.5, p: 1.5 }}>
        {children}
        {note && <Notice kind="warning" text={note} />}
      </Box>
    </SectionCard>
  )
}

/** Where both fit with all their digits. */
function SideBySide({ children }: { children: ReactNode }) {
  // Two columns need 344 px and the gap between them; on anything narrower the second field moves
  // below the first.
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(172px, 1fr))', gap: 1.5 }}>
      {children}
    </Box>
  )
}
