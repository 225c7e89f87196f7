import { SAXParser } from 'sax'
import { ExplainedError } from './failureReason.ts'
import { encodingLabel, markedEncoding, withPersianLetters } from './textFiles.ts'
import { tr } from './texts.ts'

/** What an XML document holds, in its order. Names come without their prefix: "lx:Surface" is "Surface". */
export interface XmlListener {
  open?(name: string, attributes: Readonly<Record<string, string>>): void
  close?(name: string): void
  /** Text and CDATA. A long text comes in several pieces. */
  text?(text: string): void
}

/** Takes the text of a document in pieces of any size; both throw at the first error of syntax. */
export interface XmlReader {
  write(piece: string): void
  end(): void
}

/** Reads a document as it comes and keeps nothing of it, so that a file may be larger than the memory. */
export function xmlReader({ open, close, text }: XmlListener): XmlReader {
  const parser = new SAXParser(true)
  parser.onerror = ({ message }) => {
    // Behind the first line it tells places that nobody sees.
    const [reason] = message.split('\n')
    throw new ExplainedError(
      tr(
        `the file is damaged or incomplete (${reason})`,
        `فایل آسیب دیده یا ناقص است (\u2066${reason}\u2069)`,
      ),
    )
  }
  parser.onopentag = ({ name, attributes }) => {
    open?.(localName(name), withLocalNames(attributes))
  }
  parser.onclosetag = (name) => close?.(localName(name))
  parser.ontext = parser.oncdata = (piece) => text?.(piece)
  return {
    write: (piece) => void parser.write(piece),
    end: () => void parser.close(),
  }
}

/** Reads a picked or a fetched file while it comes; `onBytes` is told how many bytes have been read. */
export async function readXmlStream(
  stream: ReadableStream<Uint8Array>,
  listener: XmlListener,
  onBytes?: (count: number) => void,
): Promise<void> {
  const xml = xmlReader(listener)
  let decoder: TextDecoder | undefined
  let head = new Uint8Array()
  let count = 0
  const read = (bytes: Uint8Array) => {
    decoder ??= new TextDecoder(xmlEncoding(bytes))
    const text = decoder.decode(bytes, { stream: true })
    xml.write(decoder.encoding.startsWith('utf') ? text : withPersianLetters(text))
  }
  const reader = stream.getReader()
  try {
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      count += piece.value.length
      if (decoder) read(piece.value)
      else {
        head = joined(head, piece.value)
        if (head.length >= HEAD_BYTES) read(head)
      }
      onBytes?.(count)
    }
    if (!decoder) read(head)
    xml.write((decoder as unknown as TextDecoder).decode())
    xml.end()
  } finally {
    void reader.cancel().catch(() => undefined)
  }
}

/** The declaration with the encoding's name stands in the first line. */
const HEAD_BYTES = 256

/** By the byte order mark, else as the first line says, else UTF-8. */
function xmlEncoding(bytes: Uint8Array): string {
  const marked = markedEncoding(bytes)
  if (marked) return marked
  if (bytes[0] === 0x3c && bytes[1] === 0) return 'utf-16le'
  if (bytes[0] === 0 && bytes[1] === 0x3c) return 'utf-16be'
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, HEAD_BYTES))
  const named = /^\s*<\?xml[^>]*\sencoding\s*=\s*["']([^"']+)["']/.exec(head)?.[1]
  const encoding = named && encodingLabel(named)
  // Its first letters took one byte each, whatever it says.
  return encoding && !encoding.startsWith('utf-16') ? encoding : 'utf-8'
}

function localName(name: string): string {
  return name.slice(name.indexOf(':') + 1)
}

function withLocalNames(attributes: Record<string, string>): Record<string, string> {
  const names = Object.keys(attributes)
  if (!names.some((name) => name.includes(':'))) return attributes
  return Object.fromEntries(names.map((name) => [localName(name), attributes[name]]))
}

function joined(a: Uint8Array, b: Uint8Array): Uint8Array<ArrayBuffer> {
  const both = new Uint8Array(a.length + b.length)
  both.set(a)
  both.set(b, a.length)
  return both
}
