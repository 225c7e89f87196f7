/*
 * Checks the decoding of RTCM messages, singly and as a stream. Generated messages and one known
 * frame go through the payload functions or RtcmStreamStats, which finds frames in the bytes
 * pushed to it and keeps counts, texts and observations.
 */
import { expect, test } from 'vitest'
import { baseMessage, msmMessage, rtcmEpoch, rtcmPayloadOf } from '../../scripts/fake/caster/rtcmEpoch.ts'
import { rtcmFrame } from '../../test/rtcmFrame.ts'
import { geodeticToEcef } from '../geodesy/ecef.ts'
import { joinBytes } from '../receiver/protocols/bytes.ts'
import { rtcmBasePosition, rtcmText, summariseMsm } from './rtcmMessages.ts'
import { RtcmStreamStats } from './rtcmStreamStats.ts'

test("the base's position, from the standard's own example", () => {
  const frame = Buffer.from('D300133ED7D30202980EDEEF34B4BD62AC0941986F33360B98', 'hex')
  const base = new RtcmStreamStats().push(frame)
  expect(base).toMatchObject({ messageType: 1005, stationId: 2003, antennaHeightM: 0 })
  // Converted back to earth-centred coordinates, the position must agree to the millimetre.
  const [x, y, z] = geodeticToEcef(base!)
  expect([x, y, z].map((value) => value.toFixed(3))).toEqual(['1114104.600', '-4850729.711', '3975521.464'])
  expect(rtcmBasePosition(baseMessage(7))).toMatchObject({ stationId: 7, antennaHeightM: 1.5 })
  // A 1005 payload has 19 bytes; this slice holds 18 and must give nothing.
  expect(rtcmBasePosition(frame.subarray(3, 21))).toBeUndefined()
})

test('observations by signal; too many cells, a short payload and other messages give none', () => {
  const summary = (type: number, satellites: number, signalIds: number[]) =>
    summariseMsm(
      msmMessage(
        type,
        1,
        Array.from({ length: satellites }, (_, i) => i + 1),
        signalIds,
      ),
    )
  expect(summary(1077, 10, [2, 3, 16, 24])?.signalCounts).toEqual(
    new Map(Object.entries({ '1C': 10, '1P': 10, '2L': 10, '5X': 10 })),
  )
  // Signal 5 of GLONASS has no code.
  expect(summary(1087, 3, [2, 5])).toEqual({
    constellation: 'GLO',
    satellites: [1, 2, 3],
    signalCounts: new Map([['1C', 3]]),
  })
  // 20 satellites with 4 signals make 80 cells, above the 64 that an MSM allows; the 40 cells
  // above are fine.
  expect([summary(1077, 20, [2, 3, 4, 8]), summary(1078, 1, [2]), summary(1230, 1, [2])]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  expect(summariseMsm(msmMessage(1077, 1, [1, 2, 3], [2]).subarray(0, 20))).toBeUndefined()
})

test('a stream that is cut at every byte gives the same; a damaged frame costs only itself', () => {
  const note = (text: string) => {
    const bytes = new TextEncoder().encode(text)
    // The header fields add up to 72 bits, so the text starts on a whole byte. Characters and
    // UTF-8 bytes are counted separately, as a Persian letter takes two bytes.
    const head = rtcmPayloadOf([
      [1029, 12],
      [1, 12],
      [0, 16 + 17],
      [text.length, 7],
      [bytes.length, 8],
    ])
    return rtcmFrame(joinBytes([head, bytes]))
  }
  const damaged = rtcmEpoch(1)
  // One flipped bit breaks the checksum of a single frame: 1074 is counted twice below, the other
  // observation messages three times.
  damaged[20] ^= 1
  const stream = joinBytes([rtcmEpoch(0), note(' ایستگاه '), note('  '), damaged, rtcmEpoch(2)])
  const [whole, cut] = [new RtcmStreamStats(), new RtcmStreamStats()]
  whole.push(stream)
  // Single bytes force the reader to keep an unfinished frame from one push to the next.
  for (const byte of stream) cut.push(Uint8Array.of(byte))
  expect([...cut.messages]).toEqual([...whole.messages])
  expect([...whole.messages].map(([type, { count }]) => [type, count])).toEqual([
    [1006, 1],
    [1074, 2],
    [1084, 3],
    [1094, 3],
    [1124, 3],
    [1029, 2],
  ])
  // Both notes count as messages, but the blank one adds no text and the other is trimmed.
  expect([whole.messageCount, whole.texts]).toEqual([14, ['ایستگاه']])
  expect(whole.observations.get('BDS')).toEqual({
    satelliteCount: 4,
    signalCounts: new Map([
      ['2I', 4],
      ['7I', 4],
    ]),
  })
  expect(rtcmText(baseMessage())).toBe('')
})
