import type { SvgIconComponent } from '@mui/icons-material'
import { formatDegreesDmsWithHemisphere } from '../../app/angles.ts'
import { showDmsInputDialog, showNumberInputDialog } from '../../app/dialogs.ts'
import { fixedText, realText } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SettingsHintText } from '../../app/ui/cards.tsx'
import { useNotified, useValue } from '../../app/ui/hooks.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import type { ValueHolder } from '../../app/valueHolder.ts'
import { activeProject } from '../../geodesy/activeProject.ts'
import type { CoordinateSystemDefinition } from '../../geodesy/coordinateSystem.ts'
import { activeGridConverter } from '../../geodesy/gridConverter.ts'
import { siteCalibrationLibrary } from '../../geodesy/siteCalibrationLibrary.ts'
import { gridInForceText } from './gridInForce.ts'

/** The definition as the open editor has changed it; only its Confirm button saves it. */
export type Draft = ValueHolder<CoordinateSystemDefinition>

/** One group of the draft, and what changes some of its values. */
export function useDraftGroup<K extends keyof CoordinateSystemDefinition>(
  draft: Draft,
  key: K,
): [CoordinateSystemDefinition[K], (change: Partial<CoordinateSystemDefinition[K]>) => void] {
  const group = useValue(draft)[key]
  return [
    group,
    (change) => {
      draft.value = { ...draft.value, [key]: { ...(draft.value[key] as object), ...change } }
    },
  ]
}

export function GridInForceNote() {
  useValue(activeProject)
  useNotified(siteCalibrationLibrary, () => siteCalibrationLibrary.appliedParams)
  return <SettingsHintText text={gridInForceText(activeGridConverter())} />
}

export const metresText = (value: number) => `${fixedText(value, 3)} m`

/** A number that is changed in a dialog. */
export function NumberRow({
  title,
  dialogTitle = title,
  value,
  shown = realText(value),
  unit,
  help,
  above,
  icon,
  onChange,
}: {
  title: Text
  dialogTitle?: Text
  value: number
  /** How the row writes the value; in its shortest form unless given. */
  shown?: string
  unit?: string
  help?: Text
  /** Only greater numbers are taken. */
  above?: number
  icon?: SvgIconComponent
  onChange: (value: number) => void
}) {
  async function change(): Promise<void> {
    const typed = await showNumberInputDialog({
      title: dialogTitle,
      value: Number.isFinite(value) ? value : undefined,
      unit,
      help,
      check: (number) =>
        above === undefined || number > above
          ? undefined
          : tr(`Must be greater than ${above}`, `باید بزرگ‌تر از ${above} باشد`),
    })
    if (typed !== undefined) onChange(typed)
  }
  return <ValueRow icon={icon} title={title} value={shown} onClick={() => void change()} />
}

/** What stands before an angle: of two letters the first for positive ones. */
const hemispheres = { latitude: ['N', 'S'], longitude: ['E', 'W'], rotation: [] } as const

export function angleText(kind: keyof typeof hemispheres, degrees: number): string {
  return formatDegreesDmsWithHemisphere(degrees, ...hemispheres[kind])
}

/** An angle that is changed in a dialog. */
export function AngleRow({
  kind,
  title,
  value,
  icon,
  onChange,
}: {
  kind: keyof typeof hemispheres
  title: Text
  value: number
  icon?: SvgIconComponent
  onChange: (degrees: number) => void
}) {
  async function change(): Promise<void> {
    const limitDeg = kind === 'latitude' ? 90 : undefined
    const typed = await showDmsInputDialog({ title, valueDeg: value, limitDeg })
    if (typed !== undefined) onChange(typed)
  }
  return <ValueRow icon={icon} title={title} value={angleText(kind, value)} onClick={() => void change()} />
}
