import { numberFromText } from '../app/numbers.ts'
import { settingGet } from '../app/settings.ts'
import { antennaAwaited } from '../receiver/link/antennaOffsets.ts'
import { fixQualityLook } from '../receiver/link/fixQuality.ts'
import { deviceStateNumber } from '../receiver/link/liveData.ts'
import { type PointSurveyMode, type ToleranceName, toleranceDefault, toleranceKey } from './toleranceTable.ts'

/** One condition for measuring, with how it stands. The texts are the same in both languages. */
export interface ToleranceCheckItem {
  label: string
  status: string
  passed: boolean
}

/** Codes of GGA field 6 that are good enough, by the weakest solution allowed. */
const sufficientFixes: Record<string, readonly number[]> = {
  AUTONOMOUS: [1, 2, 3, 4, 5, 6, 7, 8, 9],
  DGNSS: [2, 4, 5, 9],
  FLOAT: [4, 5],
  FIXED: [4],
}

export function fixQualitySatisfies(required: string, fixQuality: number | undefined): boolean {
  return fixQuality !== undefined && (sufficientFixes[required]?.includes(fixQuality) ?? false)
}

interface Limit {
  name: string
  tolerance: ToleranceName
  liveKey: string
  decimals: number
  unit: string
}

const limits: readonly Limit[] = [
  { name: 'HRMS', tolerance: 'tol_hrms', liveKey: 'ANY_hrms_m', decimals: 3, unit: '' },
  { name: 'VRMS', tolerance: 'tol_vrms', liveKey: 'ANY_vrms_m', decimals: 3, unit: '' },
  { name: 'PDOP', tolerance: 'tol_pdop', liveKey: 'pdop', decimals: 3, unit: '' },
  { name: 'AGE', tolerance: 'tol_age', liveKey: 'ANY_dgps_age_s', decimals: 0, unit: ' s' },
]

const POSITION_GATE = 'GPS Data'

/** The conditions of a mode against what the receiver tells now. */
export function buildSurveyToleranceGates(mode: PointSurveyMode): ToleranceCheckItem[] {
  const hasFix = fixQualitySatisfies('AUTONOMOUS', deviceStateNumber('ANY_fix_quality'))
  return [
    { label: POSITION_GATE, status: hasFix ? 'Normal' : 'No Signal', passed: hasFix },
    solutionGate(mode),
    ...limits.flatMap((limit) => limitGate(limit, mode)),
    ...(antennaAwaited.value ? [{ label: 'Antenna', status: 'Unknown', passed: false }] : []),
  ]
}

/** The one of them that asks for a solution good enough. */
export function solutionGate(mode: PointSurveyMode): ToleranceCheckItem {
  const fixQuality = deviceStateNumber('ANY_fix_quality')
  const solution =
    settingGet(toleranceKey('tol_solution', mode), 'text') || toleranceDefault('tol_solution', mode)
  return {
    label: solution,
    status: fixQualityLook(fixQuality).status,
    passed: fixQualitySatisfies(solution, fixQuality),
  }
}

/** Names what fails; '' when all holds. As long as there is no position, the rest is only what follows from that. */
export function failingGates(gates: readonly ToleranceCheckItem[]): string {
  const failing = gates.filter(({ passed }) => !passed).map(({ label }) => label)
  return failing[0] === POSITION_GATE ? POSITION_GATE : failing.join(', ')
}

/** The limit that a mode sets; 0: none. */
export function toleranceLimit(tolerance: ToleranceName, mode: PointSurveyMode): number {
  return Math.max(0, numberFromText(settingGet(toleranceKey(tolerance, mode), 'text')) ?? 0)
}

function limitGate(
  { name, tolerance, liveKey, decimals, unit }: Limit,
  mode: PointSurveyMode,
): ToleranceCheckItem[] {
  const max = toleranceLimit(tolerance, mode)
  if (max === 0) return []
  const value = deviceStateNumber(liveKey)
  return [
    {
      label: `${name} < ${max.toFixed(decimals)}${unit}`,
      status: value === undefined ? 'N/A' : `${value.toFixed(decimals)}${unit}`,
      passed: value !== undefined && value <= max,
    },
  ]
}
