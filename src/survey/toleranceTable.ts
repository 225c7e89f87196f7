/** The modes of measuring a point, in the order in which screens list them. */
export const surveyModes = ['quick', 'topo', 'ppk', 'control', 'auto'] as const
export type PointSurveyMode = (typeof surveyModes)[number]

export type ToleranceName =
  | 'tol_solution'
  | 'tol_hrms'
  | 'tol_vrms'
  | 'tol_pdop'
  | 'tol_age'
  | 'tol_used_satellites'
  | 'tol_tilt_angle'
  | 'tol_dist_to_ref'

/** Metres, seconds, degrees; "0" switches a limit off. */
const quickDefaults: Record<ToleranceName, string> = {
  tol_solution: 'FIXED',
  tol_hrms: '0.05',
  tol_vrms: '0.1',
  tol_pdop: '3',
  tol_age: '5',
  tol_used_satellites: '0',
  tol_tilt_angle: '0.3',
  tol_dist_to_ref: '0',
}

const overrides: Partial<Record<PointSurveyMode, Partial<Record<ToleranceName, string>>>> = {
  control: { tol_hrms: '0.03', tol_vrms: '0.05' },
  // Raw data is corrected later: the live solution says little about it.
  ppk: {
    tol_solution: 'AUTONOMOUS',
    tol_hrms: '10',
    tol_vrms: '20',
    tol_pdop: '10',
    tol_age: '0',
    tol_tilt_angle: '0',
  },
}

const toleranceNames = Object.keys(quickDefaults) as ToleranceName[]

export function toleranceDefault(name: ToleranceName, mode: PointSurveyMode): string {
  return overrides[mode]?.[name] ?? quickDefaults[name]
}

/** The settings key of a tolerance: the bare name for the quick mode, else with the mode behind it. */
export function toleranceKey(name: ToleranceName, mode: PointSurveyMode): string {
  return mode === 'quick' ? name : `${name}_${mode}`
}

/** The tolerances that PPK has of its own. */
export const ppkToleranceNames = Object.keys(overrides.ppk ?? {}) as ToleranceName[]

export function buildSurveyToleranceDefaults(): [key: string, value: string][] {
  return surveyModes.flatMap((mode) =>
    toleranceNames.map((name): [string, string] => [toleranceKey(name, mode), toleranceDefault(name, mode)]),
  )
}

/** From the weakest to the strongest; a tolerance names the weakest that a point may be taken with. */
export const solutionNames = ['AUTONOMOUS', 'DGNSS', 'FLOAT', 'FIXED'] as const
export type SolutionName = (typeof solutionNames)[number]

type Limits = Partial<Record<ToleranceName, string>>

const solutionLimits: Record<SolutionName, Limits> = {
  AUTONOMOUS: { tol_hrms: '10', tol_vrms: '20', tol_pdop: '10', tol_age: '0', tol_tilt_angle: '0' },
  DGNSS: { tol_hrms: '3', tol_vrms: '5', tol_pdop: '10', tol_age: '10', tol_tilt_angle: '0' },
  FLOAT: { tol_hrms: '0.5', tol_vrms: '1', tol_pdop: '5', tol_age: '5', tol_tilt_angle: '0' },
  FIXED: { tol_hrms: '0.05', tol_vrms: '0.1', tol_pdop: '3', tol_age: '5', tol_tilt_angle: '0.3' },
}

/** The settings that a mode gets when its solution is chosen. Control points keep their own accuracy. */
export function solutionPreset(
  solution: SolutionName,
  mode: PointSurveyMode,
): [key: string, value: string][] {
  const limits: Limits = { ...solutionLimits[solution], ...(mode === 'control' ? overrides.control : {}) }
  return Object.entries(limits).map(([name, value]) => [toleranceKey(name as ToleranceName, mode), value])
}
