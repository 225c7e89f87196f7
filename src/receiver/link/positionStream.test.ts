/*
 * Feeds NMEA lines to `handleNmeaLine` and looks at where the outcome shows: the epochs sent to
 * listeners, the live position with its age, and the live values by key. The setup clears the
 * decoder and the values, fixes the clock at noon UTC and opens a link. Tests then send sentences
 * and move the clock by hand, since both the told time and the time of arrival decide what counts
 * as a position.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { wrapNmeaSentence } from '../protocols/checksums.ts'
import type { InsSolution } from '../protocols/records.ts'
import { currentAntennaHeight } from './antennaHeight.ts'
import { antennaAwaited } from './antennaOffsets.ts'
import { epochs, lastEpoch, livePosition, type PositionEpoch, positionAgeS } from './epochs.ts'
import { tiltSurveyEnabled } from './linkState.ts'
import { clearLiveData, liveValue, publishLiveValue } from './liveData.ts'
import { handleNmeaLine, resetReceiverFixDecoderState } from './positionStream.ts'
import { activeDriver, type OpenLink, openLink, receiverConnected, setDeviceStateValue } from './receiver.ts'

let received: PositionEpoch[]
let stopListening: () => void

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 4, 2, 12) })
  useSilentEngine()
  clearLiveData()
  resetReceiverFixDecoderState()
  // `noteSentenceTime` compares links by identity, so a new object keeps the delay learned in one
  // test out of the next.
  openLink.value = {} as OpenLink
  // The receiver has spoken before it has a position.
  send(gga('115959.00', { fix: 0 }))
  // The told time also moves on by one second, from 11:59:59 to 12:00:00, so a test's first
  // sentence arrives in step and after the 900 ms trial of a new link.
  vi.advanceTimersByTime(1000)
  currentAntennaHeight.value = 0
  received = []
  stopListening = epochs.listen((epoch) => received.push(epoch))
})

afterEach(() => {
  stopListening()
  openLink.value = undefined
  vi.useRealTimers()
})

/**
 * By default an RTK fix at 35°41.982' north, 1180 m above the geoid, which lies at -9.5 m. An
 * empty `lat` blanks all four position fields.
 */
function gga(time: string, { lat = '3541.98200', fix = 4, altitude = '1180.000' } = {}): string {
  const position = lat ? `${lat},N,05120.28600,E` : ',,,'
  return wrapNmeaSentence(`GNGGA,${time},${position},${fix},18,0.7,${altitude},M,-9.500,M,1.0,0001`)
}

function send(...lines: string[]): void {
  for (const line of lines) handleNmeaLine(line)
}

test('heights are those of the ground: pole and antenna offsets are taken off', () => {
  currentAntennaHeight.value = 2
  publishLiveValue('device_antenna_mm', { name: 'A', lowerOffsetMm: 60, upperOffsetMm: 40 })
  send(gga('120000.00'))
  // Taken off are 2 m of pole and 60 + 40 mm of antenna: 1180 - 2.1 = 1177.9. The ellipsoidal
  // height adds the geoid's -9.5 m, which gives 1168.4.
  expect(received[0].orthometricHeightM).toBeCloseTo(1177.9, 6)
  expect(received[0].ellipsoidalHeightM).toBeCloseTo(1168.4, 6)
  expect(liveValue('alt')).toBeCloseTo(1177.9, 6)
  expect(received[0]).toMatchObject({
    fixQuality: 4,
    satellitesUsed: 18,
    correctionAgeS: 1,
    tiltActive: false,
  })
  // 41.982 minutes divided by 60 are 0.6997 degrees.
  expect(received[0].latDeg).toBeCloseTo(35.6997, 9)
})

