/*
 * Runs the base and rover forms against a scripted receiver that stores what it is sent and tells
 * it when asked. The first tests look at the lines made from values and at the rows that stop a
 * wrong entry; those under Apply send the lines on a simulated clock and then compare the
 * receiver's memory, the problems reported and the saved configurations. Single tests replace
 * receiver.answer to refuse, delay or ignore a setting. Saved configurations, settings and the
 * built-in casters are shared between tests, so a test that changes them puts them back at its
 * end.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  connectScriptedReceiver,
  keepsSettings,
  type ScriptedTransport,
} from '../../../test/scriptedReceiver.ts'
import { deployment } from '../../app/deployment.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { disconnectReceiver } from '../link/connect.ts'
import { applyConfiguration, applyForm, type FormResult } from '../settings/applyForm.ts'
import { applyProgress } from '../settings/applySettings.ts'
import {
  type EsuBaseProfile,
  esuBaseConfigurations,
  esuRoverConfigurations,
} from '../settings/savedConfigurations.ts'
import { firstProblem } from '../settings/settingsForm.ts'
import { baseCaster, type DottedBaseValues, dottedBaseCommands } from './baseCommands.ts'
import { dottedBaseForm } from './baseForm.tsx'
import { receiverCellularFault } from './dottedReceiver.ts'
import { readBaseState } from './EsuBaseScreen.tsx'
import { readRoverState } from './EsuRoverScreen.tsx'
import { dottedRoverFormCommands, offeredRoverLinks } from './roverCommands.ts'
import { dottedRoverForm } from './roverForm.tsx'

let receiver: ScriptedTransport
let end: () => Promise<void>
/** What the receiver holds: it takes every setting, and tells it when asked. */
let held: Map<string, string>
/**
 * The well-behaved answer, kept apart from receiver.answer so that a test can bend one line and
 * hand the others on to it.
 */
let obey: (line: string) => string[]

beforeEach(async () => {
  held = new Map([
    ['DEVICE.INFO.SERIAL', 'S1'],
    ['ANTENNA.H', '416'],
    ['ANTENNA.HL1', '377'],
    ['RADIO.FREQUENCY', '460.0500|461.0500|462.0500'],
  ])
  ;({ receiver, end } = await connectScriptedReceiver())
  obey = keepsSettings(held)
  receiver.answer = obey
  // Putting values in the map tells the app nothing. They are sent once as replies, so the forms
  // start out knowing the serial number, the antenna and three radio frequencies.
  for (const [key, value] of held) receiver.reply(`GNSS,GET,${key},OK,${value}`)
  await vi.advanceTimersByTimeAsync(10)
  receiver.written.length = 0
})
afterEach(() => end())

/**
 * Goes by the start of the line, so a key covers whatever value is set. A refused value never
 * reaches obey, and the map keeps the old one.
 */
const refuses = (key: string) => (line: string) =>
  line.startsWith(`SET,${key}`) ? [`GNSS,${line},ERROR,5`] : obey(line)

/**
 * A function, because the form has to be read after the receiver of the present test has told its
 * values.
 */
const radioBase = (): DottedBaseValues => ({
  ...dottedBaseForm.read(),
  link: 'internalRadio',
  startup: 'single',
  protocolCode: 3,
})
/**
 * An entered position with its antenna height. The two heights add up in the position line: 1170.5
 * + 1.8 = 1172.3.
 */
const place = { startup: 'coords', lat: 35.7, lon: 51.3, alt: 1170.5, antennaH: 1.8 } as const

/**
 * The form's confirm is taken out, so there is nothing to answer before the lines go out. The
 * clock moves on a minute before the result is awaited; the waits of the run would not end
 * otherwise.
 */
async function apply(values: DottedBaseValues): Promise<FormResult | undefined> {
  const running = applyForm({ ...dottedBaseForm, confirm: undefined }, values)
  await vi.advanceTimersByTimeAsync(60_000)
  return running
}

