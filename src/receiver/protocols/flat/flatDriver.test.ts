/*
 * Tests ReplyAdapterPppNav from three sides: the lines it receives, the commands it builds, and a
 * whole exchange with a simulated receiver. The table of received lines goes through feedBytes as
 * bytes, so framing, checksums and publishing are tested together against what the recording host
 * keeps. Several command tests call one driver repeatedly, because antenna offsets, rover
 * identifier, marker number and half-received corrections stay in it between calls. The session at
 * the end depends on its order: the height command needs the antenna learnt during the first
 * exchanges.
 */
import { describe, expect, test } from 'vitest'
import { outputBytes } from '../../../../scripts/fake/fakeReceiver.ts'
import { createReceiver, flatReply } from '../../../../scripts/fake/flat.ts'
import { exchange, recordingHost } from '../../../../test/recordingHost.ts'
import { rtcmFrame } from '../../../../test/rtcmFrame.ts'
import { crc32Log } from '../checksums.ts'
import type { RoverSetupSettings } from '../driver.ts'
import { latin1, toBytes } from '../lineFramer.ts'
import { ReplyAdapterPppNav } from './flatDriver.ts'

/**
 * Trimmed to a bare line, because the table joins its lines with CR LF itself and handleLine takes
 * them without an ending.
 */
const reply = (text: string) => flatReply(text).trim()
/**
 * The CRC covers the text without its "#". It is padded because checkedLogFields insists on eight
 * digits, and a CRC with a leading zero would otherwise come out shorter.
 */
const log = (text: string) => `#${text}*${crc32Log(text).toString(16).padStart(8, '0')}`

/** Received lines, and the live values that come of them, without the reply itself. */
const cases: [lines: string[], values: Record<string, unknown>][] = [
  [[reply('GET,VERSION,1.0,,OK')], { device_firmware: '1.0' }],
  [[reply('GET,VERSION,1.0,2.3.1,OK')], { device_firmware: '2.3.1' }],
  [[reply('GET,SERIAL,AB12,OK'), reply('GET,SERIAL,ERROR')], { device_serial: 'AB12' }],
  [[reply('GET,POWER.BATTERYLEVEL,85%,OK')], { device_battery_pct: 85 }],
  [[reply('GET,PPK,ENABLE,OK')], { device_ppk: true, device_recording: true }],
  [[reply('GET,FUNCTION,RTK,TILT,OK')], { device_function: 'RTK,TILT' }],
  [
    [reply('GET,ANTENNA,AT1,65,60.0,75.0,82,OK')],
    {
      device_antenna: 'AT1,65,60.0,75.0,82',
      device_antenna_mm: {
        name: 'AT1',
        lowerOffsetMm: 60,
        upperOffsetMm: 75,
        upperOffsetL2Mm: 82,
        radiusMm: 65,
      },
    },
  ],
  [
    [reply('GET,RADIO,5,3,low,0,0,450.125|x|451.125,OK')],
    {
      device_radio_channel: 5,
      device_radio_protocol: 3,
      device_radio_power: 'LOW',
      device_radio_freq_table: [450.125, 451.125],
    },
  ],
  [[reply('GET,RADIO,5,3,OK')], { device_radio_channel: 5, device_radio_protocol: 3 }],
  [[reply('GET,ROVER,10,30,77,OK')], { device_diff_delay: 30 }],
  [[reply('GET,STATE,NETWORK,2048,OK')], { device_corr_rx_bytes: 2048 }],
  [
    ['#GET,STATE,STATIC,20260305-101500,60,20260305-101600'],
    { device_static_state: '#GET,STATE,STATIC,20260305-101500,60,20260305-101600', device_recording: true },
  ],
  [[1, 2, 3].map(() => reply('INPUT,DIFFERENCE,OK')), { device_corr_ack: 3 }],
  [[reply('INPUT,DIFFERENCE,ERROR')], {}],
  [['#OUTPUT,DIFFERENCE,D300*d3'], { device_corr_tx_bytes: 2 }],
  [['#OUTPUT,DIFFERENCE,D30*D3', '#OUTPUT,DIFFERENCE,D300*77'], {}],
  [['@car,,GET,DEVICE.CUR_DATALINK,OK,uhf*5A'], { device_datalink: 'RADIO' }],
  [['@car,,SET,DEVICE.CUR_DATALINK,BLUE'], { device_datalink: 'BLUETOOTH' }],
  [
    [log('PPPNAVA,COM1;SOL_COMPUTED,PPP,35.7,51.3,1170.5,0,W,0.04,0.05,0.08,"0",2,0,24,21')],
    {
      device_ppp_nav: {
        solutionStatus: 'SOL_COMPUTED',
        positionType: 'PPP',
        latDeg: 35.7,
        lonDeg: 51.3,
        latSigmaM: 0.04,
        lonSigmaM: 0.05,
        heightSigmaM: 0.08,
        correctionAgeS: 2,
        satellitesTracked: 24,
        satellitesUsed: 21,
      },
    },
  ],
  [['#GET,SERIAL,AB12,OK*00', '#GET,SERIAL,AB12,OK', '$PTAX,1', 'noise'], {}],
  [[reply('GET,constructor,1,OK'), reply('GET,__proto__,1,OK')], {}],
]

