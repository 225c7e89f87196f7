import { type Text, tr } from '../../../app/texts.ts'

/** Thrown where a command can't be carried out; the encoder answers it as refused. */
export class Refusal extends Error {
  readonly reason: Text | undefined

  constructor(reason?: Text) {
    super('command refused')
    this.reason = reason
  }
}

/** Whole numbers of the receiver API have 32 bits. */
const LARGEST_INTEGER = 2 ** 31 - 1

export function integer(text: string, least = -LARGEST_INTEGER, most = LARGEST_INTEGER): number {
  return /^-?\d+$/.test(text) ? within(Number(text), least, most) : refuse()
}

export function real(text: string, least = -1e9, most = 1e9): number {
  return /^-?\d+(\.\d+)?$/.test(text) ? within(Number(text), least, most) : refuse()
}

function within(value: number, least: number, most: number): number {
  return value >= least && value <= most ? value : refuse()
}

export function flag(text: string): boolean {
  return oneOf(text, { 1: true, true: true, 0: false, false: false })
}

export function oneOf<T>(text: string, meanings: Record<string, T>): T {
  return Object.hasOwn(meanings, text) ? meanings[text] : refuse()
}

export function notEmpty(text: string): string {
  return text === '' ? refuse() : text
}

/** Texts between "|"; one more or less would shift a name into another field. */
export function fields(text: string, count: number): string[] {
  const parts = text.split('|')
  if (parts.length !== count)
    refuse(tr('"|" cannot be part of a name or password', '«|» نمی‌تواند بخشی از نام یا رمز باشد'))
  return parts
}

/** The values of a list "key=value,key=value". */
export function keyValues<K extends string>(text: string, keys: readonly K[]): Partial<Record<K, string>> {
  const values: Partial<Record<K, string>> = {}
  for (const entry of text === '' ? [] : text.split(',')) {
    const equals = entry.indexOf('=')
    const key = keys.find((known) => known === entry.slice(0, Math.max(0, equals)))
    if (!key) refuse(tr('"," and "=" cannot be part of a name', '«,» و «=» نمی‌توانند بخشی از نام باشند'))
    values[key] = entry.slice(equals + 1)
  }
  return values
}

/** Reads a value only where there is one. */
export function given<T>(text: string | undefined, read: (text: string) => T): T | undefined {
  return text === undefined ? undefined : read(text)
}

export function refuse(reason?: Text): never {
  throw new Refusal(reason)
}
