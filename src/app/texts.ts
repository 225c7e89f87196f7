import { ValueHolder } from './valueHolder.ts'

export type AppLocale = 'en' | 'fa'

/** A text in both languages of the app. */
export interface TextPair {
  en: string
  fa: string
}

/** What building blocks show: a pair follows the language, a string stands as it is (names, numbers). */
export type Text = TextPair | string

/** The language in force; screens follow it while they are open. */
export const appLocale = new ValueHolder<AppLocale>('en')

export function tr(en: string, fa: string): TextPair {
  return { en, fa }
}

export function textIn(locale: AppLocale, text: Text): string {
  return typeof text === 'string' ? text : text[locale]
}

/** The text in the current language, for places that need a plain string now. */
export function textNow(text: Text): string {
  return textIn(appLocale.value, text)
}

/** Builds a pair from pairs and strings: `joinTexts(tr('Point ', 'نقطه '), name)`. */
export function joinTexts(...parts: Text[]): TextPair {
  return { en: parts.map((p) => textIn('en', p)).join(''), fa: parts.map((p) => textIn('fa', p)).join('') }
}

/** Keeps a number and its unit or sign in their order within a Persian text. */
export function ltrText(text: string): string {
  return `\u2066${text}\u2069`
}
