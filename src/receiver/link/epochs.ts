import { EventStream, ValueHolder } from '../../app/valueHolder.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import type { AntennaRecord } from '../protocols/records.ts'

/** A position older than this is no position: nothing may be measured from it. */
export const LIVE_POSITION_MS = 3000

/** One solution of the receiver with a position, and the quality that was known with it. */
export interface PositionEpoch extends LatLon {
  /** GGA field 1 as milliseconds of the UTC day. */
  timeOfDayMs: number
  /** The receiver's date and time in ms since 1970, once it told the date. */
  gnssTimeMs: number | undefined
  /** This device's clock when the sentence came, in ms since 1970. */
  receivedMs: number
  /** The position is that of the pole tip, from the receiver's tilt solution. */
  tiltActive: boolean
  /** Above the geoid, at the ground: antenna height and offsets are taken off. */
  orthometricHeightM: number | undefined
  /** Above the ellipsoid, at the ground. */
  ellipsoidalHeightM: number | undefined
  geoidSeparationM: number | undefined
  /** The pole's height that was taken off (0: none was known). */
  antennaHeightM: number
  antenna: AntennaRecord | undefined
  /** GGA field 6: 4 = RTK fixed, 5 = RTK float. */
  fixQuality: number
  satellitesUsed: number | undefined
  correctionAgeS: number | undefined
  hdop: number | undefined
  vdop: number | undefined
  pdop: number | undefined
  /** Horizontal and vertical standard deviation. */
  hrmsM: number | undefined
  vrmsM: number | undefined
}

/** One event for each new GGA time with a position: what all measuring counts. */
export const epochs = new EventStream<PositionEpoch>()

/** The receiver's position now, for drawing; none as soon as it is older than `LIVE_POSITION_MS`. */
export const livePosition = new ValueHolder<LatLon | undefined>(undefined)

/** The last epoch however old it is, for a greyed-out position with its age; none after a disconnect. */
export const lastEpoch = new ValueHolder<PositionEpoch | undefined>(undefined)

/** Full seconds since the last epoch came; none when there was none since the receiver was connected. */
export const positionAgeS = new ValueHolder<number | undefined>(undefined)
