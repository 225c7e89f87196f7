import { ltrText } from '../../app/texts.ts'
import type { SettingLine } from './settingsForm.ts'

/** Lines of a driver, each named by its command: what a line sets is the driver's own affair. */
export function commonLines(lines: readonly string[]): SettingLine[] {
  return lines.map((line) => ({ line, name: ltrText(line.split(',').slice(0, 2).join(',')) }))
}
