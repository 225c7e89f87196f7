import { layers, openDialog } from './navigation.ts'
import { type Text, tr } from './texts.ts'

/** The dialogs that logic may open; `ui/Dialogs.tsx` draws them. */
export type DialogRequest =
  | ({ type: 'text' } & TextQuestion)
  | ({ type: 'number' } & NumberQuestion)
  | ({ type: 'dms' } & DmsQuestion)
  | ({ type: 'confirm' } & ConfirmQuestion)
  | ({ type: 'message' } & MessageNotice)
  | ({ type: 'options' } & OptionList)
  | ({ type: 'progress' } & ProgressNotice)

export interface TextQuestion {
  title: Text
  initial?: string
  /** Shown in the empty field. */
  hint?: Text
  help?: Text
  /** What the button says that takes the text; "OK" unless given. */
  confirm?: Text
  /** The entry is masked, and blanks around it are kept: they may belong to the password. */
  hidden?: boolean
  keyboard?: 'text' | 'decimal' | 'numeric' | 'url' | 'email'
  /** Coordinates, addresses and codes are written from the left in both languages. */
  ltr?: boolean
  /** Characters that the field does not take. */
  refuse?: RegExp
  /** Why the text can't be taken; the dialog stays open with it. */
  check?: (text: string) => Text | undefined
  /** Common entries, to be put into the field with one tap. */
  presets?: readonly string[]
}

/** The entered text without blanks around it, or undefined when cancelled. */
export function showTextInputDialog(question: TextQuestion): Promise<string | undefined> {
  return openDialog({ type: 'text', ...question })
}

export interface NumberQuestion {
  title: Text
  /** What the field holds at first: a number in its shortest form, a text as it stands. */
  value?: number | string
  unit?: Text
  help?: Text
  label?: Text
  whole?: boolean
  /** The number is a grid coordinate or an elevation in metres (see `NumberField`). */
  coordinate?: boolean
  min?: number
  max?: number
  /** What is said when the number lies outside the limits. */
  rangeText?: Text
  notANumberText?: Text
  check?: (value: number) => Text | undefined
  /** Common values, to be put into the field with one tap. */
  presets?: readonly number[]
}

export function showNumberInputDialog(question: NumberQuestion): Promise<number | undefined> {
  return openDialog({ type: 'number', ...question })
}

/** Asks for a radio frequency in MHz inside the limits of the receiver's radio, as far as they are known. */
export function showRadioFrequencyDialog(
  initialMhz: number | undefined,
  lowerMhz: number | undefined,
  upperMhz: number | undefined,
): Promise<number | undefined> {
  const limited = lowerMhz !== undefined && upperMhz !== undefined
  const [low, high] = limited ? [lowerMhz.toFixed(3), upperMhz.toFixed(3)] : ['', '']
  const rangeText = limited
    ? tr(`Must be between ${low} and ${high} MHz`, `باید بین ${low} تا ${high} مگاهرتز باشد`)
    : undefined
  return showNumberInputDialog({
    title: tr('User-defined', 'تعریف کاربر'),
    label: tr('Frequency (MHz)', 'فرکانس (مگاهرتز)'),
    value: initialMhz,
    min: limited ? lowerMhz : undefined,
    max: limited ? upperMhz : undefined,
    help: rangeText,
    rangeText,
    notANumberText: tr('Enter a frequency in MHz', 'فرکانس را بر حسب مگاهرتز وارد کنید'),
  })
}

export interface DmsQuestion {
  title: Text
  valueDeg?: number
  /** The angle lies between minus so much and so much, a latitude within 90 degrees. */
  limitDeg?: number
}

/** Asks for an angle in the packed form d.mmssssss; answers decimal degrees. */
export function showDmsInputDialog(question: DmsQuestion): Promise<number | undefined> {
  return openDialog({ type: 'dms', ...question })
}

export interface ConfirmQuestion {
  title: Text
  text?: Text
  confirm?: Text
  cancel?: Text
  /** The confirm button warns: something is deleted or switched off. */
  danger?: boolean
}

/** True only for the confirm button. */
export async function showConfirmDialog(question: ConfirmQuestion): Promise<boolean> {
  return (await openDialog<boolean>({ type: 'confirm', ...question })) === true
}

export interface MessageNotice {
  title: Text
  text?: Text
  /** Long technical text, folded away at first, that can be copied. */
  details?: string
  kind?: 'info' | 'error' | 'success'
}

export async function showMessageDialog(notice: MessageNotice): Promise<void> {
  await openDialog({ type: 'message', ...notice })
}

export interface Option<T> {
  value: T
  label: Text
  note?: Text
  disabled?: boolean
}

export interface OptionList {
  title: Text
  options: Option<unknown>[]
  /** The option that carries the check mark. */
  current?: unknown
}

/** A sheet with one line for each option; answers the chosen value, or undefined when it is dismissed. */
export function showOptionPickerSheet<T>(list: {
  title: Text
  options: Option<T>[]
  current?: T
}): Promise<T | undefined> {
  return openDialog({ type: 'options', ...list })
}

/** The same for texts that are shown as they are. */
export function showTextPickerSheet(
  title: Text,
  texts: readonly string[],
  current: string,
): Promise<string | undefined> {
  return showOptionPickerSheet({
    title,
    options: texts.map((text) => ({ value: text, label: text })),
    current,
  })
}

export interface ProgressReport {
  /** 0 to 1, or undefined while nobody can tell. */
  fraction?: number
  text?: Text
}

export interface ProgressNotice {
  title: Text
  /** Set by the dialog: it shows every report. */
  listen(show: (report: ProgressReport) => void): () => void
  cancel?(): void
}

/**
 * Runs long work behind a progress dialog with a Cancel button. The work gets a signal that tells it to stop;
 * its failure reaches the caller. The dialog appears only when the work takes a moment.
 */
export async function runWithProgress<T>(
  title: Text,
  work: (report: (progress: ProgressReport) => void, signal: AbortSignal) => Promise<T>,
): Promise<T> {
  const controller = new AbortController()
  let last: ProgressReport = {}
  let show: ((report: ProgressReport) => void) | undefined
  let closeDialog: (() => void) | undefined
  const timer = setTimeout(() => {
    void openDialog({
      type: 'progress',
      title,
      listen(next) {
        show = next
        next(last)
        return () => {
          show = undefined
        }
      },
      cancel: () => controller.abort(),
    })
    closeDialog = closeTopProgress()
  }, 250)
  try {
    return await work((report) => {
      last = report
      show?.(report)
    }, controller.signal)
  } finally {
    clearTimeout(timer)
    closeDialog?.()
  }
}

function closeTopProgress(): () => void {
  const layer = layers.value.at(-1)
  if (layer) layer.mayGoBack = () => false
  return () => layer?.close()
}
