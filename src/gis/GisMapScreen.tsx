/*
 * Runs the collecting of features on a map, from restoring an unfinished feature to measuring,
 * undoing and finishing. The screen opens one collection for as long as it is mounted, and the
 * floating button, the measure key and the panel at the foot all act through it. What they change
 * comes back through shared values, the sketch, the stored features and the layer library, which
 * the canvas and the foot watch. Collecting controls appear only when the collection is open, the
 * sketch is loaded and the map area has been measured.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import CategoryOutlined from '@mui/icons-material/CategoryOutlined'
import CropFree from '@mui/icons-material/CropFree'
import LayersRounded from '@mui/icons-material/LayersRounded'
import ListAlt from '@mui/icons-material/ListAlt'
import MyLocation from '@mui/icons-material/MyLocation'
import Tune from '@mui/icons-material/Tune'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useEffect, useMemo, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { openScreen } from '../app/navigation.ts'
import { joinTexts, tr } from '../app/texts.ts'
import { Notice } from '../app/ui/cards.tsx'
import { useNotified, useText, useValue } from '../app/ui/hooks.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import { useLoaded } from '../app/ui/useLoaded.tsx'
import { showBaseMapPicker } from '../map/BaseMapPicker.tsx'
import { DraggableFloatingButton } from '../map/DraggableFloatingButton.tsx'
import { displaySettings } from '../map/displaySettings.ts'
import type { Size } from '../map/floatingPosition.ts'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { MapControlsPanel } from '../map/MapControlsPanel.tsx'
import { initialMapCamera } from '../map/mapCamera.ts'
import { awaitReceiverPosition, goToReceiverPosition } from '../map/receiverPosition.ts'
import { SurveyMapView } from '../map/SurveyMapView.tsx'
import { sketchOverlay } from '../map/sketchOverlay.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { surveyPointOverlay } from '../map/surveyPoints.ts'
import { loadSurveyPointsFromDatabase, surveyPointList } from '../project/pointStore.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { watchLiveValue } from '../receiver/link/liveData.ts'
import { DashboardStatus } from '../receiver/strip/DashboardStatus.tsx'
import { AntennaHeightButton } from '../survey/AntennaHeightButton.tsx'
import { fitMapToSurveyPoints } from '../survey/fitMapToSurveyPoints.ts'
import { measureStateLabel } from '../survey/MeasureButton.tsx'
import { MEASURE_BUTTON_PX, MeasureProgressButton } from '../survey/MeasureProgressButton.tsx'
import { resetPpkMarker } from '../survey/ppk/ppkMarker.ts'
import { RecordingMethodSelector } from '../survey/RecordingMethodSelector.tsx'
import { StatusSlotsPanel } from '../survey/StatusSlotsPanel.tsx'
import { leavePpkModeWhenUnavailable, readSurveyMode } from '../survey/surveyMode.ts'
import { showToleranceCheckDialog } from '../survey/ToleranceCheckDialog.tsx'
import { useIsPainted } from '../survey/useIsPainted.tsx'
import { useMeasureKey } from '../survey/useMeasureKey.tsx'
import { WaitingNotice } from '../survey/WaitingNotice.tsx'
import { CollectionPanel } from './CollectionPanel.tsx'
import { type GisCollection, openGisCollection } from './collection.ts'
import { gisFeatureOverlay } from './featureOverlay.ts'
import { collectedGisFeatures, loadCollectedGisFeatures } from './featureStore.ts'
import { GisLayerPicker } from './GisLayerPicker.tsx'
import { gisLayerLibrary, loadGisLayerLibrary } from './layerLibrary.ts'
import { gisLayerDisplayName } from './layers.ts'
import { chooseGisLayer, collectingLayer, gisSketch, loadGisSketch, vertexCountText } from './sketch.ts'

const libraryTitle = tr('Feature Library', 'کتابخانه عوارض')

/**
 * Used by the map button, the foot, the first loading and the collection itself, hence outside the
 * components.
 */
function openLibrary(): void {
  void openScreen('featureLibrary')
}

