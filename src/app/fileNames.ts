/** Leaves room in a file name (255 bytes) for numbers, time stamps and endings. */
const LIMIT_BYTES = 180

/**
 * A name as part of a file name: letters and digits of any script stay, so do "-", "_" and the joint of Persian
 * compounds; whatever else lies between them becomes one "_". A name of which nothing stays gives the fallback.
 */
export function safeFileName(name: string, fallback: string): string {
  const kept = name
    .normalize('NFC')
    .replace(/[^\p{L}\p{M}\p{N}\u200C_-]+/gu, '_')
    .replace(/^[_\u200C]+|[_\u200C]+$/g, '')
  return shortened(kept, LIMIT_BYTES) || fallback
}

/**
 * Safe names for files that lie in one folder: of several that come out equal (many disks don't tell small letters
 * from capital ones) the second gets "_2" and so on. `taken` are names that the folder has already.
 */
export function distinctFileNames(
  names: readonly string[],
  fallback: string,
  taken: Iterable<string> = [],
): string[] {
  const used = new Set([...taken].map((name) => name.toLowerCase()))
  return names.map((name) => {
    const safe = safeFileName(name, fallback)
    let distinct = safe
    for (let number = 2; used.has(distinct.toLowerCase()); number++) distinct = `${safe}_${number}`
    used.add(distinct.toLowerCase())
    return distinct
  })
}

/** The beginning of a text that takes at most so many bytes of UTF-8, cut between letters. */
export function shortened(text: string, bytes: number): string {
  const buffer = new Uint8Array(bytes)
  return text.slice(0, new TextEncoder().encodeInto(text, buffer).read)
}
