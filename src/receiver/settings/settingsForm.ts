/**
 * Pages that set up a receiver. Such a page is a description, a `SettingsForm`: what it reads, its rows, its checks
 * and its command lines. The frame does the rest: it asks the receiver, follows its answers, refuses what can't be
 * sent, sends the lines with progress and Cancel, reads back what the receiver holds, and says it at the rows.
 *
 * How to write a page (`settings_dotted/baseForm.ts` is one):
 *
 * 1. `read` gives a value for each row: what the receiver told, else the setting, else the default; `undefined` for
 *    what nobody knows. It is called again and again: a row follows the receiver until the user touches it.
 * 2. `sections` lists the rows that stand on the page for these values. Rows that several families share are
 *    functions: `radioRows`, `networkRows`, `basePlaceSection`.
 * 3. Limits and characters are checked by the rows, what concerns several rows by `check`. No check is written twice:
 *    a saved configuration passes the same ones when it is tapped.
 * 4. `commands` makes the lines from the values, with no other source. Each names its `row`, so that a refusal is said
 *    there. Mark a line `isVital` when nothing behind it may be sent after it failed.
 * 5. `sends`: 'all' for work modes, whose lines depend on each other; 'changes' sends only the lines of rows that the
 *    user has changed; 'at once' sends each change by itself, and the control moves when the receiver reports it.
 * 6. `remember` writes what was accepted, or saved, to the settings; `follow` is for what then changes on this device.
 *    `configurations` adds Save and the list of saved ones.
 *
 * The screen is `<SettingsFormScreen form={...} />`; base and rover have a `<ModeOverview>` before it.
 * Runs (a calibration, marks) have a body of their own: `<ReceiverPage>` is their head, `applySettings` sends.
 */

import { fixedText } from '../../app/numbers.ts'
import type { RecordStore, StoredRecord } from '../../app/recordStore.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import type { CommandLine } from '../link/commandRunner.ts'
import type { ReceiverCapabilities } from '../protocols/capabilities.ts'
import { fieldProblem } from '../protocols/commandText.ts'
import type { ReceiverFamily } from '../protocols/driver.ts'

/** A command line of a page. */
export interface SettingLine extends CommandLine {
  /** The key of the row whose value it carries. */
  row?: string
  /** What it sets, where no row stands for it. */
  name?: Text
  /** Names and passwords: capitals count when it is read back. */
  isExact?: boolean
  /** It changes nothing for this page when the receiver refuses it. */
  mayFail?: boolean
  /** The receiver reports this setting in another form. */
  isNotReadBack?: boolean
}

/** What is wrong with a row, or with the page. */
export interface RowProblem {
  row?: string
  text: Text
}

type KeyOf<V, T> = { [K in keyof V & string]: V[K] extends T ? K : never }[keyof V & string]

interface RowTexts {
  title: Text
  subtitle?: Text
  disabled?: boolean
}

/** Shows something that can't be changed here, or does something of its own. */
export interface ValueRowSpec extends RowTexts {
  kind: 'value'
  /** For problems that are said at this row. */
  key?: string
  value?: Text
  onTap?: () => void
}

export interface ChoiceRowSpec<K extends string, T> extends RowTexts {
  kind: 'choice'
  key: K
  choices: readonly T[]
  label(choice: T): Text
}

export interface SwitchRowSpec<K extends string> extends RowTexts {
  kind: 'switch'
  key: K
}

export interface TextRowSpec<K extends string> extends RowTexts {
  kind: 'text'
  key: K
  /** Never shown, and taken as it was typed. */
  isPassword?: boolean
  keyboard?: 'text' | 'numeric' | 'url'
  /** Characters that end a field in this dialect. */
  separators?: string
  /** It stays in the app: any letters will do. */
  isNotSent?: boolean
  /** What else is wrong with a text. */
  check?(text: string): Text | undefined
  /** What is said when it is empty; without it, it may be. */
  required?: Text
}

export interface NumberRowSpec<K extends string> extends RowTexts {
  kind: 'number'
  key: K
  decimals: number
  unit?: Text
  min?: number
  max?: number
  whole?: boolean
  /** What is said when it is empty; without it, it may be. */
  required?: Text
}

/** A row of a form with the values V. */
export type Row<V> =
  | ValueRowSpec
  | { [K in keyof V & string]: ChoiceRowSpec<K, Exclude<V[K], undefined>> }[keyof V & string]
  | SwitchRowSpec<KeyOf<V, boolean | undefined>>
  | TextRowSpec<KeyOf<V, string | undefined>>
  | NumberRowSpec<KeyOf<V, number | undefined>>

/** A card of rows, or something of its own, which a `.tsx` file makes. */
export interface Section<V> {
  title?: Text
  /** A remark under the card. */
  note?: Text
  /** Something to know before the rows are filled. */
  notice?: { title?: Text; text: Text; kind?: 'info' | 'warning' | 'error' }
  rows?: readonly (Row<V> | false | undefined)[]
  /** A React element, below the rows. */
  content?: unknown
}

/** What a form can do with its page. */
export interface FormControl<V> {
  /** As if the user had set these rows. */
  change(changes: Partial<V>): void
}

