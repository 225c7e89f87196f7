/*
 * Checks the pure functions that turn the receiver's texts into modules, health groups and battery
 * display, without rendering anything. Most cases sit on a limit or use malformed input, so a
 * changed comparison or parsing rule shows up here.
 */
import { expect, test } from 'vitest'
import { textIn } from '../../../app/texts.ts'
import { batteryBars, batteryLevel, batteryLevelColor } from './battery.ts'
import { readReceiverHealth } from './health.ts'
import { readReceiverModules } from './modules.ts'

test('modules: what is fitted, with the board’s firmware wherever it stands', () => {
  // The firmware entry comes before its module and has a second '=' in its value. '=x' has no key
  // and 'y' no '=', so both drop out.
  const modules = readReceiverModules(' GNSS firmware=6.1=b|GNSS=Board 1|Radio=None|=x|y|Laser=L1 ')
  expect(modules).toEqual([
    { key: 'GNSS', label: { en: 'GNSS board', fa: 'برد GNSS' }, fitted: 'Board 1', firmware: '6.1=b' },
    { key: 'Radio', label: { en: 'UHF radio', fa: 'رادیوی UHF' }, fitted: undefined },
    { key: 'Laser', label: 'Laser', fitted: 'L1' },
  ])
  // Unreadable text gives undefined, but firmware without its module gives an empty list.
  expect(['', 'GNSS', 'GNSS firmware=6.1'].map(readReceiverModules)).toEqual([undefined, undefined, []])
})

// 59.9 shows as 60° yet stays good, because the level uses the unrounded number.
test.each([
  ['Temperature=59.9 °C', '60°', 'good'],
  ['Temperature=60.0 °C', '60°', 'fair'],
  ['Temperature=72.4 °C', '72°', 'bad'],
  ['CPU=85.0 %', '85%', 'bad'],
  ['Memory free=31 %', '31%', 'good'],
  ['Memory free=30 %', '30%', 'fair'],
  ['Memory free=15 %', '15%', 'bad'],
])('%s is a gauge that reads %s: %s', (entry, value, level) => {
  expect(readReceiverHealth(entry, '')?.gauges).toMatchObject([{ value, level }])
})

test('free storage needs its total for a bar; other values are messages', () => {
  const health = readReceiverHealth(
    'Internal storage free=512 MB|SD card free=1.2 GB|Temperature=unknown|Uptime=1 h 5 min|Current=-0.62 A (discharging)',
    'Storage=7.3 GB|SD card=None',
  )
  // 512 MB is 0.5 GB, and 1 - 0.5 / 7.3 is about 0.9315, past the 92 % limit.
  expect(health?.storages).toMatchObject([
    { free: '512 MB', total: '7.3 GB', usedFraction: expect.closeTo(0.9315, 3), level: 'bad' },
  ])
  const messages = health?.messages.map(({ label, value }) => [textIn('en', label), textIn('fa', value)])
  expect(messages).toEqual([
    ['SD card free', '1.2 GB'],
    ['Temperature', 'unknown'],
    ['Uptime', '1 ساعت 5 دقیقه'],
    ['Current', '-0.62 A (تخلیه)'],
  ])
  // Module sizes alone don't make a health report.
  expect(readReceiverHealth('', 'Storage=7.3 GB')).toBeUndefined()
})

test('a failed firmware update differs from one that is on its way', () => {
  const update = (text: string) => readReceiverHealth(`Firmware update=${text}`, '')?.firmwareUpdate
  expect(update('Failed: no space')).toEqual({
    failed: true,
    text: { en: 'Failed: no space', fa: 'ناموفق: فضای کافی نیست' },
  })
  expect(update('Installs on next restart')?.failed).toBe(false)
})

// Both 20 and 50 belong to the higher colour, and each also adds a bar.
test.each([
  [19, 0, '#C62828'],
  [20, 1, '#E65100'],
  [50, 3, '#2E7D32'],
  [94, 5, '#2E7D32'],
  [95, 6, '#2E7D32'],
])('a battery of %i %% shows %i bars in %s', (percent, bars, color) => {
  expect([batteryBars(percent), batteryLevelColor(percent)]).toEqual([bars, color])
})

test('a battery level is a whole number or unknown', () => {
  expect([80, ' 7 ', '', 'x', 8.5].map(batteryLevel)).toEqual([80, 7, undefined, undefined, undefined])
})
