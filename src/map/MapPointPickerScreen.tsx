/*
 * Lets the user pick one place on a map that also shows the saved points. A tap becomes the
 * `picked` state, either as the saved point that was hit or as bare coordinates. That state drives
 * the red marker, the text in the panel and the button in the footer, which closes the screen with
 * it. The camera is set once, when the map is there, and is left to the user after that.
 */
import AddLocationAltOutlined from '@mui/icons-material/AddLocationAltOutlined'
import LayersRounded from '@mui/icons-material/LayersRounded'
import PinDrop from '@mui/icons-material/PinDrop'
import TouchAppOutlined from '@mui/icons-material/TouchAppOutlined'
import Box from '@mui/material/Box'
import { useEffect, useMemo, useRef, useState } from 'react'
import type { ScreenProps } from '../app/navigation.ts'
import { type Text, tr } from '../app/texts.ts'
import { MainActionButton } from '../app/ui/actions.tsx'
import { useText, useValue } from '../app/ui/hooks.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import { type SurveyPointListEntry, surveyPointList } from '../project/pointStore.ts'
import { showBaseMapPicker } from './BaseMapPicker.tsx'
import { buildGeoJsonPointFeature, computeLatLngBounds } from './geoJson.ts'
import { MapControlButton } from './MapControlButton.tsx'
import { initialMapCamera, type MapTap } from './mapCamera.ts'
import { labelFont, type MapOverlay } from './overlay.ts'
import type { PickedToolPoint } from './pointPickers.tsx'
import { placeText } from './pointSearch.ts'
import { SurveyMapView } from './SurveyMapView.tsx'
import type { SurveyMap } from './surveyMap.ts'
import { nearestOnScreen, surveyPointFeatures } from './surveyPoints.ts'

const BLUE = '#1E88E5'
/** Height of the panel over the map's foot, with its margin. */
const PANEL_PX = 76

/**
 * Both layers draw from the same features, so a circle and its name cannot drift apart. Text
 * offsets count in ems: 2 at a text size of 11 puts the name 22 pixels below the centre, clear of
 * the circle, which reaches 7 + 2 = 9 pixels.
 */
function savedPoints(entries: readonly SurveyPointListEntry[]): MapOverlay {
  return {
    id: 'pick-recorded-src',
    features: surveyPointFeatures(entries),
    layers: [
      {
        id: 'pick-recorded',
        type: 'circle',
        paint: {
          'circle-radius': 7,
          'circle-color': BLUE,
          'circle-stroke-color': '#FFFFFF',
          'circle-stroke-width': 2,
        },
      },
      {
        id: 'pick-labels',
        type: 'symbol',
        layout: {
          'text-field': ['get', 'name'],
          'text-font': labelFont,
          'text-size': 11,
          'text-offset': [0, 2],
        },
        paint: { 'text-color': '#0D4F8B', 'text-halo-color': '#FFFFFF', 'text-halo-width': 1.5 },
      },
    ],
  }
}

/**
 * With nothing picked the overlay stays, with an empty feature list, so source and layer keep
 * their ids from the first render on. `as const` is needed because the function declares no return
 * type, and 'circle' would widen to string.
 */
function pickedPlace(place: LatLon | undefined) {
  return {
    id: 'pick-picked-src',
    features: place ? [buildGeoJsonPointFeature(place)] : [],
    layers: [
      {
        id: 'pick-picked',
        type: 'circle' as const,
        paint: {
          'circle-radius': 9,
          'circle-color': '#E53935',
          'circle-stroke-color': '#FFFFFF',
          'circle-stroke-width': 2,
        },
      },
    ],
  }
}

/** A place is picked by a tap on the map or on a saved point, and taken with the button below. */
export default function MapPointPickerScreen({
  args: { title, start },
  close,
}: ScreenProps<{ title: Text; start?: LatLon }, PickedToolPoint>) {
  const t = useText()
  const entries = useValue(surveyPointList)
  const [map, setMap] = useState<SurveyMap | null>(null)
  const [picked, setPicked] = useState<PickedToolPoint>()
  // Kept apart from the picked place, so that a tap rebuilds only the small overlay and not the
  // features of all saved points.
  const saved = useMemo(() => savedPoints(entries), [entries])
  const overlays = useMemo(() => [saved, pickedPlace(picked)], [saved, picked])

  // A ref keeps the value of the first render. Points that join the list later therefore don't
  // move the map under the user's finger.
  const firstView = useRef(start ? [...entries, start] : entries)
  // The map is null on the first run; `setMap` serves as the ref callback and brings the effect
  // back once the map exists. Without bounds the initial camera stays.
  useEffect(() => {
    const places = firstView.current
    const bounds = computeLatLngBounds(places)
    if (!map || !bounds) return
    // A single place has bounds without extent, so it is centred at a fixed zoom instead. That is
    // the case for one saved point without a start, or a start without saved points. Otherwise all
    // places are fitted, with 64 + 76 = 140 pixels kept free at the foot for the panel.
    if (places.length === 1) void map.moveTo(places[0], { zoom: 18, durationMs: 0 })
    else void map.fitBounds(bounds, { margins: { left: 64, top: 64, right: 64, bottom: 64 + PANEL_PX } })
  }, [map])

  function pick(tap: MapTap): void {
    // A saved point wins over the bare tap, so its name comes along in the answer. Before the map
    // is there, the tap's own coordinates are taken.
    const point = map && nearestOnScreen(map, entries, tap, 22)
    setPicked(point ?? { latDeg: tap.latDeg, lonDeg: tap.lonDeg })
  }

  // Three states: nothing picked, a point with a name, a place without one. A saved point whose
  // name is empty looks like a bare place.
  const InfoIcon = !picked ? TouchAppOutlined : picked.name ? PinDrop : AddLocationAltOutlined
  return (
    <Screen
      title={title}
      fill
      footer={
        <Box sx={{ p: 1.5 }}>
          <MainActionButton
            label={tr('Use this location', 'استفاده از این موقعیت')}
            disabled={!picked}
            onClick={() => close(picked)}
          />
        </Box>
      }
    >
      <SurveyMapView
        ref={setMap}
        initialCamera={initialMapCamera(start)}
        overlays={overlays}
        onTap={pick}
        showPositionMarker={false}
        bottomInsetPx={PANEL_PX}
      >
        <Box sx={{ position: 'absolute', top: 16, right: 16 }}>
          <MapControlButton
            label={tr('Map Layers', 'لایه‌های نقشه')}
            icon={LayersRounded}
            onClick={() => void showBaseMapPicker()}
          />
        </Box>
      </SurveyMapView>
      <Box
        aria-live="polite"
        sx={{
          position: 'absolute',
          insetInline: 12,
          bottom: 12,
          minHeight: 56,
          display: 'flex',
          alignItems: 'center',
          gap: 1.5,
          px: 2,
          py: 1,
          borderRadius: '18px',
          bgcolor: 'background.paper',
          boxShadow: 3,
          fontWeight: 600,
        }}
      >
        <InfoIcon aria-hidden color="primary" />
        {picked ? (
          <span dir="ltr">
            {picked.name && <bdi>{picked.name}</bdi>}
            {picked.name && '  ·  '}
            {placeText(picked)}
          </span>
        ) : (
          t(
            tr(
              'Tap the map, or tap a saved point marker',
              'روی نقشه یا روی نشانگر یک نقطه ذخیره‌شده ضربه بزنید',
            ),
          )
        )}
      </Box>
    </Screen>
  )
}
