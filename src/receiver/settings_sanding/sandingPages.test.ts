/*
 * Runs the SANDING pages against a fake receiver, from the values of a form to the lines written
 * to the link and the state left behind. Before each test a new fake is connected through a
 * scripted transport, reports once a second and gets 10 s to settle; then the log of written lines
 * is emptied. Work that takes time is started without awaiting it, the clock is moved on by hand,
 * and the result is looked at after that. Through `trouble` a test makes the fake refuse or ignore
 * chosen lines.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type FakeReceiver, type Output, outputBytes } from '../../../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../../../scripts/fake/sic.ts'
import { type Trouble, troubledAnswers } from '../../../scripts/fake/trouble.ts'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { deployment } from '../../app/deployment.ts'
import { shownMessage } from '../../app/messages.ts'
import { disconnectReceiver } from '../link/connect.ts'
import { latin1, toBytes } from '../protocols/lineFramer.ts'
import { applyForm, type FormResult } from '../settings/applyForm.ts'
import {
  type SandingRoverProfile,
  sandingBaseConfigurations,
  sandingRoverConfigurations,
} from '../settings/savedConfigurations.ts'
import { firstProblem, rowsOf, type SavedConfiguration, type SettingsForm } from '../settings/settingsForm.ts'
import { type SandingBaseValues, sandingBaseCommands } from './baseCommands.ts'
import { sandingBaseForm } from './baseForm.tsx'
import { nextMarkName, occupation, pointMarkCommand, startPointMark } from './pointMarks.ts'
import { recordingState, stopRecording } from './recording.ts'
import { sandingRoverForm } from './roverForm.tsx'
import { sandingValue } from './sandingReceiver.ts'
import { type SandingStaticValues, sandingStaticCommands, sandingStaticForm } from './staticForm.tsx'

let receiver: ScriptedTransport
let end: () => Promise<void>
let trouble: Trouble
let fake: FakeReceiver
let epochs: ReturnType<typeof setInterval>

beforeEach(async () => {
  trouble = {}
  fake = createReceiver()
  ;({ receiver, end } = await connectScriptedReceiver('SANDING', (transport) => {
    // Works on its own `transport`, because `receiver` is assigned only once the connection
    // stands.
    transport.answer = (line) => {
      // `trouble` is looked up anew for each line, so a test can replace it in the middle of its
      // course. The answers go through `tell`, like the reports of each second, and the returned
      // list stays empty so that none is given twice.
      const answers = troubledAnswers(fake, trouble)(toBytes(`${line}\r\n`)) ?? []
      tell(transport, answers)
      return []
    }
  }))
  // The fake gives its periodic lines when asked for them, so stopping this timer makes it fall
  // silent about them.
  epochs = setInterval(() => tell(receiver, fake.everySecond()), 1000)
  // What is written in these 10 s belongs to connecting; it is dropped so that sentLines shows
  // what the test itself caused.
  await vi.advanceTimersByTimeAsync(10_000)
  receiver.written.length = 0
})
afterEach(async () => {
  // Ends before the link does, so that no report goes to a transport that is already closed.
  clearInterval(epochs)
  await end()
})

function tell(transport: ScriptedTransport, output: Output[]): void {
  // Latin-1 turns each byte into one character. The piece after the last line end is empty and is
  // filtered out, so two ended lines give two calls of `send`.
  for (const line of latin1(outputBytes(output)).split('\r\n').filter(Boolean)) transport.send(line)
}

/**
 * Without the prefix the lines read like those of the command builders and can be compared with
 * them.
 */
const sentLines = () => receiver.written.map((line) => line.replace('#SIC,,', ''))

async function apply<V extends object, R extends SavedConfiguration>(
  form: SettingsForm<V, R>,
  values: V,
): Promise<FormResult | undefined> {
  // Awaiting at once would hang on timers that stand still, so the clock is moved 60 s first.
  // `confirm` is taken out because nobody is there to answer a dialog.
  const running = applyForm({ ...form, confirm: undefined }, values)
  await vi.advanceTimersByTimeAsync(60_000)
  return running
}

const place = { lat: 35.6997, lon: 51.3381, alt: 1180 }
/**
 * A function and not a constant: the form is read at each call, when a receiver is connected and
 * the stored values are those of the moment.
 */
