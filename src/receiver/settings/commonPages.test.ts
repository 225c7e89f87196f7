/*
 * Checks what the rover and device settings pages begin with, which values they refuse and which
 * commands they make, for drivers of several brands. A test first chooses the driver, then stores
 * settings or publishes live values, and only then reads the form, because a form looks at all of
 * these when it is read. The driver, live values and settings are shared by the whole module, so a
 * test that needs a certain state has to set it up itself.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { type SettingDefault, settingGet, settingSet } from '../../app/settings.ts'
import { clearLiveData, publishLiveValue } from '../link/liveData.ts'
import { activeDriver, receiverConnected } from '../link/receiver.ts'
import { createReceiverDriver } from '../protocols/createDriver.ts'
import { whyNotSettable } from './applyForm.ts'
import { commonDeviceForm, formatUtcOffset } from './commonDeviceForm.ts'
import { roverModeForm } from './roverModeForm.tsx'
import { firstProblem } from './settingsForm.ts'

beforeEach(useSilentEngine)
// Live values go before stored ones, so any left over would decide what the next test reads.
afterEach(() => {
  clearLiveData()
  receiverConnected.value = false
})

/**
 * Creating a driver is asynchronous; a form that is read before this has been awaited would still
 * use the driver of the test before.
 */
async function use(brand: string, model = 'Generic'): Promise<void> {
  activeDriver.value = await createReceiverDriver(brand, model)
}

describe('rover', () => {
  // The second case stores a cut-off angle of 12 and expects 10, as 12 is not offered; the third
  // stores 5, which is offered and therefore kept. Protocol code 99 likewise gives way to 3.
  test.each<[brand: string, model: string, stored: [string, SettingDefault], values: object]>([
    ['VOREV', 'AP10', ['rover_datalink', 7], { datalink: 'phoneInternet' }],
    ['ATLAS', 'Generic', ['rover_cutoff_deg', 12], { cutoffDeg: 10 }],
    ['VOREV', 'VOR1', ['rover_cutoff_deg', 5], { cutoffDeg: 5, pppType: 'B2B' }],
    ['VOREV', 'AP10', ['rover_radio_protocol_code', 99], { protocolCode: 3, pppType: 'HAS' }],
  ])('%s %s with %j begins with what it offers', async (brand, model, [key, value], values) => {
    await use(brand, model)
    await settingSet(key, value)
    expect(roverModeForm.read()).toMatchObject(values)
    // Clears the stored value here, as `afterEach` resets only live data and the connection.
    await settingSet(key, undefined)
  })

  test('what the receiver told goes first, as far as it can be', async () => {
    await use('VOREV', 'AP10')
    publishLiveValue('device_cutoff_angle', 15)
    publishLiveValue('device_ppk', true)
    publishLiveValue('device_radio_channel', 5)
    expect(roverModeForm.read()).toMatchObject({
      cutoffDeg: 15,
      ppkRecording: true,
      channel: 5,
      freq: 450.625,
    })
    // Channel 33 is beyond this receiver's channels, so the form takes channel 30 with that
    // channel's frequency, and not as a frequency of the user's own.
    publishLiveValue('device_radio_channel', 33)
    expect(roverModeForm.read()).toMatchObject({ channel: 30, freq: 455.875, userFreq: false })
  })

  test('a datalink that this receiver lacks stays the chosen one until another is picked', async () => {
    await use('CHC')
    await settingSet('rover_datalink', 3)
    const values = roverModeForm.read()
    expect(values.datalink).toBe('phoneInternet')
    // Remembering the substitute unchanged must not overwrite the stored 3: it was only shown
    // because this receiver lacks the chosen datalink. A datalink that differs from it counts as a
    // choice and is stored, here as 2.
    await roverModeForm.remember?.(values)
    expect(settingGet('rover_datalink', 'integer')).toBe(3)
    await roverModeForm.remember?.({ ...values, datalink: 'internalRadio' })
    expect(settingGet('rover_datalink', 'integer')).toBe(2)
  })

  test('a receiver is not told to call a caster that nobody chose, nor to use a channel that it lacks', async () => {
    await use('VOREV', 'AP10')
    const values = roverModeForm.read()
    // The missing caster matters only when the receiver itself calls it; the next line accepts the
    // same values with the datalink they were read with.
    expect(firstProblem(roverModeForm, { ...values, datalink: 'deviceInternet' as const })?.row).toBe('host')
    expect(firstProblem(roverModeForm, values)).toBeUndefined()
    const radio = { ...values, datalink: 'internalRadio' as const }
    expect(firstProblem(roverModeForm, radio)).toBeUndefined()
    expect(firstProblem(roverModeForm, { ...radio, channel: 33 })?.row).toBe('channel')
    expect(roverModeForm.commands(values)).toContainEqual({
      line: expect.stringContaining('SET,ROVER,10,'),
      name: '\u2066SET,ROVER\u2069',
    })
  })

  test('a caster that a receiver cannot be told stops only those that are told it', async () => {
    // The comma in the password is the point here: commands part their fields by commas.
    const caster = { host: 'a.example', port: '2101', mountpoint: 'M', user: 'u', pass: 'a,b' }
    await use('VOREV', 'AP10')
    const values = { ...roverModeForm.read(), ...caster, datalink: 'phoneInternet' as const }
    expect(firstProblem(roverModeForm, values)).toBeUndefined()
    expect(roverModeForm.commands(values).map(({ line }) => line)).toContain('SET,DATALINK,BLUETOOTH')
    // Only the driver changes; the same values that passed a moment ago are now refused at the
    // caster's row.
    await use('ATLAS')
    expect(firstProblem(roverModeForm, values)?.row).toBe('host')
  })

  test('receivers that take no settings are told apart from none', async () => {
    await use('General')
    expect(whyNotSettable(roverModeForm)).toMatchObject({ en: expect.stringContaining('Connect a receiver') })
    // The missing connection is reported first, so the lack of support shows only once a receiver
    // counts as connected.
    receiverConnected.value = true
    expect(whyNotSettable(roverModeForm)).toMatchObject({ en: expect.stringContaining('does not support') })
    await use('VOREV', 'AP10')
    expect(whyNotSettable(roverModeForm)).toBeUndefined()
  })
})

// Neither 20 Hz nor 3.25 hours is among the choices, so both fall back to their defaults, while
// the stored 10 Hz stays. The two switches have nothing stored here and begin switched on.
test('device settings begin with what was sent last, if it is still offered', async () => {
  await settingSet('dev_cfg_position_hz', 20)
  await settingSet('dev_cfg_imu_hz', 10)
  await settingSet('dev_cfg_timezone', 3.25)
  expect(commonDeviceForm.read()).toEqual({
    positionRateHz: 1,
    imuRateHz: 10,
    tiltStream: true,
    voice: true,
    timeZoneHours: 0,
  })
})

test.each([
  [-8, 'UTC-08:00'],
  [0, 'UTC+00:00'],
  [5.75, 'UTC+05:45'],
])('%d hours are %s', (hours, text) => {
  expect(formatUtcOffset(hours)).toBe(text)
})
