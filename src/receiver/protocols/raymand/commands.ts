/*
 * Turns one line of text into the outcome the driver gets: bytes to send, a refusal, or nothing to
 * do. The name at the start of the line picks a handler from a table, and the handler gets the
 * state and the rest of the line. It returns a message, which is framed here into bytes, or throws
 * a Refusal when the arguments or the state don't allow it. Handlers may also write to the state,
 * so encoding a line is not free of side effects.
 */
import type { EncodedCommand } from '../driver.ts'
import { toBytes } from '../lineFramer.ts'
import { type ApiInputInit, encodeInput } from './apiInput.ts'
import { flag, integer, notEmpty, oneOf, Refusal, real } from './commandArguments.ts'
import { reported } from './configs.ts'
import {
  setConstellations,
  setCorrectionAge,
  setCutoff,
  setDiffSource,
  setGnssMode,
  setObservationRate,
  setSerialOutput,
  startBase,
} from './gnssCommands.ts'
import {
  connectRoverToCaster,
  deleteOutputStream,
  endCasterUploads,
  setFtpUpload,
  setModem,
  setNetwork,
  setOutputStream,
  setRadio,
  setWifi,
  switchRadioOff,
  uploadToCaster,
} from './linkCommands.ts'
import {
  armRecording,
  endMarker,
  handleLogFile,
  listLogFiles,
  startMarker,
  startRecording,
  stopRecording,
} from './rawDataCommands.ts'
import { LinkType, RtcmSource } from './raymand_pb.ts'
import type { RaymandState } from './state.ts'
import { RAW_LOG_MODE_KEY } from './status.ts'

/** What a command sends; undefined: nothing, since the receiver is so already. Throws a `Refusal`. */
type Command = (state: RaymandState, args: string) => ApiInputInit | undefined

/** A name that ends in ":" is followed by arguments. */
const commands: Record<string, Command> = {
  heartbeat: () => ({ heartbeat: {} }),
  reset_rtk: () => ({ resetRtk: {} }),
  imucal: () => ({ imuStartCalibration: {} }),
  eventmark: () => ({ eventMark: true }),
  ftpqclear: () => ({ ftpQueueClear: true }),
  'system:': (_, text) => ({ systemCommand: notEmpty(text) }),
  'syslog:': (_, offset) => ({ syslog: { offset: integer(offset) } }),
  'lowstorage:': (_, on) => ({ deleteOnLowStorage: flag(on) }),
  'kv_get:': readKey,
  'kv_put:': writeKey,

  'gnssmode:': setGnssMode,
  'cutoff:': setCutoff,
  'diffage:': setCorrectionAge,
  'diffsrc:': setDiffSource,
  'constel:': setConstellations,
  'obsfreq:': setObservationRate,
  'serialout:': setSerialOutput,
  'base:': startBase,
  'antenna:': setAntennaHeight,

  'rtcm_source:': (_, name) => ({
    rtcmSourceConfig: {
      source: oneOf(name, { api: RtcmSource.API, radio: RtcmSource.RADIO, ntrip: RtcmSource.NTRIP }),
    },
  }),
  'linktype:': (_, type) => ({
    linkType: oneOf(type, {
      1: LinkType.RADIO_INTERNAL,
      2: LinkType.RADIO_EXTERNAL,
      3: LinkType.NTRIP_CASTER,
    }),
  }),
  'devntrip:': connectRoverToCaster,
  'caster:': uploadToCaster,
  'casters:off': endCasterUploads,
  'radio:': setRadio,
  radiooff: switchRadioOff,
  'sim:': setModem,
  'outstream:': setOutputStream,
  'outstreamdel:': deleteOutputStream,
  'wifi:': setWifi,
  'net:': setNetwork,
  'ftplog:': setFtpUpload,

  'ppkmark:': startMarker,
  ppkmarkend: endMarker,
  'ppk:arm:': armRecording,
  'ppk:start:': startRecording,
  'ppk:stop:': stopRecording,
  'ppk:stopbare': () => ({ ppkConfig: { rate: -1 } }),
  'logfiles:list:': listLogFiles,
  'logfiles:page:': (_, page) => ({ logFilesRequestPage: { pageIndex: integer(page, 0) } }),
  'logfiles:op:': handleLogFile,
}

/** Turns a text command into a message to the receiver, whose last reports fill in what the command leaves open. */
export function encodeRaymandCommand(state: RaymandState, line: string): EncodedCommand {
  // The one command without a frame: the receiver answers with all its reports.
  if (line === '$SYNC') {
    state.syncRequests++
    return { outcome: 'send', bytes: toBytes(line) }
  }
  // The first name that fits wins. No name with a colon now begins another name, so the order
  // doesn't matter; a longer name that began with such a one would have to stand before it. Names
  // without a colon must equal the whole line.
  const name = Object.keys(commands).find((name) =>
    name.endsWith(':') ? line.startsWith(name) : line === name,
  )
  if (!name) return { outcome: 'refused' }
  try {
    // The handler sees only what follows the name: "linktype:3" leaves "3", which becomes
    // NTRIP_CASTER.
    const input = commands[name](state, line.slice(name.length))
    return input ? { outcome: 'send', bytes: encodeInput(input) } : { outcome: 'nothing-to-do' }
  } catch (error) {
    // Only a Refusal is an answer to the user; other errors are passed on to the caller.
    if (error instanceof Refusal) return { outcome: 'refused', reason: error.reason }
    throw error
  }
}

function readKey(state: RaymandState, args: string): ApiInputInit {
  const key = integer(args)
  // Counted while the line is encoded, before an answer can come. Reading another key leaves the
  // state as it is.
  if (key === RAW_LOG_MODE_KEY) state.rawLogModeRequests++
  return { kvStoreGet: { keys: [key] } }
}

/**
 * Splits at the first bar only, so "12|a|b" writes "a|b" under key 12.
 */
function writeKey(_state: RaymandState, args: string): ApiInputInit {
  const bar = args.indexOf('|')
  // Without a bar, indexOf gives -1, and slice(0, -1) would take "12" for key 1. Math.max makes
  // the key text empty instead.
  return { kvStorePut: { key: integer(args.slice(0, Math.max(0, bar))), value: args.slice(bar + 1) } }
}

/**
 * The message carries the phase centre offset and antenna type along with the height, so both are
 * copied from the last report. Until there is one, reported() refuses the command.
 */
function setAntennaHeight({ antennaParams }: RaymandState, args: string): ApiInputInit {
  const levelArpHeight = real(args, 0)
  const { apcOffset, antennaType } = reported(antennaParams)
  return { antennaParams: { levelArpHeight, apcOffset, antennaType: antennaType || undefined } }
}
