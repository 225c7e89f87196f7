import { numberFromText } from '../../app/numbers.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { type CommandResult, runReceiverCommands } from './commandRunner.ts'
import { deviceStateNumber, deviceStateText, watchLiveValue } from './liveData.ts'
import { activeDriver, receiverConnected } from './receiver.ts'
import { receiverSession } from './sessionSignal.ts'
import { wait } from './wait.ts'
import { normaliseWorkMode } from './workMode.ts'

const SETTING = 'ps_antenna_height'
const DEFAULT_M = 2

/**
 * The pole's height in metres, the only one in the app: heights are reduced by it, points are stored with it, and
 * a rover that computes tilt is told. 0 or less: unknown.
 */
export const currentAntennaHeight = new ValueHolder(DEFAULT_M)

/**
 * The height command that the connected receiver has accepted from us. The command decides, not the pole's height:
 * many receivers are told the height of the phase centre, which changes once the antenna is known.
 */
let appliedCommand: string | undefined
let appliedMs = Number.NEGATIVE_INFINITY
let sendingCommand: string | undefined
/** The receiver knows from where our height is measured. */
let measureTold = false
/** The pole's height that the receiver last accepted or reported. */
let heldM: number | undefined

/** Pauses before a height is sent again that the receiver did not take; the last one stays. */
const RETRY_MS = [2000, 5000, 10_000, 30_000]
let failures = 0
let waits = 0

/** To be called at start-up, and when the setting was written by a restore. */
export function restoreAntennaHeight(): void {
  currentAntennaHeight.value = numberFromText(settingGet(SETTING, 'text')) ?? DEFAULT_M
}

/** Takes a new height, stores it and tells the receiver half a second after the last change. */
export function setAntennaHeight(heightM: number): void {
  currentAntennaHeight.value = heightM
  void settingSet(SETTING, heightM.toFixed(3))
  void sendAfter(500)
}

let onHold = false

/**
 * While settings are on their way that may change the receiver's mode, nobody knows whether it wants the pole's height.
 * Call the result once its mode is known again.
 */
export function holdAntennaHeight(): () => void {
  onHold = true
  return () => {
    onHold = false
    void sendAntennaHeight()
  }
}

/** Sends the height after a pause, unless a newer pause has begun. */
async function sendAfter(pauseMs: number): Promise<void> {
  const mine = ++waits
  const session = receiverSession()
  await wait(pauseMs, session)
  if (mine === waits && !session.aborted) await sendAntennaHeight()
}

/**
 * Tells the receiver the height unless it holds it, and again until it does: commands get lost, and some are refused
 * for a while. A base and a static session keep the height that they were set up with.
 */
export async function sendAntennaHeight(): Promise<void> {
  const heightM = currentAntennaHeight.value
  const command = activeDriver.value.antennaHeightCommand(heightM)
  const mode = normaliseWorkMode(deviceStateText('device_work_mode'))
  if (onHold || !receiverConnected.value || mode === 'BASE' || mode === 'STATIC' || !command) return
  const measure = activeDriver.value.antennaMeasureCommand()
  if (measure && mode === '') return
  if (sendingCommand ? command === sendingCommand : isAntennaHeightApplied()) return
  const session = receiverSession()
  sendingCommand = command
  const { lines } = await runReceiverCommands(measure && !measureTold ? [measure, command] : [command])
  if (sendingCommand === command) sendingCommand = undefined
  if (session.aborted) return
  const isAccepted = ({ outcome }: CommandResult) => outcome === 'accepted' || outcome === 'sent'
  if (lines.length > 1) measureTold = isAccepted(lines[0])
  const height = lines[lines.length - 1]
  if (isAccepted(height)) noteApplied(command)
  if (height.outcome === 'accepted') heldM = heightM
  if (isAntennaHeightApplied()) failures = 0
  else void sendAfter(RETRY_MS[Math.min(failures++, RETRY_MS.length - 1)])
}

function noteApplied(command: string | undefined): void {
  if (command !== appliedCommand) appliedMs = performance.now()
  appliedCommand = command
}

/** For commands that tell the receiver the height along with something else. */
export function noteAppliedAntennaHeight(heightM: number): void {
  const driver = activeDriver.value
  noteApplied(driver.antennaHeightCommand(heightM) ?? driver.tiltOnCommand(heightM))
  heldM = heightM
}

/** The pole's height that the receiver computes with, as far as it told. */
export function antennaHeightInReceiver(): number | undefined {
  return heldM
}

/** When the receiver took the pole's height, by `performance.now()`: what it computed before is for another pole. */
export function antennaHeightAppliedMs(): number {
  return appliedMs
}

/** For a new receiver, whose height nobody knows, and for one that was told another height than the pole's. */
export function forgetAppliedAntennaHeight(): void {
  appliedCommand = undefined
  appliedMs = Number.NEGATIVE_INFINITY
  measureTold = false
  heldM = undefined
  failures = 0
}

/** The receiver's own tilt solution is for the pole in use; also true for receivers that take no height. */
export function isAntennaHeightApplied(): boolean {
  const driver = activeDriver.value
  if (driver.antennaHeightCommand(2) === undefined) return true
  const command = driver.antennaHeightCommand(currentAntennaHeight.value)
  if (command === undefined) return false
  if (!driver.reportsAntennaHeight()) return command === appliedCommand
  return heldM !== undefined && Math.abs(heldM - currentAntennaHeight.value) < 0.001
}

watchLiveValue('device_antenna_mm', () => void sendAntennaHeight())
// A base that becomes a rover needs the pole's height.
watchLiveValue('device_work_mode', () => void sendAntennaHeight())
watchLiveValue('device_antenna_height', () => {
  heldM = deviceStateNumber('device_antenna_height')
  // What was computed before is for another pole.
  appliedMs = performance.now()
  // Some receivers take a height only after they have reported their own.
  void sendAntennaHeight()
})