test('nothing is measured from a new receiver until it has told its antenna, or has none to tell', () => {
  publishLiveValue('device_antenna_mm', '')
  antennaAwaited.value = true
  send(gga('120000.00'))
  // The position is live and can be shown, but no epoch goes out, since its height would lack the
  // antenna offsets.
  expect([received, livePosition.value === undefined]).toEqual([[], false])
  publishLiveValue('device_antenna_mm', { name: 'A', lowerOffsetMm: 60, upperOffsetMm: 40 })
  send(gga('120001.00'))
  // Back to a receiver whose antenna isn't known yet; the epoch of 12:00:02 is held back.
  publishLiveValue('device_antenna_mm', '')
  antennaAwaited.value = true
  send(gga('120002.00'))
  // There is no antenna to wait for any more, so epochs flow again without offsets.
  antennaAwaited.value = false
  send(gga('120003.00'))
  // Seconds 1 and 3 came through. Those held back at 0 and 2 are dropped, not delivered later.
  expect(received.map(({ timeOfDayMs }) => timeOfDayMs % 60_000)).toEqual([1000, 3000])
})

test('one epoch for each new time with a position, whatever else comes', () => {
  // Two of the seven lines make an epoch. The others repeat a time, come as RMC for the same time,
  // lack a position, have no fix, or no longer match their checksum because of the added 0.
  send(
    gga('120000.00'),
    gga('120000.00'),
    wrapNmeaSentence('GNRMC,120000.00,A,3541.98,N,05120.28,E,0.1,0,020526,,,R'),
    gga('120001.00'),
    gga('120002.00', { lat: '' }),
    gga('120003.00', { fix: 0 }),
    gga('120004.00').replace('*', '0*'),
  )
  expect(received.map((epoch) => epoch.timeOfDayMs % 60_000)).toEqual([0, 1000])
  expect(received[1].gnssTimeMs).toBe(Date.UTC(2026, 4, 2, 12, 0, 1))
  // The coarse copy in RMC does not replace the position of GGA.
  expect(liveValue('lat')).toBeCloseTo(35.6997, 9)
})

test('a time just after midnight belongs to the new day although the date is still the old one', () => {
  // The last date told belongs to the day that ends 0.1 s before the GGA. Midnight lies between
  // the two, so the epoch must get the next day.
  send(wrapNmeaSentence('GNZDA,235959.90,02,05,2026,00,00'), gga('000000.00'))
  expect(received[0].gnssTimeMs).toBe(Date.UTC(2026, 4, 3))
})

test('after 3 s of silence there is no live position, and the last one shows its age', () => {
  send(wrapNmeaSentence('GNGST,120000.00,,,,,0.010,0.010,0.020'), gga('120000.00'))
  // The horizontal value joins the sigmas of latitude and longitude: the root of 0.010² + 0.010²
  // is 0.0141.
  expect(received[0].hrmsM).toBeCloseTo(0.0141, 4)
  vi.advanceTimersByTime(2900)
  expect(livePosition.value).toBeDefined()
  // While the position is live its age reads 0, even 2.9 s after the sentence.
  expect(positionAgeS.value).toBe(0)
  vi.advanceTimersByTime(100)
  expect(livePosition.value).toBeUndefined()
  expect([liveValue('lat'), liveValue('ANY_hrms_m'), liveValue('ANY_fix_quality')]).toEqual(['', '', ''])
  vi.advanceTimersByTime(4000)
  // 3 s until the position was dropped and 4 s since, counted from the last sentence. The last
  // epoch is kept for showing.
  expect(positionAgeS.value).toBe(7)
  expect(lastEpoch.value?.latDeg).toBeCloseTo(35.6997, 9)
  send(gga('120008.00'))
  expect(positionAgeS.value).toBe(0)
  resetReceiverFixDecoderState()
  // The reset must also end the timers that watch for silence and count the age.
  expect(vi.getTimerCount()).toBe(0)
})

const clock = (second: number) => `1200${String(second).padStart(2, '0')}.00`
const rmc = (time: string) => wrapNmeaSentence(`GNRMC,${time},A,3541.98200,N,05120.28600,E,0.1,0,020526,,,R`)

