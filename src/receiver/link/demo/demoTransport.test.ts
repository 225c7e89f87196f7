/*
 * Drives the simulated link on a fake clock and checks what reaches its receiver. Each test gets a
 * newly opened transport, and the delivered lines collect in `lines`, which the tests empty to
 * look at one stretch of time. Since opening delivers an epoch at once, `lines` already has
 * content when a test begins.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setEngineLink } from '../../../platform/engine.ts'
import { toBytes } from '../../protocols/lineFramer.ts'
import { DemoTransport } from './demoTransport.ts'

/**
 * `open` doesn't read the target, so empty fields will do.
 */
const target = { address: '', name: '', wifiSsid: '', wifiPassword: undefined }
let transport: DemoTransport
let lines: string[]
/**
 * Looks up `lines` at each call, so it still works after a test has assigned a new array.
 */
const receiver = { line: (line: string) => lines.push(line), bytes: () => {} }

beforeEach(async () => {
  // Must precede `open`, which reads the clock and starts the intervals.
  vi.useFakeTimers()
  setEngineLink({ call: async () => undefined, listen: () => () => {} })
  lines = []
  transport = new DemoTransport()
  await transport.open(target, receiver)
})

afterEach(async () => {
  // Closed while the fake clock is still installed, because the timers to clear belong to it.
  await transport.close()
  setEngineLink(undefined)
  vi.useRealTimers()
})

/** GGA quality of all epochs since the last call. */
function qualities(): string {
  // Field 6 is the quality even without a fix, as the four position fields are then empty but
  // present.
  const found = lines.filter((line) => line.startsWith('$GPGGA')).map((line) => line.split(',')[6])
  lines = []
  return found.join('')
}

test('a position comes within 6 seconds and RTK Fixed within 20, and again after a restart', async () => {
  // Gives 20 epochs: one at opening and one at each of the seconds 1 to 19.
  await vi.advanceTimersByTimeAsync(19_900)
  expect(qualities()).toBe('00011111555555444444')
  expect(await transport.write(toBytes('SET,GPS.RTKRESET\r\n'))).toBe(true)
  await vi.advanceTimersByTimeAsync(4000)
  // The ticks keep their rhythm, so these epochs come 0.1, 1.1, 2.1 and 3.1 s after the restart.
  expect(qualities()).toBe('0001')
  expect(transport.messageCount()).toBe(24)
})

test('every line of one write is answered, also behind a restart of the receiver', async () => {
  lines = []
  await transport.write(toBytes('GETALL\r\nLOGALL\n'))
  // 303 registers and the one answer to LOGALL.
  expect(lines).toHaveLength(304)
  lines = []
  expect(await transport.write(toBytes('SET,NETWORK.APN,other\r\nSET,DEVICE.RESET\r\nLOGALL\r\n'))).toBe(true)
  expect(transport.state.value).toBe('connected')
  expect(lines.map((line) => line.split('*')[0])).toEqual([
    '@GNSS,SET,NETWORK.APN,other,OK',
    '@GNSS,LOGALL,OK',
  ])
  // The reset closes the link from a timer, which runs only once the fake clock moves.
  await vi.advanceTimersByTimeAsync(1)
  expect(transport.state.value).toBe('disconnected')
})

test('a closed receiver is silent and takes nothing; opened again it has forgotten its settings', async () => {
  await transport.write(toBytes('SET,NETWORK.APN,other\r\n'))
  await transport.close()
  lines = []
  await vi.advanceTimersByTimeAsync(5000)
  expect(await transport.write(toBytes('GET,NETWORK.APN\r\n'))).toBe(false)
  expect(lines).toEqual([])

  await transport.open(target, receiver)
  // Drops the epoch delivered by opening, so that the answer comes first.
  lines = []
  await transport.write(toBytes('GET,NETWORK.APN\r\n'))
  expect(lines[0]).toContain(',OK,internet*')
})

test('tilt sentences come six times a second', async () => {
  await transport.write(toBytes('SET,DEVICE.ANT_HEIGHT,1800\r\nSET,SENSOR.FREQUENCY,5\r\n'))
  // The window from 21.1 to 22.1 s holds five ticks of the tilt timer and the one epoch at 22 s,
  // whose lines include tilt as well.
  await vi.advanceTimersByTimeAsync(21_100)
  lines = []
  await vi.advanceTimersByTimeAsync(1000)
  const statuses = lines.filter((line) => line.startsWith('@GEINS')).map((line) => line.split(',')[20])
  expect(statuses).toEqual(Array(6).fill('2'))
})