describe('lines', () => {
  test('a base on its own radio, and one on entered coordinates', () => {
    expect(dottedBaseCommands(radioBase())).toEqual([
      'SET,GPS.BASE.DIFF_TYPE,RTCM32',
      'SET,DEVICE.RTK.RECORD_RAW,NO',
      'SET,GPS.ELE_MASK,5',
      'SET,DEVICE.SYS_MODE,BASE',
      'SET,GPS.BASE.POSITION,SINGLE',
      'SET,GPS.BASE.PDOP_THRESHOLD,3.50',
      'SET,GPS.BASE.DELAY_START,60',
      'SET,GPS.BASE.AUTO_BASE,NO',
      'SET,DEVICE.CUR_DATALINK,UHF',
      'SET,RADIO.POWER,LOW',
      'SET,RADIO.CHANNEL,1',
      'SET,RADIO.MODE,3',
      'SET,DEVICE.STARTBASE',
      'GET,DEVICE.RTK.STATUS',
      'GETALL',
    ])
    // Height and way come before the mode here, and the position has the longitude ahead of the
    // latitude. The height is sent as 1800 mm with way 0, not way 4 as on the device page.
    expect(dottedBaseCommands({ ...radioBase(), ...place }).slice(3, 7)).toEqual([
      'SET,DEVICE.ANT_HEIGHT,1800',
      'SET,DEVICE.ANT_MEASURE,0',
      'SET,DEVICE.SYS_MODE,BASE',
      'SET,GPS.BASE.POSITION,REPEAT,51.3000000000000000|35.7000000000000000|1172.3000',
    ])
    // The receiver takes its frequencies as one list. The own 450.5 replaces the third entry, and
    // the other two are sent again as they were, or they would be lost.
    const own = { ...radioBase(), userFreq: true, channel: 3, freq: 450.5 }
    expect(dottedBaseCommands(own)).toContain('SET,RADIO.FREQUENCY,460.050|461.050|450.500')
  })

  test('the maker’s caster: built in, under the serial number', () => {
    const makers = deployment.builtinCasters
    // Kept to be put back at the end, since this object is shared with the other tests. The host
    // it starts with makes the link row a problem, hence one is filled in below.
    const host = makers.orvaneCorsHost
    const values = { ...radioBase(), link: 'orvaneCors' }
    expect(firstProblem(dottedBaseForm, values)).toMatchObject({ row: 'link' })
    makers.orvaneCorsHost = 'cors.example'
    expect(firstProblem(dottedBaseForm, values)).toBeUndefined()
    // Only the network part of the lines. The serial number S1 appears twice, as the mount point
    // and as the user in front of the bar.
    expect(dottedBaseCommands(values).slice(8, 19)).toEqual([
      'SET,DEVICE.CUR_DATALINK,NETWORK',
      'SET,NETWORK.DISCONNECT',
      'SET,NETWORK.MODE,NTRIP',
      'SET,DEVICE.WIFI.MODE,MASTER',
      'SET,DEVICE.CUR_NETWORK,GPRS',
      'SET,NETWORK.ADDR,cors.example',
      'SET,NETWORK.PORT,2101',
      'SET,NETWORK.MOUNTPOINT_BASE,S1',
      `SET,NETWORK.MOUNTPOINTUSERPASS,S1|${makers.orvaneCorsPassword}`,
      'SET,NETWORK.AUTO_CONNECT,YES',
      'SET,NETWORK.RECONNECT',
    ])
    // Another base does not take over what the receiver has from this one.
    for (const [key, value] of [
      ['ADDR', 'cors.example'],
      ['MOUNTPOINTUSERPASS', 'S1|x'],
    ]) {
      receiver.reply(`GNSS,GET,NETWORK.${key},OK,${value}`)
    }
    expect(baseCaster({ ...dottedBaseForm.read(), link: 'deviceInternet' })).toMatchObject({
      host: '',
      pass: '',
    })
    const record = dottedBaseForm.configurations?.toRecord(values, { id: '1', name: 'B', createdAt: 0 })
    // The built-in password stays out of the saved record, while host and mount point are kept.
    expect(record).toMatchObject({ host: 'cors.example', mountpoint: 'S1', pass: '' })
    makers.orvaneCorsHost = host
  })

  test('rovers', () => {
    const rover = dottedRoverForm.read()
    const recording = { cutoff: 10, recordRaw: true, pointName: 'P1', interval: '5s' }
    expect(dottedRoverFormCommands({ ...rover, ...recording, link: 'externalRadio' })).toEqual([
      'SET,DEVICE.SYS_MODE,ROVER',
      'SET,GPS.ELE_MASK,10',
      'SET,DEVICE.RTK.RECORD_RAW,YES',
      'SET,DEVICE.RECORD.POINTNAME,P1',
      'SET,DEVICE.RECORD.INTERVAL,5s',
      'SET,DEVICE.CUR_DATALINK,EXT',
      'GET,DEVICE.SYS_MODE',
      'GET,DEVICE.CUR_DATALINK',
    ])
    // The login of a caster that this device calls is none of the receiver's business.
    const phone = { cutoff: 15, link: 'phoneInternet', host: 'a.example', pass: 'a|b' }
    expect(dottedRoverFormCommands({ ...rover, ...phone })).toHaveLength(6)
    // The own frequency lies in the last channel of this receiver, whatever the one before had.
    const radio = { link: 'internalRadio', userFreq: true, channel: 8, freq: 450.5 }
    // Three frequencies were told, so channel 8 becomes 3 and the frequency goes into the third
    // place of the list.
    expect(dottedRoverFormCommands({ ...rover, ...radio })).toEqual(
      expect.arrayContaining(['SET,RADIO.FREQUENCY,460.050|461.050|450.500', 'SET,RADIO.CHANNEL,3']),
    )
    expect(dottedBaseCommands({ ...radioBase(), ...radio })).toContain('SET,RADIO.CHANNEL,3')
    // Without a caster, its login in the receiver would be wiped.
    expect(firstProblem(dottedRoverForm, { ...rover, link: 'deviceInternet' })).toMatchObject({ row: 'host' })
  })
})

