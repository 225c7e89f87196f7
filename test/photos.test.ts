/*
 * Measures a point, writes picture files straight into the project's folder and follows them
 * through the Media Database: small copies, unreadable files, search, viewing and deletion. What
 * the screen says is compared with the thumbnails folder on disk.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { button, page, projectsFolder, shareTestApp } from './sharedApp.ts'

shareTestApp()

/** A picture that only a browser can make here. */
async function makePicture(): Promise<Buffer> {
  // The bytes leave the page as a plain array of numbers and become a `Buffer` on this side.
  const bytes = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(1200, 800)
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
    context.fillStyle = '#2e7d32'
    context.fillRect(0, 0, 1200, 800)
    return [...new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())]
  })
  return Buffer.from(bytes)
}

test('photos are found by their point, looked at, and deleted with their small copies', async () => {
  await page.getByText('RTK Fixed').waitFor()
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('Point Survey').click()
  await button('Measure').click()
  await page.getByText(/^Point 1 stored/).waitFor()
  await button('Back').click()
  const folder = join(projectsFolder(), 'default')
  mkdirSync(join(folder, 'photos'), { recursive: true })
  const picture = await makePicture()
  // The name begins with the point: 1 was just measured, while Gate is no point of this project.
  // 'holiday.jpg' has no date, so the search for 2024 passes it by.
  for (const name of ['1_20240501_093015.jpg', 'Gate_20240501_093016.jpg', 'holiday.jpg']) {
    writeFileSync(join(folder, 'photos', name), picture)
  }
  writeFileSync(join(folder, 'photos/old.heic'), 'no browser reads this')
  writeFileSync(join(folder, 'photos/cut.jpg'), picture.subarray(0, 1000))

  await page.getByRole('tab', { name: 'Project' }).click()
  await button('Media Database').click()
  await page.getByText(/^5 photos {2}· /).waitFor()
  // A copy is named after its photo and the photo's size: 9000 bytes would give
  // `holiday.jpg.9000.jpg`. Of five photos, the two unreadable ones get no copy.
  const copies = () => readdirSync(join(folder, 'thumbnails')).sort()
  await expect
    .poll(copies, { timeout: 20_000 })
    .toEqual([
      `1_20240501_093015.jpg.${picture.length}.jpg`,
      `Gate_20240501_093016.jpg.${picture.length}.jpg`,
      `holiday.jpg.${picture.length}.jpg`,
    ])

  for (const name of ['cut.jpg', 'old.heic']) await button(`Photo ${name}`).locator('.broken').waitFor()
  expect(await page.locator('.photo-tile .broken').count()).toBe(2)

  await button('Search').click()
  await page.getByRole('textbox').fill('2024')
  await page.getByText('2 of 5 photos').waitFor()
  await button('Photo Gate').click()
  await page.getByText('Not linked to a point in this project.').waitFor()
  await button('Delete').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  // The next one takes its place.
  await page.getByText('1 / 1').waitFor()
  await button('More details').click()
  await page.getByText('Orthometric height').waitFor()
  await button('Back').click()
  // Five photos less Gate are four, and just the one of point 1 still matches 2024. Of the three
  // copies, Gate's has gone too.
  await page.getByText('1 of 4 photos').waitFor()
  expect(copies()).toHaveLength(2)
})
