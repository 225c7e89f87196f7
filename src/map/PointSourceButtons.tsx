/*
 * Offers two or three ways of filling in a point and hands the result on in one shape. Each source
 * is an async pick that ends in a `SourcePoint`, or in undefined when nothing came of it; only a
 * real point reaches `onPoint`. Saved and map points go through `sourcePointOf` with the caller's
 * `heightOf`, while a measurement has to arrive as a `SourcePoint` already.
 */
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import MapOutlined from '@mui/icons-material/MapOutlined'
import SatelliteAltOutlined from '@mui/icons-material/SatelliteAltOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { showMessage } from '../app/messages.ts'
import { type Text, tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import { loadSurveyPointsFromDatabase, surveyPointList } from '../project/pointStore.ts'
import { openMapPointPicker, pickSurveyPointListEntry } from './pointPickers.tsx'
import { type HeightOf, type SourcePoint, sourcePointOf } from './sourcePoint.ts'

const noSavedPoints = tr(
  'No saved points yet — measure or add points first',
  'هنوز نقطه ذخیره‌شده‌ای وجود ندارد — ابتدا نقطه‌ای اندازه‌گیری یا اضافه کنید',
)

/** Whether the project has points to choose from, read anew; if not, the user is told. */
export async function hasSavedPoints(): Promise<boolean> {
  // Awaited first, because the length below comes from a shared list that may still hold an
  // earlier state.
  await loadSurveyPointsFromDatabase()
  if (surveyPointList.value.length > 0) return true
  showMessage(noSavedPoints)
  return false
}

/**
 * Undefined means either that the project has no points, in which case the message is out and no
 * picker opens, or that the picker gave none.
 */
export async function pickSavedPoint(heightOf?: HeightOf): Promise<SourcePoint | undefined> {
  const point = (await hasSavedPoints()) ? await pickSurveyPointListEntry() : undefined
  return point && sourcePointOf(point, heightOf)
}

/** Ways to fill a point: from a measurement, where that makes sense, the project's points or the map. */
export function PointSourceButtons({
  measure,
  heightOf,
  mapTitle,
  mapStart,
  onPoint,
}: {
  measure?: () => Promise<SourcePoint | undefined>
  heightOf?: HeightOf
  mapTitle: Text
  /**
   * A function, so that the picker starts from the place that holds when the button is pressed,
   * not when it was drawn.
   */
  mapStart?: () => LatLon | undefined
  onPoint: (point: SourcePoint) => void
}) {
  const t = useText()
  const sources = [
    ...(measure
      ? [{ icon: <SatelliteAltOutlined />, label: tr('Measure', 'اندازه‌گیری'), pick: measure }]
      : []),
    {
      icon: <LibraryBooksOutlined />,
      label: tr('Library', 'کتابخانه'),
      pick: () => pickSavedPoint(heightOf),
    },
    {
      icon: <MapOutlined />,
      label: tr('Map', 'نقشه'),
      pick: async () => {
        const place = await openMapPointPicker(mapTitle, mapStart?.())
        return place && sourcePointOf(place, heightOf)
      },
    },
  ]
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: `repeat(${sources.length}, 1fr)`, gap: 1 }}>
      {sources.map(({ icon, label, pick }) => (
        <Button
          key={label.en}
          variant="outlined"
          startIcon={icon}
          onClick={async () => {
            const point = await pick()
            if (point) onPoint(point)
          }}
          sx={{ px: 1, flexDirection: 'column', '& .MuiButton-startIcon': { m: 0 } }}
        >
          {t(label)}
        </Button>
      ))}
    </Box>
  )
}
