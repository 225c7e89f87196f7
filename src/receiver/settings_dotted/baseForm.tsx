/*
 * Defines the form that turns a dotted-key receiver into a base: its values, rows, checks,
 * commands and saved configurations. `readBaseValues` merges what this device stored with what the
 * receiver reports, and `baseSections` builds the rows from the current values. `baseProblem` and
 * the confirmation stand before `dottedBaseCommands`, which makes the lines to send. `link` steers
 * nearly all of it: two links share the receiver's word `NETWORK` and differ only in the caster,
 * so code that goes back from the word needs a flag as well. The built-in caster's password is
 * kept out of saved records.
 */
import { deployment } from '../../app/deployment.ts'
import { fixedText } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { hostProblem, mountpointProblem, portProblem } from '../../corrections/casterAddress.ts'
import { deviceStateText, liveValue } from '../link/liveData.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { integerField } from '../protocols/fields.ts'
import type { AntennaRecord } from '../protocols/records.ts'
import { confirmBasePlace, storedBasePlace } from '../settings/basePlace.ts'
import { basePlaceSection } from '../settings/basePlaceSection.tsx'
import { networkRows, networkTexts } from '../settings/networkRows.ts'
import { radioFrequency, radioProtocolLabel, radioRows } from '../settings/radioRows.ts'
import { type EsuBaseProfile, esuBaseConfigurations } from '../settings/savedConfigurations.ts'
import type { FormControl, RowProblem, Section, SettingsForm } from '../settings/settingsForm.ts'
import {
  buildDefaultConfigName,
  knowsMakersCaster,
  makersCasterProblem,
  shareBaseMountPoint,
} from '../settings/sharedBase.ts'
import { inFlag, inInteger, inOptionalReal, inReal, inText, storedValues } from '../settings/storedValues.ts'
import {
  type BaseLink,
  baseCaster,
  baseLinkCode,
  baseLinkCodes,
  baseLinkOf,
  correctionFormats,
  type DottedBaseValues,
  dottedBaseCommands,
} from './baseCommands.ts'
import {
  dottedValue,
  networkQuestions,
  receiverSimNotice,
  withReceiverWifi,
  withReportedNetwork,
} from './dottedReceiver.ts'
import {
  asIs,
  baudRow,
  commonFields,
  cutoffRow,
  datalinkTexts,
  frequencyTableQuestion,
  ownFrequencyProblem,
  rawDataRows,
  readRadioProtocol,
  rememberRadioProtocol,
  reportedFrequencyTable,
  savedRadio,
} from './dottedRows.ts'
import { settingLines } from './settingLines.ts'

/**
 * The `Record` type makes the compiler demand a text as soon as `baseLinkCodes` gains a link.
 * Texts listed after the spread win over those from `datalinkTexts`.
 */
export const baseLinkTexts: Record<BaseLink, Text> = {
  orvaneCors: tr('ORVANE Internet CORS', 'بیس اینترنتی ORVANE'),
  ...datalinkTexts,
  bluetooth: tr('Bluetooth', 'بلوتوث'),
  wifi: tr('WIFI', 'وای‌فای'),
}

/**
 * `baseLinkOf` hands back a word it does not know unchanged, and this shows it as it is, so an
 * unfamiliar link still has a title.
 */
export function baseLinkText(link: string): Text {
  return baseLinkTexts[link as BaseLink] ?? link
}

/**
 * The first argument is the key in the storage, so renaming one loses what users have saved under
 * it. The second is the value used until something is stored, and a list after it names the
 * accepted words. `antennaH` has no default: a height not yet entered must stay different from 0,
 * as `placeSection` relies on that.
 */
