import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FakeReceiver } from './fakeReceiver.ts'

/** Any receiver that sends standard sentences: plays a recorded log, one second of it in each second. */
export function createReceiver(file = join(import.meta.dirname, 'samples', 'walk.nmea')): FakeReceiver {
  const epochs = readFileSync(file, 'latin1').split(/(?=^\$..GGA)/m)
  let next = 0
  return {
    name: 'Recording',
    onCommand: () => [],
    everySecond: () => [epochs[next++ % epochs.length]],
  }
}
