/** What this device knows of its own place. Heights are above the ellipsoid. */
export interface DevicePosition {
  timeMs: number
  latDeg: number
  lonDeg: number
  heightM: number | undefined
  horizontalAccuracyM: number
  verticalAccuracyM: number | undefined
  speedMS: number | undefined
  courseDeg: number | undefined
}

/** Follows this device's position as closely as it can; answers the function that ends it. */
export function watchDevicePosition(
  onPosition: (position: DevicePosition) => void,
  onError: (error: GeolocationPositionError) => void,
): () => void {
  const id = navigator.geolocation.watchPosition(
    ({ coords, timestamp }) =>
      onPosition({
        timeMs: timestamp,
        latDeg: coords.latitude,
        lonDeg: coords.longitude,
        heightM: coords.altitude ?? undefined,
        horizontalAccuracyM: coords.accuracy,
        verticalAccuracyM: coords.altitudeAccuracy ?? undefined,
        speedMS: coords.speed ?? undefined,
        courseDeg: Number.isFinite(coords.heading) ? (coords.heading ?? undefined) : undefined,
      }),
    onError,
    { enableHighAccuracy: true, maximumAge: 0 },
  )
  return () => navigator.geolocation.clearWatch(id)
}