const stored = storedValues({
  ...commonFields,
  baseId: inText('esu_base_id', ''),
  startup: inText<'single' | 'coords'>('esu_base_startup_mode', 'single', ['single', 'coords']),
  diffMode: inText('esu_base_diff_mode', 'RTCM3 MSM', Object.keys(correctionFormats)),
  pdop: inReal('esu_base_pdop', 3.5),
  delay: inInteger('esu_base_delay_start', 60),
  baseStartup: inFlag('esu_base_startup_enable'),
  power: inText('esu_base_radio_power', 'Low', ['Low', 'Middle', 'High']),
  lat: inOptionalReal('esu_base_lat'),
  lon: inOptionalReal('esu_base_lon'),
  alt: inOptionalReal('esu_base_alt'),
  antennaH: inOptionalReal('esu_base_antenna_h'),
  host: inText('esu_base_cors_host', ''),
  port: inText('esu_base_cors_port', '2101'),
  mountpoint: inText('esu_base_cors_mountpoint', ''),
  pass: inText('esu_base_cors_pass', ''),
  netMode: inText<'WIFI' | 'GPRS'>('esu_base_net_mode', 'GPRS', ['WIFI', 'GPRS']),
  wifiSsid: inText('esu_base_wifi_ssid', ''),
  wifiPass: inText('esu_base_wifi_pass', ''),
})

/**
 * The order of the spreads matters, because later ones win. The receiver's caster comes after the
 * stored values and replaces them when no host is stored or the receiver already works as a base;
 * with a stored host and a receiver in rover mode, the stored caster stays. Serial number and
 * channel table come last and are always the receiver's own.
 */
function readBaseValues(): DottedBaseValues {
  const values = withReportedNetwork(stored.read())
  const { lat = 0, lon = 0, alt = 0 } = values
  return {
    link: 'internalRadio',
    ...values,
    protocolCode: readRadioProtocol(),
    ...storedBasePlace(lat, lon, alt),
    // A rover's caster is another one: it is only a first guess.
    ...(values.host === '' || normaliseWorkMode(dottedValue('DEVICE.SYS_MODE')) === 'BASE'
      ? reportedCaster(values)
      : {}),
    serial: deviceStateText('device_serial').trim(),
    reportedTable: reportedFrequencyTable(),
  }
}

/** The caster that the receiver has; the maker's own is none that the user may see or keep. */
function reportedCaster(known: Pick<DottedBaseValues, 'host' | 'pass'>): Partial<DottedBaseValues> {
  const host = dottedValue('NETWORK.ADDR').trim()
  // An empty object changes nothing when it is spread, so the stored caster survives in both
  // cases.
  if (host === '' || host === deployment.builtinCasters.orvaneCorsHost) return {}
  // The login has the form that `casterCommands` writes, mount point, `|`, password. It is cut at
  // the first `|` only: `M1|a|b` gives the password `a|b`, and a login without `|` gives an empty
  // one.
  const login = dottedValue('NETWORK.MOUNTPOINTUSERPASS')
  const pass = login.includes('|') ? login.slice(login.indexOf('|') + 1) : ''
  // The stored password fills the gap only for the same host, so the password of one caster is
  // never paired with the address of another.
  return {
    host,
    port: dottedValue('NETWORK.PORT').trim() || '2101',
    mountpoint: dottedValue('NETWORK.MOUNTPOINT_BASE').trim(),
    // Some receivers keep it to themselves.
    pass: pass === '' && host === known.host ? known.pass : pass,
  }
}

/**
 * True for both `orvaneCors` and `deviceInternet`, since both have the code `NETWORK`.
 */
const usesCaster = ({ link }: { link: string }) => baseLinkCode(link) === 'NETWORK'

