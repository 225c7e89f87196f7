/*
 * Drives the CHC adapter from outside: framed items go in and live values on a recording host are
 * compared, or command lines go in and the resulting bytes are compared as hexadecimal text. Small
 * builders at the top lay out the receiver's items byte by byte, and `received` wraps them in
 * frames. The table of cases serves twice, once case by case with a new adapter, and once joined
 * into a single stream that is cut up, mixed with noise or damaged. The later tests keep one
 * adapter over several steps, because its commands depend on what it has received, and the last
 * one talks to a simulated receiver.
 */
import { describe, expect, test } from 'vitest'
import { createReceiver } from '../../../../scripts/fake/chc.ts'
import { outputBytes } from '../../../../scripts/fake/fakeReceiver.ts'
import { exchange, noiseBytes, recordingHost } from '../../../../test/recordingHost.ts'
import { joinBytes } from '../bytes.ts'
import { toBytes } from '../lineFramer.ts'
import { bytesToHex, float32, float64, hexToBytes, uint8, uint16, uint32, zeros } from './binary.ts'
import { ChcProtocolAdapter } from './chcDriver.ts'
import type { ChcSettingItem } from './frameSplitter.ts'
import { buildChcMessage, ChcFrameEncoder, chcItem } from './messages.ts'

/**
 * Shared by the whole file, so a new adapter doesn't necessarily meet frames from a new encoder.
 */
const link = new ChcFrameEncoder()
/** The frames of a message from the receiver. */
const received = (...items: ChcSettingItem[]) =>
  link.encode(buildChcMessage({ commandCode: 11, reference: 0, items })!)

/**
 * Fills the field up with zero bytes: "i80" in 24 bytes is 3 letters and 21 zeros. A value longer
 * than its field throws, as an array can't have a negative length.
 */
const text = (value: string, size: number) => joinBytes([toBytes(value), zeros(size - value.length)])
/**
 * 17 bytes: the switch at 0, a number at 1, the pole height at 5 and four zeros at the end.
 */
const tiltSwitch = (on: number, poleHeightM: number) =>
  chcItem(0x0318, uint8(on), uint32(7), float64(poleHeightM), zeros(4))
/**
 * Same item code as `tiltSwitch`, but 105 bytes long: the status at 13, then from 57 on six
 * doubles for latitude, longitude, height, pitch, roll and heading. The zeros at its start must
 * not count as a switch or a pole height: the case "pole tip" still expects 2 m after it.
 */
const tiltAttitude = (status: number, pitchDeg: number, rollDeg: number, headingDeg: number) =>
  chcItem(
    0x0318,
    zeros(13),
    uint32(status),
    zeros(40),
    ...[35.7, 51.4, 1200, pitchDeg, rollDeg, headingDeg].map(float64),
  )
/**
 * The week stands at byte 28 and the seconds of the week at 32; the marker test takes its time
 * from here.
 */
const position = (week: number, secondsOfWeek: number) =>
  chcItem(0x0430, zeros(24), uint32(11), uint32(week), uint32(secondsOfWeek), zeros(40), uint32(2))
/**
 * Bytes 1 and 2 are the port, 0x270f or 9999. From byte 4 follow four texts with their lengths in
 * front, "", "A", "" and "", and then exactly the 200 bytes that the decoder asks for at least. A
 * first rotation element of 0.995 gives a squared row length of 0.990, within the tolerance of
 * 0.02; 0.9 gives 0.81 and is turned down.
 */
const calibration = (firstRotation: number) =>
  chcItem(
    0x1605,
    Uint8Array.of(1, 0x27, 0x0f, 0, 0, 1, 65, 0, 0),
    zeros(16),
    ...[1000, 1001, 0, 640, 360, 0, firstRotation, 0, 0, 0, 1, 0, 0, 0, 1, 0.1, 0.2, 0.3].map(float64),
    zeros(40),
  )
/**
 * Must come out of the adapter unchanged, wherever it stands between the frames.
 */
const gga = '$GNGGA,101530.00,3541.9820,N,05120.2860,E,4,12,0.7,1180.000,M,-9.5,M,1.0,1234*5E'

