/*
 * Turns a plane into texts for the entry fields and back again. newPlaneForm fills every field,
 * from a given plane or with defaults, and readPlaneForm reads the texts whenever the plane is
 * needed. Slopes are ratios in the plane but percent in the form, so both directions convert by
 * 100.
 */
import { fixedText, readTypedCoordinate, readTypedNumber } from '../../app/numbers.ts'
import type { PlanePoint, SurfacePlane } from './surfacePlane.ts'

/** A plane while it is entered: texts as they are typed, slopes in percent. */
export interface PlaneForm {
  name: string
  points: Record<'north' | 'east' | 'height', string>[]
  azimuth: string
  along: string
  across: string
  radius: string
}

const DEFAULT_RADIUS_M = 200

/**
 * A slope of 0.0125 becomes "1.2500". The four decimals also hide binary noise: 100 * 0.07 is
 * 7.000000000000001, shown as "7.0000".
 */
const percentText = (ratio: number) => {
  const percent = 100 * ratio
  return Number.isInteger(percent) ? String(percent) : percent.toFixed(4)
}

export function newPlaneForm(pointCount: number, name = '', plane?: SurfacePlane): PlaneForm {
  return {
    name,
    points: Array.from({ length: pointCount }, (_, index) => {
      const point = plane?.points[index]
      return {
        north: fixedText(point?.northM, 6),
        east: fixedText(point?.eastM, 6),
        height: fixedText(point?.heightM, 6),
      }
    }),
    azimuth: String(plane?.azimuthDeg ?? 0),
    along: percentText(plane?.slopeAlong ?? 0),
    across: percentText(plane?.slopeAcross ?? 0),
    radius: String(plane?.radiusM ?? DEFAULT_RADIUS_M),
  }
}

/** The plane that the fields say; undefined while a point is incomplete or a field can't be read. */
export function readPlaneForm(form: PlaneForm): SurfacePlane | undefined {
  const points: PlanePoint[] = []
  for (const { north, east, height } of form.points) {
    const [northM, eastM, heightM] = [north, east, height].map(readTypedCoordinate)
    // The loose comparison catches null as well as undefined: a coordinate has no default to fall
    // back on.
    if (northM == null || eastM == null || heightM == null) return undefined
    points.push({ northM, eastM, heightM })
  }
  const [azimuthDeg, along, across, radius] = [form.azimuth, form.along, form.across, form.radius].map(
    readTypedNumber,
  )
  // Unlike the coordinates, null passes here and becomes 0 below, or the default radius, which
  // also replaces a radius of zero or less.
  if (azimuthDeg === undefined || along === undefined || across === undefined || radius === undefined) {
    return undefined
  }
  return {
    points,
    azimuthDeg: azimuthDeg ?? 0,
    slopeAlong: (along ?? 0) / 100,
    slopeAcross: (across ?? 0) / 100,
    radiusM: radius !== null && radius > 0 ? radius : DEFAULT_RADIUS_M,
  }
}
