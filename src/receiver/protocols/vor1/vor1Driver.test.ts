/*
 * Exercises the VOR1 driver in both directions with a recording host in place of the app. Received
 * bytes are checked for the live values, replies, sentences and static records that come of them;
 * outgoing commands, reply matching and correction blocks are checked as text or bytes. The last
 * test joins both directions in a session with a fake receiver, where earlier exchanges set up
 * what later steps expect.
 */
import { describe, expect, test } from 'vitest'
import { outputBytes } from '../../../../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../../../../scripts/fake/vor1.ts'
import { exchange, noiseBytes, recordingHost } from '../../../../test/recordingHost.ts'
import { rtcmFrame } from '../../../../test/rtcmFrame.ts'
import { joinBytes } from '../bytes.ts'
import { wrapNmeaSentence } from '../checksums.ts'
import { latin1, toBytes } from '../lineFramer.ts'
import { ReplyAdapterDecimalFramed } from './vor1Driver.ts'

/**
 * The length is written in decimal ahead of the raw payload, with no line end after it.
 */
const record = (number: number, payload: Uint8Array) =>
  joinBytes([toBytes(`$sta-s,${number},${payload.length},`), payload])
const lines = (...bodies: string[]) => toBytes(bodies.map((body) => `${wrapNmeaSentence(body)}\r\n`).join(''))
const gga = 'GPGGA,101530.00,3541.9820,N,05120.2860,E,4,12,0.7,1180.000,M,-9.5,M,1.0,1234'
/**
 * The status stands at index 20, so cutting to 21 fields removes only the empty last one and
 * leaves the status in place.
 */
const insNavi = (status: number, fields = 22) =>
  ['INS.NAVI', '', '35.7', '51.4', '1198.5', '', '', '', '0.01', '-0.02', ...Array(10).fill(''), status, '']
    .slice(0, fields)
    .join(',')

/** What the receiver answers, and the live values that come of it, without those that every answer gives. */
const cases: [replies: string[], values: Record<string, unknown>][] = [
  [['SYDL,85'], { device_battery_pct: 85 }],
  [['GPSver,2.1.7'], { device_firmware: '2.1.7' }],
  [
    ['get_antenna,VORANT,0.0615,0.06,0.075'],
    {
      device_antenna: 'VORANT,61.5,60,75',
      device_antenna_mm: { name: 'VORANT', lowerOffsetMm: 60, upperOffsetMm: 75, radiusMm: 61.5 },
    },
  ],
  [['get_antenna,VORANT,0.0615,0.06,'], { device_antenna: 'VORANT,61.5,60,' }],
  [['get_RTK_TIMEOUT,60', 'gnss_cuf,10'], { device_diff_delay: 60, device_cutoff_angle: 10 }],
  [['hc_get_imei,Version:VO1234567-IMEI:8612'], { device_serial: 'VO1234567' }],
  [['hc_get_imei,nil'], {}],
  [['hc_gnss_nmea,get,GPGSV,ok,0.2'], { device_nmea_rates: { gpgga: 1000, gpgsv: 200 } }],
  [['hc_gnss_nmea,get,GPGSV,fail,0.2', 'hc_gnss_nmea,set,gpgsv,ok,1'], {}],
  [
    ['set_galileo_on_off,0', 'get_beidou_on_off,2'],
    { device_constellations: { galileo: false, beidou: true } },
  ],
  [['get_gps_on_off,x'], {}],
]