/** What a receiver sends, and the live values that come of it. */
const cases: [name: string, items: ChcSettingItem[], values: Record<string, unknown>][] = [
  [
    'answer to a setting',
    [chcItem(0x0003, uint16(0x0b0a), uint16(0), uint32(0))],
    { device_last_reply: 'CHC setting 0x0b0a result 0 err 0' },
  ],
  [
    'power',
    [chcItem(0x0304, uint32(2), float32(55.4), float32(120))],
    {
      device_battery_pct: 55,
      device_battery_slots: [55, 100],
      device_power_source: 'EXTERNAL',
      device_battery_charging: true,
    },
  ],
  [
    'one battery of two',
    [chcItem(0x0304, uint32(3), float32(Number.NaN), float32(87.6))],
    { device_battery_pct: 88 },
  ],
  ['power of another size', [chcItem(0x0304, uint32(1), zeros(9))], {}],
  [
    'identity without a part number after one with it',
    [
      chcItem(0x0306, uint32(7), text('3301234', 24), text('i80', 24)),
      chcItem(0x0306, uint32(7), text('3305678', 24), zeros(12)),
    ],
    { device_serial: '3305678', device_model: 'i80' },
  ],
  [
    'container: its power item is another one',
    [
      chcItem(
        0x0801,
        uint16(2),
        ...[uint16(0x0304), uint16(12), uint32(1), float32(50), float32(50)],
        ...[uint16(0x0307), uint16(20), text('1.6.4', 20)],
      ),
    ],
    { device_firmware: '1.6.4' },
  ],
  [
    'antenna',
    [chcItem(0x0323, uint8(6), toBytes('CHCI80'), float64(0.0745), zeros(16))],
    {
      device_antenna: 'CHCI80,74.5,0.0,76.9,76.9',
      device_antenna_mm: {
        name: 'CHCI80',
        lowerOffsetMm: 0,
        upperOffsetMm: 76.9,
        upperOffsetL2Mm: 76.9,
        radiusMm: 74.5,
      },
    },
  ],
  [
    'a channel list with an unreadable frequency after a good one',
    [450.05, Number.NaN].map((mhz) => chcItem(0x0719, uint32(1), float32(mhz), uint8(0))),
    { device_radio_config: { frequencyTableMhz: [450.05] }, device_radio_freq_table: [450.05] },
  ],
  ['recording', [chcItem(0x0b07, uint16(1))], { device_record_status: '1', device_recording: true }],
  ['recording over', [chcItem(0x0b07, uint16(2))], { device_record_status: '2', device_recording: false }],
  [
    'static parameters',
    [chcItem(0x0b0a, hexToBytes('000009000a003c000542415345313fe6666607')!)],
    {
      device_chc_static_params: {
        leadByte: 0,
        intervalCode: 9,
        elevationMaskDeg: 10,
        sessionMinutes: 60,
        stationName: 'BASE1',
        antennaHeightM: expect.closeTo(1.8, 6),
        tailBytes: Uint8Array.of(7),
      },
    },
  ],
  [
    'work mode: Bluetooth comes before the radio',
    [chcItem(0x1505, uint32(0x18), uint32(8), uint32(3))],
    { device_work_mode: 'BASE', device_datalink: 'BLUETOOTH' },
  ],
  [
    'camera',
    [calibration(0.995)],
    {
      device_chc_camera_port: 9999,
      device_chc_camera_calibration: {
        fx: 1000,
        fy: 1001,
        cx: 640,
        cy: 360,
        rotation: [0.995, 0, 0, 0, 1, 0, 0, 0, 1],
        offsetM: [0.1, 0.2, 0.3],
      },
    },
  ],
  ['camera with an impossible rotation', [calibration(0.9)], { device_chc_camera_port: 9999 }],
  [
    'radio',
    [
      chcItem(0x0719, uint32(16), ...[450.05, 456.05].flatMap((mhz) => [float32(mhz), uint8(0)])),
      chcItem(0x070c, uint16(3)),
      chcItem(0x0703, float32(456.04999)),
      chcItem(0x0703, zeros(3)),
    ],
    {
      device_radio_config: { frequencyMhz: 456.05, protocolCode: 3, frequencyTableMhz: [450.05, 456.05] },
      device_radio_freq_table: [450.05, 456.05],
      device_radio_protocol: 3,
      device_radio_channel: 2,
    },
  ],
  [
    'tilt sensor on',
    [tiltSwitch(1, 2)],
    {
      device_chc_tilt: { imuOn: true, poleHeightM: 2 },
      device_imu_state: 'IMU on',
      device_imu_ready: false,
      device_antenna_height: 1.9231,
    },
  ],
  [
    'tilt sensor switched off forgets the attitude',
    [tiltAttitude(0, 1, 1, 1), tiltSwitch(0, 2)],
    {
      device_chc_tilt: { imuOn: false, poleHeightM: 2 },
      device_imu_state: 'IMU off',
      device_imu_ready: false,
    },
  ],
  [
    'pole tip',
    [tiltSwitch(1, 2), tiltAttitude(0, 10, 0, 90)],
    {
      device_chc_tilt: expect.objectContaining({
        poleHeightM: 2,
        statusCode: 0,
        pitchDeg: 10,
        headingDeg: 90,
      }),
      device_imu_state: 'ready',
      device_imu_ready: true,
      device_antenna_height: 1.9231,
      device_ins: {
        latDeg: expect.closeTo(35.7, 9),
        // 0.347 m west
        lonDeg: expect.closeTo(51.4 - 3.838e-6, 8),
        heightM: expect.closeTo(1198.0304, 4),
        pitchRad: expect.closeTo(0.17453, 5),
        rollRad: 0,
        status: expect.objectContaining({ initialised: true }),
      },
    },
  ],
  [
    'pole tip straight below, while the sensor is not ready',
    [tiltSwitch(1, 2), tiltAttitude(0x12, 0, 0, 0)],
    {
      device_chc_tilt: expect.objectContaining({ statusCode: 0x12 }),
      device_imu_state: 'not ready (0x12)',
      device_imu_ready: false,
      device_antenna_height: 1.9231,
      device_ins: expect.objectContaining({
        latDeg: 35.7,
        lonDeg: 51.4,
        heightM: 1198,
        status: expect.objectContaining({ initialised: false }),
      }),
    },
  ],
]

