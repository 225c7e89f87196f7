/*
 * Tests `ReplyAdapterBestPos` in both directions: what its received lines publish as live values,
 * and which commands it builds. The table feeds single replies to a new driver and compares
 * everything published. Other tests first feed a reply, because the driver remembers it and uses
 * it in later commands or in the device information. The last test plays a whole session against a
 * scripted receiver, where each step builds on the state that the earlier ones left in driver,
 * receiver and host.
 */
import { describe, expect, test } from 'vitest'
import { createReceiver } from '../../../../scripts/fake/atlas.ts'
import { outputBytes } from '../../../../scripts/fake/fakeReceiver.ts'
import { flatReply } from '../../../../scripts/fake/flat.ts'
import { exchange, recordingHost } from '../../../../test/recordingHost.ts'
import { textIn } from '../../../app/texts.ts'
import { wrapNmeaSentence } from '../checksums.ts'
import type { RoverSetupSettings } from '../driver.ts'
import { latin1, toBytes } from '../lineFramer.ts'
import { ReplyAdapterBestPos } from './atlasDriver.ts'

/**
 * The line end is trimmed, so that replies can be joined with line ends of the test's own or
 * handed over as one line.
 */
const reply = (text: string) => flatReply(text).trim()
/**
 * A calibration sample needs all 32 characters here: the case that cuts one off publishes nothing.
 * Neither does the one with direction 4, while direction 2 is accepted.
 */
const coverage = '0'.repeat(32)

/** Received lines, and the live values that come of them, without the reply itself. */
const cases: [lines: string[], values: Record<string, unknown>][] = [
  [[reply('GET,POWER.SOURCE,EXTEND,OK')], { device_power_source: 'EXTEND', device_battery_charging: true }],
  [[reply('GET,POWER.SOURCE,AC,OK')], { device_power_source: 'AC' }],
  [[reply('GET,STATE,NETWORK,2048,OK')], { device_corr_rx_bytes: 2048 }],
  [
    [reply('GET,MODE,base,OK'), reply('GET,STATE,NETWORK,2048,OK')],
    { device_work_mode: 'base', device_corr_tx_bytes: 2048 },
  ],
  [[reply('GET,ROVER,10,30,77,OK')], { device_cutoff_angle: 10, device_diff_delay: 30 }],
  [[reply('GET,PPK,ENABLE,OK')], { device_ppk: true }],
  [[reply('GET,MOUNTPOINTLIST, A|B ,OK')], { device_mountpoint_list: 'A|B' }],
  [[reply('GET,MOUNTPOINTLIST,ERROR')], {}],
  [[reply('GET,STATIC_STATE,WAITING,OK')], { device_static_state: reply('GET,STATIC_STATE,WAITING,OK') }],
  [[reply('PPK,MARKER-START,OK')], { device_ppk_marker: { kind: 'started' } }],
  [[reply('PPK,MARKER-START,ERROR')], { device_ppk_marker: { kind: 'rejected' } }],
  [[reply('PPK,MARKER-START,BUSY')], {}],
  [
    [reply('PPK,MARKER-SAMPLE,PT,1,12,3,10')],
    { device_ppk_marker: { kind: 'sample', pointName: 'PT,1', pointNumber: 12, sample: 3, total: 10 } },
  ],
  [
    [wrapNmeaSentence('INS.CAL,OK done 4 dirs 0.012')],
    {
      device_pole_cal: {
        kind: 'result',
        angles: [4, 0.012],
        raw: wrapNmeaSentence('INS.CAL,OK done 4 dirs 0.012'),
      },
    },
  ],
  [
    [wrapNmeaSentence(`INS.CAL,90,2,50,50,12,0,181.5,12.25,${coverage}`)],
    {
      device_pole_cal: {
        kind: 'sample',
        referenceDeg: 90,
        direction: 2,
        pointCounts: [50, 50, 12, 0],
        azimuthDeg: 181.5,
        tiltDeg: 12.25,
        coverage,
      },
    },
  ],
  [
    [`INS.CAL,90,4,0,0,0,0,1,1,${coverage}`, `INS.CAL,90,1,0,0,0,0,1,1,${coverage.slice(1)}`].map(
      wrapNmeaSentence,
    ),
    {},
  ],
  [['$GPSAU,1*00', '$GPDOP,1*00', '$PPK,1*00', '#BESTPOSA,1;2*00000000'], {}],
]

