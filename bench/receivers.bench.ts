/*
 * Measures how fast each receiver driver decodes what its simulated receiver sends. The commands
 * are encoded by the driver itself and switch the receiver's output on; then one second of that
 * output is fed to the driver again and again. A recording host collects the decoded lines.
 */
import { expect, test } from 'vitest'
import { createReceiver as createAtlas } from '../scripts/fake/atlas.ts'
import { createReceiver as createChc } from '../scripts/fake/chc.ts'
import { outputBytes } from '../scripts/fake/fakeReceiver.ts'
import { createReceiver as createFlat } from '../scripts/fake/flat.ts'
import { createReceiver as createRaymand } from '../scripts/fake/raymand.ts'
import { createReceiver as createSic } from '../scripts/fake/sic.ts'
import { createReceiver as createVor1 } from '../scripts/fake/vor1.ts'
import { createReceiverDriver } from '../src/receiver/protocols/createDriver.ts'
import { recordingHost } from '../test/recordingHost.ts'

/** Commands after which the receiver sends all that it can. */
const families = [
  {
    brand: 'CHC',
    model: 'i-series',
    receiver: createChc(),
    commands: ['hc:nmea:9', 'hc:pos:9', 'hc:tilt:on:2'],
  },
  { brand: 'VOREV', model: 'VOR1', receiver: createVor1(), commands: ['bt_static,1'] },
  { brand: 'VOREV', model: 'AP10', receiver: createFlat(), commands: ['SET,PPP,ENABLE'] },
  { brand: 'ATLAS', model: 'Generic', receiver: createAtlas(), commands: ['SET,INS.INSTALLANGLE,CALIBRATE'] },
  { brand: 'SANDING', model: 'T7', receiver: createSic(), commands: [] },
  { brand: 'RAYMAND', model: 'Generic', receiver: createRaymand(), commands: ['$SYNC'] },
]

test.each(families)('$brand $model: 100 times what the receiver sends', async (family) => {
  const driver = await createReceiverDriver(family.brand, family.model)
  for (const line of family.commands) {
    const command = driver.encodeCommand(line)
    // Other outcomes have no bytes to pass on.
    if (command.outcome === 'send') family.receiver.onCommand(command.bytes)
  }
  // Taken after the commands, since they decide what the receiver sends.
  const second = outputBytes(family.receiver.everySecond())
  const host = recordingHost()
  const rounds = 20_000
  const start = performance.now()
  for (let round = 0; round < rounds; round++) {
    // Emptied in each round, so that memory does not grow and the check below speaks for the last
    // round alone.
    host.lines.length = 0
    // Pieces of 100 bytes cut messages at any place, so the driver must join them again. The last
    // piece may be shorter.
    for (let i = 0; i < second.length; i += 100) driver.feedBytes(second.subarray(i, i + 100), host)
  }
  const seconds = (performance.now() - start) / 1000
  const megabytes = (second.length * rounds) / 1e6
  console.log(`${driver.displayName()}: ${(megabytes / seconds).toFixed(1)} MB/s`)
  expect(host.lines.length).toBeGreaterThan(0)
  // At 20 Hz a receiver sends some twenty times as much as these do.
  expect(rounds / seconds).toBeGreaterThan(100 * 20)
})
