/*
 * Feeds the dotted-key driver complete text lines and checks what reaches a recording host, which
 * commands come back and how replies are matched. The helper heard builds a fresh driver and host
 * for each case, so stored replies do not leak from one test to another. Its hear function adds a
 * CRC-8 to a text, while xorLine adds the XOR checksum that some sentences need. The last test
 * goes through createReceiverDriver to cover brand and model names as well.
 */
import { expect, test } from 'vitest'
import { recordingHost } from '../../../../test/recordingHost.ts'
import { rtcmFrame } from '../../../../test/rtcmFrame.ts'
import { crc8Hex, crc32Log, nmeaChecksum, wrapNmeaSentence } from '../checksums.ts'
import { createReceiverDriver } from '../createDriver.ts'
import { latin1 } from '../lineFramer.ts'
import type { InsSolution } from '../records.ts'
import { ReplyAdapterGeIns } from './dottedDriver.ts'

/** A driver that has heard the texts, each in its frame. */
function heard(...texts: string[]) {
  const driver = new ReplyAdapterGeIns('STONEX', 'Generic')
  const host = recordingHost()
  // The checksum is taken over the text with its "@", as crc8Hex expects; leaving it out would
  // make the driver drop the line.
  const hear = (text: string): void => driver.handleLine(`@${text}*${crc8Hex(`@${text}`)}`, host)
  texts.forEach(hear)
  return { driver, host, hear, values: host.values }
}

function xorLine(text: string): string {
  return `@${text}*${nmeaChecksum(text)}`
}

// The line ending in 00 fits neither checksum, so it changes no value and is not reported as a
// reply: two replies remain of three lines.
test('replies with either checksum are read, damaged ones are not', () => {
  const { driver, host, values } = heard('GNSS,GET,DEVICE.INFO.MODEL,OK,S3II')
  expect(values.device_model).toBe('S3II')
  expect(driver.label()).toBe('STONEX S3II')
  driver.handleLine(xorLine('GNSS,GET,DEVICE.INFO.MODEL,OK,S9'), host)
  driver.handleLine('@GNSS,GET,DEVICE.INFO.MODEL,OK,bad*00', host)
  expect(values.device_model).toBe('S9')
  expect(host.replies).toHaveLength(2)
})

// An empty battery slot stays undefined, 120 is capped at 100, and the percentage is the first
// known slot. Unreadable frequencies are dropped from the list, and an ERROR result publishes no
// value.
test.each([
  ['DEVICE.POWER_LEVEL,OK,|85|120', { device_battery_slots: [undefined, 85, 100], device_battery_pct: 85 }],
  ['DEVICE.RECORD.STATUS,OK, 0502', { device_record_status: '0502', device_recording: true }],
  ['RADIO.FREQUENCY,OK,463.125|x|464.5', { device_radio_freq_table: [463.125, 464.5] }],
  ['DEVICE.BATTERY_CHARGING,OK,yes', { device_battery_charging: true }],
  ['DEVICE.BATTERY_CHARGING,OK,maybe', {}],
  ['DEVICE.SYS_MODE,ERROR,2', {}],
])('GET,%s', (text, expected) => {
  // The last reply is recorded for every accepted GNSS line, also a refused one, so it is taken
  // out before comparing.
  const { device_last_reply: _, ...values } = heard(`GNSS,GET,${text}`).values
  expect(values).toEqual(expected)
})

test('byte totals are published with their growth; a receiver may start them anew', () => {
  const { hear, values } = heard('GNSS,GET,DEVICE.RTK.TXDATA,OK,1000')
  expect(values.device_corr_tx_bytes).toBeUndefined()
  hear('GNSS,GET,DEVICE.RTK.TXDATA,OK,1500')
  expect(values).toMatchObject({ device_corr_tx_total: 1500, device_corr_tx_bytes: 500 })
  // Cleared by hand to show that the fall from 1500 to 200 publishes no growth, while the total
  // itself does follow.
  values.device_corr_tx_bytes = undefined
  hear('GNSS,GET,DEVICE.RTK.TXDATA,OK,200')
  expect(values).toMatchObject({ device_corr_tx_total: 200, device_corr_tx_bytes: undefined })
})

