/** Safari tells the heading itself, other browsers the turn of the device from north, anticlockwise. */
type CompassEvent = DeviceOrientationEvent & { webkitCompassHeading?: number }

/**
 * Tells which way the upper edge of the screen points, in degrees clockwise from north, as often as the device
 * does; never on devices without a compass. Answers the function that ends it.
 */
export function watchCompassHeading(listener: (headingDeg: number) => void): () => void {
  const type = 'ondeviceorientationabsolute' in window ? 'deviceorientationabsolute' : 'deviceorientation'
  function read(event: Event): void {
    const { absolute, alpha, webkitCompassHeading } = event as CompassEvent
    const headingDeg = webkitCompassHeading ?? (absolute && alpha !== null ? 360 - alpha : undefined)
    if (headingDeg !== undefined) listener((headingDeg + screen.orientation.angle) % 360)
  }
  window.addEventListener(type, read)
  return () => window.removeEventListener(type, read)
}
