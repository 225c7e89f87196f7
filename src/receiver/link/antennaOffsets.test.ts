/*
 * Plays a receiver through a scripted transport and checks that no epoch comes through before its
 * antenna is known or the surveyor agrees to go on. Each test sets the receiver's answers,
 * connects and moves the timers forward; the epoch listener collects the heights that got through.
 * Silent receivers are remembered for the whole module, so the tests depend on which receiver was
 * used before.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { epochSentences } from '../../../test/epochSentences.ts'
import { startReceiverSession } from '../../../test/receiverSession.ts'
import { ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import type { DialogRequest } from '../../app/dialogs.ts'
import { layers } from '../../app/navigation.ts'
import { settingSet } from '../../app/settings.ts'
import { textIn } from '../../app/texts.ts'
import { setAntennaHeight } from './antennaHeight.ts'
import { antennaAwaited } from './antennaOffsets.ts'
import { connectReceiver, disconnectReceiver } from './connect.ts'
import { epochs } from './epochs.ts'
import { registerTransport } from './transport.ts'

let receiver: ScriptedTransport
let heights: (number | undefined)[]
let stops: (() => void)[]

beforeEach(async () => {
  receiver = new ScriptedTransport()
  registerTransport('bluetooth', async () => receiver)
  await settingSet('comm_manufacturer', 'STONEX')
  const end = await startReceiverSession()
  setAntennaHeight(2)
  heights = []
  let second = 0
  // Epochs arrive every second from the start, so an empty height list means they were held back,
  // not that none were sent.
  const sending = setInterval(() => {
    for (const line of epochSentences(second++)) receiver.send(line)
  }, 1000)
  stops = [
    epochs.listen(({ ellipsoidalHeightM }) => heights.push(ellipsoidalHeightM)),
    () => clearInterval(sending),
  ]
  // Vitest runs a function returned from beforeEach as teardown.
  return end
})
afterEach(() => {
  for (const stop of stops) stop()
  // A question left open would otherwise be found by the next test.
  for (const layer of layers.value) layer.close()
})

/**
 * Confirms a command by echoing it, but tells nothing about the antenna.
 */
const accept = (line: string) => [`GNSS,${line},OK`]

/** The open question, if any. */
function question() {
  // Layers that are already closing are skipped, so an answered question does not count as open.
  const layer = layers.value.findLast(({ closing }) => !closing)
  const request = layer?.content as Extract<DialogRequest, { type: 'confirm' }> | undefined
  return layer && request && { title: textIn('en', request.title), answer: layer.close }
}

test('an antenna whose answer got lost is asked for again, and nothing is measured before', async () => {
  let asked = 0
  // The first two requests get a bare confirmation; the third brings the offsets, before the fifth
  // try would raise a question.
  receiver.answer = (line) =>
    line === 'GETALL' && ++asked === 3
      ? ['GNSS,GET,ANTENNA.H,OK,416', 'GNSS,GET,ANTENNA.HL1,OK,377']
      : accept(line)
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(4000)
  expect([heights, antennaAwaited.value]).toEqual([[], true])
  await vi.advanceTimersByTimeAsync(12_000)
  expect([asked, antennaAwaited.value, question()]).toEqual([3, false, undefined])
  // A single distinct value proves that no height was computed without the offsets.
  expect(new Set(heights.map((height) => height?.toFixed(4)))).toEqual(new Set(['1168.4207']))
})

test('a receiver that never tells its antenna is used once the surveyor agrees, and then without a question', async () => {
  receiver.answer = accept
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(30_000)
  expect([heights, question()?.title]).toEqual([[], 'Antenna offsets unknown'])
  // Declining starts another round of five tries, after which the question returns.
  question()!.answer(false)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(heights).toEqual([])
  question()!.answer(true)
  await vi.advanceTimersByTimeAsync(5000)
  expect(heights.length).toBeGreaterThan(3)

  await disconnectReceiver()
  expect(antennaAwaited.value).toBe(false)
  heights = []
  await connectReceiver()
  // The receiver is now known as silent, so after two tries a message replaces the question.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(heights.length).toBeGreaterThan(5)
  expect(question()).toBeUndefined()
})

test('a receiver that answers none of its brand’s questions may be of another one', async () => {
  // Another address than in the test before, whose receiver is remembered as silent and would get
  // no question.
  await settingSet('target_bdaddr', '00:22')
  receiver.answer = () => []
  await connectReceiver()
  // Longer than above, since each unanswered query can use up its reply timeout besides the pause
  // between tries.
  await vi.advanceTimersByTimeAsync(40_000)
  expect(question()?.title).toBe('Another brand?')
})
