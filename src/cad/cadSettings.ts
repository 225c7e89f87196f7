import { settingGet } from '../app/settings.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { type SnapKind, snapKinds } from '../map/snapKinds.ts'

/** Length units of imported drawings, in metres. */
export const cadUnits = {
  meter: 1,
  usSurveyFeet: 0.3048006096012192,
  internationalFeet: 0.3048,
  centimeter: 0.01,
  millimeter: 0.001,
  inch: 0.0254,
}
export type CadUnit = keyof typeof cadUnits

export const cadCoordinateSystems = ['world', 'user'] as const
export type CadCoordinateSystem = (typeof cadCoordinateSystems)[number]

export const cadPointStyles = ['dot', 'circle', 'plus', 'cross', 'crosshair', 'crossedCircle'] as const
export type CadPointStyle = (typeof cadPointStyles)[number]

export interface CadSettings {
  snapKinds: ReadonlySet<SnapKind>
  importUnit: CadUnit
  /** The chosen unit counts more than the one that a drawing names. */
  importUnitOverride: boolean
  coordinateSystem: CadCoordinateSystem
  pointStyle: CadPointStyle
}

/** How drawings are read, shown and snapped to; the drawing screens follow it. */
export const cadSettings = new ValueHolder<CadSettings>({
  snapKinds: new Set(snapKinds.filter((kind) => kind !== 'anyPoint')),
  importUnit: 'meter',
  importUnitOverride: false,
  coordinateSystem: 'world',
  pointStyle: 'dot',
})

/** Takes the stored settings into force; names that nobody knows leave what holds. */
export function restoreCadSettings(): void {
  const current = cadSettings.value
  const snapNames = settingGet('cad_snap_kinds', 'text')?.split(',')
  cadSettings.value = {
    snapKinds: snapNames ? new Set(snapKinds.filter((kind) => snapNames.includes(kind))) : current.snapKinds,
    importUnit: storedName('cad_import_unit', Object.keys(cadUnits) as CadUnit[]) ?? current.importUnit,
    importUnitOverride: settingGet('cad_import_unit_override', 'flag') ?? current.importUnitOverride,
    coordinateSystem: storedName('cad_coordinate_system', cadCoordinateSystems) ?? current.coordinateSystem,
    pointStyle: storedName('cad_point_style', cadPointStyles) ?? current.pointStyle,
  }
}

function storedName<T extends string>(key: string, names: readonly T[]): T | undefined {
  const stored = settingGet(key, 'text')
  return names.find((name) => name === stored)
}
