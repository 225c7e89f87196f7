/*
 * Plays the life of a receiver link against one scripted transport, registered as both the
 * simulator and the Bluetooth link, on a fake clock. A test changes a setting, the transport's
 * `state` or its `opening` promise, lets time pass, and reads what the link check has published.
 * The settings and link holders belong to modules and outlast a single test, so the setup puts the
 * settings back and the teardown disconnects before the clock becomes real again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { shownMessage } from '../../app/messages.ts'
import { settingSet } from '../../app/settings.ts'
import { textIn } from '../../app/texts.ts'
import { connectByHandOnly, connectReceiver, connectsOnLaunch, disconnectReceiver } from './connect.ts'
import {
  confirmAndPowerOffReceiver,
  connectAfterBluetoothWasEnabled,
  onHomeConnectButtonTap,
} from './connectButton.ts'
import { startLinkCheck } from './linkCheck.ts'
import {
  btEnabledByRequestCount,
  linkStatusText,
  receiverLinkState,
  selectedDeviceText,
} from './linkState.ts'
import { startReceiverConnectionSync } from './receiverSession.ts'
import { registerTransport } from './transport.ts'

let receiver: ScriptedTransport
let stops: (() => void)[]

beforeEach(async () => {
  vi.useFakeTimers()
  useSilentEngine()
  receiver = new ScriptedTransport()
  registerTransport('demo', async () => receiver)
  registerTransport('bluetooth', async () => receiver)
  await settingSet('comm_manufacturer', 'DEMO')
  await settingSet('target_bdaddr', '00:11')
  await settingSet('autoconnect_on_launch', false)
  startReceiverConnectionSync()
  stops = [startLinkCheck(), connectAfterBluetoothWasEnabled()]
  // No time passes, but pending promises settle: the first check awaits the transport, and the
  // tests begin with its finding, 'ReadyToConnect'.
  await vi.advanceTimersByTimeAsync(0)
})

afterEach(async () => {
  await disconnectReceiver()
  for (const stop of stops) stop()
  vi.useRealTimers()
})

const status = (): string => textIn('en', linkStatusText.value)
/**
 * The answer of a user who closes the question without agreeing; `confirmAndPowerOffReceiver` then
 * answers false and leaves the link up.
 */
const stay = async (): Promise<undefined> => undefined

test('a lost link is seen at once and can be opened again', async () => {
  expect(receiverLinkState.value).toBe('ReadyToConnect')
  await connectReceiver()
  expect(receiverLinkState.value).toBe('Connected')
  await expect(connectReceiver()).rejects.toThrow('Already connected...')
  receiver.state.value = 'disconnected'
  // No timer has run yet: the transport's listener leads straight to `checkReadiness`, which sets
  // 'Loading' before its first await. The finding itself needs the next line.
  expect(receiverLinkState.value).toBe('Loading')
  await vi.advanceTimersByTimeAsync(0)
  expect(receiverLinkState.value).toBe('ReadyToConnect')
  await connectReceiver()
  expect(receiverLinkState.value).toBe('Connected')
})

test('a lost link is opened again, however long the receiver is away, until the user disconnects', async () => {
  await settingSet('reconnect', true)
  await connectReceiver()
  // A stale text, planted to see that the checks write the selected device anew while the link is
  // being reopened.
  selectedDeviceText.value = 'No paired Bluetooth devices found...'
  const gone = Promise.reject(new Error('out of range'))
  // Marks the rejection as handled; without it the run would report an unhandled one before the
  // receiver gets to await the promise.
  gone.catch(() => {})
  receiver.opening = gone
  receiver.state.value = 'disconnected'
  expect(receiverLinkState.value).toBe('Connecting')
  await vi.advanceTimersByTimeAsync(300_000)
  expect([receiverLinkState.value, status()]).toEqual(['Connecting', 'Connection lost. Connecting again...'])
  expect(selectedDeviceText.value).toBe('DEMO Simulator')
  receiver.opening = Promise.resolve()
  await vi.advanceTimersByTimeAsync(10_000)
  expect([receiverLinkState.value, receiver.state.value]).toEqual(['Connected', 'connected'])

  // The user disconnects in the middle of reconnecting. A minute later nothing may have opened the
  // link again, though `reconnect` is still on.
  receiver.state.value = 'disconnected'
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([receiverLinkState.value, receiver.state.value]).toEqual(['ReadyToConnect', 'disconnected'])
  // The setup does not set this one, so it is turned off here for the tests that follow.
  await settingSet('reconnect', false)
})

