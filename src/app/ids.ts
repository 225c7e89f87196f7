let lastId = 0

/**
 * An id for a new record: microseconds since 1970 as decimal text. Browsers count milliseconds only,
 * so the id is raised by one where two records are made within the same tick.
 */
export function newTimestampId(): string {
  lastId = Math.max(lastId + 1, Date.now() * 1000)
  return String(lastId)
}