// A case lists all its lines in order, as one may change the meaning of the next: 2048 network
// bytes count as received, but as sent once the mode is `base`. In `PT,1,12,3,10` the last three
// fields are point number, sample and total, so the point's name keeps its comma and is `PT,1`.
test.each(cases)('received %j', (lines, values) => {
  const host = recordingHost()
  new ReplyAdapterBestPos('Generic').feedBytes(toBytes(`${lines.join('\r\n')}\r\n`), host)
  // The reply itself is published as well and is taken out here. `toEqual` then fails on any value
  // that a case does not name, which is how the cases with `{}` show that a line was ignored.
  const { device_last_reply: _, ...published } = host.values
  expect(published).toEqual(values)
  // Replies to commands must not be passed on as position lines.
  expect(host.lines).toEqual([])
})

test('the heartbeat is confirmed to the command that asked, and is no news', () => {
  const host = recordingHost()
  new ReplyAdapterBestPos('Generic').handleLine(reply('SET,HEART,60,OK'), host)
  // Not even the last reply is published for it, though the host still gets the one reply that
  // confirms the command.
  expect(host.values).toEqual({})
  expect(host.replies).toHaveLength(1)
})

const rover: RoverSetupSettings = {
  cutoffDeg: 10,
  diffDelayS: 30,
  ppkRecording: false,
  datalink: 'deviceInternet',
  ntripHost: 'caster.example',
  ntripMountpoint: 'MP',
}

describe('commands', () => {
  test('a rover on its own modem', () => {
    const driver = new ReplyAdapterBestPos('Generic')
    // The driver learns `AT1` from this reply and puts it into the last field of
    // `SET,ROVER,10,30,AT1` below.
    driver.handleLine(reply('GET,SERIAL,AT1,OK'), recordingHost())
    // The settings name no port, so the caster's is filled in as 2101, and the unused login fields
    // stay empty.
    expect(driver.roverSettingsCommands(rover)).toEqual([
      'SET,MODE,ROVER',
      'SET,ROVER,10,30,AT1',
      'SET,PPK,DISABLE',
      'GET,PPK',
      'GET,MODE',
      'GET,ROVER',
      'SET,SCHEME,',
      'SET,NETWORK,NTRIP,caster.example,2101,MP,,,,,',
      'GET,NETWORK',
      'SET,DATALINK,NETWORK',
      'GET,DATALINK',
      'GET,MOBILE',
    ])
    // What the driver cannot express gives no commands at all, not a part of them.
    expect(driver.roverSettingsCommands({ ...rover, datalink: 'internalRadio' })).toEqual([])
    // An asterisk marks the start of the checksum in a sentence, so a user name that has one
    // cannot be sent.
    expect(driver.roverSettingsCommands({ ...rover, ntripUser: 'a*b' })).toEqual([])
  })

  test('the mount points of a caster, unless its password would shift the fields', () => {
    const driver = new ReplyAdapterBestPos('Generic')
    const caster = { host: 'caster.example', port: 2101, user: 'u', password: 'p' }
    expect(driver.mountpointListCommands(caster)[1]).toBe('GET,MOUNTPOINTLIST,caster.example,2101,u,p')
    // The comma would make two fields of the password, so nothing is sent.
    expect(driver.mountpointListCommands({ ...caster, password: 'p,q' })).toEqual([])
  })

  test('1300 bytes of corrections go out in three lines', () => {
    const lines = latin1(new ReplyAdapterBestPos('Generic').wrapCorrections(new Uint8Array(1300))).split(
      '\r\n',
    )
    // 1300 bytes make 2600 hex digits, split as 1024 + 1024 + 552, so a line holds at most 512
    // bytes. The last entry is the empty text after the final line end, in which the pattern finds
    // nothing.
    expect(lines.map((line) => /[0-9A-F]{4,}/.exec(line)?.[0].length)).toEqual([1024, 1024, 552, undefined])
  })
})

