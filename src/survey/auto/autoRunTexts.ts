import { clamp, shortestNumberText } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import type { AutoRun } from './autoRecorder.ts'

export function autoRunCountText({ count }: AutoRun): Text {
  if (count === 0) return tr('Auto point — no points yet', 'نقطه خودکار — هنوز نقطه‌ای ثبت نشده')
  if (count === 1) return tr('Auto point — 1 point', 'نقطه خودکار — ۱ نقطه')
  return tr(`Auto point — ${count} points`, `نقطه خودکار — ${count} نقطه`)
}

/** What the recording does now, or waits for. */
export function autoRunStateText({ phase, waitingFor, trigger, step }: AutoRun): Text {
  if (phase === 'paused') {
    return tr('Paused — nothing is being stored', 'موقتاً متوقف — چیزی ثبت نمی‌شود')
  }
  if (waitingFor) return joinTexts(tr('Waiting for ', 'در انتظار '), waitingFor)
  const every = shortestNumberText(step)
  return trigger === 'time'
    ? tr(`One point every ${every} s`, `هر ${every} ثانیه یک نقطه`)
    : tr(`One point every ${every} m`, `هر ${every} متر یک نقطه`)
}

/** The measure button's name while there is a run. */
export function autoRunButtonText(run: AutoRun): Text {
  const press = run.phase === 'paused' ? tr('Resume', 'ادامه') : tr('Pause', 'توقف موقت')
  return joinTexts(press, ': ', autoRunCountText(run))
}

/** How much of the time to the next point has passed, 0 to 1; undefined when the time does not decide. */
export function autoRunProgress(
  { phase, trigger, step, storedMs }: AutoRun,
  nowMs: number,
): number | undefined {
  if (phase === 'idle' || trigger !== 'time' || storedMs === undefined) return undefined
  return clamp((nowMs - storedMs) / (step * 1000), 0, 1)
}
