import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import MapOutlined from '@mui/icons-material/MapOutlined'
import SatelliteAltOutlined from '@mui/icons-material/SatelliteAltOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { openSheet } from '../app/navigation.ts'
import { numberFromText, readTypedCoordinate } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { MainActionButton } from '../app/ui/actions.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import { loadSurveyPointsFromDatabase, surveyPointList } from '../project/pointStore.ts'
import { openMapPointPicker, pickSurveyPointListEntry } from './pointPickers.tsx'

/** A point in the project's grid, typed or taken from elsewhere. */
export interface EnteredPoint extends GridPosition {
  name: string
  elevationM?: number
}

export interface PointEntryRequest {
  /** The point to change; none for a new one. */
  initial?: EnteredPoint
  /** Taken when the name is left empty. */
  defaultName: string
  toGrid: (place: LatLon) => GridPosition | undefined
  /** The grid's elevation for a height above the ellipsoid. */
  toElevation: (heightM: number, place: LatLon) => number | undefined
  /** Measures a point with this name proposed. */
  measure: (name: string) => Promise<(LatLon & { name: string; heightM?: number }) | undefined>
}

const noSavedPoints = tr(
  'No saved points yet — measure or add points first',
  'هنوز نقطه ذخیره‌شده‌ای وجود ندارد — ابتدا نقطه‌ای اندازه‌گیری یا اضافه کنید',
)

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
  toElevation,
  measure,
  close,
}: PointEntryRequest & { close: (point: EnteredPoint) => void }) {
  const t = useText()
  const [name, setName] = useState(initial?.name ?? defaultName)
  const [north, setNorth] = useState(metresText(initial?.northM))
  const [east, setEast] = useState(metresText(initial?.eastM))
  const [elevation, setElevation] = useState(metresText(initial?.elevationM))
  const elevationM = readTypedCoordinate(elevation)

  function fill(place: (LatLon & { name?: string }) | undefined, heightM?: number): void {
    const grid = place && toGrid(place)
    if (!grid) return
    setNorth(metresText(grid.northM))
    setEast(metresText(grid.eastM))
    const height = heightM === undefined ? undefined : toElevation(heightM, place)
    if (height !== undefined) setElevation(metresText(height))
    if (place.name) setName(place.name)
  }

  async function fillFromMeasurement(): Promise<void> {
    const point = await measure(name.trim())
    fill(point, point?.heightM)
  }

  async function fillFromLibrary(): Promise<void> {
    await loadSurveyPointsFromDatabase()
    if (surveyPointList.value.length === 0) return showMessage(noSavedPoints)
    const point = await pickSurveyPointListEntry()
    fill(point, numberFromText(point?.elevation))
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
      close({ name: name.trim() || defaultName, northM, eastM, elevationM: elevationM ?? undefined })
    }
  }

  const sources = [
    { icon: <SatelliteAltOutlined />, label: tr('Measure', 'اندازه‌گیری'), run: fillFromMeasurement },
    { icon: <LibraryBooksOutlined />, label: tr('Library', 'کتابخانه'), run: fillFromLibrary },
    {
      icon: <MapOutlined />,
      label: tr('Map', 'نقشه'),
      run: async () => fill(await openMapPointPicker(tr('Data Content', 'محتوای داده'))),
    },
  ]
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
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 1 }}>
        {sources.map(({ icon, label, run }) => (
          <Button
            key={label.en}
            variant="outlined"
            startIcon={icon}
            onClick={() => void run()}
            sx={{ px: 1, flexDirection: 'column', '& .MuiButton-startIcon': { m: 0 } }}
          >
            {t(label)}
          </Button>
        ))}
      </Box>
      <MainActionButton label={tr('OK', 'تأیید')} onClick={finish} />
    </Box>
  )
}
