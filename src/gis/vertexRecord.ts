/*
 * Turns a mean position into a GIS vertex by joining its coordinates and heights with columns of
 * the quality record. Lengths become text with three decimals, and the quality texts fall back to
 * empty when their column is missing. The distance to the base is worked out apart, because it
 * needs base coordinates that may be missing or invalid.
 */
import { fixedText, numberFromText } from '../app/numbers.ts'
import { isPosition, type LatLon } from '../geodesy/coordinates.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import type { MeanPosition } from '../survey/epochMean.ts'
import { ellipsoidalHeight, type PointQuality } from '../survey/pointRecord.ts'
import type { GisVertex } from './features.ts'

/** A measured position as a vertex, with the quality that the receiver told with its last epoch. */
export function vertexOf(mean: MeanPosition, antennaHeightM: number, quality: PointQuality): GisVertex {
  const { latDeg, lonDeg, orthometricHeightM } = mean
  const { columns } = quality
  return {
    latDeg,
    lonDeg,
    h: fixedText(orthometricHeightM, 3),
    he: fixedText(ellipsoidalHeight(mean, quality), 3),
    ant: fixedText(antennaHeightM, 3),
    pt: '',
    sol: columns.stat ?? '',
    hrms: columns.hrms ?? '',
    vrms: columns.prms ?? '',
    pdop: columns.pdop ?? '',
    hdop: columns.hdop ?? '',
    vdop: columns.vdop ?? '',
    sats: columns.satellite_number ?? '',
    basedist: baseDistanceText(mean, quality),
    ts: numberFromText(columns.date) ?? Date.now(),
    sim: columns.simulated === true,
  }
}

function baseDistanceText(place: LatLon, { columns }: PointQuality): string {
  const latDeg = numberFromText(columns.base_lat)
  const lonDeg = numberFromText(columns.base_lon)
  // Without a usable base the field stays empty, so no distance is measured from a place that does
  // not exist.
  if (latDeg === undefined || lonDeg === undefined || !isPosition({ latDeg, lonDeg })) return ''
  return fixedText(distanceMeters({ latDeg, lonDeg }, place), 3)
}
