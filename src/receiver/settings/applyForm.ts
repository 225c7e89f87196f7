import { showMessageDialog } from '../../app/dialogs.ts'
import { newTimestampId } from '../../app/ids.ts'
import { showMessage } from '../../app/messages.ts'
import { joinTexts, type Text, textNow, tr } from '../../app/texts.ts'
import { notSupportedText, runReceiverCommands } from '../link/commandRunner.ts'
import { activeDriver, receiverConnected } from '../link/receiver.ts'
import { type ApplyResult, applySettings } from './applySettings.ts'
import {
  type Configurations,
  firstProblem,
  isSameValue,
  type RowProblem,
  rowsOf,
  type SavedConfiguration,
  type SettingLine,
  type SettingsForm,
} from './settingsForm.ts'

/** Why the settings of a page can't be sent now; undefined when a receiver is connected that takes them. */
export function whyNotSettable({
  family,
  needs,
}: Pick<SettingsForm<never, never>, 'family' | 'needs'>): Text | undefined {
  const driver = activeDriver.value
  if (!receiverConnected.value || (family !== undefined && driver.family !== family)) return connectFirstText
  return needs === undefined || driver.capabilities()[needs] ? undefined : notSupportedText
}

const connectFirstText = tr(
  'Connect a receiver to change its settings.',
  'برای تغییر تنظیمات، یک گیرنده متصل کنید.',
)

export interface FormResult {
  ok: boolean
  problems: RowProblem[]
  /** What to say besides the problems. */
  text?: Text
}

const failed = (text?: Text, problems: RowProblem[] = []): FormResult => ({ ok: false, problems, text })

/**
 * Checks the values, sends them and keeps what was accepted. `edited` is the saved configuration that they come from.
 * `lines` replaces those of the whole form. `isAsSaved`: nobody has changed them on a form.
 */
export async function applyForm<V extends object, R extends SavedConfiguration>(
  form: SettingsForm<V, R>,
  values: V,
  { edited, lines, isAsSaved }: { edited?: R; lines?: SettingLine[]; isAsSaved?: boolean } = {},
): Promise<FormResult | undefined> {
  const obstacle = whyNotSettable(form)
  if (obstacle) return failed(obstacle)
  const problem = firstProblem(form, values)
  if (problem) return failed(undefined, [problem])
  if (form.confirm && !(await form.confirm(values))) return undefined
  const sent = lines ?? form.commands(values)
  const result = await applySettings(sent, form.wayBack?.(values))
  if (!result) return failed(tr('Other settings are still being sent', 'تنظیمات دیگری در حال ارسال است'))
  if (!result.ok) return failed(endText(form, result, sent.length), result.problems)
  await form.remember?.(values)
  await form.follow?.(values, edited)
  if (form.configurations) await keepApplied(form.configurations, values, edited, isAsSaved)
  return {
    ok: true,
    problems: [],
    text: form.doneText?.(values) ?? tr('Settings applied', 'تنظیمات اعمال شد'),
  }
}

function endText(form: { vitalText?: Text }, { ended, vitalFailed }: ApplyResult, count: number): Text {
  if (ended === 'disconnected') {
    return tr('The connection broke before all settings were sent', 'پیش از ارسال همه تنظیمات، اتصال قطع شد')
  }
  if (vitalFailed && form.vitalText) return form.vitalText
  if (ended === 'cancelled') {
    return tr('Cancelled before all settings were sent', 'پیش از ارسال همه تنظیمات لغو شد')
  }
  return count === 1
    ? tr('The setting was not accepted by the device', 'این تنظیم توسط دستگاه پذیرفته نشد')
    : tr('Some settings were not accepted by the device', 'برخی تنظیمات توسط دستگاه پذیرفته نشد')
}

/** What the receiver has accepted is a saved configuration from now on, and the current one; an equal one is not doubled. */
export async function keepApplied<V, R extends SavedConfiguration>(
  {
    store,
    toRecord,
    defaultName,
    learned = [],
  }: Pick<Configurations<V, R>, 'store' | 'toRecord' | 'defaultName' | 'learned'>,
  values: V,
  edited?: R,
  isAsSaved = false,
): Promise<void> {
  if (edited && isAsSaved) {
    const now = toRecord(values, edited)
    await store.upsert({ ...edited, ...Object.fromEntries(learned.map((key) => [key, now[key]])) }, true)
    return
  }
  const known =
    edited ?? store.records.find((record) => isSameConfiguration(toRecord(values, record), record))
  await store.upsert(toRecord(values, known ?? newHead(defaultName(values))), true)
}

function isSameConfiguration(a: SavedConfiguration, b: SavedConfiguration): boolean {
  return Object.entries(a).every(([key, value]) => isSameValue(value, (b as never)[key]))
}

function newHead(name: string): SavedConfiguration {
  return { id: newTimestampId(), name, createdAt: Date.now() }
}

/**
 * Keeps the form under a name without sending it. A configuration is no longer the current one when its values
 * have changed.
 */
export async function saveConfiguration<V, R extends SavedConfiguration>(
  { store, toRecord }: Configurations<V, R>,
  values: V,
  name: string,
  edited: R | undefined,
): Promise<R | undefined> {
  const record = toRecord(values, { ...(edited ?? newHead(name)), name })
  if (
    edited &&
    store.activeId === edited.id &&
    !isSameConfiguration({ ...record, name: edited.name }, edited)
  ) {
    await store.setActive('')
  }
  return (await store.upsert(record)) ? record : undefined
}

/** Applies a saved configuration with one tap, and says what became of it. */
export async function applyConfiguration<V extends object, R extends SavedConfiguration>(
  form: SettingsForm<V, R>,
  record: R,
): Promise<void> {
  const { fromRecord, correct } = form.configurations ?? {}
  if (!fromRecord) return
  const valuesNow = (): V => ({ ...form.read(), ...fromRecord(record) })
  const questions = whyNotSettable(form) ? [] : (form.questions?.(valuesNow()) ?? [])
  if (questions.length > 0) await runReceiverCommands(questions, { pauseMs: 100, replyTimeoutMs: 2000 })
  const values = correct ? correct(valuesNow()) : valuesNow()
  const result = await applyForm(form, values, { edited: record, isAsSaved: true })
  if (result) showFormResult(form, values, result)
}

/** For a result that no open page shows at its rows. */
export function showFormResult<V extends object>(
  form: Pick<SettingsForm<V, never>, 'sections'>,
  values: V,
  { ok, text, problems }: FormResult,
): void {
  const title = text ?? tr('These settings cannot be sent', 'این تنظیمات قابل ارسال نیست')
  if (ok || problems.length === 0) {
    showMessage(title, { kind: ok ? 'success' : 'error' })
    return
  }
  const rows = rowsOf(form, values)
  const lines = problems.map(({ row, text: problem }) => {
    const name = row === undefined ? undefined : rows.find(({ key }) => key === row)?.title
    return textNow(name === undefined ? problem : joinTexts(name, ': ', problem))
  })
  void showMessageDialog({ title, text: [...new Set(lines)].join('\n'), kind: 'error' })
}
