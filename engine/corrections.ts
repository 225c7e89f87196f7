import { isUtf8 } from 'node:buffer'
import type { CallContext } from './api.ts'
import { type CorrectionCall, callSource } from './correctionCall.ts'

/** Where corrections come from. */
export interface CorrectionSource {
  protocol: 'ntrip' | 'tcp'
  host: string
  port: number
  /** Mount point and login are those of an NTRIP caster; empty for a plain TCP server. */
  mountpoint: string
  user: string
  password: string
}

/** Why no corrections come. */
export type CorrectionFaultReason =
  /** Refusals of the caster. */
  | 'wrong-login'
  | 'account-in-use'
  | 'unknown-mountpoint'
  | 'refused'
  /** Something else than a caster answers there. */
  | 'no-caster'
  /** It was reached, but said nothing. */
  | 'no-answer'
  /** It accepted the request, but sends nothing any more. */
  | 'silent'
  | 'hung-up'
  | 'unreachable'
  | 'unknown-host'
  | 'bad-certificate'

export interface CorrectionFault {
  reason: CorrectionFaultReason
  /** The caster's status line, or the system's message. */
  detail: string
}

export interface CorrectionStreamState {
  /** 'waiting': for the next call; 'accepted': no data yet. */
  phase: 'off' | 'waiting' | 'connecting' | 'accepted' | 'receiving'
  /** Why the last call gave nothing; it stays until corrections come. */
  fault: CorrectionFault | null
}

export type CorrectionsEvent =
  | { type: 'state'; state: CorrectionStreamState }
  /** `atMs`: when the data came, in ms since 1970. */
  | { type: 'block'; data: Uint8Array; atMs: number }

export type SourceTable = { lines: string[] } | { fault: CorrectionFault }

/**
 * Corrections through this device's own internet: one stream at a time. Connecting, calling again and the watch for
 * silence happen here, because browsers slow down the clocks of a page in the background.
 */
export interface CorrectionsMethods {
  /**
   * Lets this source stream, or goes on with it when it does already; any other one ends. To be called again with each
   * newer position: the engine sends it on when one is due. `callNow` is for a user who waits: it skips the pause
   * between two calls.
   */
  run(args: {
    source: CorrectionSource
    /** A GGA sentence without its line end; null while there is none with a position. */
    gga: string | null
    ggaIntervalMs: number
    callNow: boolean
  }): CorrectionStreamState
  /** `byUser`: to be remembered for as long as links outlive their page. */
  stop(args: { byUser: boolean }): void
  /** What an earlier page has left: the stream that runs, or that its user has stopped it. */
  running(): CorrectionSource['protocol'] | 'stopped' | null
  /** The caster's list of its streams. */
  sourceTable(
    args: Pick<CorrectionSource, 'host' | 'port' | 'user' | 'password'>,
    context: CallContext,
  ): Promise<SourceTable>
}

/** Between the starts of two calls. */
const CALL_EVERY_MS = 10_000
/** Casters lock out who repeats what they refused; the last pause stays. */
const REFUSED_MS = [10_000, 20_000, 40_000, 60_000]
const refusals: CorrectionFaultReason[] = ['wrong-login', 'account-in-use', 'unknown-mountpoint']

const SILENT_MS = 20_000
/** A network solution is computed for a position: without one, its silence counts from here. */
const POSITION_MS = 60_000

const TABLE_MS = 30_000
/** The largest casters have some thousand streams of 150 bytes. */
const LONGEST_TABLE = 5_000_000