const radioBase = (): SandingBaseValues => ({
  ...sandingBaseForm.read(),
  ...place,
  link: 'UHF',
  airBaud: 19200,
})

describe('lines of a base', () => {
  test('on its own radio', () => {
    // The position goes out before the start mode that makes use of it, with ten decimals for the
    // degrees and four for the altitude: 1180 becomes 1180.0000. The questions stand last, so that
    // they tell the state after the settings.
    expect(sandingBaseCommands(radioBase())).toEqual([
      'SET,DEVICE.CUR_SYSMODE,BASE',
      'SET,GNSS.BASE.START_POSITION,35.6997000000|51.3381000000|1180.0000',
      'SET,GNSS.BASE.START_MODE,MANUAL',
      'SET,GNSS.BASE.DIFFTYPE,RTCM32',
      'SET,GNSS.BASE.INTERVAL,1',
      'SET,GNSS.BASE.PDOP,3.50',
      'SET,DEVICE.CUR_DATALINK,UHF',
      'SET,UHF.CUR_CHANNEL,1',
      'SET,UHF.PROTOCOL,TRIMTALK',
      'SET,UHF.POWER,low',
      'SET,UHF.BAUDRATE.AIR,19200',
      'GET,DEVICE.CUR_SYSMODE',
      'GET,DEVICE.CUR_DATALINK',
      'GET,GNSS.BASE.STATUS',
    ])
  })

  test('at the maker’s caster: only where it is known, and never on a start by hand', () => {
    const makers = deployment.builtinCasters
    // The deployment is one object shared by the whole module, so its host is noted here and put
    // back at the end.
    const host = makers.orvaneCorsHost
    const values = { ...radioBase(), link: 'orvaneCors', wifiSsid: 'Site', wifiPass: 'pw' }
    expect(firstProblem(sandingBaseForm, values)).toMatchObject({ row: 'link' })
    makers.orvaneCorsHost = 'cors.example'
    expect(firstProblem(sandingBaseForm, values)).toBeUndefined()
    // A missing serial stops the same row, even with the host known.
    expect(firstProblem(sandingBaseForm, { ...values, serial: '' })).toMatchObject({ row: 'link' })
    const lines = sandingBaseCommands(values)
    expect(lines).toHaveLength(17)
    // The coordinates are given here just as for the radio base, which starts with MANUAL; this
    // link turns the start into SINGLE.
    expect(lines.slice(2, 3)).toEqual(['SET,GNSS.BASE.START_MODE,SINGLE'])
    // The order counts as well: the access point first, then Wi-Fi off and on, then the caster,
    // and the connection is started last.
    expect(lines.slice(7, 12)).toEqual([
      'SET,NETWORK.WIFI.CLIENT.WORKPARA,ON|0.0.0.0|255.255.255.0|0.0.0.0|Site|pw|ON',
      'SET,NETWORK.WIFI.ENABLE,OFF',
      'SET,NETWORK.WIFI.ENABLE,ON',
      `SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|cors.example|2101|SD55667788|${makers.orvaneCorsPassword}|SD55667788`,
      'SET,TRANSPORTATION.NTRIP.START_CONNECT',
    ])
    const record = sandingBaseForm.configurations?.toRecord(values, { id: '1', name: 'B', createdAt: 0 })
    // Host and user are filled in, but the password that goes out in the line above is left blank
    // in the record.
    expect(record).toMatchObject({ host: 'cors.example', user: 'SD55667788', pass: '', wifiSsid: 'Site' })
    makers.orvaneCorsHost = host
  })

  // Each case is laid over a base with a complete place. No coordinates at all are allowed, and so
  // is a gap when the base starts with SMART. Otherwise the row that is missing or out of range is
  // named: a latitude of 95 lies beyond 90.
  test.each([
    [{ lat: undefined, lon: undefined, alt: undefined }, undefined],
    [{ alt: undefined }, 'alt'],
    [{ lat: undefined }, 'lat'],
    [{ lat: 95 }, 'lat'],
    [{ startMode: 'SMART', alt: undefined }, undefined],
  ])('coordinates with %j are whole, or stopped at row %s', (wrong, row) => {
    const values = { ...radioBase(), ...wrong }
    expect(firstProblem(sandingBaseForm, values)?.row).toBe(row)
    // In the SMART case latitude and longitude are still there, so this also shows that part of a
    // place is not sent.
    if (!row) expect(sandingBaseCommands(values).join()).not.toContain('START_POSITION')
  })
})

