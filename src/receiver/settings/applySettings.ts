import { redact } from '../../app/redaction.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { forgetAppliedAntennaHeight, holdAntennaHeight } from '../link/antennaHeight.ts'
import { type CommandResult, type CommandRun, runReceiverCommands } from '../link/commandRunner.ts'
import { activeDriver, receiverReplies } from '../link/receiver.ts'
import { receiverSession } from '../link/sessionSignal.ts'
import { waitFor } from '../link/wait.ts'
import type { SettingReadBack } from '../protocols/driver.ts'
import { isHeldValue, isToldValue } from './heldValue.ts'
import type { RowProblem, SettingLine } from './settingsForm.ts'

/** Settings are on their way to the receiver; it goes on when the page is closed. */
export interface ApplyProgress {
  done: number
  total: number
  cancel(): void
}

export const applyProgress = new ValueHolder<ApplyProgress | undefined>(undefined)

export interface ApplyResult {
  /** Every setting was accepted, and the receiver says nothing else when it is asked. */
  ok: boolean
  ended: CommandRun['ended']
  /** A line failed behind which nothing was sent. */
  vitalFailed: boolean
  /** What became of the settings that are not in force, in the order of the lines. */
  problems: RowProblem[]
}

/** A receiver that was told to send all it knows takes some seconds. */
const ALL_VALUES_MS = 4000

/**
 * Sends settings, then asks the receiver for each of them. Undefined when others are still being sent. `wayBack` follows
 * a vital line that failed.
 */
export async function applySettings(
  lines: readonly SettingLine[],
  wayBack: readonly string[] = [],
): Promise<ApplyResult | undefined> {
  if (applyProgress.value) return undefined
  const controller = new AbortController()
  const { signal } = controller
  const show = (done: number): void => {
    applyProgress.value = { done, total: lines.length, cancel: () => controller.abort() }
  }
  show(0)
  const readBacks = new ReadBacks(lines)
  const releaseAntennaHeight = holdAntennaHeight()
  try {
    const run = await runReceiverCommands(lines, {
      signal,
      onProgress(done) {
        readBacks.sent = done
        show(done)
      },
    })
    if (run.lines.some(setsAntennaHeight)) forgetAppliedAntennaHeight()
    const failed = lines.findIndex(({ isVital }, index) => isVital && !isTaken(run.lines[index]))
    if (failed >= 0 && run.ended === 'finished' && wayBack.length > 0) await runReceiverCommands(wayBack)
    // Who cancels while lines go out still wants to know what is in force.
    const stop = run.ended === 'finished' ? signal : undefined
    if (run.ended !== 'disconnected') await readBacks.finish(run.lines, stop)
    const problems = lines.flatMap((line, index) => {
      const text = settingProblem(line, run.lines[index], readBacks.answer(index))
      return text ? [{ row: line.row, text: line.name ? joinTexts(line.name, ': ', text) : text }] : []
    })
    const ok = run.ended === 'finished' && problems.length === 0 && lines.length > 0
    return { ok, ended: run.ended, vitalFailed: failed >= 0, problems }
  } finally {
    readBacks.end()
    applyProgress.value = undefined
    releaseAntennaHeight()
  }
}

/** The app's own pole height may no longer be what the receiver computes with. */
function setsAntennaHeight({ line, outcome }: CommandResult): boolean {
  return outcome !== 'not sent' && /^SET,(DEVICE\.ANT_HEIGHT|ANTENNA\.MEASUREMENT\.HEIGHT),/.test(line)
}

const isTaken = ({ outcome }: CommandResult) => outcome === 'accepted' || outcome === 'sent'

/** What the receiver told of the settings since they went out. */
class ReadBacks {
  /** How many lines have gone out. */
  sent = 0
  readonly #lines: readonly SettingLine[]
  readonly #byLine: (SettingReadBack | undefined)[]
  readonly #told = new Map<string, 'accepted' | 'refused'>()
  readonly #stop: () => void
  #changed = Promise.withResolvers<void>()

