/*
 * Runs the communication screen's logic on fake timers, against a scripted Bluetooth radio and a
 * scripted transport, so that pairings and searches of many seconds take no real time. Each test
 * sets what the radio will answer, calls the page and moves the clock; the results are read from
 * the settings, the link state, the shown message and the log of scan calls. Settings and link
 * state belong to modules and outlive a test, so the setup writes the ones it relies on again
 * before it opens a new page.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ScriptedTransport } from '../../../../test/scriptedReceiver.ts'
import { shownMessage } from '../../../app/messages.ts'
import { settingGet, settingSet } from '../../../app/settings.ts'
import { textIn } from '../../../app/texts.ts'
import { setEngineLink } from '../../../platform/engine.ts'
import { disconnectReceiver } from '../connect.ts'
import { startLinkCheck } from '../linkCheck.ts'
import { bondedDevices, receiverLinkState } from '../linkState.ts'
import { registerTransport } from '../transport.ts'
import { sortDevices } from './classicDiscovery.ts'
import { CommunicationPage } from './communicationPage.ts'
import { choosePairedDevice, selectedReceiver, updateStoredNames } from './selection.ts'
import { networkDetail, networkRows } from './wifiRows.ts'

const receiver = '5C:F3:70:00:00:01'
/** The engine's radio: what it finds, and how a pairing goes, one state for each second. */
const radio = {
  devices: {} as Record<string, string>,
  paired: {} as Record<string, string>,
  bond: [] as number[],
}
const scans: string[] = []
let link: ScriptedTransport
let page: CommunicationPage
let ends: (() => void)[]

const answers: Record<string, (args: { bdaddr: string }) => unknown> = {
  get_bd_map: () => radio.paired,
  // `push` answers the new length, so this logs the call and reports a successful start in one
  // expression.
  bt_classic_scan_start: () => scans.push('start') > 0,
  bt_classic_scan_stop: () => scans.push('stop'),
  bt_classic_get_scan_results: () => ({ scanning: true, devices: radio.devices, rssi: { [receiver]: -61 } }),
  // An empty `bond` list stands for a device that refuses: the pairing is turned down before any
  // state is asked for.
  bt_classic_pair: () => radio.bond.length > 0,
  bt_classic_bond_state({ bdaddr }) {
    // Takes one state per question, but leaves the last one in place for good: [11, 10] answers
    // 11, then 10 for as long as it is asked.
    const state = radio.bond.length > 1 ? radio.bond.shift() : radio.bond[0]
    // State 12 is what moves the device into the paired map, so `get_bd_map` knows it only from
    // then on.
    if (state === 12) radio.paired = { [bdaddr]: radio.devices[bdaddr] }
    return state
  },
}

beforeEach(async () => {
  vi.useFakeTimers()
  setEngineLink({
    call: async (_channel, method, args) => answers[method]?.(args as { bdaddr: string }),
    listen: () => () => {},
  })
  Object.assign(radio, { devices: { [receiver]: 'GNSS-1' }, paired: {}, bond: [] })
  scans.length = 0
  shownMessage.value = undefined
  bondedDevices.value = new Map()
  link = new ScriptedTransport()
  // The setting 'spp' leads here because `selectedTransportKind` answers 'bluetooth' for whatever
  // is neither 'ble' nor 'wifi'.
  registerTransport('bluetooth', async () => link)
  await settingSet('comm_manufacturer', 'STONEX')
  await settingSet('comm_model_type', 'Generic')
  await settingSet('target_transport', 'spp')
  await settingSet('target_bdaddr', '')
  // Opened only after the settings are written: `open` reads brand and connection type at once to
  // decide what to search for.
  page = new CommunicationPage()
  ends = [startLinkCheck(), page.open()]
  await vi.advanceTimersByTimeAsync(1000)
})
// The link goes first, while its listeners still work; the clock then moves by zero to let pending
// promises finish before real timers return.
afterEach(async () => {
  await disconnectReceiver()
  for (const end of ends) end()
  await vi.advanceTimersByTimeAsync(0)
  vi.useRealTimers()
})

