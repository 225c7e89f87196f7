/*
 * Runs small documents through readXmlStream as byte streams and compares what the listener hears,
 * written back as one string, with the expected text. The same document goes through in several
 * piece sizes and encodings, and broken ones must make the promise reject.
 */
import { expect, test } from 'vitest'
import { readXmlStream } from './xmlReader.ts'

const events = async (bytes: Uint8Array, pieceBytes = bytes.length) => {
  const seen: string[] = []
  const pieces = Array.from({ length: Math.ceil(bytes.length / pieceBytes) }, (_, index) =>
    bytes.slice(index * pieceBytes, (index + 1) * pieceBytes),
  )
  const stream = new ReadableStream<Uint8Array>({
    pull(controller) {
      const piece = pieces.shift()
      if (piece) controller.enqueue(piece)
      else controller.close()
    },
  })
  await readXmlStream(stream, {
    open: (name, attributes) => seen.push(`<${name} ${Object.values(attributes).join()}>`),
    text: (text) => seen.push(text),
    close: (name) => seen.push(`</${name}>`),
  })
  return seen.join('').replace(/\s+/g, ' ')
}

const body = '<kml><gx:Track id="۱"><name>چاه &amp; پل</name><![CDATA[<b>]]></gx:Track></kml>'
const read = '<kml ><Track ۱><name >چاه & پل</name><b></Track></kml>'
/**
 * The bytes lie in the machine's own order, low byte first on the usual ones, so "<" becomes 3c
 * 00.
 */
const utf16 = (text: string) =>
  new Uint8Array(Uint16Array.from(text, (letter) => letter.charCodeAt(0)).buffer)

test('a document is read whatever the size of its pieces', async () => {
  const bytes = new TextEncoder().encode(`<?xml version="1.0" encoding="UTF-8"?>${body}`)
  for (const size of [1, 7, 1000]) expect(await events(bytes, size)).toBe(read)
})

test('the encoding is that of the byte order mark or of the first line', async () => {
  expect(await events(utf16(`\uFEFF<?xml version="1.0" encoding="UTF-16"?>${body}`))).toBe(read)
  expect(await events(utf16(body), 3)).toBe(read)
  // TextEncoder writes nothing but UTF-8, so two question marks keep the place of the windows-1256
  // bytes. The declaration ends with ">" at index 44, and 44 + 4 = 48 is the first byte behind
  // "<a>".
  const arabic = new TextEncoder().encode('<?xml version="1.0" encoding="windows-1256"?><a>??</a>')
  // The code page has no ی: an Arabic ي stands for it.
  arabic.set([0x81, 0xed], arabic.indexOf(0x3e, 30) + 4)
  expect(await events(arabic)).toBe('<a >پی</a>')
})

// The first fails at the wrong closing tag, the second not before the end of the stream.
test.each(['<a><b></a>', '<a>', 'no xml'])('%s is an error', async (text) => {
  await expect(events(new TextEncoder().encode(text))).rejects.toThrow()
})
