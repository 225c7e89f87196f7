/*
 * Checks that the flat tilt sentence is split into position, attitude and status, and that a
 * missing position does not take the attitude with it.
 */
import { expect, test } from 'vitest'
import { wrapNmeaSentence } from './checksums.ts'
import { parseInsNaviFlat } from './insNavi.ts'

/**
 * Builds 30 values and cuts them to the wanted count; the status sits at index 19, the last field
 * of the shorter form.
 */
const sentence = (lat: string, lon: string, height: string, status: string, fields = 20) => {
  const all = ['INS.NAVI', '123', lat, lon, height, '', '', '', '0.01', '-0.02', ...Array(20).fill('0')]
  all[19] = status
  return wrapNmeaSentence(all.slice(0, fields).join(','))
}

test('a tilt sentence gives position, attitude in radians and status', () => {
  expect(parseInsNaviFlat(sentence('35.7', '51.4', '1200.5', '3'))).toEqual({
    latDeg: 35.7,
    lonDeg: 51.4,
    heightM: 1200.5,
    pitchRad: 0.01,
    rollRad: -0.02,
    status: { word: 3, text: 'POLE 0x3 (bits undecoded)', initialised: true },
  })
})

test('zero or nonsense as a position is none, the attitude stays', () => {
  expect(parseInsNaviFlat(sentence('0', '0', '0', '1', 21))).toMatchObject({
    latDeg: undefined,
    heightM: undefined,
    pitchRad: 0.01,
    status: { initialised: false },
  })
  // 935.7 is beyond 90 degrees, so the latitude is none and the height goes with it.
  expect(parseInsNaviFlat(sentence('935.7', '51.4', '1200', '1'))?.heightM).toBeUndefined()
  expect(parseInsNaviFlat(sentence('35.7', '51.4', '', '1'))).toMatchObject({
    latDeg: 35.7,
    heightM: undefined,
  })
})

test('other field counts and wrong checksums are refused', () => {
  expect(parseInsNaviFlat(sentence('35.7', '51.4', '1', '1', 22))).toBeUndefined()
  // Changed after wrapping, so the old checksum no longer fits.
  expect(parseInsNaviFlat(sentence('35.7', '51.4', '1', '1').replace('35.7', '35.8'))).toBeUndefined()
})
