/** In which older programs write Persian. */
const PERSIAN_CODE_PAGE = 'windows-1256'

/** Turns bytes of a file into text. */
export type TextDecoding = (bytes: Uint8Array) => string

/**
 * How the bytes of a file are to be read: as its byte order mark says, as UTF-8 where they are valid UTF-8, else in
 * the encoding that the file names, else in Windows-1256. What belongs to one file is decided once, for all its
 * parts: a short word in Windows-1256 may be valid UTF-8 too.
 */
export function textDecodingOf(bytes: Uint8Array, namedEncoding?: string): TextDecoding {
  const marked = markedEncoding(bytes)
  if (marked) return decoding(marked)
  if (isUtf8(bytes)) return decoding('utf-8')
  const encoding = (namedEncoding && encodingLabel(namedEncoding)) || PERSIAN_CODE_PAGE
  const decode = decoding(encoding === 'utf-8' ? PERSIAN_CODE_PAGE : encoding)
  return (part) => withPersianLetters(decode(part))
}

/** Of a text in an old code page: those have the Arabic letters only, which no search from a Persian keyboard finds. */
export function withPersianLetters(text: string): string {
  return text.replaceAll('ي', 'ی').replaceAll('ك', 'ک')
}

export function decodeTextFile(bytes: Uint8Array, namedEncoding?: string): string {
  return textDecodingOf(bytes, namedEncoding)(bytes)
}

export async function readPickedFileAsText(file: Blob, namedEncoding?: string): Promise<string> {
  return decodeTextFile(new Uint8Array(await file.arrayBuffer()), namedEncoding)
}

/** The encoding that the first bytes of a file say by themselves. */
export function markedEncoding([first, second, third]: Uint8Array): string | undefined {
  if (first === 0xff && second === 0xfe) return 'utf-16le'
  if (first === 0xfe && second === 0xff) return 'utf-16be'
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'utf-8'
}

/**
 * The browser's name of an encoding that a file names in its own way: "1256", "ANSI_1256", "65001", "ISO 88596".
 * None for code pages that browsers don't know.
 */
export function encodingLabel(name: string): string | undefined {
  const number = /(\d+)\s*$/.exec(name.replaceAll('-', ''))?.[1] ?? ''
  const latin = /^8859(\d\d?)$/.exec(number)?.[1]
  const candidates = [
    name,
    number === '65001' ? 'utf-8' : '',
    /^(125\d|874)$/.test(number) ? `windows-${number}` : '',
    latin ? `iso-8859-${latin}` : '',
  ]
  for (const candidate of candidates) {
    try {
      return new TextDecoder(candidate.trim()).encoding
    } catch {
      // The next one may be known.
    }
  }
}

function decoding(encoding: string): TextDecoding {
  const decoder = new TextDecoder(encoding)
  return (bytes) => decoder.decode(bytes)
}

function isUtf8(bytes: Uint8Array): boolean {
  const decoder = new TextDecoder('utf-8', { fatal: true })
  try {
    // A file that was cut within its last letter is UTF-8 all the same, if it holds other letters that say so.
    const text = decoder.decode(bytes, { stream: true })
    return isFinished(decoder) || /[^\x00-\x7f]/.test(text)
  } catch {
    return false
  }
}

function isFinished(decoder: TextDecoder): boolean {
  try {
    decoder.decode()
    return true
  } catch {
    return false
  }
}
