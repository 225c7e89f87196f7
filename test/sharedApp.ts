import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect } from 'vitest'
import { closeBrowser, startTestApp, type TestApp, type TestAppOptions } from './browser.ts'

export let app: TestApp
export let page: Page

/** Starts one app for all tests of a file. At their end, no error may have happened in its page. */
export function shareTestApp(options?: TestAppOptions): void {
  const faults: string[] = []
  beforeAll(async () => {
    app = await startTestApp(options)
    page = app.page
    page.on('pageerror', (error) => faults.push(error.message))
  })
  afterAll(async () => {
    await app.close()
    await closeBrowser()
    expect(faults).toEqual([])
  })
}

export const button = (name: string | RegExp): Locator => page.getByRole('button', { name, exact: true })

export const projectsFolder = (): string => join(app.dataFolder, 'Download/Orvane/Projects')

/** Some columns of the first project's points, in the order of their storing. */
export function storedPoints(columns: string): unknown[] {
  const database = new DatabaseSync(join(projectsFolder(), 'default.sqlite'), { readOnly: true })
  try {
    return database.prepare(`SELECT ${columns} FROM Point ORDER BY id`).all()
  } finally {
    database.close()
  }
}