test('the antenna is known once all its dimensions are; they come in tenths of a millimetre', () => {
  const dimensions = ['TYPE,OK,POLE', 'R,OK,740', 'H,OK,416', 'HL1,OK,377']
  const { hear, values } = heard(...dimensions.map((text) => `GNSS,GET,ANTENNA.${text}`))
  // Type, R, H and HL1 are known here but HL2 is not, so the text form has to wait for the fifth
  // reply.
  expect(values.device_antenna).toBeUndefined()
  hear('GNSS,GET,ANTENNA.HL2,OK,280')
  expect(values.device_antenna).toBe('POLE,74.0,41.6,37.7,28.0')
  expect(values.device_antenna_mm).toMatchObject({ lowerOffsetMm: 41.6, upperOffsetMm: 37.7 })
})

test('tilt, reference station and signal strengths', () => {
  const { driver, host, values } = heard(
    `GEINS,1,35.7,51.4,1168.5,0,0,0,90,-45,0,0,0,0,0,0,0,0,0,0,2`,
    'GEREF,1,2,3',
  )
  // The 90 and -45 are degrees in fields 8 and 9, and the closing 2 is field 20, the status.
  expect(values.device_ins).toMatchObject({ latDeg: 35.7, heightM: 1168.5, status: { initialised: true } })
  expect((values.device_ins as InsSolution).pitchRad).toBeCloseTo(Math.PI / 2)
  expect((values.device_ins as InsSolution).rollRad).toBeCloseTo(-Math.PI / 4)
  // These two kinds carry the XOR checksum only.
  expect(values.device_ref_station).toBeUndefined()
  // Latitude and longitude both at 0 mean that no station position is known, so nothing is
  // published.
  driver.handleLine(xorLine('GEREF,0,0,0,none'), host)
  expect(values.device_ref_station).toBeUndefined()
  driver.handleLine(xorLine('GEREF,35.7,51.3,1176.5,9999'), host)
  expect(values.device_ref_station).toMatchObject({ latDeg: 35.7, id: '9999' })
  // After two leading fields come groups of four: a satellite number and three strengths. Number
  // 161 becomes GA 1 and 203 becomes GB 3; 61 lies in no known range and 7 has no strength, so
  // both are left out.
  driver.handleLine(xorLine('GESNR,4,2,44.4,0,,161,0,0,40,203,50,0,0,61,50,0,0,7,0,0,0'), host)
  expect(values.device_snr_table).toMatchObject({
    satellites: [
      { talker: 'GP', prn: 2, snr: { L1: 44 } },
      { talker: 'GA', prn: 1, snr: { L5: 40 } },
      { talker: 'GB', prn: 3, snr: { L1: 50 } },
    ],
  })
})

test('standard sentences go on, sensor lines do not', () => {
  const { driver, host } = heard()
  const zda = wrapNmeaSentence('GNZDA,120000,02,05,2026,,')
  for (const line of [zda, '$SENSOR,1', 'noise']) driver.handleLine(line, host)
  expect(host.lines).toEqual([zda])
})

// The key must match whole, so AB does not answer A. A GET reply ends in its value and is accepted
// without a closing OK, and GETALL takes the GET reply of any key.
test.each([
  ['SET,DEVICE.SYS_MODE,BASE', 'GNSS,SET,DEVICE.SYS_MODE,BASE,OK', 'accepted'],
  ['SET,DEVICE.ANT_HEIGHT,1.8', 'GNSS,SET,DEVICE.ANT_HEIGHT,1.8,ERROR,2', 'refused'],
  ['SET,DEVICE.STARTBASE', 'GNSS,SET,DEVICE.STARTBASE,ERROR,4', 'refused'],
  ['SET,A', 'GNSS,SET,AB,OK', undefined],
  ['SET,A', 'GNSS,GET,A,OK,1', undefined],
  ['GET,A', 'GNSS,GET,A,OK,1', 'accepted'],
  ['GETALL', 'GNSS,GET,A,OK,1', 'accepted'],
  ['LOGALL', 'GNSS,LOGALL,OK', 'accepted'],
  ['LOG,GESNR,ONTIME,5S', 'GNSS,LOG,GESNR,ONTIME,5S,OK', 'accepted'],
])('%s and the reply %s: %s', (line, reply, outcome) => {
  const { driver } = heard()
  // The 00 is no real checksum; the matcher only cuts it off and leaves checking to handleLine.
  expect(driver.replyMatcher(line)?.(`@${reply}*00`)).toBe(outcome)
})