// Each case spoils one value of a base that is otherwise complete; the empty case at the end
// proves that the rest is accepted. A latitude ends at 90, and a password may not contain the bar,
// which separates user and password in the receiver's own line.
test.each([
  [{ lat: undefined }, 'lat'],
  [{ lat: 95 }, 'lat'],
  [{ alt: undefined }, 'alt'],
  [{ antennaH: undefined }, 'antennaH'],
  [{ baseId: 'بیس' }, 'baseId'],
  [{ link: 'deviceInternet', host: 'a.example', port: '2101', mountpoint: 'M', pass: 'a|b' }, 'pass'],
  [{}, undefined],
])('a base with %j is stopped at row %s', (wrong, row) => {
  expect(firstProblem(dottedBaseForm, { ...radioBase(), ...place, ...wrong })?.row).toBe(row)
})

test('a rover has the datalinks that the receiver offers, and the one that it uses', () => {
  // The present link "ext" is added although it was not offered, and its case does not matter. The
  // result has an order of its own, not that of the receiver's list. If nothing was told, all five
  // links are open.
  expect(offeredRoverLinks('UHF | NETWORK|', 'ext')).toEqual([
    'deviceInternet',
    'internalRadio',
    'externalRadio',
  ])
  expect(offeredRoverLinks('', '')).toHaveLength(5)
})

test('state cards forget what a receiver told that is gone', async () => {
  for (const key of ['DEVICE.SYS_MODE,OK,BASE', 'DEVICE.CUR_DATALINK,OK,UHF', 'RADIO.CHANNEL,OK,1']) {
    receiver.reply(`GNSS,GET,${key}`)
  }
  // Channel 1 picks the first of the three frequencies told at the start, 460.0500, shown with
  // three decimals.
  expect(readBaseState()).toMatchObject({ isBase: true, radio: { frequencyMhz: '460.050' } })
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(3000)
  expect(readBaseState()).toMatchObject({ isBase: false, datalink: '', radio: { channel: '' } })
  expect(readRoverState()).toMatchObject({ isRover: false, datalink: '' })
})

