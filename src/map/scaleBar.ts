/** Ground length of one screen pixel on the equator at zoom 0, for the map's tiles of 512 pixels. */
export const METRES_PER_PIXEL = 78271.51696402048

/** Ground length of one screen pixel at a latitude and zoom. */
export function metresPerPixel(latDeg: number, zoom: number): number {
  return (Math.cos((latDeg * Math.PI) / 180) * METRES_PER_PIXEL) / 2 ** zoom
}

/** 1500 is "1.5 km", 12.5 is "12.5 m", 0.5 is "0.50 m". */
export function formatScaleDistance(metres: number): string {
  if (metres >= 1000) return `${shortened(metres / 1000)} km`
  return `${metres >= 1 ? shortened(metres) : metres.toFixed(2)} m`
}

function shortened(value: number): string {
  return String(Number(value.toFixed(2)))
}