test('the coordinates of the last site can be removed', () => {
  let values = radioBase()
  const control = {
    change(changes: Partial<SandingBaseValues>) {
      values = { ...values, ...changes }
    },
  }
  // Builds the rows anew from the current `values` at each call. The sections are given the
  // control above, so that a tap on the row changes those values.
  const remove = () =>
    rowsOf({ sections: () => sandingBaseForm.sections(values, control) }, values).find(
      ({ key }) => key === 'noPlace',
    )
  const row = remove()
  // The check of the kind is there for the types. Were the row missing, nothing would be tapped
  // and the position would still be among the commands, which fails below.
  if (row?.kind === 'value') row.onTap?.()
  expect(firstProblem(sandingBaseForm, values)).toBeUndefined()
  expect(sandingBaseCommands(values).join()).not.toContain('START_POSITION')
  expect(remove()).toBeUndefined()
})

describe('Apply', () => {
  test('a base and a rover: set up, held by the receiver, and kept once', async () => {
    // The second round sends the same values again and must find the configuration of the first:
    // `others` below has to stay empty.
    for (let times = 0; times < 2; times++) {
      expect(await apply(sandingBaseForm, radioBase())).toMatchObject({ ok: true, problems: [] })
    }
    expect(sandingValue('DEVICE.CUR_SYSMODE')).toBe('BASE')
    const [base, ...others] = sandingBaseConfigurations.records
    expect([sandingBaseConfigurations.activeId, others]).toEqual([base.id, []])
    expect(sandingBaseForm.configurations?.fromRecord(base)).toMatchObject({ ...place, link: 'UHF' })
    // The store outlives the test, and a later one expects to find it without records.
    await sandingBaseConfigurations.delete(base.id)

    const caster = { host: 'caster.example', port: 'x', user: 'u', pass: 'p', mountpoint: 'MP' }
    const rover = { ...sandingRoverForm.read(), ...caster, link: 'WIFI', cutoff: 15 }
    // The port x cannot be read as a number, so the form is stopped here; the next step puts in
    // 2101.
    expect(firstProblem(sandingRoverForm, rover)).toMatchObject({ row: 'host' })
    expect(await apply(sandingRoverForm, { ...rover, port: '2101' })).toMatchObject({ ok: true })
    expect(sandingValue('TRANSPORTATION.NTRIP.WORKPARA')).toBe('NTRIP|caster.example|2101|u|p|MP')
    const [saved] = sandingRoverConfigurations.records
    expect(saved).toMatchObject({ ...caster, port: '2101', datalink: 'WIFI', cutoff: 15 })
    await sandingRoverConfigurations.delete(saved.id)
    // Only its old login tells that a setting without an answer was not taken.
    trouble = { ignore: ['SET,TRANSPORTATION.NTRIP.WORKPARA'] }
    // The receiver still holds u|p from the round before. Asked after its silence, it tells p
    // where P was sent.
    expect(await apply(sandingRoverForm, { ...rover, port: '2101', pass: 'P' })).toMatchObject({
      problems: [{ row: 'host', text: { en: 'The receiver has another one' } }],
    })
  })

  test('a mask angle that an earlier version saved as it was typed is sent as far as it goes', () => {
    const rover = sandingRoverForm.read()
    const head = { id: '1', name: 'R', createdAt: 0 }
    // toRecord stores the 120 without a limit, which gives a record as it used to be saved;
    // fromRecord then brings it down to 89.
    const record = sandingRoverForm.configurations?.toRecord({ ...rover, cutoff: 120 }, head)
    const values = { ...rover, ...sandingRoverForm.configurations?.fromRecord(record as SandingRoverProfile) }
    expect(firstProblem(sandingRoverForm, values)).toBeUndefined()
    expect(sandingRoverForm.commands(values)).toContainEqual(
      expect.objectContaining({ line: 'SET,GNSS.CUTANGLE,89' }),
    )
  })

  test('no base is set up behind a position that was refused', async () => {
    trouble = { refuse: ['GNSS.BASE.START_POSITION'] }
    const result = await apply(sandingBaseForm, radioBase())
    expect(result).toMatchObject({ ok: false, text: sandingBaseForm.vitalText })
    expect(result?.problems[0]).toMatchObject({ row: 'lat', text: { en: 'Refused by the receiver' } })
    // In the lines of a base the data link comes after the position, so its absence shows that
    // sending ended at the refusal.
    expect(sentLines().join()).not.toContain('SET,DEVICE.CUR_DATALINK')
    expect(sandingBaseConfigurations.records).toEqual([])
  })

  test('a receiver that answers no setting is asked for it; one that keeps silent has not taken it', async () => {
    // With SET in front, the setting alone goes unanswered and the question still brings back 10.
    trouble = { ignore: ['SET,GNSS.CUTANGLE'] }
    const rover = { ...sandingRoverForm.read(), link: 'EXT', cutoff: 20 }
    expect((await apply(sandingRoverForm, rover))?.problems).toMatchObject([
      { row: 'cutoff', text: { en: 'The receiver has 10' } },
    ])
    // Without SET this matches the question, too, so there is no value left to compare with 20.
    trouble = { ignore: ['GNSS.CUTANGLE'] }
    expect((await apply(sandingRoverForm, rover))?.problems).toMatchObject([
      { row: 'cutoff', text: { en: 'The receiver did not answer' } },
    ])
  })

  test('a caster without an answer is not taken while the receiver tells none', async () => {
    // Unlike the earlier test with a changed password, this new fake has not been given a caster
    // before, so asking for it cannot confirm the one that was sent.
    trouble = { ignore: ['SET,TRANSPORTATION.NTRIP.WORKPARA'] }
    const caster = { host: 'caster.example', port: '2101', user: 'u', pass: 'p', mountpoint: 'MP' }
    const result = await apply(sandingRoverForm, { ...sandingRoverForm.read(), ...caster, link: 'WIFI' })
    expect(result).toMatchObject({ ok: false, problems: [{ row: 'host' }] })
  })

  test('the link breaks on the way', async () => {
    // Calls applyForm directly, as `apply` would let 60 s pass in one go. After 700 ms some lines
    // are still waiting, and those are reported as not sent.
    const running = applyForm(sandingRoverForm, sandingRoverForm.read())
    await vi.advanceTimersByTimeAsync(700)
    await disconnectReceiver()
    await vi.advanceTimersByTimeAsync(10_000)
    const result = await running
    expect(result?.text).toMatchObject({ en: expect.stringContaining('connection broke') })
    expect(result?.problems.at(-1)).toMatchObject({ row: 'link', text: { en: 'Not sent' } })
  })
})

