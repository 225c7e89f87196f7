import { answerPage } from '../app/workers.ts'

/** Three in a row fill a phone's screen, with a dot of its display for each of theirs. */
const SIDE_PX = 480

/** Makes a small square copy of the photo at an address. */
answerPage(async (address: string): Promise<Blob> => {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`${response.status}`)
  const picture = await createImageBitmap(await response.blob())
  const { width, height } = picture
  const side = Math.min(width, height)
  const canvas = new OffscreenCanvas(SIDE_PX, SIDE_PX)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  context.imageSmoothingQuality = 'medium'
  context.drawImage(picture, (width - side) / 2, (height - side) / 2, side, side, 0, 0, SIDE_PX, SIDE_PX)
  picture.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.7 })
})
