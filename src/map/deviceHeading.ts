import { model } from 'geomagnetism'
import { ValueHolder } from '../app/valueHolder.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { watchCompassHeading } from '../platform/compass.ts'
import { lastEpoch } from '../receiver/link/epochs.ts'

/**
 * Which way the upper edge of the screen points, in degrees clockwise from true north; undefined as long as this
 * device has told none. It is kept while somebody follows it with `followDeviceHeading`.
 */
export const deviceHeading = new ValueHolder<number | undefined>(undefined)

let followers = 0
let stopCompass: (() => void) | undefined

/** Calls back with each turn of the device; answers the function that ends it. */
export function followDeviceHeading(listener: () => void): () => void {
  if (followers++ === 0) stopCompass = startCompass()
  const stopListening = deviceHeading.addListener(listener)
  return () => {
    stopListening()
    if (--followers > 0) return
    stopCompass?.()
    deviceHeading.value = undefined
  }
}

function startCompass(): () => void {
  let declinationDeg: number | undefined
  let lastMs = 0
  return watchCompassHeading((magneticDeg) => {
    // It hardly changes over a site.
    if (declinationDeg === undefined && lastEpoch.value) declinationDeg = magneticDeclination(lastEpoch.value)
    const nowMs = performance.now()
    const next = (magneticDeg + (declinationDeg ?? 0) + 360) % 360
    deviceHeading.value = smoothHeading(deviceHeading.value, next, nowMs - lastMs)
    lastMs = nowMs
  })
}

/** How far a compass needle points east of true north. */
export function magneticDeclination({ latDeg, lonDeg }: LatLon, date = new Date()): number {
  return model(date, { allowOutOfBoundsModel: true }).point([latDeg, lonDeg]).decl
}

/** Takes the jitter out of a compass held still; a turn of the device comes through within a few hundredths of a second. */
export function smoothHeading(before: number | undefined, next: number, elapsedMs: number): number {
  if (before === undefined) return next
  const turnDeg = ((next - before + 540) % 360) - 180
  const settleMs = 300 / (1 + Math.abs(turnDeg))
  return (before + turnDeg * (1 - Math.exp(-elapsedMs / settleMs)) + 360) % 360
}