/** Collects features on a map. */
export default function GisMapScreen() {
  // Undefined for the first rendering, because it is opened in an effect.
  const collection = useCollection()
  // The two loadings fail separately. Without the sketch nothing can be collected, while unread
  // stored features only bring up the notice and leave the collecting controls in place.
  const { loading, error: sketchError, reload: reloadSketch } = useLoaded(loadPage)
  const { error: listError, reload: reloadList } = useLoaded(loadCollectedGisFeatures)
  // One notice serves both failures, and the one that blocks collecting goes first.
  const error = sketchError ?? listError
  const [map, setMap] = useState<SurveyMap | null>(null)
  const [area, setArea] = useState({ width: 0, height: 0 })
  // Height of the foot as measured after layout. It grows when the layer picker opens, and the
  // map, its buttons and the floating buttons all keep clear of it.
  const [footPx, setFootPx] = useState(0)
  // The width stays 0 until the box has reported its size; the floating buttons are placed within
  // that area and can't be shown before.
  const isReady = collection !== undefined && !loading && sketchError === undefined && area.width > 0
  // A failure lets the map appear too, so that the notice does not stand on an empty screen.
  const isPainted = useIsPainted(isReady || error !== undefined)
  return (
    <Screen strip={<DashboardStatus showBackButton />} fill>
      <Box sx={{ flex: 1, minHeight: 0, position: 'relative' }}>
        <SizeReportingBox fill onSize={setArea} />
        {isPainted && <GisMapCanvas map={map} onMap={setMap} bottomInsetPx={footPx} />}
        <Box sx={{ position: 'absolute' }} style={{ left: 16, top: 16, bottom: footPx + 12 }}>
          <GisMapButtons map={map} collection={collection} bottomInsetPx={footPx} />
        </Box>
        {error !== undefined && (
          <Box sx={{ position: 'absolute', top: 16, left: 76, right: 16 }}>
            <LoadingFailed
              reason={error}
              onRetry={() => {
                // The sketch is loaded again only if it was what failed: its loading also shows a
                // message and may open the library, which must not happen again just because the
                // list could not be read.
                if (sketchError !== undefined) reloadSketch()
                reloadList()
              }}
            />
          </Box>
        )}
        {isReady && (
          <>
            <FloatingButtons collection={collection} area={area} bottomInsetPx={footPx} />
            <Box sx={{ position: 'absolute', insetInline: 0, bottom: 0 }}>
              <SizeReportingBox onSize={({ height }) => setFootPx(height)}>
                <Foot collection={collection} />
              </SizeReportingBox>
            </Box>
          </>
        )}
      </Box>
      <StatusSlotsPanel />
    </Screen>
  )
}

/** What the page needs from the disk; a feature that was not finished goes on. */
async function loadPage(): Promise<void> {
  // Awaited first, because the last step decides by the records of the library.
  await loadGisLayerLibrary()
  // The list follows every change by itself; an empty one may be one that could not be read.
  if (surveyPointList.value.length === 0) void loadSurveyPointsFromDatabase()
  // The sketch must be in memory before its value is read in the next line.
  await loadGisSketch()
  const { vertices, layer } = gisSketch.value
  // A layer in the sketch is the sign of an unfinished feature; without one there is nothing to
  // announce.
  if (layer) {
    const found = tr('The unfinished feature is here again: ', 'عارضه ناتمام دوباره اینجاست: ')
    showMessage(joinTexts(found, gisLayerDisplayName(layer), '  ·  ', vertexCountText(vertices.length)), {
      atTop: true,
      durationMs: 8000,
    })
  }
  // With no layers there is nothing to collect on, so the surveyor is taken straight to where they
  // are made.
  if (gisLayerLibrary.records.length === 0) openLibrary()
}

function LoadingFailed({ reason, onRetry }: { reason: string; onRetry: () => void }) {
  const t = useText()
  return (
    <Notice
      kind="error"
      title={tr('Features could not be read', 'عوارض خوانده نشدند')}
      text={reason}
      action={<Button onClick={onRetry}>{t(tr('Try again', 'تلاش دوباره'))}</Button>}
    />
  )
}