// Run with each kind of sentence, since a receiver's position may come by either.
test.each([
  ['GGA', (time: string) => gga(time)],
  ['RMC', rmc],
])('what piled up in a link that stood still is old, and so is what the receiver repeats (%s)', (_, at) => {
  const pass = (second: number) => {
    send(at(clock(second)))
    vi.advanceTimersByTime(1000)
  }
  for (let second = 0; second < 3; second++) pass(second)
  // The last sentence in time was that of second 2; the clock now stands at 33.5 s.
  vi.advanceTimersByTime(30_500)
  received = []
  // A silence makes the app forget all else that the receiver told.
  clearLiveData()
  // The delay in `linkDelay.ts` must survive this reset, or the first late sentence would pass for
  // one that came in time.
  resetReceiverFixDecoderState()
  // Seconds 3 to 29 arrive together at 33.5 s. The sentence of second 3 is 30.5 s old and that of
  // second 29 still 4.5 s, all beyond the 3 s of a live position.
  for (let second = 3; second < 30; second++) {
    send(wrapNmeaSentence(`GNGST,${clock(second)},,,,,0.010,0.010,0.020`), at(clock(second)))
    expect([livePosition.value, positionAgeS.value]).toEqual([undefined, 33 - second])
  }
  // The sigmas that came along were just as old, so neither quality nor accuracy may appear.
  expect([received, liveValue('ANY_fix_quality'), liveValue('ANY_hrms_m')]).toEqual([[], '', ''])
  // Half a second old on arrival, so the link has caught up and the position is live again.
  send(at(clock(33)))
  expect([livePosition.value?.latDeg, positionAgeS.value]).toEqual([expect.closeTo(35.6997, 9), 0])

  // A repeat tells no new time, so it renews nothing: after five of them the position is 5 s old
  // and no longer live.
  for (let repeat = 0; repeat < 5; repeat++) {
    vi.advanceTimersByTime(1000)
    send(at(clock(33)))
  }
  expect([livePosition.value, positionAgeS.value]).toEqual([undefined, 5])
})

test('without a fix there is no accuracy, neither the last good one nor one of zero', () => {
  const accuracy = (sigma: string) => wrapNmeaSentence(`GNGST,120000.00,,,,,${sigma},${sigma},${sigma}`)
  send(gga('120000.00'), accuracy('0.010'))
  expect(liveValue('ANY_vrms_m')).toBe(0.01)
  // Losing the fix empties the accuracy at once, though no new sigmas have come.
  send(gga('120001.00', { fix: 0 }))
  expect([liveValue('ANY_fix_quality'), liveValue('ANY_vrms_m')]).toEqual([0, ''])
  // Zeros sent without a fix must not be read as a perfect accuracy.
  send(accuracy('0.000'))
  expect(liveValue('ANY_vrms_m')).toBe('')
})

test('sigmas that no longer come do not vouch for new positions', () => {
  send(wrapNmeaSentence('GNGST,120000.00,,,,,0.010,0.010,0.020'))
  // Sigmas came once, at second 0, while positions go on each second. At second 5 they still
  // count, at second 11 they no longer do.
  for (let second = 0; second <= 11; second++) {
    send(gga(`1200${String(second).padStart(2, '0')}.00`))
    vi.advanceTimersByTime(1000)
  }
  expect(received[5].hrmsM).toBeDefined()
  expect(received[11].hrmsM).toBeUndefined()
})

test('a solution of a kind of its own is a position, and none of it is left of the RTK solution before', () => {
  // The second sentence has no altitude; `alt` must become empty rather than keep the height of
  // the first.
  send(gga('120000.00'), gga('120001.00', { fix: 12, altitude: '' }))
  expect(received[1]).toMatchObject({ fixQuality: 12, orthometricHeightM: undefined })
  expect([liveValue('ANY_fix_quality'), liveValue('alt')]).toEqual([12, ''])
})

