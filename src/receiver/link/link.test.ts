/*
 * Runs the receiver link as a whole, from connecting to measuring, against a scripted transport.
 * Each test decides through `receiver.answer` what comes back for a line, sends unasked lines with
 * `reply` or `send`, and reads in `receiver.written` what the app sent. Time is faked, so retries,
 * pauses and timeouts pass only when a test advances the clock; what is awaited without advancing
 * it must need no timer.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { epochSentences } from '../../../test/epochSentences.ts'
import { startReceiverSession } from '../../../test/receiverSession.ts'
import { ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { settingSet } from '../../app/settings.ts'
import { textIn } from '../../app/texts.ts'
import { currentAntennaHeight, isAntennaHeightApplied, setAntennaHeight } from './antennaHeight.ts'
import { type CommandRun, runReceiverCommands } from './commandRunner.ts'
import { connectReceiver, disconnectReceiver } from './connect.ts'
import { epochs, livePosition, positionAgeS } from './epochs.ts'
import { receiverLinkState } from './linkState.ts'
import { liveValue, publishLiveValue, watchLiveValue } from './liveData.ts'
import { receiverConnected } from './receiver.ts'
import { registerTransport } from './transport.ts'

let receiver: ScriptedTransport

// A fresh transport for every test keeps answers and written lines of one test out of the next.
// The maker is set because the start-up commands depend on it.
beforeEach(async () => {
  receiver = new ScriptedTransport()
  registerTransport('bluetooth', async () => receiver)
  await settingSet('comm_manufacturer', 'STONEX')
  return startReceiverSession()
})

/** Connects and waits until the start-up commands are through. */
async function connectAndSetUp(): Promise<void> {
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(5000)
  // Emptied in place, so that later expectations see only what the test itself caused.
  receiver.written.length = 0
}

async function finished(run: Promise<CommandRun>, ms = 20_000): Promise<CommandRun> {
  // The clock has to move before the run is awaited: its timers don't fire by themselves, and
  // awaiting first would hang.
  await vi.advanceTimersByTimeAsync(ms)
  return run
}

function outcomes(run: CommandRun): string[] {
  return run.lines.map((line) => line.outcome)
}

test('each line is matched with its own answer', async () => {
  await connectAndSetUp()
  receiver.answer = (line) => {
    // The error for another command comes first and must not be taken for the answer to this line.
    // `MUTE` below likewise gets only an answer to something else.
    if (line.includes('GOOD')) return ['GNSS,SET,OTHER,1,ERROR,5', `GNSS,${line},OK`]
    if (line.includes('BAD')) return [`GNSS,${line},ERROR,2`]
    return ['GNSS,GET,DEVICE.POWER_LEVEL,OK,80']
  }
  const run = await finished(runReceiverCommands(['SET,GOOD,1', 'SET,BAD,1', 'SET,MUTE,1']))
  expect(outcomes(run)).toEqual(['accepted', 'refused', 'no answer'])
  // A refused or unanswered line doesn't stop the run: it still ends as finished, just not as ok.
  expect(run).toMatchObject({ ok: false, ended: 'finished' })
  expect(textIn('en', run.problem!)).toBe('Some settings were not accepted by the device')
  expect((await finished(runReceiverCommands(['SET,GOOD,1']))).ok).toBe(true)
})

test('an answer that comes after the next line was sent still counts', async () => {
  await connectAndSetUp()
  // The first line meets silence; both answers arrive once the second is out. The timeout of 0
  // lets the second go without waiting for the first.
  receiver.answer = (line) => (line === 'SET,B,1' ? ['GNSS,SET,A,1,OK', 'GNSS,SET,B,1,OK'] : [])
  const run = await finished(runReceiverCommands(['SET,A,1', 'SET,B,1'], { replyTimeoutMs: 0 }))
  expect(outcomes(run)).toEqual(['accepted', 'accepted'])
})