describe('received data', () => {
  // In "pole tip" the 2 m pole leans by 10 degrees towards heading 90: the tip lies 2 × sin 10° =
  // 0.347 m to the west and 2 × cos 10° = 1.9696 m below 1200 m, at 1198.0304 m. The antenna
  // height of 1.9231 m is the same 2 m less the 0.0769 m from the antenna's base to its phase
  // centre.
  test.each(cases)('%s', (_name, items, values) => {
    const host = recordingHost()
    new ChcProtocolAdapter('i-series').feedBytes(received(...items), host)
    // Compares the whole set of values, so a value too many fails as well. That is what the empty
    // expectation for a power item of another size relies on.
    expect(host.values).toEqual(values)
  })

  /** A stream with all that a receiver sends; `between` goes between its frames and lines. */
  function stream(between: Uint8Array): Uint8Array {
    // A text line after every message makes the adapter switch between frames and text all the
    // time.
    const pieces = cases.flatMap(([, items]) => [received(...items), toBytes(`${gga}\r\n`)])
    return joinBytes(pieces.flatMap((piece) => [between, piece]))
  }
  // One adapter reads the whole stream, so state from one case carries over to the next; the
  // results are only good for comparing with another run over the same messages.
  function understood(bytes: Uint8Array, pieceSize: number) {
    const host = recordingHost()
    const driver = new ChcProtocolAdapter('i-series')
    // With an infinite piece size the loop runs once, and `subarray` stops at the end of the data.
    for (let i = 0; i < bytes.length; i += pieceSize) driver.feedBytes(bytes.subarray(i, i + pieceSize), host)
    return { values: host.values, lines: host.lines, replies: host.replies }
  }

  test('in single bytes and with noise between as in one piece', () => {
    // The run that the others are measured against: no noise, fed in one piece.
    const whole = understood(stream(zeros(0)), Number.POSITIVE_INFINITY)
    // One sentence per case: none is lost to a frame next to it.
    expect(whole.lines).toEqual(cases.map(() => gga))
    expect(whole.replies).toEqual(['CHC setting 0x0b0a result 0 err 0'])
    // Frame heads, lengths and line ends are now split at every possible place, so the adapter has
    // to keep the unfinished rest between calls.
    expect(understood(stream(zeros(0)), 1)).toEqual(whole)
    // A cut-off sentence, frame starts with a bad flag and a bad length, and bytes that are no text.
    const noise = joinBytes([
      toBytes('$GNGGA,1015$$'),
      Uint8Array.of(2, 9, 0x24, 0x24, 1, 0, 251, 0x80, 0x24),
    ])
    // The noise ends with a single "$", so a frame behind it begins with "$$$" and a sentence with
    // "$$". The true start has to be found one byte further on.
    expect(understood(stream(noise), Number.POSITIVE_INFINITY)).toEqual(whole)
    expect(understood(stream(noise), 1)).toEqual(whole)
  })

  test('a message over several frames is dropped when one is missing, and the next one is read', () => {
    // With its 400 bytes of filling, the message no longer fits into one frame of at most 250
    // bytes. The code 0x9999 stands for an item that gives no value.
    const long = received(chcItem(0x0307, text('1.6.4', 20)), chcItem(0x9999, zeros(400)))
    const host = recordingHost()
    const driver = new ChcProtocolAdapter('i-series')
    // A full frame takes 257 bytes: 5 in front, 250 of message and 2 behind. Cutting them off
    // leaves the end of a message without its beginning.
    driver.feedBytes(long.subarray(257), host)
    driver.feedBytes(received(chcItem(0x0b07, uint16(1))), host)
    // No firmware among the values: nothing was read out of the incomplete message.
    expect(host.values).toEqual({ device_record_status: '1', device_recording: true })
    driver.feedBytes(received(chcItem(0x0307, text('1.6.5', 20)), chcItem(0x9999, zeros(400))), host)
    // The same kind of message, now complete, is put together again by the adapter that dropped
    // the first one.
    expect(host.values.device_firmware).toBe('1.6.5')
  })

  test('any bytes do no harm: the next frame and sentence are read', () => {
    const good = joinBytes([received(chcItem(0x0b07, uint16(1))), toBytes(`\r\n${gga}\r\n`)])
    // The seed decides the noise, so a failure can be repeated with the number in its message.
    for (let seed = 1; seed <= 300; seed++) {
      const damaged = stream(zeros(0))
      const noise = noiseBytes(60, seed)
      noise.forEach((byte, i) => {
        // Two neighbouring noise bytes make the position, a third one the new value, so up to 60
        // bytes of the stream change.
        damaged[(byte * 256 + noise[(i + 1) % 60]) % damaged.length] = noise[(i + 7) % 60]
      })
      const host = recordingHost()
      const driver = new ChcProtocolAdapter('i-series')
      driver.feedBytes(joinBytes([noiseBytes(5000, seed), damaged]), host)
      // Forgets what came out of the noise and the damaged stream; from here on only the good
      // messages can satisfy the conditions below.
      host.lines.length = 0
      host.values.device_recording = undefined
      let tries = 0
      // Bytes that look like the start of a long message may swallow some good ones before the
      // adapter finds its way back, so several tries are allowed, but no more than 100.
      while (host.values.device_recording !== true) {
        driver.feedBytes(good, host)
        if (++tries > 100) throw new Error(`Noise ${seed} holds up the messages behind it`)
      }
      // Each try brings one sentence, and at most one of them may be lost.
      expect(host.lines.length).toBeGreaterThanOrEqual(tries - 1)
    }
  })
})

