import type { EngineErrorKind } from '../../engine/api.ts'
import { EngineError } from '../platform/engine.ts'
import { errorText } from './log.ts'
import { appLocale, type TextPair, textNow, tr } from './texts.ts'

/** What the user can do something about. */
const known: Partial<Record<EngineErrorKind, TextPair>> = {
  'disk-full': tr('the storage is full', 'حافظه پر است'),
  damaged: tr(
    "the project's file is damaged. Its last backup is under Projects, More, Restore projects.",
    'فایل پروژه آسیب دیده است. آخرین پشتیبان آن در «پروژه‌ها، بیشتر، بازگردانی پروژه‌ها» است.',
  ),
  offline: tr('Orvane does not answer', 'Orvane پاسخ نمی‌دهد'),
}

/** In front of messages that the engine gives in English only. */
const persianKinds: Partial<Record<EngineErrorKind, string>> = {
  'not-found': 'پیدا نشد',
  exists: 'از قبل وجود دارد',
  refused: 'اجازه داده نشد',
}

/** A failure that says its reason to the user, in both languages. */
export class ExplainedError extends Error {
  readonly reason: TextPair

  constructor(reason: TextPair) {
    super(reason.en)
    this.reason = reason
  }
}

/** Why something failed, as the end of a sentence on screen. The log takes `errorText`. */
export function failureReason(error: unknown): string {
  if (error instanceof ExplainedError) return textNow(error.reason)
  const reason = errorText(error)
  if (!(error instanceof EngineError)) return reason
  const text = known[error.kind]
  if (text) return textNow(text)
  const kind = appLocale.value === 'fa' ? persianKinds[error.kind] : undefined
  return kind ? `${kind} (\u2068${reason}\u2069)` : reason
}
