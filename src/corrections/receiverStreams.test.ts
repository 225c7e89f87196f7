/*
 * Runs fetchStreamsFor against a simulated receiver that looks up mount points itself, moving time
 * forward by hand. The receiver notes each list request and can be kept silent, so the tests see
 * both the result and how often it was asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createReceiver } from '../../scripts/fake/atlas.ts'
import type { FakeReceiver } from '../../scripts/fake/fakeReceiver.ts'
import { fakeTransport } from '../../test/fakeTransport.ts'
import { startReceiverSession } from '../../test/receiverSession.ts'
import { settingSet } from '../app/settings.ts'
import { connectReceiver } from '../receiver/link/connect.ts'
import { registerTransport } from '../receiver/link/transport.ts'
import { fetchStreamsFor } from './receiverStreams.ts'

let end: () => Promise<void>
let asked: string[]
let isReady: boolean

beforeEach(async () => {
  const atlas = createReceiver()
  asked = []
  isReady = true
  const receiver: FakeReceiver = {
    ...atlas,
    onCommand(bytes) {
      const text = new TextDecoder().decode(bytes)
      if (text.includes('MOUNTPOINTLIST')) asked.push(text.trim())
      // A request is noted even when it stays unanswered, so the repeats can be counted.
      return text.includes('MOUNTPOINTLIST') && !isReady ? [] : atlas.onCommand(bytes)
    },
  }
  registerTransport('bluetooth', async () => fakeTransport(receiver, 200))
  await settingSet('comm_manufacturer', 'ATLAS')
  end = await startReceiverSession()
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(20_000)
})
afterEach(() => end())

/**
 * The port is no number on purpose: the request must then carry the default 2101.
 */
const caster = { host: 'c.example', port: 'x', user: 'u', pass: 'p' }

test('a receiver with its own modem fetches the list; it is asked again while it dials in', async () => {
  isReady = false
  const answer = fetchStreamsFor('deviceInternet', caster)
  await vi.advanceTimersByTimeAsync(15_000)
  // The first request has gone unanswered; only a repeat within the next 15 s can bring the list,
  // hence two requests in all.
  isReady = true
  await vi.advanceTimersByTimeAsync(15_000)
  const streams = ['NEAREST', 'TEHRAN', 'KARAJ'].map((mountpoint) => expect.objectContaining({ mountpoint }))
  expect(await answer).toEqual({ streams })
  expect(asked).toEqual(Array(2).fill('GET,MOUNTPOINTLIST,c.example,2101,u,p'))
})

test('silence and a password that the dialect cannot carry are told', async () => {
  isReady = false
  const answer = fetchStreamsFor('deviceInternet', caster)
  await vi.advanceTimersByTimeAsync(70_000)
  expect(await answer).toMatchObject({ problem: { en: 'the receiver sent no list' } })
  asked = []
  // The command separates its fields by commas, so this password would split in two. The problem
  // is reported before anything is sent.
  expect(await fetchStreamsFor('deviceInternet', { ...caster, pass: 'a,b' })).toHaveProperty('problem')
  expect(asked).toEqual([])
})
