/*
 * Runs device information queries against fake receivers of several brands and checks what the app
 * then shows. Each case picks a brand and model in the settings, connects through a fake Bluetooth
 * transport, asks for the information and reads either the driver's groups or the live values.
 * Some cases disconnect as well, to see that the shown values go away with the receiver.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { FakeReceiver } from '../../../../scripts/fake/fakeReceiver.ts'
import { fakeTransport } from '../../../../test/fakeTransport.ts'
import { startReceiverSession } from '../../../../test/receiverSession.ts'
import { settingSet } from '../../../app/settings.ts'
import { textIn } from '../../../app/texts.ts'
import { connectReceiver, disconnectReceiver } from '../../link/connect.ts'
import { liveValue } from '../../link/liveData.ts'
import { registerTransport } from '../../link/transport.ts'
import { faultCountsText, faultLogOf } from './faults.ts'
import { deviceInformation, groupIconFor, queryDeviceInformation } from './information.ts'
import { readReceiverModules } from './modules.ts'

beforeEach(startReceiverSession)

/**
 * The settings and the transport must be in place before connectReceiver runs. `family` names the
 * fake's module, so it has to match a file in the fake folder.
 */
async function askReceiver(brand: string, model: string, family: string): Promise<void> {
  const { createReceiver }: { createReceiver(): FakeReceiver } = await import(
    `../../../../scripts/fake/${family}.ts`
  )
  registerTransport('bluetooth', async () => fakeTransport(createReceiver(), 100))
  await settingSet('comm_manufacturer', brand)
  await settingSet('comm_model_type', model)
  await connectReceiver()
  // Started without await: the query waits on timers, which only move when the clock is advanced
  // below. Awaiting it here would hang the test.
  const asked = queryDeviceInformation(new AbortController().signal)
  await vi.advanceTimersByTimeAsync(20_000)
  await asked
}

/** The values of all groups by "group/label". */
function shownRows(): Record<string, string> {
  const rows = deviceInformation().flatMap((group) =>
    group.rows.map((row) => [`${textIn('en', group.title)}/${textIn('en', row.label)}`, row.value]),
  )
  // A label that occurs twice in one group would keep only its last value.
  return Object.fromEntries(rows)
}

// Only the listed rows are compared, so a driver may show more. After the disconnect the rows must
// still exist: with no rows the set would be empty and would not equal a set holding one empty
// string.
test.each([
  ['STONEX', 'Generic', 'dotted', { 'Device info/Serial': 'DEMO-0000000001', 'Other/Enable GPS': 'Yes' }],
  ['VOREV', 'VOR1', 'vor1', { 'Antenna parameters/HL1': '75 mm', 'IMU/IMU Make': 'HZMX' }],
  [
    'ATLAS',
    'Generic',
    'atlas',
    { 'GNSS info/Satellite Systems': '4 / 5 enabled', 'Network info/Mobile': 'Yes' },
  ],
  ['SANDING', 'T7', 'sic', { 'Device/Battery': '83%', 'Radio/Protocols': 'TRIMTALK, SOUTH, SATEL' }],
  ['CHC', 'i-series', 'chc', { 'Receiver/Firmware': '1.6.52', 'Solution/Status': 'FIX' }],
])('%s %s shows its groups, which empty when it is gone', async (brand, model, family, rows) => {
  await askReceiver(brand, model, family)
  expect(shownRows()).toMatchObject(rows)
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(100)
  expect(new Set(Object.values(shownRows()))).toEqual(new Set(['']))
})

// No groups are expected here, so the data is read from the live values, through the same parsers
// that turn them into modules and fault counts.
test('a RAYMAND receiver has cards instead: modules, health, antenna and faults', async () => {
  await askReceiver('RAYMAND', 'Generic', 'raymand')
  expect(deviceInformation()).toEqual([])
  expect(readReceiverModules(String(liveValue('device_modules')))).toHaveLength(6)
  expect(faultCountsText(faultLogOf(liveValue('device_faults'))).en).toBe('2 entries, 1 error(s)')
  expect(liveValue('device_antenna_mm')).toMatchObject({ upperOffsetMm: 76.9, upperOffsetL2Mm: 76.9 })
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(100)
  expect(faultLogOf(liveValue('device_faults'))).toEqual([])
})

test('a receiver of the flat dialect fills the cards that it has values for', async () => {
  await askReceiver('VOREV', 'AP10', 'flat')
  expect(deviceInformation()).toEqual([])
  const keys = ['device_work_mode', 'device_datalink', 'device_firmware', 'device_battery_pct']
  expect(keys.map(liveValue)).toEqual(['ROVER', 'BLUETOOTH', '2.3.1', 76])
  expect(liveValue('device_antenna_mm')).toMatchObject({ lowerOffsetMm: 60, upperOffsetMm: 75 })
})

// The title is matched in lower case against network, radio and other. "GNSS info" contains none
// of them and falls back to information.
test('groups are marked by their subject', () => {
  const titles = ['Network info', 'Radio info', 'Other', 'GNSS info']
  expect(titles.map(groupIconFor)).toEqual(['network', 'radio', 'other', 'information'])
})