/** A receiver's set-up that was saved under a name. */
export interface SavedConfiguration extends StoredRecord {
  name: string
  /** Milliseconds since 1970. */
  createdAt: number
}

export interface Configurations<V, R extends SavedConfiguration> {
  store: RecordStore<R>
  toRecord(values: V, head: SavedConfiguration): R
  fromRecord(record: R): Partial<V>
  defaultName(values: V): string
  /** Lines of its card. */
  summary(record: R): [label: Text, value: Text][]
  /** Where the receiver knows better than a configuration that is applied with one tap. */
  correct?(values: V): V
  /** What such a configuration takes over from the receiver. */
  learned?: (keyof R & string)[]
}

export interface SettingsForm<V extends object, R extends SavedConfiguration = SavedConfiguration> {
  /** Receivers that take these settings; all when it is left out. */
  family?: ReceiverFamily
  /** What a receiver must be able to do to take them. */
  needs?: keyof ReceiverCapabilities
  title(values: V): Text
  /** Lines that make the receiver tell what the page needs; sent when it opens and on refresh. */
  questions?(values: V): string[]
  read(): V
  sections(values: V, control: FormControl<V>): (Section<V> | false | undefined)[]
  check?(values: V): RowProblem | undefined
  /** A last question to the user before anything is sent. */
  confirm?(values: V): Promise<boolean>
  commands(values: V): SettingLine[]
  /** Sent when a vital line failed, so that the receiver is left in a state that it can work in. */
  wayBack?(values: V): string[]
  sends: 'all' | 'changes' | 'at once'
  remember?(values: V): Promise<unknown>
  /**
   * What this device does otherwise once the receiver has accepted the values, such as fetching corrections from
   * another caster. `saved` is the configuration that they came from, if any.
   */
  follow?(values: V, saved?: R): Promise<unknown>
  /** Shown once everything was accepted; "Settings applied" unless given. */
  doneText?(values: V): Text
  /** What it means that a vital line failed. */
  vitalText?: Text
  /** The page closes after an accepted Apply. */
  closesWhenDone?: boolean
  configurations?: Configurations<V, R>
  /** For forms whose values can be kept in the app without a receiver: what is said then. */
  savedText?: Text
}

/** All rows that stand on the page for these values. */
export function rowsOf<V extends object>(
  form: Pick<SettingsForm<V, never>, 'sections'>,
  values: V,
): Row<V>[] {
  return form
    .sections(values, { change() {} })
    .flatMap((section) => (section ? (section.rows ?? []) : []))
    .filter((row) => row !== false && row !== undefined)
}

/** The first reason why these values can't be sent: row by row, then the page's own checks. */
export function firstProblem<V extends object>(
  form: Pick<SettingsForm<V, never>, 'sections' | 'check'>,
  values: V,
): RowProblem | undefined {
  for (const row of rowsOf(form, values)) {
    const isTyped = row.kind === 'text' || row.kind === 'number'
    const text = isTyped ? rowProblem(row, fieldOf(values, row.key)) : undefined
    if (text) return { row: row.key, text }
  }
  return form.check?.(values)
}

export function fieldOf(values: object, key: string): unknown {
  return (values as Record<string, unknown>)[key]
}

/** Why a row can't hold a typed value; undefined when it can. */
export function rowProblem(
  row: TextRowSpec<string> | NumberRowSpec<string>,
  value: unknown,
): Text | undefined {
  return row.kind === 'text'
    ? textProblem(row, String(value ?? ''))
    : numberProblem(row, value as number | undefined)
}

function textProblem(row: TextRowSpec<string>, text: string): Text | undefined {
  if (row.required !== undefined && text.trim() === '') return row.required
  const problem = text === '' ? undefined : row.check?.(text)
  if (problem || row.isNotSent) return problem
  if (/[^\x20-\x7e]/.test(text)) {
    return tr('Latin letters, digits and signs only', 'فقط حروف لاتین، رقم و نشانه')
  }
  return fieldProblem(row.title, text, row.separators ?? '')
}

function numberProblem(row: NumberRowSpec<string>, value: number | undefined): Text | undefined {
  if (value === undefined) return row.required
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = row
  return value < min || value > max ? limitsText(row) : undefined
}

/** "-90 to 90 °", or the one limit that there is. */
export function limitsText({ min, max, unit }: NumberRowSpec<string>): Text | undefined {
  const behind = unit === undefined ? '' : joinTexts(' ', unit)
  if (min !== undefined && max !== undefined)
    return joinTexts(tr(`${min} to ${max}`, `${min} تا ${max}`), behind)
  if (min !== undefined) return joinTexts(tr(`At least ${min}`, `دست‌کم ${min}`), behind)
  if (max !== undefined) return joinTexts(tr(`At most ${max}`, `حداکثر ${max}`), behind)
  return undefined
}

/** What a number row shows; '' for none. */
export function numberText({ decimals, unit }: NumberRowSpec<string>, value: number | undefined): Text {
  const number = fixedText(value, decimals)
  return number === '' || unit === undefined ? number : joinTexts(number, ' ', unit)
}

/** The same value, also where one of them came back from a store. */
export function isSameValue(a: unknown, b: unknown): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) < 1e-9
  if (typeof a === 'object' || typeof b === 'object') return JSON.stringify(a) === JSON.stringify(b)
  return a === b
}