/** Collecting is possible from the opening of the screen to its end. */
function useCollection(): GisCollection | undefined {
  const [collection, setCollection] = useState<GisCollection>()
  useEffect(() => {
    // The same two modes are left out of the method selector among the floating buttons, and both
    // lists should change together.
    readSurveyMode(['control', 'auto'])
    void resetPpkMarker()
    // The collection gets its dialog and its way to the library as functions, so it need not know
    // the screen.
    const opened = openGisCollection(showToleranceCheckDialog, openLibrary)
    setCollection(opened)
    // Everything that has to end with the screen. The close function is taken off its object and
    // called bare, so it must not rely on "this".
    const ends = [
      watchLiveValue('device_recording', leavePpkModeWhenUnavailable),
      watchLiveValue('device_ppk_marker_ready', leavePpkModeWhenUnavailable),
      opened.close,
    ]
    // Ends both watches and the collection when the screen goes. A new step in this effect that
    // needs ending belongs in the list above.
    return () => {
      for (const end of ends) end()
    }
  }, [])
  return collection
}

function GisMapCanvas({
  map,
  onMap,
  bottomInsetPx,
}: {
  map: SurveyMap | null
  onMap: (map: SurveyMap | null) => void
  bottomInsetPx: number
}) {
  const points = useValue(surveyPointList)
  const settings = useValue(displaySettings)
  const features = useValue(collectedGisFeatures)
  const layers = useNotified(gisLayerLibrary, () => gisLayerLibrary.records)
  const { vertices, layer } = useValue(gisSketch)
  // Worked out once and then kept. Were it taken anew from the live position, the effect below
  // would start over with each epoch.
  const [start] = useState(() => initialMapCamera(livePosition.value))
  // Each overlay is built on its own and only when its sources change: a new vertex rebuilds the
  // sketch but not the recorded points or the stored features, which can be many.
  const recorded = useMemo(() => surveyPointOverlay('gis', points, settings), [points, settings])
  const collected = useMemo(() => gisFeatureOverlay(features, layers), [features, layers])
  const sketch = useMemo(() => {
    // The overlay expects named places, so the point name of a vertex becomes its label. Before a
    // layer is chosen the sketch is drawn as points.
    const picks = vertices.map(({ latDeg, lonDeg, pt }) => ({ latDeg, lonDeg, name: pt }))
    return sketchOverlay(layer?.type ?? 'point', picks)
  }, [layer, vertices])
  // Keeps the same array between renderings, so the map view sees a change only when one of the
  // three overlays is new.
  const overlays = useMemo(() => [recorded, collected, sketch], [recorded, collected, sketch])
  // The map is null until the view hands itself over through its ref. What the call returns
  // becomes the cleanup of the effect.
  useEffect(() => (map ? awaitReceiverPosition(map, start) : undefined), [map, start])
  return <SurveyMapView ref={onMap} initialCamera={start} overlays={overlays} bottomInsetPx={bottomInsetPx} />
}

function GisMapButtons({
  map,
  collection,
  bottomInsetPx,
}: {
  map: SurveyMap | null
  collection: GisCollection | undefined
  bottomInsetPx: number
}) {
  /** A vertex that is being measured keeps its layer. */
  function openLibraryWhenIdle(): void {
    // Asked at the tap and not at rendering, so the answer is that of the moment.
    if (collection?.isIdle()) openLibrary()
    else showMessage(tr('Let the point be measured first', 'ابتدا بگذارید نقطه برداشت شود'))
  }

  // Takes in the stored features and the vertices of the unfinished one. Both are read at the tap,
  // so this component need not redraw as they change.
  function fit(): void {
    const places = [
      ...collectedGisFeatures.value.flatMap((feature) => feature.places),
      ...gisSketch.value.vertices,
    ]
    // The left margin is wider because the column of buttons stands there. The lower one grows
    // with the foot: at a foot of 200 px it is 260.
    if (map) fitMapToSurveyPoints(map, { left: 90, top: 60, right: 60, bottom: bottomInsetPx + 60 }, places)
  }
  return (
    <MapControlsPanel screen="gisCollect" gap={10}>
      <MapControlButton
        label={tr('Map Layers', 'لایه‌های نقشه')}
        icon={LayersRounded}
        onClick={() => void showBaseMapPicker()}
      />
      <AntennaHeightButton />
      <MapControlButton label={libraryTitle} icon={CategoryOutlined} onClick={openLibraryWhenIdle} />
      <MapControlButton
        label={tr('Collected Features', 'عوارض برداشت‌شده')}
        icon={ListAlt}
        onClick={() => void openScreen('collectedFeatures')}
      />
      <MapControlButton label={tr('Fit to Bounds', 'نمایش کل محدوده')} icon={CropFree} onClick={fit} />
      <MapControlButton
        label={tr('Collection Settings', 'تنظیمات برداشت')}
        icon={Tune}
        onClick={() => void openScreen('gisCollectionSettings')}
      />
      <MapControlButton
        label={tr('Center on receiver', 'تمرکز روی گیرنده')}
        icon={MyLocation}
        onClick={() => map && void goToReceiverPosition(map)}
      />
    </MapControlsPanel>
  )
}

