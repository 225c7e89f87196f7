import type { DriverHost, SettingReadBack } from './driver.ts'

/** Which live key a reply's value is published under, and in which form; undefined is not published. */
export type PublishedKeys<Value> = Record<string, [liveKey: string, read: (value: Value) => unknown]>

export function publishReplyValue<Value>(
  keys: PublishedKeys<Value>,
  key: string,
  value: Value,
  host: DriverHost,
): void {
  if (!Object.hasOwn(keys, key)) return
  const [liveKey, read] = keys[key]
  const published = read(value)
  if (published !== undefined) host.setDeviceStateValue(liveKey, published)
}

/** No receiver has more keys; a stream that brings more is not from one. */
const MOST_KEYS = 2000

/** The last value that a receiver told for each of its keys. */
export class ReplyValues {
  readonly #values = new Map<string, string>()

  /** '' for a key that the receiver never told. */
  get(key: string): string {
    return this.#values.get(key) ?? ''
  }

  set(key: string, value: string): void {
    if (this.#values.size < MOST_KEYS || this.#values.has(key)) this.#values.set(key, value)
  }

  clear(): void {
    this.#values.clear()
  }

  /** For the dialects in which GET,KEY tells what SET,KEY,VALUE has set. */
  readBack(line: string): SettingReadBack | undefined {
    const [, key, wanted] = /^SET,([^,]+),(.*)$/.exec(line) ?? []
    return key ? { question: `GET,${key}`, wanted, held: () => this.get(key) } : undefined
  }
}
