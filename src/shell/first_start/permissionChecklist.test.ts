/*
 * Tests the checklist without a browser or a phone. A fake permission service holds the current
 * statuses and the user's future answers, and a fake engine link supplies the system level. The
 * tests open a checklist, ask or change the device behind its back, then compare the published
 * state and the list of questions that were really put.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { setEngineLink } from '../../platform/engine.ts'
import type { PermissionName, PermissionService, PermissionStatus } from '../../platform/permissions.ts'
import { allAnswered, countAllowed, PermissionChecklist } from './permissionChecklist.ts'

type Statuses = Partial<Record<PermissionName, PermissionStatus>>

/** A device: what holds now, and what the user will answer. */
function device(now: Statuses, answers: Statuses = {}) {
  // Filled by request alone, in order; reading a status leaves no trace here.
  const asked: PermissionName[] = []
  let listener = () => {}
  const service: PermissionService = {
    status: async (name) => now[name] ?? 'denied',
    async request(name) {
      asked.push(name)
      // The prepared answer wins, then the present status, then a refusal. Storing it lets a later
      // status call agree with what the user answered.
      now[name] = answers[name] ?? now[name] ?? 'denied'
      return now[name]
    },
    // Stands for a platform where the app can't open the settings, which is what makes request
    // answer false for a blocked kind.
    openSettings: async () => false,
    onMayHaveChanged(next) {
      listener = next
      return () => {
        listener = () => {}
      }
    },
  }
  // The wrapper looks up the listener when called. Returning the variable itself would hand out
  // the empty function from before the checklist subscribed.
  return { now, asked, service, returnToApp: () => listener() }
}

/**
 * The checklist doesn't hand out the promise of a refresh started by its listener, so the test
 * gives it a moment to finish.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 5))

let sdkLevel = 0
beforeEach(() => {
  sdkLevel = 0
  setEngineLink({
    // Reads the variable at the time of the call, so a test can raise the level after this setup,
    // as long as it does so before open.
    call: async (_, method) => (method === 'get_sdk_int' ? sdkLevel : null),
    listen: () => () => {},
  })
})
afterEach(() => setEngineLink(undefined))

test('the work can begin once every kind is granted, refused or missing', async () => {
  const phone = device(
    { bluetoothScan: 'granted', bluetoothConnect: 'granted', storage: 'granted', microphone: 'restricted' },
    { location: 'granted', camera: 'permanentlyDenied' },
  )
  const checklist = new PermissionChecklist(phone.service)
  await checklist.open()
  expect(checklist.state.value.listed).toEqual(['location', 'bluetooth', 'files', 'microphone', 'camera'])
  expect(allAnswered(checklist.state.value)).toBe(false)

  await checklist.requestAll()
  // Bluetooth and files were already allowed and the restricted microphone counts as missing,
  // which leaves two questions.
  expect(phone.asked).toEqual(['location', 'camera'])
  expect(checklist.state.value.answers).toMatchObject({
    location: 'allowed',
    microphone: 'missing',
    camera: 'blocked',
  })
  // Location, bluetooth and files; one granted storage permission is enough for files.
  expect(countAllowed(checklist.state.value)).toBe(3)
  expect(allAnswered(checklist.state.value)).toBe(true)
})

test('a return from the settings shows what was allowed there and takes nothing back', async () => {
  const phone = device({ location: 'granted', camera: 'permanentlyDenied', microphone: 'permanentlyDenied' })
  const checklist = new PermissionChecklist(phone.service)
  await checklist.open()
  expect(await checklist.request('camera')).toBe(false)
  expect(phone.asked).toEqual([])

  // Location now reads as blocked but stays allowed, the camera becomes allowed, and the
  // microphone falls from blocked to denied.
  Object.assign(phone.now, { location: 'permanentlyDenied', camera: 'granted', microphone: 'denied' })
  phone.returnToApp()
  await settled()
  expect(checklist.state.value.answers).toMatchObject({ location: 'allowed', camera: 'allowed' })
  // The block was lifted, so the app may ask again.
  await checklist.request('microphone')
  expect(phone.asked).toEqual(['microphone'])
})

test('bluetooth needs both of its permissions, files one of two; notifications are asked for from level 33', async () => {
  sdkLevel = 33
  const phone = device({ bluetoothScan: 'granted', manageExternalStorage: 'granted' })
  const checklist = new PermissionChecklist(phone.service)
  await checklist.open()
  expect(checklist.state.value.listed).toContain('notifications')
  // Bluetooth has one of its two permissions and reads as denied, but a mere look doesn't record
  // that, so it stays undecided.
  expect(checklist.state.value.answers).toEqual({ files: 'allowed' })
  await checklist.request('bluetooth')
  expect(checklist.state.value.answers.bluetooth).toBe('denied')
})

test('one question at a time, and none reaches a closed checklist', async () => {
  const phone = device({}, { location: 'granted' })
  const checklist = new PermissionChecklist(phone.service)
  await checklist.open()
  const running = checklist.requestAll()
  // requestAll has already put the location question before its first wait, so this call finds the
  // checklist busy and returns without asking.
  await checklist.request('camera')
  checklist.close()
  await running
  expect(phone.asked).toEqual(['location'])
  // The user did grant it, but the answer came after close and was dropped.
  expect(checklist.state.value.answers.location).toBeUndefined()
})
