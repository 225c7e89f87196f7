import { failureReason } from '../app/failureReason.ts'
import { numberFromText } from '../app/numbers.ts'
import type { Text } from '../app/texts.ts'
import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import { callEngine } from '../platform/engine.ts'
import { readHost, readPort } from './casterAddress.ts'
import { correctionFaultText } from './correctionFaults.ts'

/** A stream that a caster offers. */
export interface CasterStream {
  mountpoint: string
  /** Usually the place; '' when the caster gives none. */
  identifier: string
  /** Such as "RTCM 3.2"; '' when the caster gives none. */
  format: string
  /** Where its base stands; solutions of a whole network have no place. */
  position: LatLon | undefined
}

/** The streams that a caster offers, or why they could not be fetched. */
export type FetchedStreams = { streams: CasterStream[] } | { problem: Text }

/**
 * Asks a caster for its streams through this device's internet; takes up to 30 s, unless the signal ends it. Host and
 * port are to be checked before, with `hostProblem` and `portProblem`.
 */
export async function fetchCasterStreams(
  caster: { host: string; port: string; user: string; pass: string },
  signal?: AbortSignal,
): Promise<FetchedStreams> {
  const args = {
    host: readHost(caster.host),
    port: readPort(caster.port) ?? 2101,
    user: caster.user.trim(),
    password: caster.pass,
  }
  try {
    const table = await callEngine('com.orvane.plovex/corrections', 'sourceTable', args, { signal })
    if ('fault' in table) return { problem: correctionFaultText(table.fault) }
    return { streams: parseSourceTableStreams(table.lines) }
  } catch (error) {
    return { problem: failureReason(error) }
  }
}

/** The streams of a source table, in its order: a line needs a mount point, all else may be missing. */
export function parseSourceTableStreams(lines: readonly string[]): CasterStream[] {
  return lines.flatMap((line) => {
    const [type, mountpoint, identifier, format, ...rest] = line.split(';').map((field) => field.trim())
    if (type !== 'STR' || !mountpoint) return []
    return [
      { mountpoint, identifier: identifier ?? '', format: format ?? '', position: place(rest[5], rest[6]) },
    ]
  })
}

function place(lat: string | undefined, lon: string | undefined): LatLon | undefined {
  const [latDeg, lonDeg] = [numberFromText(lat), numberFromText(lon)]
  if (latDeg === undefined || lonDeg === undefined || (latDeg === 0 && lonDeg === 0)) return undefined
  // Some tables count longitudes from 0 to 360.
  return Math.abs(latDeg) <= 90 && Math.abs(lonDeg) <= 360 ? wrappedPosition({ latDeg, lonDeg }) : undefined
}

export interface ListedStream extends CasterStream {
  /** From where the distances were asked for to the stream's base. */
  distanceKm: number | undefined
}

/** In the order of their names, or the nearest first when a place is given; streams without a place come last. */
export function listStreams(streams: readonly CasterStream[], from: LatLon | undefined): ListedStream[] {
  const far = Number.POSITIVE_INFINITY
  return streams
    .map((stream) => ({
      ...stream,
      distanceKm: from && stream.position ? distanceMeters(from, stream.position) / 1000 : undefined,
    }))
    .sort(
      (a, b) =>
        (a.distanceKm ?? far) - (b.distanceKm ?? far) ||
        (a.mountpoint < b.mountpoint ? -1 : Number(a.mountpoint > b.mountpoint)),
    )
}

/** Those whose mount point or place holds the text, in any case. */
export function searchStreams(streams: readonly ListedStream[], text: string): readonly ListedStream[] {
  const wanted = text.trim().toLowerCase()
  if (wanted === '') return streams
  return streams.filter(({ mountpoint, identifier }) =>
    [mountpoint, identifier].some((field) => field.toLowerCase().includes(wanted)),
  )
}
