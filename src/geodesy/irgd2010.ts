import { degrees, type GeodeticPosition, radians } from './coordinates.ts'

/** The frame's own ellipsoid: it differs from WGS 84 in the eleventh digit. */
const A = 6378137
const E2 = 0.006694380004260835
const B = A * 0.996647189328169
const SECOND_E2_B = 42841.31160397724

/** Seven parameters from the receiver's global frame: scale, rotations in radians, shifts in metres. */
const SCALE = 1.0000000213
const [RX, RY, RZ] = [2.739197298268878e-8, 4.814199853417692e-8, 9.744754990301673e-9]
const [TX, TY, TZ] = [0.6701, -0.4813, -1.0394]

/** A position of the receiver's global frame in IRGD2010, the national frame of Iran. */
export function toIrgd2010(position: GeodeticPosition): GeodeticPosition {
  const { latDeg, lonDeg, heightM } = position
  // Receivers without a fix report zeros: these stay as they are.
  if (latDeg === 0 || lonDeg === 0) return position
  const [lat, lon] = [radians(latDeg), radians(lonDeg)]
  const n = A / Math.sqrt(1 - E2 * Math.sin(lat) ** 2)
  const x = (n + heightM) * Math.cos(lat) * Math.cos(lon)
  const y = (n + heightM) * Math.cos(lat) * Math.sin(lon)
  const z = (n * (1 - E2) + heightM) * Math.sin(lat)

  const x2 = SCALE * (x - RZ * y + RY * z) + TX
  const y2 = SCALE * (RZ * x + y - RX * z) + TY
  const z2 = SCALE * (-RY * x + RX * y + z) + TZ

  const p = Math.hypot(x2, y2)
  const theta = Math.atan((z2 * A) / (p * B))
  const lat2 = Math.atan((z2 + SECOND_E2_B * Math.sin(theta) ** 3) / (p - E2 * A * Math.cos(theta) ** 3))
  return {
    latDeg: degrees(lat2),
    lonDeg: degrees(Math.atan2(y2, x2)),
    heightM: p / Math.cos(lat2) - A / Math.sqrt(1 - E2 * Math.sin(lat2) ** 2),
  }
}
