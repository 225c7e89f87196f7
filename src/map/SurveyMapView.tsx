import Box from '@mui/material/Box'
import {
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { tr } from '../app/texts.ts'
import { useText, useValue } from '../app/ui/hooks.tsx'
import { Ltr } from '../app/ui/theme.tsx'
import { currentCadDrawing, drawingOverlay } from './cadDrawing.ts'
import { MapContext } from './MapAnchor.tsx'
import { MapScaleBar } from './MapScaleBar.tsx'
import type { MapCamera, MapTap } from './mapCamera.ts'
import type { AnyOverlay } from './overlay.ts'
import { PositionMarker } from './PositionMarker.tsx'
import { SurveyMap } from './surveyMap.ts'

const noOverlays: readonly AnyOverlay[] = []

/**
 * The map of every screen that shows one. It fills its parent. `ref` gives the map itself, for the camera and for
 * asking what lies where; `overlays` are drawn on the map, `children` above it.
 */
export function SurveyMapView({
  ref,
  initialCamera,
  overlays = noOverlays,
  onTap,
  showPositionMarker = true,
  showScaleBar = true,
  showCadDrawing = true,
  rotateGestures = false,
  darkBackground = false,
  topInsetPx = 0,
  bottomInsetPx = 0,
  children,
}: {
  ref?: Ref<SurveyMap>
  initialCamera: MapCamera
  overlays?: readonly AnyOverlay[]
  onTap?: (tap: MapTap) => void
  showPositionMarker?: boolean
  showScaleBar?: boolean
  /** The drawing that was opened to look at while working. */
  showCadDrawing?: boolean
  rotateGestures?: boolean
  /** Black instead of white where no base map is shown. */
  darkBackground?: boolean
  /** Height of what the screen lays over the map's top: the scale bar stands below it. */
  topInsetPx?: number
  /** Height of what the screen lays over the map's foot: the map's sources are named above it. */
  bottomInsetPx?: number
  children?: ReactNode
}) {
  const t = useText()
  const container = useRef<HTMLDivElement>(null)
  const firstCamera = useRef(initialCamera)
  const [map, setMap] = useState<SurveyMap>()
  const drawing = useValue(currentCadDrawing)
  const name = t(tr('Map', 'نقشه'))

  useLayoutEffect(() => {
    const created = new SurveyMap(container.current as HTMLElement, firstCamera.current)
    setMap(created)
    return () => {
      // A screen that is drawn anew goes on where the map was.
      firstCamera.current = created.camera
      created.close()
    }
  }, [])

  useImperativeHandle(ref, () => map as SurveyMap, [map])

  const drawingLayers = useMemo(
    () => (showCadDrawing && drawing ? [drawingOverlay(drawing)] : []),
    [showCadDrawing, drawing],
  )
  useEffect(() => map?.setOverlays([...drawingLayers, ...overlays]), [map, drawingLayers, overlays])
  useEffect(() => map?.setDark(darkBackground), [map, darkBackground])
  useEffect(() => map?.setRotatable(rotateGestures), [map, rotateGestures])
  useEffect(() => map?.setName(name), [map, name])
  useEffect(() => {
    if (map) map.onTap = onTap
  }, [map, onTap])

  return (
    <Ltr>
      <Box
        sx={{
          position: 'absolute',
          inset: 0,
          overflow: 'hidden',
          '& .maplibregl-map': { font: 'inherit' },
          '& .maplibregl-ctrl-bottom-right': { bottom: bottomInsetPx, zIndex: 'auto' },
          '& .maplibregl-ctrl-attrib': { fontSize: 11, lineHeight: '16px' },
        }}
      >
        <div ref={container} style={{ position: 'absolute', inset: 0 }} />
        {map && (
          <MapContext value={map}>
            {showPositionMarker && <PositionMarker />}
            {showScaleBar && <MapScaleBar map={map} topInsetPx={topInsetPx} />}
            {children}
          </MapContext>
        )}
      </Box>
    </Ltr>
  )
}
