/** Records that several receiver families publish in the live data map. Angles of attitude are radians. */

/** What every tilt status can tell, whatever its family's code means. */
export interface InsStatus {
  /** The tilt filter has found its attitude: positions of the pole tip may be used. */
  initialised: boolean
  /** For the device information page, for example "0x2 (Ready)". */
  text: string
  /** The pole leans more than the receiver can correct. */
  tiltRejected?: boolean
  /** The filter waits for an RTK fixed position. */
  needsRtkFix?: boolean
  /** The pole is not yet held still enough to initialise. */
  moving?: boolean
  /** The receiver's own status word, where it has one. */
  word?: number
}

/** Tilt solution, under `device_ins`. The position is that of the pole tip. */
export interface InsSolution {
  latDeg: number | undefined
  lonDeg: number | undefined
  /** Above the ellipsoid. */
  heightM: number | undefined
  rollRad: number
  pitchRad: number
  status: InsStatus
}

/** Reference station of the corrections, under `device_ref_station`. */
export interface RefStation {
  latDeg: number
  lonDeg: number
  /** Above the ellipsoid. */
  heightM: number
  id: string
  name?: string
  /** Correction format, where the receiver reports one. */
  format?: string
}

export type GnssTalker = 'GP' | 'GL' | 'GA' | 'GB' | 'GQ' | 'GI'

/** Signal strengths of one satellite in dB-Hz, by signal name ("L1", "L2", "L5"); only positive ones. */
export interface SatelliteSnr {
  talker: GnssTalker
  prn: number
  snr: Record<string, number>
}

/** All satellites of one epoch, under `device_snr_table`. */
export interface SnrTable {
  satellites: SatelliteSnr[]
  receivedMs: number
}

/**
 * The receiver's antenna in one unit for all families, under `device_antenna_mm`, beside the family's own
 * text under `device_antenna`. The two offsets together lie between the pole's top and the phase centre.
 */
export interface AntennaRecord {
  name: string
  /** From the measuring mark up to the antenna reference point. */
  lowerOffsetMm: number
  /** From the reference point up to the phase centre. */
  upperOffsetMm: number
  /** The same for the L2 signal; nothing is computed with it. */
  upperOffsetL2Mm?: number
  radiusMm?: number
}
