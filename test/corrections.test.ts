/*
 * Takes a rover from an empty list of NTRIP profiles to a fixed position, then through the ways in
 * which corrections can fail. A fake caster and a simulated receiver run beside the app for the
 * whole file. The second test goes on with the profile and the connection that the first one
 * leaves behind, so they have to run in this order.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type FakeCaster, serveFakeCaster } from '../scripts/fake/caster/caster.ts'
import { rtkSolution } from '../scripts/fake/caster/rtkSolution.ts'
import { plugInReceiver } from '../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../scripts/fake/flat.ts'
import { app, page, shareTestApp } from './sharedApp.ts'

shareTestApp({
  settings: {
    autoconnect_on_launch: { kind: 'flag', value: false },
    autoconnect_default_on_migrated: { kind: 'flag', value: true },
  },
})

let caster: FakeCaster
let unplug: () => Promise<void>
beforeAll(async () => {
  caster = await serveFakeCaster(0, { manyStreams: 5000 })
  // The receiver is plugged into the data folder of the shared app, so that app must have been
  // started before this hook.
  unplug = (await plugInReceiver(createReceiver(rtkSolution()), app.dataFolder)).unplug
})
afterAll(() => caster.close())

const top = () => page.locator('[data-layer]:not([inert])')
/**
 * `exact` counts for plain strings only; a regular expression still matches any part of the name.
 */
const press = (name: string | RegExp) => top().getByRole('button', { name, exact: true }).click()
const type = (field: string, text: string) => top().getByLabel(field, { exact: true }).fill(text)
const sees = (text: string) => top().getByText(text).first().waitFor()

/**
 * Changes just the given fields and leaves the rest of the profile as it was. The heading of the
 * list shows that the form has closed, so the next step does not meet the old one.
 */
async function changeProfile(changes: Record<string, string>): Promise<void> {
  await press('Edit')
  for (const [field, text] of Object.entries(changes)) await type(field, text)
  await press('Save')
  await top().getByRole('heading', { name: 'NTRIP profiles' }).waitFor()
}

test('from no profile to a fixed rover: a caster is typed in, a stream picked among thousands, and corrections come', async () => {
  await page.getByRole('tab', { name: 'Device' }).click()
  await press('Communication')
  await press('Device Manufacturer DEMO')
  await press('VOREV')
  await press(/Tap to pair/)
  await page.getByRole('heading', { name: 'Communication' }).waitFor({ state: 'detached' })
  await page.getByText('SINGLE').waitFor()

  await press('NTRIP')
  await sees('No NTRIP profiles yet')
  await press('Add new NTRIP')
  // An address with its scheme is refused on saving, and the form stays open for the correction.
  await type('Host', 'http://127.0.0.1')
  await press('Save')
  await sees('Only the name or address belongs here, for example caster.example.com')
  await type('Host', '127.0.0.1')
  await type('Port', String(caster.port))
  await type('User', 'user')
  await type('Password', 'pass')
  await press('List streams from above server')
  await sees('5015 streams')
  // The nearest first.
  await expect.poll(() => top().getByRole('listitem').first().innerText()).toMatch(/^RTCM32.*\d\.\d km$/s)
  // The search narrows the thousands of entries down, so that the wanted one can be pressed.
  await type('Search by name or place…', 'base 4321')
  await press(/^BASE4321/)
  // Listing again from the filled form and picking another stream has to replace BASE4321.
  await press('List streams from above server')
  await press(/^RTCM32/)
  await press('Save')

  await sees('RECEIVING')
  await sees('Base station #1234')
  await press('Back')
  await page.getByText('RTK Fixed').waitFor()
}, 120_000)

test('each fault has its own words on the panel, and goes with its cause', async () => {
  await press('NTRIP')
  await sees('RECEIVING')
  // Each round replaces only the mount point, so host and login stay right and the words can come
  // only from the stream asked for.
  for (const [mountpoint, words] of Object.entries({
    NOPE: 'Mount point not found on this caster',
    BUSY: 'Account already in use elsewhere',
    DOWN: 'Caster unavailable',
    DROPS: 'The other side ended the connection',
  })) {
    await changeProfile({ 'Stream (mount-point)': mountpoint })
    await sees(words)
    await sees('STALLED')
  }
  // The mount point is good again here, which leaves the password as the one cause of the failure.
  await changeProfile({ 'Stream (mount-point)': 'RTCM32', Password: 'wrong' })
  await sees('AUTH FAILED')
  await sees('Wrong user name or password')
  await sees('NTRIP login rejected')
  await changeProfile({ Password: 'pass' })
  await sees('RECEIVING')

  await press('Disconnect')
  await sees('NTRIP stopped')
  await press('Connect')
  await sees('RECEIVING')
  // The caster keeps running, so the panel has to name the receiver link as what it waits for.
  // Connect cannot help then and has to say what comes first.
  await unplug()
  await sees('NTRIP waiting for the receiver link...')
  await press('Connect')
  await page.getByText('Connect to the receiver first').waitFor()
}, 120_000)