  constructor(lines: readonly SettingLine[]) {
    this.#lines = lines
    const driver = activeDriver.value
    const all = lines.map(({ line, isNotReadBack }) =>
      isNotReadBack ? undefined : driver.settingReadBack(line),
    )
    // Of a setting that is sent twice, the receiver holds the last value.
    this.#byLine = all.map((readBack, index) =>
      all.slice(index + 1).some((later) => later?.question === readBack?.question) ? undefined : readBack,
    )
    const matchers = new Map(
      this.#byLine.flatMap((readBack, index) => {
        const matcher = readBack && driver.replyMatcher(readBack.question)
        return matcher ? [[readBack.question, { matcher, index }]] : []
      }),
    )
    this.#stop = receiverReplies.listen((reply) => {
      for (const [question, { matcher, index }] of matchers) {
        // An answer from before the setting went out tells of the old value.
        const outcome = index < this.sent ? matcher(reply) : undefined
        if (!outcome) continue
        this.#told.set(question, outcome)
        this.#changed.resolve()
        this.#changed = Promise.withResolvers()
      }
    })
  }

  /** Asks for what the lines themselves did not make the receiver tell. */
  async finish(results: CommandResult[], signal?: AbortSignal): Promise<void> {
    const isOver = () => signal?.aborted || receiverSession().aborted
    const missing = (): string[] => {
      const questions = this.#byLine.flatMap((readBack, index) =>
        readBack && results[index].outcome !== 'not sent' ? [readBack.question] : [],
      )
      return [...new Set(questions)].filter((question) => !this.#told.has(question))
    }
    if (this.#lines.at(-1)?.line === 'GETALL' && results.at(-1)?.outcome === 'accepted') {
      const endMs = performance.now() + ALL_VALUES_MS
      while (missing().length > 0 && performance.now() < endMs && !isOver()) {
        await waitFor(this.#changed.promise, 1000, receiverSession())
      }
    }
    const questions = missing()
    if (questions.length > 0 && !isOver()) {
      await runReceiverCommands(questions, { pauseMs: 100, replyTimeoutMs: 2000, signal })
    }
  }

  /** What the receiver holds; 'none' when it was asked and kept silent. */
  answer(index: number): SettingReadBack | 'none' | undefined {
    const readBack = this.#byLine[index]
    const outcome = readBack && this.#told.get(readBack.question)
    if (readBack && !outcome) return 'none'
    return outcome === 'accepted' ? readBack : undefined
  }

  end(): void {
    this.#stop()
  }
}

/** Why a setting is not in force; questions that were refused say nothing about settings. */
function settingProblem(
  { line, isExact, mayFail }: SettingLine,
  { outcome }: CommandResult,
  answer: SettingReadBack | 'none' | undefined,
): Text | undefined {
  if (/^GET/i.test(line) || (mayFail && outcome !== 'not sent')) return undefined
  // Some dialects answer questions only: silence there is as good as no answer to the setting.
  if (outcome === 'sent' && answer === 'none') return outcomeTexts['no answer']
  const readBack = answer === 'none' ? undefined : answer
  const held = readBack?.held() ?? ''
  const isHeld =
    readBack &&
    isHeldValue(readBack.wanted, held, isExact) &&
    (outcome === 'accepted' || isToldValue(readBack.wanted, held))
  if (outcome === 'accepted' || outcome === 'sent') {
    return readBack && !isHeld ? heldText(readBack.question, held) : undefined
  }
  if (outcome === 'no answer' && isHeld) return undefined
  return readBack
    ? joinTexts(outcomeTexts[outcome], '. ', heldText(readBack.question, held))
    : outcomeTexts[outcome]
}

function heldText(question: string, held: string): Text {
  const answer = `${question},${held}`
  if (redact(answer) !== answer) return tr('The receiver has another one', 'گیرنده مقدار دیگری دارد')
  return tr(`The receiver has ${held || '—'}`, `مقدار گیرنده: \u2066${held || '—'}\u2069`)
}

const outcomeTexts = {
  refused: tr('Refused by the receiver', 'گیرنده نپذیرفت'),
  'no answer': tr('The receiver did not answer', 'گیرنده پاسخ نداد'),
  'not sent': tr('Not sent', 'فرستاده نشد'),
}
