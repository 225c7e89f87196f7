/*
 * Checks the texts shown for receiver replies, battery levels, flags and the device information of
 * the dotted-key dialect.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../../app/texts.ts'
import { dottedInfoSections } from '../dotted/dottedInfo.ts'
import { receiverReplyStatusText } from '../dotted/replyCodes.ts'
import { batteryLevelsText, capitalizeWord, yesNoText } from './deviceInfo.ts'

// Blanks around a reply and leading zeros do not matter; a reply without a known text is shown as
// it came, trimmed.
test.each([
  [' 602 ', 'Base has started.'],
  ['0502', 'recording.'],
  ['600', 'Initializing'],
  ['999', '999'],
  [' OK', 'OK'],
])('reply %s reads %s', (reply, text) => {
  expect(receiverReplyStatusText(reply)).toBe(text)
})

// Levels are limited to 100, and a dash marks an unreadable battery only while another one is
// readable.
test.each([
  ['80|x|55', '80% / — / 55%'],
  ['120', '100%'],
  ['x|', ''],
])('battery levels %s read %s', (levels, text) => {
  expect(batteryLevelsText(levels)).toBe(text)
})

test('words and flags', () => {
  expect([capitalizeWord('ROVER'), capitalizeWord('')]).toEqual(['Rover', ''])
  expect([yesNoText('on'), yesNoText('0'), yesNoText('')]).toEqual(['Yes', 'No', ''])
})

test('antenna offsets of a dotted-key receiver are sums in metres; an unknown one stays empty', () => {
  // H alone, 600, gives 0.060, and 600 + 750 = 1350 gives 0.135. No reply for L2 is present, so
  // its row stays empty.
  const replies = new Map([
    ['ANTENNA.H', '600'],
    ['ANTENNA.HL1', '750'],
    ['DEVICE.CUR_DATALINK', 'blue'],
    ['RADIO.MODE', '23'],
  ])
  const rows = dottedInfoSections((key) => replies.get(key) ?? '').flatMap((section) => section.rows)
  const shown = Object.fromEntries(rows.map((row) => [textIn('en', row.label), row.value]))
  expect(shown).toMatchObject({
    'SHMP Offset': '0.060',
    'L1 Offset': '0.135',
    'L2 Offset': '',
    'Current DataLink': 'Phone Internet',
    'Radio Protocol': 'Protocol 23',
  })
})