describe('received data', () => {
  test.each(cases)('%s', (replies, values) => {
    const host = recordingHost()
    new ReplyAdapterDecimalFramed('VOR1').feedBytes(lines(...replies), host)
    // The replies are fed together, so the last reply kept is that of the last sentence.
    const last = wrapNmeaSentence(replies.at(-1)!)
    expect(host.values).toEqual({ ...values, device_work_mode: 'ROVER', device_last_reply: last })
    expect(host.replies).toHaveLength(replies.length)
    expect(host.lines).toEqual([])
  })

  test.each([
    ['a wrong checksum', '$SYDL,85*00', undefined],
    ['a missing checksum', '$SYDL,85', undefined],
    ['the answer to an unknown command needs none', '$command,error*zz', '$command,error*zz'],
  ])('a reply with %s', (_name, line, reply) => {
    const host = recordingHost()
    new ReplyAdapterDecimalFramed('VOR1').handleLine(line, host)
    // A reply with a wrong or missing checksum leaves no trace, not even as the last reply.
    expect(host.values).toEqual(reply ? { device_last_reply: reply } : {})
  })

  test('other "$" lines are sentences; the tilt solution comes from one with 22 fields', () => {
    const host = recordingHost()
    const driver = new ReplyAdapterDecimalFramed('VOR1')
    driver.feedBytes(lines(insNavi(2, 21)), host)
    // With 21 fields the sentence is ignored, although its status says Ready.
    expect(host.values).toEqual({})
    driver.feedBytes(joinBytes([lines(insNavi(2), gga), toBytes('$ABC,1*00\n#BESTPOSA,1\nhello\n')]), host)
    expect(host.values).toEqual({
      device_ins: {
        latDeg: 35.7,
        lonDeg: 51.4,
        heightM: 1198.5,
        pitchRad: 0.01,
        rollRad: -0.02,
        status: expect.objectContaining({ initialised: true }),
      },
    })
    // The tilt sentence is not passed on as a line, nor are lines without a leading "$". $ABC is
    // passed on although 00 is not its checksum.
    expect(host.lines).toEqual([wrapNmeaSentence(gga), '$ABC,1*00'])
  })

  /** Observations that look like text, a sentence cut by a record, damaged record headers. */
  const payload = toBytes('\n$GPGGA,\r\n$sta-s,1,2,\xff$$')
  // The payload itself holds line ends and a record marker, so a record must be taken by its
  // length. Record 13 splits a sentence after 20 bytes, and the two halves must join again. The
  // damaged headers have a zero length, a letter in the number, ten digits, and a length one above
  // 65,535. The stream ends within a marker.
  const stream = joinBytes([
    lines(gga, 'SYDL,85'),
    record(12, payload),
    lines(gga).subarray(0, 20),
    record(13, payload),
    lines(gga).subarray(20),
    toBytes('$sta-s,1,0,\n$sta-s,x1,5,\n$sta-s,1234567890,5,\n$sta-s,1,65536,\n$sta\n'),
    lines(gga),
    record(15, payload),
    toBytes('$sta-s'),
  ])
  const understood = (pieceSize: number) => {
    const host = recordingHost()
    const records: unknown[] = []
    // The host's values hold one entry per key, so this override gathers each record instead of
    // just the last.
    host.setDeviceStateValue = (key, value) => {
      if (key === 'device_static_raw') records.push(value)
    }
    const driver = new ReplyAdapterDecimalFramed('VOR1')
    // An infinite piece size feeds the whole stream in one step and then ends the loop.
    for (let i = 0; i < stream.length; i += pieceSize)
      driver.feedBytes(stream.subarray(i, i + pieceSize), host)
    return { records, lines: host.lines.filter((line) => line.startsWith('$GPGGA')) }
  }

  test.each([1, 7, 64, Number.POSITIVE_INFINITY])(
    'static records among the text, in pieces of %d',
    (size) => {
      // Three sentences are expected: the first, the one split by record 13, and the one after the
      // damaged headers.
      expect(understood(size)).toEqual({
        records: [12, 13, 15].map((number) => ({ number, payload })),
        lines: [gga, gga, gga].map(wrapNmeaSentence),
      })
    },
  )

  test('any bytes do no harm: the next sentence is read', () => {
    for (let seed = 1; seed <= 300; seed++) {
      const damaged = stream.slice()
      const noise = noiseBytes(30, seed)
      noise.forEach((byte, i) => {
        // Two neighbouring noise bytes make a position of up to 65,535, folded into the stream by
        // the remainder; the byte seven places on becomes the new value.
        damaged[(byte * 256 + noise[(i + 1) % 30]) % damaged.length] = noise[(i + 7) % 30]
      })
      const host = recordingHost()
      const driver = new ReplyAdapterDecimalFramed('VOR1')
      driver.feedBytes(joinBytes([noiseBytes(5000, seed), damaged]), host)
      // A damaged length waits for up to 64 kB of its record.
      driver.feedBytes(joinBytes([new Uint8Array(65_536), toBytes('\n'), lines(gga)]), host)
      // The 65,536 zeros exceed the longest payload, so a record still waiting ends within them,
      // and the newline closes any text left over.
      expect(host.lines.at(-1)).toBe(wrapNmeaSentence(gga))
    }
  })
})

