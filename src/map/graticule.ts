import type { Feature } from 'geojson'
import { degrees, radians } from '../geodesy/coordinates.ts'
import type { LatLonBounds } from './geoJson.ts'

/** The sphere of the web map's projection: the grid's lines must fall where the map draws them. */
const MAP_SPHERE_M = 6378137
/** More lines than these in one direction are no grid but a grey area. */
const MAX_LINES = 400
const MAX_LAT = 85

const lineColors = {
  light: { minor: '#D5D5D5', major: '#B0B0B0' },
  dark: { minor: '#2E2E2E', major: '#4A4A4A' },
}

export interface GridStep {
  stepM: number
  /** Every how many lines a stronger one falls. */
  major: number
}

/** The round step (1, 2 or 5 times a power of ten) nearest to a tenth of what is visible. */
export function niceGridStep(tenthOfSpanM: number): GridStep {
  if (!Number.isFinite(tenthOfSpanM) || tenthOfSpanM <= 0) return { stepM: 1, major: 5 }
  const exponent = Math.floor(Math.log10(tenthOfSpanM))
  const base = exponent < 0 ? 1 / 10 ** -exponent : 10 ** exponent
  const ratio = tenthOfSpanM / base
  if (ratio <= 1.5) return { stepM: base, major: 5 }
  if (ratio <= 3.5) return { stepM: 2 * base, major: 5 }
  if (ratio <= 7.5) return { stepM: 5 * base, major: 4 }
  return { stepM: 10 * base, major: 5 }
}

export interface Graticule {
  /** Equal keys mean equal lines: nothing has to be sent to the map again. */
  key: string
  features: Feature[]
}

/**
 * Lines of latitude and longitude over what is visible and as far again on each side, in round metres. They are
 * made only when the key differs from `lastKey`; the answer is undefined when it does not.
 */
export function buildGraticule(bounds: LatLonBounds, dark: boolean, lastKey = ''): Graticule | undefined {
  const { southWest, northEast } = bounds
  const [west, south, north] = [southWest.lonDeg, southWest.latDeg, northEast.latDeg]
  const east = northEast.lonDeg < west ? northEast.lonDeg + 360 : northEast.lonDeg
  const [spanLon, spanLat] = [east - west, north - south]
  if (!(spanLon > 0 && spanLat > 0 && Number.isFinite(spanLon + spanLat))) return { key: '', features: [] }

  const midLat = Math.round(50 * (south + north)) / 100
  const shrink = Math.max(Math.cos(radians(midLat)), 0.000001)
  const spanM = MAP_SPHERE_M * Math.max(radians(spanLon) * shrink, radians(spanLat))
  const { stepM, major } = niceGridStep(spanM / 10)
  const latStep = degrees(stepM / MAP_SPHERE_M)
  const lonStep = latStep / shrink

  const firstLon = Math.floor((west - spanLon) / lonStep)
  const lastLon = Math.ceil((east + spanLon) / lonStep)
  const bottom = Math.max(south - spanLat, -MAX_LAT)
  const top = Math.min(north + spanLat, MAX_LAT)
  const firstLat = Math.floor(bottom / latStep)
  const lastLat = Math.ceil(top / latStep)
  if (lastLon - firstLon > MAX_LINES || lastLat - firstLat > MAX_LINES) return { key: '', features: [] }

  const key = `${midLat}/${stepM}/${major}/${firstLon}:${lastLon}/${firstLat}:${lastLat}/${dark}`
  if (key === lastKey) return undefined

  const colors = dark ? lineColors.dark : lineColors.light
  const line = (index: number, from: number[], to: number[]): Feature => ({
    type: 'Feature',
    geometry: { type: 'LineString', coordinates: [from, to] },
    properties:
      index % major === 0 ? { color: colors.major, width: 1.1 } : { color: colors.minor, width: 0.6 },
  })
  const features: Feature[] = []
  for (let i = firstLon; i <= lastLon; i++) {
    features.push(line(i, [i * lonStep, bottom], [i * lonStep, top]))
  }
  for (let j = firstLat; j <= lastLat; j++) {
    const lat = j * latStep
    if (Math.abs(lat) <= MAX_LAT) features.push(line(j, [west - spanLon, lat], [east + spanLon, lat]))
  }
  return { key, features }
}
