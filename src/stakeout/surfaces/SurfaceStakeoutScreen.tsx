/*
 * Runs the stakeout of a surface on the map: it loads the surface asked for, guides the rover
 * against it, draws it flat or as a tilted body, and records points with their cut or fill. The
 * surface and its settings live in shared holders that outlast the screen, so the settings sheet
 * and the library can change them from outside. A change of surface or offset yields a new guide
 * for the run, and the panel, the cut and fill bar and the pole on the body all read from that
 * run. The drawing is an object outside React, which effects keep in step with the settings and
 * the epochs.
 */
import CropFree from '@mui/icons-material/CropFree'
import FolderOpenOutlined from '@mui/icons-material/FolderOpenOutlined'
import LayersClear from '@mui/icons-material/LayersClear'
import LayersRounded from '@mui/icons-material/LayersRounded'
import Tune from '@mui/icons-material/Tune'
import ViewInAr from '@mui/icons-material/ViewInAr'
import Box from '@mui/material/Box'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { useValue } from '../../app/ui/hooks.tsx'
import { showBaseMapPicker } from '../../map/BaseMapPicker.tsx'
import { displaySettings } from '../../map/displaySettings.ts'
import { MapControlButton } from '../../map/MapControlButton.tsx'
import { MapControlsPanel } from '../../map/MapControlsPanel.tsx'
import { initialMapCamera, type Margins } from '../../map/mapCamera.ts'
import type { AnyOverlay, MapOverlay } from '../../map/overlay.ts'
import type { SurveyMap } from '../../map/surveyMap.ts'
import { surveyPointOverlay } from '../../map/surveyPoints.ts'
import { surveyPointList } from '../../project/pointStore.ts'
import { livePosition } from '../../receiver/link/epochs.ts'
import { AntennaHeightButton } from '../../survey/AntennaHeightButton.tsx'
import { openMeasurePointSheet } from '../../survey/averaged_sheet/MeasurePointSheet.tsx'
import { SurfaceIcon } from '../../survey/graphics/StakeoutGraphics.tsx'
import { nextNumericPointNames } from '../../survey/nextPoint.ts'
import { usePointSelection } from '../../survey/usePointSelection.tsx'
import type { GuidanceRun } from '../guidanceRun.ts'
import { GuidedMapFrame, useGuidanceRun } from '../StakeoutFrame.tsx'
import { StakeoutToolButtons } from '../StakeoutToolbar.tsx'
import { stakeoutPreferences } from '../stakeoutPreferences.ts'
import {
  changeSurfaceSettings,
  currentDesignSurface,
  type DesignSurface,
  isSurfaceInUse,
  removeDesignSurface,
  surfaceSettings,
} from './designSurface.ts'
import { CutFillBar, SurfaceElevationLegend, SurfacePoleMarker } from './SurfaceOverMap.tsx'
import { SurfacePanel } from './SurfacePanel.tsx'
import { showSurfaceSettings } from './SurfaceSettingsSheet.tsx'
import { guideToSurface, makeSurfaceStakeCheck, surfaceStakeStatusText } from './surfaceGuidance.ts'
import type { SavedSurface } from './surfaceLibrary.ts'
import { loadSurface } from './surfaceTransfer.ts'

const fitMargins: Margins = { left: 80, top: 80, right: 60, bottom: 80 }
/**
 * Shared by the 3D button and by fitting, so that both end in the same view.
 */
const TILT_DEG = 55

