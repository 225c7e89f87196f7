/*
 * Feeds NMEA sentences to a SatelliteViewModel and checks the rows, the fix and the marks drawn
 * from them. Time is a plain number handed in with each call, so the age limits are tested to the
 * millisecond without waiting. The helpers build a model, feed it and print its rows as short
 * strings; calls within a test build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { wrapNmeaSentence } from '../protocols/checksums.ts'
import { parseNmeaSentence } from '../protocols/nmea.ts'
import { displayedSnr, type SatelliteSignalRow, SatelliteViewModel } from './satelliteModel.ts'
import { satelliteMarkRadius, satellitePoint } from './skyPlot.ts'

function modelWith(nowMs: number, ...bodies: string[]): SatelliteViewModel {
  const model = new SatelliteViewModel()
  feed(model, nowMs, ...bodies)
  return model
}

function feed(model: SatelliteViewModel, nowMs: number, ...bodies: string[]): void {
  for (const body of bodies) {
    const sentence = parseNmeaSentence(wrapNmeaSentence(body))
    // A body that doesn't parse fails the test here; otherwise the model would stay unchanged and
    // a later check would mislead.
    if (!sentence) throw new Error(`not a sentence: ${body}`)
    model.handleSentence(sentence, nowMs)
  }
}

/**
 * Bands are printed in the object's own key order, which the expected strings depend on.
 */
function shown(model: SatelliteViewModel): string[] {
  return model.rows.map(({ constellation, prn, used, snr }) => {
    const bands = Object.entries(snr).map(([band, value]) => `${band}=${value}`)
    return [constellation, prn, used ? 'used' : 'unused', ...bands].join(' ')
  })
}

test('signals go by their band, and a satellite without any leaves', () => {
  const model = modelWith(
    0,
    'GPGSV,1,1,04,02,41,084,46,05,63,121,50,06,17,308,,12,74,046,51,1',
    'GPGSV,1,1,01,02,41,084,40,8',
    'GPGSV,1,1,01,05,63,121,38,9',
    'GAGSV,1,1,01,03,48,176,48,7',
    'GLGSV,1,1,01,66,55,031,45',
  )
  // GPS 6 came with an empty signal strength, so it has no band and is dropped even at age 0.
  expect(model.dropOld(0)).toBe(true)
  // Signal id 9 has no GPS name and stays '9'. It is printed before 'L1 C/A', though added later,
  // because JavaScript lists integer-like keys first. GLGSV without a signal id falls under 'L1'.
  expect(shown(model)).toEqual([
    'GPS 2 unused L1 C/A=46 L5-Q=40',
    'GPS 5 unused 9=38 L1 C/A=50',
    'GPS 12 unused L1 C/A=51',
    'Galileo 3 unused E1-BC=48',
    'GLONASS 66 unused L1=45',
  ])
  feed(model, 10_000, 'GLGSV,1,1,01,66,55,031,44')
  // Rows last seen at 0 are now 10,001 ms old, one past the limit; GLONASS 66 was seen again at
  // 10,000 and stays.
  expect(model.dropOld(10_001)).toBe(true)
  expect(shown(model)).toEqual(['GLONASS 66 unused L1=44'])
})

test('used satellites: several sentences of one epoch stand together, the next epoch replaces them', () => {
  const model = modelWith(
    0,
    'GPGSV,1,1,02,05,63,121,50,07,30,100,40',
    'GLGSV,1,1,01,05,63,121,50',
    'GAGSV,1,1,01,05,63,121,50',
    // A receiver that names no system, one sentence for each constellation
    'GNGSA,A,3,05,,,,,,,,,,,,1.8,1.0,1.5',
    'GNGSA,A,3,07,,,,,,,,,,,,1.8,1.0,1.5',
  )
  // The leading space matters: 'unused' contains 'used', but not ' used'.
  const used = () => shown(model).filter((row) => row.includes(' used'))
  // Numbers 5 and 7 are stored without a constellation, so 5 marks the GPS, GLONASS and Galileo
  // satellites alike, and 7 the GPS one.
  expect(used()).toHaveLength(4)
  // GST carries nothing for the model, but as a sentence other than GSA it ends the epoch, so 7
  // replaces the set of 5 and 7.
  feed(model, 1000, 'GPGST,120000,1,1,1,1,1,1,1', 'GNGSA,A,3,07,,,,,,,,,,,,1.8,1.0,1.5')
  expect(used()).toEqual(['GPS 7 used L1=40'])
  // The last field, 3, names Galileo, so 5 no longer marks GPS 5; the 7 without a constellation
  // still counts.
  feed(model, 1000, 'GNGSA,A,3,05,,,,,,,,,,,,1.8,1.0,1.5,3')
  expect(used()).toEqual(['GPS 7 used L1=40', 'Galileo 5 used L1=50'])
})

