import type { LatLon } from '../../geodesy/coordinates.ts'
import {
  type Constellation,
  constellationFromTalkerId,
  ggaFixQuality,
  ggaLatLon,
  gsvSatellites,
  gsvSignalId,
  type NmeaKind,
  type NmeaSentence,
  nmeaField,
  nmeaInteger,
  nmeaNumber,
  nmeaTalkerId,
  parseNmeaUtcTime,
  rmcDateTime,
  rmcLatLon,
  zdaDateTime,
} from '../protocols/nmea.ts'
import type { SnrTable } from '../protocols/records.ts'

/** Signal strengths in dB-Hz by band. */
export type BandSnr = Record<string, number>

export interface SatelliteSignalRow {
  constellation: Constellation
  prn: number
  elevationDeg?: number
  azimuthDeg?: number
  /** In the receiver's solution. */
  used: boolean
  lastSeenMs: number
  /** From GSV. */
  snr: BandSnr
  /** From the receiver's own table, which knows every band. */
  receiverSnr?: { bands: BandSnr; receivedMs: number }
}

/** What the receiver told of its solution; it goes when the sentences stop. */
export interface SatelliteFix {
  position?: LatLon
  /** Above mean sea level. */
  altitudeM?: number
  timeMs?: number
  fixQuality?: number
  speedKnots?: number
  courseDeg?: number
  satellitesUsed?: number
  pdop?: number
  hdop?: number
  vdop?: number
  /** GSA field 2: 1 = none, 2 = 2D, 3 = 3D. */
  fixType?: number
}

/** A satellite without a signal for longer than this leaves the table. */
const ROW_MS = 10_000
const RECEIVER_SNR_MS = 15_000
/** A solution older than this is none. */
const FIX_MS = 3000
const DAY_MS = 86_400_000

const constellationOfSystemId: Record<string, Constellation> = {
  1: 'GPS',
  2: 'GLONASS',
  3: 'Galileo',
  4: 'BeiDou',
  5: 'QZSS',
  6: 'NavIC',
}

/** The sky as the receiver's sentences describe it, for as long as a page shows it. */
export class SatelliteViewModel {
  readonly #rows = new Map<string, SatelliteSignalRow>()
  /** Numbers of the used satellites; those under 'unknown' may belong to any constellation. */
  readonly #used = new Map<Constellation, Set<number>>()
  #usedInThisEpoch = new Set<Constellation>()
  #fix: SatelliteFix = {}
  #fixMs = 0

  get fix(): Readonly<SatelliteFix> {
    return this.#fix
  }