export const dottedBaseForm: SettingsForm<DottedBaseValues, EsuBaseProfile> = {
  family: 'dotted',
  sends: 'all',
  closesWhenDone: true,
  title: ({ link }) => baseLinkText(link),
  // Asks only for what the rows of the chosen link show: network values for a link with a caster,
  // the channel table for the internal radio, and nothing for the others.
  questions: (values) => [
    ...(usesCaster(values) ? networkQuestions : []),
    ...(values.link === 'internalRadio' ? [frequencyTableQuestion] : []),
  ],
  read: readBaseValues,
  sections: baseSections,
  check: baseProblem,
  // A single-point start passes without asking. Entered coordinates are confirmed first, because
  // the base will send them as its position.
  confirm: async (values) => values.startup !== 'coords' || confirmBasePlace(values),
  commands: (values) => settingLines(dottedBaseCommands(values)),
  vitalText: tr('The base was not started', 'بیس شروع نشد'),
  doneText: baseDoneText,
  async remember(values) {
    // Of the other links, the caster is not on the page: the user has never seen it.
    const { host, port, mountpoint, pass } = values.link === 'deviceInternet' ? values : stored.read()
    // The four caster fields must follow the spread. `values` can carry a caster that
    // `readBaseValues` took from the receiver, and for a radio link, for instance, it would
    // otherwise overwrite the one the user once typed.
    await stored.write({ ...values, host, port, mountpoint, pass })
    // The protocol is saved separately because `readBaseValues` takes it from `readRadioProtocol`,
    // not from the stored fields.
    await rememberRadioProtocol(values)
  },
  configurations: {
    store: esuBaseConfigurations,
    defaultName: ({ link }) =>
      buildDefaultConfigName('Base', link === 'orvaneCors' ? 'ORVANE CORS' : baseLinkText(link)),
    // The record keeps the receiver's word, which is `NETWORK` for two links, and `orvCors` tells
    // them apart again: `NETWORK` with true comes back as `orvaneCors`, with false as
    // `deviceInternet`. Numbers that were not entered are saved as 0.
    toRecord(values, { id, name, createdAt }) {
      const { link, netMode, wifiSsid, wifiPass } = values
      // `baseCaster` has already put the serial number in place of an empty mount point, so the
      // record holds the one really used. For other links the fields are blanked, or a caster
      // merely reported by the receiver would be saved along.
      const caster = usesCaster(values)
        ? baseCaster(values)
        : { host: '', port: '', mountpoint: '', pass: '' }
      // The Wi-Fi name and password are saved only when the caster is reached through Wi-Fi.
      const viaWifi = usesCaster(values) && netMode === 'WIFI'
      // `user` repeats the mount point, as a base logs in under that name. The built-in password
      // is blanked here; `baseCaster` takes it from the deployment whenever commands are made.
      return {
        id,
        name,
        datalink: baseLinkCode(link),
        orvCors: link === 'orvaneCors',
        baseId: values.baseId,
        startupMode: values.startup,
        lat: values.lat ?? 0,
        lon: values.lon ?? 0,
        alt: values.alt ?? 0,
        antennaH: values.antennaH ?? 0,
        diffMode: values.diffMode,
        cutoff: values.cutoff,
        pdop: values.pdop,
        delay: values.delay,
        baseStartup: values.baseStartup,
        recordRaw: values.recordRaw,
        host: caster.host,
        port: caster.port,
        user: caster.mountpoint,
        pass: link === 'orvaneCors' ? '' : caster.pass,
        mountpoint: caster.mountpoint,
        netMode,
        wifiSsid: viaWifi ? wifiSsid : '',
        wifiPass: viaWifi ? wifiPass : '',
        channel: values.channel,
        freq: radioFrequency(values),
        userFreq: values.userFreq,
        protocolCode: values.protocolCode,
        protocolLabel: radioProtocolLabel(values.protocolCode),
        power: values.power,
        baud: values.baud,
        createdAt,
      }
    },
    // Where the record has nothing to say, keys are left out instead of set to empty: the caster
    // for links other than `deviceInternet`, and the Wi-Fi login when no SSID was saved. Spread
    // over other values, the result leaves those fields alone. The antenna height of a
    // single-point record is explicitly undefined instead, since its saved 0 may only mean that
    // none was entered.
    fromRecord(record) {
      const link = baseLinkOf(record.datalink, record.orvCors)
      const { host, port, mountpoint, pass, wifiSsid, wifiPass } = record
      // Any word other than `coords` counts as a single-point start, so a strange one cannot bring
      // in a fixed position.
      const startup = record.startupMode === 'coords' ? 'coords' : 'single'
      return {
        link,
        startup,
        baseId: record.baseId,
        ...storedBasePlace(record.lat, record.lon, record.alt),
        antennaH: startup === 'coords' ? record.antennaH : undefined,
        diffMode: record.diffMode,
        cutoff: record.cutoff,
        pdop: record.pdop,
        delay: record.delay,
        baseStartup: record.baseStartup,
        recordRaw: record.recordRaw,
        netMode: record.netMode,
        ...savedRadio(record),
        power: record.power,
        baud: record.baud,
        ...(link === 'deviceInternet' ? { host, port, mountpoint, pass } : {}),
        ...(wifiSsid === '' ? {} : { wifiSsid, wifiPass }),
      }
    },
    summary: baseSummary,
    correct: withReceiverWifi,
    // At the maker's caster each receiver has its own mount point.
    learned: ['wifiSsid', 'wifiPass', 'mountpoint', 'user'],
  },
}

