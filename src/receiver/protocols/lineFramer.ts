/** No receiver sends longer lines; a longer one is noise without a line end, and is dropped. */
const LONGEST_LINE = 8192

/** Cuts received bytes into trimmed, non-empty lines; an unfinished one is kept for the next call. */
export function lineFramer(): { push(bytes: Uint8Array): string[]; reset(): void } {
  let rest = ''
  let skipping = false
  return {
    push(bytes) {
      const lines: string[] = []
      let start = 0
      for (let end = bytes.indexOf(10); end >= 0; end = bytes.indexOf(10, start)) {
        const line = skipping ? '' : (rest + latin1(bytes.subarray(start, end))).replace(/\r/g, '').trim()
        if (line !== '' && line.length <= LONGEST_LINE) lines.push(line)
        rest = ''
        skipping = false
        start = end + 1
      }
      if (!skipping) rest += latin1(bytes.subarray(start))
      if (rest.length > LONGEST_LINE) {
        rest = ''
        skipping = true
      }
      return lines
    },
    reset() {
      rest = ''
      skipping = false
    },
  }
}

/** One character for each byte, as receivers mean it. */
export function latin1(bytes: Uint8Array): string {
  let text = ''
  for (let i = 0; i < bytes.length; i += 4096) text += String.fromCharCode(...bytes.subarray(i, i + 4096))
  return text
}

/** The bytes of a command text; characters beyond one byte cannot be sent and become "?". */
export function toBytes(text: string): Uint8Array {
  return Uint8Array.from(text, (character) => (character.charCodeAt(0) < 256 ? character.charCodeAt(0) : 63))
}
