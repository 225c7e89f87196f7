import Box from '@mui/material/Box'
import { type ReactNode, useCallback, useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { useNotified, useValue } from '../app/ui/hooks.tsx'
import { useIsTopScreen } from '../app/ui/layerContext.tsx'
import { useMessageShift } from '../app/ui/MessageBar.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import { displaySettings } from '../map/displaySettings.ts'
import type { Size } from '../map/floatingPosition.ts'
import type { MapCamera, MapTap, Margins } from '../map/mapCamera.ts'
import type { MapControlsScreen } from '../map/mapControls.ts'
import type { AnyOverlay } from '../map/overlay.ts'
import { keepReceiverInSight } from '../map/receiverPosition.ts'
import { SurveyMapView } from '../map/SurveyMapView.tsx'
import type { SurveyMap } from '../map/surveyMap.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { DashboardStatus } from '../receiver/strip/DashboardStatus.tsx'
import { fitMapToSurveyPoints } from '../survey/fitMapToSurveyPoints.ts'
import { receiverObstacle } from '../survey/receiverObstacle.ts'
import { giveFeedback } from '../survey/surveySounds.ts'
import { FloatingBubbleLevel } from '../survey/tilt/BubbleLevel.tsx'
import { GuidancePanel, type GuidanceTexts } from './GuidancePanel.tsx'
import type { Guidance, Guide } from './guidance.ts'
import { GuidanceRun, type GuidanceState } from './guidanceRun.ts'
import { soundGuidance } from './guidanceSounds.ts'
import { StakeoutCollectButton } from './StakeoutCollectButton.tsx'
import { StakeoutToolbar } from './StakeoutToolbar.tsx'

/** What toolbar, step bar and collect button leave free of the map. */
const freeMargins: Margins = { left: 80, top: 90, right: 40, bottom: 100 }
const OVER_MAP_PX = 64

/**
 * The stakeout screens that lead to a place. What there is to stake out says where to go (`guide`), what the panel
 * tells of it (`texts`), how it looks on the map (`overlays`) and how the rover's place is recorded (`collect`).
 */
export function StakeoutFrame({
  screen,
  guide,
  noTarget,
  texts,
  map,
  places,
  collect,
  ...frame
}: Omit<GuidedMapFrameProps, 'run' | 'toolbar' | 'panel' | 'onMapArea'> & {
  /** Remembers for itself whether its map buttons are shown. */
  screen: MapControlsScreen
  guide: Guide | undefined
  /** Why there is nothing to go to, while there is no guide. */
  noTarget?: Text
  texts: GuidanceTexts
  /** What "Fit to Bounds" shows beside the project's points. */
  places?: readonly LatLon[]
  /** Answers whether the point was stored. */
  collect: (epoch: PositionEpoch, guidance: Guidance) => Promise<boolean>
}) {
  const run = useGuidanceRun(guide)
  return (
    <GuidedMapFrame
      {...frame}
      run={run}
      map={map}
      toolbar={
        <StakeoutToolbar
          screen={screen}
          onFit={() => map && fitMapToSurveyPoints(map, freeMargins, places)}
        />
      }
      onMapArea={(area) => <CollectButton run={run} area={area} collect={collect} />}
      panel={<GuidancePanel run={run} texts={texts} noTarget={noTarget} />}
    />
  )
}

interface GuidedMapFrameProps {
  run: GuidanceRun
  camera: MapCamera
  /** The map, once `onMap` has told it. */
  map: SurveyMap | null
  onMap: (map: SurveyMap | null) => void
  onMapTap?: (tap: MapTap) => void
  rotateGestures?: boolean
  /** From the bottom up. Asked with each epoch: answer the same objects for what has not changed. */
  overlays: (state: GuidanceState) => readonly AnyOverlay[]
  toolbar: ReactNode
  /** What is tied to places of the map. */
  onPlaces?: ReactNode
  /** Stands on the map's top. */
  overMap?: ReactNode
  /** Whatever else lies over the map, once its size is known. */
  onMapArea: (area: Size) => ReactNode
  /** Under the map. */
  panel: ReactNode
}

/** Every stakeout screen: status strip, map with its buttons, and the panel that guides. */
export function GuidedMapFrame({
  run,
  camera,
  map,
  onMap,
  onMapTap,
  rotateGestures,
  overlays,
  toolbar,
  onPlaces,
  overMap,
  onMapArea,
  panel,
}: GuidedMapFrameProps) {
  const [area, setArea] = useState({ width: 0, height: 0 })
  const { laserEye } = useValue(displaySettings)
  useEffect(() => {
    if (map && laserEye) return keepReceiverInSight(map, freeMargins)
  }, [map, laserEye])
  const topPx = overMap ? OVER_MAP_PX : 0
  useMessageShift(topPx)

  return (
    <Screen strip={<DashboardStatus showBackButton />} fill>
      <Box
        sx={{
          flex: 1,
          minHeight: 0,
          display: 'grid',
          gridTemplateRows: 'minmax(0, 1fr) auto',
          // A device held across has its room at the side.
          '@media (orientation: landscape)': {
            gridTemplateRows: 'minmax(0, 1fr)',
            gridTemplateColumns: 'minmax(0, 1fr) minmax(300px, 34%)',
          },
        }}
      >
        <Box sx={{ position: 'relative', minWidth: 0 }}>
          <SizeReportingBox fill onSize={setArea} />
          {area.width > 0 && (
            <GuidedMap
              run={run}
              camera={camera}
              onMap={onMap}
              onTap={onMapTap}
              rotateGestures={rotateGestures}
              overlays={overlays}
              topInsetPx={topPx}
            >
              {onPlaces}
            </GuidedMap>
          )}
          <Box sx={{ position: 'absolute' }} style={{ left: 16, top: 16, bottom: 12 }}>
            {toolbar}
          </Box>
          {overMap && (
            <Box
              sx={{ position: 'absolute', top: 12, maxWidth: 420, mx: 'auto' }}
              style={{ left: 76, right: 12 }}
            >
              {overMap}
            </Box>
          )}
          <FloatingBubbleLevel area={area} topPx={16 + topPx} />
          {area.width > 0 && onMapArea(area)}
        </Box>
        {panel}
      </Box>
    </Screen>
  )
}

/** `isEndless`: the target is a height, not a place at which one arrives. */
export function useGuidanceRun(guide: Guide | undefined, isEndless = false): GuidanceRun {
  const [run] = useState(() => new GuidanceRun())
  useEffect(() => run.start(), [run])
  useLayoutEffect(() => run.setGuide(guide), [run, guide])
  const isTop = useIsTopScreen()
  useEffect(() => (isTop ? soundGuidance(run, undefined, isEndless) : undefined), [run, isTop, isEndless])
  return run
}

/** Follows each epoch, once the panel has shown it: drawing a map takes a slow phone longer than a glance allows. */
function GuidedMap({
  run,
  camera,
  onMap,
  onTap,
  rotateGestures,
  overlays,
  topInsetPx,
  children,
}: {
  run: GuidanceRun
  camera: MapCamera
  onMap: (map: SurveyMap | null) => void
  onTap?: (tap: MapTap) => void
  rotateGestures?: boolean
  overlays: (state: GuidanceState) => readonly AnyOverlay[]
  topInsetPx: number
  children: ReactNode
}) {
  const [state, setState] = useState(run.state.value)
  useEffect(() => {
    let frame = 0
    const stop = run.state.addListener(() => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => setTimeout(() => setState(run.state.value)))
    })
    return () => {
      cancelAnimationFrame(frame)
      stop()
    }
  }, [run])
  return (
    <SurveyMapView
      ref={onMap}
      initialCamera={camera}
      overlays={useMemo(() => overlays(state), [overlays, state])}
      onTap={onTap}
      rotateGestures={rotateGestures}
      topInsetPx={topInsetPx}
    >
      {children}
    </SurveyMapView>
  )
}

function CollectButton({
  run,
  area,
  collect,
}: {
  run: GuidanceRun
  area: Size
  collect: (epoch: PositionEpoch, guidance: Guidance) => Promise<boolean>
}) {
  const isReady = useNotified(run.state, () => run.state.value.guidance !== undefined)
  const press = useCallback(async () => {
    // What counts is the epoch of this moment, whatever is awaited later.
    const { epoch, guidance, obstacle } = run.now()
    if (epoch && guidance) return collect(epoch, guidance)
    giveFeedback('warning')
    const reason = obstacle ?? receiverObstacle() ?? (epoch ? noTarget : noPosition)
    showMessage(joinTexts(tr('Nothing recorded. ', 'چیزی ثبت نشد. '), reason), { kind: 'error', atTop: true })
    return false
  }, [run, collect])
  return <StakeoutCollectButton area={area} isReady={isReady} onCollect={press} />
}

const noPosition = tr('There is no live position.', 'موقعیت زنده‌ای وجود ندارد.')
const noTarget = tr('There is no target.', 'هدفی وجود ندارد.')
