/*
 * Joins settings, databases, projects, device and receiver links into one engine on one data
 * folder. Calls come in by channel and method name and are passed to the object that holds that
 * method. Events go the other way: the links get an emitter bound to their channel, which hands
 * each event to the current listeners. Failures in the background end up in the device's log,
 * which is why closing flushes it last.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { CallContext, EngineChannels, EngineEvents } from './api.ts'
import { openCorrections } from './corrections.ts'
import { openDatabases } from './database.ts'
import { openDevice } from './device.ts'
import { MethodError } from './errors.ts'
import { openFiles } from './files.ts'
import { openGpsd } from './gpsd.ts'
import { userFolder } from './paths.ts'
import { openProjects } from './projects.ts'
import { openSerial } from './serial.ts'
import { openSettings } from './settings.ts'
import { openWifi } from './wifi.ts'

export interface Engine {
  /** Answers one method; what nobody implements fails with the kind 'missing'. */
  call(channel: string, method: string, args: unknown, context?: CallContext): Promise<unknown>
  /** Tells what happens without a call; answers the function that stops telling. */
  listen(listener: (channel: string, event: unknown) => void): () => void
  /** The page went away for good: links and recordings end, what must be finished is finished. */
  pageGone(): Promise<void>
  /**
   * Ends the links and the database thread and writes out settings and log. Unlike pageGone it
   * makes no backup.
   */
  close(): Promise<void>
}

/**
 * As the type of the channel table, this makes the compiler demand an entry with fitting methods
 * for each channel declared in EngineChannels.
 */
type Methods = { [C in keyof EngineChannels]: EngineChannels[C] }

/** `shared` is the download folder that other apps see too, where there is one. */
export function createEngine(dataFolder: string, shared?: string): Engine {
  const folders = { own: dataFolder, shared }
  for (const folder of ['support', 'log', `${userFolder}/Projects`]) {
    mkdirSync(join(dataFolder, folder), { recursive: true })
  }
  const listeners = new Set<(channel: string, event: unknown) => void>()
  const settings = openSettings(dataFolder)
  const databases = openDatabases(folders)
  const device = openDevice(folders)
  // Nobody waits for a log line, and a failed write is swallowed, so logging cannot break the work
  // that reports something.
  const log = (text: string) => void device.dlog({ msg: text }).catch(() => undefined)
  const projects = openProjects(folders, { databases, settings, log })
  const emitTo =
    <C extends keyof EngineEvents>(channel: C) =>
    (event: EngineEvents[C]) => {
      // Goes through a copy, so listeners that are added or removed during an event do not change
      // who gets this one.
      for (const listener of [...listeners]) listener(channel, event)
    }
  const serial = openSerial(dataFolder, emitTo('com.orvane.plovex/engine_events'), log)
  const wifi = openWifi(emitTo('com.orvane.plovex/rtk_wifi_events'))
  const phoneNmea = openGpsd(emitTo('com.orvane.plovex/phone_nmea'))
  const corrections = openCorrections(emitTo('com.orvane.plovex/corrections'), log)
  const channels: Methods = {
    settings,
    files: openFiles(folders),
    database: databases.methods,
    projects,
    'com.orvane.plovex/engine': { ...device, ...serial },
    'com.orvane.plovex/rtk_wifi': wifi,
    'com.orvane.plovex/phone_nmea': phoneNmea,
    'com.orvane.plovex/corrections': corrections,
  }

  async function closeLinks(): Promise<void> {
    phoneNmea.stop()
    corrections.stop({ byUser: false })
    // Waits for both links even when one fails. The failure is logged instead of thrown, so close
    // still gets to the settings and databases.
    const ends = await Promise.allSettled([serial.disconnect(), wifi.disconnect()])
    for (const end of ends)
      if (end.status === 'rejected') log(`closing a receiver link failed: ${end.reason}`)
  }

  return {
    // Without a context, progress goes nowhere and the signal is never aborted, so implementations
    // can rely on having both.
    async call(channel, method, args, context = { progress() {}, signal: new AbortController().signal }) {
      // Only own properties count, for the channel and for the method. A name such as
      // "constructor", which objects inherit, gives the kind 'missing' instead of being called.
      const methods = Object.hasOwn(channels, channel) ? channels[channel as keyof Methods] : undefined
      const implementation =
        methods && Object.hasOwn(methods, method)
          ? (methods as unknown as Record<string, (args: unknown, context: CallContext) => unknown>)[method]
          : undefined
      if (!implementation) throw new MethodError('missing', `no such method here: ${channel} ${method}`)
      return implementation(args, context)
    },
    listen(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    // Settings and the database thread stay open, so the backup can use them and the engine can
    // still answer calls.
    async pageGone() {
      // A port that does not let go must not keep the points from being saved.
      await Promise.all([
        closeLinks(),
        projects.autoBackup().catch((error) => log(`auto backup failed: ${error}`)),
      ])
    },
    async close() {
      // The links come first, because what fails there still has to reach the log. Database calls
      // that are waiting when the thread is terminated are rejected.
      await closeLinks()
      await settings.flush()
      await databases.close()
      await device.flushLog()
    },
  }
}