describe('commands', () => {
  /** The messages of a command without their frames, as hexadecimal bytes. */
  function messagesOf(line: string, driver = new ChcProtocolAdapter('i-series')): string[] | string {
    // The payload length is the fifth byte of a frame, with 5 bytes before the payload and 2
    // behind it; hence the step of length + 7. A command that isn't sent gives its outcome as a
    // word instead. The result has one text per frame, which is one per message only as long as a
    // message fits into 250 bytes.
    const command = driver.encodeCommand(line)
    if (command.outcome !== 'send') return command.outcome
    const messages: string[] = []
    for (let i = 0; i < command.bytes.length; i += command.bytes[i + 4] + 7) {
      messages.push(bytesToHex(command.bytes.subarray(i + 5, i + 5 + command.bytes[i + 4])))
    }
    return messages
  }
  // Writes the expected message independently of the encoder under test. The length counts bytes,
  // two digits each: for `tiltQuery` the body 00010002 000b 03180000 has 20 digits, so 000a stands
  // before it.
  const message = (reference: string, code: string, items: string) => {
    const body = `00010002${code}${items}`.replaceAll(' ', '')
    const length = (body.length / 2).toString(16).padStart(4, '0')
    return `041100${reference}00000001${length}${body}000000000924`
  }
  // An item of length 0 asks for its value. The tilt commands add this query, so that the state
  // after the change is read back.
  const tiltQuery = message('00000318', '000b', '0318 0000')

  // The frame itself is spelled out here: the two "$", a flag, the frame number 00, the length 1f
  // for 31 bytes, and the line break at the end. `messagesOf` strips these bytes.
  test('one command as it goes over the link', () => {
    const command = new ChcProtocolAdapter('i-series').encodeCommand('hc:model')
    expect(command.outcome === 'send' && bytesToHex(command.bytes)).toBe(
      '2424 01 00 1f 0411000000010800000001000c 000100020002 010800020003 000000000924 0d0a'.replaceAll(
        ' ',
        '',
      ),
    )
  })

  // Numbers are decimal in the command and hexadecimal in the message, so `hc:elev:10` sends 0a,
  // while the codes and data after `hc:q` and `hc:pkt` are hexadecimal already. "constructor" is a
  // name that every plain object inherits; looking up a command must not find it.
  test.each([
    ['hc:devcode', [message('00000000', '000b', '0324 0006 000401000000')]],
    ['hc:q:0b0a', [message('00000000', '0027', '0b0a 0000')]],
    ['hc:q:332', [message('00000000', '000b', '0332 0000')]],
    ['hc:q:0200', 'refused'],
    ['hc:q:1200', 'refused'],
    ['hc:q:xyz', 'refused'],
    [
      'hc:nmea:9',
      [
        message(
          '0000000e',
          '000e',
          '040400020004 040800020009 041200020009 041400020009 041300020009 04090002000b',
        ),
      ],
    ],
    ['hc:pos:9', [message('00000000', '000e', '0430 0002 0009')]],
    [
      'hc:rover:10',
      [message('0000045e', '000e', `0451 0001 0a 0450 0001 63 0452 001a 0001${'00'.repeat(24)}`)],
    ],
    [
      'hc:wm:rover-phone',
      [message('00001505', '0032', `1505 0028 00000010 00000008 00000001 ${'00'.repeat(28)}`)],
    ],
    ['hc:elev:10', [message('00000451', '000e', '0451 0001 0a')]],
    ['hc:elev:', 'refused'],
    ['hc:status', [message('00000801', '0013', '0801 0004 00000000')]],
    ['hc:pkt:e:451:451=0a', [message('00000451', '000e', '0451 0001 0a')]],
    ['hc:pkt:16:70e:70e=;;710=01', [message('0000070e', '0016', '070e 0000 0710 0001 01')]],
    ['hc:pkt:32:1505:', 'refused'],
    ['hc:pkt:32:1505:1505=0', 'refused'],
    ['hc:pkt:32:1505', 'refused'],
    ['hc:rec:params:0102', [message('00000b0a', '0026', '0b09 0002 0001 0b0a 0002 0102')]],
    ['hc:rec:params:', 'refused'],
    ['hc:rec:start', [message('00000b03', '0026', '0b09 0002 0001 0b03 0000')]],
    ['hc:tilt:off', [message('00000318', '000a', `0318 0011 00 00000001 ${'00'.repeat(12)}`), tiltQuery]],
    // 2.0769 m up to the phase centre
    [
      'hc:tilt:on:2',
      [message('00000318', '000a', '0318 0011 01 00000007 40009d7dbf487fcc 01 000000'), tiltQuery],
    ],
    ['hc:tilt:on:0', 'refused'],
    ['hc:tilt:on:x', 'refused'],
    ['hc:poweroff', [message('00000303', '000a', '0303 0000')]],
    ['hc:ppk:start:1.8:P1', 'refused'],
    ['hc:ppk:stop', 'refused'],
    ['hc:unknown', 'refused'],
    ['constructor', 'refused'],
  ])('%s', (line, expected) => {
    // Each line gets a new adapter, which has received no position yet. That is why the PPK marker
    // lines are refused here, while the marker test below gets messages for them.
    expect(messagesOf(line)).toEqual(expected)
  })

  test('heartbeats keep their session and count up until the next reset', () => {
    const driver = new ChcProtocolAdapter('i-series')
    // Digits 46 to 61 are bytes 23 to 30 of the message, behind 19 bytes of message head and 4 of
    // item head: four bytes of session, then four of counter.
    const beat = () => (messagesOf('hc:hb', driver) as string[])[0].slice(46, 62)
    const first = beat()
    // The first digit stays below 8, so the session number has its highest bit clear.
    expect(first).toMatch(/^[0-7]\w{7}00000000$/)
    expect(beat()).toBe(`${first.slice(0, 8)}00000001`)
    driver.reset()
    // Only the counter is compared after the reset; the session number is left open.
    expect(beat()).toMatch(/00000000$/)
  })

  test('a marker names its point, then tells height and length of the occupation, in little-endian', () => {
    const driver = new ChcProtocolAdapter('i-series')
    // A marker carries the receiver's time, so a position has to come before it.
    driver.feedBytes(received(position(2400, 345_600)), recordingHost())
    // 60090000 is week 2400 and 0000000000181541 the double 345600, both with the low byte first.
    // The length counts what follows it: the record for "P:1" has 46 bytes, 4 of them up to and
    // including the length, which leaves 42 or 2a.
    const block = (kind: string, length: string) =>
      `010bf4${length}${kind}60090000 0000000000181541 ${'00'.repeat(24)}`
    const marker = (body: string) => {
      const bytes = hexToBytes(body.replaceAll(' ', ''))!
      // The plain sum of the bytes closes the record, low byte first and cut to 16 bits. The byte
      // count in front includes these two, and like the item's own length it has its high byte
      // first.
      const sum = bytes.reduce((total, byte) => total + byte, 0)
      const record = bytesToHex(joinBytes([uint32(bytes.length + 2), bytes, Uint8Array.of(sum, sum >>> 8)]))
      return message('00000b08', '0026', `0b08${bytesToHex(uint16(record.length / 2))}${record}`)
    }
    // The name is everything behind the second value, so the colon in "P:1" belongs to it: 03 is
    // its length and 503a31 its text. The height 1.8 follows in a second message.
    expect(messagesOf('hc:ppk:start:1.8000:P:1', driver)).toEqual([
      marker(`${block('06', '2a')} 03 503a31 00`),
      marker(`${block('0c', '36')} 00 cdccccccccccfc3f ${'00'.repeat(8)}`),
    ])
    // Two positions during the occupation make the 02000000 in the stop record. Their time is the
    // same, so it is the positions that count and not the seconds between them; the one before the
    // start is left out.
    driver.feedBytes(received(position(2400, 345_600), position(2400, 345_600)), recordingHost())
    expect(messagesOf('hc:ppk:stop', driver)).toEqual([marker(`${block('07', '29')} 02000000`)])
    // A name of 217 letters would bring the record's length to 37 + 1 + 217 + 1 = 256, one more
    // than its single byte can hold.
    expect(messagesOf(`hc:ppk:start:1.8:${'x'.repeat(217)}`, driver)).toBe('refused')
  })

  test('a long message goes out in frames of up to 250 bytes; their numbers wrap after 250', () => {
    const driver = new ChcProtocolAdapter('i-series')
    // Takes the frame number and the payload length out of each frame.
    const frames = (bytes: Uint8Array) => {
      const found: number[][] = []
      for (let i = 0; i < bytes.length; i += bytes[i + 4] + 7) found.push([bytes[i + 3], bytes[i + 4]])
      return found
    }
    // 600 bytes of message around 567 bytes of corrections
    expect(frames(driver.wrapCorrections(zeros(567)))).toEqual([
      [0, 250],
      [1, 250],
      [2, 100],
    ])
    // The same adapter goes on from frame number 3, so the entry at index 246 has number 249, and
    // two entries later the count starts again at 0.
    const many = frames(driver.wrapCorrections(zeros(63_000)))
    expect(many.slice(246, 250).map(([sequence]) => sequence)).toEqual([249, 250, 0, 1])
  })

  test('corrections too long for one message go in two', () => {
    // An item's length has 16 bits, so 70,000 bytes can't go into one item.
    const host = recordingHost()
    const frames = new ChcProtocolAdapter('i-series').wrapCorrections(zeros(70_000))
    // A message whose counted length overflowed would hide the receiver's next one.
    new ChcProtocolAdapter('i-series').feedBytes(
      joinBytes([frames, received(chcItem(0x0b07, uint16(1)))]),
      host,
    )
    // The second adapter has read past both messages and found the item right behind them.
    expect(host.values.device_recording).toBe(true)
  })

  test('the receiver confirms or refuses what was written, by setting or reference', () => {
    const driver = new ChcProtocolAdapter('i-series')
    // This command writes two settings, 0x0b09 and 0x0b0a; the answer is recognised by the second,
    // which is also the reference of its message.
    const matcher = driver.replyMatcher('hc:rec:params:00')!
    expect(matcher('CHC setting 0x0b0a result 0 err 0')).toBe('accepted')
    expect(matcher('CHC setting 0x0b0a result 1 err 5')).toBe('refused')
    // An answer about another setting decides nothing, so the command goes on waiting.
    expect(matcher('CHC setting 0x0451 result 0 err 0')).toBeUndefined()
    // A plain query changes nothing that the receiver could confirm.
    expect(driver.replyMatcher('hc:status')).toBeUndefined()
  })
})

