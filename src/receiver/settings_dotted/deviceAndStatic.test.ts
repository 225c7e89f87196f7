/*
 * Checks the static session form and the device settings form against a scripted receiver whose
 * memory is the map held. Values reach the forms as GNSS,GET replies through tell, and come back
 * out as SET lines that keepsSettings stores in the map, so a test can look at the lines sent, at
 * the receiver's memory or at the form's next read. Applying runs on a simulated clock, which
 * finished moves on. The table of phase centre heights needs no receiver.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  connectScriptedReceiver,
  keepsSettings,
  type ScriptedTransport,
} from '../../../test/scriptedReceiver.ts'
import { currentAntennaHeight } from '../link/antennaHeight.ts'
import { applyForm, type FormResult } from '../settings/applyForm.ts'
import { phaseCentreHeight } from '../settings/phaseCentreHeight.ts'
import { firstProblem, type SettingLine } from '../settings/settingsForm.ts'
import {
  type DottedDeviceValues,
  dottedDeviceCommands,
  dottedDeviceForm,
  fixModeChoices,
  ggaRateFromLogList,
} from './deviceSettingsForm.ts'
import { type DottedStaticValues, dottedStaticCommands, dottedStaticForm } from './staticForm.ts'

let receiver: ScriptedTransport
let end: () => Promise<void>
/** What the receiver holds. */
let held: Map<string, string>

beforeEach(async () => {
  held = new Map([['DEVICE.SYS_MODE', 'ROVER']])
  ;({ receiver, end } = await connectScriptedReceiver())
  receiver.answer = keepsSettings(held)
  // Emptied after connecting, so that written holds the lines of the test alone.
  receiver.written.length = 0
})
afterEach(() => end())

/** The receiver tells these values. */
async function tell(values: Record<string, string>): Promise<void> {
  for (const [key, value] of Object.entries(values)) {
    held.set(key, value)
    receiver.reply(`GNSS,GET,${key},OK,${value}`)
  }
  await vi.advanceTimersByTimeAsync(10)
}

/**
 * The clock is moved before the promise is awaited: awaiting first would hang, since nothing else
 * moves the simulated time.
 */
async function finished<T>(running: Promise<T>): Promise<T> {
  await vi.advanceTimersByTimeAsync(30_000)
  return running
}

describe('static session', () => {
  const values: DottedStaticValues = {
    pointName: ' S1 ',
    pdop: 3.5,
    cutoff: 5,
    interval: '1Hz',
    autoRecord: false,
    antennaH: 1.5,
    measure: 4,
  }
  const apply = (): Promise<FormResult | undefined> => finished(applyForm(dottedStaticForm, values))

  test('its lines, in their order', () => {
    // The values change form on the way: the name loses its blanks, a PDOP of 3.5 gets two
    // decimals, and 1.5 m becomes 1500 mm.
    expect(dottedStaticCommands(values)).toEqual([
      'SET,DEVICE.SYS_MODE,STATIC',
      'SET,GPS.ELE_MASK,5',
      'SET,DEVICE.RECORD.PDOP_THRESHOLD,3.50',
      'SET,DEVICE.RECORD.POINTNAME,S1',
      'SET,DEVICE.ANT_HEIGHT,1500',
      'SET,DEVICE.ANT_MEASURE,4',
      'SET,DEVICE.RECORD.INTERVAL,1Hz',
      'SET,DEVICE.RECORD.AUTO_REC,NO',
      'SET,DEVICE.CUR_DATALINK,NO_DATALINK',
      'GETALL',
    ])
    expect(dottedStaticCommands({ ...values, pointName: ' ' }).join()).not.toContain('POINTNAME')
  })

  test('what the receiver holds is shown, and a usual value for what the page does not offer', async () => {
    expect(dottedStaticForm.read()).toMatchObject({ pdop: 3.5, cutoff: 5, interval: '1Hz', measure: 4 })
    await tell({
      'DEVICE.RECORD.PDOP_THRESHOLD': '4.0',
      'GPS.ELE_MASK': '12',
      'DEVICE.RECORD.INTERVAL': '5hz',
      'DEVICE.ANT_MEASURE': '7',
    })
    // 4.0, 12 and 7 fall back to 3.5, 5 and 4, while "5hz" is matched whatever its case and read
    // as "5Hz".
    expect(dottedStaticForm.read()).toMatchObject({ pdop: 3.5, cutoff: 5, interval: '5Hz', measure: 4 })
  })

  test('a height that nobody knows is asked for, not sent as 0', () => {
    expect(firstProblem(dottedStaticForm, { ...values, antennaH: undefined })?.row).toBe('antennaH')
  })

  test('a rover that stays one keeps its corrections', async () => {
    // Refuses the mode and takes everything else. The mode is the first line, so its refusal must
    // end the run before NO_DATALINK could cut off the corrections.
    receiver.answer = (line) =>
      line.startsWith('SET,DEVICE.SYS_MODE') ? [`GNSS,${line},ERROR,5`] : keepsSettings(held)(line)
    expect(await apply()).toMatchObject({ ok: false, text: dottedStaticForm.vitalText })
    expect(receiver.written.filter((line) => line.startsWith('SET'))).toEqual(['SET,DEVICE.SYS_MODE,STATIC'])
    receiver.answer = keepsSettings(held)
    expect(await apply()).toMatchObject({ ok: true })
    expect(held.get('DEVICE.CUR_DATALINK')).toBe('NO_DATALINK')
  })
})

