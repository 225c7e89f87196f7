import { real, settingGet, settingSet } from '../../app/settings.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { csvSafeName, curveToCsvLine, parseCurveCsvLine } from './curveCsv.ts'
import type { CurveDefinition, CurvePoint } from './curveDefinition.ts'
import type { PegSettings } from './curvePegs.ts'

const LIBRARY_KEY = 'curve_library_csv'

/** The curves of the surveyor, for all projects; an element is known by its object. */
export const curveLibrary = new ValueHolder<readonly CurveDefinition[]>([])

/** Lines of the stored text that say nothing to this version: they are written back with it. */
let unreadLines: readonly string[] = []

/** How curves are staked. */
export interface CurveStakeSettings extends PegSettings {
  /** Peg by peg, else to the nearest place of the curve. */
  isPegMode: boolean
  /** Percent across the road, rising to the right. */
  crossSlope: number
}

export const curveStakeSettings = new ValueHolder<CurveStakeSettings>({
  isPegMode: false,
  byStation: true,
  intervalM: 20,
  offsetM: 0,
  crossSlope: 0,
})

/** To be called at start-up. */
export function restoreCurveLibrary(): void {
  const lines = linesOf(settingGet(LIBRARY_KEY, 'text') ?? '')
  const read = lines.map((line) => parseCurveCsvLine(line, true))
  curveLibrary.value = read.filter((curve) => curve !== undefined)
  unreadLines = lines.filter((_, index) => read[index] === undefined)

  const current = curveStakeSettings.value
  curveStakeSettings.value = {
    isPegMode: settingGet('curve_stake_peg_mode', 'flag') ?? current.isPegMode,
    byStation: settingGet('curve_stake_by_station', 'flag') ?? current.byStation,
    intervalM: settingGet('curve_stake_interval', 'real') ?? current.intervalM,
    offsetM: settingGet('curve_stake_offset', 'real') ?? current.offsetM,
    crossSlope: settingGet('curve_stake_cross_slope', 'real') ?? current.crossSlope,
  }
}

export function changeCurveStakeSettings(changes: Partial<CurveStakeSettings>): void {
  const next = { ...curveStakeSettings.value, ...changes }
  curveStakeSettings.value = next
  void settingSet('curve_stake_peg_mode', next.isPegMode)
  void settingSet('curve_stake_by_station', next.byStation)
  void settingSet('curve_stake_interval', real(next.intervalM))
  void settingSet('curve_stake_offset', real(next.offsetM))
  void settingSet('curve_stake_cross_slope', real(next.crossSlope))
}

/**
 * Puts a curve in place of another, or at the end where that has left the library. `saved` is the element that the
 * library then holds, also while the disk refuses it.
 */
export async function saveCurve(
  curve: CurveDefinition,
  former?: CurveDefinition,
): Promise<{ saved: CurveDefinition; isOnDisk: boolean }> {
  const named = (point: CurvePoint | undefined) => point && { ...point, label: csvSafeName(point.label) }
  const saved = {
    ...curve,
    name: csvSafeName(curve.name),
    startPoint: named(curve.startPoint),
    middlePoint: named(curve.middlePoint),
    endPoint: named(curve.endPoint),
  }
  const place = former ? curveLibrary.value.indexOf(former) : -1
  const curves = place < 0 ? [...curveLibrary.value, saved] : curveLibrary.value.with(place, saved)
  return { saved, isOnDisk: await saveCurves(curves) }
}

export function deleteCurve(curve: CurveDefinition): Promise<boolean> {
  return saveCurves(curveLibrary.value.filter((other) => other !== curve))
}

/** Adds the elements of an exchanged text, or puts them in place of all; a text without any changes nothing. */
export async function importCurveLibraryCsv(
  text: string,
  replace: boolean,
): Promise<{ count: number; isSaved: boolean }> {
  const read = linesOf(text)
    .map((line) => parseCurveCsvLine(line))
    .filter((curve) => curve !== undefined)
  if (read.length === 0) return { count: 0, isSaved: true }
  const former = curveLibrary.value
  const isSaved = await saveCurves(replace ? read : [...former, ...read])
  // The user tries again, and would have them twice.
  if (!isSaved) await saveCurves(former)
  return { count: read.length, isSaved }
}

/** The whole library for other controllers. */
export function curveLibraryToCsv(): string {
  return curveLibrary.value.map((curve) => `${curveToCsvLine(curve)}\r\n`).join('')
}

function saveCurves(curves: readonly CurveDefinition[]): Promise<boolean> {
  curveLibrary.value = curves
  const lines = [...curves.map((curve) => curveToCsvLine(curve, true)), ...unreadLines]
  return settingSet(LIBRARY_KEY, lines.map((line) => `${line}\r\n`).join(''))
}

function linesOf(text: string): string[] {
  return text.split(/\r?\n/).filter((line) => line.trim() !== '')
}