test("the receiver's own table is preferred while it is fresh, and names no satellites by itself", () => {
  const model = modelWith(0, 'GBGSV,1,1,01,14,44,133,45,1')
  const bands = { L1: 45, L5: 42 }
  model.mergeSnrTable(
    {
      satellites: [
        { talker: 'GB', prn: 14, snr: bands },
        { talker: 'GP', prn: 1, snr: bands },
      ],
      receivedMs: 0,
    },
    0,
  )
  // GPS 1 is only in the table, not in any GSV, so it gets no row.
  expect(model.rows).toHaveLength(1)
  // The table counts as fresh below 15,000 ms; at exactly that age the GSV value returns.
  expect(displayedSnr(model.rows[0], 14_999)).toEqual(bands)
  expect(displayedSnr(model.rows[0], 15_000)).toEqual({ 'B1I D1': 45 })
})

test('time needs a date first; a lost fix and a silent link leave no old position', () => {
  const gga = (time: string, quality: number) =>
    `GPGGA,${time},3541.982,N,05120.286,W,${quality},14,0.9,1180.0,M,-9.5,M,1.0,9999`
  const model = modelWith(0, gga('115959.00', 4))
  expect(model.fix).toMatchObject({ fixQuality: 4, satellitesUsed: 14, altitudeM: 1180 })
  // 05120.286 is 51 degrees and 20.286 minutes: 51 + 20.286 / 60 = 51.3381, negative for west.
  expect(model.fix.position?.lonDeg).toBeCloseTo(-51.3381, 6)
  expect(model.fix.timeMs).toBeUndefined()

  // ZDA brings the date; the GGA after it keeps that day and sets the time of day to 12:00:00.
  feed(model, 1000, 'GPZDA,115959.00,30,12,2026,00,00', gga('120000.00', 4))
  expect(new Date(model.fix.timeMs ?? 0).toISOString()).toBe('2026-12-30T12:00:00.000Z')
  // Quality 0 clears the old position before the new values are merged in, since merging alone
  // would keep it.
  feed(model, 2000, 'GPGGA,120001.00,,,,,0,03,,,M,,M,,')
  expect(model.fix).toMatchObject({ fixQuality: 0, satellitesUsed: 3 })
  expect(model.fix.position).toBeUndefined()

  feed(model, 3000, gga('120002.00', 4))
  // The last sentence came at 3000: an age of 3000 ms is still allowed, 3001 is not.
  expect(model.dropOld(6000)).toBe(false)
  expect(model.dropOld(6001)).toBe(true)
  expect(model.fix).toEqual({})
})

test('marks of the sky plot', () => {
  const row: SatelliteSignalRow = { constellation: 'GPS', prn: 5, used: true, lastSeenMs: 0, snr: {} }
  const point = (elevationDeg?: number, azimuthDeg?: number) =>
    satellitePoint({ ...row, elevationDeg, azimuthDeg }, 90)
  expect(point(90, 120)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(0) })
  expect(point(0, 90)).toEqual({ x: expect.closeTo(90), y: expect.closeTo(0) })
  // With radius 90, each degree of elevation is one unit: 30 degrees up leaves 60 from the centre.
  // South is positive y, as y grows downwards.
  expect(point(30, 180)).toEqual({ x: expect.closeTo(0), y: expect.closeTo(60) })
  expect([point(95, 10), point(-3, 10), point(40)]).toEqual([undefined, undefined, undefined])

  const radius = (snr: Record<string, number>) => satelliteMarkRadius({ ...row, snr }, 0)
  // Only the strongest band counts: 7 + 7 * (44 - 15) / 35 = 12.8.
  expect(radius({ L1: 30, L5: 44 })).toBeCloseTo(12.8)
  // Strengths are clamped, so no signal and 10 give the smallest mark, and 54 gives the largest.
  expect([radius({}), radius({ L1: 10 }), radius({ L1: 54 })]).toEqual([7, 7, 14])
})
