/*
 * Checks that a reference station log is read into a position and names, and that damaged or
 * incomplete lines give undefined.
 */
import { expect, test } from 'vitest'
import { crc32Log, nmeaChecksum } from './checksums.ts'
import { parseRefStationLog } from './refStationLog.ts'

const body =
  'REFSTATIONA,COM1,0,60.0,FINESTEERING,2300,1000,0,0,18;0,3240666.3928,4049356.1708,3701893.9709,0,1234,"B 7"'
/**
 * Padded to eight digits, as a CRC with leading zeros would otherwise come out too short.
 */
const crc = (text: string) => crc32Log(text).toString(16).padStart(8, '0')

test('a station log gives the place of the base and its names', () => {
  const station = parseRefStationLog(`#${body}*${crc(body)}`)
  expect(station).toMatchObject({ id: '1234', name: 'B 7' })
  expect(station?.latDeg).toBeCloseTo(35.7, 6)
  expect(station?.lonDeg).toBeCloseTo(51.33, 6)
  expect(station?.heightM).toBeCloseTo(1170.5, 3)
})

// Rows that test the content carry a correct CRC, so that the checksum cannot be what rejects
// them.
test.each([
  ['a good XOR instead of the CRC', `#${body}*${nmeaChecksum(body)}`],
  ['a wrong CRC', `#${body}*00000000`],
  ['a CRC cut short', `#${body}*${crc(body).slice(1)}`],
  ['no data part', `#REFSTATIONA,x*${crc('REFSTATIONA,x')}`],
  [
    'no coordinates',
    (() => {
      // The CRC is computed anew over the changed text, which leaves the empty X field as the only
      // fault.
      const empty = body.replace('3240666.3928', '')
      return `#${empty}*${crc(empty)}`
    })(),
  ],
])('%s gives nothing', (_, line) => {
  expect(parseRefStationLog(line)).toBeUndefined()
})