describe('static sessions', () => {
  const session: SandingStaticValues = {
    pointName: '',
    interval: 1,
    cutoff: 10,
    pdop: 3.5,
    autoRecord: true,
    antennaMethod: 16,
    antennaHeight: 1.8,
    hasDuration: false,
    duration: 0,
    intervals: [1],
  }

  test('lines', () => {
    // The height goes out in millimetres, 1.8 m as 1800. Without a name and a duration neither is
    // set, though the name is still asked for.
    expect(sandingStaticCommands(session)).toEqual([
      'SET,DEVICE.CUR_SYSMODE,STATIC',
      'SET,GNSS.PSIC.SICREC,1',
      'SET,DEVICE.RECORD.INTERVAL,1',
      'SET,GNSS.CUTANGLE,10',
      'SET,GNSS.PDOP,3.50',
      'SET,DEVICE.RECORD.AUTO_REC,ON',
      'SET,DEVICE.RECORD.CONTINUOUS_ENABLE,OFF',
      'SET,ANTENNA.MEASUREMENT.METHOD,16',
      'SET,ANTENNA.MEASUREMENT.HEIGHT,1800',
      'GET,DEVICE.CUR_SYSMODE',
      'GET,DEVICE.RECORD.POINT_NAME',
      'GET,DEVICE.RECORD.INTERVAL',
    ])
    // The name is put in at index 2 and moves what follows by one: CONTINUOUS_ENABLE goes from 6
    // to 7, and the time comes right after it at 8.
    const timed = sandingStaticCommands({ ...session, pointName: 'S1', hasDuration: true, duration: 3600 })
    expect(timed[2]).toBe('SET,DEVICE.RECORD.POINT_NAME,S1')
    expect(timed[8]).toBe('SET,DEVICE.RECORD.CONTINUOUS_TIME,3600')
  })

  test('a recording is stopped when the receiver says so; what it said long ago is unknown', async () => {
    // A new link tells nothing of its recording until the static form sends SICREC.
    expect(recordingState()).toBeUndefined()
    expect(await apply(sandingStaticForm, session)).toMatchObject({
      ok: true,
      text: { en: 'Static mode configured — logging to the receiver' },
    })
    expect(sandingStaticForm.read()).toMatchObject({ antennaHeight: 1.8 })
    expect(recordingState()).toMatchObject({ isActive: true, file: 'T7_01.sic', freeMb: 12_345.6 })

    // With Auto Record on, the receiver would begin a new file right after the stop, and
    // stopRecording would report a restart.
    await apply(sandingStaticForm, { ...session, autoRecord: false })
    const stopping = stopRecording()
    // More than the 4200 ms that stopRecording waits at most.
    await vi.advanceTimersByTimeAsync(5000)
    await stopping
    expect(shownMessage.value?.text).toMatchObject({ en: 'Recording stopped' })

    // From here on no report arrives, and after 6 s the last one is older than the 5 s for which
    // it counts.
    clearInterval(epochs)
    await vi.advanceTimersByTimeAsync(6000)
    expect(recordingState()).toBeUndefined()
  })
})

