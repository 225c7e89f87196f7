/*
 * Shows a working survey map with controls to fill it with made-up points and a sample CAD
 * drawing, plus a sheet with the symbols and cursors drawn on or over maps. The buttons write to
 * the shared point list and the shared current drawing. The page listens to the point list and the
 * display settings, builds one overlay from them, and hands that overlay both to the map and to
 * the search for a tapped point. Camera actions need the map object, which exists only once the
 * map view has mounted.
 */
import AddCircleOutlined from '@mui/icons-material/AddCircleOutlined'
import Architecture from '@mui/icons-material/Architecture'
import CropFree from '@mui/icons-material/CropFree'
import GridOn from '@mui/icons-material/GridOn'
import LayersRounded from '@mui/icons-material/LayersRounded'
import MyLocation from '@mui/icons-material/MyLocation'
import Palette from '@mui/icons-material/PaletteOutlined'
import Box from '@mui/material/Box'
import { useMemo, useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import { openSheet } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { useValue } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { SizeReportingBox } from '../../app/ui/SizeReportingBox.tsx'
import { showBaseMapPicker } from '../../map/BaseMapPicker.tsx'
import { currentCadDrawing, lineTypePatterns } from '../../map/cadDrawing.ts'
import { DraggableFloatingButton } from '../../map/DraggableFloatingButton.tsx'
import { displaySettings } from '../../map/displaySettings.ts'
import { DrawingView } from '../../map/drawings/DrawingView.tsx'
import {
  dxfPointSymbol,
  layerPointStyles,
  layerPointSymbol,
  pointSymbols,
  positionIcons,
} from '../../map/drawings/symbols.ts'
import { cogoToolIcons, drawToolIcons } from '../../map/drawings/tools.ts'
import {
  buildGeoJsonLineFeature,
  buildGeoJsonPointFeature,
  computeLatLngBounds,
  placesOfFeatures,
} from '../../map/geoJson.ts'
import { CameraStakeoutOverlay } from '../../map/graphics/CameraStakeoutOverlay.tsx'
import { CompassMiniRadar } from '../../map/graphics/CompassGuides.tsx'
import type { ImagePoint } from '../../map/graphics/cameraStakeout.ts'
import { PickCursor } from '../../map/graphics/PickCursor.tsx'
import { MapControlButton } from '../../map/MapControlButton.tsx'
import { MapControlsPanel } from '../../map/MapControlsPanel.tsx'
import { initialMapCamera } from '../../map/mapCamera.ts'
import { goToReceiverPosition } from '../../map/receiverPosition.ts'
import { SurveyMapView } from '../../map/SurveyMapView.tsx'
import { snapKinds } from '../../map/snapKinds.ts'
import type { SurveyMap } from '../../map/surveyMap.ts'
import { findSurveyPointAtTap, surveyPointOverlay } from '../../map/surveyPoints.ts'
import { type SurveyPointListEntry, surveyPointList } from '../../project/pointStore.ts'

/**
 * Origin of the made-up points and the sample drawing, first camera position, and fallback where
 * there is no map or no extent yet. The metre factors further down fit this latitude, so moving it
 * far north or south would distort the east-west spacing.
 */
const start = { latDeg: 35.7, lonDeg: 51.4 }

/** Points on a grid of 5 m, in the shared list only: nothing is stored. */
function madePoints(count: number): SurveyPointListEntry[] {
  // Makes the grid about square. For 50,000 points this gives 224 columns, so index 224 starts the
  // second row, and the last row holds 48 points. A count of 0 gives 0 columns, but the callback
  // that divides by them then never runs.
  const columns = Math.ceil(Math.sqrt(count))
  return Array.from({ length: count }, (_, index) => ({
    latDeg: start.latDeg + 0.000045 * Math.floor(index / columns),
    lonDeg: start.lonDeg + 0.000055 * (index % columns),
    name: `P${index + 1}`,
    code: 'tree',
    elevation: '1180.123',
    comment: '',
  }))
}

/**
 * Turns metres north and east of the start into degrees, using about 111,000 m for a degree of
 * latitude and 90,000 m for one of longitude near 35.7° north. For example, offset(5, 40) adds
 * about 0.000045° and 0.000444°. This flat reckoning suits only short distances. As a const it
 * must stand above drawingFeatures, which calls it while the module loads.
 */
const offset = (north: number, east: number) => ({
  latDeg: start.latDeg + north / 111_000,
  lonDeg: start.lonDeg + east / 90_000,
})

/** A line of each type with its name, 5 m apart, the texts 2 m high. */
const drawingFeatures = Object.keys(lineTypePatterns).flatMap((dash, index) => {
  // Shared by the three features of a line type, so its line, name and end point have the same
  // layer and colour.
  const common = { layer: '0', color: '#B3261E' }
  // Runs 40 m east, each type 5 m north of the one before. The dash property is left out for
  // 'solid', so that a plain line is one without a dash rather than one naming a pattern.
  const line = buildGeoJsonLineFeature([offset(5 * index, 0), offset(5 * index, 40)], {
    ...common,
    geomKind: 'path',
    ...(dash === 'solid' ? {} : { dash }),
  })
  // Starts 1 m north of the line's western end, so the name stands clear of its line. Each name is
  // turned 5° further than the last: index 2 lies 11 m north with a rotation of -10. The mixed
  // Persian and Latin text tries both writing directions in one label.
  const text = buildGeoJsonPointFeature(offset(5 * index + 1, 0), {
    ...common,
    geomKind: 'text',
    text: `${dash} خط ${index}`,
    hm: 2,
    anchor: 'bottom-left',
    rot: -5 * index,
  })
  // flatMap joins these triples into one flat list of features. The point marks the eastern end of
  // the line.
  return [line, text, buildGeoJsonPointFeature(offset(5 * index, 40), { ...common, geomKind: 'point' })]
})
/**
 * Built once at loading, so each press of the drawing button sets the same object. If no bounds
 * can be computed, the extent shrinks to the start point and still has both corners.
 */
const sampleDrawing = {
  features: drawingFeatures,
  extent: computeLatLngBounds(placesOfFeatures(drawingFeatures)) ?? { southWest: start, northEast: start },
  hiddenLayers: new Set<string>(),
}

/** The map's building blocks on one page, with as many points as one likes. */
export default function MapBlocksScreen() {
  // The map is kept in state, not in a plain ref, so the page renders again when the view hands it
  // over. Until then it is null, and each handler below has to allow for that.
  const [map, setMap] = useState<SurveyMap | null>(null)
  // Size of the area the floating button can be dragged in. It comes from the box that fills the
  // screen behind the map and is zero by zero until that box first reports.
  const [area, setArea] = useState({ width: 0, height: 0 })
  const points = useValue(surveyPointList)
  const settings = useValue(displaySettings)
  // Rebuilt only when the points or the settings change, since building it for 50,000 points on
  // each render would be wasteful. The array handed to the map below is memoized as well, because
  // a fresh array each time would look like a change of overlays.
  const overlay = useMemo(() => surveyPointOverlay('blocks', points, settings), [points, settings])

  function fit(): void {
    // Without bounds, or before the map is there, the camera stays where it is.
    const bounds = computeLatLngBounds(points)
    if (bounds) void map?.fitBounds(bounds)
  }

  return (
    <Screen title={tr('Map blocks', 'اجزای نقشه')} fill>
      <Box sx={{ position: 'absolute', inset: 0 }}>
        <SizeReportingBox fill onSize={setArea} />
      </Box>
      <SurveyMapView
        ref={setMap}
        initialCamera={initialMapCamera(start)}
        overlays={useMemo(() => [overlay], [overlay])}
        onTap={(tap) => {
          // Searches the same overlay that is drawn, so the answer fits what the user sees. A tap
          // that hits no point, or comes before the map is known, shows its coordinates with eight
          // decimals, a step of about a millimetre.
          const point = map && findSurveyPointAtTap(map, tap, overlay)
          showMessage(point ? point.name : `${tap.latDeg.toFixed(8)}, ${tap.lonDeg.toFixed(8)}`)
        }}
      >
        <Box sx={{ position: 'absolute', left: 16, top: 16, bottom: 120 }}>
          <MapControlsPanel screen="pointSurvey" spread>
            <MapControlButton
              label={tr('Map Layers', 'لایه‌های نقشه')}
              icon={LayersRounded}
              onClick={() => void showBaseMapPicker()}
            />
            <MapControlButton label={tr('Fit to Bounds', 'نمایش کل محدوده')} icon={CropFree} onClick={fit} />
            <MapControlButton
              label={tr('50,000 points', '۵۰٬۰۰۰ نقطه')}
              icon={GridOn}
              active={points.length >= 50_000}
              onClick={() => {
                // Replaces the whole shared list, so points listed before, including single ones
                // added by the button below, are gone from it.
                surveyPointList.value = madePoints(50_000)
              }}
            />
            <MapControlButton
              label={tr('One more point', 'یک نقطه دیگر')}
              icon={AddCircleOutlined}
              onClick={() => {
                // Puts the new point where the camera looks, or at the start while there is no
                // map. madePoints(1) only lends the remaining fields, such as code and elevation.
                // Its position and name are overwritten.
                const camera = map?.camera ?? start
                const point = { ...madePoints(1)[0], latDeg: camera.latDeg, lonDeg: camera.lonDeg }
                // Makes a new array instead of pushing into the old one, because the memoized
                // overlay compares arrays by identity and would miss a push. The name follows the
                // length, so after 50,000 points comes P50001.
                surveyPointList.value = [...points, { ...point, name: `P${points.length + 1}` }]
              }}
            />
            <MapControlButton
              label={tr('Go to current position', 'رفتن به موقعیت فعلی')}
              icon={MyLocation}
              onClick={() => map && void goToReceiverPosition(map)}
            />
            <MapControlButton
              label={tr('A drawing', 'یک نقشه CAD')}
              icon={Architecture}
              onClick={() => {
                // The drawing lies around the start point, so the camera is moved to its extent,
                // or the user might be looking elsewhere and see no change.
                currentCadDrawing.value = sampleDrawing
                map?.fitBounds(sampleDrawing.extent)
              }}
            />
            <MapControlButton
              label={tr('Drawings', 'طرح‌ها')}
              icon={Palette}
              onClick={() => void openSheet(() => <AllDrawings />)}
            />
          </MapControlsPanel>
        </Box>
        <DraggableFloatingButton
          label={tr('Measure', 'برداشت')}
          area={area}
          size={68}
          placeKeys={['blocks_fab_x', 'blocks_fab_y']}
          onClick={() => showMessage(tr('Measure', 'برداشت'))}
        >
          <Box
            sx={{
              width: 68,
              height: 68,
              borderRadius: '50%',
              bgcolor: 'secondary.main',
              boxShadow: 4,
              opacity: 0.9,
            }}
          />
        </DraggableFloatingButton>
      </SurveyMapView>
    </Screen>
  )
}

/**
 * Gathers its arguments into an array typed as image points, which keeps the pole outlines below
 * short. It is separate from the local line inside drawingFeatures.
 */
const line = (...points: ImagePoint[]) => points

/**
 * Content of the sheet opened by the Drawings button. It takes no data from the page, so it looks
 * the same whatever the map shows.
 */
function AllDrawings() {
  // Brings icons from several sources into one list, so they can be compared at one size. The
  // order does not change while the sheet is open, which is what makes the index good enough as a
  // key.
  const all = [
    ...Object.values(drawToolIcons),
    ...Object.values(cogoToolIcons),
    ...pointSymbols,
    ...positionIcons,
    ...layerPointStyles.map((style) => layerPointSymbol(style)),
    ...[0, 2, 3, 32, 34, 35, 67].map(dxfPointSymbol),
  ]
  // The camera overlay gets the same 180 by 320 as the box around it, so the two must be changed
  // together. In the last box each snap kind has a row 40 high: index 1 has its touch at y 76 and
  // its tip and snap at y 60, with the touch 40 to the right of the tip. The direction (0.8, 0.6)
  // has length 1.
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 2, p: 2 }}>
      {all.map((drawing, index) => (
        <DrawingView key={index} drawing={drawing} size={48} />
      ))}
      <CompassMiniRadar bearingDeg={-15} distanceM={50} />
      <Box sx={{ position: 'relative', width: 180, height: 320, bgcolor: '#7a8b72' }}>
        <CameraStakeoutOverlay
          size={{ width: 180, height: 320 }}
          poleOutline={{ left: line([0, 340], [800, 300]), right: line([0, 380], [800, 420]) }}
          guideSegment={{ start: [800, 360], end: [1000, 560], targetInFront: true }}
          targetName="P7"
          targetDistanceM={0.42}
          near
        />
      </Box>
      <Box sx={{ position: 'relative', width: 150, height: 320, bgcolor: '#dfe7ed' }}>
        {snapKinds.map((kind, index) => (
          <PickCursor
            key={kind}
            touch={{ x: 100, y: 40 * index + 36 }}
            tip={{ x: 60, y: 40 * index + 20 }}
            snap={{ kind, at: { x: 30, y: 40 * index + 20 }, direction: { x: 0.8, y: 0.6 } }}
          />
        ))}
      </Box>
    </Box>
  )
}