test('the pole tip is used while its solution is fresh, ready, and tilt survey is on', () => {
  const driver = activeDriver.value
  // Tilt counts only for a driver that says it has tilt data, so the capability is switched on for
  // this test.
  vi.spyOn(driver, 'capabilities').mockReturnValue({ ...driver.capabilities(), tiltData: true })
  receiverConnected.value = true
  tiltSurveyEnabled.value = true
  const solution: InsSolution = {
    latDeg: 35.7,
    lonDeg: 51.4,
    heightM: 1168.5,
    rollRad: 0.1,
    pitchRad: 0,
    status: { initialised: true, text: '' },
  }
  setDeviceStateValue('device_ins', solution)
  send(gga('120000.00'))
  expect(received[0]).toMatchObject({ latDeg: 35.7, lonDeg: 51.4, tiltActive: true })
  // The solution's height is ellipsoidal. The geoid height of -9.5 m from the GGA turns 1168.5
  // into 1178.
  expect([received[0].orthometricHeightM, received[0].ellipsoidalHeightM]).toEqual([1178, 1168.5])

  // The solution is now just over 2 s old, so the antenna's own position is used again.
  vi.advanceTimersByTime(2001)
  send(gga('120002.00'))
  // Fresh this time but not initialised, which rules it out as well.
  setDeviceStateValue('device_ins', { ...solution, status: { initialised: false, text: '' } })
  send(gga('120003.00'))
  expect(received.map((epoch) => epoch.tiltActive)).toEqual([true, false, false])
  // Both holders belong to modules and the setup doesn't touch them, so they are put back for the
  // tests that follow.
  receiverConnected.value = false
  tiltSurveyEnabled.value = false
})

test('satellites count as tracked for 10 s after their last signal', () => {
  // Satellites 02, with an empty signal, and 03, with 0, are in view but not tracked. Number 01
  // occurs in two systems and counts as two satellites.
  send(
    wrapNmeaSentence('GPGSV,1,1,03,01,40,083,46,02,17,308,,03,07,344,0'),
    wrapNmeaSentence('GBGSV,1,1,01,01,40,083,41,1'),
  )
  expect([liveValue('ANY_sats_in_view'), liveValue('ANY_sats_tracked')]).toEqual([4, 2])
  vi.advanceTimersByTime(10_500)
  // Only the GB satellite is heard again; the GP one was last heard 10.5 s ago and drops out.
  send(wrapNmeaSentence('GBGSV,1,1,01,01,40,083,41,1'))
  expect(liveValue('ANY_sats_tracked')).toBe(1)
})

test('no text at all makes it fail or publishes nonsense', () => {
  // Pieces that get past the first checks or strain the number parsing: sentence names,
  // separators, a very large number, a control character and a digit that isn't ASCII.
  const parts = [
    '$',
    'GNGGA',
    'GPGSV',
    'GNRMC',
    ',',
    '*',
    '99',
    '-',
    '.',
    '9999999999',
    'N',
    'Q',
    '\u0000',
    '٣',
  ]
  // A fixed seed gives the same texts in every run, so a failure can be repeated. The products
  // stay far below 2^53 and are therefore exact.
  let seed = 7
  const next = (limit: number): number => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % limit
  }
  for (let round = 0; round < 20_000; round++) {
    const body = Array.from({ length: next(40) }, () => parts[next(parts.length)]).join('')
    // The same text goes in bare, with a valid checksum so that it reaches the parsers, and as the
    // fields of a GGA with a time.
    send(body, wrapNmeaSentence(body), wrapNmeaSentence(`GNGGA,120000,${body}`))
  }
  // A thrown error would already have failed the test; what is left to check is that epochs made
  // from such texts lie on the globe.
  for (const { latDeg, lonDeg } of received) {
    expect(Math.abs(latDeg)).toBeLessThanOrEqual(90)
    expect(Math.abs(lonDeg)).toBeLessThanOrEqual(180)
  }
})
