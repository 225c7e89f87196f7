/*
 * Guides the rover onto a line through the given points and records positions staked on it. The
 * points pass through useChosenPoints, and one memo derives the guide, the places to draw and the
 * names of both ends from the result. StakeoutFrame receives these together with a function that
 * builds the map overlays for a guidance state and one that records an epoch. When a point is
 * gone, there is no guide, and the frame gets a text that says why.
 */
import { useCallback, useMemo, useState } from 'react'
import type { ScreenProps } from '../app/navigation.ts'
import { joinTexts, ltrText, tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import { formatDistanceCmOrM } from '../geodesy/measurements.ts'
import { displaySettings } from '../map/displaySettings.ts'
import { computeLatLngBounds, type LatLonBounds } from '../map/geoJson.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { cutFillValue, type GuidanceTexts, levelText, metresText } from './GuidancePanel.tsx'
import { guideToLine, type StakeoutLine } from './guidance.ts'
import type { GuidanceState } from './guidanceRun.ts'
import { recordStaked } from './recordStaked.ts'
import { StakeoutFrame } from './StakeoutFrame.tsx'
import { lineEndsOverlay, stakeoutLineOverlay, wayToLineOverlays } from './stakeoutOverlays.ts'
import { useChosenPoints } from './useSurveyPoints.tsx'

const distanceToLine = tr('Distance to line', 'فاصله تا خط')

export const lineTexts: GuidanceTexts = {
  reached: tr('On line', 'روی خط'),
  // The side is where the rover stands, so the advice is the opposite one: 'left' gives "go
  // right". Once the line is reached, the headline no longer shows the distance, so it moves here.
  hint({ side, distanceM }, isReached) {
    if (isReached) return joinTexts(distanceToLine, ': ', ltrText(formatDistanceCmOrM(distanceM)))
    if (!side) return distanceToLine
    const turn = side === 'left' ? tr('go right', 'به راست بروید') : tr('go left', 'به چپ بروید')
    return joinTexts(distanceToLine, ' · ', turn)
  },
  // The sign chooses the label and metresText drops it: a northM of -1.25 reads "To South" and
  // "1.250 m", while 0 counts as north or east. The station keeps its sign, and a missing one
  // counts as 0.
  values: ({ northM, eastM, stationM = 0, cutM }) => [
    {
      label: northM >= 0 ? tr('To North', 'تا شمال') : tr('To South', 'تا جنوب'),
      value: metresText(northM),
    },
    {
      label: eastM >= 0 ? tr('To East', 'تا شرق') : tr('To West', 'تا غرب'),
      value: metresText(eastM),
    },
    { label: tr('Station', 'کیلومتراژ'), value: levelText(stationM) },
    cutFillValue(cutM),
  ],
}

/**
 * This is the middle of the bounding box, not the mean of the points: latitudes 10, 11 and 20 give
 * 15. The cast relies on at least one place being passed.
 */
function middleOf(places: readonly LatLon[]): LatLon {
  const { southWest, northEast } = computeLatLngBounds(places) as LatLonBounds
  return {
    latDeg: (southWest.latDeg + northEast.latDeg) / 2,
    lonDeg: (southWest.lonDeg + northEast.lonDeg) / 2,
  }
}

/** Leads onto a line through points, and tells where along it one stands. */
export default function LineStakeoutScreen({ args: line }: ScreenProps<StakeoutLine>) {
  const [current] = useChosenPoints(line.points)
  const settings = useValue(displaySettings)
  const [map, setMap] = useState<SurveyMap | null>(null)
  // Worked out on the first render only, so the starting view stays the same object when the
  // points change later.
  const [camera] = useState(() => ({ ...middleOf(line.points), zoom: 19 }))
  // A gap means that a point is gone. With three points and one gap, 2 differs from 3: the guide
  // is left out, since a line through the other two would be another line, and the names come from
  // line.points, where both ends still exist.
  const { guide, places, start, end } = useMemo(() => {
    const points = current.filter((point) => point !== undefined)
    const isWhole = points.length === current.length
    const named = isWhole ? points : line.points
    return {
      ...(isWhole ? guideToLine({ ...line, points }) : { guide: undefined, places: [] }),
      start: named[0].name,
      end: named[named.length - 1].name,
    }
  }, [line, current])
  // The line and its ends are built once and reused for each guidance state, so a new epoch only
  // costs the overlays that lead to the line.
  const overlays = useMemo(() => {
    const way = stakeoutLineOverlay(places)
    const ends = lineEndsOverlay(places, [start, end], settings)
    return (state: GuidanceState) => [way, ...wayToLineOverlays(state), ends]
  }, [places, start, end, settings])
  // Depends on the two names alone: for A and B, the first argument is "A_B_LSO".
  const collect = useCallback(
    (epoch: PositionEpoch) =>
      recordStaked(
        `${start}_${end}_LSO`,
        epoch,
        tr(
          `Staked point recorded on line ${start}–${end}`,
          `نقطه پیاده‌سازی‌شده روی خط ${start}–${end} ثبت شد`,
        ),
      ),
    [start, end],
  )
  return (
    <StakeoutFrame
      screen="lineStakeout"
      guide={guide}
      noTarget={tr('A point of this line was deleted', 'یکی از نقاط این خط حذف شده است')}
      texts={lineTexts}
      camera={camera}
      map={map}
      onMap={setMap}
      overlays={overlays}
      places={places}
      collect={collect}
    />
  )
}
