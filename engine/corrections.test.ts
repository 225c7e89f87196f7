/*
 * Checks when the correction stream calls, pauses, gives up on silence and sends positions,
 * against a fake caster on real sockets. State changes are gathered as texts such as "10
 * connecting wrong-login", with the second in front, while data blocks are only counted. The clock
 * of the code under test is faked but the network is not, so the tests move time on in steps and
 * leave the sockets real time in between. Every test gets its own caster and its own stream
 * control.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FakeCaster, serveFakeCaster } from '../scripts/fake/caster/caster.ts'
import { standardEpoch } from '../scripts/fake/epoch.ts'
import { type CorrectionsMethods, openCorrections } from './corrections.ts'

let caster: FakeCaster
let corrections: CorrectionsMethods
/** What happened, with the second when it did. */
let events: string[]
let blocks: number

beforeEach(async () => {
  // Timers and performance.now() must move together, because pauses are computed from one and
  // waited for with the other. It comes before the stream control is opened and the start time is
  // read.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  caster = await serveFakeCaster(0, { everyMs: 20, manyStreams: 5000 })
  events = []
  blocks = 0
  const startMs = performance.now()
  const emit = (event: string) => events.push(`${Math.round((performance.now() - startMs) / 1000)} ${event}`)
  corrections = openCorrections((event) => {
    if (event.type === 'block') blocks++
    else emit([event.state.phase, event.state.fault?.reason].filter(Boolean).join(' '))
  }, vi.fn())
})
afterEach(async () => {
  // Comes before the return to real timers: the timers it clears are faked ones.
  corrections.stop({ byUser: false })
  vi.useRealTimers()
  await caster.close()
})

/** Lets time go by in steps of a second, in each of which the caster can answer. */
async function pass(seconds: number): Promise<void> {
  // The first turn moves no time, it only lets the sockets work; so pass(1) moves one second but
  // waits twice.
  for (let second = 0; second <= seconds; second++) {
    if (second > 0) vi.advanceTimersByTime(1000)
    // No fake second may go by while a connection is being made, or the call times would shift and
    // the engine's limit for an answer could run out.
    do await wait(8)
    while (events.at(-1)?.includes('connecting'))
  }
}

const source = (mountpoint: string, password = 'pass') =>
  ({ protocol: 'ntrip', host: '127.0.0.1', port: caster.port, mountpoint, user: 'user', password }) as const

/**
 * Trimmed, because the engine adds the line end itself when it sends the sentence.
 */
const gga = () => standardEpoch()[0].trim()

function run(from: ReturnType<typeof source>, more: { gga?: string; callNow?: boolean } = {}) {
  return corrections.run({ source: from, gga: null, ggaIntervalMs: 30_000, callNow: false, ...more })
}

/**
 * The fault of the last call stays in the state while the next one connects, so the phase is
 * searched for within the text.
 */
const callTimes = () =>
  events.filter((event) => event.includes('connecting')).map((e) => Number.parseInt(e, 10))

test('a refused login is repeated more and more seldom; the user, and a new password, are served at once', async () => {
  run(source('RTCM32', 'wrong'))
  await pass(200)
  expect(events.slice(0, 2)).toEqual(['0 connecting', '0 waiting wrong-login'])
  // The pauses after each refusal are 10, 20, 40, 60 and again 60 s.
  expect(callTimes()).toEqual([0, 10, 30, 70, 130, 190])
  // The same source without callNow keeps its pause: the next call is due at 250 s, and only 205
  // are reached.
  run(source('RTCM32', 'wrong'))
  await pass(5)
  expect(callTimes()).toHaveLength(6)
  run(source('RTCM32', 'wrong'), { callNow: true })
  await pass(1)
  expect(callTimes()).toHaveLength(7)
  // Another password makes it another source, which drops the pause and the count of refusals.
  run(source('RTCM32'))
  await pass(1)
  await vi.waitFor(() => expect(events.at(-1)).toMatch('receiving'))
})