test.each(cases)('received %j', (lines, values) => {
  const host = recordingHost()
  new ReplyAdapterPppNav('AP10').feedBytes(toBytes(`${lines.join('\r\n')}\r\n`), host)
  // Left out of the comparison because nearly every accepted reply sets it, which would repeat the
  // input line in each expected value.
  const { device_last_reply: _, ...published } = host.values
  expect(published).toEqual(values)
  // None of these lines is NMEA to pass on: "$PTAX,1" begins with "$", but handleLine drops it.
  expect(host.lines).toEqual([])
})

/**
 * Complete settings that the tests override in part. The caster fields matter only once the
 * datalink is "deviceInternet"; with "phoneInternet" they reach no command.
 */
const rover: RoverSetupSettings = {
  cutoffDeg: 10,
  diffDelayS: 30,
  ppkRecording: true,
  datalink: 'phoneInternet',
  ntripHost: 'caster.example',
  ntripPort: 2101,
  ntripMountpoint: 'MP',
  ntripUser: 'u',
  ntripPassword: 'p',
}

describe('commands', () => {
  test.each<[Partial<RoverSetupSettings>, string[]]>([
    [{}, ['SET,DATALINK,BLUETOOTH', 'SET,PPP,DISABLE']],
    [
      { datalink: 'deviceInternet' },
      [
        'SET,WLAN1,AP',
        'SET,NETWORK,NTRIP,caster.example,2101,MP,u,p,CMNET,card,card',
        'GET,NETWORK',
        'SET,DATALINK,NETWORK',
        'SET,PPP,DISABLE',
      ],
    ],
    [
      { datalink: 'internalRadio', radioChannel: 7 },
      ['SET,RADIO,7,3', 'SET,RADIO,7,3', 'GET,RADIO', 'SET,DATALINK,RADIO', 'SET,PPP,DISABLE'],
    ],
    [
      { datalink: 'ppp', pppType: '' },
      ['SET,PPP.TYPE,HAS', 'GET,PPP.TYPE', 'SET,DATALINK,BLUETOOTH', 'SET,PPP,ENABLE'],
    ],
  ])('rover with %j', (settings, datalink) => {
    const commands = new ReplyAdapterPppNav('AP10').roverSettingsCommands({ ...rover, ...settings })
    expect(commands.slice(0, 3)).toEqual(['SET,MODE,ROVER', 'SET,ROVER,10,30,1234', 'SET,PPK,ENABLE'])
    // Positions 3 to 5 hold the queries for PPK, mode and rover, so the datalink's own lines start
    // at 6.
    expect(commands.slice(6)).toEqual([...datalink, 'GET,DATALINK', 'GET,PPP'])
  })

  test('nothing is sent with an incomplete caster or a separator in a password', () => {
    const driver = new ReplyAdapterPppNav('AP10')
    const viaModem: RoverSetupSettings = { ...rover, datalink: 'deviceInternet' }
    // The empty mountpoint is found by datalinkCommands, whose empty list also holds back the mode
    // lines.
    expect(driver.roverSettingsCommands({ ...viaModem, ntripMountpoint: '' })).toEqual([])
    // This one is stopped earlier, by roverSettingsProblem: the comma would split the password
    // into two fields of the NETWORK line.
    expect(driver.roverSettingsCommands({ ...viaModem, ntripPassword: 'a,b' })).toEqual([])
  })

  test('the antenna offsets and the rover identifier are those of the receiver, until a reset', () => {
    const driver = new ReplyAdapterPppNav('AP10')
    driver.handleLine(reply('GET,ANTENNA,AT1,65,60.0,75.0,82,OK'), recordingHost())
    driver.handleLine(reply('GET,ROVER,10,30,77,OK'), recordingHost())
    // 1.8 m plus (60 + 75) / 1000 = 0.135 m gives 1.935 m.
    expect(driver.antennaHeightCommand(1.8)).toBe('SET,INS.ANTHEIGHT,1.935')
    expect(driver.antennaHeightCommand(0)).toBeUndefined()
    expect(driver.roverSettingsCommands(rover)[1]).toBe('SET,ROVER,10,30,77')
    driver.reset()
    expect(driver.antennaHeightCommand(1.8)).toBe('SET,INS.ANTHEIGHT,1.8')
    expect(driver.roverSettingsCommands(rover)[1]).toBe('SET,ROVER,10,30,1234')
  })

  test('PPK markers are numbered; a refused name uses its number up', () => {
    const driver = new ReplyAdapterPppNav('AP10')
    expect(driver.ppkMarkerStartCommand(' P1 ', 1.8)).toBe('PPK,MARKER-START,P1,1,PHASE,1.800,10,1000')
    expect(driver.ppkMarkerStartCommand('P,2', 1.8)).toBeUndefined()
    // A height of 0 is turned down before the counter moves. So "P,2" has used number 2, this call
    // uses none, and the next marker gets 3.
    expect(driver.ppkMarkerStartCommand('P3', 0)).toBeUndefined()
    driver.handleLine(reply('GET,ANTENNA,AT1,65,60.0,75.0,82,OK'), recordingHost())
    expect(driver.ppkMarkerStartCommand('P3', 1.8)).toContain('P3,3,PHASE,1.800')
    // Takes the numbers 4 to 9999, so that the next start wraps round to 0.
    for (let n = 4; n <= 9999; n++) driver.ppkMarkerStartCommand('P', 1.8)
    expect(driver.ppkMarkerStartCommand('P', 1.8)).toContain('P,0,PHASE')
  })

  test('corrections go out as whole frames in hexadecimal text', () => {
    const frame = rtcmFrame(Uint8Array.of(0x3e, 0xd0))
    const driver = new ReplyAdapterPppNav('AP10')
    // Two stray bytes and six of the frame's eight: no frame is complete yet, so nothing may be
    // sent. The driver has to keep those six for the next call.
    expect(driver.wrapCorrections(Uint8Array.of(1, 2, ...frame.subarray(0, 6)))).toHaveLength(0)
    const line = latin1(driver.wrapCorrections(frame.subarray(6)))
    expect(line).toMatch(/^INPUT,DIFFERENCE,D300023ED0[0-9A-F]{6}\*[0-9A-F]{2}\r\n$/)
    const host = recordingHost()
    // The simulated receiver checks the line and acknowledges it. The exact comparison also shows
    // that an acknowledgement is not published as the last reply.
    driver.feedBytes(outputBytes(createReceiver().onCommand(toBytes(line))), host)
    expect(host.values).toEqual({ device_corr_ack: 1 })
  })
})