describe('Apply', () => {
  test('what was accepted and is held becomes the current configuration, once', async () => {
    // A caster that stands in the values while the base sends by radio. It must not end up as the
    // saved caster of the base, which is checked below.
    const rovers = { host: 'rover.example', pass: 'x' }
    expect(await apply({ ...radioBase(), ...place, ...rovers })).toMatchObject({ ok: true, problems: [] })
    expect(held.get('GPS.BASE.POSITION')).toMatch(/^REPEAT,51.3/)
    expect(settingGet('esu_base_cors_host', 'text')).toBe('')
    const [first] = esuBaseConfigurations.records
    expect(esuBaseConfigurations.activeId).toBe(first.id)
    await apply({ ...radioBase(), ...place })
    // The same values applied again find their record and do not add a second one.
    expect(esuBaseConfigurations.records).toEqual([first])
    expect({ ...radioBase(), ...dottedBaseForm.configurations?.fromRecord(first) }).toMatchObject(place)
    // Records outlast a test, and a later one expects the list to be empty.
    await esuBaseConfigurations.delete(first.id)
  })

  test('a new base keeps the antenna height that it was given', async () => {
    // It tells its values one after the other, the mode last.
    receiver.answer = (line) => {
      // Other lines are answered as usual. For GETALL nothing comes back at once; the three
      // replies follow after 0, 1 and 2 seconds, so the height is told well before the mode.
      if (line !== 'GETALL') return obey(line)
      const keys = ['DEVICE.ANT_HEIGHT', 'ANTENNA.H', 'DEVICE.SYS_MODE']
      for (const [index, key] of keys.entries()) {
        setTimeout(() => receiver.reply(obey(`GET,${key}`)[0]), 1000 * index)
      }
      return []
    }
    // The app knows the receiver as a rover at first, which is the state where the pole height
    // could overwrite the height given for the base.
    receiver.reply('GNSS,GET,DEVICE.SYS_MODE,OK,ROVER')
    await apply({ ...radioBase(), ...place })
    expect(held.get('DEVICE.ANT_HEIGHT')).toBe('1800')
    expect(held.get('DEVICE.ANT_MEASURE')).toBe('0')

    // As a rover it needs that of the pole again.
    const running = applyForm(dottedRoverForm, { ...dottedRoverForm.read(), link: 'externalRadio' })
    await vi.advanceTimersByTimeAsync(60_000)
    expect(await running).toMatchObject({ ok: true })
    // 2000 mm is the app's pole height of 2 m, and 4 means up to the bottom. Both replace the 1800
    // and 0 that the base left behind.
    expect([held.get('DEVICE.ANT_HEIGHT'), held.get('DEVICE.ANT_MEASURE')]).toEqual(['2000', '4'])
    await esuRoverConfigurations.delete(esuRoverConfigurations.activeId)
    await esuBaseConfigurations.delete(esuBaseConfigurations.activeId)
  })

  test('a saved configuration tells under which mount point this receiver publishes', async () => {
    const makers = deployment.builtinCasters
    const host = makers.orvaneCorsHost
    makers.orvaneCorsHost = 'cors.example'
    const values = { ...radioBase(), link: 'orvaneCors' }
    const head = { id: '1', name: 'B', createdAt: 0 }
    // The record is made as if by a receiver with another serial number, so its mount point is not
    // S1 until it is applied here.
    const saved = dottedBaseForm.configurations?.toRecord({ ...values, serial: 'OTHER' }, head)
    const running = applyConfiguration(dottedBaseForm, saved as EsuBaseProfile)
    await vi.advanceTimersByTimeAsync(60_000)
    await running
    expect(held.get('NETWORK.MOUNTPOINT_BASE')).toBe('S1')
    // Applying also brings the record itself up to date, under the name it had.
    expect(esuBaseConfigurations.active).toMatchObject({ name: 'B', mountpoint: 'S1', user: 'S1' })
    await esuBaseConfigurations.delete('1')
    makers.orvaneCorsHost = host
  })

  test('nothing starts on a position that was refused', async () => {
    receiver.answer = refuses('GPS.BASE.POSITION')
    const result = await apply(radioBase())
    // The position is vital: its refusal ends the run with the form's own text, the start line is
    // not sent, and no configuration is saved for a base that does not run.
    expect(result).toMatchObject({ ok: false, text: dottedBaseForm.vitalText })
    expect(result?.problems[0]).toMatchObject({ row: 'startup', text: { en: 'Refused by the receiver' } })
    expect(receiver.written.join()).not.toContain('STARTBASE')
    expect(esuBaseConfigurations.records).toEqual([])
  })

  test('another refusal is named, and the base starts', async () => {
    // The map still has HIGH after the refusal, and that is what the message reports. The power is
    // not vital, so the run goes on to the start.
    held.set('RADIO.POWER', 'HIGH')
    receiver.answer = refuses('RADIO.POWER')
    expect((await apply(radioBase()))?.problems).toMatchObject([
      { row: 'power', text: { en: 'Refused by the receiver. The receiver has HIGH' } },
    ])
    expect(receiver.written).toContain('SET,DEVICE.STARTBASE')
  })

  test('a receiver that says yes and holds something else is believed for what it holds', async () => {
    // Says OK without storing anything. The form asked for 5, the receiver tells 15 when read
    // back, and the difference is reported although no line was refused.
    receiver.answer = (line) => (line.startsWith('SET,GPS.ELE_MASK') ? [`GNSS,${line},OK`] : obey(line))
    held.set('GPS.ELE_MASK', '15')
    expect((await apply(radioBase()))?.problems).toMatchObject([
      { row: 'cutoff', text: { en: 'The receiver has 15' } },
    ])
  })

  test('the link breaks on the way; a second Apply meanwhile is refused', async () => {
    const running = applyForm(dottedBaseForm, radioBase())
    await vi.advanceTimersByTimeAsync(1000)
    // After one second the first run is still busy, so this one is turned away at once and needs
    // no move of the clock.
    expect(await applyForm(dottedBaseForm, radioBase())).toMatchObject({ ok: false })
    await disconnectReceiver()
    await vi.advanceTimersByTimeAsync(10_000)
    const result = await running
    expect(result?.text).toMatchObject({ en: expect.stringContaining('connection broke') })
    // Lines that never went out are reported too; the start of the base is the last of them.
    expect(result?.problems.at(-1)).toMatchObject({ text: { en: 'Start of the base: Not sent' } })
    // The progress has to be cleared after a broken run as well, or the next Apply would find one
    // still going.
    expect(applyProgress.value).toBeUndefined()
  })
})