test('corrections go out in whole frames with length and CRC', () => {
  const { driver } = heard()
  const frame = rtcmFrame(Uint8Array.of(1, 2, 3, 4))
  // Six bytes are less than the frame of 10, so they wait in the driver until the rest arrives.
  expect(driver.wrapCorrections(frame.subarray(0, 6))).toHaveLength(0)
  const block = driver.wrapCorrections(frame.subarray(6))
  expect([...block.subarray(0, 8)]).toEqual([0xcc, 0x33, 0, 0, 1, 0, 10, 0])
  expect(block.subarray(8, 18)).toEqual(frame)
  // The block is 8 bytes of header, the 10 of the frame and 4 of CRC. The CRC starts at offset 18,
  // low byte first, and covers the frame alone.
  expect(new DataView(block.buffer).getUint32(18, true)).toBe(crc32Log(latin1(frame)))
})

test('what is asked every 3 s depends on the mode and the data link', () => {
  const { driver, hear } = heard('GNSS,GET,DEVICE.SYS_MODE,OK,ROVER', 'GNSS,GET,DEVICE.CUR_DATALINK,OK,BLUE')
  expect(driver.statusPollCommands()).toEqual([])
  hear('GNSS,GET,DEVICE.CUR_DATALINK,OK,UHF')
  expect(driver.statusPollCommands()).toEqual(['GET,DEVICE.RTK.RXDATA'])
  // Clears the poll counter along with the stored replies. Two polls have already been made, and
  // without the reset the network question would come at the third call below, not at the first
  // and fifth.
  driver.reset()
  hear('GNSS,GET,DEVICE.SYS_MODE,OK,BASE')
  hear('GNSS,GET,DEVICE.CUR_DATALINK,OK,NETWORK')
  const polls = Array.from({ length: 5 }, () => driver.statusPollCommands().length)
  expect(polls).toEqual([2, 1, 1, 1, 2])
})

test('the tilt sensor is switched on at its best rate when it is off', () => {
  const { driver, hear } = heard()
  // No rates are known yet, so the fallback of 5 is asked for; once the receiver lists 1, 5 and
  // 10, the highest is taken.
  expect(driver.startupQueries()).toEqual(['SET,SENSOR.FREQUENCY,5'])
  hear('GNSS,GET,SENSOR.DATARATE,OK,1|5|10')
  expect(driver.startupQueries()).toEqual(['SET,SENSOR.FREQUENCY,10'])
  hear('GNSS,GET,SENSOR.FREQUENCY,OK,5')
  expect(driver.startupQueries()).toEqual([])
})

// "Stonex" is an alias and its S11 counts as generic, while FOIF keeps the same model name. The
// demo driver ignores the model, and an unknown brand ends at the plain NMEA driver.
test.each([
  ['Stonex', 'S11', 'STONEX Generic'],
  ['FOIF', 'S11', 'FOIF S11'],
  ['DEMO', 'anything', 'DEMO Simulator'],
  ['APEX', 'VOR1', 'VOREV VOR1'],
  ['ANDROID', '', 'Android Internal GPS'],
  ['General', 'RTK', 'Generic NMEA'],
])('brand %s, model %s: %s', async (brand, model, name) => {
  expect((await createReceiverDriver(brand, model)).displayName()).toBe(name)
})