test('nothing to send and a line break inside a line are failures, and nothing goes out', async () => {
  await connectAndSetUp()
  expect((await runReceiverCommands([])).ok).toBe(false)
  // Sent as it is, the text after the break would reach the receiver as a command of its own, here
  // one that switches it off.
  const run = await runReceiverCommands(['SET,NAME,a\r\nSET,DEVICE.POWEROFF'])
  expect(outcomes(run)).toEqual(['not sent'])
  expect(receiver.written).toEqual([])
})

test('a second run waits, polls keep quiet meanwhile, and a cancelled run ends at once', async () => {
  await connectAndSetUp()
  const cancel = new AbortController()
  const first = runReceiverCommands(['SET,A,1', 'SET,B,1', 'SET,C,1'], { pauseMs: 4000 })
  const second = runReceiverCommands(['SET,D,1'])
  const third = runReceiverCommands(['SET,E,1'], { signal: cancel.signal })
  await vi.advanceTimersByTimeAsync(10_000)
  // At 10 s the last line of the first run is out, yet the run still holds back the second. An
  // exact list also shows that no poll slipped in between.
  expect(receiver.written).toEqual(['SET,A,1', 'SET,B,1', 'SET,C,1'])
  cancel.abort()
  // Awaited without moving the clock: a run that is cancelled while waiting must not need its turn
  // to end.
  expect(await third).toMatchObject({ ok: false, ended: 'cancelled' })
  expect((await finished(second)).ok).toBe(true)
  expect((await first).ok).toBe(true)
  expect(receiver.written).not.toContain('SET,E,1')
})

test('a lost link ends the run and those that wait', async () => {
  await connectAndSetUp()
  const first = runReceiverCommands(['SET,A,1', 'SET,B,1'])
  const second = runReceiverCommands(['SET,C,1'])
  // Long enough for the answer to the first line, too short for the second line to go out.
  await vi.advanceTimersByTimeAsync(100)
  receiver.state.value = 'disconnected'
  expect(receiverConnected.value).toBe(false)
  expect(outcomes(await first)).toEqual(['accepted', 'not sent'])
  expect(await second).toMatchObject({ ok: false, ended: 'disconnected' })
})

test('a disconnect in the middle of the start-up commands leaves no timer and no commands behind', async () => {
  // Lets what is already due run first, so that the count holds only timers that were there before
  // connecting.
  await vi.advanceTimersByTimeAsync(0)
  const timersBefore = vi.getTimerCount()
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(400)
  expect(receiver.written).toEqual(['GETALL', 'GET,DEVICE.INFO.SERIAL'])
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(0)
  expect(vi.getTimerCount()).toBe(timersBefore)

  // For this maker no commands are sent on connecting, nor any polls: after a minute, the two
  // lines written are still those of the first connection.
  await settingSet('comm_manufacturer', 'General')
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(receiver.written).toHaveLength(2)
})

test('a receiver that was switched off at the end of its cable is set up again', async () => {
  await connectAndSetUp()
  // As long as the receiver answers, a minute passes without a new set-up, so the one below comes
  // from the silence.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(receiver.written).not.toContain('GETALL')
  receiver.reply('GNSS,GET,DEVICE.INFO.MODEL,OK,S3')
  const answer = receiver.answer
  receiver.answer = () => []
  await vi.advanceTimersByTimeAsync(20_000)
  receiver.answer = answer
  await vi.advanceTimersByTimeAsync(12_000)
  expect(receiver.written.filter((line) => line === 'GETALL')).toHaveLength(1)
  // The model told before the silence is gone although the port was never closed, since another
  // receiver might now be at the cable.
  expect(liveValue('device_model')).toBe('')
})

