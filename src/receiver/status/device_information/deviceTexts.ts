/** Reads the entries "key=value" that a driver joined with "|". */
export function parseDeviceTextPairs(text: string): [key: string, value: string][] {
  // Order and duplicates are kept for the caller to deal with.
  return text
    .trim()
    .split('|')
    .flatMap((entry): [string, string][] => {
      // Only the first '=' splits, so a value may contain more. An entry without one (-1) or with
      // an empty key (0) is dropped.
      const equals = entry.indexOf('=')
      return equals > 0 ? [[entry.slice(0, equals), entry.slice(equals + 1)]] : []
    })
}

export function firstNumberIn(text: string): number | undefined {
  const number = /-?\d+(?:\.\d+)?/.exec(text)
  return number ? Number(number[0]) : undefined
}

const byteUnits: [unit: string, bytes: number][] = [
  ['GB', 1024 ** 3],
  ['MB', 1024 ** 2],
  ['KB', 1024],
]

/** Bytes of a size such as "7.3 GB". */
export function parseByteSize(text: string): number | undefined {
  const number = firstNumberIn(text)
  // Without a known unit the number counts as bytes.
  const unit = byteUnits.find(([name]) => text.toUpperCase().includes(name))
  return number === undefined ? undefined : number * (unit?.[1] ?? 1)
}