/**
 * The commands end by asking for `DEVICE.RTK.STATUS`, and this reads the value then known. Status
 * 602 wins over the delay. Otherwise a delay of 0 says that the base has not started yet, while
 * one of 60 announces the start after 60 s.
 */
function baseDoneText(values: DottedBaseValues): Text {
  const status = integerField(dottedValue('DEVICE.RTK.STATUS'))
  const started =
    status === 602
      ? tr('The base is running', 'بیس در حال کار است')
      : values.delay === 0
        ? tr('Settings applied. The base has not started yet.', 'تنظیمات اعمال شد. بیس هنوز شروع نشده است.')
        : tr(
            `Settings applied. The base starts after its delay of ${values.delay} s.`,
            `تنظیمات اعمال شد. بیس پس از ${values.delay} ثانیه تأخیر شروع می‌شود.`,
          )
  // The network name is added only when the corrections go out over Wi-Fi; an empty SSID adds
  // nothing either.
  const network = usesCaster(values) && values.netMode === 'WIFI' ? values.wifiSsid : ''
  return network === '' ? started : joinTexts(started, tr(' Wi-Fi: ', ' وای‌فای: '), network)
}

/**
 * Returns the first problem with the row it belongs to, or undefined when the settings may be
 * sent. A missing host or port is not tested here, as those rows carry their own `required` text.
 */
function baseProblem(values: DottedBaseValues): RowProblem | undefined {
  const { link, serial } = values
  if (link === 'orvaneCors') {
    // At this caster the serial number is the mount point, so it is what has to be checked.
    const text = makersCasterProblem(serial)
    if (text !== undefined) return { row: 'link', text }
  }
  // `baseCaster` falls back to the serial number, so this fails only when both are empty: a blank
  // field with serial `12345` passes.
  if (link === 'deviceInternet' && baseCaster(values).mountpoint === '') {
    return { row: 'mountpoint', text: tr('Enter a mount point', 'مانت‌پوینت را وارد کنید') }
  }
  // The own frequency is sent for the internal radio alone, so a bad one does not block another
  // link.
  return link === 'internalRadio' ? ownFrequencyProblem(values) : undefined
}