describe('commands', () => {
  // Shared by the tests of this block. The antenna height test makes its own driver, because the
  // offsets it feeds stay in the driver.
  const driver = new ReplyAdapterDecimalFramed('VOR1')

  test('go out as sentences', () => {
    const command = driver.encodeCommand('get_antenna')
    // The comparison narrows the result to the variant that has bytes; any other outcome yields
    // false and fails the test.
    expect(command.outcome === 'send' && latin1(command.bytes)).toBe('$get_antenna*56\r\n')
    expect(latin1(driver.powerOffCommand())).toBe('$GBJSJ,1*4B\r\n')
  })

  test('the antenna height counts up to the phase centre once both offsets are known', () => {
    const tilting = new ReplyAdapterDecimalFramed('VOR1')
    const host = recordingHost()
    // A height of 0 gives no command at all.
    expect(tilting.antennaHeightCommand(0)).toBeUndefined()
    expect(tilting.antennaHeightCommand(1.8)).toBe('set_INS_AntennaHeight,1.8')
    tilting.feedBytes(lines('get_antenna,VORANT,0.0615,0.06,'), host)
    // With the upper offset missing, the height goes out unchanged, not with the lower offset
    // alone added.
    expect(tilting.antennaHeightCommand(1.8)).toBe('set_INS_AntennaHeight,1.8')
    tilting.feedBytes(lines('get_antenna,VORANT,0.0615,0.06,0.075'), host)
    // Both offsets are added in metres: 1.8 + 0.06 + 0.075 = 1.935.
    expect(tilting.antennaHeightCommand(1.8)).toBe('set_INS_AntennaHeight,1.935')
  })

  test('a rover with satellite corrections', () => {
    // Without "as const" the datalink would widen to string and no longer fit the settings type.
    const settings = { cutoffDeg: 10, diffDelayS: 60, ppkRecording: true, datalink: 'ppp' } as const
    expect(driver.roverSettingsCommands(settings)).toEqual([
      'gnss_cuf,10',
      'set_RTK_TIMEOUT,60',
      'bt_static,1',
      'set_PPP,1,B2B',
      'YQPZ,1',
    ])
  })

  test.each([
    ['set_gps_on_off,1', '$set_gps_on_off,1*00', 'accepted'],
    ['set_gps_on_off,1', '$set_gps_on_off,fail*00', 'refused'],
    ['set_gps_on_off,1', '$command,error*00', 'refused'],
    ['set_gps_on_off,1', '$set_sbas_on_off,1*00', undefined],
  ])('%s answered by %s', (line, reply, meaning) => {
    // The matcher made from a command judges one reply; undefined means that the reply answers
    // another command. A general command error counts as a refusal.
    expect(driver.replyMatcher(line)?.(reply)).toBe(meaning)
  })
  test.each(['get_PPP', 'set_PPP,1,B2B', 'hc_gnss_nmea,set,gpvtg,1'])('%s awaits no answer', (line) => {
    expect(driver.replyMatcher(line)).toBeUndefined()
  })

  test('corrections: whole frames in blocks with length and XOR', () => {
    const small = rtcmFrame(noiseBytes(2))
    // A stray byte, a false 0xd3 and the first half of a frame complete nothing, so nothing goes
    // out; the driver keeps the half for the next call.
    expect(driver.wrapCorrections(joinBytes([Uint8Array.of(1, 0xd3), small.subarray(0, 4)]))).toHaveLength(0)
    const block = driver.wrapCorrections(small.subarray(4))
    // The block opens with "$$GI", then the length with its low byte first. The 9 counts the byte
    // after the length and the 8 bytes of the frame: 3 of header, 2 of payload, 3 of CRC.
    expect([...block.subarray(0, 7)]).toEqual([0x24, 0x24, 0x47, 0x49, 9, 0, 2])
    expect(block.subarray(7, 15)).toEqual(small)
    // The last byte taken in is the XOR of those before it, so the whole comes to 0; two more
    // bytes end the block.
    expect(block.subarray(0, -2).reduce((xor, byte) => xor ^ byte, 0)).toBe(0)

    const many = driver.wrapCorrections(joinBytes(Array(70).fill(rtcmFrame(noiseBytes(1000)))))
    // Taking off the one extra byte leaves the frame bytes alone: 64 frames of 1006 bytes, never a
    // part of one.
    const firstLength = many[4] + many[5] * 256 - 1
    expect(firstLength).toBe(64 * 1006)
    // The XOR byte and two closing bytes follow the frames, hence the 3; the remaining frames open
    // a second block there.
    expect(latin1(many.subarray(7 + firstLength + 3, 7 + firstLength + 7))).toBe('$$GI')
  })
})