/**
 * The area and the inset are passed on unread to both draggable buttons, which keep their
 * positions under separate setting keys.
 */
function FloatingButtons({
  collection,
  ...place
}: {
  collection: GisCollection
  area: Size
  bottomInsetPx: number
}) {
  const state = useValue(collection.state)
  const isFinishing = useValue(collection.isFinishing)
  // One function for the button on the map and the measure key, so both start a measurement the
  // same way.
  const record = () => void collection.record()
  useMeasureKey(record)
  return (
    <>
      {state.phase === 'waiting' && <WaitingNotice failing={state.failing} topPx={56} />}
      <RecordingMethodSelector
        {...place}
        placeKeys={['gis_mode_fab_x', 'gis_mode_fab_y']}
        leftOut={['control', 'auto']}
        disabled={state.phase !== 'idle'}
      />
      <DraggableFloatingButton
        {...place}
        label={measureStateLabel(state)}
        size={MEASURE_BUTTON_PX}
        placeKeys={['gis_capture_fab_x', 'gis_capture_fab_y']}
        disabled={isFinishing}
        onClick={record}
      >
        <MeasureProgressButton
          icon={AddLocationAlt}
          done={state.phase === 'stored'}
          waiting={state.phase === 'waiting'}
          indeterminate={state.phase === 'waiting' || state.phase === 'storing'}
          progress={state.phase === 'counting' ? state.done / state.total : undefined}
          label={state.phase === 'counting' ? `${state.done}/${state.total}` : undefined}
        />
      </DraggableFloatingButton>
    </>
  )
}

/** The panel at the map's foot, and above it the layers when they are asked for. */
function Foot({ collection }: { collection: GisCollection }) {
  // Stays true through a measurement: the picker is only hidden meanwhile, and is back once the
  // vertex is stored.
  const [isPickerOpen, setPickerOpen] = useState(false)
  const features = useValue(collectedGisFeatures)
  const { vertices } = useValue(gisSketch)
  const layer = useNotified(gisLayerLibrary, collectingLayer)
  const { phase } = useValue(collection.state)
  const isFinishing = useValue(collection.isFinishing)
  // "stored" counts as free, so the panel can be used while the button still shows its tick.
  // Waiting, counting and storing lock it, which keeps the layer from changing under a vertex that
  // is being measured.
  const isMeasuring = !['idle', 'stored'].includes(phase)
  const featureCount = useMemo(
    () => features.filter(({ layerId }) => layerId === layer?.id).length,
    [features, layer],
  )
  return (
    <Box sx={{ maxWidth: 560, mx: 'auto', p: 1 }}>
      {isPickerOpen && !isMeasuring && (
        <GisLayerPicker
          activeId={layer?.id}
          onChoose={(id) => {
            // Closed before the choice is carried out, without waiting for it to be stored.
            setPickerOpen(false)
            void chooseGisLayer(id)
          }}
          onLibrary={() => {
            setPickerOpen(false)
            openLibrary()
          }}
        />
      )}
      <CollectionPanel
        layer={layer}
        vertexCount={vertices.length}
        featureCount={featureCount}
        isPickerOpen={isPickerOpen}
        disabled={isMeasuring || isFinishing}
        onHeader={() => setPickerOpen(!isPickerOpen)}
        onUndo={() => void collection.undo()}
        onFinish={() => void collection.finish()}
      />
    </Box>
  )
}
