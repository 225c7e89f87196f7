import { callEngine, EngineError } from '../platform/engine.ts'
import { redact } from './redaction.ts'

let printLocally = false

/**
 * Adds one line to the log that the engine keeps. Lines begin with the component's name and a colon
 * ("DeviceManager: "); passwords and tokens are masked here, in one place for all callers.
 */
export function engineDebugLog(text: string): void {
  const line = redact(text)
  if (printLocally) {
    printLogLine(line)
    return
  }
  callEngine('com.orvane.plovex/engine', 'dlog', { msg: line }).catch((error: unknown) => {
    if (error instanceof EngineError && error.kind === 'missing') {
      printLocally = true
      printLogLine('WARNING: native dlog unavailable; falling back to print()')
      printLogLine(line)
    } else {
      printLogLine(`WARNING: dlog exception: '${errorText(error)}': ${stackOf(error)}`)
    }
  })
}

export function printLogLine(text: string): void {
  console.log(text)
}

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

function stackOf(error: unknown): string {
  return error instanceof Error ? (error.stack ?? '') : ''
}
