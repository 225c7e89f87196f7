import Box from '@mui/material/Box'
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { openSheet } from '../app/navigation.ts'
import { readTypedCoordinate } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { MainActionButton } from '../app/ui/actions.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import { PointSourceButtons } from './PointSourceButtons.tsx'
import type { EnteredPoint, HeightOf, SourcePoint } from './sourcePoint.ts'

export interface PointEntryRequest {
  /** The point to change; none for a new one. */
  initial?: EnteredPoint
  /** Taken when the name is left empty. */
  defaultName: string
  toGrid: (place: LatLon) => GridPosition | undefined
  /** The elevation of a saved point. */
  heightOf: HeightOf
  /** Measures a point with this name proposed; its height is the elevation. */
  measure: (name: string) => Promise<SourcePoint | undefined>
}

/** Lets the user type a point, or fill it from a measurement, a saved point or the map. */
export function openPointEntrySheet(request: PointEntryRequest): Promise<EnteredPoint | undefined> {
  return openSheet<EnteredPoint>((close) => <PointEntrySheet {...request} close={close} />)
}

function metresText(value: number | undefined): string {
  return value === undefined ? '' : value.toFixed(3)
}

function PointEntrySheet({
  initial,
  defaultName,
  toGrid,
  heightOf,
  measure,
  close,
}: PointEntryRequest & { close: (point: EnteredPoint) => void }) {
  const t = useText()
  const [name, setName] = useState(initial?.name ?? defaultName)
  const [north, setNorth] = useState(metresText(initial?.northM))
  const [east, setEast] = useState(metresText(initial?.eastM))
  const [elevation, setElevation] = useState(metresText(initial?.elevationM))
  const elevationM = readTypedCoordinate(elevation)
  /** The coordinates as a place gave them; whoever changes them types a point. */
  const [placed, setPlaced] = useState(
    initial?.hasPlace ? { north, east, geoidSeparationM: initial.geoidSeparationM } : undefined,
  )

  function fill(point: SourcePoint): void {
    const grid = toGrid(point)
    if (!grid) return
    const [north, east] = [metresText(grid.northM), metresText(grid.eastM)]
    setNorth(north)
    setEast(east)
    setPlaced(point.entered ? undefined : { north, east, geoidSeparationM: point.geoidSeparationM })
    // The height of the point before must not stay beside the new place.
    setElevation(metresText(point.heightM))
    if (point.name) setName(point.name)
  }

  function finish(): void {
    const [northM, eastM] = [readTypedCoordinate(north), readTypedCoordinate(east)]
    if (northM == null || eastM == null) {
      const text = tr(
        'Enter valid local Northing and Easting values',
        'مقادیر معتبر شمالی و شرقی محلی را وارد کنید',
      )
      showMessage(text, { kind: 'error' })
    } else if (elevationM !== undefined) {
      const hasPlace = placed?.north === north && placed.east === east
      close({
        name: name.trim() || defaultName,
        northM,
        eastM,
        elevationM: elevationM ?? undefined,
        hasPlace,
        geoidSeparationM: hasPlace ? placed.geoidSeparationM : undefined,
      })
    }
  }

  return (
    <Box sx={{ p: 2, display: 'grid', gap: 2 }}>
      <TextField
        label={t(tr('Point name', 'نام نقطه'))}
        value={name}
        onChange={(event) => setName(event.target.value)}
        slotProps={{ htmlInput: { dir: 'auto', autoComplete: 'off' } }}
      />
      {/* Side by side where a whole northing fits. */}
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(200px, 1fr))', gap: 2 }}>
        <NumberField
          label={tr('Northing (N)', 'شمالی (N)')}
          value={north}
          onChange={setNorth}
          unit="m"
          signed
          coordinate
        />
        <NumberField
          label={tr('Easting (E)', 'شرقی (E)')}
          value={east}
          onChange={setEast}
          unit="m"
          signed
          coordinate
        />
      </Box>
      <NumberField
        label={tr('Elevation', 'ارتفاع')}
        value={elevation}
        onChange={setElevation}
        unit="m"
        signed
        coordinate
      />
      <PointSourceButtons
        measure={() => measure(name.trim())}
        heightOf={heightOf}
        mapTitle={tr('Data Content', 'محتوای داده')}
        onPoint={fill}
      />
      <MainActionButton label={tr('OK', 'تأیید')} onClick={finish} />
    </Box>
  )
}
