/*
 * Guides the rover to one point at a time out of an ordered list. The list and the index of the
 * current point are one state, and the guide, the flag, the camera moves and the name used for
 * recording follow from that point. The state changes through the step bar, through a tap on a
 * recorded point in the map, or when the project's point list changes. Each way computes new
 * targets from the present ones and stores the result.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import type { ScreenProps } from '../app/navigation.ts'
import { joinTexts, ltrText, tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { degrees } from '../geodesy/coordinates.ts'
import { displaySettings } from '../map/displaySettings.ts'
import type { MapTap } from '../map/mapCamera.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { findSurveyPointAtTap, surveyPointOverlay } from '../map/surveyPoints.ts'
import { type SurveyPointListEntry, surveyPointList } from '../project/pointStore.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import type { GuidanceTexts } from './GuidancePanel.tsx'
import { type Guidance, guideToPoint } from './guidance.ts'
import type { GuidanceState } from './guidanceRun.ts'
import { PointStepBar } from './PointStepBar.tsx'
import { recordStaked } from './recordStaked.ts'
import { StakeoutFrame } from './StakeoutFrame.tsx'
import { targetOverlay, wayToPointOverlay } from './stakeoutOverlays.ts'
import {
  initPointStakeoutTargets,
  refreshStakeoutTargets,
  type StakeoutTargets,
  selectStakeoutTarget,
  stepStakeoutTarget,
} from './stakeoutTargets.ts'

const texts: GuidanceTexts = {
  reached: tr('On point', 'روی نقطه'),
  // With east as the first argument, atan2 counts clockwise from north, as an azimuth does. Its
  // result runs from -180 to 180 degrees, so a full turn is added and the remainder taken: northM
  // 1 and eastM -1 give -45, which becomes 315.
  hint: ({ northM, eastM }) => {
    const azimuthDeg = (degrees(Math.atan2(eastM, northM)) + 360) % 360
    return joinTexts(tr('Azimuth ', 'آزیموت '), ltrText(`${azimuthDeg.toFixed(0)}°`))
  },
  // The label carries the direction and the value only the amount: an eastM of -0.5 reads "Go
  // West" and "0.500 m".
  values: ({ northM, eastM }) => [
    {
      label: northM >= 0 ? tr('Go North', 'به شمال بروید') : tr('Go South', 'به جنوب بروید'),
      value: `${Math.abs(northM).toFixed(3)} m`,
    },
    {
      label: eastM >= 0 ? tr('Go East', 'به شرق بروید') : tr('Go West', 'به غرب بروید'),
      value: `${Math.abs(eastM).toFixed(3)} m`,
    },
  ],
}

/** Leads to one point after the other; a tap on the map chooses another one. */
export default function PointStakeoutScreen({
  args: { target, points },
}: ScreenProps<{ target: SurveyPointListEntry; points: readonly SurveyPointListEntry[] }>) {
  const { targets, setTargets, current } = useTargets(target, points)
  // With an empty list there is no current point, so the guide is undefined too, and the frame has
  // the noTarget text for that case.
  const guide = useMemo(() => current && guideToPoint(current), [current])
  const [map, setMap] = useState<SurveyMap | null>(null)
  const listed = useValue(surveyPointList)
  const settings = useValue(displaySettings)
  // This overlay is not only drawn: taps are looked up in it as well, so both go by the same
  // points and settings.
  const recorded = useMemo(() => surveyPointOverlay('so', listed, settings), [listed, settings])
  const flag = useMemo(() => targetOverlay(current), [current])
  // Only the way to the point depends on the guidance state; the other two overlays are reused
  // from epoch to epoch.
  const overlays = useCallback(
    (state: GuidanceState) => [recorded, wayToPointOverlay(state), flag],
    [recorded, flag],
  )
  // The map is null until StakeoutFrame hands it over, so the effect also runs then, and
  // afterwards whenever the current point becomes another object.
  useEffect(() => {
    if (map && current) void map.moveTo(current)
  }, [map, current])

  const selectOnMap = useCallback(
    (tap: MapTap) => {
      const point = map && findSurveyPointAtTap(map, tap, recorded)
      // Getting the same object back means that the selection stays as it was. The test below
      // relies on this identity to skip both the update and the message, and a tap that hits no
      // point ends there too.
      const next = point ? selectStakeoutTarget(targets, point) : targets
      if (!point || next === targets) return
      setTargets(next)
      const text = joinTexts(tr('Staking out ', 'در حال پیاده‌سازی '), point.name)
      showMessage(text, { durationMs: 2000, atTop: true })
    },
    [map, recorded, targets, setTargets],
  )
  const name = current?.name ?? ''
  const collect = useCallback(
    (epoch: PositionEpoch, _: Guidance) =>
      recordStaked(
        `${name}_SO`,
        epoch,
        tr(`Staked point recorded for ${name}`, `نقطه پیاده‌سازی‌شده برای ${name} ثبت شد`),
      ),
    [name],
  )

  return (
    <StakeoutFrame
      screen="stakeout"
      guide={guide}
      noTarget={tr('No points to stake out yet', 'هنوز نقطه‌ای برای پیاده‌سازی وجود ندارد')}
      texts={texts}
      camera={{ latDeg: target.latDeg, lonDeg: target.lonDeg, zoom: 19 }}
      map={map}
      onMap={setMap}
      onMapTap={selectOnMap}
      overlays={overlays}
      overMap={
        <PointStepBar
          name={name}
          index={targets.index}
          count={targets.points.length}
          onStep={(step) => setTargets(stepStakeoutTarget(targets, step))}
        />
      }
      collect={collect}
    />
  )
}

/** The points to stake out, as the project has them now. */
function useTargets(target: SurveyPointListEntry, points: readonly SurveyPointListEntry[]) {
  // An empty list of points stands for the whole project list as it is when the screen opens.
  const [targets, setTargets] = useState<StakeoutTargets>(() =>
    initPointStakeoutTargets(target, points.length > 0 ? points : surveyPointList.value),
  )
  // Undefined is written into the type because an empty list has no entry at the index, which the
  // compiler would not tell.
  const current: SurveyPointListEntry | undefined = targets.points[targets.index]
  // Subscribes anew whenever the targets change, since the listener would otherwise refresh an
  // outdated list and undo later steps. What addListener returns serves as the cleanup, so it has
  // to be the function that unsubscribes.
  useEffect(
    () =>
      surveyPointList.addListener(() => {
        const next = refreshStakeoutTargets(targets, surveyPointList.value)
        setTargets(next)
        // Stays false for an empty list. The message appears only when another point has taken the
        // place of the current one; if the id is the same, the refreshed targets are stored
        // silently.
        const left = next.points.length > 0 && next.points[next.index]
        if (!current || !left || left.id === current.id) return
        const text = tr(
          `${current.name} was deleted. Staking out ${left.name}`,
          `${current.name} حذف شد. در حال پیاده‌سازی ${left.name}`,
        )
        showMessage(text, { kind: 'error', durationMs: 8000, atTop: true })
      }),
    [targets, current],
  )
  return { targets, setTargets, current }
}
