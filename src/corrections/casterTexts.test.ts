/*
 * Checks the helpers around a caster: reading and sorting the streams of its source table, turning
 * typed addresses into a request, and writing the GGA sentence of a fixed place. Time is passed in
 * as a value, so the results do not depend on the clock.
 */
import { expect, test } from 'vitest'
import { correctionSource, hostProblem, loginProblem, readPort } from './casterAddress.ts'
import { fixedGgaSentence } from './fixedGga.ts'
import { listStreams, parseSourceTableStreams } from './sourceTable.ts'

test('streams of a source table: a line needs a mount point; the true distance counts', () => {
  // "STR;;x" has no mount point and is dropped; "STR;MOUNT" ends early, and its missing fields
  // become empty texts.
  const short = ['CAS;x', 'STR;RTCM32;Tehran;RTCM 3.2', 'STR;;x', 'STR;MOUNT', 'ENDSOURCETABLE']
  expect(parseSourceTableStreams(short)).toEqual([
    { mountpoint: 'RTCM32', identifier: 'Tehran', format: 'RTCM 3.2', position: undefined },
    { mountpoint: 'MOUNT', identifier: '', format: '', position: undefined },
  ])
  const at = (name: string, lat: string, lon: string) => `STR;${name};;;;;;;;${lat};${lon};0;0`
  const streams = parseSourceTableStreams([
    at('FAR', '35.70', '52'),
    at('NET', '0.00', '0.00'),
    at('ODD', 'x', ''),
    at('NEAR', '35.8142', '51.4'),
    at('WEST', '10', '300'),
  ])
  // NEAR lies 0.1142 degrees north, about 12.7 km; FAR lies 0.6 degrees east, at this latitude
  // 54.3 km. NET at 0, 0 and the unreadable ODD get no distance and come last.
  expect(
    listStreams(streams, { latDeg: 35.7, lonDeg: 51.4 }).map((s) => [s.mountpoint, s.distanceKm?.toFixed(1)]),
  ).toEqual([
    ['NEAR', '12.7'],
    ['FAR', '54.3'],
    ['WEST', expect.any(String)],
    ['NET', undefined],
    ['ODD', undefined],
  ])
  expect(listStreams(streams, undefined).map((s) => s.mountpoint)).toEqual([
    'FAR',
    'NEAR',
    'NET',
    'ODD',
    'WEST',
  ])
})

test('what can be called: hosts and mount points that would change the request are refused', () => {
  const good = { host: ' caster.example ', port: '2101', mountpoint: ' /RTCM32' }
  expect(correctionSource('ntrip', good)).toMatchObject({
    host: 'caster.example',
    port: 2101,
    mountpoint: 'RTCM32',
  })
  expect(correctionSource('ntrip', { ...good, host: '[fe80::1]' })?.host).toBe('fe80::1')
  expect(correctionSource('ntrip', { ...good, host: '۱۰.۰.۰.۱', port: '۲۱۰۱' })).toMatchObject({
    host: '10.0.0.1',
    port: 2101,
  })
  // Each case spoils one field of a good address, so that field alone explains the refusal.
  for (const wrong of [
    { host: 'http://caster.example' },
    { host: 'caster.example:2101' },
    { host: '' },
    { port: '0' },
    { port: '65536' },
    { mountpoint: '' },
    { mountpoint: 'A HTTP/1.0\r\nX: y' },
  ]) {
    expect(correctionSource('ntrip', { ...good, ...wrong })).toBeUndefined()
  }
  expect(correctionSource('tcp', { host: 'h', port: '1' })).toBeDefined()
  expect([hostProblem('a b'), loginProblem('pass word'), loginProblem('رمز')]).not.toContain(undefined)
  expect([loginProblem('p@ss:w0rd~'), readPort('2101.5'), readPort('')]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
})

test('the GGA of a fixed place', () => {
  const now = new Date('2026-05-04T03:02:01.9Z')
  // -7.5 degrees are 7 degrees and 30 minutes south, hence 0730.0000,S. The 0.9 s are cut off, not
  // rounded.
  expect(fixedGgaSentence({ latDeg: -7.5, lonDeg: 51.25, heightM: 12 }, now)).toBe(
    '$GPGGA,030201.00,0730.0000,S,05115.0000,E,1,08,1.0,12.000,M,0.0,M,,*7F',
  )
  // The minutes would round to 60.0000, which has to carry over to 36 degrees.
  expect(fixedGgaSentence({ latDeg: 35.99999999999, lonDeg: 0, heightM: 0 }, now)).toContain(
    ',3600.0000,N,00000.0000,E,',
  )
  expect(fixedGgaSentence({ latDeg: 91, lonDeg: 0, heightM: 0 }, now)).toBeNull()
  expect(fixedGgaSentence({ latDeg: 1, lonDeg: 0, heightM: undefined }, now)).toBeNull()
})