function baseSections(
  values: DottedBaseValues,
  control: FormControl<DottedBaseValues>,
): (Section<DottedBaseValues> | false)[] {
  // The list is made from the current values, so changing `startup` or `link` changes which
  // sections follow; `false` stands for one that is not shown. The built-in caster is among the
  // links only if `knowsMakersCaster` allows it.
  return [
    {
      rows: [
        { kind: 'value', key: 'mode', title: tr('Work mode', 'حالت کاری'), value: tr('Base', 'بیس') },
        { kind: 'text', key: 'baseId', title: tr('Base ID', 'شناسه بیس') },
        {
          kind: 'choice',
          key: 'startup',
          title: tr('Start up mode', 'روش شروع'),
          choices: ['single', 'coords'],
          label: (startup) => startupTexts[startup],
        },
        {
          kind: 'choice',
          key: 'diffMode',
          title: tr('Diff mode', 'قالب تصحیحات'),
          choices: Object.keys(correctionFormats),
          label: asIs,
        },
        cutoffRow,
        {
          kind: 'choice',
          key: 'pdop',
          title: tr('PDOP limit', 'حد PDOP'),
          choices: [2, 2.5, 3, 3.5, 4, 6],
          // Shows 2 as `2.0`; the command sends two decimals, `2.00`.
          label: (limit) => limit.toFixed(1),
        },
        {
          kind: 'choice',
          key: 'delay',
          title: tr('Delay Start (s)', 'تأخیر شروع (ثانیه)'),
          choices: [0, 5, 10, 30, 60, 120, 300],
          label: String,
        },
        {
          kind: 'switch',
          key: 'baseStartup',
          title: tr('Base startup', 'شروع خودکار بیس'),
          subtitle:
            values.startup === 'coords'
              ? tr(
                  'Starts as a base whenever it is switched on, with these coordinates wherever it stands',
                  'با هر روشن شدن به‌عنوان بیس شروع می‌کند، با همین مختصات، هر جا که باشد',
                )
              : tr('Starts as a base whenever it is switched on', 'با هر روشن شدن، به‌عنوان بیس شروع می‌کند'),
        },
        ...rawDataRows(values),
      ],
    },
    values.startup === 'coords' && placeSection(values, control),
    {
      rows: [
        {
          kind: 'choice',
          key: 'link',
          title: tr('Data link', 'لینک داده'),
          choices: Object.keys(baseLinkCodes).filter((link) => link !== 'orvaneCors' || knowsMakersCaster()),
          label: baseLinkText,
        },
      ],
    },
    ...linkSections(values, control),
  ]
}

/**
 * Constants below the form object are read only inside functions, which run after the module has
 * loaded. Used directly in that object, they would throw while it loads.
 */
const startupTexts = {
  single: tr('Single Point', 'تک‌نقطه‌ای'),
  coords: tr('Input Base Coordinates', 'ورود مختصات بیس'),
}

function placeSection(
  values: DottedBaseValues,
  control: FormControl<DottedBaseValues>,
): Section<DottedBaseValues> {
  const { alt, antennaH } = values
  const antenna = liveValue('device_antenna_mm') as AntennaRecord | ''
  // Without an antenna record the empty string passes through and the hint is left out. With one,
  // lower and upper offset are added: 40.2 and 25.1 give `65.3`.
  const offsetMm = antenna && (antenna.lowerOffsetMm + antenna.upperOffsetMm).toFixed(1)
  return basePlaceSection(values, control, {
    more: [
      {
        kind: 'number',
        key: 'antennaH',
        title: tr('Antenna height', 'ارتفاع آنتن'),
        subtitle: joinTexts(
          tr('From the point to the phase centre of the antenna', 'از نقطه تا مرکز فاز آنتن'),
          offsetMm === ''
            ? ''
            : tr(
                `, which lies ${offsetMm} mm above the bottom of this receiver`,
                ` که \u2066${offsetMm} mm\u2069 بالاتر از کف این گیرنده است`,
              ),
        ),
        decimals: 4,
        unit: 'm',
        min: 0,
        max: 100,
        required: tr('Enter the antenna height', 'ارتفاع آنتن را وارد کنید'),
      },
    ],
    note:
      alt === undefined || antennaH === undefined
        ? undefined
        : tr(
            `The base sends ${fixedText(alt + antennaH, 4)} m as the height of its antenna.`,
            `بیس مقدار \u2066${fixedText(alt + antennaH, 4)} m\u2069 را به‌عنوان ارتفاع آنتن خود می‌فرستد.`,
          ),
  })
}

