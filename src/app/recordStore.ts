import { isObject, RecordReader } from './recordReader.ts'
import { settingGet, settingSet } from './settings.ts'
import { keepUnreadable } from './storedJson.ts'
import { Notifier } from './valueHolder.ts'

export interface StoredRecord {
  id: string
}

/** Where the text of a list lies. */
export interface ListPlace {
  /** Empty when there is none yet. Throws when it can't be read; `write` then refuses, so that nothing replaces it. */
  read(): Promise<string>
  /** True when the text is on the disk. */
  write(text: string): Promise<boolean>
  /** Keeps a text that is no list, since the next `write` replaces it. */
  keepUnreadable(text: string): Promise<void>
}

export interface RecordStoreOptions<T extends StoredRecord> {
  /** Settings key of the list, and of the id of the current record; without the second, none is current. */
  listKey: string
  activeKey?: string
  /** For a list that does not lie in the settings. */
  place?: ListPlace
  decode(reader: RecordReader): T
  /** The JSON form; the record itself where it needs no other. */
  encode?(record: T): object
  /** Text fields that lie in the secret store; the list in the settings holds none of them. */
  secretFields?: (keyof T & string)[]
  /** Whether saving a record makes it the current one: always, only when there is none, or when asked only. */
  upsertActivates: 'always' | 'when-none' | 'when-asked'
  /** The current record after a deletion; the first one unless given. */
  fallbackId?(records: T[]): string
}

function settingsPlace(key: string): ListPlace {
  return {
    read: async () => settingGet(key, 'text') ?? '',
    write: (text) => settingSet(key, text),
    keepUnreadable: (text) => keepUnreadable(key, text),
  }
}

/**
 * Records in one settings key or file, one of them current. What cannot be read is never lost: a bad record is kept
 * as it stands and written back behind the others; a text that is no list at all is kept beside it.
 */
export class RecordStore<T extends StoredRecord> extends Notifier {
  readonly #options: RecordStoreOptions<T>
  readonly #place: ListPlace
  #records: T[] = []
  #unreadable: unknown[] = []
  #activeId = ''

  constructor(options: RecordStoreOptions<T>) {
    super()
    this.#options = options
    this.#place = options.place ?? settingsPlace(options.listKey)
  }

  get records(): readonly T[] {
    return this.#records
  }

  get activeId(): string {
    return this.#activeId
  }

