/*
 * Drives the receiver driver from outside, through the same bytes it exchanges with a receiver.
 * Reports are encoded, framed and fed in; a command line is then encoded, and its bytes are
 * unframed and decoded again to compare them with the expected message. Many commands build on
 * settings reported earlier, so a test feeds its reports before it sends. Reports give enum values
 * as numbers, while the decoded messages show them by name.
 */
import { create, fromBinary, type MessageInitShape, toBinary, toJson } from '@bufbuild/protobuf'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { recordingHost } from '../../../../test/recordingHost.ts'
import { raymandFrame, raymandFrameSplitter } from './frames.ts'
import { ApiInputSchema, ApiOutputSchema } from './raymand_pb.ts'
import { RaymandStatusApplier } from './raymandDriver.ts'

type Report = MessageInitShape<typeof ApiOutputSchema>

beforeEach(() => {
  // Months count from 0, so this is 5 March 2025, 14:07:09 UTC. The clock stands still because the
  // names of raw data files contain the time, and because a sent setting outweighs older reports
  // for a limited time.
  vi.useFakeTimers({ now: Date.UTC(2025, 2, 5, 14, 7, 9) })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Feeds the reports in the given order to a new driver, so no state passes from one test to the
 * next.
 */
function driverAfter(...reports: Report[]): RaymandStatusApplier {
  const driver = new RaymandStatusApplier('Generic')
  for (const each of reports) report(driver, each)
  return driver
}

/**
 * Each call gets a host of its own unless the test passes one to see what the driver publishes.
 */
function report(driver: RaymandStatusApplier, message: Report, host = recordingHost()): void {
  driver.feedBytes(raymandFrame(toBinary(ApiOutputSchema, create(ApiOutputSchema, message))), host)
}

/** The message that a command sends, in the names of the API; or what else became of it. */
function send(driver: RaymandStatusApplier, line: string): unknown {
  const encoded = driver.encodeCommand(line)
  // Looks at the first message alone. Any other outcome comes back as its name, so a table of
  // cases can expect "refused" or "nothing-to-do" in place of a message.
  return encoded.outcome === 'send' ? sentMessages(encoded.bytes)[0] : encoded.outcome
}

function sentMessages(bytes: Uint8Array): unknown[] {
  const payloads = raymandFrameSplitter().push(bytes)
  // The JSON form spells enum values by name and writes bytes as base64.
  return payloads.map((payload) => toJson(ApiInputSchema, fromBinary(ApiInputSchema, payload)))
}

/**
 * A receiver in rover mode with something set in every group, so that a command which loses a
 * neighbouring setting shows up.
 */
const rover: Report = {
  gnssConfig: {
    gnssMode: 1,
    pvtFrequency: 5,
    rawObservationFrequency: 1,
    referenceCoords: { latitude: 36, longitude: 50, height: 9 },
    outputPort: { baudrate: 9600, hdtRate: 1 },
    tracking: { excludeSignals: ['GLO', 'GLO_L2', 'BDS_B2', 'GEO_L5'], maxDiffAge: 650, cutOffAngle: 10 },
  },
}
/**
 * The top-level values of the report above as they look when sent back: mode 1 has become its
 * name.
 */
const kept = { gnssMode: 'GNSS_MODE_ROVER', pvtFrequency: 5, rawObservationFrequency: 1 }

describe('commands that need no report', () => {
  // Some values are not passed on as written: a list limit of 80 is cut to 50, and "ppk:stop"
  // sends the rate -1 whatever rate the line names. In "kv_put" only the first "|" separates, so
  // the stored value may contain more of them.
  const cases: [line: string, message: unknown][] = [
    ['heartbeat', { heartbeat: {} }],
    ['reset_rtk', { resetRtk: {} }],
    ['imucal', { imuStartCalibration: {} }],
    ['kv_get:1001', { kvStoreGet: { keys: [1001] } }],
    ['kv_put:1001|STATIC|x', { kvStorePut: { key: 1001, value: 'STATIC|x' } }],
    ['system:reset-factory', { systemCommand: 'reset-factory' }],
    ['lowstorage:false', { deleteOnLowStorage: false }],
    ['linktype:3', { linkType: 'LINK_TYPE_NTRIP_CASTER' }],
    ['rtcm_source:radio', { rtcmSourceConfig: { source: 'RTCM_SOURCE_RADIO' } }],
    ['sim:4g', { simConfig: { networkMode: 'SIM_NETWORK_MODE_4G' } }],
    ['casters:off', 'nothing-to-do'],
    [
      'wifi:sta|Site|secret',
      { wifiConfig: { mode: 'WIFI_MODE_STATION', station: { ssid: 'Site', psk: 'secret', dhcp: true } } },
    ],
    ['net:refresh|eth0', { networkConfig: { interfaceName: 'eth0', action: 'REFRESH' } }],
    [
      'ftplog:host|21|u|p|/',
      { dataLoggingFtpConfig: { server: 'host', port: 21, user: 'u', pass: 'p', path: '/' } },
    ],
    ['logfiles:list:dir=ppk,limit=80', { logFilesRequest: { dir: 'ppk', limit: 50 } }],
    ['logfiles:page:0', { logFilesRequestPage: { pageIndex: 0 } }],
    [
      'logfiles:op:path=ppk/a.bin,sd=1,export=1,delete=1',
      {
        doLogFileOperations: {
          operations: [{ file: { sdcard: true, path: 'ppk/a.bin' }, export: true, delete: true }],
        },
      },
    ],
    ['ppk:arm:-1.0', { ppkConfig: { rate: -1 } }],
    [
      'ppk:start:type=static,rate=1.0,file=a.bin,mid=7,mname=P1',
      { ppkConfig: { filename: 'a.bin', rate: 1, marker: { id: 7, name: 'P1' } } },
    ],
    ['ppk:stop:type=static,rate=1.0,file=a.bin', { ppkConfig: { filename: 'a.bin', rate: -1, marker: {} } }],
    [
      'outstream:1|:5000|1|1',
      {
        outputStreamsConfig: {
          outputStreams: [
            { addr: ':5000', outputType: 'OUTPUT_STREAM_TYPE_TCP_SERVER', rtcm3Ids: [-1], enabled: true },
          ],
        },
      },
    ],
  ]
  test.each(cases)('%s', (line, message) => {
    expect(send(driverAfter(), line)).toEqual(message)
  })
})

// Mostly values just outside their range, missing parts, and names that contain a separator.
// "linktype:toString" makes sure that a property inherited by every object does not pass for a
// known word, and the last line is too long for a frame.
test.each([
  'GET,ALL',
  'heartbeat ',
  'linktype:0',
  'linktype:toString',
  'cutoff:91',
  'cutoff:-1',
  'cutoff:',
  'diffage:0',
  'constel:GPS,SUN',
  'base:lat=35,lon=51',
  'base:id=4096',
  'base:outport=off,outbaud=9600',
  'serialout:9600',
  'serialout:115200,gga=3',
  'radio:spacing=5000',
  'radio:fec=yes',
  'logfiles:list:limit=0',
  'logfiles:op:path=a',
  'caster:host|||',
  'devntrip:host|mount|us|er|pass',
  'ppk:arm:0',
  'ppkmark: ',
  'ppkmark:P1',
  'ppkmarkend',
  'syslog:99999999999',
  `system:${'x'.repeat(8000)}`,
])('refuses %.40s', (line) => {
  // The driver has its settings here, so a refused "cutoff:91" is due to the value and not to a
  // missing report.
  expect(send(driverAfter(rover), line)).toBe('refused')
})

test('settings wait for the report that they change, and say so', () => {
  for (const line of ['cutoff:5', 'antenna:1.8', 'outstreamdel:x']) {
    // Calls the encoder directly, because the helper would drop the reason that the user gets to
    // see.
    expect(driverAfter().encodeCommand(line)).toMatchObject({
      outcome: 'refused',
      reason: { en: 'The receiver has not reported its settings yet' },
    })
  }
})

describe('settings of the receiver change only in what the command names', () => {
  // The same values as in the rover report; each case spreads them and overrides what its command
  // may change.
  const tracking = { excludeSignals: ['GLO', 'GLO_L2', 'BDS_B2', 'GEO_L5'], maxDiffAge: 650, cutOffAngle: 10 }
  const coords = { latitude: 36, longitude: 50, height: 9 }
  const port = { baudrate: 9600, hdtRate: 1 }
  // Some commands touch more than the value they name. Choosing the automatic source brings the
  // age limit from 650 to 30; choosing SBAS brings it to 600 and takes GEO_L5 off the excluded
  // signals. "constel:QZS" replaces GLO and GLO_L2 with QZS but leaves the entries BDS_B2 and
  // GEO_L5 alone.
  const cases: [line: string, config: object][] = [
    [
      'cutoff:0',
      { ...kept, referenceCoords: coords, outputPort: port, tracking: { ...tracking, cutOffAngle: 0 } },
    ],
    ['diffsrc:auto', { tracking: { ...tracking, preferredDiffSource: 'DIFF_SOURCE_AUTO', maxDiffAge: 30 } }],
    [
      'diffsrc:sbas',
      {
        tracking: {
          excludeSignals: ['GLO', 'GLO_L2', 'BDS_B2'],
          maxDiffAge: 600,
          cutOffAngle: 10,
          preferredDiffSource: 'DIFF_SOURCE_SBAS',
        },
      },
    ],
    ['constel:QZS', { tracking: { ...tracking, excludeSignals: ['BDS_B2', 'GEO_L5', 'QZS'] } }],
    ['obsfreq:5', { rawObservationFrequency: 5 }],
    [
      'serialout:115200,gga=1,zda=0,rmc=0,gst=0.2,rtcm=false',
      {
        outputPort: {
          ...port,
          baudrate: 115200,
          ggaRate: 1,
          zdaRate: 0,
          rmcRate: 0,
          gstRate: expect.closeTo(0.2, 6),
          rtcm3: false,
        },
      },
    ],
    [
      'base:name=BS1,id=12,lat=35.6997,lon=51.3381,alt=1180.0,rtcmgen=3,outport=off',
      {
        ...kept,
        gnssMode: 'GNSS_MODE_BASE',
        baseName: 'BS1',
        baseId: 12,
        rtcmGen: 'RTCM_GEN_RTCM3_FULL_GNSS',
        referenceCoords: { latitude: 35.6997, longitude: 51.3381, height: 1180 },
        tracking,
      },
    ],
  ]
  test.each(cases)('%s', (line, config) => {
    // Top-level settings that a case does not name are ignored, but a group that it names must
    // match in full, so a lost or added tracking value fails.
    expect(send(driverAfter(rover), line)).toEqual({ gnssConfig: expect.objectContaining(config) })
  })

  test('a base without a position forgets that of its last place', () => {
    // The report holds 36, 50 and 9 as coordinates. Sent along, they would make the base give out
    // corrections for a place where it no longer stands.
    expect(send(driverAfter(rover), 'base:rtcmgen=1')).not.toHaveProperty('gnssConfig.referenceCoords')
  })

  test('the rate that is set already needs no command', () => {
    expect(send(driverAfter(rover), 'obsfreq:1')).toBe('nothing-to-do')
  })
})

// A command sends the whole group of settings, so it must start from what was sent last and not
// from a report that is already out of date.
test('commands in a row build on each other while their reports are on the way', () => {
  const driver = driverAfter({ gnssConfig: { gnssMode: 2, tracking: { cutOffAngle: 5 } } })
  // Encoding alone makes the driver remember the change; the bytes are not needed here.
  driver.encodeCommand('gnssmode:rover')
  driver.encodeCommand('cutoff:15')
  // This report knows the new mode but still has the old cut-off angle of 5. Taken at its word,
  // the next command would undo the 15.
  report(driver, { gnssConfig: { gnssMode: 1, tracking: { cutOffAngle: 5 } } })
  expect(send(driver, 'diffage:30')).toEqual({
    gnssConfig: { gnssMode: 'GNSS_MODE_ROVER', tracking: { cutOffAngle: 15, maxDiffAge: 30 } },
  })
  // After two seconds the receiver's word counts again, so 20 replaces the remembered 15.
  vi.advanceTimersByTime(2000)
  report(driver, { gnssConfig: { gnssMode: 1, tracking: { cutOffAngle: 20 } } })
  expect(send(driver, 'diffage:60')).toMatchObject({
    gnssConfig: { tracking: { cutOffAngle: 20, maxDiffAge: 60 } },
  })
})

test('the antenna height goes with the offset that the receiver reported', () => {
  // 0.0625 is a sixteenth and exact in binary, so it survives the encoding unchanged and can be
  // compared directly.
  const driver = driverAfter({
    antennaParams: { antennaType: 2, levelArpHeight: 2, apcOffset: 0.0625, name: 'X' },
  })
  // The driver writes the command line itself and then encodes it. Type and offset come back from
  // the report, the name does not.
  expect(send(driver, driver.antennaHeightCommand(1.5)!)).toEqual({
    antennaParams: { antennaType: 'ANTENNA_TYPE_EXTERNAL', levelArpHeight: 1.5, apcOffset: 0.0625 },
  })
  // A height of 0 gives no command, and a whole number is written with one decimal.
  expect([driver.antennaHeightCommand(0), driver.antennaHeightCommand(2)]).toEqual([undefined, 'antenna:2.0'])
})

describe('radio', () => {
  // Spacing 2 is the 2500 and protocol 3 the SOUTH of the expected messages.
  const satel: Report = {
    deviceInfo: { radioModule: 1 },
    radioConfig: { spacing: 2, fec: true, geoProtocol: 3 },
  }
  // What a line leaves out comes from the report: without "spacing" it stays 2500. The unknown
  // protocol 99 is sent as INVALID and not refused, and switching the radio off keeps its other
  // settings.
  const cases: [line: string, config: object][] = [
    [
      'radio:txmode=1,rx=434.8125,tx=434.8125,spacing=1250,bwopt=false,proto=1,fec=true,power=true',
      {
        mode: 'RADIO_OPERATION_MODE_RX_TX',
        frequencyTx: 434.8125,
        frequencyRx: 434.8125,
        spacing: 'RADIO_SPACING_1250',
        fec: true,
        satelProtocol: 'RADIO_SATEL_PROTOCOL_SATELLINE_3AS',
        geoProtocol: 'RADIO_GEO_PROTOCOL_SOUTH',
        highPower: true,
        bandwidthOptimization: false,
      },
    ],
    [
      'radio:rx=444.0,repeat=1,fec=false,proto=99',
      {
        mode: 'RADIO_OPERATION_MODE_REPEATER',
        frequencyRx: 444,
        spacing: 'RADIO_SPACING_2500',
        fec: false,
        satelProtocol: 'RADIO_SATEL_PROTOCOL_INVALID',
        geoProtocol: 'RADIO_GEO_PROTOCOL_SOUTH',
      },
    ],
    [
      'radiooff',
      {
        mode: 'RADIO_OPERATION_MODE_OFF',
        spacing: 'RADIO_SPACING_2500',
        fec: true,
        geoProtocol: 'RADIO_GEO_PROTOCOL_SOUTH',
      },
    ],
  ]
  test.each(cases)('%s', (line, radioConfig) => {
    expect(send(driverAfter(satel), line)).toEqual({ radioConfig })
  })
})

test('a new caster takes the place of the automatic one and is the only one that is on', () => {
  // The automatic entry stands in the middle, so the test can tell replacing it from appending at
  // the end.
  const driver = driverAfter({
    ntripCastersConfig: { profiles: [{ mount: 'B', enabled: true }, { mount: 'AUTO1' }, { mount: 'A' }] },
  })
  // The new entry takes the second place and B is switched off. The old A stays in the list
  // although its mount point has the same name.
  expect(send(driver, 'caster:host:2101|A|u|p')).toEqual({
    ntripCastersConfig: {
      profiles: [
        { mount: 'B', enabled: false },
        { addr: 'host:2101', mount: 'A', user: 'u', pass: 'p', enabled: true },
        { mount: 'A', enabled: false },
      ],
    },
  })
  // No report has come since the command, so the answer rests on what the driver sent.
  expect(driver.activeCasterUpload()).toEqual({ address: 'host:2101', mountpoint: 'A' })
})

test('the serial port of the iRo G3B is one of its output streams', () => {
  const driver = driverAfter({ deviceInfo: { serialNumber: '0001' } })
  // No serial stream is known yet, so there is nothing to switch off.
  expect(send(driver, 'serialout:off')).toBe('nothing-to-do')
  report(driver, { outputStreamsConfig: { outputStreams: [{ addr: ':1', outputType: 1 }] } })
  // The stream that was reported first must stay in front. Arrays have to match in length here, so
  // exactly one stream is added, with the baud rate as part of its address.
  expect(send(driver, 'serialout:19200,gga=5')).toMatchObject({
    outputStreamsConfig: {
      outputStreams: [
        { addr: ':1' },
        {
          addr: 'A:19200',
          outputType: 'OUTPUT_STREAM_TYPE_SERIAL',
          enabled: true,
          ggaRate: 5,
          rtcm3Ids: [-1],
        },
      ],
    },
  })
})

test('marking a point begins a raw data file, which in static mode ends with the point', () => {
  // The serial number goes into the file name, and the value under key 1001 puts the driver in
  // static mode.
  const driver = driverAfter(
    { deviceInfo: { serialNumber: 'SN-00123456' }, gnssConfig: { gnssMode: 1 } },
    { kvStore: { pairs: { 1001: 'STATIC' } } },
  )
  // The last four digits of the serial number, the year, the day of the year and the time: 3456,
  // 2025, 064 (31 + 28 + 5) and 140709.
  const filename = '34562025064140709.bin'
  expect(send(driver, 'ppkmark:P 1')).toEqual({
    ppkConfig: { filename, rate: 1, marker: { id: -1, name: 'P 1' } },
  })
  // The rate -1 ends the recording, under the name with which it began.
  expect(send(driver, 'ppkmarkend')).toEqual({ ppkConfig: { filename, rate: -1 } })
  // Nothing is being recorded any more, so there is no point left to end.
  expect(send(driver, 'ppkmarkend')).toBe('refused')
})

test('mount points come from the first new list after the question', () => {
  const host = recordingHost()
  const published = vi.spyOn(host, 'setDeviceStateValue')
  // The host is told other values as well, so the calls are filtered by key.
  const lists = () =>
    published.mock.calls.filter(([key]) => key === 'device_mountpoint_list').map(([, list]) => list)
  const driver = driverAfter()
  // In this test state 2 comes between the question and its answer, and state 4 comes with the
  // table.
  const status = (ntripState: 2 | 4, sourceTable: string) =>
    report(driver, { rtcmSourceStatus: { ntripState, sourceTable } }, host)
  // The second of the returned command lines is the one that puts the question.
  const ask = () =>
    send(driver, driver.mountpointListCommands({ host: 'h', port: 1, user: '', password: '' })[1])

  // A table that was there before the question must not be taken for its answer.
  status(4, 'OLD')
  expect(ask()).toMatchObject({
    rtcmSourceConfig: { source: 'RTCM_SOURCE_NTRIP', ntripProfile: { addr: 'h:1' } },
  })
  status(2, 'OLD')
  // An empty table is no answer either; the driver goes on waiting.
  status(4, '')
  expect(lists()).toEqual([])
  status(4, 'A; B ;;C')
  // The answer is published once, with names trimmed and empty ones left out, however often the
  // receiver repeats it.
  status(4, 'A; B ;;C')
  expect(lists()).toEqual(['A|B|C'])
  // Asked again, the same table in state 4 may still be the old one. It counts once state 2 has
  // been seen in between.
  ask()
  status(4, 'A; B ;;C')
  expect(lists()).toHaveLength(1)
  status(2, 'A; B ;;C')
  status(4, 'A; B ;;C')
  expect(lists()).toHaveLength(2)
})

test('rover set-up', () => {
  const driver = driverAfter({
    deviceInfo: { simModule: 1, radioModule: 1 },
    simConfig: { networkMode: 3 },
    ntripCastersConfig: { profiles: [{ enabled: true }] },
  })
  // A delay of 0 adds no "diffage" line, which would be refused with that value.
  const settings = {
    cutoffDeg: 10,
    diffDelayS: 0,
    ppkRecording: false,
    radioFrequencyMhz: 444,
    radioProtocol: 2,
  }
  // The order is part of the expectation. With the radio as source, the casters and the SIM are
  // switched off at the end.
  expect(driver.roverSettingsCommands({ ...settings, datalink: 'internalRadio' })).toEqual([
    'gnssmode:rover',
    'cutoff:10',
    'radio:rx=444.0,proto=2',
    'rtcm_source:radio',
    'casters:off',
    'sim:off',
  ])
  // Here the SIM is left as it is, since the receiver needs its own internet connection.
  expect(driver.roverSettingsCommands({ ...settings, datalink: 'deviceInternet' })).toEqual([
    'gnssmode:rover',
    'cutoff:10',
    'casters:off',
  ])
})

test('corrections go out in pieces of 128 bytes', () => {
  const corrections = Uint8Array.from({ length: 200 }, (_, i) => i)
  // All pieces come back in one run of bytes, each in its own frame, and the splitter takes them
  // apart again.
  const pieces = sentMessages(new RaymandStatusApplier('').wrapCorrections(corrections)) as {
    rtcmData: string
  }[]
  // 200 bytes make one full piece of 128 and a rest of 72; base64 is undone first, as its text is
  // longer than the data.
  expect(pieces.map(({ rtcmData }) => Buffer.from(rtcmData, 'base64').length)).toEqual([128, 72])
})
