/*
 * Decides which columns an export of points can have, what their headers are and how each cell is
 * written. A catalogue entry turns a point and the grid context into text. A layout either names
 * its columns with headers of its own or, for `full` and `custom`, takes them from the catalogue
 * with the headers given there. `resolveExportColumns` makes the final list. The custom selection
 * is kept in the settings as keys joined by commas, and is matched against the catalogue both when
 * it is saved and when it is read.
 */
import { fixedStoredText, fixedText } from '../../app/numbers.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import type { PointExportGridContext } from '../pointGrid.ts'
import type { ProjectPointRow } from '../pointRows.ts'

/**
 * Layouts and the saved selection refer to a column by `key`, so a renamed key silently drops out
 * of selections saved earlier. The header can differ from layout to layout.
 */
export interface ExportColumn {
  /** Stored in the custom selection. */
  key: string
  /** Written in the header line. */
  header: string
  /**
   * Projected and local coordinates, factors and the zone come from `grid`, the other cells from
   * the row itself. Without local coordinates the EL and NL cells stay blank.
   */
  text(point: ProjectPointRow, grid: PointExportGridContext): string
}

const column = (key: string, header: string, text: ExportColumn['text']): ExportColumn => ({
  key,
  header,
  text,
})

/** Every column that an export can have, in the order of the full layout. */
export const exportColumnCatalogue: readonly ExportColumn[] = [
  column('name', 'P', (point) => point.name),
  column('code', 'CODE', (point) => point.code),
  column('east', 'E', (point, grid) => fixedText(grid.utm(point).eastM, 4)),
  column('north', 'N', (point, grid) => fixedText(grid.utm(point).northM, 4)),
  column('lat', 'LAT', (point) => fixedText(point.latDeg, 9)),
  column('lon', 'LNG', (point) => fixedText(point.lonDeg, 9)),
  column('ellH', 'Ellipsoid_Height', (point) => fixedStoredText(point.altitude, 4)),
  column('geoidH', 'Geoid_Height', (point) => fixedStoredText(point.geoid_height, 4)),
  column('orthoH', 'Orthometric_Height', (point) => fixedStoredText(point.orthometric_height, 4)),
  column('rodH', 'Rod_Height', (point) => fixedStoredText(point.antenna_height, 4)),
  column('scale', 'Scale_Factor', (point, grid) => fixedText(grid.factors(point).gridFactor, 8)),
  column('elevFactor', 'Elevation_Factor', (point, grid) =>
    fixedText(grid.factors(point).elevationFactor, 8),
  ),
  column('combFactor', 'Combined_Factor', (point, grid) => fixedText(grid.factors(point).combinedFactor, 8)),
  column('hrms', 'HRMS', (point) => fixedStoredText(point.hrms, 4)),
  column('vrms', 'VRMS', (point) => fixedStoredText(point.prms, 4)),
  column('pdop', 'PDOP', (point) => fixedStoredText(point.pdop, 2)),
  column('hdop', 'HDOP', (point) => fixedStoredText(point.hdop, 2)),
  column('vdop', 'VDOP', (point) => fixedStoredText(point.vdop, 2)),
  column('age', 'AGE', (point) => fixedStoredText(point.age, 1)),
  column('sats', 'Satellite_Number', (point) => point.satellite_number),
  column('satsInView', 'Satellites_In_View', (point) => point.sats_in_view),
  column('date', 'TIME', (point) => point.date),
  column('stat', 'STAT', (point) => point.stat),
  column('type', 'TYPE', (point) => point.type),
  column('desc', 'DESCRIPTION', (point) => point.description),
  column('layer', 'LAYER', (point) => point.layer),
  column('localE', 'EL', (point, grid) => fixedText(grid.local(point)?.eastM, 3)),
  column('localN', 'NL', (point, grid) => fixedText(grid.local(point)?.northM, 3)),
  column('localZ', 'ZL', (point, grid) => fixedText(grid.localElevationM(point), 3)),
  column('zone', 'Zone', (_point, grid) => grid.utmText),
  column('corrSource', 'Correction_Source', (point) => point.correction_source),
  column('elevMask', 'Elevation_Mask', (point) => point.elevation_mask),
  column('baseLat', 'Base_Lat', (point) => point.base_lat),
  column('baseLon', 'Base_Lon', (point) => point.base_lon),
  column('baseAlt', 'Base_Alt', (point) => point.base_alt),
  column('simulated', 'SIMULATED', (point) => (point.simulated ? 'YES' : '')),
]

