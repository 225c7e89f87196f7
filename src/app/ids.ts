let lastId = 0

/**
 * An id for a new record: microseconds since 1970 as decimal text. Browsers count milliseconds only,
 * so the id is raised by one where two records are made within the same tick.
 */
export function newTimestampId(): string {
  lastId = Math.max(lastId + 1, Date.now() * 1000)
  return String(lastId)
}

/** The same records, each with an id of its own: those that share one, or have none, would be changed together. */
export function withOwnIds<T extends { id: string }>(records: readonly T[]): T[] {
  const used = new Set([''])
  return records.map((record) => {
    const own = used.has(record.id) ? { ...record, id: newTimestampId() } : record
    used.add(own.id)
    return own
  })
}
