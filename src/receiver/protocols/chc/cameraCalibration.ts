import { dataView } from './binary.ts'

/** How the receiver's camera sees: lengths in pixels, the rotation row by row, the offset in metres. */
export interface ChcCameraCalibration {
  fx: number
  fy: number
  cx: number
  cy: number
  /** From the receiver's axes to the camera's. */
  rotation: number[]
  offsetM: number[]
}

/** The part of the camera item behind its port; undefined when it holds no usable calibration. */
export function decodeChcCameraCalibration(data: Uint8Array): ChcCameraCalibration | undefined {
  if (data.length <= 4 || data[0] === 0) return undefined
  let start = 4
  for (let text = 0; text < 4; text++) {
    if (start >= data.length) return undefined
    start += 1 + data[start]
  }
  if (data.length < start + 200) return undefined
  const view = dataView(data)
  const reals = (offset: number, count: number) =>
    Array.from({ length: count }, (_, i) => view.getFloat64(start + offset + 8 * i))
  const [fx, fy] = reals(16, 2)
  const [cx, cy] = reals(40, 2)
  const calibration = { fx, fy, cx, cy, rotation: reals(64, 9), offsetM: reals(136, 3) }
  return isPlausibleCameraCalibration(calibration) ? calibration : undefined
}

/** Real lenses have focal lengths of hundreds of pixels; a rotation's rows are unit vectors at right angles. */
export function isPlausibleCameraCalibration({ fx, fy, rotation }: ChcCameraCalibration): boolean {
  if (!(fx >= 100 && fy >= 100) || rotation.length !== 9) return false
  const rows = [rotation.slice(0, 3), rotation.slice(3, 6), rotation.slice(6, 9)]
  const dot = (a: number[], b: number[]) => a[0] * b[0] + a[1] * b[1] + a[2] * b[2]
  return (
    rows.every((row) => Math.abs(dot(row, row) - 1) <= 0.02) &&
    [dot(rows[0], rows[1]), dot(rows[0], rows[2]), dot(rows[1], rows[2])].every((d) => Math.abs(d) < 0.02)
  )
}