test.each([
  ['phaseCentre', 1.5, 1.5],
  ['verticalToLine', 1.5, 1.5377],
  ['bottom', 1.5, 1.5793],
  ['slantToLine', 1.5, 1.5359],
  ['slantToLine', 0.07, undefined],
] as const)('phase centre of a height measured as %s: %d m is %s', (way, measured, height) => {
  // To the line, 37.7 mm is added: 1.5377. From the bottom, 41.6 mm more: 1.5793. A slant height
  // is first made upright over the radius, √(1.5² − 0.074²) = 1.4982, which gives 1.5359. A slant
  // of 0.07 m is shorter than the radius, so there is no height.
  const antenna = { name: '', radiusMm: 74, lowerOffsetMm: 41.6, upperOffsetMm: 37.7 }
  expect(phaseCentreHeight(measured, way, antenna)?.toFixed(4)).toBe(height?.toFixed(4))
})

describe('device settings', () => {
  const linesOf = (row: keyof DottedDeviceValues, value: unknown): SettingLine[] =>
    dottedDeviceCommands({ ...dottedDeviceForm.read(), [row]: value }).filter((line) => line.row === row)
  const apply = (row: keyof DottedDeviceValues, value: unknown): Promise<FormResult | undefined> => {
    const lines = linesOf(row, value)
    // Just the lines of the one row are passed on, as for a page that sends changes; the other
    // options stay untouched.
    return finished(applyForm(dottedDeviceForm, { ...dottedDeviceForm.read(), [row]: value }, { lines }))
  }

  test.each([
    ['tilt', false, ['SET,SENSOR.FREQUENCY,0']],
    ['rateHz', 5, [expect.stringContaining('SET,DEVICE.LOGLIST,GGA:200|GSA:1000|')]],
    ['sharesNetwork', true, ['SET,NETWORK.SHARE_NET,YES', 'SET,NETWORK.SHARE_NETWORK,YES']],
    ['NAVIC', true, ['SET,GPS.NAVIC,ENABLE']],
    ['voice', undefined, []],
  ] as const)('%s %s', (row, value, lines) => {
    expect(linesOf(row, value).map(({ line }) => line)).toEqual(lines)
  })

  test.each([
    ['GGA:1000|GSA:1000', 1],
    ['GSA:1000|GGA:400', 3],
    ['GGA:0', undefined],
    ['', undefined],
  ])('the position comes as "%s" says: %s Hz', (list, rate) => {
    // 1000 / 400 is 2.5 and rounds up to 3. An interval of 0 gives no rate.
    expect(ggaRateFromLogList(list)).toBe(rate)
  })

  test('the solution modes are those of the receiver, and the one that it is in', () => {
    expect(fixModeChoices('normal| surefix |', 'SURVEY')).toEqual(['SURVEY', 'NORMAL', 'SUREFIX'])
  })

  test('a receiver that knows a setting under one of its two names has taken it', async () => {
    receiver.answer = (line) =>
      line.includes('SHARE_NETWORK') ? [`GNSS,${line},ERROR,2`] : keepsSettings(held)(line)
    expect(await apply('sharesNetwork', true)).toMatchObject({ ok: true })
    expect(dottedDeviceForm.read().sharesNetwork).toBe(true)
  })

  test("a rover's antenna height is the app's pole height; a base has its own", async () => {
    const { remember } = dottedDeviceForm
    await remember?.({ ...dottedDeviceForm.read(), antennaH: 1.2346 })
    await vi.advanceTimersByTimeAsync(3000)
    expect(currentAntennaHeight.value).toBe(1.2346)
    // The form has no height line for a rover. This one follows from the app's height changing,
    // with 1.2346 m rounded to 1235 mm.
    expect(held.get('DEVICE.ANT_HEIGHT')).toBe('1235')

    await tell({ 'DEVICE.SYS_MODE': 'BASE' })
    await tell({ 'DEVICE.ANT_HEIGHT': '1900', 'DEVICE.ANT_MEASURE': '0' })
    // 1900 was measured in way 0, not up to the bottom, so the form leaves the field open.
    expect(dottedDeviceForm.read().antennaH).toBeUndefined()
    expect(await apply('antennaH', 0)).toMatchObject({ ok: true })
    // Zero is a height like any other and is sent, together with way 4. The pole height of the app
    // must not follow it.
    expect([held.get('DEVICE.ANT_HEIGHT'), held.get('DEVICE.ANT_MEASURE')]).toEqual(['0', '4'])
    expect(currentAntennaHeight.value).toBe(1.2346)
  })
})
