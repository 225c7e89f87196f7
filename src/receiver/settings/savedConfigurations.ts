/*
 * Defines one `RecordStore` for each kind of saved receiver set-up, each with its own list and
 * current id in the settings. `configurationStore` sets the rules they share, and each decoder
 * rebuilds a record from a stored entry, giving defaults to fields that may be missing. Small
 * readers such as `caster` and `dottedRadio` are spread into several decoders, so the same field
 * names recur. The exported profile types are derived from the decoders and change with them.
 * `loadSavedConfigurations` fills all the stores from the settings.
 */
import { deployment } from '../../app/deployment.ts'
import type { RecordReader } from '../../app/recordReader.ts'
import { RecordStore } from '../../app/recordStore.ts'
import type { SavedConfiguration } from './settingsForm.ts'

/** How a receiver reaches the internet by itself, in the words of the stored lists. */
export type ReceiverNetwork = 'WIFI' | 'GPRS'

/** A receiver's or a list's word for its network; all that is no Wi-Fi is the modem. */
export function readReceiverNetwork(text: string): ReceiverNetwork {
  // Surrounding spaces and capitals don't matter: ' wifi ' gives 'WIFI', while an empty text or
  // 'LTE' gives 'GPRS'.
  return text.trim().toUpperCase() === 'WIFI' ? 'WIFI' : 'GPRS'
}

/** One kind of saved configurations. None is current until the receiver has accepted it. */
function configurationStore<R extends SavedConfiguration>(
  prefix: string,
  decode: (json: RecordReader) => R,
  secretFields: (keyof NoInfer<R> & string)[] = [],
): RecordStore<R> {
  // The prefix is part of the stored keys: 'esu_base' gives `esu_base_configs_json` and
  // `esu_base_current_config_id`. Changing it would leave existing lists behind. Fields named in
  // `secretFields` are those that must not stand in clear text in the stored list, so a new
  // password field has to be added there as well as to the decoder.
  return new RecordStore<R>({
    listKey: `${prefix}_configs_json`,
    activeKey: `${prefix}_current_config_id`,
    decode,
    secretFields,
    upsertActivates: 'when-asked',
    // When the current configuration is deleted, no other one takes its place, because the
    // receiver has not accepted another.
    fallbackId: () => '',
  })
}

/**
 * Together with `createdAt` this gives the fields that `SavedConfiguration` demands, so each
 * decoder spreads both.
 */
const head = (json: RecordReader) => ({ id: json.text('id'), name: json.text('name') })
/**
 * The names are those of `Caster`, which lets such a record be handed to `casterOf` as it is. The
 * Apex and Raymand bases store their casters under other names and read them by themselves.
 */
const caster = (json: RecordReader) => ({
  host: json.text('host'),
  port: json.text('port'),
  user: json.text('user'),
  pass: json.text('pass'),
  mountpoint: json.text('mountpoint'),
})
/**
 * Kept apart from the network mode, because the Sanding base stores Wi-Fi fields but no `netMode`.
 */
const wifi = (json: RecordReader) => ({
  wifiSsid: json.text('wifiSsid'),
  wifiPass: json.text('wifiPass'),
})
/**
 * The stored word goes through `readReceiverNetwork`, so a record holds one of its two words,
 * whatever the list contained.
 */
const dottedNetwork = (json: RecordReader) => ({
  netMode: readReceiverNetwork(json.text('netMode')),
  ...wifi(json),
})
const dottedRadio = (json: RecordReader) => ({
  channel: json.integer('channel', 1),
  freq: json.real('freq', 0),
  userFreq: json.flag('userFreq', false),
  protocolCode: json.integer('protocolCode', 0),
  protocolLabel: json.text('protocolLabel'),
})
/**
 * An entry without a time gets 0, which reads as the start of 1970.
 */
const createdAt = (json: RecordReader) => ({ createdAt: json.integer('createdAt', 0) })

/** Bases of dotted-key receivers. Heights and coordinates of 0 stand for none. */
export const esuBaseConfigurations = configurationStore(
  'esu_base',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.text('datalink', 'NETWORK'),
    /** It publishes to the maker's own caster, whose address and login are those of the installation. */
    orvCors: json.isTrue('orvCors'),
    baseId: json.text('baseId'),
    /** "coords" for entered coordinates, else "single". */
    startupMode: json.text('startupMode', 'single'),
    lat: json.real('lat', 0),
    lon: json.real('lon', 0),
    alt: json.real('alt', 0),
    antennaH: json.real('antennaH', 0),
    diffMode: json.text('diffMode', 'RTCM3 MSM'),
    cutoff: json.integer('cutoff', 5),
    pdop: json.real('pdop', 3.5),
    delay: json.integer('delay', 60),
    baseStartup: json.isTrue('baseStartup'),
    recordRaw: json.isTrue('recordRaw'),
    ...caster(json),
    ...dottedNetwork(json),
    ...dottedRadio(json),
    power: json.text('power', 'Low'),
    baud: json.integer('baud', 38400),
    ...createdAt(json),
  }),
  ['pass', 'wifiPass'],
)
export type EsuBaseProfile = (typeof esuBaseConfigurations.records)[number]