test('after a link stood still, nothing is measured until it has caught up', async () => {
  await connectAndSetUp()
  const measured: number[] = []
  const stopListening = epochs.listen(({ timeOfDayMs }) => measured.push(timeOfDayMs / 1000))
  // Sends the sentences of one second of the day and lets that second pass, so sentence time and
  // clock run alike.
  const pass = async (second: number) => {
    for (const line of epochSentences(second)) receiver.send(line)
    await vi.advanceTimersByTimeAsync(1000)
  }
  for (let second = 0; second < 4; second++) await pass(second)
  const { answer } = receiver
  receiver.answer = () => []
  await vi.advanceTimersByTimeAsync(30_000)
  receiver.answer = answer
  // What had piled up comes at the speed of the link.
  for (let second = 4; second < 34; second++) {
    for (const line of epochSentences(second)) receiver.send(line)
    await vi.advanceTimersByTimeAsync(50)
    // An old sentence neither brings back the live position nor makes the age start again.
    if (second === 4) expect([livePosition.value, positionAgeS.value]).toEqual([undefined, 29])
  }
  // Brings both times together again: 4 s, 30 s of standstill, 30 · 50 ms and this half second
  // make 36 s, the second that is sent next.
  await vi.advanceTimersByTimeAsync(500)
  for (let second = 36; second < 48; second++) await pass(second)
  stopListening()
  expect(measured.slice(0, 3)).toEqual([1, 2, 3])
  // Seconds 4 to 31 came too late to count. Whether 32 and 33 do is left open, as the backlog had
  // nearly caught up by then.
  expect(measured[3]).toBeGreaterThan(31)
  expect(measured.at(-1)).toBe(47)
})

test('a port whose receiver stays silent is opened anew when the user wants that', async () => {
  await settingSet('reconnect', true)
  await connectAndSetUp()
  // Spied on only now, so that the opening by the first connect doesn't count.
  const open = vi.spyOn(receiver, 'open')
  receiver.answer = () => []
  await vi.advanceTimersByTimeAsync(60_000)
  expect(open).toHaveBeenCalled()
  await settingSet('reconnect', false)
})

test('a rover is told the height of the pole, half a second after its last change; others keep their own', async () => {
  setAntennaHeight(2)
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(5000)
  // Heights go out in millimetres, and the way of measuring goes directly before the height.
  expect(receiver.written.join()).toContain('SET,DEVICE.ANT_MEASURE,4,SET,DEVICE.ANT_HEIGHT,2000')
  receiver.reply('GNSS,GET,DEVICE.ANT_HEIGHT,OK,1650')
  // The height set in the app stands; the one the receiver tells doesn't replace it.
  expect(currentAntennaHeight.value).toBe(2)

  receiver.written.length = 0
  setAntennaHeight(1.9)
  await vi.advanceTimersByTimeAsync(300)
  // Comes within the half second and starts it anew, so 1900 never goes out. 1.8345 m is rounded
  // to 1835 mm.
  setAntennaHeight(1.8345)
  expect(isAntennaHeightApplied()).toBe(false)
  await vi.advanceTimersByTimeAsync(900)
  expect(receiver.written).toEqual(['SET,DEVICE.ANT_HEIGHT,1835'])
  expect(isAntennaHeightApplied()).toBe(true)

  for (const mode of ['BASE', 'STATIC']) {
    receiver.reply(`GNSS,GET,DEVICE.SYS_MODE,OK,${mode}`)
    setAntennaHeight(1.5)
    await vi.advanceTimersByTimeAsync(1500)
    expect(receiver.written).not.toContain('SET,DEVICE.ANT_HEIGHT,1500')
  }
  // The height held back in the other modes is not lost: the change to rover sends it without
  // another call.
  receiver.reply('GNSS,GET,DEVICE.SYS_MODE,OK,ROVER')
  await vi.advanceTimersByTimeAsync(500)
  expect(receiver.written).toContain('SET,DEVICE.ANT_HEIGHT,1500')

  // Taken back before the receiver has answered.
  receiver.written.length = 0
  const { answer } = receiver
  receiver.answer = () => []
  setAntennaHeight(1.6)
  await vi.advanceTimersByTimeAsync(600)
  // 1.5 m is the height the receiver confirmed last, but 1600 is on its way. Comparing with the
  // confirmed height alone would find nothing to do and leave the receiver at 1.6 m.
  setAntennaHeight(1.5)
  await vi.advanceTimersByTimeAsync(600)
  receiver.answer = answer
  receiver.reply('GNSS,SET,DEVICE.ANT_HEIGHT,1600,OK')
  await vi.advanceTimersByTimeAsync(900)
  const heights = receiver.written.filter((line) => line.includes('HEIGHT'))
  expect(heights).toEqual(['SET,DEVICE.ANT_HEIGHT,1600', 'SET,DEVICE.ANT_HEIGHT,1500'])
  expect(isAntennaHeightApplied()).toBe(true)
})

