import { failureReason } from '../app/failureReason.ts'
import { readTypedNumber, toAsciiNumberText, typedNumberProblem } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'
import { makeGridConverter } from '../geodesy/gridConverter.ts'
import { loadAppliedCalibrationParams } from '../geodesy/projectCalibration.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import { projectGridToLatLon } from '../geodesy/utm.ts'
import { buildCalculatedPointRow } from './calculatedPoints.ts'
import { firstPointPosition } from './gridSourcedPoints.ts'
import type { PointTableRow } from './pointRows.ts'
import { freePointName, type StoreResult, storeMeasuredPoint } from './pointStore.ts'
import { readProjectUtmSetting } from './projectDatabase.ts'
import { projectList } from './projectList.ts'
import { confirmUtmEasting } from './utmEasting.ts'

/** In which coordinates a point is typed, with the labels of its three fields. */
export const newPointSystems = {
  utm: {
    label: 'UTM',
    fields: [tr('Easting', 'شرقی'), tr('Northing', 'شمالی'), tr('Elevation', 'ارتفاع')],
  },
  geographic: {
    label: tr('Geographic (Lat/Lon)', 'جغرافیایی (عرض/طول)'),
    fields: [tr('Latitude', 'عرض جغرافیایی'), tr('Longitude', 'طول جغرافیایی'), tr('Elevation', 'ارتفاع')],
  },
  local: { label: tr('Local', 'محلی'), fields: ['X', 'Y', 'Z'] },
} satisfies Record<string, { label: Text; fields: [Text, Text, Text] }>

export interface NewPointForm {
  system: keyof typeof newPointSystems
  name: string
  /** Easting, latitude or X; northing, longitude or Y; elevation or Z. As typed. */
  first: string
  second: string
  third: string
  code: string
  description: string
}

export function emptyPointForm(): NewPointForm {
  return {
    system: 'utm',
    name: freePointName('MANUAL'),
    first: '',
    second: '',
    third: '',
    code: '',
    description: '',
  }
}

/** What is wrong with the form, field by field. An empty elevation is unknown, not 0. */
export function newPointProblems(form: NewPointForm): Partial<Record<keyof NewPointForm, Text>> {
  const required = tr('Required', 'الزامی')
  const problems: Partial<Record<keyof NewPointForm, Text>> = {}
  if (form.name.trim() === '') problems.name = required
  for (const field of ['first', 'second', 'third'] as const) {
    const value = readTypedNumber(form[field])
    const limit = field === 'first' ? 90 : 180
    if (value === undefined) problems[field] = tr('Invalid number', 'عدد نامعتبر')
    else if (value === null) {
      if (field !== 'third') problems[field] = required
    } else if (form.system !== 'geographic' || field === 'third') {
      const problem = typedNumberProblem(form[field], true)
      if (problem) problems[field] = problem
    } else if (Math.abs(value) > limit) {
      problems[field] = tr(
        `Must be between -${limit} and ${limit}`,
        `باید بین \u200e-${limit} و ${limit} باشد`,
      )
    }
  }
  return problems
}

/** Asks where a form without problems would put the point near another continent; true when it is to be stored. */
export async function confirmNewPoint({ system, first }: NewPointForm): Promise<boolean> {
  // Local coordinates are UTM ones until a calibration says otherwise.
  const isUtm = system === 'utm' || (system === 'local' && !siteCalibrationLibrary.appliedParams)
  return !isUtm || confirmUtmEasting(Number(readTypedNumber(first)))
}

/** Stores a typed point whose form has no problems in the active project. */
export async function storeNewPoint(form: NewPointForm): Promise<StoreResult> {
  const project = projectList.active
  if (!project) return { kind: 'no-project' }
  const [first, second, elevationM] = [form.first, form.second, form.third].map(readTypedNumber)
  const known = {
    type: 'MANUAL',
    name: form.name.trim(),
    code: form.code.trim(),
    description: form.description.trim(),
  }
  // The decimals stay as they were typed.
  const typed = { ...known, date: String(Date.now()), altitude: toAsciiNumberText(form.third).trim() }
  if (form.system === 'geographic') {
    return storeMeasuredPoint({ ...typed, latDeg: Number(first), lonDeg: Number(second) })
  }
  const grid = { eastM: Number(first), northM: Number(second) }
  let row: PointTableRow
  try {
    const calibration = loadAppliedCalibrationParams(project.id)
    const near = await firstPointPosition(project.name)
    const utmText = await readProjectUtmSetting(project.name)
    const plain = makeGridConverter(undefined, utmText, near)
    if (form.system === 'utm' && calibration) {
      // UTM stays UTM under a calibration; the point does not follow the site's grid.
      if (!plain) return { kind: 'no-zone' }
      row = { ...typed, ...projectGridToLatLon(plain.zone, grid) }
    } else {
      const converter = calibration ? makeGridConverter(calibration, utmText) : plain
      if (!converter) return { kind: 'no-zone' }
      const point = { ...known, ...grid, elevationM: elevationM ?? undefined, timeMs: Date.now() }
      row = buildCalculatedPointRow(converter, point, 'MANUAL')
    }
  } catch (error) {
    return { kind: 'failed', reason: failureReason(error) }
  }
  return storeMeasuredPoint(row)
}
