/*
 * Turns the receiver's satellite status into GSV and GSA sentences, forwarded as NMEA lines, and
 * into a table of signal strengths for the live data map. The GSV sentences go out first, then GSA
 * if a satellite is in use, and the table is published last. All three outputs take their numbers
 * from the same helper, so a satellite can be matched across them. A system missing from the table
 * of talkers gets neither GSV sentences nor a row of strengths.
 */
import { wrapNmeaSentence } from '../checksums.ts'
import type { DriverHost } from '../driver.ts'
import type { GnssTalker, SatelliteSnr, SnrTable } from '../records.ts'
import { type GnssStatus, SatelliteSignalType, type SatelliteStatus, SatelliteSystem } from './raymand_pb.ts'

/** How standard sentences name a system and count its satellites. */
const systems: Record<number, [talker: GnssTalker, numberOffset: number]> = {
  [SatelliteSystem.GPS]: ['GP', 0],
  [SatelliteSystem.SBAS]: ['GP', 32],
  [SatelliteSystem.GLONASS]: ['GL', 64],
  [SatelliteSystem.GALILEO]: ['GA', 0],
  [SatelliteSystem.BEIDOU]: ['GB', 0],
  [SatelliteSystem.QZSS]: ['GQ', 0],
  [SatelliteSystem.IRNSS]: ['GI', 0],
}

/**
 * A signal not listed here is left out of the strength table, yet still counts towards the
 * strongest value in GSV.
 */
const bands: Record<number, string> = {
  [SatelliteSignalType.HEMIS_1]: 'L1',
  [SatelliteSignalType.HEMIS_2]: 'L2',
  [SatelliteSignalType.HEMIS_3]: 'L5',
}

export function sendSatellites(host: DriverHost, status: GnssStatus): void {
  if (status.satellites.length === 0) return
  for (const body of gsvBodies(status.satellites)) host.forwardNmeaLine(wrapNmeaSentence(body))
  const gsa = gsaBody(status)
  if (gsa) host.forwardNmeaLine(wrapNmeaSentence(gsa))
  const satellites = signalStrengths(status.satellites)
  if (satellites.length === 0) return
  host.setDeviceStateValue('device_snr_table', { satellites, receivedMs: Date.now() } satisfies SnrTable)
}

/** Four satellites in a sentence, the systems in the order of their first satellite. */
function gsvBodies(satellites: SatelliteStatus[]): string[] {
  // GPS and SBAS share the talker GP, so they form one group with a common count; unknown systems
  // gather under undefined and are dropped below.
  const groups = Map.groupBy(satellites, ({ system }) => systems[system]?.[0])
  return [...groups].flatMap(([talker, group]) => {
    if (!talker) return []
    // Nine satellites make three sentences of 4, 4 and 1, and each of them repeats the total 3 and
    // the count 09.
    const total = Math.ceil(group.length / 4)
    return Array.from({ length: total }, (_, i) => {
      const four = group.slice(i * 4, i * 4 + 4)
      return [`${talker}GSV`, total, i + 1, digits(group.length, 2), ...four.map(gsvFields)].join()
    })
  })
}

function gsvFields(satellite: SatelliteStatus): string {
  // The leading 0 keeps Math.max from giving -Infinity for a satellite without signals; its
  // strength field then stays empty.
  const strongest = Math.max(0, ...satellite.signals.map(({ cn0 }) => cn0))
  return [
    digits(satelliteNumber(satellite), 2),
    digits(satellite.elevationAngle, 2),
    digits(satellite.azimuth, 3),
    strongest === 0 ? '' : digits(strongest, 2),
  ].join()
}

/** One sentence for all systems, with room for twelve satellites. */
function gsaBody({ satellites, pdop, hdop, vdop }: GnssStatus): string | undefined {
  const used = satellites.filter((satellite) => satellite.used)
  if (used.length === 0) return undefined
  // Empty slots are kept so that the three DOP values stay in their places; used satellites after
  // the twelfth are dropped.
  const slots = Array.from({ length: 12 }, (_, i) => (used[i] ? digits(satelliteNumber(used[i]), 2) : ''))
  return ['GNGSA,A,3', ...slots, ...[pdop, hdop, vdop].map((dop) => dop.toFixed(2))].join()
}

function signalStrengths(satellites: SatelliteStatus[]): SatelliteSnr[] {
  return satellites.flatMap((satellite) => {
    const talker = systems[satellite.system]?.[0]
    const known = satellite.signals.filter(({ signal, cn0 }) => bands[signal] && cn0 > 0)
    if (!talker || known.length === 0) return []
    const snr = Object.fromEntries(known.map(({ signal, cn0 }) => [bands[signal], cn0]))
    return { talker, prn: satelliteNumber(satellite), snr }
  })
}

/**
 * GLONASS 5 becomes 69, while GPS 5 stays 5.
 */
function satelliteNumber({ system, prn }: SatelliteStatus): number {
  return prn + (systems[system]?.[1] ?? 0)
}

/**
 * Pads but never cuts: 7 becomes "07", and 123 with two digits asked for stays "123".
 */
function digits(value: number, atLeast: number): string {
  return String(value).padStart(atLeast, '0')
}