test('a slow look at what is missing does not overrule a link that was opened meanwhile', async () => {
  // Holds the check inside `isRadioOn` until the test answers, so that the connection overtakes
  // it.
  const answer = Promise.withResolvers<boolean>()
  receiver.isRadioOn = () => answer.promise
  await settingSet('comm_manufacturer', 'STONEX')
  await vi.advanceTimersByTimeAsync(2000)
  await connectReceiver()
  // Taken at its word, this answer would give 'PendingRequirements'. `checkReadiness` drops it
  // because a link is open by then.
  answer.resolve(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(receiverLinkState.value).toBe('Connected')
  expect(status()).toBe('Connected')
})

test('the app connects by itself once; who disconnects stays disconnected', async () => {
  await settingSet('autoconnect_on_launch', true)
  await vi.advanceTimersByTimeAsync(2000)
  expect(receiverLinkState.value).toBe('Connected')
  await disconnectReceiver()
  // Time for five more checks. They find the link ready, but `wasConnected` is set and
  // `connectOnLaunch` returns.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(receiverLinkState.value).toBe('ReadyToConnect')
})

test('after lost settings no receiver is connected before the user does it', async () => {
  await connectByHandOnly()
  await settingSet('autoconnect_on_launch', true)
  await vi.advanceTimersByTimeAsync(10_000)
  expect([receiverLinkState.value, connectsOnLaunch()]).toEqual(['ReadyToConnect', false])
  await connectReceiver()
  expect(connectsOnLaunch()).toBe(true)
})

test('who disconnects a link that outlived a reload stays disconnected', async () => {
  await connectReceiver()
  // Turned on after the link is up, so `connectOnLaunch` has not run; it is `refreshLinkState`
  // that must have noted the connection.
  await settingSet('autoconnect_on_launch', true)
  await disconnectReceiver()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(receiverLinkState.value).toBe('ReadyToConnect')
})

test('the button asks for Bluetooth only when the selected link needs it', async () => {
  // The radio is off all through the test. The simulator connects nevertheless, since `readiness`
  // answers for it before it comes to Bluetooth.
  receiver.isRadioOn = async () => false
  receiver.requestRadioOn = vi.fn(async () => {})
  await onHomeConnectButtonTap(stay)
  expect(receiverLinkState.value).toBe('Connected')
  await disconnectReceiver()

  await settingSet('comm_manufacturer', 'STONEX')
  await vi.advanceTimersByTimeAsync(2000)
  expect([receiverLinkState.value, status()]).toEqual(['PendingRequirements', 'Please turn ON Bluetooth...'])
  await onHomeConnectButtonTap(stay)
  expect(receiver.requestRadioOn).toHaveBeenCalledOnce()
  expect(receiver.state.value).toBe('disconnected')
})

test('Bluetooth switched on at request connects a receiver, and never disconnects one', async () => {
  // Two requests in quick succession must end in one connection, not in a connection that the
  // second one undoes.
  btEnabledByRequestCount.value++
  btEnabledByRequestCount.value++
  await vi.advanceTimersByTimeAsync(600)
  expect(receiverLinkState.value).toBe('Connected')
  btEnabledByRequestCount.value++
  await vi.advanceTimersByTimeAsync(600)
  expect(receiverLinkState.value).toBe('Connected')
})

test('the receiver is let go only when the user agrees, and powered off when that was chosen', async () => {
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(5000)
  // Throws away what the connection itself has written, so that the comparison below sees the
  // power-off command alone.
  receiver.written.length = 0
  expect(await confirmAndPowerOffReceiver(stay)).toBe(false)
  expect(receiverLinkState.value).toBe('Connected')
  const off = confirmAndPowerOffReceiver(async (supportsPowerOff) => ({ powerOff: supportsPowerOff }))
  // The command goes out first and the link stays up for 600 ms: at 599 ms it is still connected,
  // one millisecond later it is closed.
  await vi.advanceTimersByTimeAsync(599)
  expect(receiver.written).toEqual(['SET,DEVICE.POWEROFF'])
  expect(receiver.state.value).toBe('connected')
  await vi.advanceTimersByTimeAsync(1)
  expect(await off).toBe(true)
  expect(receiver.state.value).toBe('disconnected')
})

test('a failed connection says why', async () => {
  receiver.opening = Promise.reject(new Error('no answer'))
  await onHomeConnectButtonTap(stay)
  expect(shownMessage.value?.text && textIn('en', shownMessage.value.text)).toBe(
    'Failed to start simulator: no answer',
  )
})