test('device information from the answers', () => {
  const driver = new ReplyAdapterDecimalFramed('VOR1')
  const answers = [
    'SYDL,85',
    'gps,ver,"R4.10"',
    'limit_check,ok,30',
    'get_PPP,fail',
    'get_INS_infor,HZ,1.2,S3',
    'get_antenna,VORANT,0.0615,0.06,0.075',
  ]
  driver.feedBytes(lines(...answers), recordingHost())
  const rows = driver.deviceInfoSections().map((section) => section.rows.map(({ value }) => value))
  // Items without an answer stay empty, while a failed get_PPP reads Unsupported. The antenna's
  // metres appear as millimetres, 0.0615 as 61.5 mm.
  expect(rows).toEqual([
    ['', '', 'R4.10', 'S3', 'ok(30)', '85%', '', 'Unsupported'],
    ['VORANT', '61.5 mm', '60 mm', '75 mm'],
    ['HZ', '1.2'],
  ])
})

test('a session with a receiver: it answers, takes settings and streams static records', () => {
  const driver = new ReplyAdapterDecimalFramed('VOR1')
  const receiver = createReceiver()
  const host = recordingHost()
  const startup = [...driver.startupCommands(), ...driver.startupQueries()]
  expect(exchange(driver, receiver, startup, host)).toEqual([])
  expect(host.values).toMatchObject({
    device_serial: 'VO12345678',
    device_firmware: 'VOR1_2.1.7',
    device_battery_pct: 85,
    device_cutoff_angle: 10,
    device_work_mode: 'ROVER',
  })
  // The startup exchange has already brought the antenna offsets, so this command carries 1.935
  // rather than 1.8.
  expect(exchange(driver, receiver, [driver.antennaHeightCommand(1.8)!], host)).toEqual([])
  const settings = ['gnss_cuf,15', 'bt_static,1', 'set_glonass_on_off,0', 'hc_gnss_nmea,set,gpgst,0']
  expect(exchange(driver, receiver, settings, host)).toEqual([])
  driver.feedBytes(outputBytes(receiver.everySecond()), host)
  // The tilt height is below 1170.5 by the 1.935 sent before, which shows that the receiver took
  // the command.
  expect(host.values).toMatchObject({
    device_cutoff_angle: 15,
    device_constellations: { glonass: false },
    device_static_raw: { number: 0, payload: expect.objectContaining({ length: 300 }) },
    device_ins: { heightM: 1170.5 - 1.935, status: { initialised: true } },
  })
  // Characters 3 to 5 are the sentence type after "$" and the talker. GST is absent, as its rate
  // was set to 0 above.
  expect(host.lines.map((line) => line.slice(3, 6))).toEqual(['GGA', 'ZDA', 'GSA'])
  expect(exchange(driver, receiver, ['no_such,1'], host)).toEqual([])
  // This error reply is kept although no checksum digits follow its asterisk.
  expect(host.values.device_last_reply).toBe('$command,error*')
})
