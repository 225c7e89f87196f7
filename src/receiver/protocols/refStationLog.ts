/*
 * Reads a reference station log into a geodetic position, an id and a name, or gives undefined if
 * any step fails.
 */
import { ecefToGeodeticWgs84 } from '../../geodesy/ecef.ts'
import { checkedLogFields, realField } from './fields.ts'
import type { RefStation } from './records.ts'

/** The "#REFSTATIONA" log: where the corrections' reference station stands, as ECEF metres. */
export function parseRefStationLog(line: string): RefStation | undefined {
  const fields = checkedLogFields(line, 'REFSTATIONA')
  // The name is the seventh field, at index 6, so a shorter log cannot be read. X, Y and Z are at
  // 1 to 3 and the id at 5.
  if (!fields || fields.length < 7) return undefined
  const [x, y, z] = fields.slice(1, 4).map(realField)
  if (x === undefined || y === undefined || z === undefined) return undefined
  const position = ecefToGeodeticWgs84(x, y, z)
  if (!position) return undefined
  return { ...position, id: fields[5], name: fields[6].replaceAll('"', '') }
}
