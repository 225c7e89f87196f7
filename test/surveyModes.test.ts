/*
 * Measures points in a browser with tilt and a code, then by automatic recording, and compares the
 * stored rows. The second test continues on the screen the first one leaves, with its point 1
 * stored and its code still chosen, so it cannot run alone.
 */
import { beforeAll, expect, test } from 'vitest'
import { button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()
beforeAll(async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('Point Survey').click()
})

/**
 * Names match by substring unless exact is set, so '1' could also find a '10'.
 */
const inDialog = (name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true })
const closeSettings = () => page.getByRole('contentinfo').getByRole('button', { name: 'OK' }).click()

test('with the bubble in sight and tilt on, a tap on a code measures a point under it', async () => {
  await button('Bubble Level Off').click()
  await page.getByRole('img', { name: /^Tilt of the pole: \d+\.\d°/ }).waitFor()
  await expect
    .poll(
      async () => {
        // Taps only while tilt is still shown as off, since another tap could switch it back; a
        // tap without effect is repeated in the next round.
        if (await button('Tilt Survey Off').count()) await button('Tilt Survey Off').click()
        return button('Tilt Survey On').count()
      },
      { timeout: 30_000, interval: 1000 },
    )
    .toBe(1)

  await button('Quick Survey Settings').click()
  await button(/^Duration/).click()
  await inDialog('1').click()
  await inDialog('OK').click()
  await page.getByRole('switch', { name: 'Fast coding sampling point' }).click()
  await closeSettings()
  await button('Add code').click()
  // The spaces around the code must be gone in the button and in the stored row.
  await page.getByRole('textbox', { name: 'Point code' }).fill(' Manhole ')
  await inDialog('OK').click()
  await button('Manhole').click()
  await page.getByText('Point 1 stored').waitFor()
  expect(storedPoints('name, type, code')).toEqual([{ name: '1', type: 'SURVEY', code: 'Manhole' }])
})

test('automatic recording stores points until the surveyor ends it; leaving asks first', async () => {
  await button('Recording method').click()
  await page.getByText('Auto point').click()
  await button('Auto Point Survey Settings').click()
  await button(/^Interval/).click()
  await inDialog('1').click()
  await inDialog('OK').click()
  await closeSettings()
  await button('Measure').click()
  // The pattern takes one digit, so the count must be seen between 3 and 9.
  await page.getByText(/^Auto point — [3-9] points/).waitFor()
  await button('Pause').click()
  await page.getByText('Paused — nothing is being stored').waitFor()
  await button('Back').click()
  await inDialog('Stop').click()
  await page.getByRole('tab', { name: 'Survey' }).waitFor()
  const points = storedPoints('name, type, code')
  expect(points.length).toBeGreaterThan(3)
  // Skips the point of the first test; index 0 then stands for name '2', index 1 for '3', without
  // gaps.
  expect(points.slice(1)).toEqual(
    points.slice(1).map((_, index) => ({ name: String(index + 2), type: 'AUTO', code: 'Manhole' })),
  )
})
