import { radians } from '../../geodesy/coordinates.ts'
import { checkedFields, integerField, realField } from './fields.ts'
import type { InsSolution } from './records.ts'
import { undecodedInsStatus } from './texts/insStatus.ts'

/** The "$INS.NAVI" tilt sentence of the flat dialect; its attitude is in radians already. */
export function parseInsNaviFlat(line: string): InsSolution | undefined {
  const fields = checkedFields(line)
  if (fields?.[0] !== 'INS.NAVI' || (fields.length !== 20 && fields.length !== 21)) return undefined
  const position = poleTipPosition(fields[2], fields[3], fields[4])
  return {
    ...position,
    pitchRad: realField(fields[8]) ?? 0,
    rollRad: realField(fields[9]) ?? 0,
    status: undecodedInsStatus(integerField(fields[19]) ?? 0, position.latDeg !== undefined),
  }
}

/** The position of a tilt sentence. Receivers write 0 while they have none. */
export function poleTipPosition(
  latField: string,
  lonField: string,
  heightField: string,
): Pick<InsSolution, 'latDeg' | 'lonDeg' | 'heightM'> {
  const latDeg = coordinate(latField, 90)
  const lonDeg = coordinate(lonField, 180)
  const known = latDeg !== undefined && lonDeg !== undefined
  return { latDeg, lonDeg, heightM: known ? realField(heightField) : undefined }
}

/** An angle in degrees; 0 when there is none. */
export function radiansField(field: string): number {
  return radians(realField(field) ?? 0)
}

function coordinate(field: string, limitDeg: number): number | undefined {
  const value = realField(field)
  return value === undefined || value === 0 || Math.abs(value) > limitDeg ? undefined : value
}
