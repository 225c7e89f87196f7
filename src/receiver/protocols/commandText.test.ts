/*
 * Pins the exact text that numbers, typed fields and output settings take in command lines. The
 * first tests call the formatting helpers directly; the last passes one settings object through
 * both dialects and then varies it.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../app/texts.ts'
import { formatReceiverNumber3, separatorProblem, wholeMillimetres } from './commandText.ts'
import { dottedOutputSettingsCommands } from './dotted/dottedOutputSettings.ts'
import { flatOutputSettingsCommands } from './flat/flatOutputSettings.ts'

test.each([
  [1.5, '1.5'],
  [2, '2'],
  [100, '100'],
  [1 / 3, '0.333'],
  [-8, '-8'],
  [-0.0001, '0'],
])('%d goes out as %s', (value, text) => {
  expect(formatReceiverNumber3(value)).toBe(text)
})

test('half a millimetre is rounded up, whatever the binary fraction', () => {
  // The product with 1000 is cut to 6 decimals before rounding, so a result a hair under 1834.5
  // still becomes 1835.
  expect(wholeMillimetres(1.8345)).toBe('1835')
  expect(wholeMillimetres(1.0005)).toBe('1001')
})

test('a separator in a typed text is named, not sent', () => {
  const problem = separatorProblem({ ntripUser: 'field', ntripPassword: 'a,b' }, ',*')
  expect(problem && textIn('en', problem)).toBe('Password: this receiver cannot take the character ,')
  // The "|" is harmless while only "," and "*" are separators. On the next line it is a separator,
  // but the key list limits the check to the user name, which is absent.
  expect(separatorProblem({ ntripPassword: 'a|b' }, ',*')).toBeUndefined()
  expect(separatorProblem({ ntripPassword: 'a|b', wifiPassword: 'a|b' }, '|', ['ntripUser'])).toBeUndefined()
})

test('output settings in both dialects', () => {
  const settings = { positionRateHz: 10, imuRateHz: 20, tiltStream: true, voice: false, timeZoneHours: 4.5 }
  expect(flatOutputSettingsCommands(settings)).toEqual([
    'LOG,GGA,ONTIME,0.1',
    'LOG,INS.NAVI,ONTIME,0.05',
    'LOG,SAU,ONTIME,1',
    'SET,VOICE,DISABLE',
    '#car,,set,gnss.timezone,4.5',
  ])
  expect(dottedOutputSettingsCommands(settings).slice(1)).toEqual([
    'SET,SENSOR.FREQUENCY,5',
    'SET,DEVICE.ENABLE_TTS,NO',
  ])
  // With the tilt stream off the sensor rate goes out as 0, whatever the IMU rate; switched on
  // again, 1 Hz stays 1.
  const slow = { ...settings, positionRateHz: 0, imuRateHz: 1, tiltStream: false }
  expect(dottedOutputSettingsCommands(slow)[0]).toContain('LOGLIST,GGA:1000|')
  expect(dottedOutputSettingsCommands(slow)[1]).toBe('SET,SENSOR.FREQUENCY,0')
  expect(dottedOutputSettingsCommands({ ...slow, tiltStream: true })[1]).toBe('SET,SENSOR.FREQUENCY,1')
})
