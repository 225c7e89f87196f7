/*
 * Builds the messages that start, mark and stop raw data recording and that list, export or delete
 * log files. The two marker commands work from the session in state.ppk and change it before the
 * receiver answers; the others parse their argument text and leave the state alone. In the
 * messages a positive rate records and a negative one stops.
 */
import { tr } from '../../../app/texts.ts'
import type { ApiInputInit } from './apiInput.ts'
import { flag, given, integer, keyValues, notEmpty, oneOf, real, refuse } from './commandArguments.ts'
import { canStartRecordingForMarker } from './rawData.ts'
import { raymandRawFileName } from './rawFileName.ts'
import type { RaymandState } from './state.ts'

const MOST_FILES_ON_A_PAGE = 50

/** Marks a point for post-processing, and begins a raw data file when the receiver is set to record but doesn't. */
export function startMarker(state: RaymandState, name: string): ApiInputInit {
  notEmpty(name.trim())
  const { ppk } = state
  // A running session keeps its file and rate, so several points can share one file.
  if (ppk.fileName === '' || !(ppk.rateS > 0)) {
    if (!canStartRecordingForMarker(state)) {
      refuse(tr('The receiver is not set to record raw data', 'گیرنده برای ثبت داده خام تنظیم نشده است'))
    }
    ppk.fileName = raymandRawFileName(state.serialNumber, Date.now())
    // endMarker can leave the rate negated: after -5 the next file records at 5 again, and a rate
    // of 0 becomes 1.
    ppk.rateS = Math.abs(ppk.rateS) || 1
    ppk.active = true
    ppk.startedByMarker = true
  }
  return { ppkConfig: { ...session(state), marker: { id: -1, name } } }
}

/** A file that was begun for a point in static mode ends with it: a negative rate stops recording. */
export function endMarker(state: RaymandState): ApiInputInit {
  const { ppk } = state
  if (ppk.fileName === '' || !(ppk.rateS > 0)) refuse()
  if (ppk.startedByMarker && state.rawLogMode === 'STATIC') {
    ppk.rateS = -ppk.rateS
    ppk.startedByMarker = false
  }
  return { ppkConfig: session(state) }
}

/**
 * A false toSdCard becomes undefined, which leaves the field out of the message.
 */
function session({ ppk }: RaymandState) {
  return { filename: ppk.fileName, rate: ppk.rateS, sdcard: ppk.toSdCard || undefined }
}

/**
 * Sends a rate without a file name; a rate of 0 is refused because || treats it as missing.
 */
export function armRecording({ ppk }: RaymandState, args: string): ApiInputInit {
  return { ppkConfig: { rate: real(args) || refuse(), sdcard: ppk.toSdCard || undefined } }
}

function recording(args: string) {
  const values = keyValues(args, ['type', 'rate', 'file', 'sd', 'mid', 'mname'])
  const type = oneOf(values.type ?? '', { disable: 'disable', static: 'static', kinematic: 'kinematic' })
  return {
    type,
    filename: notEmpty(values.file ?? ''),
    rate: real(values.rate ?? '', 0),
    sdcard: given(values.sd, flag) || undefined,
    marker: { id: given(values.mid, integer), name: values.mname },
  }
}

export function startRecording(_state: RaymandState, args: string): ApiInputInit {
  const { filename, rate, sdcard, marker } = recording(args)
  const hasMarker = marker.id !== undefined || marker.name !== undefined
  return { ppkConfig: { filename, rate, sdcard, marker: hasMarker ? marker : undefined } }
}

/**
 * Takes the same arguments as a start and negates the rate, so rate 5 is sent as -5. An empty
 * marker goes along for the static type.
 */
export function stopRecording(_state: RaymandState, args: string): ApiInputInit {
  const { type, filename, rate, sdcard } = recording(args)
  return { ppkConfig: { filename, rate: -rate, sdcard, marker: type === 'static' ? {} : undefined } }
}

/**
 * A missing limit asks for 50 files, 200 is cut to 50 and 10 stays 10.
 */
export function listLogFiles(_state: RaymandState, args: string): ApiInputInit {
  const { dir = 'ppk', sd, limit, query } = keyValues(args, ['dir', 'sd', 'limit', 'query'])
  return {
    logFilesRequest: {
      dir,
      sdcard: given(sd, flag),
      limit: Math.min(given(limit, (text) => integer(text, 1)) ?? MOST_FILES_ON_A_PAGE, MOST_FILES_ON_A_PAGE),
      query: query || undefined,
    },
  }
}

export function handleLogFile(_state: RaymandState, args: string): ApiInputInit {
  const values = keyValues(args, ['path', 'sd', 'export', 'delete'])
  const [onSdCard, exports, deletes] = [values.sd, values.export, values.delete].map(
    (text) => given(text, flag) ?? false,
  )
  // At least one of the two actions has to be asked for.
  if (!exports && !deletes) refuse()
  const file = { path: notEmpty(values.path ?? ''), sdcard: onSdCard || undefined }
  return { doLogFileOperations: { operations: [{ file, export: exports, delete: deletes }] } }
}