function linkSections(
  values: DottedBaseValues,
  control: FormControl<DottedBaseValues>,
): (Section<DottedBaseValues> | false)[] {
  const { link, serial, mountpoint } = values
  // Shared by the two links that reach a caster. The SIM notice belongs to GPRS only, as Wi-Fi
  // does without the card.
  const network: Section<DottedBaseValues> = {
    title: tr('Network', 'شبکه'),
    notice: values.netMode === 'GPRS' ? receiverSimNotice(simAdvice) : undefined,
    rows: networkRows(values),
  }
  switch (link) {
    case 'wifi':
      return [
        {
          notice: {
            text: tr(
              'The base broadcasts its corrections over WIFI.',
              'بیس تصحیحات خود را از طریق وای‌فای پخش می‌کند.',
            ),
          },
        },
      ]
    case 'bluetooth':
      return [
        {
          notice: {
            text: tr(
              'The base outputs its corrections over the Bluetooth link to a connected device.',
              'بیس تصحیحات خود را از طریق بلوتوث به دستگاه متصل می‌فرستد.',
            ),
          },
        },
      ]
    // `radioRows` gets the same table question that the form asks for this link.
    case 'internalRadio':
      return [
        {
          title: datalinkTexts.internalRadio,
          rows: [
            ...radioRows(values, control, frequencyTableQuestion),
            {
              kind: 'choice',
              key: 'power',
              title: tr('Power', 'توان'),
              choices: ['Low', 'Middle', 'High'],
              // A power word outside the three choices, as a saved record may hold, is shown as it
              // stands.
              label: (power) => powerTexts[power] ?? power,
            },
          ],
          note: tr(
            'Note: at Low power (500 mW & below) the RTK range is reduced.',
            'توجه: در توان کم (۵۰۰ میلی‌وات و کمتر) برد RTK کاهش می‌یابد.',
          ),
        },
      ]
    case 'externalRadio':
      return [{ rows: [baudRow] }]
    // No user name is asked for, since it is the mount point. Mount point and password both name
    // `|` as separator because `casterCommands` joins them with it into one login.
    case 'deviceInternet':
      return [
        {
          title: tr('CORS Settings', 'تنظیمات CORS'),
          rows: [
            {
              kind: 'text',
              key: 'host',
              title: tr('Host', 'هاست'),
              keyboard: 'url',
              required: casterMissing,
              check: hostProblem,
            },
            {
              kind: 'text',
              key: 'port',
              title: tr('Port', 'پورت'),
              keyboard: 'numeric',
              required: casterMissing,
              check: portProblem,
            },
            {
              kind: 'text',
              key: 'mountpoint',
              title: tr('Mount point', 'مانت‌پوینت'),
              subtitle:
                mountpoint.trim() === '' && serial !== ''
                  ? tr(
                      `Defaults to the receiver serial number ${serial}`,
                      `پیش‌فرض: شماره سریال گیرنده \u2066${serial}\u2069`,
                    )
                  : undefined,
              separators: '|',
              check: mountpointProblem,
            },
            {
              kind: 'text',
              key: 'pass',
              title: tr('Password', 'رمز عبور'),
              isPassword: true,
              separators: '|',
            },
          ],
        },
        network,
      ]
    case 'orvaneCors': {
      // The mount point is offered for sharing only while the receiver reports base mode and its
      // serial number is known. Until then the row is `false` and the notice tells the user to
      // apply first.
      const isOnAir = normaliseWorkMode(deviceStateText('device_work_mode')) === 'BASE' && serial !== ''
      return [
        isOnAir && {
          rows: [
            {
              kind: 'value',
              key: 'mountpoint',
              title: tr('Mount point', 'مانت‌پوینت'),
              subtitle: tr('Share this with the rover user.', 'این را در اختیار کاربر روور بگذارید.'),
              value: serial,
              onTap: () => void shareBaseMountPoint(serial),
            },
          ],
        },
        network,
        { notice: { text: isOnAir ? publishesText : publishesLaterText } },
      ]
    }
    // A word that the app does not know has no settings here, yet `baseLinkCode` still sends it
    // unchanged.
    default:
      return []
  }
}