test('an attitude that is no number gives no position of the pole tip', () => {
  const host = recordingHost()
  const items = [tiltSwitch(1, 2), tiltAttitude(0, Number.NaN, 0, 90)]
  new ChcProtocolAdapter('i-series').feedBytes(received(...items), host)
  // The fields are judged one by one: the unreadable pitch is dropped and the heading kept. The
  // pole tip needs both, so it isn't published at all.
  expect(host.values.device_chc_tilt).toMatchObject({ pitchDeg: undefined, headingDeg: 90 })
  expect(host.values).not.toHaveProperty('device_ins')
})

test('height and tilt commands follow the state of the tilt sensor', () => {
  const driver = new ChcProtocolAdapter('i-series')
  const commands = () => [driver.antennaHeightCommand(1.8), driver.tiltOnCommand(1.8)]
  // Before the first tilt item it isn't known whether the receiver has a tilt sensor, so nothing
  // is offered.
  expect([...commands(), driver.capabilities().tiltData]).toEqual([undefined, undefined, false])
  driver.feedBytes(received(tiltSwitch(0, 2)), recordingHost())
  // With the sensor off, the height can only go out together with switching it on.
  expect([...commands(), driver.capabilities().tiltData]).toEqual([undefined, 'hc:tilt:on:1.8000', true])
  driver.feedBytes(received(tiltSwitch(1, 2)), recordingHost())
  // With the sensor on, the same line serves to change the height, and there is nothing left to
  // switch on.
  expect(commands()).toEqual(['hc:tilt:on:1.8000', undefined])
})