export function openCorrections(
  emit: (event: CorrectionsEvent) => void,
  log: (text: string) => void,
): CorrectionsMethods {
  /** The last source stays known after its end: to call it again at once would be one call too many. */
  let source: CorrectionSource | undefined
  let position: { gga: string | null; intervalMs: number } = { gga: null, intervalMs: 0 }
  let state: CorrectionStreamState = { phase: 'off', fault: null }
  let call: CorrectionCall | undefined
  let notBeforeMs = 0
  let refusedTimes = 0
  let pause: NodeJS.Timeout | undefined
  let silence: NodeJS.Timeout | undefined
  let nextGga: NodeJS.Timeout | undefined
  let acceptedMs = 0
  let isStoppedByUser = false

  function setState(next: CorrectionStreamState): void {
    const isNews = next.phase !== state.phase || next.fault !== state.fault
    state = next
    if (isNews) emit({ type: 'state', state })
  }

  function endCall(): void {
    for (const timer of [pause, silence, nextGga]) clearTimeout(timer)
    nextGga = undefined
    call?.close()
    call = undefined
  }

  function callWhenAllowed(): void {
    clearTimeout(pause)
    const waitMs = notBeforeMs - performance.now()
    if (waitMs <= 0) startCall()
    else {
      setState({ ...state, phase: 'waiting' })
      pause = setTimeout(startCall, waitMs)
    }
  }

  function startCall(): void {
    const wanted = source!
    notBeforeMs = performance.now() + CALL_EVERY_MS
    setState({ ...state, phase: 'connecting' })
    log(`corrections: calling ${nameOf(wanted)}`)
    call = callSource(wanted, {
      accepted() {
        log(`corrections: ${nameOf(wanted)} accepted`)
        acceptedMs = performance.now()
        setState({ ...state, phase: 'accepted' })
        watchSilence(wanted.protocol === 'ntrip' ? POSITION_MS + SILENT_MS : SILENT_MS)
        sendGga()
      },
      data(bytes) {
        refusedTimes = 0
        setState({ phase: 'receiving', fault: null })
        watchSilence(SILENT_MS)
        emit({ type: 'block', data: bytes, atMs: Date.now() })
      },
      ended,
    })
  }

  function ended(fault: CorrectionFault): void {
    log(`corrections: ended: ${fault.reason} (${fault.detail})`)
    endCall()
    if (refusals.includes(fault.reason)) {
      const refusedMs = REFUSED_MS[Math.min(refusedTimes++, REFUSED_MS.length - 1)]
      notBeforeMs = Math.max(notBeforeMs, performance.now() + refusedMs)
    }
    setState({ phase: 'waiting', fault })
    callWhenAllowed()
  }

  function watchSilence(ms: number): void {
    clearTimeout(silence)
    silence = setTimeout(() => ended({ reason: 'silent', detail: 'no data' }), ms)
  }

  /** At once after the header, or as soon as there is a position; from then on in its interval. */
  function sendGga(): void {
    const isFirst = !nextGga
    clearTimeout(nextGga)
    nextGga = undefined
    if (!position.gga) return
    if (isFirst && state.phase === 'accepted') {
      const latestMs = acceptedMs + POSITION_MS + SILENT_MS - performance.now()
      watchSilence(Math.min(SILENT_MS, latestMs))
    }
    call?.send(`${position.gga}\r\n`)
    nextGga = setTimeout(sendGga, position.intervalMs)
  }

  return {
    run(args) {
      position = { gga: args.gga, intervalMs: args.ggaIntervalMs }
      isStoppedByUser = false
      const isOther = !source || !isSameSource(source, args.source)
      if (isOther) {
        endCall()
        source = args.source
        state = { phase: 'off', fault: null }
      }
      if (isOther || (args.callNow && !call)) {
        notBeforeMs = 0
        refusedTimes = 0
      }
      if (!call) callWhenAllowed()
      else if (!nextGga && (state.phase === 'accepted' || state.phase === 'receiving')) sendGga()
      return state
    },
    stop({ byUser }) {
      isStoppedByUser = byUser
      endCall()
      setState({ phase: 'off', fault: null })
    },
    running() {
      if (state.phase !== 'off') return source!.protocol
      return isStoppedByUser ? 'stopped' : null
    },
    sourceTable: fetchSourceTable,
  }
}

function nameOf({ protocol, mountpoint }: CorrectionSource): string {
  return protocol === 'ntrip' ? `the caster for "${mountpoint}"` : 'the TCP server'
}

function isSameSource(a: CorrectionSource, b: CorrectionSource): boolean {
  return (Object.keys(a) as (keyof CorrectionSource)[]).every((key) => a[key] === b[key])
}

function fetchSourceTable(
  caster: Parameters<CorrectionsMethods['sourceTable']>[0],
  { signal }: CallContext,
): Promise<SourceTable> {
  return new Promise((resolve) => {
    const received: Buffer[] = []
    let length = 0
    let lastText = ''
    const finish = (result: SourceTable): void => {
      clearTimeout(limit)
      call.close()
      resolve(result)
    }
    /** What came until then is worth showing; without a single line, the reason is. */
    const finishWith = (fault: CorrectionFault): void => {
      const lines = tableLines(Buffer.concat(received))
      finish(lines.length > 0 ? { lines } : { fault })
    }
    const call = callSource(
      { ...caster, protocol: 'ntrip', mountpoint: '' },
      {
        accepted() {},
        data(bytes) {
          received.push(bytes)
          length += bytes.length
          lastText = lastText.slice(-TABLE_END.length) + bytes.toString('latin1')
          if (lastText.includes(TABLE_END)) finish({ lines: tableLines(Buffer.concat(received)) })
          else if (length > LONGEST_TABLE) finish({ fault: { reason: 'no-caster', detail: 'endless table' } })
        },
        ended: finishWith,
      },
    )
    const limit = setTimeout(() => finishWith({ reason: 'no-answer', detail: 'no source table' }), TABLE_MS)
    signal.addEventListener('abort', () => finish({ fault: { reason: 'hung-up', detail: 'given up' } }))
  })
}

const TABLE_END = 'ENDSOURCETABLE'

/** Old casters write Latin-1. */
function tableLines(bytes: Buffer): string[] {
  const text = isUtf8(bytes) ? bytes.toString('utf8') : bytes.toString('latin1')
  return text
    .split(TABLE_END)[0]
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
}
