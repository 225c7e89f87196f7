import { settingGet, settingSet } from '../../app/settings.ts'
import type { Text } from '../../app/texts.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import type { MeanPosition } from '../epochMean.ts'
import { movedNote } from '../epochSpread.ts'
import { currentPointCode, nextNumericPointNames } from '../nextPoint.ts'
import type { OccupationResult } from '../occupation/occupationRun.ts'
import type { PointKeeper } from '../occupation/pointKeeper.ts'
import { buildPointQualityRecord, ellipsoidalHeight, type MeasuredPoint } from '../pointRecord.ts'

/** For whom a point is measured. */
export interface MeasurePointRequest {
  title: Text
  /** What the point is stored as; "SURVEY" unless given. */
  type?: MeasuredPoint['type']
  /** A text that depends on the measured place and joins the code. */
  codeSuffix?: (position: MeanPosition & { geoidSeparationM: number | undefined }) => string
  /** Where the choice to store the point is remembered; places that store for other reasons have their own. */
  saveKey?: string
  name?: string
}

/** A measured position, stored as a point of the project or not. */
export interface MeasuredPointResult extends LatLon {
  name: string
  code: string
  isStored: boolean
  /** Above the geoid, as the receiver reports heights; undefined when it told none. */
  orthometricHeightM: number | undefined
  ellipsoidalHeightM: number | undefined
}

const SAVE_KEY = 'measure_point_save'

/** Whether the last point that was measured for this purpose was to be stored; at first it is. */
export function readSaveChoice({ saveKey = SAVE_KEY }: MeasurePointRequest): boolean {
  return settingGet(saveKey, 'text') !== '0'
}

/** Takes the result for the caller, stored before if it is to be. Undefined: it could not be stored. */
export async function takeMeasuredPoint(
  { type = 'SURVEY', codeSuffix, saveKey = SAVE_KEY }: MeasurePointRequest,
  { solution, quality }: OccupationResult,
  form: { name: string; code: string; isStored: boolean },
  keeper: PointKeeper,
): Promise<MeasuredPointResult | undefined> {
  const { latDeg, lonDeg, orthometricHeightM } = solution
  const typedCode = form.code.trim()
  if (typedCode !== '') currentPointCode.value = typedCode
  const suffix =
    codeSuffix?.({ latDeg, lonDeg, orthometricHeightM, geoidSeparationM: quality.geoidSeparationM }) ?? ''
  const code = suffix === '' ? typedCode : `${typedCode} ${suffix}`.trim()
  void settingSet(saveKey, form.isStored ? '1' : '0')

  let name = form.name.trim()
  if (form.isStored) {
    name ||= nextNumericPointNames(1)[0]
    const antennaHeightM = currentAntennaHeight.value
    const point = { latDeg, lonDeg, orthometricHeightM, name, code, type, antennaHeightM }
    const epochs = solution.residuals.map(({ epoch }) => epoch)
    const row = buildPointQualityRecord(point, quality)
    if (!(await keeper.save(row, movedNote(epochs, solution)))) return undefined
  }
  const ellipsoidalHeightM = ellipsoidalHeight(solution, quality)
  return { latDeg, lonDeg, name, code, isStored: form.isStored, orthometricHeightM, ellipsoidalHeightM }
}
