/*
 * Runs corrections end to end in real time, with a test engine, a fake caster and a fake receiver
 * on a fake cable. Engine, caster and the app's module state last for the whole run, while each
 * test gets a fresh rover and a new link. A test therefore puts back the settings that the setup
 * does not set again. Results arrive through the engine and the link, so most checks poll until
 * they hold.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type FakeCaster, serveFakeCaster } from '../../scripts/fake/caster/caster.ts'
import { epochNumber } from '../../scripts/fake/caster/rtcmEpoch.ts'
import { type RtkSolution, rtkSolution } from '../../scripts/fake/caster/rtkSolution.ts'
import { plugInReceiver } from '../../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../../scripts/fake/flat.ts'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { settingSet } from '../app/settings.ts'
import { textIn } from '../app/texts.ts'
import { connectReceiver, disconnectReceiver } from '../receiver/link/connect.ts'
import { lastEpoch } from '../receiver/link/epochs.ts'
import { deviceStateNumber } from '../receiver/link/liveData.ts'
import { openLink, receiverConnected, sendReceiverCommand } from '../receiver/link/receiver.ts'
import { startReceiverLink } from '../receiver/link/startReceiverLink.ts'
import { startNtripCorrections, startTcpCorrections, stopCorrections } from './correctionControl.ts'
import {
  correctionStatusText,
  correctionStream,
  correctionsExpected,
  ntripStatus,
} from './correctionState.ts'
import { ntripProfileStore, saveNtripProfile } from './ntripProfiles.ts'
import { phoneCorrectionByteCount, phoneCorrectionLastDataMs } from './phoneCorrections.ts'
import { startCorrections } from './startCorrections.ts'
import { tcpServerProfileStore } from './tcpServers.ts'

let engine: TestEngine
let caster: FakeCaster
let rover: RtkSolution
let unplug: () => Promise<void>

// Autoconnect is turned off first, so that `beforeEach` decides when a link opens. Correction
// control starts before the receiver link, as it has to be listening when one comes up.
beforeAll(async () => {
  engine = await startTestEngine()
  caster = await serveFakeCaster(0, { everyMs: 100 })
  await settingSet('autoconnect_on_launch', false)
  await startCorrections()
  await startReceiverLink()
})
beforeEach(async () => {
  rover = rtkSolution()
  const cable = await plugInReceiver(createReceiver(rover), engine.dataFolder)
  unplug = cable.unplug
  // The profile and the receiver settings must be in place before connecting, because a new link
  // starts NTRIP by itself from the active profile.
  await useMountpoint('RTCM32')
  await settingSet('comm_manufacturer', 'VOREV')
  await settingSet('comm_model_type', 'AP10')
  await settingSet('target_bdaddr', cable.address)
  await connectReceiver()
})
afterEach(async () => {
  // Disconnecting before the cable is pulled makes this a closed link, not a lost one, so an NTRIP
  // stream does not carry over into the next test.
  await disconnectReceiver()
  await unplug()
})
afterAll(async () => {
  await caster.close()
  await engine.close()
})

/**
 * The id stays '1', so each call replaces the same profile. The control follows the profile store
 * and changes streams on its own when the source differs; no new start is needed.
 */
const useMountpoint = (mountpoint: string, pass = 'pass') =>
  saveNtripProfile({
    ...{ id: '1', label: 'Fake', host: '127.0.0.1', port: String(caster.port), user: 'user' },
    mountpoint,
    pass,
  })

/**
 * Frames without an epoch number are left out.
 */
const receivedEpochs = () => rover.frames.map(epochNumber).filter((number) => number !== undefined)
const status = () => textIn('en', correctionStatusText.value)
const comesTrue = (check: () => void, withinMs = 12_000) => vi.waitFor(check, withinMs)

test('a rover is fixed by itself; over a break no block is lost, doubled or out of order', async () => {
  // Quality 4 in a GGA sentence means an RTK fixed solution.
  await comesTrue(() => expect(lastEpoch.value).toMatchObject({ fixQuality: 4 }))
  expect(lastEpoch.value?.correctionAgeS).toBeLessThan(2)
  expect(deviceStateNumber('ntrip_base_station_id')).toBe(1234)
  expect(deviceStateNumber('ntrip_base_antenna_height_m')).toBe(1.5)
  expect(status()).toContain('Connected to')

  const before = receivedEpochs().length
  caster.hangUp()
  // Lets the stream run well past the break, so that the comparison below covers both sides of it.
  await comesTrue(() => expect(receivedEpochs().length).toBeGreaterThan(before + 20))
  stopCorrections()
  expect([correctionsExpected.value, status()]).toEqual([false, 'NTRIP stopped'])
  // An ended stream leaves no base behind that a point could take for its own.
  expect(deviceStateNumber('ntrip_base_lat')).toBeUndefined()
  // Compares with an equally long beginning of what the caster sent. Had it sent 7, 8, 9 and 8
  // been lost, [7, 9] would be held against [7, 8] and fail. It polls because a block may still be
  // on its way at the stop.
  await vi.waitFor(() =>
    expect(receivedEpochs()).toEqual(caster.sentEpochs.slice(0, receivedEpochs().length)),
  )
  // The comparison above would also pass with a long tail missing; this allows two epochs at most.
  expect(caster.sentEpochs.length - receivedEpochs().length).toBeLessThan(3)
}, 40_000)

