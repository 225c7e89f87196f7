import type { SiteCalibrationParams } from '../src/geodesy/siteCalibration.ts'

/** A calibration that leaves zone 39 north as it is, but for the changes. */
export function siteCalibration(changes: Partial<SiteCalibrationParams>): SiteCalibrationParams {
  return {
    ...{ utm_zone: 39, utm_south: false },
    ...{ has_h: true, a: 1, b: 0, tx: 0, ty: 0 },
    ...{ has_v: false, v0: 0, ve: 0, vn: 0, ve0: 0, vn0: 0 },
    ...changes,
  }
}
