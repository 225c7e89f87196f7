import proj4 from 'proj4'
import { ExplainedError } from '../app/failureReason.ts'
import { tr } from '../app/texts.ts'
import { makeProjection, type Projection } from './projection.ts'

/**
 * The coordinate system that a file declares: the WKT of a .prj, or a code such as "EPSG:32639" or
 * "urn:ogc:def:crs:EPSG::32639". Throws where coordinates in it can't be brought to WGS 84. Of a geographic system,
 * "east" and "north" are longitude and latitude in degrees.
 */
export function declaredProjection(text: string): Projection {
  const code = /^\s*(?:urn:ogc:def:crs:|https?:.*\/def\/crs\/)?(EPSG|OGC)\b.*?(\w+)\s*$/i.exec(text)
  const definition = code ? codeDefinition(code[1].toUpperCase(), code[2].toUpperCase()) : text
  let system: ProjectedSystem
  try {
    system = new proj4.Proj(definition) as unknown as ProjectedSystem
    if (system.projName === 'geocent') throw new Error('three axes from the centre of the earth')
  } catch {
    const name = (/^\s*\w+\s*\[\s*"([^"]*)"/.exec(text)?.[1] ?? text.trim()).slice(0, 80)
    throw new ExplainedError(
      tr(
        `The file is in a coordinate system that is not known here: ${name}`,
        `سیستم مختصات فایل در اینجا شناخته نیست: \u2068${name}\u2069`,
      ),
    )
  }
  const isShifted = system.datum.datum_type !== DATUM_WITHOUT_SHIFT
  // The datums on these ellipsoids lie within decimetres of WGS 84. Web maps have a sphere of that size.
  const isNear = system.a === 6378137 && Math.abs((system.rf ?? WGS84_RF) - WGS84_RF) < 1e-4
  if (!isShifted && !isNear) {
    const datum = /DATUM\s*\[\s*"(?:D_)?([^"]*)"/i.exec(text)?.[1] ?? system.datumCode ?? text
    throw new ExplainedError(
      tr(
        `The file is on the datum ${datum}, whose shift to WGS 84 is not known here. Convert the file to WGS 84 first.`,
        `فایل روی دیتوم \u2068${datum}\u2069 است که جابه‌جایی آن نسبت به WGS 84 در اینجا شناخته نیست. ابتدا فایل را به WGS 84 تبدیل کنید.`,
      ),
    )
  }
  return makeProjection(definition)
}

const WGS84_RF = 298.2572

/** What the library knows of a system beyond its typed part. */
interface ProjectedSystem {
  projName: string
  a: number
  /** Inverse flattening; none of a sphere. */
  rf?: number
  datumCode?: string
  datum: { datum_type: number }
}

/** The library then takes coordinates for those of WGS 84, whatever the datum. */
const DATUM_WITHOUT_SHIFT = 5

/** Geographic WGS 84 has several codes: with the axes in this order or that, and with heights. */
function codeDefinition(authority: string, code: string): string {
  return /^(CRS84H?|4979)$/.test(code) ? 'EPSG:4326' : `${authority}:${code}`
}