const message = () => shownMessage.value && textIn('en', shownMessage.value.text)

test('a receiver in range is found, paired, selected and connected with one tap', async () => {
  expect([...page.classic.found.value.devices]).toEqual([[receiver, 'GNSS-1']])
  // Four states at one per second: after 1.5 s the pairing still runs, and after 4.5 s state 12
  // has been read and the connection made.
  radio.bond = [10, 10, 11, 12]
  void page.classic.pair(receiver, 'GNSS-1')
  await vi.advanceTimersByTimeAsync(1500)
  expect(page.classic.found.value).toMatchObject({ pairingAddress: receiver, scanning: false })
  await vi.advanceTimersByTimeAsync(3000)
  expect(message()).toBe('Paired with GNSS-1')
  expect([settingGet('target_bdaddr', 'text'), settingGet('target_bdname', 'text')]).toEqual([
    receiver,
    'GNSS-1',
  ])
  expect(receiverLinkState.value).toBe('Connected')
  // A connected receiver must keep the search quiet: thirty more seconds may add neither a start
  // nor a stop.
  const scansBefore = scans.length
  await vi.advanceTimersByTimeAsync(30_000)
  expect(scans).toHaveLength(scansBefore)
})

test.each([
  ['refused by the device', [], 0],
  ['without any bond', [10], 4],
  ['given up after bonding', [11, 10], 2],
  ['that never ends', [11], 35],
])('a pairing %s fails, and the search goes on', async (_how, bond, seconds) => {
  // The seconds show the rules of giving up. A lone 10 is tolerated for a while and fails after 4
  // s, but a 10 that follows 11 fails as soon as it is read, at 2 s. An endless 11 is cut off at
  // 35 s, which is why the clock moves by 40 s.
  radio.bond = bond
  const startMs = Date.now()
  const pairing = page.classic.pair(receiver, 'GNSS-1').then(() => [Date.now() - startMs, message()])
  await vi.advanceTimersByTimeAsync(40_000)
  expect(await pairing).toEqual([seconds * 1000, 'Pairing with GNSS-1 failed'])
  expect(settingGet('target_bdaddr', 'text')).toBe('')
  expect(page.classic.found.value).toMatchObject({ scanning: true, pairingAddress: '' })
})

test('a failed connection leaves its reason on the screen; a cancelled one leaves none', async () => {
  await settingSet('target_bdaddr', receiver)
  link.opening = Promise.reject(new Error('switched off'))
  await page.connect()
  expect(page.problem.value && textIn('en', page.problem.value)).toBe('Failed to connect: switched off')
  expect(page.busy.value).toBe(false)
  // Choosing another address is enough to clear the problem, since the open page watches that
  // setting.
  await settingSet('target_bdaddr', 'another one')
  expect(page.problem.value).toBeUndefined()

  const opening = Promise.withResolvers<void>()
  link.opening = opening.promise
  const connecting = page.connect()
  // Moves no time, but lets the awaited steps before `transport.open` run, so that the attempt is
  // really under way when it is cancelled.
  await vi.advanceTimersByTimeAsync(0)
  expect(receiverLinkState.value).toBe('Connecting')
  await page.disconnect()
  // The rejection comes after the link was given up, so it must not turn into a problem on the
  // screen.
  opening.reject(new Error('cancelled'))
  await connecting
  expect([page.problem.value, page.busy.value]).toEqual([undefined, false])
})

