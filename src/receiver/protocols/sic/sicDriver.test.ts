/*
 * Tests the SANDING driver from received text to live values and forwarded sentences, and from
 * settings to command lines. Small builders add the checksums, so that the cases show plain
 * bodies. A recording host keeps what the driver hands over, and the last test runs the driver
 * against a simulated receiver, where earlier commands shape later output.
 */
import { describe, expect, test } from 'vitest'
import { outputBytes } from '../../../../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../../../../scripts/fake/sic.ts'
import { exchange, recordingHost } from '../../../../test/recordingHost.ts'
import { textIn } from '../../../app/texts.ts'
import { crc8Hex, nmeaChecksum, wrapNmeaSentence } from '../checksums.ts'
import { latin1, toBytes } from '../lineFramer.ts'
import { ReplyAdapterSic } from './sicDriver.ts'
import { ggaQuality } from './sicPosition.ts'
import { sicRoverCommands } from './sicRover.ts'

/**
 * The CRC-8 covers the text from "@" on. The empty second field puts the verb at index 2, where
 * the driver reads it.
 */
const reply = (text: string) => `@SIC,,${text}*${crc8Hex(`@SIC,,${text}`)}`
const sentence = (text: string) => wrapNmeaSentence(`PSIC,${text}`)
/**
 * Has exactly the 21 fields that the driver asks for. The three parameters are the fields that
 * change the GGA sentence: no latitude means no GGA, the code sets its quality, and an age of 99
 * leaves its age field empty.
 */
const pst = ({ lat = '3541.9820', code = '40', age = '1.5' } = {}) =>
  sentence(
    `PST,20260305,101530.00,${lat},N,05120.2860,E,${code},14,1.3,0.7,1.1,0.01,0.008,0.007,0.015,1180.000,-9.5,${age},1234`,
  )
/**
 * Seven fields for each satellite: the 45 and 120 return in GSV, 44 and 38 as the strengths on L1
 * and L5, and the zero on L2 is left out of the table.
 */
const satellites = (...ids: string[]) => ids.map((id) => `${id},45,120,0,44,0,38`).join(',')

/** Received lines; the live values and the standard sentences that come of them. */
const cases: [lines: string[], values: Record<string, unknown>, sentences: string[]][] = [
  [[reply('GET,DEVICE.INFO.SN,OK,SD1')], { device_serial: 'SD1' }, []],
  [
    [reply('GET,DEVICE.INFO,OK,0|SD1|0|0|0|0|SANDING|T7|20250830|T7.1|UM980')],
    { device_serial: 'SD1', device_manufacture_date: '2025-08-30', device_firmware: 'T7.1' },
    [],
  ],
  [
    [reply('GET,DEVICE.POWER_FREE,OK, 83 '), reply('GET,DEVICE.POWER_FREE,OK')],
    { device_battery_pct: 83 },
    [],
  ],
  [[reply('GET,DEVICE.RECORD.RTK_RECORD,OK,on')], { device_ppk: true }, []],
  [
    [reply('GET,ANTENNA.INFO,OK,SDANT|650|100|825')],
    {
      device_antenna: 'SDANT,650,100,825',
      device_antenna_mm: { name: 'SDANT', radiusMm: 65, lowerOffsetMm: 10, upperOffsetMm: 82.5 },
    },
    [],
  ],
  [[reply('GET,GNSS.CUTANGLE,ERROR,10')], {}, []],
  [
    [pst()],
    {},
    [
      'GNGGA,101530.00,3541.9820,N,05120.2860,E,4,14,0.7,1180.000,M,-9.5,M,1.5,1234',
      'GPGST,101530.00,0.01,,,,0.008,0.007,0.015',
      'GPZDA,101530.00,05,03,2026,,',
    ],
  ],
  [[pst({ lat: '' })], {}, ['GPGST,101530.00,0.01,,,,0.008,0.007,0.015', 'GPZDA,101530.00,05,03,2026,,']],
  [
    [pst({ code: '0', age: '99.0' }), sentence(`GSI,1,1,2,${satellites('G05', 'R07')}`)],
    {
      device_snr_table: {
        satellites: [
          { talker: 'GP', prn: 5, snr: { L1: 44, L5: 38 } },
          { talker: 'GL', prn: 7, snr: { L1: 44, L5: 38 } },
        ],
        receivedMs: expect.any(Number),
      },
    },
    [
      'GNGGA,101530.00,3541.9820,N,05120.2860,E,0,14,0.7,1180.000,M,-9.5,M,,1234',
      'GPGST,101530.00,0.01,,,,0.008,0.007,0.015',
      'GPZDA,101530.00,05,03,2026,,',
      'GPGSV,1,1,01,05,45,120,44',
      'GLGSV,1,1,01,07,45,120,44',
      'GNGSA,M,1,05,,,,,,,,,,,,1.3,0.7,1.1,1',
      'GNGSA,M,1,07,,,,,,,,,,,,1.3,0.7,1.1,2',
    ],
  ],
  [
    [sentence('STA,SD1,BATTERY,x'), sentence('DAL,UHF'), sentence('DEV,,0,0,0,T7.2,0,0,BASE,0,')],
    {
      device_serial: 'SD1',
      device_power_source: 'BATTERY',
      device_datalink: 'UHF',
      device_firmware: 'T7.2',
      device_work_mode: 'BASE',
    },
    [],
  ],
  [
    [sentence('TCM,0,35.7,51.4,1198.5,90,-180,0,0,0,2,0,0,0,3,1,40,0')],
    {
      device_ins: {
        latDeg: 35.7,
        lonDeg: 51.4,
        heightM: 1198.5,
        rollRad: Math.PI / 2,
        pitchRad: -Math.PI,
        status: expect.objectContaining({ attitudeState: 1, initialised: false, moving: false }),
      },
    },
    [],
  ],
  [[reply('GET,constructor,OK,1'), reply('GET,__proto__,OK,1')], {}, []],
  [['$GNVTG,1*00'], {}, ['GNVTG,1']],
  [['$PSIC,STA,SD1*00', '@SIC,,GET,DEVICE.INFO.SN,OK,SD1', 'noise'], {}, []],
]