test('device information counts the satellite systems and leaves out the verdict', () => {
  const driver = new ReplyAdapterBestPos('Generic')
  const host = recordingHost()
  // Of the five fields, two say ENABLE (spaces around it do not matter) and one DISABLE, hence `2
  // / 3`. The empty field and the closing OK are not counted.
  driver.handleLine(reply('GET,SATELLITESYSTEM,ENABLE,DISABLE, ENABLE ,,OK'), host)
  driver.handleLine(reply('GET,MODE,ROVER,OK'), host)
  driver.handleLine(reply('GET,ANTENNA,AT1,70,40,62,OK'), host)
  const rows = driver.deviceInfoSections().flatMap((section) => section.rows)
  const shown = Object.fromEntries(rows.map((row) => [textIn('en', row.label), row.value]))
  expect(shown).toMatchObject({
    'Satellite Systems': '2 / 3 enabled',
    'Work Mode': 'Rover',
    'Antenna Height': '40 mm',
    'L2 Offset': '',
    Model: 'Generic',
  })
})

test('a session with a receiver: marker, pole calibration, mount points and antenna height', () => {
  const driver = new ReplyAdapterBestPos('Generic')
  const receiver = createReceiver()
  const host = recordingHost()
  // Feeds the driver with what the receiver puts out in one second; the test moves time on by
  // calling it.
  const second = () => driver.feedBytes(outputBytes(receiver.everySecond()), host)
  expect(exchange(driver, receiver, [...driver.startupCommands(), driver.periodicQuery()], host)).toEqual([])
  // The driver adds 0.102 m to the given 1.8 m. The same 1.902 m is what the INS height below lies
  // under 1170.5 m.
  expect(driver.antennaHeightCommand(1.8)).toBe('SET,INS.ANTHEIGHT,1.9020')
  expect(exchange(driver, receiver, [driver.antennaHeightCommand(1.8)!], host)).toEqual([])
  second()
  expect(host.lines.map((line) => line.slice(3, 6))).toEqual(['GGA', 'GST', 'ZDA', 'GSA', 'GSV', 'GSV'])
  expect(host.values).toMatchObject({
    device_serial: 'AT11223344',
    device_firmware: '3.1.4',
    device_ins: { heightM: 1170.5 - 1.902 },
  })

  const marker = 'PPK,MARKER-START,P1,7,BOTTOM,2.000,2,1000'
  // The marker is sent both before and after PPK is enabled, and `exchange` lists it once: the
  // receiver takes it only while PPK is on.
  expect(exchange(driver, receiver, [marker, 'SET,PPK,ENABLE', marker], host)).toEqual([marker])
  // The marker asks for two samples and a second brings one, so two seconds end at sample 2 of 2.
  second()
  second()
  expect(host.values.device_ppk_marker).toMatchObject({
    pointName: 'P1',
    pointNumber: 7,
    sample: 2,
    total: 2,
  })

  const caster = { host: 'caster.example', port: 2101, user: 'u', password: 'p' }
  expect(exchange(driver, receiver, driver.mountpointListCommands(caster), host)).toEqual([])
  expect(host.values.device_mountpoint_list).toBe('NEAREST|TEHRAN|KARAJ')

  expect(exchange(driver, receiver, driver.poleCalibrationStartCommands(1.9), host)).toEqual([])
  second()
  expect(host.values.device_pole_cal).toMatchObject({ kind: 'sample', pointCounts: [10, 0, 0, 0] })
  // One second brought 10 points of the first direction. Twenty more carry the calibration to its
  // end, where the result replaces the sample under the same key.
  for (let i = 0; i < 20; i++) second()
  expect(host.values.device_pole_cal).toMatchObject({ kind: 'result', angles: [0.012, -0.034, 1.57] })
})
