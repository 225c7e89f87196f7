import type { LatLon } from '../geodesy/coordinates.ts'
import { computeLatLngBounds } from '../map/geoJson.ts'
import type { Margins } from '../map/mapCamera.ts'
import { goToReceiverPosition } from '../map/receiverPosition.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { surveyPointList } from '../project/pointStore.ts'

/** Shows all points, and other `places`; as long as there are not two, the place where the next one will be. */
export function fitMapToSurveyPoints(map: SurveyMap, margins: Margins, places: readonly LatLon[] = []): void {
  const points = [...surveyPointList.value, ...places]
  const bounds = computeLatLngBounds(points)
  if (bounds && points.length > 1) void map.fitBounds(bounds, { margins, durationMs: 500 })
  else void goToReceiverPosition(map)
}