  get rows(): SatelliteSignalRow[] {
    return [...this.#rows.values()]
  }

  handleSentence(sentence: NmeaSentence, nowMs: number): void {
    // One epoch lists the satellites in several GSA, which stand together.
    if (sentence.kind !== 'GSA') this.#usedInThisEpoch.clear()
    this.#readers[sentence.kind](sentence, nowMs)
  }

  readonly #readers: Record<NmeaKind, (sentence: NmeaSentence, nowMs: number) => void> = {
    GGA: (gga, nowMs) => {
      const timeOfDayMs = parseNmeaUtcTime(nmeaField(gga, 1))
      const { timeMs } = this.#fix
      const fixQuality = ggaFixQuality(gga)
      // Without a fix, no position from before may pass for that of now.
      if (fixQuality === 0) this.#fix = { timeMs }
      this.#update(nowMs, {
        position: ggaLatLon(gga),
        altitudeM: nmeaNumber(gga, 9),
        fixQuality,
        satellitesUsed: nmeaInteger(gga, 7),
        hdop: nmeaNumber(gga, 8),
        timeMs:
          timeMs === undefined || timeOfDayMs === undefined
            ? undefined
            : Math.floor(timeMs / DAY_MS) * DAY_MS + timeOfDayMs,
      })
    },
    RMC: (rmc, nowMs) =>
      this.#update(nowMs, {
        position: nmeaField(rmc, 2) === 'V' ? undefined : rmcLatLon(rmc),
        timeMs: rmcDateTime(rmc),
        speedKnots: nmeaNumber(rmc, 7),
        courseDeg: nmeaNumber(rmc, 8),
      }),
    ZDA: (zda, nowMs) => this.#update(nowMs, { timeMs: zdaDateTime(zda) }),
    GSA: (gsa, nowMs) => this.#readGsa(gsa, nowMs),
    GSV: (gsv, nowMs) => this.#readGsv(gsv, nowMs),
    GST: () => undefined,
  }

  /** What a sentence leaves out stays as it was. */
  #update(nowMs: number, values: SatelliteFix): void {
    const told = Object.entries(values).filter(([, value]) => value !== undefined)
    this.#fix = { ...this.#fix, ...Object.fromEntries(told) }
    this.#fixMs = nowMs
  }

  #readGsa(gsa: NmeaSentence, nowMs: number): void {
    const fixType = nmeaInteger(gsa, 2)
    this.#update(nowMs, {
      pdop: nmeaNumber(gsa, 15),
      hdop: nmeaNumber(gsa, 16),
      vdop: nmeaNumber(gsa, 17),
      fixType: fixType !== undefined && fixType >= 1 && fixType <= 3 ? fixType : undefined,
    })
    const system = constellationOfSystemId[nmeaField(gsa, 18)] ?? constellationFromTalkerId(nmeaTalkerId(gsa))
    const numbers = this.#usedInThisEpoch.has(system) ? this.#used.get(system) : undefined
    const used = numbers ?? new Set()
    for (let field = 3; field <= 14; field++) {
      const number = nmeaInteger(gsa, field)
      if (number !== undefined) used.add(number)
    }
    this.#used.set(system, used)
    this.#usedInThisEpoch.add(system)
    for (const row of this.#rows.values()) row.used = this.#isUsed(row.constellation, row.prn)
  }

  #isUsed(constellation: Constellation, prn: number): boolean {
    return Boolean(this.#used.get(constellation)?.has(prn) || this.#used.get('unknown')?.has(prn))
  }

  #readGsv(gsv: NmeaSentence, nowMs: number): void {
    const constellation = constellationFromTalkerId(nmeaTalkerId(gsv))
    const signalId = gsvSignalId(gsv)?.toUpperCase()
    const band = signalId ? (bandNames[constellation]?.[signalId] ?? signalId) : 'L1'
    for (const { number: prn, elevationDeg, azimuthDeg, snr } of gsvSatellites(gsv)) {
      const key = rowKey(constellation, prn)
      const row = this.#rows.get(key) ?? { constellation, prn, used: false, lastSeenMs: nowMs, snr: {} }
      row.elevationDeg = elevationDeg ?? row.elevationDeg
      row.azimuthDeg = azimuthDeg ?? row.azimuthDeg
      if (snr) row.snr[band] = snr
      else delete row.snr[band]
      row.lastSeenMs = nowMs
      row.used = this.#isUsed(constellation, prn)
      this.#rows.set(key, row)
    }
  }

  /** Adds the receiver's own signal strengths to the satellites that GSV has named. */
  mergeSnrTable({ satellites, receivedMs }: SnrTable, nowMs: number): void {
    for (const { talker, prn, snr } of satellites) {
      const row = this.#rows.get(rowKey(constellationFromTalkerId(talker), prn))
      if (!row) continue
      row.receiverSnr = { bands: snr, receivedMs }
      row.lastSeenMs = nowMs
    }
  }

  /** Drops what is too old to be true; answers whether anything went. */
  dropOld(nowMs: number): boolean {
    const rowsBefore = this.#rows.size
    for (const [key, row] of this.#rows) {
      const signals = Object.keys(displayedSnr(row, nowMs)).length
      if (nowMs - row.lastSeenMs > ROW_MS || signals === 0) this.#rows.delete(key)
    }
    const fixIsOld = this.#fixMs > 0 && nowMs - this.#fixMs > FIX_MS
    if (fixIsOld) {
      this.#fix = {}
      this.#fixMs = 0
    }
    return fixIsOld || this.#rows.size < rowsBefore
  }
}

function rowKey(constellation: Constellation, prn: number): string {
  return constellation + prn
}

/** The receiver's own table while it is fresh, else what GSV told. */
export function displayedSnr({ snr, receiverSnr }: SatelliteSignalRow, nowMs: number): BandSnr {
  if (!receiverSnr || nowMs - receiverSnr.receivedMs >= RECEIVER_SNR_MS) return snr
  return Object.keys(receiverSnr.bands).length > 0 ? receiverSnr.bands : snr
}

/** Names of the signal ids of NMEA 4.10. */
const bandNames: Partial<Record<Constellation, Record<string, string>>> = {
  GPS: {
    0: 'All',
    1: 'L1 C/A',
    2: 'L1 P(Y)',
    3: 'L1 M',
    4: 'L2 P(Y)',
    5: 'L2C-M',
    6: 'L2C-L',
    7: 'L5-I',
    8: 'L5-Q',
  },
  GLONASS: { 0: 'All', 1: 'G1 C/A', 2: 'G1 P', 3: 'G2 C/A', 4: 'G2 P' },
  Galileo: {
    0: 'All',
    1: 'E5a',
    2: 'E5b',
    3: 'E5 a+b',
    4: 'E6-A',
    5: 'E6-BC',
    6: 'E1-A',
    7: 'E1-BC',
  },
  BeiDou: {
    0: 'All',
    1: 'B1I D1',
    2: 'B1I D2',
    3: 'B1C',
    4: 'B1A',
    5: 'B2a',
    6: 'B2b',
    7: 'B2 a+b',
    8: 'B3I',
    9: 'B3A',
    A: 'B2I',
    B: 'B2Q',
  },
  QZSS: { 0: 'All', 1: 'L1 C/A', 4: 'L1S', 5: 'L2C-M', 6: 'L2C-L', 7: 'L5-I', 8: 'L5-Q' },
  NavIC: { 0: 'All', 1: 'L5-SPS', 2: 'S-SPS', 3: 'L5-RS', 4: 'S-RS', 5: 'L1-SPS' },
}