test.each(cases)('received %j', (lines, values, sentences) => {
  const host = recordingHost()
  // A case runs through one driver, so its lines build on each other: the GSA sentences of a GSI
  // line take their DOP values from the PST line before it.
  new ReplyAdapterSic('T7').feedBytes(toBytes(`${lines.join('\r\n')}\r\n`), host)
  // A reply with a good CRC also sets `device_last_reply`. It is taken out here so that the cases
  // need not repeat their own input.
  const { device_last_reply: _, ...published } = host.values
  expect(published).toEqual(values)
  // Cuts off the "$" and the three characters of "*" and checksum.
  expect(host.lines.map((line) => line.slice(1, -3))).toEqual(sentences)
})

test('a reply with an XOR in place of the CRC-8 writes nothing at all', () => {
  const host = recordingHost()
  // Without the "@", because an NMEA checksum leaves out the leading character. The checksum is
  // thus right by NMEA rules and still has to be refused.
  const text = 'SIC,,GET,DEVICE.INFO.SN,OK,SD1'
  new ReplyAdapterSic('T7').handleLine(`@${text}*${nmeaChecksum(text)}`, host)
  // Even `device_last_reply` stays unset, as the CRC is checked before anything is handed to the
  // host.
  expect(host).toMatchObject({ values: {}, replies: [] })
})

test('satellites come in several messages; one that is lost waits for the next epoch', () => {
  const nine = Array.from({ length: 9 }, (_, i) => `G0${i + 1}`)
  const host = recordingHost()
  const driver = new ReplyAdapterSic('T7')
  driver.handleLine(sentence(`GSI,2,1,9,${satellites(...nine.slice(0, 5))}`), host)
  // Number 3 of 2 is out of turn. It must neither end the epoch nor add G30 to it.
  driver.handleLine(sentence(`GSI,2,3,9,${satellites('G30')}`), host)
  driver.handleLine(sentence(`GSI,2,2,9,${satellites(...nine.slice(5), 'J03', 'G', 'Gx')}`), host)
  // Nine satellites fill sentences of 4, 4 and 1. With 4 leading fields and 4 for each satellite
  // that makes 20, 20 and 8 fields. No GSA follows, since no position has come yet.
  expect(host.lines.map((line) => [line.slice(0, 15), line.split(',').length])).toEqual([
    ['$GPGSV,3,1,09,0', 20],
    ['$GPGSV,3,2,09,0', 20],
    ['$GPGSV,3,3,09,0', 8],
  ])
  expect(driver.replyValue('GSI.UNKNOWN_SYS')).toBe('1')
  // Part 2 without a part 1 before it completes nothing, so the three sentences from before remain
  // the last ones.
  driver.handleLine(sentence(`GSI,2,2,9,${satellites('G01')}`), host)
  expect(host.lines).toHaveLength(3)
})

// Codes 31 and 44 lie in wider ranges too and show that the narrow range is found first. 15, 34
// and 95 are in no range and give their tens digit: 1, 3 and 9. A negative code must not give a
// negative quality.
test.each([
  [31, 11],
  [32, 12],
  [33, 13],
  [25, 2],
  [65, 2],
  [50, 5],
  [44, 8],
  [49, 4],
  [84, 10],
  [89, 8],
  [7, 7],
  [70, 7],
  [15, 1],
  [34, 3],
  [95, 9],
  [9, 1],
  [0, 0],
  [-5, 0],
])('solution code %d is GGA quality %d', (code, quality) => {
  // The code fills all 21 fields, which spares the test from placing it at index 8.
  expect(ggaQuality(Array(21).fill(String(code)))).toBe(quality)
})

