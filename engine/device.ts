import { spawn } from 'node:child_process'
import { appendFile, mkdir, rename, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { redact } from '../src/app/redaction.ts'
import { type DataFolders, resolveDataPath } from './paths.ts'

/** The methods of the native engine's channel that need no receiver link. */
export interface DeviceMethods {
  /** Adds a line to the log file. */
  dlog(args: { msg: string }): Promise<void>
  get_log_dir(): string
  set_app_language(args: { lang: string }): number
  get_sdk_int(): number
  /** Shows a folder such as "Download/Orvane/exports" in the file manager; false when there is none. */
  open_folder(args: { path: string }): Promise<boolean>
}

const LOG_LIMIT_BYTES = 5_000_000

export interface Device extends DeviceMethods {
  /** Answers when all lines are in the log file. */
  flushLog(): Promise<void>
}

export function openDevice(folders: DataFolders): Device {
  const folder = join(folders.own, 'log')
  const path = join(folder, 'orvane.log')
  let lines: string[] = []
  let writing: Promise<void> | undefined

  async function writeOut(): Promise<void> {
    await mkdir(folder, { recursive: true })
    while (lines.length > 0) {
      const text = lines.join('')
      lines = []
      const size = (await stat(path).catch(() => null))?.size ?? 0
      if (size > LOG_LIMIT_BYTES) await rename(path, join(folder, 'orvane.old.log'))
      await appendFile(path, text, { mode: 0o600 })
    }
  }

  return {
    async dlog({ msg }) {
      lines.push(`${new Date().toISOString()} ${redact(String(msg)).replace(/[\r\n]+/g, ' ')}\n`)
      writing ??= writeOut().finally(() => {
        writing = undefined
      })
      await writing
    },
    async flushLog() {
      await writing?.catch(() => undefined)
    },
    get_log_dir: () => folder,
    set_app_language: () => 0,
    get_sdk_int: () => 0,
    open_folder: ({ path }) => openFolder(resolveDataPath(folders, path)),
  }
}

const folderOpeners: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'xdg-open',
  android: 'termux-open',
  darwin: 'open',
  win32: 'explorer',
}

function openFolder(folder: string): Promise<boolean> {
  const opener = folderOpeners[process.platform]
  return openWithSystem(opener === undefined ? undefined : [opener, folder])
}

/** Starts a program that shows something to the user; false when there is none, or it fails at once. */
export function openWithSystem(command: string[] | undefined): Promise<boolean> {
  if (!command) return Promise.resolve(false)
  const [program, ...args] = command
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true })
    child.on('error', () => resolve(false))
    // Windows' explorer ends with 1 when all went well.
    child.on('exit', (code) => resolve(code === 0 || program === 'explorer'))
    // Some programs stay with the window that they opened.
    setTimeout(() => resolve(child.pid !== undefined), 3000).unref()
    child.unref()
  })
}
