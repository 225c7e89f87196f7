/*
 * Turns a photo and the point it belongs to into labelled text rows for display. photoPlaceTiles
 * gives a fixed set of three tiles and fills gaps with a dash, while photoDetailSections gives
 * titled sections and drops coordinate and quality rows that have no value. Both choose the label
 * of a height by whether the point's type belongs to the Survey group, because the same stored
 * field is named differently for points that weren't surveyed.
 */
import { fixedStoredText, fixedText, formatByteSize } from '../../app/numbers.ts'
import { ltrText, type Text, tr } from '../../app/texts.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'
import type { ProjectPhoto } from '../../project/photos.ts'
import { pointTypeGroup } from '../../project/pointTypes.ts'

/**
 * The value is finished text, already rounded and formatted. An empty string means unknown, which
 * is what the filter in photoDetailSections relies on.
 */
export interface DetailRow {
  label: Text
  value: string
}

/** Easting, northing and height of the point that a photo shows. The label says which height it is. */
export function photoPlaceTiles({ point, grid }: ProjectPhoto): DetailRow[] {
  // The orthometric height wins whenever it's stored. With altitude "1250.4" and an empty
  // orthometric height this is false and the altitude is shown under its own label. With neither,
  // or without a point, it stays true and the tile reads ELEVATION with a dash.
  const isAboveGeoid = !point?.altitude || point.orthometric_height !== ''
  const height = isAboveGeoid ? point?.orthometric_height : point.altitude
  return [
    { label: tr('EASTING', 'طول (E)'), value: fixedText(grid?.eastM, 3) || '—' },
    { label: tr('NORTHING', 'عرض (N)'), value: fixedText(grid?.northM, 3) || '—' },
    {
      label: isAboveGeoid
        ? tr('ELEVATION', 'ارتفاع')
        : pointTypeGroup(point.type) === 'Survey'
          ? tr('ELLIPSOID HEIGHT', 'ارتفاع بیضوی')
          : tr('HEIGHT AS GIVEN', 'ارتفاع واردشده'),
      value: fixedStoredText(height ?? '', 3) || '—',
    },
  ]
}

/** All that is known of a photo's point and file. */
export function photoDetailSections(
  projectName: string,
  { point, grid, zone, fileName, size }: ProjectPhoto,
): { title: Text; rows: DetailRow[] }[] {
  // Without a point there are no sections at all, not even the one about the file.
  if (!point) return []
  // The no-break space keeps the zone label on one line, and ltrText wraps the brackets so that
  // they can stand inside a Persian label too.
  const frame = zone ? ` ${ltrText(`(${utmZoneLabel(zone).replace(' ', '\u00a0')})`)}` : ''
  const isSurveyed = pointTypeGroup(point.type) === 'Survey'
  // Used and visible satellites, such as "12 / 20", or "12" alone if the second is empty. The row
  // below also needs satellite_number, so a count in view by itself isn't shown.
  const satellites = [point.satellite_number, point.sats_in_view].filter((count) => count !== '').join(' / ')
  // Used for the first two sections only; the file section keeps its rows even when a value is
  // empty.
  const known = (rows: DetailRow[]) => rows.filter(({ value }) => value !== '')
  return [
    {
      title: tr('Coordinates', 'مختصات'),
      rows: known([
        { label: tr('Latitude', 'عرض جغرافیایی'), value: fixedText(point.latDeg, 8) },
        { label: tr('Longitude', 'طول جغرافیایی'), value: fixedText(point.lonDeg, 8) },
        {
          label: tr(`Easting / Northing${frame}`, `طول / عرض${frame}`),
          value: grid ? `${fixedText(grid.eastM, 3)}  /  ${fixedText(grid.northM, 3)}` : '',
        },
        {
          label: isSurveyed
            ? tr('Ellipsoid height', 'ارتفاع بیضوی')
            : tr('Height as given', 'ارتفاع واردشده'),
          value: fixedStoredText(point.altitude, 3),
        },
        {
          label: tr('Orthometric height', 'ارتفاع ارتومتریک'),
          value: fixedStoredText(point.orthometric_height, 3),
        },
        { label: tr('Geoid height', 'ارتفاع ژئوئید'), value: fixedStoredText(point.geoid_height, 3) },
        { label: tr('Antenna height', 'ارتفاع آنتن'), value: fixedStoredText(point.antenna_height, 3) },
      ]),
    },
    {
      title: tr('Quality', 'کیفیت'),
      rows: known([
        { label: tr('Solution', 'نوع جواب'), value: point.stat },
        { label: tr('Satellites', 'ماهواره‌ها'), value: point.satellite_number && satellites },
        { label: 'HRMS', value: point.hrms },
        { label: 'VRMS', value: point.prms },
        { label: 'PDOP', value: point.pdop },
        { label: 'HDOP', value: point.hdop },
        { label: tr('Correction age', 'سن تصحیح'), value: point.age },
        { label: tr('Point type', 'نوع نقطه'), value: point.type },
        { label: tr('Description', 'توضیح'), value: point.description },
      ]),
    },
    {
      title: tr('File', 'فایل'),
      rows: [
        { label: tr('File name', 'نام فایل'), value: fileName },
        { label: tr('Size', 'حجم'), value: formatByteSize(size) },
        { label: tr('Project', 'پروژه'), value: projectName },
      ],
    },
  ]
}
