/*
 * Words the note that the editor's settings leave coordinates alone, and names the zone and
 * localization that do determine them.
 */
import { ltrText, type TextPair, tr } from '../../app/texts.ts'
import type { GridConverter } from '../../geodesy/gridConverter.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'

/** Says where coordinates come from, since no value of the editor reaches them. */
export function gridInForceText(grid: GridConverter | undefined): TextPair {
  // Holds both languages, so that each sentence gets the fragment in its own.
  const frame = frameText(grid)
  return tr(
    `These settings change no coordinates: they follow the project's zone and its localization (${frame.en}).`,
    `این تنظیمات مختصات را تغییر نمی‌دهند؛ مختصات از زون پروژه و محلی‌سازی آن به دست می‌آید (${frame.fa}).`,
  )
}

function frameText(grid: GridConverter | undefined): TextPair {
  // Without a converter there is no zone to name, so this case comes first.
  if (!grid) return tr('no zone chosen yet', 'هنوز زونی انتخاب نشده')
  const zone = utmZoneLabel(grid.zone)
  return grid.calibration
    ? tr(`localized over ${zone}`, `محلی‌سازی روی ${ltrText(zone)}`)
    : tr(`${zone}, no localization`, `${ltrText(zone)}، بدون محلی‌سازی`)
}