/**
 * The caster, network and radio fields are the same as for the base, and so are the secrets. The
 * datalink is read as free text, with no list of permitted words.
 */
export const esuRoverConfigurations = configurationStore(
  'esu_rover',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.text('datalink', 'BLUE'),
    connectMode: json.text('connectMode', 'NTRIP'),
    cutoff: json.integer('cutoff', 5),
    recordRaw: json.isTrue('recordRaw'),
    ...caster(json),
    ...dottedNetwork(json),
    ...dottedRadio(json),
    baud: json.integer('baud', 38400),
    ...createdAt(json),
  }),
  ['pass', 'wifiPass'],
)
export type EsuRoverProfile = (typeof esuRoverConfigurations.records)[number]

/**
 * The decoder has a body of its own because `orvCors` decides where the login comes from.
 */
export const sandingBaseConfigurations = configurationStore(
  'sanding_base',
  (json: RecordReader) => {
    const orvCors = json.isTrue('orvCors')
    // The mount point is split off because it is needed in both cases: as a field of its own and,
    // with the maker's caster, also as the user name.
    const { mountpoint, ...login } = caster(json)
    // With `orvCors` set, a stored host 'other', user 'me' and mount point 'M1' become the
    // installation's host, port '2101' and user 'M1'. The host is looked up when the list is
    // decoded, so the record follows the installation and not the address that was stored.
    return {
      ...head(json),
      datalink: json.text('datalink', 'UHF'),
      orvCors,
      startMode: json.text('startMode', 'MANUAL'),
      diffType: json.text('diffType', 'RTCM32'),
      intervalSec: json.integer('intervalSec', 1),
      pdopLimit: json.real('pdopLimit', 3.5),
      lat: json.real('lat', 0),
      lon: json.real('lon', 0),
      alt: json.real('alt', 0),
      // The maker's caster: its password comes from the installation when the lines are made.
      ...(orvCors
        ? { host: deployment.builtinCasters.orvaneCorsHost, port: '2101', user: mountpoint, pass: '' }
        : login),
      mountpoint,
      ...wifi(json),
      channel: json.integer('channel', 1),
      protocol: json.text('protocol'),
      ...createdAt(json),
    }
  },
  ['pass', 'wifiPass'],
)
export type SandingBaseProfile = (typeof sandingBaseConfigurations.records)[number]

/**
 * There are no Wi-Fi fields here, so the caster's password is the only secret.
 */
export const sandingRoverConfigurations = configurationStore(
  'sanding_rover',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.text('datalink', 'BLUETOOTH'),
    cutoff: json.integer('cutoff', 10),
    recordStatic: json.isTrue('recordStatic'),
    pointName: json.text('pointName'),
    recordIntervalSec: json.integer('recordIntervalSec', 1),
    initImu: json.isTrue('initImu'),
    ...caster(json),
    channel: json.integer('channel', 1),
    protocol: json.text('protocol'),
    ...createdAt(json),
  }),
  ['pass'],
)
export type SandingRoverProfile = (typeof sandingRoverConfigurations.records)[number]

/**
 * No secrets are named because no field is a password. The recording interval is read as a real
 * number, so half a second is possible, whereas the rover's is an integer. `autoRecord` is on when
 * the entry doesn't mention it.
 */
export const sandingStaticConfigurations = configurationStore('sanding_static', (json: RecordReader) => ({
  ...head(json),
  pointName: json.text('pointName'),
  recordIntervalSec: json.real('recordIntervalSec', 1),
  cutoffDeg: json.integer('cutoffDeg', 10),
  pdopLimit: json.real('pdopLimit', 3.5),
  autoRecord: json.flag('autoRecord', true),
  antennaMethod: json.integer('antennaMethod', 16),
  antennaHeightM: json.real('antennaHeightM', 1.8),
  durationEnabled: json.flag('durationEnabled', false),
  durationSec: json.integer('durationSec', 0),
  ...createdAt(json),
}))
export type SandingStaticProfile = (typeof sandingStaticConfigurations.records)[number]

/**
 * The datalink, start-up and radio power are read against fixed lists with a fallback, which also
 * gives them narrow types. The caster's address is called `ip` and its port has a default, so the
 * shared `caster` reader doesn't fit.
 */
