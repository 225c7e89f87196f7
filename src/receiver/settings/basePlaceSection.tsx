/*
 * Builds the form section in which the coordinates of a base are typed, filled by a button or
 * removed. The section keeps no values of its own: it is built from the form's values, and each
 * button or row hands its change to the form control. Points from the library and the map go
 * through `pickedBasePlace`, which decides whether their height may be taken. All three sources
 * then end in one function that changes the form and tells the user what is still to be entered.
 */
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import MapOutlined from '@mui/icons-material/MapOutlined'
import MyLocation from '@mui/icons-material/MyLocation'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { openMapPointPicker, pickSurveyPointListEntry } from '../../map/pointPickers.tsx'
import { loadSurveyPointsFromDatabase, surveyPointList } from '../../project/pointStore.ts'
import { livePosition } from '../link/epochs.ts'
import { type BasePlace, pickedBasePlace } from './basePlace.ts'
import type { FormControl, Row, Section } from './settingsForm.ts'

const title = tr('Base Coordinates', 'مختصات بیس')

/**
 * The entered coordinates of a base, with buttons that fill them. All have to be there before it starts, or none where
 * that is possible. `more` are rows for what is added to the height.
 */
export function basePlaceSection<V extends BasePlace>(
  values: V,
  control: FormControl<V>,
  {
    more = [],
    note,
    mayBeEmpty,
  }: { more?: readonly Row<BasePlace>[]; note?: Text; mayBeEmpty?: boolean } = {},
): Section<V> {
  // The height counts too: with 1170 entered and no latitude or longitude, the section is not
  // empty, so all three values are required.
  const isEmpty = values.lat === undefined && values.lon === undefined && values.alt === undefined
  // Gives a row the text to show when its value is missing, or undefined where the whole section
  // may stay blank. A single entered value turns the requirement on for all three, so no half
  // place passes.
  const required = (text: Text): Text | undefined => (mayBeEmpty && isEmpty ? undefined : text)
  const rows: Row<BasePlace>[] = [
    {
      kind: 'number',
      key: 'lat',
      title: tr('Latitude', 'عرض جغرافیایی'),
      decimals: 8,
      unit: '°',
      min: -90,
      max: 90,
      required: required(tr('Enter the latitude of the base', 'عرض جغرافیایی بیس را وارد کنید')),
    },
    {
      kind: 'number',
      key: 'lon',
      title: tr('Longitude', 'طول جغرافیایی'),
      decimals: 8,
      unit: '°',
      min: -180,
      max: 180,
      required: required(tr('Enter the longitude of the base', 'طول جغرافیایی بیس را وارد کنید')),
    },
    {
      kind: 'number',
      key: 'alt',
      title: tr('Altitude', 'ارتفاع'),
      subtitle: tr('Above the ellipsoid', 'از سطح بیضوی'),
      decimals: 4,
      unit: 'm',
      min: -1000,
      max: 9000,
      required: required(tr('Enter the height above the ellipsoid', 'ارتفاع از سطح بیضوی را وارد کنید')),
    },
    ...more,
  ]
  // Those of the last site would go out with every other way of starting, too.
  if (mayBeEmpty && !isEmpty) {
    rows.push({
      kind: 'value',
      key: 'noPlace',
      title: tr('Remove the coordinates', 'حذف مختصات'),
      // All three go in one change, so that no part of the old place stays behind. `antennaH` is
      // not among them.
      onTap: () =>
        (control as FormControl<BasePlace>).change({ lat: undefined, lon: undefined, alt: undefined }),
    })
  }
  // A page with more values has these rows too.
  return {
    title,
    note,
    rows: rows as Row<V>[],
    content: <BasePlaceButtons values={values} control={control} />,
  }
}

function BasePlaceButtons({ values, control }: { values: BasePlace; control: FormControl<BasePlace> }) {
  const t = useText()

  function fill(place: BasePlace, name = ''): void {
    // A place without a height still carries `alt` as undefined, which takes away a height that
    // was entered for another place.
    control.change(place)
    const from = name.trim()
    const filled = from
      ? tr(`Base coordinates filled from ${from}`, `مختصات بیس از «${from}» پر شد`)
      : tr('Base coordinates filled from the picked position', 'مختصات بیس از موقعیت انتخاب‌شده پر شد')
    // A missing height takes precedence over naming the source, since the user still has to act on
    // it.
    showMessage(
      place.alt === undefined
        ? tr('Latitude and longitude filled — enter the height', 'عرض و طول پر شد — ارتفاع را وارد کنید')
        : filled,
    )
  }

  async function fromLibrary(): Promise<void> {
    // Has to be awaited before the list is looked at; a list that is not loaded yet would pass for
    // a project without points.
    await loadSurveyPointsFromDatabase()
    if (surveyPointList.value.length === 0) {
      return showMessage(
        tr('No recorded points in this project yet', 'هنوز نقطه‌ای در این پروژه ثبت نشده است'),
      )
    }
    const point = await pickSurveyPointListEntry()
    if (point) fill(pickedBasePlace(point), point.name)
  }

  async function fromMap(): Promise<void> {
    const { lat, lon } = values
    // The map begins at the entered coordinates only when both are there; with just a latitude it
    // begins at the live position, which may be undefined as well.
    const start = lat === undefined || lon === undefined ? livePosition.value : { latDeg: lat, lonDeg: lon }
    const point = await openMapPointPicker(title, start)
    if (point) fill(pickedBasePlace(point), point.name)
  }

  function fromReceiver(): void {
    const here = livePosition.value
    // Only latitude and longitude are taken from the receiver, so this way always ends with the
    // request to enter the height.
    if (here) fill({ lat: here.latDeg, lon: here.lonDeg, alt: undefined })
    else
      showMessage(tr('No current position from the receiver', 'گیرنده موقعیت فعلی ندارد'), { kind: 'error' })
  }

  // The English labels serve as keys of the buttons below and have to differ from each other.
  const sources = [
    { icon: <LibraryBooksOutlined />, label: tr('Library', 'کتابخانه'), run: fromLibrary },
    { icon: <MapOutlined />, label: tr('Map', 'نقشه'), run: fromMap },
    { icon: <MyLocation />, label: tr('Current', 'فعلی'), run: fromReceiver },
  ]
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 1 }}>
      {sources.map(({ icon, label, run }) => (
        <Button
          key={label.en}
          variant="outlined"
          startIcon={icon}
          onClick={() => void run()}
          sx={{ px: 1, minHeight: 48 }}
        >
          {t(label)}
        </Button>
      ))}
    </Box>
  )
}