test('10 s lie between two calls, also over a stop; a stream that ran for longer is called again at once', async () => {
  run(source('DROPS'))
  await pass(25)
  expect(callTimes()).toEqual([0, 10, 20])
  expect(events[2]).toMatch('waiting hung-up')
  // Stopping keeps the source and its earliest next call. That is due at 30 s, so the 4 s after
  // second 25 bring none.
  corrections.stop({ byUser: false })
  run(source('DROPS'))
  await pass(4)
  expect(callTimes()).toEqual([0, 10, 20])
  run(source('MUTE'))
  await vi.waitFor(() => expect(events.at(-1)).toMatch('waiting hung-up'))

  run(source('RTCM32'))
  await vi.waitFor(() => expect(events.at(-1)).toMatch('receiving'))
  // Longer than the 10 s between the starts of two calls, so nothing is left to wait for when the
  // caster hangs up.
  await pass(12)
  const before = callTimes().length
  // A newer position, or a page that was loaded again: the stream goes on.
  expect(run(source('RTCM32'))).toEqual({ phase: 'receiving', fault: null })
  expect(corrections.running()).toBe('ntrip')
  expect(callTimes()).toHaveLength(before)
  caster.hangUp()
  await pass(1)
  expect(callTimes()).toHaveLength(before + 1)
  await vi.waitFor(() => expect(events.at(-1)).toMatch('receiving'))
})

test('silence ends a stream after 20 s; who computes for a position gets more time until it has one', async () => {
  run(source('SILENT'), { gga: gga() })
  await pass(21)
  // With a position sent at once, silence is allowed for 20 s from the acceptance.
  expect(events).toContain('20 waiting silent')
  run(source('NETWORK'))
  await pass(55)
  expect(events.at(-1)).toBe('21 accepted')
  // Without a position, the stream accepted at 21 s could stay silent until 101 s. The position
  // given at 76 s cuts that to 20 s more, so it ends at 96 s.
  run(source('NETWORK'), { gga: gga() })
  await pass(15)
  expect(events.at(-1)).toBe('21 accepted')
  await pass(6)
  expect(events).toContain('96 waiting silent')
})

test('the position goes out after the header, then every 30 s, the newest one each time', async () => {
  const [first, second] = [gga(), standardEpoch(new Date(0))[0].trim()]
  run(source('RTCM32'), { gga: first })
  await pass(5)
  run(source('RTCM32'), { gga: second })
  await pass(57)
  // The second position only replaces the stored one, as the next sending is already planned: the
  // first goes out at 0 s, the second at 30 and 60 s.
  expect(caster.positions).toEqual([first, second, second])
})

test('a source table of thousands of lines, in Latin-1; a caster that is not there, and one that says nothing', async () => {
  const ask = (port: number, signal = new AbortController().signal) =>
    corrections.sourceTable({ host: '127.0.0.1', port, user: '', password: '' }, { progress() {}, signal })
  const table = await ask(caster.port)
  expect(table).toMatchObject({ lines: expect.arrayContaining([expect.stringContaining(';Zürich;')]) })
  // A fault instead of lines makes the value false, which fails the comparison too.
  expect('lines' in table && table.lines.length).toBeGreaterThan(5000)
  expect(await ask(1)).toEqual({ fault: { reason: 'unreachable', detail: 'ECONNREFUSED' } })
  // This server sends its data without any status line, so it does not pass for a caster.
  expect(await ask(caster.tcpPort)).toMatchObject({ fault: { reason: 'no-caster' } })
  const given = new AbortController()
  const answer = ask(caster.port, given.signal)
  given.abort()
  expect(await answer).toMatchObject({ fault: { detail: 'given up' } })
})

test('a plain TCP server needs no request', async () => {
  // The helper's type is fixed to 'ntrip', so the changed protocol needs the cast.
  run({ ...source(''), protocol: 'tcp', port: caster.tcpPort } as never)
  await pass(2)
  expect(blocks).toBeGreaterThan(0)
  // With no header to wait for, the connection itself counts as acceptance.
  expect(events.slice(0, 3)).toEqual(['0 connecting', '0 accepted', expect.stringContaining('receiving')])
})
