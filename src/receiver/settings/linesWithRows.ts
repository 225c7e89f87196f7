import type { SettingLine } from './settingsForm.ts'

/** For "SET,KEY,VALUE" lines: the rows of the pages that carry each key, and what its refusal means. */
export function linesWithRows(
  settings: Record<string, Omit<SettingLine, 'line'>>,
): (lines: readonly string[]) => SettingLine[] {
  return (lines) =>
    lines.map((line) => {
      const [verb, key] = line.split(',')
      return verb === 'SET' ? { line, ...settings[key] } : { line }
    })
}
