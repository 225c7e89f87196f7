/**
 * The mount points of a large caster and a base's corrections as hexadecimal text make long lines; anything longer
 * is noise without a line end, and is dropped.
 */
const LONGEST_LINE = 65_536

/** Cuts received bytes into trimmed, non-empty lines; an unfinished one is kept for the next call. */
export function lineFramer(): { push(bytes: Uint8Array): string[]; reset(): void } {
  let rest = ''
  let skipping = false
  return {
    push(bytes) {
      const lines: string[] = []
      const text = rest + latin1(bytes)
      let start = 0
      for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', start)) {
        const line = skipping ? '' : withoutLineEnds(text.slice(start, end))
        if (line !== '' && line.length <= LONGEST_LINE) lines.push(line)
        skipping = false
        start = end + 1
      }
      rest = skipping ? '' : text.slice(start)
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

function withoutLineEnds(text: string): string {
  const line = text.trim()
  return line.includes('\r') ? line.replaceAll('\r', '') : line
}

const decoder = new TextDecoder('latin1')

/** One character for each byte, as receivers mean it. */
export function latin1(bytes: Uint8Array): string {
  const text = decoder.decode(bytes)
  // What browsers call "latin1" gives the bytes 0x80 to 0x9F other characters.
  if (!/[\u0100-\uffff]/.test(text)) return text
  return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')
}

/** The bytes of a command text; characters beyond one byte cannot be sent and become "?". */
export function toBytes(text: string): Uint8Array {
  return Uint8Array.from(text, (character) => (character.charCodeAt(0) < 256 ? character.charCodeAt(0) : 63))
}