test('a receiver that keeps its passwords to itself does not lose them', async () => {
  await settingSet('esu_base_cors_host', 'a.example')
  await settingSet('esu_base_cors_pass', 'c')
  await settingSet('esu_base_wifi_ssid', 'Site')
  await settingSet('esu_base_wifi_pass', 'w')
  // The text after the bar is empty: the receiver names its mount point but no password. Its
  // address equals the saved host, which is why the saved password "c" may fill the gap.
  const told = { 'DEVICE.SYS_MODE': 'BASE', 'NETWORK.ADDR': 'a.example', 'NETWORK.MOUNTPOINTUSERPASS': 'M|' }
  const wifi = { 'DEVICE.CUR_NETWORK': 'WIFI', 'DEVICE.WIFI.SSID': 'Site' }
  for (const [key, value] of Object.entries({ ...told, ...wifi })) {
    receiver.reply(`GNSS,GET,${key},OK,${value}`)
  }
  const values = dottedBaseForm.read()
  expect(values).toMatchObject({ pass: 'c', netMode: 'WIFI', wifiSsid: 'Site', wifiPass: 'w' })
  expect(dottedBaseForm.configurations?.correct?.(values)).toMatchObject({ wifiPass: 'w' })
  receiver.reply('GNSS,GET,DEVICE.WIFI.SSID,OK,Other')
  // The saved "w" belongs to Site. For a network with another name it would be a wrong password,
  // so the field is empty.
  expect(dottedBaseForm.read()).toMatchObject({ wifiSsid: 'Other', wifiPass: '' })
  for (const key of ['cors_host', 'cors_pass', 'wifi_ssid', 'wifi_pass']) {
    await settingSet(`esu_base_${key}`, undefined)
  }
})

test.each([
  [
    { channel: 2, freq: 461.05 },
    { channel: 2, userFreq: false },
  ],
  [
    { channel: 1, freq: 462.05 },
    { channel: 3, userFreq: false },
  ],
  [
    { channel: 1, freq: 438.125 },
    { channel: 3, userFreq: true, freq: 438.125 },
  ],
])('a saved configuration of %j is on the air of %j here', (saved, expected) => {
  const { toRecord, fromRecord } = dottedBaseForm.configurations ?? {}
  const record = toRecord?.(radioBase(), { id: '1', name: 'B', createdAt: 0 })
  expect(fromRecord?.({ ...(record as EsuBaseProfile), ...saved })).toMatchObject(expected)
})

// The same status counts as a fault or not depending on the other values: 0440 needs the network
// datalink over gprs, in whatever case, and 0432 no longer counts once there is a local address.
test.each([
  [{ 'NETWORK.STATUS': '0440', 'DEVICE.CUR_DATALINK': 'network', 'DEVICE.CUR_NETWORK': 'gprs' }, 'modemOff'],
  [{ 'NETWORK.STATUS': '0440', 'DEVICE.CUR_DATALINK': 'UHF' }, undefined],
  [{ 'NETWORK.ERRORCODE': '0403', 'NETWORK.SIGNAL_LEVEL': '45%' }, 'noSim'],
  [{ 'NETWORK.STATUS': '0432' }, 'initFailed'],
  [{ 'NETWORK.STATUS': '0432', 'NETWORK.LOCAL_IP': '10.0.0.1' }, undefined],
])('modem with %j: %s', (values: Record<string, string>, fault) => {
  // The values come through a lookup function, so the table can stand in for live data. A key that
  // is not in it reads as empty text.
  expect(receiverCellularFault((key) => values[key] ?? '')).toBe(fault)
})
