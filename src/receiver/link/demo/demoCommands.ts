/*
 * Parses one text command, applies it to the simulated state and returns the framed answers. GET
 * and GETALL read the register map; SET goes through a rule if its key has one and otherwise just
 * stores the value. Effects on the session, such as a reboot, are only reported, and the caller
 * has to carry them out. All state lives in the receiver object that is passed in, so successive
 * commands must get the same one.
 */
import { crc8Hex } from '../../protocols/checksums.ts'
import { isRecordingStatusCode } from '../../protocols/dotted/recordingStatus.ts'
import { integerField } from '../../protocols/fields.ts'
import { type SimulatedReceiverState, systemMode } from './receiverState.ts'

/** What a command does besides being answered. */
export type DemoEsurveyEffect = 'reboot' | 'powerOff' | 'restartPositioning'

/**
 * The lines carry their frame but no line end. A reboot comes with no line at all, the other
 * effects with an OK line.
 */
export interface DemoCommandAnswer {
  lines: string[]
  effect?: DemoEsurveyEffect
}

/** Error codes of the dialect: 2 = unknown or malformed, 4 = not possible in the present state. */
interface SetResult {
  errorCode?: 2 | 4
  effect?: DemoEsurveyEffect
}

/**
 * A rule must store the value itself, since `answerSet` leaves the registers alone for keys with a
 * rule. The value is empty if the command had none and may contain commas.
 */
type SetRule = (receiver: SimulatedReceiverState, value: string, nowMs: number) => SetResult

/**
 * Only checks that a recording is running, by the status register; a missing register counts as
 * not running.
 */
const changeRecordMarker: SetRule = ({ registers }) =>
  isRecordingStatusCode(registers.get('DEVICE.RECORD.STATUS') ?? '') ? {} : { errorCode: 4 }

/** Keys that do more than keep their value. */
const setRules: Record<string, SetRule> = {
  'DEVICE.POWEROFF': () => ({ effect: 'powerOff' }),
  'GPS.RTKRESET': () => ({ effect: 'restartPositioning' }),
  'DEVICE.ANT_HEIGHT'(receiver, value) {
    const heightMm = integerField(value)
    // Returns before anything is changed, so a refused height keeps the old one and the running
    // tilt filter.
    if (heightMm === undefined) return { errorCode: 2 }
    const heightM = heightMm / 1000
    // Repeating the present height must not restart the filter. The tolerance absorbs rounding and
    // lies far below the step of 0.001 m.
    if (Math.abs(heightM - receiver.antennaHeightM) > 1e-9) receiver.tiltReadySinceMs = undefined
    receiver.antennaHeightM = heightM
    receiver.registers.set('DEVICE.ANT_HEIGHT', value)
    return {}
  },
  'SENSOR.FREQUENCY'(receiver, value) {
    // Text that is no integer gives rate 0, which stops the tilt sentences, yet it is stored and
    // answered with OK.
    receiver.sensorRate = integerField(value) ?? 0
    receiver.registers.set('SENSOR.FREQUENCY', value)
    return {}
  },
  'DEVICE.SYS_MODE'(receiver, value) {
    const mode = value.trim().toUpperCase()
    if (!['ROVER', 'BASE', 'STATIC'].includes(mode)) return { errorCode: 2 }
    receiver.registers.set('DEVICE.SYS_MODE', mode)
    // Leaving base mode ends the base; setting BASE again keeps its start.
    if (mode !== 'BASE') receiver.baseStartMs = undefined
    return {}
  },
  'DEVICE.STARTBASE'(receiver, _value, nowMs) {
    if (systemMode(receiver) !== 'BASE') return { errorCode: 4 }
    receiver.baseStartMs = nowMs
    receiver.txBytes = 0
    // Reset along with the counter, so that a GET right behind the start reads 0.
    receiver.registers.set('DEVICE.RTK.TXDATA', '0')
    return {}
  },
  'DEVICE.RTK.RECORD_RAW'(receiver, value) {
    receiver.registers.set('DEVICE.RTK.RECORD_RAW', value.trim().toUpperCase())
    receiver.rawRecordStartMs = undefined
    return {}
  },
  'DEVICE.RECORD.MARKER_START': changeRecordMarker,
  'DEVICE.RECORD.MARKER_STOP': changeRecordMarker,
  'DEVICE.RECORD.MARKER_CANCEL': changeRecordMarker,
}

/** Answers one command line as a receiver of the dotted-key dialect does, and keeps what it sets. */
export function answerDemoCommand(
  receiver: SimulatedReceiverState,
  commandLine: string,
  nowMs: number,
): DemoCommandAnswer {
  const line = commandLine.trim()
  if (line === '') return { lines: [] }
  // Must precede the SET branch, which would store DEVICE.RESET as a register and answer OK.
  if (line.toLowerCase() === 'set,device.reset') return { lines: [], effect: 'reboot' }
  if (line.toUpperCase() === 'GETALL') {
    return { lines: Array.from(receiver.registers, ([key, value]) => getAnswer(key, value)) }
  }
  if (line.toUpperCase() === 'LOGALL') return { lines: [frameDemoAnswer('GNSS,LOGALL,OK')] }

  const [verb, ...fields] = line.split(',')
  const operation = verb.toUpperCase()
  if (operation === 'LOG') return { lines: [frameDemoAnswer(`GNSS,${line},OK`)] }
  if (operation === 'GET' && fields.length > 0) {
    // All fields form one key: "GET,A,B" looks up "A,B".
    const key = fields.join(',').toUpperCase()
    return { lines: [getAnswer(key, receiver.registers.get(key))] }
  }
  if (operation === 'SET' && fields.length > 0) {
    // Only the first field is the key. "SET,NETWORK.PING,a,b" stores "a,b", commas included.
    return answerSet(receiver, fields[0].toUpperCase(), fields.slice(1).join(','), nowMs)
  }
  return { lines: [frameDemoAnswer(`GNSS,${line},ERROR,2`)] }
}

function getAnswer(key: string, value: string | undefined): string {
  // Only a missing register is an error; an empty one is answered with OK and no value.
  if (value === undefined) return frameDemoAnswer(`GNSS,GET,${key},ERROR,2`)
  return frameDemoAnswer(`GNSS,GET,${key},OK${behindComma(value)}`)
}

function answerSet(
  receiver: SimulatedReceiverState,
  key: string,
  value: string,
  nowMs: number,
): DemoCommandAnswer {
  // Echoes the value as sent even if a rule stores another form: "base" is echoed, but a later GET
  // gives "BASE".
  const echo = `GNSS,SET,${key}${behindComma(value)}`
  const rule = setRules[key]
  if (!rule) {
    // An unknown key becomes a new register, at the end of GETALL.
    receiver.registers.set(key, value)
    return { lines: [frameDemoAnswer(`${echo},OK`)] }
  }
  const result = rule(receiver, value, nowMs)
  if (result.errorCode) return { lines: [frameDemoAnswer(`${echo},ERROR,${result.errorCode}`)] }
  return { lines: [frameDemoAnswer(`${echo},OK`)], effect: result.effect }
}

function behindComma(value: string): string {
  return value === '' ? '' : `,${value}`
}

export function frameDemoAnswer(text: string): string {
  // The checksum covers the "@" too, but not the star.
  return `@${text}*${crc8Hex(`@${text}`)}`
}
