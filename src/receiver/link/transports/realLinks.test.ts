/*
 * Connects the real link code to scripted receivers, on a serial port of a test engine or over a
 * network port. A test first writes the link settings, then calls `connectReceiver`, and from
 * there polls shared values such as the link state and the last epoch until they show what it
 * expects. Engine, settings and link state are shared by all tests here, so what a test plugs in
 * is noted in `ends` and undone after it.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import {
  type FakeReceiver,
  plugInReceiver,
  serveFakeReceiver,
} from '../../../../scripts/fake/fakeReceiver.ts'
import { startTestEngine, type TestEngine } from '../../../../test/engine.ts'
import { settingSet } from '../../../app/settings.ts'
import { isAntennaHeightApplied, setAntennaHeight } from '../antennaHeight.ts'
import { isCommandRunActive } from '../commandRunner.ts'
import { connectReceiver, disconnectReceiver } from '../connect.ts'
import { lastEpoch } from '../epochs.ts'
import { receiverLinkState } from '../linkState.ts'
import { receiverConnected } from '../receiver.ts'
import { startReceiverLink } from '../startReceiverLink.ts'

let engine: TestEngine
const ends: (() => unknown)[] = []

beforeAll(async () => {
  engine = await startTestEngine()
  // Set before the link starts, so that no connection begins until a test asks for one.
  await settingSet('autoconnect_on_launch', false)
  await startReceiverLink()
})
// The link is closed first, so that taking the receiver away does not count as a lost connection.
// `splice(0)` empties the list while reading it, so nothing is ended twice.
afterEach(async () => {
  await disconnectReceiver()
  for (const end of ends.splice(0)) await end()
})
afterAll(() => engine.close())

/** A scripted receiver on a serial port of the engine; answers the port's address. */
async function plugIn(receiver: FakeReceiver): Promise<string> {
  const { address, unplug } = await plugInReceiver(receiver, engine.dataFolder)
  ends.push(unplug)
  return address
}

/** Each takes some seconds: usually one stands for all; `ALL_RECEIVERS=1` tries every family. */
const serialFamilies = [
  ['STONEX', 'Generic', 'dotted'],
  ['VOREV', 'AP10', 'flat'],
  ['VOREV', 'VOR1', 'vor1'],
  ['ATLAS', 'Generic', 'atlas'],
  ['SANDING', 'T7', 'sic'],
  ['RAYMAND', 'Generic', 'raymand'],
]

/**
 * The third column of `serialFamilies` is the name of the module that plays the receiver.
 */
async function fakeOf(family: string): Promise<FakeReceiver> {
  return (await import(`../../../../scripts/fake/${family}.ts`)).createReceiver()
}

/**
 * The waits add up to at most 41 s, below the 60 s limit of the tests. The antenna height is set
 * only when no command run is active any more, and then has to be applied as well.
 */
async function expectPositionAndHeight(): Promise<void> {
  await vi.waitFor(() => expect(receiverLinkState.value).toBe('Connected'), 5000)
  await vi.waitFor(() => expect(lastEpoch.value).toMatchObject({ fixQuality: 4 }), 8000)
  expect(lastEpoch.value?.latDeg).toBeCloseTo(35.6997, 2)
  await vi.waitFor(() => expect(receiverConnected.value && !isCommandRunActive()).toBe(true), 20_000)
  setAntennaHeight(1.234)
  await vi.waitFor(() => expect(isAntennaHeightApplied()).toBe(true), 8000)
}

/**
 * Environment values are strings, so any that is not empty, even `0`, selects all families.
 */
const tried = process.env.ALL_RECEIVERS ? serialFamilies : serialFamilies.slice(0, 1)

test.each(tried)(
  '%s %s on a serial port',
  async (brand, model, family) => {
    await settingSet('comm_manufacturer', brand)
    await settingSet('comm_model_type', model)
    await settingSet('target_transport', 'spp')
    await settingSet('target_bdaddr', await plugIn(await fakeOf(family)))
    await connectReceiver()
    await expectPositionAndHeight()
  },
  60_000,
)

test('a cable that is pulled and plugged in again', async () => {
  await settingSet('comm_manufacturer', 'STONEX')
  await settingSet('target_transport', 'spp')
  await settingSet('target_bdaddr', await plugIn(await fakeOf('dotted')))
  await settingSet('reconnect', true)
  await connectReceiver()
  await vi.waitFor(() => expect(lastEpoch.value).toBeDefined(), 8000)
  // Pulls the cable in the middle of the test; the list is empty afterwards, so `afterEach` does
  // not unplug again.
  for (const end of ends.splice(0)) await end()
  await vi.waitFor(() => expect(receiverLinkState.value).toBe('Connecting'), 5000)
  // The old epoch has to be gone, or the wait for a new one below would succeed at once.
  expect(lastEpoch.value).toBeUndefined()
  await plugIn(await fakeOf('dotted'))
  await vi.waitFor(() => expect(lastEpoch.value).toBeDefined(), 15_000)
  // The engine keeps its settings for the next test, which expects no reconnecting.
  await settingSet('reconnect', false)
}, 60_000)

test('CHC over its Wi-Fi', async () => {
  const served = await serveFakeReceiver(await fakeOf('chc'))
  ends.push(served.close)
  await settingSet('comm_manufacturer', 'CHC')
  await settingSet('comm_model_type', 'i-series')
  await settingSet('target_transport', 'wifi')
  await settingSet('target_wifi_ssid', `127.0.0.1:${served.port}`)
  await connectReceiver()
  await expectPositionAndHeight()

  // What the engine does once a page has stayed away for a minute.
  await engine.engine.pageGone()
  await vi.waitFor(() => expect(receiverLinkState.value).toBe('ReadyToConnect'), 5000)
}, 60_000)
