import 'maplibre-gl/dist/maplibre-gl.css'
import { addProtocol, type MapGeoJSONFeature, Map as MapLibre, setWorkerUrl } from 'maplibre-gl'
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?worker&url'
import { errorText, printLogLine } from '../app/log.ts'
import { appLocale } from '../app/texts.ts'
import { Notifier } from '../app/valueHolder.ts'
import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'
import { BaseLayers, builtInStyle } from './baseLayers.ts'
import { baseMapSelection } from './baseMaps.ts'
import type { LatLonBounds } from './geoJson.ts'
import { MAX_ZOOM, type MapCamera, type MapTap, type Margins, type ScreenPoint } from './mapCamera.ts'
import { type AnyOverlay, loadLabelFont, loadPointTile, OverlayStack, POINT_TILE_SCHEME } from './overlay.ts'
import { loadVectorStyle, vectorStyle } from './vectorStyle.ts'

setWorkerUrl(workerUrl)
addProtocol(POINT_TILE_SCHEME, loadPointTile)

/** A second tap within this time and distance zooms the map, and neither tap counts. */
const DOUBLE_TAP_MS = 280
const DOUBLE_TAP_PX = 30

/** One map on the screen: what lies under the points, what screens lay on it, and its camera. */
export class SurveyMap {
  /** The camera has moved; told once for each picture at most. */
  readonly moved = new Notifier()
  /** The camera has come to rest. */
  readonly rested = new Notifier()
  onTap: ((tap: MapTap) => void) | undefined

  readonly #map: MapLibre
  readonly #base: BaseLayers
  readonly #stack: OverlayStack
  readonly #stops: (() => void)[] = []
  #overlays: readonly AnyOverlay[] = []
  #dark = false
  #styleReady = false
  #fontReady = false
  #lastTap: { tap: MapTap; timer: ReturnType<typeof setTimeout> } | undefined