test('a rover over the radio gets the whole radio set-up, with the frequency of its channel', () => {
  const driver = new ChcProtocolAdapter('i-series')
  const settings = { cutoffDeg: 10, diffDelayS: 0, ppkRecording: false }
  // No radio lines here, and no line for the delay of 0 or for the PPK recording that is off.
  expect(driver.roverSettingsCommands({ ...settings, datalink: 'phoneInternet' })).toEqual([
    'hc:wm:rover-phone',
    'hc:elev:10',
    'hc:status',
  ])
  // A table of one entry. Channels count from 1, so channel 1 is 456.05 MHz, which as a 32-bit
  // float is the 43e40666 expected below.
  const table = chcItem(0x0719, uint32(1), float32(456.05), uint8(0))
  driver.feedBytes(received(table), recordingHost())
  const lines = driver.roverSettingsCommands({ ...settings, datalink: 'internalRadio', radioChannel: 1 })
  expect(lines).toHaveLength(15)
  expect(lines).toContain('hc:pkt:16:703:703=43e40666')
  // The work mode is written as a raw item: three numbers of 4 bytes and 28 zero bytes, 40 bytes
  // as in `hc:wm:rover-phone`.
  expect(lines[11]).toBe(`hc:pkt:32:1505:1505=000000010000000800000001${'0'.repeat(56)}`)
  // The lines are made as text and only checked when encoded, so a malformed one would show up as
  // refused here.
  for (const line of lines) expect(driver.encodeCommand(line).outcome).toBe('send')
})

