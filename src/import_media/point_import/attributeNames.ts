import { numberFromText } from '../../app/numbers.ts'

/** How files call what a point has. Blanks, capitals, and a unit in brackets behind the word don't count. */
const attributeNames = {
  name: 'name pointname point_name point pname pt p title نام نام_نقطه نقطه',
  /** They name a point where nothing else does. */
  number: 'id fid شماره شماره_نقطه',
  east: 'x easting east e el شرقی طول',
  north: 'y northing north n nl شمالی عرض',
  longitude: 'lon long longitude lng طول_جغرافیایی',
  latitude: 'lat latitude عرض_جغرافیایی',
  height: 'z height h elevation elev alt altitude ele zl ellipsoid_height ارتفاع',
  /** Above the ellipsoid also where the other numbers are in the site's own system. */
  ellipsoidHeight: 'ellipsoid_height',
  orthometricHeight: 'orthometric_height',
  code: 'code feature_code fcode featurecode point_code c کد کد_نقطه',
  description: 'description desc remark remarks note notes comment توضیحات شرح',
  layer: 'layer lyr level لایه',
  simulated: 'simulated',
  /** How a point was measured: numbers, but none of its place. */
  measuring:
    'pdop hdop vdop hrms vrms rms age date time stat fix type zone sats satellite_number used_sats ' +
    'satellites_in_view sats_in_view rod_height antenna_height geoid_height scale_factor ' +
    'projection_scale_factor elevation_factor combined_factor elevation_mask base_lat base_lon base_alt',
}
export type AttributeName = keyof typeof attributeNames
export const attributes = Object.keys(attributeNames) as AttributeName[]

const meanings = new Map<string, AttributeName[]>()
for (const [meaning, names] of Object.entries(attributeNames)) {
  for (const name of names.split(' ')) {
    // Shapefiles cut the names of their columns.
    for (const key of new Set([name, name.slice(0, 10)])) {
      meanings.set(key, [...(meanings.get(key) ?? []), meaning as AttributeName])
    }
  }
}

export function meansAttribute(header: string, attribute: AttributeName): boolean {
  const key = header
    .replace(/[([].*$/, '')
    .replace(/[\u200e\u200f\u2066-\u2069\ufeff]/g, '')
    .trim()
    .replace(/[\s\u200c-]+/g, '_')
    .replaceAll('ي', 'ی')
    .replaceAll('ك', 'ک')
    .toLowerCase()
  return meanings.get(key)?.includes(attribute) ?? false
}

/** All columns of these meanings: those of the first one before those of the next. */
export function columnsOf(header: readonly string[], ...attributes: AttributeName[]): number[] {
  return attributes.flatMap((attribute) =>
    header.flatMap((name, index) => (meansAttribute(name, attribute) ? [index] : [])),
  )
}

/** The first cell that is not empty. */
export function firstCell(cells: readonly string[], columns: readonly number[]): string {
  for (const column of columns) {
    const cell = cells[column]
    if (cell) return cell
  }
  return ''
}

/** Reads what a row of attributes tells of its point besides its place and height. */
export function attributeReader(header: readonly string[]) {
  const [code, description, layer, simulated] = (['code', 'description', 'layer', 'simulated'] as const).map(
    (attribute) => columnsOf(header, attribute),
  )
  return (cells: readonly string[]) => ({
    code: firstCell(cells, code),
    description: firstCell(cells, description),
    layer: firstCell(cells, layer),
    simulated: /^(yes|true|1)$/i.test(firstCell(cells, simulated)),
  })
}

/** The same for formats whose records have their place elsewhere: with name and heights, numbers with a point. */
export function recordReader(header: readonly string[]) {
  const attributesOf = attributeReader(header)
  const names = columnsOf(header, 'name', 'number')
  const heights = columnsOf(header, 'height')
  const orthometric = columnsOf(header, 'orthometricHeight')
  return (cells: readonly string[]) => ({
    ...attributesOf(cells),
    name: firstCell(cells, names),
    height: firstCell(cells, heights),
    orthometric_height:
      numberFromText(firstCell(cells, orthometric)) === undefined ? '' : firstCell(cells, orthometric),
  })
}

/** For records that each bring their own names, most of them the same. */
export function keyedRecordReader() {
  const readers = new Map<string, ReturnType<typeof recordReader>>()
  return (record: Readonly<Record<string, string>>) => {
    const header = Object.keys(record)
    const key = JSON.stringify(header)
    let reader = readers.get(key)
    if (!reader) {
      reader = recordReader(header)
      readers.set(key, reader)
    }
    return reader(Object.values(record))
  }
}