test('a caster that refuses, another mount point, a TCP server, and a receiver that wants none', async () => {
  await comesTrue(() => expect(phoneCorrectionByteCount.value).toBeGreaterThan(0))
  await useMountpoint('RTCM32', 'wrong')
  await comesTrue(() => expect(ntripStatus.value.kind).toBe('authFailed'))
  expect(status()).toBe('Wrong user name or password')
  await useMountpoint('NOPE')
  await comesTrue(() => expect(status()).toBe('Mount point not found on this caster'))
  await useMountpoint('CHUNKED')
  await comesTrue(() => expect(phoneCorrectionLastDataMs.value).toBeGreaterThan(0))
  expect([ntripStatus.value.kind, correctionStream.value.phase]).toEqual(['none', 'receiving'])

  await tcpServerProfileStore.upsert({ id: '1', label: '', host: '127.0.0.1', port: String(caster.tcpPort) })
  expect(startTcpCorrections()).toBeUndefined()
  // Matches only in the receiving phase, since before that the line ends in ", waiting for
  // corrections".
  await comesTrue(() => expect(status()).toBe(`Connected to 127.0.0.1:${caster.tcpPort}`))
  // Returns to NTRIP, because a started TCP choice would go on over the next link, even after a
  // deliberate disconnect.
  expect(startNtripCorrections()).toBeUndefined()

  // The control acts on the datalink that the receiver reports, so the new value is asked for
  // after it is set. "UHF" does not begin with "BLUE" and so counts as fed elsewhere.
  await sendReceiverCommand('SET,DATALINK,UHF')
  await sendReceiverCommand('GET,DATALINK')
  await comesTrue(() => expect(correctionsExpected.value).toBe(false))
  expect(textIn('en', startNtripCorrections()!)).toContain('datalink UHF')
  // Without this stop the stream would resume simply because it is still wanted. The stop clears
  // `wasElsewhere`, but its own update sets it again while UHF is reported, so the return to
  // BLUETOOTH takes the automatic start.
  stopCorrections()
  await useMountpoint('HTTP')
  // Who set the app to connect a rover by itself gets corrections again as soon as the receiver takes them.
  await settingSet('rover_net_auto_connect', true)
  await sendReceiverCommand('SET,DATALINK,BLUETOOTH')
  await sendReceiverCommand('GET,DATALINK')
  await comesTrue(() => expect(correctionStream.value.phase).toBe('receiving'))
  await settingSet('rover_net_auto_connect', false)
}, 60_000)

test('a stop holds until the next link; without a receiver, or with the demo one, the reason is told', async () => {
  await comesTrue(() => expect(correctionStream.value.phase).toBe('receiving'))
  stopCorrections()
  await disconnectReceiver()
  await comesTrue(() => expect(receiverConnected.value).toBe(false))
  // A refused start changes nothing: it returns the reason before the stream is marked as started.
  expect(textIn('en', startNtripCorrections()!)).toContain('Connect to the receiver first')
  await useMountpoint('HTTP')
  await connectReceiver()
  // Nobody has called start here; the new link lifted the stop, as NTRIP is not disabled.
  await comesTrue(() => expect(correctionStream.value.phase).toBe('receiving'), 15_000)
  await disconnectReceiver()
  // What was started stays wanted until the next link decides, hence "waiting" and not "not
  // started".
  await comesTrue(() => expect(status()).toBe('NTRIP waiting for the receiver link...'))

  await settingSet('comm_manufacturer', 'DEMO')
  await connectReceiver()
  await comesTrue(() => expect(status()).toBe('The demo receiver takes no corrections'))
  // `toBe` compares identity, which holds because both sides hand on the same entry of
  // `ownPositionTexts`.
  expect(startNtripCorrections()).toBe(correctionStatusText.value)
  expect(ntripProfileStore.activeId).toBe('1')
}, 60_000)

test('corrections that the user has started come back after a lost link, also where none start by themselves', async () => {
  // This setting only keeps NTRIP from starting by itself; a start by the user still works.
  await settingSet('disable_ntrip', true)
  await settingSet('reconnect', true)
  expect(startNtripCorrections()).toBeUndefined()
  await comesTrue(() => expect(correctionStream.value.phase).toBe('receiving'))
  // Closing the transport underneath, instead of disconnecting, counts as a lost link, so the
  // stream goes on with the next one.
  await openLink.value?.transport.close()
  // Waits for the drop first, or the next check could pass on the old stream's phase.
  await comesTrue(() => expect(correctionsExpected.value).toBe(false))
  await comesTrue(() => expect(correctionStream.value.phase).toBe('receiving'), 25_000)

  await disconnectReceiver()
  await comesTrue(() => expect(receiverConnected.value).toBe(false))
  await connectReceiver()
  // After a deliberate disconnect the user's start no longer counts, and the setting decides
  // again.
  await comesTrue(() => expect(status()).toBe('NTRIP disabled in Settings'))
  await settingSet('disable_ntrip', false)
  await settingSet('reconnect', false)
}, 60_000)