  constructor(container: HTMLElement, camera: MapCamera) {
    const { latDeg, lonDeg } = wrappedPosition(camera)
    this.#map = new MapLibre({
      container,
      style: builtInStyle(),
      center: [lonDeg, latDeg],
      zoom: camera.zoom,
      bearing: camera.bearingDeg,
      pitch: camera.tiltDeg,
      maxZoom: MAX_ZOOM,
      attributionControl: { compact: false },
    })
    this.#base = new BaseLayers(this.#map)
    this.#stack = new OverlayStack(this.#map)
    this.#map.on('style.load', () => {
      this.#styleReady = true
      this.#refreshBase()
      this.#refreshVectorStyle()
      this.#refreshOverlays()
    })
    this.#map.on('webglcontextlost', () => {
      this.#styleReady = false
    })
    this.#map.on('move', () => {
      this.#refreshGrid()
      this.moved.notify()
    })
    this.#map.on('resize', () => this.moved.notify())
    this.#map.on('moveend', () => this.rested.notify())
    this.#map.on('click', ({ point, lngLat }) => {
      const { latDeg, lonDeg } = wrappedPosition({ latDeg: lngLat.lat, lonDeg: lngLat.lng })
      this.#receiveTap({ x: point.x, y: point.y, latDeg, lonDeg })
    })
    this.#map.on('error', ({ error }) => reportMapError(error))
    this.#stops.push(
      baseMapSelection.addListener(() => this.#refreshBase()),
      vectorStyle.addListener(() => this.#refreshVectorStyle()),
      appLocale.addListener(() => this.#refreshVectorStyle()),
    )
    void loadVectorStyle()
    window.addEventListener('online', loadVectorStyle)
    void loadLabelFont()
      .catch((error: unknown) => printLogLine(`[map] label font not loaded: ${errorText(error)}`))
      .finally(() => {
        this.#fontReady = true
        this.#refreshVectorStyle()
        this.#refreshOverlays()
      })
  }

  close(): void {
    for (const stop of this.#stops) stop()
    window.removeEventListener('online', loadVectorStyle)
    clearTimeout(this.#lastTap?.timer)
    this.#styleReady = false
    this.#stack.close()
    this.#map.remove()
  }

  /** Shows these overlays, the last one on top. */
  setOverlays(overlays: readonly AnyOverlay[]): void {
    this.#overlays = overlays
    this.#refreshOverlays()
  }

  /** Black instead of white where no map is shown. */
  setDark(dark: boolean): void {
    this.#dark = dark
    this.#refreshBase()
  }

  setRotatable(rotatable: boolean): void {
    const { dragRotate, touchZoomRotate, keyboard } = this.#map
    if (rotatable) {
      dragRotate.enable()
      touchZoomRotate.enableRotation()
      keyboard.enableRotation()
    } else {
      dragRotate.disable()
      touchZoomRotate.disableRotation()
      keyboard.disableRotation()
    }
  }

  /** The map's name for screen readers. */
  setName(name: string): void {
    this.#map.getCanvas().setAttribute('aria-label', name)
  }

  get camera(): Required<MapCamera> {
    const { lat, lng } = this.#map.getCenter()
    return {
      ...wrappedPosition({ latDeg: lat, lonDeg: lng }),
      zoom: this.#map.getZoom(),
      bearingDeg: this.#map.getBearing(),
      tiltDeg: this.#map.getPitch(),
    }
  }

  get visibleBounds(): LatLonBounds {
    const bounds = this.#map.getBounds()
    return {
      southWest: { latDeg: bounds.getSouth(), lonDeg: bounds.getWest() },
      northEast: { latDeg: bounds.getNorth(), lonDeg: bounds.getEast() },
    }
  }

  /** Where a place is drawn; it may lie outside the map's frame. */
  toScreen(place: LatLon): ScreenPoint {
    const { latDeg, lonDeg } = wrappedPosition(place)
    // The world repeats itself to both sides: the copy that is looked at counts.
    const turns = Math.round((this.#map.getCenter().lng - lonDeg) / 360)
    const { x, y } = this.#map.project([lonDeg + 360 * turns, latDeg])
    return { x, y }
  }

  /** Whether a place is drawn within the margins. */
  shows(place: LatLon, { left, top, right, bottom }: Margins): boolean {
    const { x, y } = this.toScreen(place)
    const { clientWidth, clientHeight } = this.#map.getContainer()
    return x >= left && x <= clientWidth - right && y >= top && y <= clientHeight - bottom
  }

  toPlace({ x, y }: ScreenPoint): LatLon {
    const { lat, lng } = this.#map.unproject([x, y])
    return wrappedPosition({ latDeg: lat, lonDeg: lng })
  }

  /** What these layers show within a distance of a screen point, the topmost first. */
  featuresNear({ x, y }: ScreenPoint, distancePx: number, layerIds: string[]): MapGeoJSONFeature[] {
    if (!this.#styleReady) return []
    const layers = layerIds.filter((id) => this.#map.getLayer(id))
    if (layers.length === 0) return []
    return this.#map.queryRenderedFeatures(
      [
        [x - distancePx, y - distancePx],
        [x + distancePx, y + distancePx],
      ],
      { layers },
    )
  }

  /** Moves a place into the middle; what is not given stays as it is. Ends when the map rests. */
  moveTo(
    place: LatLon,
    { durationMs = 400, ...camera }: Partial<Omit<MapCamera, keyof LatLon>> & { durationMs?: number } = {},
  ): Promise<void> {
    const { latDeg, lonDeg } = wrappedPosition(place)
    const { zoom, bearingDeg, tiltDeg } = { ...this.camera, ...camera }
    return this.#move(() =>
      this.#map.easeTo({
        center: [lonDeg, latDeg],
        zoom,
        bearing: bearingDeg,
        pitch: tiltDeg,
        duration: durationMs,
      }),
    )
  }

  /** Shows a whole area with margins around it. */
  fitBounds(
    { southWest, northEast }: LatLonBounds,
    { margins = 60, durationMs = 400 }: { margins?: Margins | number; durationMs?: number } = {},
  ): Promise<void> {
    return this.#move(() =>
      this.#map.fitBounds([southWest.lonDeg, southWest.latDeg, northEast.lonDeg, northEast.latDeg], {
        padding: margins,
        maxZoom: 21,
        duration: durationMs,
        linear: true,
      }),
    )
  }

  async #move(start: () => void): Promise<void> {
    start()
    if (this.#map.isMoving()) await this.#map.once('moveend')
  }

  #refreshBase(): void {
    if (!this.#styleReady) return
    this.#base.choose(baseMapSelection.value, this.#dark)
    this.#refreshGrid()
  }

  #refreshGrid(): void {
    if (this.#styleReady) this.#base.refreshGrid(this.visibleBounds)
  }

  #refreshVectorStyle(): void {
    if (!this.#styleReady || !this.#fontReady || !vectorStyle.value) return
    this.#base.showVectorStyle(vectorStyle.value, appLocale.value)
  }

  #refreshOverlays(): void {
    if (this.#styleReady && this.#fontReady) this.#stack.show(this.#overlays)
  }

  #receiveTap(tap: MapTap): void {
    const last = this.#lastTap
    if (last && Math.hypot(tap.x - last.tap.x, tap.y - last.tap.y) < DOUBLE_TAP_PX) {
      clearTimeout(last.timer)
      this.#lastTap = undefined
      return
    }
    const timer = setTimeout(() => {
      if (this.#lastTap?.timer === timer) this.#lastTap = undefined
      this.onTap?.(tap)
    }, DOUBLE_TAP_MS)
    this.#lastTap = { tap, timer }
  }
}

/** Tiles that do not come are no news in the field, and their addresses hold the service key. */
function reportMapError(error: unknown): void {
  const text = errorText(error)
  if (!/https?:|fetch|network/i.test(text)) printLogLine(`[map] ${text}`)
}