export const apexBaseConfigurations = configurationStore(
  'apex_base',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.oneOf(
      'datalink',
      ['deviceInternet', 'internalRadio', 'externalRadio', 'orvGnssCors'],
      'orvGnssCors',
    ),
    startup: json.oneOf('startup', ['singlePoint', 'assignedCoords', 'useCurrent'], 'singlePoint'),
    baseId: json.text('baseId'),
    diffFormat: json.text('diffFormat', 'RTCM32'),
    cutOffAngleDeg: json.integer('cutOffAngleDeg', 10),
    pdop: json.real('pdop', 50),
    lat: json.real('lat', 0),
    lon: json.real('lon', 0),
    alt: json.real('alt', 0),
    recordRaw: json.isTrue('recordRaw'),
    pointName: json.text('pointName', '1234'),
    interval: json.text('interval', '1HZ'),
    ip: json.text('ip'),
    port: json.text('port', '2101'),
    mountpoint: json.text('mountpoint'),
    user: json.text('user'),
    pass: json.text('pass'),
    apnName: json.text('apnName'),
    apnUser: json.text('apnUser'),
    apnPass: json.text('apnPass'),
    ntripCaster: json.isTrue('ntripCaster'),
    radioChannel: json.integer('radioChannel', 1),
    radioProtocolCode: json.integer('radioProtocolCode', 3),
    radioPower: json.oneOf('radioPower', ['high', 'low'], 'low'),
    externalRadioBaud: json.integer('externalRadioBaud', 115200),
    ...createdAt(json),
  }),
  ['pass', 'apnPass'],
)
export type ApexBaseProfile = (typeof apexBaseConfigurations.records)[number]

/** A number or flag that is not set is written as null. */
const orNull = <T>(value: T | undefined): T | null => value ?? null
/**
 * A missing key, null or even the text 'false' counts as true; only the boolean false gives false.
 * This is for switches that are on unless they were turned off.
 */
const isNotFalse = (json: RecordReader, key: string) => json.raw(key) !== false

/**
 * Null marks a value that nobody entered, so a station number or coordinate of 0 stays a real 0.
 * JSON keeps null but drops undefined, which is why `orNull` converts it. `radioBwOpt` has three
 * states: null when absent, else its flag.
 */
export const raymandBaseConfigurations = configurationStore(
  'raymand_base',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.oneOf(
      'datalink',
      ['none', 'internalRadio', 'externalRadio', 'deviceInternet', 'orvaneCors'],
      'none',
    ),
    stationName: json.text('stationName'),
    stationId: orNull(json.integer('stationId')),
    rtcmGen: json.integer('rtcmGen', 3),
    lat: orNull(json.real('lat')),
    lon: orNull(json.real('lon')),
    alt: orNull(json.real('alt')),
    radioTxMhz: orNull(json.real('radioTxMhz')),
    radioProtocol: orNull(json.integer('radioProtocol')),
    radioSpacing: orNull(json.integer('radioSpacing')),
    radioFec: isNotFalse(json, 'radioFec'),
    radioHighPower: isNotFalse(json, 'radioHighPower'),
    radioBwOpt: json.raw('radioBwOpt') == null ? null : json.flag('radioBwOpt', false),
    serialBaud: json.integer('serialBaud', 115200),
    casterHost: json.text('casterHost'),
    casterMount: json.text('casterMount'),
    casterUser: json.text('casterUser'),
    casterPass: json.text('casterPass'),
    ...createdAt(json),
  }),
  ['casterPass'],
)
export type RaymandBaseProfile = (typeof raymandBaseConfigurations.records)[number]

/**
 * Here `fec` and `highPower` are off unless the entry says true, while the similar switches of the
 * base are on unless it says false. Frequencies, protocol and spacing are null when unset.
 */
export const raymandRoverConfigurations = configurationStore(
  'raymand_rover',
  (json: RecordReader) => ({
    ...head(json),
    datalink: json.text('datalink', 'phoneInternet'),
    ...caster(json),
    rxMhz: orNull(json.real('rxMhz')),
    txMhz: orNull(json.real('txMhz')),
    protocol: orNull(json.integer('protocol')),
    spacing: orNull(json.integer('spacing')),
    fec: json.isTrue('fec'),
    repeater: json.isTrue('repeater'),
    highPower: json.isTrue('highPower'),
    ...createdAt(json),
  }),
  ['pass'],
)
export type RaymandRoverProfile = (typeof raymandRoverConfigurations.records)[number]

/** To be called once at start-up. */
export async function loadSavedConfigurations(): Promise<void> {
  // The loads run one after another, and a rejected one ends the function with the later stores
  // still unloaded. A new store needs a line here, or its saved list is not read at start-up.
  await esuRoverConfigurations.load()
  await sandingRoverConfigurations.load()
  await sandingBaseConfigurations.load()
  await raymandRoverConfigurations.load()
  await raymandBaseConfigurations.load()
  await sandingStaticConfigurations.load()
  await esuBaseConfigurations.load()
  await apexBaseConfigurations.load()
}
