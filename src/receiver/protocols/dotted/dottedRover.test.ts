/*
 * Pins down the exact command lines, and their order, that turn a dotted-key receiver into a
 * rover. Most checks go through `dottedRoverCommands` with a small base set-up that each test
 * extends; the rest call the frequency table and network helpers directly. Whole lists are
 * compared where order matters, since the receiver gets the lines one after another.
 */
import { expect, test } from 'vitest'
import type { RoverSetupSettings } from '../driver.ts'
import { parseFrequencyList } from '../fields.ts'
import { ReplyAdapterGeIns } from './dottedDriver.ts'
import { dottedRoverCommands } from './dottedRover.ts'
import {
  radioFrequencyTableCommand,
  receiverNetworkSelectCommands,
  wholeFrequencyTable,
} from './receiverNetwork.ts'

/**
 * The least that the type asks for: no caster, network or radio fields, so a line about those can
 * come only from what a test adds.
 */
const rover: RoverSetupSettings = {
  cutoffDeg: 10,
  diffDelayS: 10,
  ppkRecording: false,
  datalink: 'phoneInternet',
}
/** Without the lines that every datalink has. */
const datalinkLines = (settings: Partial<RoverSetupSettings>, table: number[] = []) =>
  dottedRoverCommands({ ...rover, ...settings }, table).slice(3, -2)

// Five of the six lines surround the datalink: three before it and two read-backs after it.
// `slice(3, -2)` above relies on that and on a cutoff that is not negative.
test('phone internet is one line between mode and read-back', () => {
  expect(dottedRoverCommands(rover, [])).toEqual([
    'SET,DEVICE.SYS_MODE,ROVER',
    'SET,GPS.ELE_MASK,10',
    'SET,DEVICE.RTK.RECORD_RAW,NO',
    'SET,DEVICE.CUR_DATALINK,BLUE',
    'GET,DEVICE.SYS_MODE',
    'GET,DEVICE.CUR_DATALINK',
  ])
  // PPP adds no datalink line of its own, so nothing is left between the surrounding five.
  expect(datalinkLines({ datalink: 'ppp' })).toEqual([])
})

test('device internet over Wi-Fi', () => {
  const caster = {
    ntripHost: 'caster.example',
    ntripPort: 2101,
    ntripMountpoint: 'MP',
    ntripUser: 'u',
    ntripPassword: 'p',
  }
  // Lower case and the blanks around the name are deliberate: the expected lines hold "WIFI" and
  // "site". The "|" in this password is allowed, because it has a line to itself.
  const wifi = {
    networkKind: 'wifi',
    wifiSsid: ' site ',
    wifiPassword: 'a|b',
    uploadGga: '5',
    autoConnect: false,
  }
  expect(datalinkLines({ datalink: 'deviceInternet', ...caster, ...wifi })).toEqual([
    'SET,DEVICE.CUR_DATALINK,NETWORK',
    'SET,NETWORK.DISCONNECT',
    'SET,NETWORK.MODE,NTRIP',
    'SET,DEVICE.CUR_NETWORK,WIFI',
    'SET,DEVICE.WIFI.SSID,site',
    'SET,DEVICE.WIFI.PASS,a|b',
    'SET,DEVICE.WIFI.MODE,CLIENT',
    'GET,DEVICE.CUR_NETWORK',
    'GET,DEVICE.WIFI.MODE',
    'GET,DEVICE.WIFI.SSID',
    'GET,DEVICE.WIFI.PASS',
    'SET,NETWORK.ADDR,caster.example',
    'SET,NETWORK.PORT,2101',
    'SET,NETWORK.MOUNTPOINT,MP',
    'SET,NETWORK.MOUNTPOINTUSERPASS,u|p',
    'SET,NETWORK.UPLOADGGA,5',
    'SET,NETWORK.AUTO_CONNECT,NO',
    'SET,NETWORK.RECONNECT',
  ])
  // In the caster password the same "|" would blur the border between user and password, so the
  // whole set-up is refused, not just that line.
  const other = { ...rover, ...caster, ntripPassword: 'a|b' }
  expect(dottedRoverCommands({ ...other, datalink: 'deviceInternet' }, [])).toEqual([])
})

test("the user's frequency takes the last channel of the receiver's table", () => {
  const radio = { radioChannel: 3, radioProtocol: 4, radioFrequencyMhz: 450.5, customFrequency: true }
  expect(datalinkLines({ datalink: 'internalRadio', ...radio }, [441.125, 442, 443])).toEqual([
    'SET,DEVICE.CUR_DATALINK,UHF',
    'SET,RADIO.FREQUENCY,441.125|442.000|450.500',
    'SET,RADIO.CHANNEL,3',
    'SET,RADIO.MODE,4',
  ])
  // A fresh driver has been told no channel table. The frequency line is then left out and the
  // chosen channel follows the datalink directly, which the joined text checks.
  const untold = new ReplyAdapterGeIns('STONEX', 'Generic')
  const lines = untold.roverSettingsCommands({ ...rover, datalink: 'internalRadio', ...radio })
  expect(lines.join()).toContain('SET,DEVICE.CUR_DATALINK,UHF,SET,RADIO.CHANNEL,3')
  expect(radioFrequencyTableCommand([], 450.5)).toBeUndefined()
  // The closing "|" is no gap: two parts, two numbers. The next case has three parts but two
  // numbers and gives no table at all.
  expect(wholeFrequencyTable('441.125|442.000|')).toEqual([441.125, 442])
  expect(wholeFrequencyTable('441.125||443.000')).toEqual([])
  expect(parseFrequencyList(' 438.125 |x||440.125')).toEqual([438.125, 440.125])
})

test('a Wi-Fi network without a name is only switched on; the modem needs no name', () => {
  expect(receiverNetworkSelectCommands('', 'x', true)).toEqual([
    'SET,DEVICE.CUR_NETWORK,WIFI',
    'SET,DEVICE.WIFI.MODE,CLIENT',
  ])
  expect(receiverNetworkSelectCommands('', '', false, true)).toEqual([
    'SET,DEVICE.WIFI.MODE,MASTER',
    'SET,DEVICE.CUR_NETWORK,GPRS',
    'GET,DEVICE.CUR_NETWORK',
    'GET,DEVICE.WIFI.MODE',
  ])
})
