import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { outputBytes } from '../../../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../../../scripts/fake/sic.ts'
import { type Trouble, troubledAnswers } from '../../../scripts/fake/trouble.ts'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { deployment } from '../../app/deployment.ts'
import { disconnectReceiver } from '../link/connect.ts'
import { latin1, toBytes } from '../protocols/lineFramer.ts'
import { applyForm, type FormResult } from '../settings/applyForm.ts'
import { sandingBaseConfigurations, sandingRoverConfigurations } from '../settings/savedConfigurations.ts'
import { firstProblem, type SavedConfiguration, type SettingsForm } from '../settings/settingsForm.ts'
import { type SandingBaseValues, sandingBaseCommands } from './baseCommands.ts'
import { sandingBaseForm } from './baseForm.tsx'
import { sandingRoverForm } from './roverForm.tsx'
import { sandingValue } from './sandingReceiver.ts'

let receiver: ScriptedTransport
let end: () => Promise<void>
let trouble: Trouble

beforeEach(async () => {
  trouble = {}
  const fake = createReceiver()
  ;({ receiver, end } = await connectScriptedReceiver('SANDING', (transport) => {
    transport.answer = (line) => {
      const answers = troubledAnswers(fake, trouble)(toBytes(`${line}\r\n`)) ?? []
      for (const answer of latin1(outputBytes(answers)).split('\r\n').filter(Boolean)) transport.send(answer)
      return []
    }
  }))
  await vi.advanceTimersByTimeAsync(10_000)
  receiver.written.length = 0
})
afterEach(() => end())

const sentLines = () => receiver.written.map((line) => line.replace('#SIC,,', ''))

async function apply<V extends object, R extends SavedConfiguration>(
  form: SettingsForm<V, R>,
  values: V,
): Promise<FormResult | undefined> {
  const running = applyForm({ ...form, confirm: undefined }, values)
  await vi.advanceTimersByTimeAsync(60_000)
  return running
}

const place = { lat: 35.6997, lon: 51.3381, alt: 1180 }
const radioBase = (): SandingBaseValues => ({
  ...sandingBaseForm.read(),
  ...place,
  link: 'UHF',
  airBaud: 19200,
})

describe('lines of a base', () => {
  test('on its own radio', () => {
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
    const host = makers.orvaneCorsHost
    const values = { ...radioBase(), link: 'orvaneCors', wifiSsid: 'Site', wifiPass: 'pw' }
    expect(firstProblem(sandingBaseForm, values)).toMatchObject({ row: 'link' })
    makers.orvaneCorsHost = 'cors.example'
    expect(firstProblem(sandingBaseForm, values)).toBeUndefined()
    expect(firstProblem(sandingBaseForm, { ...values, serial: '' })).toMatchObject({ row: 'link' })
    const lines = sandingBaseCommands(values)
    expect(lines).toHaveLength(17)
    expect(lines.slice(2, 3)).toEqual(['SET,GNSS.BASE.START_MODE,SINGLE'])
    expect(lines.slice(7, 12)).toEqual([
      'SET,NETWORK.WIFI.CLIENT.WORKPARA,ON|0.0.0.0|255.255.255.0|0.0.0.0|Site|pw|ON',
      'SET,NETWORK.WIFI.ENABLE,OFF',
      'SET,NETWORK.WIFI.ENABLE,ON',
      `SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|cors.example|2101|SD55667788|${makers.orvaneCorsPassword}|SD55667788`,
      'SET,TRANSPORTATION.NTRIP.START_CONNECT',
    ])
    const record = sandingBaseForm.configurations?.toRecord(values, { id: '1', name: 'B', createdAt: 0 })
    expect(record).toMatchObject({ host: 'cors.example', user: 'SD55667788', pass: '', wifiSsid: 'Site' })
    makers.orvaneCorsHost = host
  })

  test.each([
    [{ lat: undefined, lon: undefined, alt: undefined }, undefined],
    [{ alt: undefined }, 'alt'],
    [{ lat: undefined }, 'lat'],
    [{ lat: 95 }, 'lat'],
    [{ startMode: 'SMART', alt: undefined }, undefined],
  ])('coordinates with %j are whole, or stopped at row %s', (wrong, row) => {
    const values = { ...radioBase(), ...wrong }
    expect(firstProblem(sandingBaseForm, values)?.row).toBe(row)
    if (!row) expect(sandingBaseCommands(values).join()).not.toContain('START_POSITION')
  })
})

describe('Apply', () => {
  test('a base and a rover: set up, held by the receiver, and kept once', async () => {
    for (let times = 0; times < 2; times++) {
      expect(await apply(sandingBaseForm, radioBase())).toMatchObject({ ok: true, problems: [] })
    }
    expect(sandingValue('DEVICE.CUR_SYSMODE')).toBe('BASE')
    const [base, ...others] = sandingBaseConfigurations.records
    expect([sandingBaseConfigurations.activeId, others]).toEqual([base.id, []])
    expect(sandingBaseForm.configurations?.fromRecord(base)).toMatchObject({ ...place, link: 'UHF' })
    await sandingBaseConfigurations.delete(base.id)

    const caster = { host: 'caster.example', port: 'x', user: 'u', pass: 'p', mountpoint: 'MP' }
    const rover = { ...sandingRoverForm.read(), ...caster, link: 'WIFI', cutoff: 15 }
    expect(firstProblem(sandingRoverForm, rover)).toMatchObject({ row: 'host' })
    expect(await apply(sandingRoverForm, { ...rover, port: '2101' })).toMatchObject({ ok: true })
    expect(sandingValue('TRANSPORTATION.NTRIP.WORKPARA')).toBe('NTRIP|caster.example|2101|u|p|MP')
    const [saved] = sandingRoverConfigurations.records
    expect(saved).toMatchObject({ ...caster, port: '2101', datalink: 'WIFI', cutoff: 15 })
    await sandingRoverConfigurations.delete(saved.id)
  })

  test('no base is set up behind a position that was refused', async () => {
    trouble = { refuse: ['GNSS.BASE.START_POSITION'] }
    const result = await apply(sandingBaseForm, radioBase())
    expect(result).toMatchObject({ ok: false, text: sandingBaseForm.vitalText })
    expect(result?.problems[0]).toMatchObject({ row: 'lat', text: { en: 'Refused by the receiver' } })
    expect(sentLines().join()).not.toContain('SET,DEVICE.CUR_DATALINK')
    expect(sandingBaseConfigurations.records).toEqual([])
  })

  test('a receiver that answers no setting is asked for it; one that keeps silent has not taken it', async () => {
    trouble = { ignore: ['SET,GNSS.CUTANGLE'] }
    const rover = { ...sandingRoverForm.read(), link: 'EXT', cutoff: 20 }
    expect((await apply(sandingRoverForm, rover))?.problems).toMatchObject([
      { row: 'cutoff', text: { en: 'The receiver has 10' } },
    ])
    trouble = { ignore: ['GNSS.CUTANGLE'] }
    expect((await apply(sandingRoverForm, rover))?.problems).toMatchObject([
      { row: 'cutoff', text: { en: 'The receiver did not answer' } },
    ])
  })

  test('the link breaks on the way', async () => {
    const running = applyForm(sandingRoverForm, sandingRoverForm.read())
    await vi.advanceTimersByTimeAsync(700)
    await disconnectReceiver()
    await vi.advanceTimersByTimeAsync(10_000)
    const result = await running
    expect(result?.text).toMatchObject({ en: expect.stringContaining('connection broke') })
    expect(result?.problems.at(-1)).toMatchObject({ row: 'link', text: { en: 'Not sent' } })
  })
})
