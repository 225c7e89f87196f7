/*
 * Feeds plain reply tables to the functions that build the link health and checks the English
 * texts, levels and sections that come out. No driver or connection is needed, because
 * readLinkHealth takes its replies through a callback.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../../app/texts.ts'
import { classifyLinkStatus, readLinkHealth } from './linkHealth.ts'

/**
 * Keys missing from the table read as '', the same as a receiver that has not told them. Rows of
 * all sections are merged by label alone, so labels must differ between sections for a value to be
 * found.
 */
function read(replies: Record<string, string>) {
  const health = readLinkHealth((key) => replies[key] ?? '', [{ code: 3, name: 'TrimTalk 450S' }])
  const rows = health.sections.flatMap((section) => section.rows)
  return {
    ...health,
    titles: health.sections.map((section) => textIn('en', section.title)),
    values: Object.fromEntries(rows.map((row) => [textIn('en', row.label), row.value])),
  }
}

// An unknown code and a text that is no code are both shown as they came, with level unknown. An
// empty status is worded differently, as "No data".
test.each([
  ['435', 'Connected to server.', 'good'],
  ['409', 'Connecting server.', 'warn'],
  ['438', 'Network Disconnected', 'bad'],
  ['600', 'Initializing', 'bad'],
  ['999', 'Code 999', 'unknown'],
  ['busy', 'Code busy', 'unknown'],
  ['', 'No data', 'unknown'],
])('status "%s" reads %s: %s', (status, text, level) => {
  const classified = classifyLinkStatus(status)
  expect([textIn('en', classified.text), classified.level]).toEqual([text, level])
})

// Numbers outside the range are clamped to 0 and 100, while text that is no number gives undefined
// and not 0.
test.each([
  ['87%', 87],
  ['150', 100],
  ['-5', 0],
  ['strong', undefined],
  ['', undefined],
])('signal level "%s"', (level, percent) => {
  expect(read({ 'NETWORK.SIGNAL_LEVEL': level }).signalPercent).toBe(percent)
})

// Lower-case replies are given on purpose, as the result must not depend on case. Both mount
// points are set, and a base must show its own, BASE1.
test('a base on the internet shows its caster without the password, and its corrections', () => {
  const { titles, values, workMode } = read({
    'DEVICE.SYS_MODE': 'Reference',
    'DEVICE.CUR_DATALINK': 'network',
    'NETWORK.MODE': 'ntrip',
    'NETWORK.ADDR': 'caster.example',
    'NETWORK.PORT': '2101',
    'NETWORK.MOUNTPOINT': 'ROVER1',
    'NETWORK.MOUNTPOINT_BASE': 'BASE1',
    'NETWORK.MOUNTPOINTUSERPASS': 'ali|secret',
    'GPS.BASE.DIFF_TYPE': 'cmrplus',
  })
  expect(workMode).toBe('BASE')
  expect(titles).toEqual(['Positioning', 'CORS', 'Carrier', 'Base'])
  expect(values).toMatchObject({
    'Connection mode': 'CORS',
    Server: 'caster.example:2101',
    'Base access point': 'BASE1',
    User: 'ali',
    'Diff mode': 'CMR+',
    'GGA upload interval': '',
  })
})

test('a radio rover shows the frequency of its channel and the name of its protocol', () => {
  const radio = {
    'DEVICE.SYS_MODE': 'ROVER',
    'DEVICE.CUR_DATALINK': 'DUAL',
    'RADIO.CHANNEL': '2',
    'RADIO.FREQUENCY': '438.125| 440.125 |',
    'RADIO.MODE': '3',
  }
  const { titles, values } = read(radio)
  expect(titles).toEqual(['Positioning', 'Radio'])
  expect(values).toMatchObject({ Frequency: '440.125 MHz', Protocol: 'TrimTalk 450S' })
  // Channel 3 lies beyond the two listed frequencies and code 9 has no known protocol: the first
  // stays empty, the second shows the raw code.
  expect(read({ ...radio, 'RADIO.CHANNEL': '3', 'RADIO.MODE': '9' }).values).toMatchObject({
    Frequency: '',
    Protocol: '9',
  })
})

test('the corrections’ format is never guessed, nor is what was not told', () => {
  const format = (code: string) =>
    read({ 'DEVICE.SYS_MODE': 'BASE', 'GPS.BASE.DIFF_TYPE': code }).values['Diff mode']
  expect(['RTCM32', 'RTCM4', ''].map(format)).toEqual(['RTCM3 MSM', 'RTCM4', ''])
  const { constellations } = read({ 'GPS.GPS': 'enable', 'GPS.SBAS': 'NO' })
  // In the order of the constellation keys: GPS is on, SBAS was reported off, and the five that
  // were not told stay undefined.
  expect(constellations.map(({ isOn }) => isOn)).toEqual([
    true,
    undefined,
    undefined,
    undefined,
    false,
    undefined,
    undefined,
  ])
  // The same Bluetooth datalink reads differently by work mode.
  const linkText = (mode: string) =>
    textIn('en', read({ 'DEVICE.SYS_MODE': mode, 'DEVICE.CUR_DATALINK': 'BLUE' }).datalinkText)
  expect(['MOBILE', 'BASE'].map(linkText)).toEqual(['Phone Internet', 'Bluetooth'])
})
