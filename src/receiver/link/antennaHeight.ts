import { numberFromText } from '../../app/numbers.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { runReceiverCommands } from './commandRunner.ts'
import { deviceStateText, watchLiveValue } from './liveData.ts'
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
let changes = 0

/** To be called at start-up, and when the setting was written by a restore. */
export function restoreAntennaHeight(): void {
  currentAntennaHeight.value = numberFromText(settingGet(SETTING, 'text')) ?? DEFAULT_M
}

/** Takes a new height, stores it and tells the receiver half a second after the last change. */
export function setAntennaHeight(heightM: number): void {
  currentAntennaHeight.value = heightM
  void settingSet(SETTING, heightM.toFixed(3))
  void sendAfterLastChange()
}

async function sendAfterLastChange(): Promise<void> {
  const change = ++changes
  const session = receiverSession()
  await wait(500, session)
  if (change === changes && !session.aborted) await sendAntennaHeight()
}

/** Tells the receiver the height unless it has it. A base keeps the height that it was set up with. */
export async function sendAntennaHeight(): Promise<void> {
  const command = activeDriver.value.antennaHeightCommand(currentAntennaHeight.value)
  const isBase = normaliseWorkMode(deviceStateText('device_work_mode')) === 'BASE'
  if (!receiverConnected.value || isBase || !command) return
  if (command === (sendingCommand ?? appliedCommand)) return
  sendingCommand = command
  const { ok } = await runReceiverCommands([command])
  if (sendingCommand === command) sendingCommand = undefined
  if (ok) noteApplied(command)
}

function noteApplied(command: string | undefined): void {
  if (command !== appliedCommand) appliedMs = performance.now()
  appliedCommand = command
}

/** For commands that tell the receiver the height along with something else. */
export function noteAppliedAntennaHeight(heightM: number): void {
  const driver = activeDriver.value
  noteApplied(driver.antennaHeightCommand(heightM) ?? driver.tiltOnCommand(heightM))
}

/** When the receiver took the pole's height, by `performance.now()`: what it computed before is for another pole. */
export function antennaHeightAppliedMs(): number {
  return appliedMs
}

/** For a new receiver, whose height nobody knows. */
export function forgetAppliedAntennaHeight(): void {
  appliedCommand = undefined
  appliedMs = Number.NEGATIVE_INFINITY
}

/** The receiver's own tilt solution is for the pole in use; also true for receivers that take no height. */
export function isAntennaHeightApplied(): boolean {
  const driver = activeDriver.value
  if (driver.antennaHeightCommand(2) === undefined) return true
  const command = driver.antennaHeightCommand(currentAntennaHeight.value)
  return command !== undefined && command === appliedCommand
}

watchLiveValue('device_antenna_mm', () => void sendAntennaHeight())
// A base that becomes a rover needs the pole's height.
watchLiveValue('device_work_mode', () => void sendAntennaHeight())
// Some receivers take a height only after they have reported their own.
watchLiveValue('device_antenna_height', () => void sendAntennaHeight())