test('a height that the receiver refuses or leaves unanswered is sent until it is taken', async () => {
  setAntennaHeight(2)
  await connectAndSetUp()
  // Keeps the receiver talking, so that it is only the height that fails and not the whole link.
  const positions = setInterval(() => receiver.send('$GNGGA'), 1000)
  const heights = () => receiver.written.filter((line) => line.includes('ANT_HEIGHT')).length
  for (const answer of [() => [], (line: string) => [`GNSS,${line},ERROR,2`]]) {
    const { answer: accept } = receiver
    receiver.written.length = 0
    receiver.answer = (line) => (line.includes('ANT_HEIGHT') ? answer(line) : accept(line))
    // Another height in each round, as one already taken would not be sent again.
    setAntennaHeight(currentAntennaHeight.value - 0.1)
    await vi.advanceTimersByTimeAsync(60_000)
    expect(isAntennaHeightApplied()).toBe(false)
    // Four to seven tries in a minute: it keeps trying, but not with every position that comes in.
    expect(heights()).toBeGreaterThan(3)
    expect(heights()).toBeLessThan(8)
    receiver.answer = accept
    // Time enough for the next try, which needs no new change of the height.
    await vi.advanceTimersByTimeAsync(35_000)
    expect(isAntennaHeightApplied()).toBe(true)
    const sent = heights()
    await vi.advanceTimersByTimeAsync(60_000)
    // Once the height is taken, the tries stop.
    expect(heights()).toBe(sent)
  }
  clearInterval(positions)
})

test('who watches a live value hears of the next receiver too', async () => {
  const seen: unknown[] = []
  const stop = watchLiveValue('device_model', () => seen.push(liveValue('device_model')))
  await connectReceiver()
  receiver.reply('GNSS,GET,DEVICE.INFO.MODEL,OK,S3')
  await disconnectReceiver()
  // A value published without a connection is seen as well, and the next connect clears it, hence
  // the second empty text in the list.
  publishLiveValue('device_model', 'late')
  await connectReceiver()
  receiver.reply('GNSS,GET,DEVICE.INFO.MODEL,OK,S9')
  stop()
  expect(seen).toEqual(['S3', '', 'late', '', 'S9'])
})

test('a second connect leaves the first alone; a cancelled one ends quietly', async () => {
  // Left pending, this promise holds the first connect in the middle of opening, where the second
  // one meets it.
  const opening = Promise.withResolvers<void>()
  receiver.opening = opening.promise
  const first = connectReceiver()
  await vi.advanceTimersByTimeAsync(0)
  expect(receiverLinkState.value).toBe('Connecting')
  await expect(connectReceiver()).rejects.toThrow('Already connecting, please wait...')
  await disconnectReceiver()
  opening.reject(new Error('closed'))
  // Must not throw: the opening failed only after the user had disconnected, so the error is no
  // news to the caller.
  await first
  await vi.advanceTimersByTimeAsync(0)
  expect(receiverLinkState.value).toBe('ReadyToConnect')

  // The same kind of failure without a disconnect does reach the caller, with the cause in its
  // text.
  receiver.opening = Promise.reject(new Error('out of range'))
  await expect(connectReceiver()).rejects.toThrow('Failed to connect: out of range')
})
