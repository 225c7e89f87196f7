import { ltrText, type TextPair, tr } from '../../app/texts.ts'
import type { GridConverter } from '../../geodesy/gridConverter.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'

/** Says where coordinates come from, since no value of the editor reaches them. */
export function gridInForceText(grid: GridConverter | undefined): TextPair {
  const frame = frameText(grid)
  return tr(
    `No coordinate changes here: the project's zone and its site calibration set them (${frame.en}).`,
    `مختصات اینجا تغییر نمی‌کند؛ زون پروژه و محلی‌سازی آن تعیینش می‌کند (${frame.fa}).`,
  )
}

function frameText(grid: GridConverter | undefined): TextPair {
  if (!grid) return tr('no zone chosen yet', 'هنوز زونی انتخاب نشده')
  const zone = utmZoneLabel(grid.zone)
  return grid.calibration
    ? tr(`calibrated over ${zone}`, `محلی‌سازی روی ${ltrText(zone)}`)
    : tr(`${zone}, not calibrated`, `${ltrText(zone)}، بدون محلی‌سازی`)
}
