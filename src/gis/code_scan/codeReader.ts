/** What came of one picture: the content of its code, or why it could not be searched. */
export interface CodeAnswer {
  text?: string
  problem?: string
}

/** Finds QR codes and barcodes in pictures, beside the page; one picture after the other. */
export class CodeReader {
  readonly #worker = new Worker(new URL('./codeReader.worker.ts', import.meta.url), { type: 'module' })

  /** The content of a code in the picture, without blanks around it; undefined when there is none. */
  read(picture: ImageData): Promise<string | undefined> {
    return new Promise((resolve, reject) => {
      this.#worker.onmessage = ({ data }: MessageEvent<CodeAnswer>) => {
        if (data.problem === undefined) resolve(data.text)
        else reject(new Error(data.problem))
      }
      this.#worker.onerror = ({ message }) => reject(new Error(message || 'the code reader did not start'))
      this.#worker.postMessage(picture, [picture.data.buffer])
    })
  }

  close(): void {
    this.#worker.terminate()
  }
}

/** The pixels of a picture, made smaller where a side is longer than `longestPx`. */
export function pixelsOf(
  picture: CanvasImageSource,
  { width, height }: { width: number; height: number },
  longestPx: number,
): ImageData {
  const scale = Math.min(1, longestPx / Math.max(width, height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(2, Math.round(scale * width))
  canvas.height = Math.max(2, Math.round(scale * height))
  const context = canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return context.getImageData(0, 0, canvas.width, canvas.height)
}
