/*
 * Runs the app for browser tests: a fresh data folder gets its settings, an engine process is
 * spawned on it, and a Playwright page opens the address that the engine prints. Tests without
 * extra flags share one browser and are kept apart by their own context, folder and engine. A test
 * ends with `close` on its app, and `closeBrowser` comes after the last one.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import type { StoredSetting } from '../engine/settings.ts'
import { findChromium } from '../scripts/chromium.ts'

export interface TestApp {
  page: Page
  address: string
  dataFolder: string
  context: BrowserContext
  /** Kills the engine without warning, as a dead battery would. */
  kill(): Promise<void>
  /** Starts an engine on the same folder again. */
  startEngine(): Promise<void>
  close(): Promise<void>
}

export interface TestAppOptions {
  language?: 'en' | 'fa'
  /** Begins at the first start instead of the home screen. */
  firstStart?: boolean
  settings?: Record<string, StoredSetting>
  /** More flags for Chromium, for example its fake camera. */
  browserArgs?: string[]
  permissions?: string[]
}

/**
 * Holds the promise, not the browser, so calls that overlap wait for the same launch.
 */
let browsers: Promise<Browser> | undefined

/** The built app with its own engine and data folder, in a browser of a phone's size. */
export async function startTestApp(options: TestAppOptions = {}): Promise<TestApp> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'orvane-browser-'))
  // Later spreads win, so `options.settings` can override the language and the onboarding flag.
  const settings: Record<string, StoredSetting> = {
    app_language: { kind: 'text', value: options.language ?? 'en' },
    ...(options.firstStart ? {} : { onboarding_done: { kind: 'flag', value: true } }),
    ...options.settings,
  }
  writeFileSync(join(dataFolder, 'settings.json'), JSON.stringify(settings))

  browsers ??= launch()
  // Flags take effect only at launch, so a test with its own flags gets its own browser, which
  // `close` ends.
  const browser = options.browserArgs ? await launch(options.browserArgs) : await browsers
  const context = await browser.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 1,
    hasTouch: true,
    locale: 'en-US',
    permissions: options.permissions,
  })
  context.setDefaultTimeout(30_000)
  let engine = await startEngineProcess(dataFolder)
  const page = await context.newPage()
  const app: TestApp = {
    page,
    context,
    dataFolder,
    address: engine.address,
    async kill() {
      // Listening starts before the signal is sent, so the exit cannot be missed.
      const ended = new Promise((resolve) => engine.process.once('exit', resolve))
      engine.process.kill('SIGKILL')
      await ended
    },
    async startEngine() {
      // The old port is used again because the open page and `app.address` still point to it.
      engine = await startEngineProcess(dataFolder, new URL(app.address).port)
    },
    async close() {
      await context.close()
      if (options.browserArgs) await browser.close()
      // Both codes are null only while the process runs. After `kill()` the signal code is set,
      // and waiting for a second exit would never end.
      if (engine.process.exitCode === null && engine.process.signalCode === null) await app.kill()
      rmSync(dataFolder, { recursive: true, force: true })
    },
  }
  await page.goto(app.address)
  return app
}

function launch(args: string[] = []): Promise<Browser> {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('no Chromium found: run "npm test", which installs it or says how')
  return chromium.launch({
    executablePath,
    args: [
      '--disable-quic',
      '--no-first-run',
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      ...args,
    ],
  })
}

function startEngineProcess(
  dataFolder: string,
  port = '0',
): Promise<{ process: ChildProcess; address: string }> {
  const main = join(import.meta.dirname, '../engine/main.ts')
  const child = spawn(process.execPath, [main, '--data', dataFolder, '--port', port], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Settles on whichever comes first, the ready line or the exit. Output is collected because it
  // can arrive in pieces. Once resolved, the rejection on a later exit has no effect.
  return new Promise((resolve, reject) => {
    let output = ''
    child.stdout.on('data', (data: Buffer) => {
      output += data
      const address = /ready: (\S+)/.exec(output)?.[1]
      if (address) resolve({ process: child, address })
    })
    child.once('exit', (code) => reject(new Error(`the engine ended with ${code}: ${output}`)))
  })
}

/** Ends the shared browser; to be called after the last test of a file. */
export async function closeBrowser(): Promise<void> {
  const browser = await browsers
  browsers = undefined
  await browser?.close()
}
