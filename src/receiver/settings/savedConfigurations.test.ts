/*
 * Checks the saved-configuration stores through the settings that they read and write. A list is
 * put into the settings as JSON, loaded, and compared with the decoded records. The first test
 * runs the same cycle of load, activate and delete for all the stores in its table; the second
 * covers odd input and the maker's caster.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { deployment } from '../../app/deployment.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import * as stores from './savedConfigurations.ts'

/**
 * This is the deployment object itself, not a copy, so a host assigned in a test is seen by the
 * decoders. It has to be put back after each test.
 */
const makers = deployment.builtinCasters
const host = makers.orvaneCorsHost
beforeEach(useSilentEngine)
afterEach(() => {
  makers.orvaneCorsHost = host
})

const { esuBaseConfigurations, sandingBaseConfigurations, raymandBaseConfigurations } = stores

// Each case gives the settings prefix, the store, its secret fields, and some defaults that a
// record with only an id and a name must receive.
test.each([
  [
    'esu_base',
    stores.esuBaseConfigurations,
    ['pass', 'wifiPass'],
    { datalink: 'NETWORK', cutoff: 5, pdop: 3.5, delay: 60, netMode: 'GPRS' },
  ],
  [
    'esu_rover',
    stores.esuRoverConfigurations,
    ['pass', 'wifiPass'],
    { datalink: 'BLUE', connectMode: 'NTRIP', baud: 38400 },
  ],
  [
    'sanding_base',
    stores.sandingBaseConfigurations,
    ['pass', 'wifiPass'],
    { datalink: 'UHF', startMode: 'MANUAL' },
  ],
  ['sanding_rover', stores.sandingRoverConfigurations, ['pass'], { datalink: 'BLUETOOTH', cutoff: 10 }],
  [
    'sanding_static',
    stores.sandingStaticConfigurations,
    [],
    { autoRecord: true, antennaMethod: 16, antennaHeightM: 1.8 },
  ],
  [
    'apex_base',
    stores.apexBaseConfigurations,
    ['pass', 'apnPass'],
    { datalink: 'orvGnssCors', radioPower: 'low', pdop: 50 },
  ],
  [
    'raymand_base',
    stores.raymandBaseConfigurations,
    ['casterPass'],
    { radioFec: true, lat: null, radioBwOpt: null },
  ],
  [
    'raymand_rover',
    stores.raymandRoverConfigurations,
    ['pass'],
    { datalink: 'phoneInternet', fec: false, rxMhz: null },
  ],
] as const)(
  '%s: defaults, and the same again after a round trip without a clear password',
  async (prefix, store, secrets, defaults) => {
    const clear = Object.fromEntries(secrets.map((field) => [field, `secret of ${field}`]))
    await settingSet(`${prefix}_configs_json`, JSON.stringify([{ id: '1', name: 'Site', ...clear }]))
    await store.load()
    expect(store.records).toMatchObject([{ id: '1', name: 'Site', ...defaults, ...clear }])
    // A snapshot is needed, because the second load could otherwise be compared with the very
    // records it changed.
    const before = structuredClone(store.records)
    // Nothing was saved by the test since the clear list was written, so loading alone must have
    // replaced the clear passwords.
    expect(settingGet(`${prefix}_configs_json`, 'text')).not.toContain('secret of')
    await store.load()
    expect(store.records).toEqual(before)
    // Saved is not in force yet.
    expect(store.activeId).toBe('')
    // The cast is needed because the store's type is a union over the whole table, whose `upsert`
    // accepts no single record type.
    await store.upsert(before[0] as never, true)
    expect(settingGet(`${prefix}_current_config_id`, 'text')).toBe('1')
    await store.delete('1')
    expect(settingGet(`${prefix}_current_config_id`, 'text')).toBe('')
  },
)

test('words of the receiver are read in any case; the maker’s caster brings its address, and leaves no password', async () => {
  makers.orvaneCorsHost = 'cors.example'
  await settingSet('esu_base_configs_json', JSON.stringify([{ id: '1', netMode: 'wifi ', orvCors: 'true' }]))
  await esuBaseConfigurations.load()
  // The word is trimmed and capitalised, but the text 'true' is not the boolean true, so the flag
  // stays false.
  expect(esuBaseConfigurations.records).toMatchObject([{ netMode: 'WIFI', orvCors: false }])
  const own = { id: '2', orvCors: true, mountpoint: 'M1', host: 'other', user: 'me', pass: 'x' }
  await settingSet('sanding_base_configs_json', JSON.stringify([own]))
  await sandingBaseConfigurations.load()
  expect(sandingBaseConfigurations.records).toMatchObject([
    { host: 'cors.example', port: '2101', user: 'M1', pass: '', mountpoint: 'M1' },
  ])
  await settingSet(
    'raymand_base_configs_json',
    JSON.stringify([{ id: '3', radioFec: 'false', stationId: 7.9 }]),
  )
  await raymandBaseConfigurations.load()
  // Only the boolean false switches `radioFec` off, so the text 'false' leaves it on. The station
  // number 7.9 loses its fraction.
  expect(raymandBaseConfigurations.records).toMatchObject([{ radioFec: true, stationId: 7 }])
})
