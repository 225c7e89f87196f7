import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** The browser for tests: the one that CHROMIUM names, or one that is installed. */
export function findChromium(): string | undefined {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => names.map((name) => join(folder, name)))
  const mac = ['Chromium', 'Google Chrome'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`)
  return [process.env.CHROMIUM, ...onPath, ...mac].find((path) => path && existsSync(path))
}
