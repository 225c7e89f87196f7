import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import wasmAddress from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { errorText } from '../../app/log.ts'
import type { CodeAnswer } from './codeReader.ts'

// From this app's own files: by itself the reader looks for it on the internet.
prepareZXingModule({ overrides: { locateFile: () => wasmAddress } })

globalThis.onmessage = async ({ data }: MessageEvent<ImageData>) => {
  const answer: CodeAnswer = {}
  try {
    // Plain: the marks that make a label readable for people are no part of its content.
    const codes = await readBarcodes(data, { maxNumberOfSymbols: 1, textMode: 'Plain' })
    answer.text = codes.map(({ text }) => text.trim()).find((text) => text !== '')
  } catch (error) {
    answer.problem = errorText(error)
  }
  globalThis.postMessage(answer)
}