describe('commands', () => {
  const always = { cutoffDeg: 10, recordStatic: false, initialiseImu: false }
  // Port and password are missing on purpose: the caster line then has 2101 and an empty place
  // between its separators.
  const caster = { host: 'caster.example', user: 'u', mountpoint: 'MP' }

  // Caster details count with WIFI but not with BLUETOOTH, and WIFI without a host sends no caster
  // lines. An empty radio protocol is left out, while the channel is still sent.
  test.each([
    [{ ...always, datalink: 'BLUETOOTH', ...caster }, []],
    [
      { ...always, datalink: 'WIFI', ...caster },
      [
        'SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|caster.example|2101|u||MP',
        'SET,TRANSPORTATION.NTRIP.START_CONNECT,1',
      ],
    ],
    [{ ...always, datalink: 'WIFI' }, []],
    [{ ...always, datalink: 'UHF', radioChannel: 3, radioProtocol: '' }, ['SET,UHF.CUR_CHANNEL,3']],
  ])('rover with %j', (settings, datalinkLines) => {
    // The order matters: the datalink is chosen before its own parameters follow, and the queries
    // come last so that they read back the new settings.
    expect(sicRoverCommands(settings)).toEqual([
      'SET,DEVICE.CUR_SYSMODE,ROVER',
      'SET,GNSS.CUTANGLE,10',
      'SET,DEVICE.RECORD.RTK_RECORD,OFF',
      'SET,GNSS.PSIC.SICAAT,OFF',
      `SET,DEVICE.CUR_DATALINK,${settings.datalink}`,
      ...datalinkLines,
      'GET,DEVICE.CUR_SYSMODE',
      'GET,DEVICE.CUR_DATALINK',
      'GET,GNSS.CUTANGLE',
    ])
  })

  test('recording without a point name; a mask angle beyond the horizon', () => {
    const settings = {
      cutoffDeg: 120,
      recordStatic: true,
      pointName: '',
      recordIntervalS: 5,
      datalink: 'EXT',
    }
    // The slice skips the work mode. 120 degrees is cut to 89, and the datalink directly after the
    // interval shows that an empty point name sends no command.
    expect(sicRoverCommands(settings).slice(1, 5)).toEqual([
      'SET,GNSS.CUTANGLE,89',
      'SET,DEVICE.RECORD.RTK_RECORD,ON',
      'SET,DEVICE.RECORD.INTERVAL,5',
      'SET,DEVICE.CUR_DATALINK,EXT',
    ])
  })

  test('the common rover page refuses the separators of the caster line', () => {
    const driver = new ReplyAdapterSic('T7')
    const rover = { cutoffDeg: 10, diffDelayS: 30, ppkRecording: true, datalink: 'deviceInternet' } as const
    const login = { ntripHost: 'caster.example', ntripPassword: 'a|b' }
    // One "|" in the password would shift the fields behind it, so the whole list is withheld and
    // not just the caster line.
    expect(driver.roverSettingsCommands({ ...rover, ...login })).toEqual([])
    // With a clean password the line appears; the missing user and mountpoint stay as empty
    // fields, which keeps the others in place.
    expect(driver.roverSettingsCommands({ ...rover, ...login, ntripPassword: 'ab' })).toContain(
      'SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|caster.example|2101||ab|',
    )
  })

  test('corrections reach the receiver as they are; a height of 0 is sent', () => {
    const driver = new ReplyAdapterSic('T7')
    const corrections = Uint8Array.of(0xd3, 0, 1)
    // These three bytes are no complete frame, which shows that the driver neither frames nor
    // filters corrections.
    expect(driver.wrapCorrections(corrections)).toEqual(corrections)
    expect(driver.antennaHeightCommand(0)).toBe('SET,ANTENNA.MEASUREMENT.HEIGHT,0')
    expect(driver.antennaHeightCommand(-1)).toBeUndefined()
    // This command comes as finished bytes, with prefix and line end already in it.
    expect(latin1(driver.powerOffCommand())).toBe('#SIC,,SET,DEVICE.POWEROFF\r\n')
  })
})

test('a session with a receiver: position, tilt, settings and device information', () => {
  const driver = new ReplyAdapterSic('T7')
  const receiver = createReceiver()
  const host = recordingHost()
  // Must come first: the startup replies fill the values that the device information shows at the
  // end.
  expect(exchange(driver, receiver, driver.startupCommands(), host)).toEqual([])
  // The height of 2 m is set before the receiver gives its next output, because the tilt height
  // expected below has it subtracted.
  expect(exchange(driver, receiver, [driver.antennaHeightCommand(2)!, 'GET,NOTHING'], host)).toEqual([
    'GET,NOTHING',
  ])
  driver.feedBytes(outputBytes(receiver.everySecond()), host)
  expect(host.lines[0]).toMatch(/^\$GNGGA,.*,N,.*,E,4,14,/)
  expect(host.values).toMatchObject({
    device_serial: 'SD55667788',
    device_ins: { heightM: 1170.5 - 2.0825, status: { text: 'Ready', initialised: true } },
  })
  // Rows are looked up by their English label across all sections, so moving a row to another
  // section does not break the test.
  const rows = driver.deviceInfoSections().flatMap((section) => section.rows)
  const shown = Object.fromEntries(rows.map((row) => [textIn('en', row.label), row.value]))
  expect(shown).toMatchObject({
    Model: 'T7',
    Board: 'UM980',
    Battery: '83%',
    Protocols: 'TRIMTALK, SOUTH, SATEL',
  })
})