/** Says where the ground has to go or to come so that it lies as a surface was designed. */
export default function SurfaceStakeoutScreen({
  args: { surface: asked },
}: ScreenProps<{ surface: SavedSurface }>) {
  const surface = useValue(currentDesignSurface)
  const { verticalOffsetM, is3d, showsTriangles, exaggeration } = useValue(surfaceSettings)
  // Made anew only when the surface or the offset changes, not on every render. Without a surface
  // there is no guide.
  const guide = useMemo(() => surface && guideToSurface(surface, verticalOffsetM), [surface, verticalOffsetM])
  const run = useGuidanceRun(guide, true)
  const [map, setMap] = useState<SurveyMap | null>(null)
  // Worked out once, for the opening view: over the surface still in memory, or else from the live
  // position. Once map and surface are both there, an effect fits the view properly.
  const [camera] = useState(() => (surface && cameraOver(surface)) ?? initialMapCamera(livePosition.value))

  useEffect(() => {
    // True only for the same record object placed in the same project grid. Coming back to the
    // screen then costs nothing, while a changed grid has the surface placed anew.
    if (isSurfaceInUse(asked)) return
    // Guidance against another surface than the chosen one would be worse than none.
    removeDesignSurface()
    // Loading takes time. As the old surface has been removed by now, the screen shows no guidance
    // until the new one is ready.
    void loadSurface(asked)
  }, [asked])

  // The fit depends on the triangles, not on the whole surface. Choosing another height reference
  // makes a new surface object around the same triangles, and that must not move the map under the
  // user.
  const tin = surface?.tin
  useEffect(() => {
    if (map && tin) void fitTo(map, currentDesignSurface.value)
  }, [map, tin])
  useEffect(() => {
    // The surface is among the dependencies because each one brings a new drawing, which has to be
    // told the settings already in force.
    surface?.drawing.setLook({ is3d, showsTriangles, exaggeration })
  }, [surface, is3d, showsTriangles, exaggeration])
  useFollowingPole(run, surface)

  const points = useValue(surveyPointList)
  const display = useValue(displaySettings)
  const recorded = useMemo(() => surveyPointOverlay('sf', points, display), [points, display])
  const { select, ring, mark } = usePointSelection(map, recorded)
  // Kept while nothing in it changes, so that the overlays callback below also stays the same
  // function from one render to the next.
  const layers = useMemo((): AnyOverlay[] => {
    const drawn = surface ? [{ id: 'srf-fill', drawing: surface.drawing }, outlineOverlay(surface, is3d)] : []
    return [...drawn, recorded, ring]
  }, [surface, is3d, recorded, ring])

  async function toggle3d(): Promise<void> {
    changeSurfaceSettings({ is3d: !is3d })
    // Here is3d still has the value from before the switch. Leaving 3D therefore gives tilt 0 and
    // bearing 0, with north up; entering it gives tilt 55 and leaves the bearing alone, since
    // spreading false adds nothing.
    await map?.moveTo(map.camera, {
      tiltDeg: is3d ? 0 : TILT_DEG,
      ...(is3d && { bearingDeg: 0 }),
      durationMs: 450,
    })
  }

  async function remove(): Promise<void> {
    // Goes back to plan view first. The 3D button is shown only with a surface, so removing it
    // straight away would leave a tilted map without the button that levels it.
    if (is3d) await toggle3d()
    removeDesignSurface()
  }

  // The useCallback among the props is a hook like those above, so no early return may be put
  // before this point. Most surface buttons appear only with a surface; the settings can be opened
  // without one.
  return (
    <GuidedMapFrame
      run={run}
      camera={camera}
      map={map}
      onMap={setMap}
      onMapTap={select}
      rotateGestures={is3d}
      overlays={useCallback(() => layers, [layers])}
      onPlaces={
        <>
          {mark}
          {surface && is3d && <SurfacePoleMarker run={run} surface={surface} />}
        </>
      }
      toolbar={
        <MapControlsPanel screen="surfaceStakeout" gap={6} spread>
          <MapControlButton
            label={tr('Open a LandXML surface', 'باز کردن سطح LandXML')}
            icon={FolderOpenOutlined}
            active={surface !== undefined}
            toggle={false}
            onClick={() => void chooseSurface()}
          />
          {surface && (
            <MapControlButton
              label={tr('Remove the loaded surface', 'حذف سطح بارگذاری‌شده')}
              icon={LayersClear}
              onClick={() => void remove()}
            />
          )}
          <MapControlButton
            label={tr('Map Layers', 'لایه‌های نقشه')}
            icon={LayersRounded}
            onClick={() => void showBaseMapPicker()}
          />
          <AntennaHeightButton />
          {surface && (
            <MapControlButton
              label={tr('Fit to surface', 'تنظیم روی سطح')}
              icon={CropFree}
              onClick={() => map && void fitTo(map, surface)}
            />
          )}
          {surface && (
            <MapControlButton
              label={is3d ? tr('Back to plan view', 'بازگشت به نمای پلان') : tr('Show in 3D', 'نمایش سه‌بعدی')}
              icon={ViewInAr}
              active={is3d}
              toggle={false}
              onClick={() => void toggle3d()}
            />
          )}
          {surface && (
            <MapControlButton
              label={
                showsTriangles
                  ? tr('Hide triangles', 'پنهان کردن مثلث‌ها')
                  : tr('Show triangles', 'نمایش مثلث‌ها')
              }
              active={showsTriangles}
              toggle={false}
              onClick={() => changeSurfaceSettings({ showsTriangles: !showsTriangles })}
            >
              <SurfaceIcon />
            </MapControlButton>
          )}
          <StakeoutToolButtons />
          <MapControlButton
            label={tr('Surface Settings', 'تنظیمات سطح')}
            icon={Tune}
            onClick={() => showSurfaceSettings(surface, run)}
          />
        </MapControlsPanel>
      }
      onMapArea={() =>
        surface && (
          <Box
            dir="ltr"
            sx={{ position: 'absolute', top: 16, display: 'grid', justifyItems: 'end', gap: 1 }}
            style={{ right: 16 }}
          >
            <SurfaceElevationLegend surface={surface} />
            <CutFillBar run={run} surface={surface} />
          </Box>
        )
      }
      panel={<SurfacePanel run={run} surface={surface} onCollect={() => surface && void record(surface)} />}
    />
  )
}

function cameraOver({ mesh: { bounds } }: DesignSurface) {
  // Bounds run west, south, east, north, in degrees. The centre is the plain mean: south 35.0 and
  // north 35.2 give 35.1.
  const [west, south, east, north] = bounds
  return { latDeg: (south + north) / 2, lonDeg: (west + east) / 2, zoom: 17 }
}