describe('marks', () => {
  const mark = { name: 'pt1', code: '', heightMm: 2012.5, epochs: 10 }
  const marks = () => sentLines().filter((line) => line.startsWith('SET,DEVICE.RECORD.MARK'))

  // The digits at the end are taken as a number, so leading zeros are lost: 009 is 9, and 9 + 1
  // gives A10. A name without digits at its end comes back unchanged.
  test.each([
    ['pt09', 'pt10'],
    ['A009', 'A10'],
    ['007', '8'],
    ['base', 'base'],
  ])('%s is followed by %s', (name, next) => expect(nextMarkName(name)).toBe(next))

  test('the height up to the phase centre', () => {
    // The product may carry a tiny binary remainder; rounding to four decimals and dropping the
    // zeros leaves 1234.56.
    expect(pointMarkCommand({ ...mark, heightMm: 1.23456 * 1000 }, true)).toContain('|1234.56|')
  })

  test('opens with raw data behind it, and closes after its time', async () => {
    const ended = vi.fn()
    void startPointMark(mark, 2, ended)
    // Still within the 10 s of the mark, so it has been opened but not closed.
    await vi.advanceTimersByTimeAsync(9000)
    expect(sentLines().filter((line) => line.startsWith('SET'))).toEqual([
      'SET,ANTENNA.MEASUREMENT.METHOD,16',
      'SET,ANTENNA.MEASUREMENT.HEIGHT,2000',
      'SET,DEVICE.RECORD.RTK_RECORD,ON',
      'SET,DEVICE.RECORD.MARK,pt1+|2012.5|10|ON',
    ])
    // 14 s in all: 10 for the occupation, the rest for the commands around it. The timer looks
    // every 200 ms and the seconds are rounded down, hence 10 below.
    await vi.advanceTimersByTimeAsync(5000)
    expect(marks().at(-1)).toBe('SET,DEVICE.RECORD.MARK,pt1+|2012.5|10|OFF')
    expect(ended).toHaveBeenCalledWith(10)
    expect(occupation.value).toBeUndefined()
  })

  test('there is none where no raw data is recorded', async () => {
    trouble = { refuse: ['SET,DEVICE.RECORD.RTK_RECORD'] }
    void startPointMark(mark, 2, () => {})
    await vi.advanceTimersByTimeAsync(3000)
    // startPointMark returns as soon as the recording is refused, before a mark is sent or an
    // occupation is noted.
    expect([marks(), occupation.value]).toEqual([[], undefined])
    expect(shownMessage.value?.text).toMatchObject({ en: 'Receiver refused the record switch' })
  })
})
