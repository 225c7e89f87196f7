import { engineDebugLog, errorText } from '../../app/log.ts'
import { type Text, tr } from '../../app/texts.ts'
import type { ReplyMatcher } from '../protocols/driver.ts'
import { activeDriver, noReceiverText, receiverReplies, writeReceiverCommand } from './receiver.ts'
import { receiverSession } from './sessionSignal.ts'
import { wait, waitFor } from './wait.ts'

/**
 * 'accepted' and 'refused' by the receiver; 'no answer' where its dialect answers; 'sent' where it does not;
 * 'not sent': the link did not take it, the dialect has no such command, or the run had ended.
 */
export type CommandOutcome = 'accepted' | 'refused' | 'no answer' | 'sent' | 'not sent'

/** A command line with its own wishes. */
export interface CommandLine {
  line: string
  /** Waited after this line, for receivers that take a while over it. */
  pauseMs?: number
  /** How often it is sent until the receiver takes it; once unless given. */
  tries?: number
  /** Nothing behind this line is sent when it fails. */
  isVital?: boolean
}

export interface CommandResult {
  line: string
  outcome: CommandOutcome
  /** The answer as it came. */
  reply?: string
}

export interface CommandRun {
  /** Every line was accepted, or sent where the dialect has no answers. Never true for an empty list. */
  ok: boolean
  ended: 'finished' | 'cancelled' | 'disconnected'
  lines: CommandResult[]
  /** Why it is not ok, for the user. */
  problem?: Text
}

export interface CommandRunOptions {
  /** Waited after each line; receivers lose commands that follow too closely. */
  pauseMs?: number
  /** How long an answer may take. 0: the run goes on after the pause without it. */
  replyTimeoutMs?: number
  /** Cancels this run, also while it waits for its turn. */
  signal?: AbortSignal
  onProgress?(done: number, total: number): void
}

const PAUSE_MS = 300
const REPLY_TIMEOUT_MS = 3000

let lastRun: Promise<void> = Promise.resolve()
let runs = 0

/** A run is going on or waits for its turn: polls keep quiet meanwhile. */
export function isCommandRunActive(): boolean {
  return runs > 0
}

/**
 * Sends command lines in order and tells what the receiver made of each. One run at a time: a second one waits.
 * Only a disconnect or its own signal ends it early. Never fails.
 */
export async function runReceiverCommands(
  commands: readonly (string | CommandLine)[],
  options: CommandRunOptions = {},
): Promise<CommandRun> {
  const lines = commands.map(
    (command): CommandLine => (typeof command === 'string' ? { line: command } : command),
  )
  const session = receiverSession()
  const signal = options.signal ? AbortSignal.any([session, options.signal]) : session
  const results = lines.map(({ line }): CommandResult => ({ line, outcome: 'not sent' }))
  let reason: Text | undefined

  const before = lastRun
  const turn = Promise.withResolvers<void>()
  lastRun = before.then(() => turn.promise)
  runs++
  await waitFor(before, Number.POSITIVE_INFINITY, signal)
  try {
    if (!signal.aborted) reason = await sendInOrder(lines, results, options, signal)
  } catch (error) {
    engineDebugLog(`DeviceManager: command run failed: ${errorText(error)}`)
  } finally {
    runs--
    turn.resolve()
  }

  const ended = session.aborted ? 'disconnected' : signal.aborted ? 'cancelled' : 'finished'
  const ok = ended === 'finished' && results.length > 0 && results.every(succeeded)
  return { ok, ended, lines: results, problem: ok ? undefined : (reason ?? problemOf(ended, results)) }
}

function succeeded({ outcome }: CommandResult): boolean {
  return outcome === 'accepted' || outcome === 'sent'
}

export const notSupportedText = tr(
  'This receiver does not support these settings.',
  'این گیرنده از این تنظیمات پشتیبانی نمی‌کند.',
)

function problemOf(ended: CommandRun['ended'], results: CommandResult[]): Text {
  if (ended === 'disconnected') return noReceiverText
  if (ended === 'cancelled') return tr('Cancelled', 'لغو شد')
  if (results.length === 0) {
    return notSupportedText
  }
  return tr('Some settings were not accepted by the device', 'برخی تنظیمات توسط دستگاه پذیرفته نشد')
}

interface AwaitedReply {
  result: CommandResult
  matcher: ReplyMatcher
  answered: PromiseWithResolvers<void>
}

/** Answers why a line could not be sent, when its builder or encoder said so. */
async function sendInOrder(
  lines: CommandLine[],
  results: CommandResult[],
  options: CommandRunOptions,
  signal: AbortSignal,
): Promise<Text | undefined> {
  const { replyTimeoutMs = REPLY_TIMEOUT_MS } = options
  // A late answer still reaches its line: earlier lines wait on while later ones are sent.
  const awaited = new Set<AwaitedReply>()
  const stopListening = receiverReplies.listen((reply) => {
    for (const entry of awaited) {
      const outcome = entry.matcher(reply)
      if (!outcome) continue
      Object.assign(entry.result, { outcome, reply })
      awaited.delete(entry)
      entry.answered.resolve()
      return
    }
  })
  let reason: Text | undefined
  try {
    const sendOnce = async (result: CommandResult, pauseMs: number): Promise<void> => {
      const matcher = activeDriver.value.replyMatcher(result.line)
      const entry = { result, matcher: matcher ?? (() => undefined), answered: Promise.withResolvers<void>() }
      // The answer can come while the line is still being written.
      if (matcher) awaited.add(entry)
      const write = await writeReceiverCommand(result.line)
      if (write.written && result.outcome === 'not sent') {
        const mustAnswer = matcher && !matcher.silenceIsFine
        result.outcome = !write.bytesSent ? 'accepted' : mustAnswer ? 'no answer' : 'sent'
      } else if (!write.written) {
        awaited.delete(entry)
        reason ??= write.reason
      }
      if (write.written && write.bytesSent) await wait(pauseMs, signal)
      if (result.outcome === 'no answer' && replyTimeoutMs > pauseMs) {
        await waitFor(entry.answered.promise, replyTimeoutMs - pauseMs, signal)
      }
      engineDebugLog(`DeviceManager: tx "${result.line}": ${result.outcome}`)
    }
    for (const [index, result] of results.entries()) {
      const { pauseMs = options.pauseMs ?? PAUSE_MS, tries = 1, isVital } = lines[index]
      for (let tried = 0; tried < tries && !succeeded(result) && !signal.aborted; tried++) {
        result.outcome = 'not sent'
        await sendOnce(result, pauseMs)
      }
      options.onProgress?.(index + 1, results.length)
      if (signal.aborted || (isVital && !succeeded(result))) break
    }
  } finally {
    stopListening()
  }
  return reason
}