test('device information from the items', () => {
  const driver = new ChcProtocolAdapter('i-series')
  // Texts with a 16-bit length in front. "first" appears in no row below, so the parts behind it
  // are found only if its length is read correctly.
  const parts = ['first', '20240102', 'board 7'].flatMap((part) => [uint16(part.length), toBytes(part)])
  driver.feedBytes(
    received(
      chcItem(0x0306, uint32(7), text('3301234', 24), text('i80', 24)),
      chcItem(0x0307, text('1.6.4', 20)),
      chcItem(0x0310, ...parts, uint16(0)),
      chcItem(0x0410, zeros(24), uint32(13), zeros(32), uint32(2)),
    ),
    recordingHost(),
  )
  // The model name in brackets comes from the received item, the rest from the constructor.
  expect(driver.displayName()).toBe('CHC i-series (i80)')
  const rows = () => driver.deviceInfoSections().map((section) => section.rows.map(({ value }) => value))
  expect(rows()).toEqual([
    ['3301234', 'i80', '1.6.4', '20240102', 'board 7', '7', ''],
    ['SINGLE', '2'],
  ])
  driver.reset()
  // The rows stay, but their values are empty: nothing of the old receiver is left.
  expect(rows().flat().join('')).toBe('')
})

test('a session with a receiver: it streams once asked, takes the pole height and becomes a radio rover', () => {
  const driver = new ChcProtocolAdapter('i-series')
  const receiver = createReceiver()
  const host = recordingHost()
  // Lets the simulated receiver run for one second and feeds the adapter whatever it sends in that
  // time.
  const oneSecond = () => driver.feedBytes(outputBytes(receiver.everySecond()), host)
  oneSecond()
  // Silent before the start-up commands; this makes sure that the sentences seen later come from
  // asking for them.
  expect(host.lines).toEqual([])
  expect(exchange(driver, receiver, driver.startupCommands(), host)).toEqual([])
  expect(host.values).toMatchObject({
    device_serial: '3301234',
    device_work_mode: 'ROVER',
    device_datalink: 'BLUETOOTH',
    device_battery_slots: [87, 64],
    device_radio_channel: 8,
    device_recording: false,
  })
  oneSecond()
  expect(host.lines[0]).toMatch(/^\$GNGGA/)

  expect(exchange(driver, receiver, [driver.tiltOnCommand(1.8)!], host)).toEqual([])
  // The new pole height and the attitude only arrive with the receiver's next output.
  oneSecond()
  expect(host.values).toMatchObject({ device_antenna_height: 1.8, device_imu_state: 'ready' })
  // The tip lies 1.8743 m below the receiver's height, more than the 1.8 m that were set, because
  // the pole is reckoned up to the phase centre.
  expect(host.values.device_ins).toMatchObject({ heightM: expect.closeTo(1170.5 - 1.8743, 3) })
  // Placed after the seconds above, as a marker can't be started before a position has come in.
  const marker = [driver.ppkMarkerStartCommand('P1', 1.8), driver.ppkMarkerFinishCommand()]
  expect(exchange(driver, receiver, marker, host)).toEqual([])

  const radio = { datalink: 'internalRadio', radioChannel: 2, cutoffDeg: 10 } as const
  const lines = driver.roverSettingsCommands({ ...radio, diffDelayS: 0, ppkRecording: false })
  expect(exchange(driver, receiver, lines, host)).toEqual([])
  // Channel 2 replaces the channel 8 that the receiver told at the start, so the change was really
  // made and read back.
  expect(host.values).toMatchObject({ device_datalink: 'RADIO', device_radio_channel: 2 })
})
