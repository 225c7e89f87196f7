/** Reads fields of a stored record: missing ones take their default, wrong ones make the record unreadable. */
export class RecordReader {
  readonly #json: Record<string, unknown>

  constructor(json: Record<string, unknown>) {
    this.#json = json
  }

  /** Any value in its text form. */
  text(key: string, fallback = ''): string {
    const value = this.#json[key]
    return value === undefined || value === null
      ? fallback
      : typeof value === 'object'
        ? JSON.stringify(value)
        : String(value)
  }

  real(key: string, fallback: number): number
  real(key: string, fallback?: number): number | undefined
  real(key: string, fallback?: number): number | undefined {
    const value = this.#json[key]
    if (value === undefined || value === null) return fallback
    if (typeof value !== 'number') throw new TypeError(`${key} is not a number`)
    return value
  }

  integer(key: string, fallback: number): number
  integer(key: string, fallback?: number): number | undefined
  integer(key: string, fallback?: number): number | undefined {
    const value = this.real(key, fallback)
    return value === undefined ? undefined : Math.trunc(value)
  }

  /** True for the value true alone. */
  isTrue(key: string): boolean {
    return this.#json[key] === true
  }

  flag(key: string, fallback: boolean): boolean {
    const value = this.#json[key]
    if (value === undefined || value === null) return fallback
    if (typeof value !== 'boolean') throw new TypeError(`${key} is not true or false`)
    return value
  }

  /** One of the given names; the fallback for any other text. */
  oneOf<T extends string>(key: string, names: readonly T[], fallback: T): T {
    const value = this.#json[key]
    return names.includes(value as T) ? (value as T) : fallback
  }

  list<T>(key: string, decode: (reader: RecordReader) => T): T[] {
    const value = this.#json[key]
    if (value === undefined || value === null) return []
    if (!Array.isArray(value)) throw new TypeError(`${key} is not a list`)
    return value.filter(isObject).map((item) => decode(new RecordReader(item)))
  }

  /** A list of any values in their text forms. */
  texts(key: string): string[] {
    const value = this.#json[key]
    if (value === undefined || value === null) return []
    if (!Array.isArray(value)) throw new TypeError(`${key} is not a list`)
    return value.map((item) => new RecordReader({ item }).text('item'))
  }

  raw(key: string): unknown {
    return this.#json[key]
  }
}

export function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