  get active(): T | undefined {
    return this.find(this.#activeId)
  }

  find(id: string): T | undefined {
    return this.#records.find((record) => record.id === id)
  }

  /** Reads the list again; `prepare` may add or repair records before the listeners hear of it. */
  async load(
    prepare?: (records: T[], activeId: string) => { records: T[]; activeId: string },
  ): Promise<void> {
    const { activeKey } = this.#options
    const text = await this.#place.read()
    const { records, unreadable, isList } = this.#parse(text)
    if (!isList && text !== '') await this.#place.keepUnreadable(text)
    this.#records = records
    this.#unreadable = unreadable
    this.#activeId = (activeKey && settingGet(activeKey, 'text')) || ''
    await this.#moveClearSecrets(text)
    if (prepare) {
      const prepared = prepare([...records], this.#activeId)
      this.#records = prepared.records
      this.#activeId = prepared.activeId
      await this.#save()
    }
    this.notify()
  }

  /** Replaces the record of this id in place, or adds it at the end. False when it could not be saved. */
  async upsert(record: T, makeActive = false): Promise<boolean> {
    this.#records = this.#withRecord(record)
    const { upsertActivates } = this.#options
    if (makeActive || upsertActivates === 'always' || (upsertActivates === 'when-none' && !this.#activeId)) {
      this.#activeId = record.id
    }
    return this.#saveAndNotify()
  }

  async delete(id: string): Promise<boolean> {
    const removed = this.#records.filter((record) => record.id === id)
    this.#records = this.#records.filter((record) => record.id !== id)
    if (this.#activeId === id) {
      const fallbackId = this.#options.fallbackId ?? ((records: T[]) => records[0]?.id ?? '')
      this.#activeId = fallbackId(this.#records)
    }
    if (removed.length > 0) {
      for (const field of this.#options.secretFields ?? [])
        await settingSet(this.#secretKey(id, field), undefined)
    }
    return this.#saveAndNotify()
  }

  async setActive(id: string): Promise<boolean> {
    this.#activeId = id
    const { activeKey } = this.#options
    const saved = !activeKey || (await settingSet(activeKey, id))
    this.notify()
    return saved
  }

  async replaceAll(records: T[], activeId = this.#activeId): Promise<boolean> {
    this.#records = records
    this.#activeId = activeId
    return this.#saveAndNotify()
  }

  async #saveAndNotify(): Promise<boolean> {
    const saved = await this.#save()
    this.notify()
    return saved
  }

  /** The text under `listKey` with this record in it, for an engine call that saves it together with files. */
  listTextWith(record: T): string {
    return this.#listText(this.#withRecord(record))
  }

  #withRecord(record: T): T[] {
    const index = this.#records.findIndex((known) => known.id === record.id)
    return index < 0 ? [...this.#records, record] : this.#records.with(index, record)
  }

  #listText(records: T[]): string {
    const { secretFields = [], encode = (record: T) => record } = this.#options
    const list = records.map((record) => {
      const json: Record<string, unknown> = { ...encode(record) }
      for (const field of secretFields) delete json[field]
      return json
    })
    return JSON.stringify([...list, ...this.#unreadable])
  }

  /** Secrets first: a list without its passwords is worth less than a password without its list. */
  async #save(): Promise<boolean> {
    const { activeKey, secretFields = [] } = this.#options
    let saved = true
    for (const record of this.#records) {
      for (const field of secretFields) {
        const secret = String(record[field] ?? '')
        saved =
          (await settingSet(this.#secretKey(record.id, field), secret === '' ? undefined : secret)) && saved
      }
    }
    if (!saved) return false
    // Taken only now: another change may have come while the secrets were written.
    saved = await this.#place.write(this.#listText(this.#records))
    return (!activeKey || (await settingSet(activeKey, this.#activeId))) && saved
  }

  #parse(text: string): { records: T[]; unreadable: unknown[]; isList: boolean } {
    const records: T[] = []
    const unreadable: unknown[] = []
    let list: unknown
    try {
      list = JSON.parse(text)
    } catch {
      return { records, unreadable, isList: false }
    }
    if (!Array.isArray(list)) return { records, unreadable, isList: false }
    for (const item of list) {
      try {
        if (!isObject(item)) throw new TypeError('not a record')
        const record = this.#options.decode(new RecordReader(this.#withSecrets(item)))
        records.push(record)
      } catch {
        unreadable.push(item)
      }
    }
    return { records, unreadable, isList: true }
  }

  #withSecrets(item: Record<string, unknown>): Record<string, unknown> {
    const merged = { ...item }
    for (const field of this.#options.secretFields ?? []) {
      const secret = settingGet(this.#secretKey(String(item.id), field), 'text')
      if (secret !== undefined) merged[field] = secret
    }
    return merged
  }

  /** Lists of earlier versions hold passwords in the clear: they move to the secret store. */
  async #moveClearSecrets(text: string): Promise<void> {
    const fields = this.#options.secretFields ?? []
    if (!fields.some((field) => text.includes(`"${field}":`))) return
    for (const item of this.#unreadable.filter(isObject)) {
      for (const field of fields) {
        const secret = item[field]
        if (item.id === undefined || typeof secret !== 'string') continue
        if (await settingSet(this.#secretKey(String(item.id), field), secret)) delete item[field]
      }
    }
    await this.#save()
  }

  #secretKey(id: string, field: string): string {
    return `secret_${this.#options.listKey}_${id}_${field}`
  }
}
