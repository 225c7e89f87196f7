import { real, type SettingKind, type SettingKinds, settingGet, settingSet } from '../../app/settings.ts'

/** Where a row keeps its value between two visits of the page. */
interface StoredField<T> {
  key: string
  kind: Exclude<SettingKind, 'texts'>
  fallback: T
  /** Anything else that is stored counts as nothing. */
  choices?: readonly T[]
}

export const inText = <T extends string = string>(
  key: string,
  fallback: NoInfer<T>,
  choices?: readonly NoInfer<T>[],
): StoredField<T> => ({
  key,
  kind: 'text',
  fallback,
  choices,
})
export const inFlag = (key: string, fallback = false): StoredField<boolean> => ({
  key,
  kind: 'flag',
  fallback,
})
export const inInteger = (
  key: string,
  fallback: number,
  choices?: readonly number[],
): StoredField<number> => ({
  key,
  kind: 'integer',
  fallback,
  choices,
})
export const inReal = (key: string, fallback: number, choices?: readonly number[]): StoredField<number> => ({
  key,
  kind: 'real',
  fallback,
  choices,
})
/** What nobody may have entered yet. */
export const inOptionalReal = (key: string): StoredField<number | undefined> => ({
  key,
  kind: 'real',
  fallback: undefined,
})
export const inOptionalInteger = (key: string): StoredField<number | undefined> => ({
  key,
  kind: 'integer',
  fallback: undefined,
})
export const inOptionalText = (key: string): StoredField<string | undefined> => ({
  key,
  kind: 'text',
  fallback: undefined,
})

/** The settings behind the rows of a form, read and written together. */
export function storedValues<V extends object>(
  fields: { [K in keyof V]: StoredField<V[K]> },
): {
  read(): V
  /** A value that is missing leaves nothing behind. */
  write(values: Partial<V>): Promise<boolean>
} {
  const entries = Object.entries(fields) as [keyof V, StoredField<unknown>][]
  return {
    read: () =>
      Object.fromEntries(
        entries.map(([name, { key, kind, fallback, choices }]) => {
          const value: unknown = settingGet(key, kind)
          return [name, value === undefined || choices?.includes(value) === false ? fallback : value]
        }),
      ) as V,
    async write(values) {
      const saved = await Promise.all(
        entries.map(([name, { key, kind }]) => {
          const value = values[name] as SettingKinds[typeof kind] | undefined
          return settingSet(key, typeof value === 'number' && kind === 'real' ? real(value) : value)
        }),
      )
      return saved.every(Boolean)
    },
  }
}
