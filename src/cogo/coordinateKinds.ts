/*
 * Converts typed coordinates between geographic, earth-centred and plane UTM form by way of one
 * geographic position. The texts first go through `sourceToGeographic`, and its position then goes
 * to `geographicToTarget`. Both return a bilingual message instead of throwing, so a caller must
 * tell the message from a result before going on. A height that was not typed travels along as
 * undefined and matters only where X, Y, Z are involved. Northing and easting depend on the active
 * project's zone at the time of the call.
 */
import { fixedOrDash, readTypedCoordinate, readTypedNumber } from '../app/numbers.ts'
import { type Text, type TextPair, tr } from '../app/texts.ts'
import { activeProjectUtmZone } from '../geodesy/activeProject.ts'
import { isPosition, type LatLon } from '../geodesy/coordinates.ts'
import { ecefToGeodeticWgs84, geodeticToEcef } from '../geodesy/ecef.ts'
import {
  projectGridToLatLon,
  projectLatLonToGrid,
  type UtmDefinition,
  utmZoneFromLatLon,
} from '../geodesy/utm.ts'

/** Latitude, longitude and height; earth-centred X, Y, Z; northing, easting and elevation in plain UTM. */
export const coordinateKinds = {
  blh: {
    label: 'BLH',
    fields: [tr('Latitude', 'عرض جغرافیایی'), tr('Longitude', 'طول جغرافیایی'), tr('Altitude', 'ارتفاع')],
    decimals: [8, 8, 3],
  },
  xyz: { label: 'XYZ', fields: ['X', 'Y', 'Z'], decimals: [3, 3, 3] },
  nez: {
    label: 'NEZ',
    fields: [tr('Northing', 'شمالی'), tr('Easting', 'شرقی'), tr('Elevation', 'ارتفاع')],
    decimals: [3, 3, 3],
  },
} satisfies Record<string, { label: string; fields: [Text, Text, Text]; decimals: number[] }>

export type CoordinateKind = keyof typeof coordinateKinds

/** A position whose height may be unknown. */
interface SourcePosition extends LatLon {
  heightM: number | undefined
}

export interface ConvertedCoordinates {
  /**
   * In the order of the kind's `fields`, already rounded to its `decimals`.
   */
  values: [string, string, string]
  /** Of northing and easting. */
  zone?: UtmDefinition
}

/** The position that three typed coordinates mean, or why they mean none. */
export function sourceToGeographic(
  kind: CoordinateKind,
  texts: readonly string[],
): SourcePosition | TextPair {
  const label = coordinateKinds[kind].label
  const invalid = tr(`Enter valid values for ${label}.`, `مقادیر معتبر برای ${label} وارد کنید.`)
  const read = kind === 'blh' ? readTypedNumber : readTypedCoordinate
  const [first, second, third] = [read(texts[0]), read(texts[1]), readTypedCoordinate(texts[2])]
  // The first two must be numbers, so an empty field fails there. The third fails only when
  // unreadable: an empty one is null and passes as an unknown height.
  if (typeof first !== 'number' || typeof second !== 'number' || third === undefined) return invalid
  const heightM = third ?? undefined
  if (kind === 'blh') {
    const position = { latDeg: first, lonDeg: second, heightM }
    return isPosition(position) ? position : invalid
  }
  // Here the third value is Z and cannot be left out. The test is against undefined because Z = 0,
  // a point in the equator's plane, is valid.
  if (kind === 'xyz') return (heightM !== undefined && ecefToGeodeticWgs84(first, second, heightM)) || invalid
  const zone = activeProjectUtmZone()
  if (!zone) {
    return tr(
      'NEZ → other needs a UTM project (set the project coordinate system to a UTM zone).',
      'تبدیل از NEZ به پروژه UTM نیاز دارد (سیستم مختصات پروژه را روی یک زون UTM بگذارید).',
    )
  }
  // The typed numbers can be anything, so the unprojected result is checked before it counts as a
  // position.
  const position = projectGridToLatLon(zone, { northM: first, eastM: second })
  return isPosition(position) ? { ...position, heightM } : invalid
}

/** A position in another kind of coordinates, or why it has none there. */
export function geographicToTarget(
  kind: CoordinateKind,
  position: SourcePosition,
): ConvertedCoordinates | TextPair {
  const { latDeg, lonDeg, heightM } = position
  // An undefined value, such as an unknown height, comes out as a dash rather than as 0.
  const shown = (values: (number | undefined)[]) =>
    values.map((value, index) => fixedOrDash(value, coordinateKinds[kind].decimals[index])) as [
      string,
      string,
      string,
    ]
  if (kind === 'blh') return { values: shown([latDeg, lonDeg, heightM]) }
  if (kind === 'xyz') {
    if (heightM === undefined) {
      return tr(
        'XYZ needs the height above the ellipsoid: enter it too.',
        'XYZ به ارتفاع بالای بیضوی نیاز دارد: آن را هم وارد کنید.',
      )
    }
    return { values: shown(geodeticToEcef({ latDeg, lonDeg, heightM })) }
  }
  // Without a project zone the position's own zone is used, which is possible here because the
  // longitude is known; the way back from northing and easting has no such hint. The zone is
  // returned with the values, since they mean nothing without it.
  const zone = activeProjectUtmZone() ?? utmZoneFromLatLon(position)
  const { northM, eastM } = projectLatLonToGrid(zone, position)
  return { values: shown([northM, eastM, heightM]), zone }
}