async function fitTo(map: SurveyMap, surface: DesignSurface | undefined): Promise<void> {
  if (!surface) return
  const [west, south, east, north] = surface.mesh.bounds
  const bounds = { southWest: { latDeg: south, lonDeg: west }, northEast: { latDeg: north, lonDeg: east } }
  // Awaited, because the tilt that follows starts from map.camera and has to find the fitted view
  // there. Begun together, the two movements would compete.
  await map.fitBounds(bounds, { margins: fitMargins, durationMs: 500 })
  // Read from the holder after the wait, so a switch to or from 3D during the movement counts.
  if (surfaceSettings.value.is3d) await map.moveTo(map.camera, { tiltDeg: TILT_DEG, durationMs: 450 })
}

/** The edges without a neighbour; on the body its walls show them. */
function outlineOverlay({ mesh: { outline } }: DesignSurface, is3d: boolean): MapOverlay {
  const coordinates: number[][][] = []
  // The outline is a flat list with four numbers to an edge: longitude and latitude of its start,
  // then of its end. Eight numbers thus give two separate lines, at 0 and at 4. The edges needn't
  // be in order, since they are not joined into a ring.
  for (let at = 0; at < outline.length; at += 4) {
    coordinates.push([
      [outline[at], outline[at + 1]],
      [outline[at + 2], outline[at + 3]],
    ])
  }
  // In 3D the overlay stays in place with no features, so its ids and layer are the same in both
  // views.
  return {
    id: 'srf-outline-src',
    features: is3d
      ? []
      : [{ type: 'Feature', geometry: { type: 'MultiLineString', coordinates }, properties: {} }],
    layers: [
      {
        id: 'srf-outline',
        type: 'line',
        layout: { 'line-cap': 'round', 'line-join': 'round' },
        paint: { 'line-opacity': 0.9, 'line-color': '#FFFFFF', 'line-width': 2.5 },
      },
    ],
  }
}

/** Draws the rover on the body with each epoch. */
function useFollowingPole(run: GuidanceRun, surface: DesignSurface | undefined): void {
  useEffect(() => {
    if (!surface) return
    // Reads epoch and offset from the holders at each call, so the listener need not be renewed
    // when the offset changes.
    const follow = () => {
      const { epoch } = run.state.value
      const { verticalOffsetM } = surfaceSettings.value
      // There is no check without an epoch, and no design height where the surface gives none. In
      // both cases the drawing is handed undefined in place of a pole. The offset is taken off
      // both heights, so their difference stays true: design 100.2 and measured 100.5 with an
      // offset of 0.2 are drawn at 100.0 and 100.3.
      const check = epoch && makeSurfaceStakeCheck(surface, epoch, verticalOffsetM)
      const pole =
        check?.designM === undefined
          ? undefined
          : // The drawn body doesn't move with the offset.
            { designM: check.designM - verticalOffsetM, measuredM: check.measuredM - verticalOffsetM }
      surface.drawing.setPole(pole && epoch && { ...pole, latDeg: epoch.latDeg, lonDeg: epoch.lonDeg })
    }
    // Draws the epoch at hand straight away; a new surface would otherwise wait for the next one.
    follow()
    // What addListener returns serves as React's cleanup, so a replaced surface's drawing gets no
    // more poles.
    return run.state.addListener(follow)
  }, [run, surface])
}

async function chooseSurface(): Promise<void> {
  const chosen = await openScreen('surfaceLibrary', { isPicker: true })
  // Leaving the library without a choice changes nothing.
  if (chosen) await loadSurface(chosen)
}

/** Measures a point whose code says how it lies to the design. */
async function record(surface: DesignSurface): Promise<void> {
  // Offset and tolerance are read once, before the sheet opens, so the point's code is judged by
  // the values that held then.
  const { verticalOffsetM } = surfaceSettings.value
  const { toleranceM } = stakeoutPreferences.value
  const result = await openMeasurePointSheet({
    title: surface.record.name,
    type: 'SURFACE_STAKEOUT',
    saveKey: 'measure_point_save_stakeout',
    name: nextNumericPointNames(1)[0],
    // Worked out for the place the sheet hands in, not for the rover's latest epoch. Where no
    // check can be made, the suffix is empty.
    codeSuffix: (place) => {
      const check = makeSurfaceStakeCheck(surface, place, verticalOffsetM)
      return check ? surfaceStakeStatusText(check, toleranceM) : ''
    },
  })
  // Neither a cancelled sheet nor a point that was not stored may be reported as recorded.
  if (!result?.isStored) return
  const { name, code } = result
  // In the Persian text the code is wrapped in direction isolates, so that its signs and digits
  // keep their left-to-right order.
  showMessage(
    joinTexts(tr(`Point ${name} recorded (${code})`, `نقطه ${name} ثبت شد (\u2066${code}\u2069)`)),
    {
      kind: 'success',
      atTop: true,
    },
  )
}
