/*
 * Feeds the driver with encoded reports and checks what reaches the app: device state values, NMEA
 * sentences and poll commands. Tests of the driver get their own instance and recording host from
 * link(), whose receive() packs reports into real frames, so that splitter, decoder and status
 * code all run. Time is a fake clock that starts at one fixed moment; tests that need silence or a
 * later sentence move it by hand.
 */
import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../../test/receiverSession.ts'
import { noiseBytes, recordingHost } from '../../../../test/recordingHost.ts'
import { settingSet } from '../../../app/settings.ts'
import { raymandFrame } from './frames.ts'
import { toIrgd2010 } from './position.ts'
import { productionDate } from './productionDate.ts'
import { ApiOutputSchema } from './raymand_pb.ts'
import { RaymandStatusApplier } from './raymandDriver.ts'

type Report = MessageInitShape<typeof ApiOutputSchema>

/**
 * Months count from 0 here, so this is 5 March 2025, 14:07:09.250 UTC; sentences stamped by the
 * clock read 140709.25.
 */
const now = Date.UTC(2025, 2, 5, 14, 7, 9, 250)

beforeEach(() => {
  vi.useFakeTimers({ now })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * values gathers the latest value of each key across the whole test, while lines, published and
 * valuesOf cover just the last receive call. A test that counts how often a key was sent must
 * therefore put the reports concerned into one call.
 */
function link() {
  const driver = new RaymandStatusApplier('Generic')
  const host = recordingHost()
  const { values, lines } = host
  const published = vi.spyOn(host, 'setDeviceStateValue')
  /** Forgets the sentences and events of the reports before. */
  const receive = (...reports: Report[]) => {
    published.mockClear()
    lines.length = 0
    for (const report of reports) {
      driver.feedBytes(raymandFrame(toBinary(ApiOutputSchema, create(ApiOutputSchema, report))), host)
    }
  }
  const valuesOf = (key: string) =>
    published.mock.calls.filter(([name]) => name === key).map(([, value]) => value)
  return { driver, host, values, lines, published, receive, valuesOf }
}

/** Sentences without "$" and checksum. */
const bodies = (lines: string[]) => lines.map((line) => line.slice(1, -3))

/**
 * Longitude is negative, so sentences carry W: 35.5 becomes 3530 N and 51.25 becomes 05115 W,
 * degrees followed by minutes.
 */
const tehran = { latitude: 35.5, longitude: -51.25, height: 1200 }
const ownGga = '$GPGGA,140709.00,3530.0,N,05115.0,W,4,12,0.7,1210.0,M,-9.5,M,1,12*60'
/**
 * Together the two heights put the antenna 1.8625 m above the mark.
 */
const antenna = { levelArpHeight: 1.8, apcOffset: 0.0625 }

describe('reports become live values', () => {
  // Each row runs on a fresh link with its reports applied in order, so a row with two reports
  // shows what the second does to the first. In 'tracking settings' the second lacks a cutoff
  // angle and a port, and the expected values are 0: a new configuration replaces the old one
  // whole. Byte counts are shown in units of 1024: 32,212,254,720 is 30.0 GB and 52,428,800 is 50
  // MB.
  const cases: [title: string, reports: Report[], values: Record<string, unknown>][] = [
    [
      'receiver, model and modules',
      [
        {
          deviceInfo: {
            serialNumber: 'RM-R3-H8',
            partNumber: 'RM-000312',
            firmwareVersion: '2025.9',
            productionDate: ' 14020101',
            storageTotal: 32_212_254_720n,
            sdcardTotal: 0n,
            l1Offset: 0.1,
            l2Offset: 0.25,
            radioModule: 2,
            gnssModule: { moduleType: 2, firmwareVersion: '6.1' },
          },
        },
      ],
      {
        device_serial: 'RM-R3-H8',
        device_firmware: '2025.9',
        device_model: 'RayMax-Pro',
        device_manufacture_date: '2023-03-21',
        device_modules:
          'GNSS=UNICORE|GNSS firmware=6.1|Radio=GEO TRM201|SIM=None|IMU=None|Storage=30.0 GB|SD card=0.0 GB',
        device_antenna: 'RAYMAND,0,0,0.1,0.25',
        device_antenna_mm: { name: 'RAYMAND', lowerOffsetMm: 0, upperOffsetMm: 100, upperOffsetL2Mm: 250 },
      },
    ],
    [
      'a model by the sixth character',
      [{ deviceInfo: { serialNumber: '12345P' } }],
      { device_model: 'RayVision' },
    ],
    ['the antenna height as it was sent', [{ antennaParams: antenna }], { device_antenna_height: 1.8 }],
    [
      'health, and sizes beyond 32 bits',
      [
        { deviceInfo: { sdcardTotal: 64_000_000_000n } },
        {
          deviceStatus: {
            temperature: 41.25,
            voltage: 7.9,
            battery: 50,
            current: -0.5,
            batteryExternal: true,
            storageAvailable: 8_589_934_592n,
            sdcardAvailable: 52_428_800n,
            cpuUsage: 12,
            memoryFree: 60.6,
            uptimeSecs: 3725,
          },
        },
        { updateStatus: { error: 3 } },
      ],
      {
        device_battery_pct: 79,
        device_battery_charging: true,
        device_health:
          'Temperature=41.3 °C|Battery voltage=7.90 V|Current=-0.50 A (discharging)|Internal storage free=8.0 GB|' +
          'SD card free=50 MB|CPU=12.0 %|Memory free=61 %|Uptime=1 h 2 min|Firmware update=Failed: no space',
      },
    ],
    [
      'the battery by its voltage',
      [{ deviceStatus: { voltage: 6.9, battery: 90 } }],
      { device_battery_pct: 17 },
    ],
    [
      'the reported battery near it',
      [{ deviceStatus: { voltage: 7.05, battery: 35 } }],
      { device_battery_pct: 35 },
    ],
    [
      'tracking settings',
      [
        {
          gnssConfig: {
            gnssMode: 2,
            tracking: { excludeSignals: ['GLO', 'GPS_L5', 'BDS'], cutOffAngle: 10, preferredDiffSource: 2 },
            outputPort: { baudrate: 115200, ggaRate: 0.2, rtcm3: true },
          },
        },
        {
          gnssConfig: {
            tracking: { excludeSignals: ['GLO', 'BDS'], maxDiffAge: 60, preferredDiffSource: 2 },
          },
        },
      ],
      {
        device_work_mode: 'BASE',
        device_constellations_off: 'GLO,BDS',
        device_cutoff_angle: 0,
        device_diff_delay: 60,
        device_diff_source: 'LBAND',
        device_serial_baud: 0,
      },
    ],
    [
      'a serial port that is an output stream',
      [
        { deviceInfo: { serialNumber: '0001' } },
        {
          outputStreamsConfig: {
            outputStreams: [{ outputType: 5, addr: 'A:9600', enabled: true, gstRate: 0.2 }],
          },
        },
      ],
      {
        device_model: 'iRo G3B',
        device_serial_out: { enabled: true, baud: 9600, ggaS: 0, zdaS: 0, rmcS: 0, gstS: 0.2, rtcm3: false },
      },
    ],
    [
      'radio settings, once the module is known',
      [
        { radioConfig: { mode: 1, frequencyRx: 434.8125, spacing: 1, satelProtocol: 4, highPower: false } },
        { deviceInfo: { radioModule: 1 } },
      ],
      {
        device_radio_config: {
          mode: 'RADIO_OPERATION_MODE_REPEATER',
          rxMhz: 434.8125,
          txMhz: undefined,
          spacing: 1250,
          fec: false,
          protocol: 4,
          highPower: false,
        },
      },
    ],
    [
      'the enabled caster, steady for long',
      [
        { ntripCastersConfig: { profiles: [{}, { enabled: true }] } },
        { ntripCastersStatus: { statusList: [{ state: 1 }, { state: 3, stateSecs: 500, error: ' none ' }] } },
      ],
      { device_caster_status: 'CONNECTED', device_caster_state_secs: 130, device_caster_error: 'none' },
    ],
    [
      'a modem that is switched off again',
      [
        { simStatus: { powerState: 541, inserted: true, rssi: 20, accessTechnology: '"LTE"' } },
        { simStatus: { powerState: 999 as never } },
      ],
      {
        device_sim_power_state: 'STATE_999',
        device_sim_inserted: '',
        device_sim_rssi: '',
        device_sim_tech: '',
      },
    ],
    [
      'corrections of the receiver itself',
      [
        { rtcmSourceStatus: { ntripState: 3, rtcmCount: { 1004: 0 } } },
        { rtcmSourceStatus: { ntripState: 3, rtcmCount: { 1004: 2, 1006: 1 } } },
      ],
      { device_rover_ntrip_state: 'RECEIVING', device_corr_ack: 3 },
    ],
    ['a base datalink that is none', [{ linkType: 0 }], { device_base_link_type: '' }],
    ['false values that were reported', [{ deleteOnLowStorage: false }], { device_low_storage: false }],
    [
      'log files and a running operation',
      [
        {
          logFilesResponse: {
            request: { dir: 'ppk' },
            files: [
              { path: 'a.bin', size: 5, lastModified: BigInt(now) },
              { path: 'b', lastModified: 2n ** 60n },
            ],
            pageTotal: 1,
          },
          logFileOperationsStatus: { currentOperation: { file: { path: 'a.bin' } }, progress: 40, error: 2 },
        },
      ],
      {
        device_log_files: {
          files: [
            { path: 'a.bin', sizeBytes: 5, onSdCard: false, modifiedMs: now },
            { path: 'b', sizeBytes: 0, onSdCard: false, modifiedMs: undefined },
          ],
          pageIndex: 0,
          pageTotal: 1,
          totalFiles: 0,
          directory: 'ppk',
        },
        device_log_file_op: {
          busy: true,
          percent: 40,
          error: 'LOG_FILE_OPERATIONS_ERROR_NOT_PLUGGED',
          path: 'a.bin',
        },
      },
    ],
  ]
  test.each(cases)('%s', (_title, reports, expected) => {
    const { receive, values } = link()
    receive(...reports)
    // toMatchObject checks the listed keys and ignores others, so a row proves nothing about
    // values it doesn't name.
    expect(values).toMatchObject(expected)
  })
})

test('the newest fault comes first, with the notices before the errors', () => {
  const { receive, values } = link()
  // 4242 is a code without a known message, and the empty event must leave no entry. Errors are
  // taken in before events and newer entries go on top, which gives ready, booted, 4242, 9634.
  receive({ errors: [9634, 4242 as never], systemEvents: ['booted', ''] }, { systemEvents: ['ready'] })
  expect(values.device_faults).toEqual([
    { timeMs: now, message: 'ready', isError: false },
    { timeMs: now, message: 'booted', isError: false },
    { timeMs: now, message: 'Unknown firmware error (4242)', isError: true, code: 4242 },
    { timeMs: now, message: 'Could not load the GNSS configuration', isError: true, code: 9634 },
  ])
  // Sixty equal errors fill the list to its limit of 50, so repeats are not merged.
  receive({ errors: Array.from({ length: 60 }, () => 9635) })
  expect(values.device_faults).toHaveLength(50)
})

test('radio traffic counts from the second report on', () => {
  const { receive, values, published } = link()
  // Five billion exceeds 32 bits, and the first total has nothing to be compared with, so no byte
  // count may be published yet.
  receive({ radioStatus: { totalTransmitted: 5_000_000_000n } })
  expect(published.mock.calls).toEqual([
    ['device_corr_tx_total', 5_000_000_000],
    ['device_radio_activity', 'WAITING'],
  ])
  receive({ radioStatus: { totalTransmitted: 5_000_000_500n } })
  expect(values).toMatchObject({ device_corr_tx_bytes: 500, device_radio_activity: 'SENDING' })
})

describe('raw data', () => {
  test('recording begins with its first report and ends with five seconds of silence', () => {
    const { receive, values } = link()
    receive({ ppkStatus: { filesize: 5_000_000_000n, markerEpochCount: 7, error: 1 } })
    expect(values).toMatchObject({
      device_recording: true,
      device_record_status: 'PPK_ERROR_NO_SPACE',
      device_static_raw: { sizeBytes: 5_000_000_000, epochs: 7 },
    })
    // Six seconds exceed the limit of 5000 ms. The message that follows says nothing about
    // recording; it gives the driver an occasion to compare the times.
    vi.advanceTimersByTime(6000)
    receive({ msgid: 1n })
    expect(values).toMatchObject({ device_recording: false, device_static_raw: '' })
  })

  test('a late report after the recording was switched off changes nothing', () => {
    const { receive, values } = link()
    // A rate of -1 marks the recording as switched off, so the status after it is ignored even
    // though it is the first one.
    receive({ ppkConfig: { filename: 'a.bin', rate: -1 } }, { ppkStatus: { filesize: 5n } })
    expect(values).toMatchObject({ device_ppk: false, device_recording: false })
  })

  test('a rover set to record is ready for markers once its serial number is known', () => {
    const { receive, values, valuesOf } = link()
    // Rover mode and a STATIC raw log mode, stored under key 1001, are two of the three
    // conditions; the serial number is still missing.
    receive({ gnssConfig: { gnssMode: 1 } }, { kvStore: { pairs: { 1001: 'STATIC' } } })
    expect(values.device_ppk_marker_ready).toBe(false)
    // The second, equal report must not publish the value again, hence a single true.
    receive({ deviceInfo: { serialNumber: '12' } }, { deviceInfo: { serialNumber: '12' } })
    expect(valuesOf('device_ppk_marker_ready')).toEqual([true])
  })
})

describe('position', () => {
  const fixed = { navMode: 5, satsUsed: 9, hdop: 0.8, diffAge: 2, baseId: 12, hrms: 0.02 } as const

  test('the own GGA goes on; while it stays out, a survey mark becomes one with the antenna above the mark', () => {
    const { receive, lines } = link()
    // Before a status and an antenna height were reported, the mark gives no sentence.
    receive({ surveyMark: { coords: tehran } })
    expect(lines).toEqual([])
    receive(
      { antennaParams: antenna },
      { gga: `${ownGga}\r\n`, gnssStatus: fixed, surveyMark: { coords: tehran } },
    )
    // The line break after the receiver's sentence is gone. The mark in the same report adds no
    // GGA of its own, and hrms 0.02 is split over two axes as 0.02 / √2 = 0.0141.
    expect(lines[0]).toBe(ownGga)
    expect(bodies(lines.slice(1))).toEqual(['GNGST,140709.25,,,,,0.0141,0.0141,0.0000'])
    receive({ surveyMark: { coords: tehran } })
    expect(lines).toEqual([])
    // After three seconds without a GGA from the receiver the mark is used: 1200 + 1.8625 - (-9.5)
    // = 1211.3625 m, stamped 140712.25.
    vi.advanceTimersByTime(3000)
    receive({ surveyMark: { coords: tehran } })
    expect(bodies(lines)).toEqual([
      'GNGGA,140712.25,3530.0000000,N,05115.0000000,W,4,09,0.80,1211.3625,M,-9.5000,M,2,0012',
    ])
  })

  test('positions without a base move to the national frame when the user wants it', async () => {
    useSilentEngine()
    await settingSet('raymand_irgd2010_non_rtk', true)
    await settingSet('raymand_accuracy_2sigma', true)
    const { receive, lines } = link()
    const mark = { surveyMark: { coords: { latitude: 35.7, longitude: 51.4, height: 1200 }, unixMs: 1000n } }
    // The source ATLAS counts as one without a base, which makes the shift apply; the GGA supplies
    // the geoid separation of -9.5.
    receive(
      { antennaParams: {} },
      { gga: ownGga, gnssStatus: { ...fixed, rtkstat: '$RTKSTAT,1,ATLAS,3,(1)*00' } },
    )
    // The receiver's sentence is held back and the shifted mark takes its place: 1199.5631 + 9.5 =
    // 1209.0631 m, with the time from unixMs, one second after midnight.
    receive({ gga: ownGga, ...mark })
    expect(bodies(lines)).toEqual([
      'GNGGA,000001.00,3541.9995005,N,05123.9993531,E,4,09,0.80,1209.0631,M,-9.5000,M,2,0012',
    ])
    // With RTK the position passes unshifted. Two sigma doubles hrms: 0.04 / √2 = 0.0283.
    receive({ gnssStatus: { ...fixed, rtkstat: 'RTKSTAT,1,RTK' } }, { gga: ownGga, ...mark })
    expect(bodies(lines)).toEqual(['GNGST,140709.25,,,,,0.0283,0.0283,0.0000', ownGga.slice(1, -3)])
    // Settings outlast a test, so both are set back to undefined for the tests that follow.
    await settingSet('raymand_irgd2010_non_rtk', undefined)
    await settingSet('raymand_accuracy_2sigma', undefined)
  })

  test('known point of the national frame', () => {
    const { latDeg, lonDeg, heightM } = toIrgd2010({ latDeg: 35.7, lonDeg: 51.4, heightM: 1200 })
    expect(latDeg).toBeCloseTo(35.6999916742, 9)
    expect(lonDeg).toBeCloseTo(51.3999892183, 9)
    expect(heightM).toBeCloseTo(1199.5631, 3)
  })

  test('the base is told once, its distance with every status', () => {
    const { receive, values, valuesOf } = link()
    const base = { latitude: 35.51, longitude: -51.25, height: 1200 }
    const status = { ...fixed, baseCoords: base, diffFormat: 'RTCM3' }
    receive({ surveyMark: { coords: tehran } }, { gnssStatus: status }, { gnssStatus: status })
    expect(valuesOf('device_ref_station')).toHaveLength(1)
    expect(values.device_ref_station).toEqual({
      latDeg: 35.51,
      lonDeg: -51.25,
      heightM: 1200,
      id: '12',
      format: 'RTCM3',
    })
    expect(values.device_baseline_info).toMatchObject({
      baseId: 12,
      correctionAgeS: 2,
      lengthM: expect.closeTo(1109.7, 1),
    })
    // Coordinates that are all zero mean that there is no base, and the distance goes with it.
    receive({ gnssStatus: { ...fixed, baseCoords: {} } })
    expect(values.device_baseline_info).toMatchObject({ base: undefined, lengthM: undefined })
  })

  test('satellites become GSV and GSA sentences and a table of signal strengths', () => {
    const { receive, lines, values } = link()
    const gps = (prn: number, used = false) => ({
      system: 1 as const,
      prn,
      elevationAngle: 5,
      azimuth: 7,
      used,
    })
    receive({
      gnssStatus: {
        pdop: 1.25,
        hdop: 0.5,
        vdop: 1,
        satellites: [
          {
            ...gps(2, true),
            signals: [
              { signal: 801, cn0: 44 },
              { signal: 1, cn0: 46 },
            ],
          },
          { system: 2, prn: 3, elevationAngle: 60, azimuth: 120, signals: [{ signal: 9, cn0: 40 }] },
          ...[4, 5, 6, 7].map((prn) => gps(prn)),
          { system: 6, prn: 88, used: true },
          { system: 99, prn: 1 },
        ],
      },
    })
    // Four satellites fit in a sentence, so the six under GP need two. Number 3 of system 2
    // appears as 67 (+64), number 88 of system 6 as 120 (+32), and the one of system 99 is left
    // out. GSA names the two used ones, 02 and 120.
    expect(bodies(lines)).toEqual([
      'GPGSV,2,1,06,02,05,007,46,04,05,007,,05,05,007,,06,05,007,',
      'GPGSV,2,2,06,07,05,007,,120,00,000,',
      'GLGSV,1,1,01,67,60,120,40',
      'GNGSA,A,3,02,120,,,,,,,,,,,1.25,0.50,1.00',
    ])
    // Satellite 2 has 46 in its GSV sentence but 44 here, the value of signal 801.
    expect(values.device_snr_table).toEqual({
      satellites: [{ talker: 'GP', prn: 2, snr: { L1: 44 } }],
      receivedMs: now,
    })
  })

  // The input is the same for each row, roll 2 and pitch 3. The first three firmware names leave
  // it alone; the older ones turn the axes by serial number: H7 gives (3, -2), R4 gives (-2, -3).
  // 2025.9 has to count as older than 2025.13, which a comparison as text would get wrong.
  const tilts: [firmware: string, serial: string, rollDeg: number, pitchDeg: number][] = [
    ['2025.13', 'H7', 2, 3],
    ['25.14', '', 2, 3],
    ['dev-5', '', 2, 3],
    ['2025.12.9', 'RM-H7', 3, -2],
    ['2025.9', 'RM-R4', -2, -3],
  ]
  test('a sensor that has no attitude yet says that it is no number', () => {
    const { receive, values } = link()
    // NaN survives the binary encoding, so the driver has to filter it; one NaN angle is enough to
    // withhold the whole attitude.
    receive(
      { deviceInfo: { bcImuModule: 1 } },
      { antennaParams: { levelArpHeight: Number.NaN } },
      { surveyMark: { coordsTilted: tehran, tilt: { roll: Number.NaN, pitch: 3 } } },
    )
    expect(values).not.toHaveProperty('device_ins')
    expect(values).not.toHaveProperty('device_antenna_height')
  })

  test.each(tilts)('tilt axes of firmware %s on "%s"', (firmwareVersion, serialNumber, rollDeg, pitchDeg) => {
    const { receive, values } = link()
    receive(
      { deviceInfo: { firmwareVersion, serialNumber, bcImuModule: 1 } },
      { imuStatus: { attitudeInitialized: true, compensationStatus: 2 } },
      { surveyMark: { coordsTilted: tehran, tilt: { roll: 2, pitch: 3 } } },
    )
    expect(values.device_ins).toMatchObject({
      latDeg: 35.5,
      heightM: 1200,
      rollRad: expect.closeTo((rollDeg * Math.PI) / 180, 9),
      pitchRad: expect.closeTo((pitchDeg * Math.PI) / 180, 9),
      status: { initialised: true },
    })
  })
})

test('a Persian date that does not exist is none', () => {
  // Month 12 has no day 31; month 13 and ten digits are rejected before the calendar is asked.
  // 14031230 exists because 1403 is a leap year: day 366 counted from 20 March 2024 is 20 March
  // 2025. 12991015 falls into the next Gregorian year.
  const dates = ['14021231', '14031230', '14021301', '1402010199', '12991015']
  expect(dates.map(productionDate)).toEqual([undefined, '2025-03-20', undefined, undefined, '1921-01-05'])
})

test('what the receiver has not told is asked for again, but not for ever', () => {
  const { driver, receive } = link()
  const polls: string[] = []
  const poll = () => {
    // statusPollCommands just reads the request counters; encoding a line is what counts it, as
    // sending it would.
    for (const line of driver.statusPollCommands()) {
      polls.push(line)
      driver.encodeCommand(line)
    }
  }
  for (let i = 0; i < 10; i++) poll()
  expect(polls).toEqual(Array(6).fill('$SYNC'))
  // Empty reports are enough to end the $SYNC requests; the raw log mode comes next, asked three
  // times in ten polls.
  receive({ deviceInfo: {}, gnssConfig: {} })
  for (let i = 0; i < 10; i++) poll()
  expect(polls.slice(6)).toEqual(Array(3).fill('kv_get:1001'))
})

test('any payload at all leaves the driver working', () => {
  const { driver, host, receive, values } = link()
  const sample = toBinary(
    ApiOutputSchema,
    create(ApiOutputSchema, {
      gga: ownGga,
      gnssStatus: { baseCoords: tehran, satellites: [{ system: 1, signals: [{ signal: 801, cn0: 4 }] }] },
      deviceInfo: {
        serialNumber: 'R3',
        productionDate: '14020101',
        bcImuModule: 1,
        l1Offset: 1,
        l2Offset: 1,
      },
      antennaParams: antenna,
      deviceStatus: { voltage: 7 },
      surveyMark: { coords: tehran, coordsTilted: tehran, unixMs: 5n },
      logFilesResponse: { files: [{ path: 'a', lastModified: 9n }] },
    }),
  )
  const noise = noiseBytes(30_000)
  // Each of the 3000 rounds takes ten noise bytes. The first sets the length of the cut-off copy,
  // from 1 byte to the whole sample, and, modulo 4, how many bytes are overwritten, 0 to 3.
  for (let at = 0; at < noise.length; at += 10) {
    const payload = sample.slice(0, 1 + (noise[at] % sample.length))
    for (let i = 1; i < 1 + (noise[at] % 4) * 2; i += 2)
      payload[noise[at + i] % payload.length] = noise[at + i + 1]
    // Framed correctly, the damaged payload gets past the splitter and tests the decoding; the
    // bare noise afterwards tests the splitter.
    driver.feedBytes(raymandFrame(payload), host)
  }
  driver.feedBytes(noise, host)
  // The splitter must still find this frame after noise that may look like the beginning of one.
  receive({ deviceInfo: { serialNumber: 'still here' } })
  expect(values.device_serial).toBe('still here')
})