test('a session with a receiver: it answers, takes settings and follows the antenna height', () => {
  const driver = new ReplyAdapterPppNav('AP10')
  const receiver = createReceiver()
  const host = recordingHost()
  expect(exchange(driver, receiver, driver.startupCommands(), host)).toEqual([])
  expect(host.values).toMatchObject({ device_serial: 'VR87654321', device_work_mode: 'ROVER' })
  expect(exchange(driver, receiver, driver.pollCommands(), host)).toEqual([])
  // Built only after the startup and poll exchanges, since antennaHeightCommand adds the offset of
  // the antenna known at the time of the call.
  const lines = [
    driver.antennaHeightCommand(2)!,
    ...driver.roverSettingsCommands({ ...rover, datalink: 'ppp' }),
  ]
  expect(exchange(driver, receiver, lines, host)).toEqual([])
  // Shows that exchange does name a line that fails; without this the empty lists above would
  // prove little.
  expect(exchange(driver, receiver, ['GET,NOTHING'], host)).toEqual(['GET,NOTHING'])
  driver.feedBytes(outputBytes(receiver.everySecond()), host)
  // The height of 2 m went out as 2.135 m, with 0.135 m of antenna offset, and the simulated
  // receiver takes that off its 1170.5 m.
  expect(host.values).toMatchObject({
    device_ppk: true,
    device_ins: { heightM: 1170.5 - 2.135, status: { initialised: true } },
    device_ref_station: { id: '1234', name: 'FAKE' },
    device_ppp_nav: { positionType: 'PPP' },
  })
})
