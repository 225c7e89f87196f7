import { ExplainedError } from '../../app/failureReason.ts'
import { type TextPair, tr } from '../../app/texts.ts'
import type { GridPosition, LatLon } from '../../geodesy/coordinates.ts'
import { type GridConverter, gridConverterToGrid, gridToGeographic } from '../../geodesy/gridConverter.ts'
import { type UtmDefinition, utmZoneLabel } from '../../geodesy/utm.ts'
import type { LandXmlDocument } from './landXml.ts'

/** How a surface's own coordinates lie on earth. Plain data: it is made on the page and goes to a worker. */
export interface SurfacePlacement {
  /** The grid of its coordinates; none where they are longitude and latitude in degrees. */
  grid?: GridConverter
  /** Who says so, for the user. */
  source: TextPair
}

const frameLabel = ({ zone, calibration }: GridConverter): TextPair =>
  calibration
    ? tr("the site's own grid", 'شبکه محلی کارگاه')
    : { en: utmZoneLabel(zone), fa: utmZoneLabel(zone) }

/**
 * Where a surface of a file lies: as the file says by code or name, else in the project's grid. `firstCorner` has its
 * easting and northing in metres. Throws when nothing says it.
 */
export function placeLandXmlSurface(
  { epsgCode, coordinateSystemName: name = '' }: LandXmlDocument,
  firstCorner: GridPosition,
  projectGrid: GridConverter | undefined,
): SurfacePlacement {
  if (epsgCode === 4326 || epsgCode === 4979) {
    return {
      source: tr(`by latitude and longitude (EPSG:${epsgCode})`, `با عرض و طول جغرافیایی (EPSG:${epsgCode})`),
    }
  }
  const byCode = epsgCode === undefined ? undefined : utmZoneFromEpsgCode(epsgCode)
  const declared = byCode ?? utmZoneFromSurfaceName(name)
  const unknown = byCode ? '' : epsgCode ? `EPSG:${epsgCode}` : otherDatum.test(name) ? `"${name}"` : ''
  const ignored = unknown
    ? tr(
        `. ${unknown} is not known here and was ignored`,
        `. \u2066${unknown}\u2069 در اینجا شناخته نیست و نادیده گرفته شد`,
      )
    : tr('', '')
  if (declared) {
    const zone = otherHemisphere(declared, firstCorner, projectGrid) ?? declared
    const label = utmZoneLabel(zone)
    const corrected = zone === declared ? tr('', '') : tr(', hemisphere corrected', '، نیمکره اصلاح شد')
    const uncalibrated = projectGrid?.calibration
      ? tr(", without the site's localization", '، بدون محلی‌سازی کارگاه')
      : tr('', '')
    return {
      grid: { zone },
      source: tr(
        `in ${label}, as the file says${corrected.en}${uncalibrated.en}${ignored.en}`,
        `در ${label}، طبق فایل${corrected.fa}${uncalibrated.fa}${ignored.fa}`,
      ),
    }
  }
  if (!projectGrid) throw new ExplainedError(nowhere)
  const frame = frameLabel(projectGrid)
  return {
    grid: projectGrid,
    source: tr(`in the project's grid, ${frame.en}${ignored.en}`, `در شبکه پروژه، ${frame.fa}${ignored.fa}`),
  }
}

const nowhere = tr(
  'This surface does not say what coordinate system it is in, and the active project has no usable one either. Set the project coordinate system, then open the file again.',
  'این سطح سیستم مختصات خود را مشخص نکرده و پروژه فعال هم سیستم قابل استفاده‌ای ندارد. سیستم مختصات پروژه را تنظیم کنید و فایل را دوباره باز کنید.',
)

export function utmZoneFromEpsgCode(code: number): UtmDefinition | undefined {
  const [south, zone] = [code > 32700, code % 100]
  return (code > 32600 && code <= 32660) || (code > 32700 && code <= 32760) ? { zone, south } : undefined
}

/** Datums whose UTM coordinates lie up to some hundred metres beside those of WGS 84. */
const otherDatum =
  /\bED\W?\d\d|NAD\W?\d\d|Pulkovo|SK\W?42|European|Ain el Abd|Nahrwan|Clarke|Hayford|International|Everest|Tokyo|Final/i
/** What may stand beside a bare zone; any other word names another projection. */
const plainWords = /(?<!\p{L})(zone|north|south|N|S|UTM|WGS|datum|grid)(?!\p{L})/giu

/** The zone in the name of a coordinate system such as "WGS 84 / UTM zone 39N". */
export function utmZoneFromSurfaceName(name: string): UtmDefinition | undefined {
  const isUtm = /UTM/i.test(name)
  if (otherDatum.test(name) || (!isUtm && /\p{L}{2}/u.test(name.replace(plainWords, '')))) return undefined
  for (const pattern of [/zone\s*(\d{1,2})\s*(N|S|North|South)?\b/gi, /(\d{1,2})\s*([NS])\b/gi]) {
    for (const [, number, hemisphere = 'N'] of name.matchAll(pattern)) {
      const zone = Number(number)
      if (zone >= 1 && zone <= 60) return { zone, south: /^S/i.test(hemisphere) }
    }
  }
}

/** Files often name the wrong hemisphere: the other one counts where it alone brings the surface to the project. */
function otherHemisphere(
  zone: UtmDefinition,
  corner: GridPosition,
  projectGrid: GridConverter | undefined,
): UtmDefinition | undefined {
  if (!projectGrid) return undefined
  const other = { ...zone, south: !zone.south }
  const [inProject, here, there] = [projectGrid, { zone }, { zone: other }].map(
    (grid) => gridToGeographic(grid, corner).latDeg,
  )
  return Math.abs(there - inProject) < 2 && Math.abs(here - inProject) > 20 ? other : undefined
}

/** From a surface's own coordinates to the earth, and back. */
export function surfaceToGeographic({ grid }: SurfacePlacement, x: number, y: number): LatLon {
  return grid ? gridToGeographic(grid, { eastM: x, northM: y }) : { latDeg: y, lonDeg: x }
}

export function geographicToSurface({ grid }: SurfacePlacement, position: LatLon): { x: number; y: number } {
  if (!grid) return { x: position.lonDeg, y: position.latDeg }
  const { eastM, northM } = gridConverterToGrid(grid, position)
  return { x: eastM, y: northM }
}