test('brand and model: names of before are updated, a model stays where the new brand has it', async () => {
  await settingSet('comm_manufacturer', 'APEX')
  await settingSet('comm_model_type', 'AP11')
  await updateStoredNames()
  expect([settingGet('comm_manufacturer', 'text'), selectedReceiver()]).toEqual([
    'VOREV',
    { brand: 'VOREV', model: 'AP11' },
  ])
  const seen: string[] = []
  // Each step starts from the model the step before left. AP11 is unknown to STONEX, which gives
  // Generic; ATLAS has Generic too and keeps it; FOIF falls back to A60 Pro, and so VOREV ends at
  // its first model, AP10, not at the AP11 of the beginning.
  for (const brand of ['STONEX', 'ATLAS', 'FOIF', 'VOREV']) {
    await page.chooseBrand(brand)
    seen.push(selectedReceiver().model)
  }
  expect(seen).toEqual(['Generic', 'Generic', 'A60 Pro', 'AP10'])

  // An unknown brand is only shown as the default; the stored text must survive the update
  // unchanged.
  await settingSet('comm_manufacturer', 'Unheard of')
  await settingSet('comm_model_type', 'X')
  await updateStoredNames()
  expect(selectedReceiver()).toEqual({ brand: 'General', model: 'RTK' })
  expect(settingGet('comm_manufacturer', 'text')).toBe('Unheard of')
})

test('a device belongs to its brand: the simulator keeps it, another brand begins without one', async () => {
  await choosePairedDevice(receiver)
  const device = () => settingGet('target_bdaddr', 'text')
  // DEMO and ANDROID don't become the device's brand, so on the return to STONEX the remembered
  // brand still matches and the address stays.
  for (const brand of ['DEMO', 'ANDROID', 'STONEX']) await page.chooseBrand(brand)
  expect(device()).toBe(receiver)
  await page.chooseBrand('DEMO')
  // The detour over DEMO doesn't hide the change: the device is remembered as STONEX's, so ATLAS
  // drops it.
  await page.chooseBrand('ATLAS')
  expect(device()).toBe('')
  await choosePairedDevice(receiver)
  await page.chooseBrand('STONEX')
  expect(device()).toBe('')
})

test('while a receiver is being paired, the one chosen before is not connected', async () => {
  await settingSet('target_bdaddr', 'the one before')
  radio.bond = [10, 11, 12]
  void page.classic.pair(receiver, 'GNSS-1')
  await vi.advanceTimersByTimeAsync(500)
  // Returns without an attempt, because `pairingAddress` is set; the pairing itself connects its
  // receiver once state 12 arrives.
  await page.connect()
  expect(receiverLinkState.value).not.toBe('Connected')
  await vi.advanceTimersByTimeAsync(5000)
  expect([receiverLinkState.value, settingGet('target_bdaddr', 'text')]).toEqual(['Connected', receiver])
})

test('another connection type begins without a device', async () => {
  await settingSet('target_bdaddr', receiver)
  await settingSet('target_bdname', 'GNSS-1')
  await page.chooseConnectionType('wifi')
  expect([settingGet('target_bdaddr', 'text'), settingGet('target_bdname', 'text')]).toEqual(['', ''])
  expect(scans.at(-1)).toBe('stop')
})

test('lists: the strongest signal first, then names; the chosen network leads also when it is out of range', () => {
  const devices = { a: 'beta', b: 'Alpha', c: 'weak', d: 'strong' }
  // Only c and d have a level, so they come first, -50 before -90; a and b follow by name, not by
  // address.
  const levels = new Map(Object.entries({ c: -90, d: -50 }))
  expect(sortDevices(Object.entries(devices), levels).map(([, name]) => name)).toEqual([
    'strong',
    'weak',
    'Alpha',
    'beta',
  ])
  const network = { ssid: 'A', bssid: 'aa:bb', rssi: -50, frequency: 4899, secured: true }
  // B isn't in reach, so a row is made up for it; with A chosen, the list must not gain a second
  // A.
  expect(networkRows([network], 'B').map(({ ssid }) => ssid)).toEqual(['B', 'A'])
  expect(networkRows([network], 'A')).toEqual([network])
  // 4899 is the last whole value below the limit of 4900; 0 marks a made-up row, which has no
  // detail to show.
  expect([4899, 5180, 0].map((frequency) => networkDetail({ ...network, frequency }))).toEqual([
    'AA:BB  ·  2.4 GHz',
    'AA:BB  ·  5 GHz',
    '',
  ])
})