/**
 * A new name here also needs an entry in `exportLayouts`, because that record must cover the whole
 * union.
 */
export type ExportLayout = 'pen' | 'penz' | 'penzc' | 'full' | 'custom'

export interface ExportLayoutSpec {
  title: Text
  note: Text
  /** Column keys with the headers that this layout gives them. */
  columns?: [key: string, header: string][]
}

/**
 * Unpacked by position, so the names on the left must keep the order of the pairs. Z is the
 * ellipsoidal height, not the orthometric one.
 */
const [P, E, N, Z, C]: [string, string][] = [
  ['name', 'P'],
  ['east', 'E'],
  ['north', 'N'],
  ['ellH', 'Z'],
  ['code', 'C'],
]

/** In the order in which they are offered. */
export const exportLayouts: Record<ExportLayout, ExportLayoutSpec> = {
  pen: {
    title: 'P E N',
    note: tr('Name, easting, northing', 'نام، طول، عرض'),
    columns: [P, E, N],
  },
  penz: {
    title: 'P E N Z',
    note: tr('Name, easting, northing, height', 'نام، طول، عرض، ارتفاع'),
    columns: [P, E, N, Z],
  },
  penzc: {
    title: 'P E N Z C',
    note: tr('Name, easting, northing, height, code', 'نام، طول، عرض، ارتفاع، کد'),
    columns: [P, E, N, Z, C],
  },
  full: { title: tr('Full', 'کامل'), note: tr('Every available column', 'همهٔ ستون‌های موجود') },
  custom: {
    title: tr('Custom fields', 'ستون‌های دلخواه'),
    note: tr('Pick the columns yourself', 'ستون‌ها را خودتان انتخاب کنید'),
  },
}

/** The columns of a layout with their headers; custom keys always come in catalogue order. */
export function resolveExportColumns(
  layout: ExportLayout,
  customKeys: readonly string[] = [],
): ExportColumn[] {
  const { columns } = exportLayouts[layout]
  if (columns) {
    return columns.map(([key, header]) => {
      // The cast relies on layout keys being present in the catalogue. A mistyped key would give a
      // column without `text`, which fails only when the first cell is written.
      const known = exportColumnCatalogue.find((candidate) => candidate.key === key) as ExportColumn
      // A copy, so that the catalogue keeps its own header: `ellH` is "Z" in `penz` but still
      // "Ellipsoid_Height" in `full`.
      return { ...known, header }
    })
  }
  // Filtering the catalogue rather than mapping the keys fixes the order and makes unknown or
  // repeated keys harmless. Without custom keys the custom layout has no columns.
  return exportColumnCatalogue.filter(({ key }) => layout === 'full' || customKeys.includes(key))
}

const CUSTOM_FIELDS_KEY = 'export_custom_fields'

/** The columns that the user last exported, to start from. */
export function readCustomExportFields(): string[] {
  // Spaces around the commas do no harm: "code, name" gives `code` and `name`, in the stored
  // order.
  const stored = (settingGet(CUSTOM_FIELDS_KEY, 'text') ?? '').split(',').map((key) => key.trim())
  const known = stored.filter((key) => exportColumnCatalogue.some((candidate) => candidate.key === key))
  // The same columns as `penzc`, used when nothing stored is known. As custom fields they get the
  // catalogue headers, so the height is not called "Z" here.
  return known.length > 0 ? known : ['name', 'east', 'north', 'ellH', 'code']
}

/** Saves the selection and answers it in catalogue order. */
export async function saveCustomExportFields(selected: ReadonlySet<string>): Promise<string[]> {
  // A selection of `ellH` and `name` is saved as "name,ellH". An empty selection is saved too, but
  // reads back as the five default columns.
  const keys = exportColumnCatalogue.filter(({ key }) => selected.has(key)).map(({ key }) => key)
  await settingSet(CUSTOM_FIELDS_KEY, keys.join(','))
  return keys
}
