/*
 * Lists the .sqlite files of a folder with their size and time, and finds an unused name for a new
 * one. The time comes from the name where it carries a stamp, so a copied or touched file keeps
 * its place in the order; otherwise the file's modification time stands in.
 */
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'

/** A copy of a project's database, named after the project and the local time of its making. */
export interface Snapshot {
  fileName: string
  timeMs: number
  size: number
}

/** Newest first. */
export function listSnapshots(folder: string): Snapshot[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile() && entry.name.endsWith('.sqlite'))
    .map((entry) => snapshotOf(folder, entry.name))
    .sort((a, b) => b.timeMs - a.timeMs)
}

export function snapshotOf(folder: string, fileName: string): Snapshot {
  const { size, mtimeMs } = statSync(join(folder, fileName))
  return { fileName, timeMs: timeOfSnapshotName(fileName) ?? Math.floor(mtimeMs), size }
}

/** Local time from "Site__20240131-235959123.sqlite"; the milliseconds may be missing. */
function timeOfSnapshotName(fileName: string): number | undefined {
  const stamp = /__(\d{4})(\d\d)(\d\d)-(\d\d)(\d\d)(\d\d)(\d{3})?\.sqlite$/.exec(fileName)
  if (!stamp) return undefined
  // A name without milliseconds leaves its last group undefined, which becomes 0.
  const [year, month, day, hour, minute, second, millisecond = 0] = stamp
    .slice(1)
    .map((part) => Number(part ?? 0))
  return new Date(year, month - 1, day, hour, minute, second, millisecond).getTime()
}

export function freeSnapshotName(folder: string, project: string): string {
  for (let time = Date.now(); ; time++) {
    // The offset is negative east of Greenwich: at UTC+1 it is -60, so an hour is added and
    // toISOString prints local digits.
    const localTime = new Date(time - new Date(time).getTimezoneOffset() * 60_000).toISOString()
    const fileName = `${project}__${localTime.replace(/[-:.Z]/g, '').replace('T', '-')}.sqlite`
    // A taken name moves the stamp on by one millisecond. Nothing is created here, so the name is
    // not reserved.
    if (!existsSync(join(folder, fileName))) return fileName
  }
}