const powerTexts: Record<string, Text> = {
  Low: tr('Low', 'کم'),
  Middle: tr('Middle', 'متوسط'),
  High: tr('High', 'زیاد'),
}
const casterMissing = tr(
  'Set the CORS server (host and port) first.',
  'ابتدا سرور CORS (هاست و پورت) را تنظیم کنید.',
)
const simAdvice = tr(
  "Check the SIM card in the receiver's slot, or switch this row to WIFI Client.",
  'سیم‌کارت داخل شیار گیرنده را بررسی کنید، یا این گزینه را به «اتصال به وای‌فای» تغییر دهید.',
)
const publishesText = tr(
  'Server, port and login are built in. This base publishes under its serial number; a rover subscribes to that same number as its mount point.',
  'سرور، پورت و اطلاعات ورود از پیش تعریف شده است. این بیس با شماره سریال خود منتشر می‌کند و روور همان شماره را به‌عنوان مانت‌پوینت وارد می‌کند.',
)
const publishesLaterText = tr(
  'Server, port and login are built in — there is nothing to fill in. Tap Apply to start the base; the mount point to share appears here once it is on air.',
  'سرور، پورت و اطلاعات ورود از پیش تعریف شده است و چیزی برای پر کردن نیست. برای شروع بیس «اعمال» را بزنید؛ پس از شروع، مانت‌پوینت همین‌جا نشان داده می‌شود.',
)

/**
 * Works from the record alone, so a saved configuration can be described without asking the
 * receiver.
 */
function baseSummary(record: EsuBaseProfile): [Text, Text][] {
  const { datalink, orvCors, netMode, freq } = record
  const link = baseLinkOf(datalink, orvCors)
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), tr('Base', 'بیس')],
    [tr('Data link', 'لینک داده'), baseLinkText(link)],
    [tr('Diff mode', 'قالب تصحیحات'), record.diffMode],
    [tr('Start up', 'شروع'), startupTexts[record.startupMode === 'coords' ? 'coords' : 'single']],
  ]
  // For the built-in caster only the mount point is shown, not its host or port.
  if (link === 'orvaneCors') rows.push([tr('Mount point', 'مانت‌پوینت'), record.mountpoint])
  if (link === 'deviceInternet') {
    rows.push(
      ['IP', record.host],
      [tr('Port', 'پورت'), record.port],
      [tr('Base AP', 'نقطه دسترسی'), record.mountpoint],
    )
  }
  // Testing the code instead of the link covers both links with a caster. The SSID needs the inner
  // test because `toRecord` blanks it for GPRS.
  if (baseLinkCode(link) === 'NETWORK') {
    rows.push([tr('Network', 'شبکه'), networkTexts[netMode]])
    if (netMode === 'WIFI') rows.push([tr('WIFI SSID', 'نام وای‌فای'), record.wifiSsid])
  }
  // A saved frequency of 0 means none and is left blank; others get three decimals, so 433.5 reads
  // `433.500`.
  if (link === 'internalRadio') {
    rows.push(
      [tr('Channel', 'کانال'), String(record.channel)],
      [tr('Frequency', 'فرکانس'), freq === 0 ? '' : freq.toFixed(3)],
      [tr('Protocol', 'پروتکل'), record.protocolLabel],
      [tr('Power', 'توان'), powerTexts[record.power] ?? record.power],
    )
  }
  if (link === 'externalRadio') rows.push([tr('Baud Rate', 'نرخ باود'), String(record.baud)])
  return rows
}
