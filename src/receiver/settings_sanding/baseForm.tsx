/*
 * Defines the form that sets a SANDING receiver up as a base, and how such a set-up is remembered,
 * saved and summarised. `readBaseValues` takes the last set-up first, then what the receiver
 * reports, then a default. `baseSections` and `linkSections` choose the rows by start mode and
 * link, and `sandingBaseCommands` makes the lines. The link `orvaneCors` is a case of its own
 * throughout: the receiver knows it as WIFI, so records carry the flag `orvCors` to tell the two
 * apart, and its start mode is replaced by SINGLE.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { deviceStateText } from '../link/liveData.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { confirmBasePlace, storedBasePlace } from '../settings/basePlace.ts'
import { basePlaceSection } from '../settings/basePlaceSection.tsx'
import { wifiRows } from '../settings/networkRows.ts'
import { noCaster } from '../settings/roverCaster.ts'
import { type SandingBaseProfile, sandingBaseConfigurations } from '../settings/savedConfigurations.ts'
import type { FormControl, Section, SettingsForm } from '../settings/settingsForm.ts'
import {
  buildDefaultConfigName,
  knowsMakersCaster,
  makersCasterProblem,
  shareBaseMountPoint,
} from '../settings/sharedBase.ts'
import {
  inOptionalInteger,
  inOptionalReal,
  inOptionalText,
  inText,
  storedValues,
} from '../settings/storedValues.ts'
import {
  baseLinkCode,
  baseLinkCodes,
  makersCaster,
  type SandingBaseValues,
  sandingBaseCommands,
  sentStartMode,
} from './baseCommands.ts'
import { sandingList, sandingValue } from './sandingReceiver.ts'
import {
  asIs,
  datalinkText,
  radioModuleRows,
  radioQuestions,
  radioRows,
  reportedChannel,
  reportedRadio,
  secondChoices,
  settingLines,
} from './sandingRows.ts'

/**
 * These lists are the choices on the page and also the filter in `readBaseValues`: a stored or
 * reported value that is missing here is replaced by the default.
 */
const startModes = ['MANUAL', 'SINGLE', 'REPEAT', 'SMART']
/**
 * A reported limit of 4.5 is not in the list, so the form would open with 3.5.
 */
const pdopLimits = [2, 2.5, 3, 3.5, 4, 5, 6]
/**
 * Lower case, which is why the receiver's word is lowered before it is looked up.
 */
const powers = ['low', 'mid', 'high']
const airBauds = [4800, 9600, 19200]

/**
 * `datalinkText` goes by the receiver's words, and there the maker's caster is plain WIFI, so its
 * name has to be given here.
 */
export function baseLinkText(link: string): Text {
  return link === 'orvaneCors' ? tr('ORVANE Internet CORS', 'بیس اینترنتی ORVANE') : datalinkText(link)
}

/**
 * The optional entries are undefined until something was stored, which lets `??` pass on to the
 * receiver's value. The protocol is an empty string instead and needs `||`. The link is not kept
 * here.
 */
const stored = storedValues({
  startMode: inOptionalText('sanding_base_start_mode'),
  diffType: inOptionalText('sanding_base_diff_type'),
  interval: inOptionalInteger('sanding_base_interval'),
  pdop: inOptionalReal('sanding_base_pdop'),
  lat: inOptionalReal('sanding_base_lat'),
  lon: inOptionalReal('sanding_base_lon'),
  alt: inOptionalReal('sanding_base_alt'),
  channel: inOptionalInteger('sanding_base_radio_channel'),
  protocol: inText('sanding_base_radio_protocol', ''),
  power: inOptionalText('sanding_base_radio_power'),
  airBaud: inOptionalInteger('sanding_base_radio_air_baud'),
  wifiSsid: inText('sanding_base_wifi_ssid', ''),
  wifiPass: inText('sanding_base_wifi_pass', ''),
})

/** The last set-up goes before what the receiver holds. */
function readBaseValues(): SandingBaseValues {
  const values = stored.read()
  // Three zeros stand for no place, the same convention by which `toRecord` writes a missing place
  // and `baseSummary` leaves it out.
  const { lat = 0, lon = 0, alt = 0 } = values
  // The two formats stand in until the receiver has told its own. The first of the list is also
  // the default, so the chosen format is one that the row offers.
  const formats = sandingList('GNSS.AVAILABLE_DIFFTYPE', ['RTCM30', 'RTCM32'])
  const radio = reportedRadio()
  return {
    link: 'UHF',
    startMode: oneOf(startModes, values.startMode ?? sandingValue('GNSS.BASE.START_MODE'), 'MANUAL'),
    diffType: oneOf(formats, values.diffType ?? sandingValue('GNSS.BASE.DIFFTYPE'), formats[0]),
    formats,
    interval: oneOf(secondChoices, values.interval ?? integerField(sandingValue('GNSS.BASE.INTERVAL')), 1),
    pdop: oneOf(pdopLimits, values.pdop ?? realField(sandingValue('GNSS.BASE.PDOP')), 3.5),
    ...storedBasePlace(lat, lon, alt),
    channel: values.channel ?? reportedChannel(),
    protocol: values.protocol || sandingValue('UHF.PROTOCOL') || radio.protocols[0],
    radio,
    power: oneOf(powers, values.power ?? sandingValue('UHF.POWER').toLowerCase(), 'low'),
    airBaud: oneOf(airBauds, values.airBaud ?? integerField(sandingValue('UHF.BAUDRATE.AIR')), 19200),
    wifiSsid: values.wifiSsid,
    wifiPass: values.wifiPass,
    serial: deviceStateText('device_serial').trim(),
  }
}

/**
 * Guards the choice rows against values they do not offer. An air baud of 9600 is kept, while
 * 115200 or undefined becomes the fallback, 19200.
 */
function oneOf<T>(choices: readonly T[], value: T | undefined, fallback: T): T {
  return value !== undefined && choices.includes(value) ? value : fallback
}

/** The base form of SANDING receivers. */
export const sandingBaseForm: SettingsForm<SandingBaseValues, SandingBaseProfile> = {
  family: 'sanding',
  sends: 'all',
  closesWhenDone: true,
  title: ({ link }) => baseLinkText(link),
  // Depends on the chosen link: the radio is asked about when the base sends over UHF and is left
  // alone otherwise.
  questions: ({ link }) => ['GET,GNSS.AVAILABLE_DIFFTYPE', ...(link === 'UHF' ? radioQuestions : [])],
  read: readBaseValues,
  sections: baseSections,
  // Concerns the maker's caster alone, where the serial number serves as user and mount point. The
  // problem is shown at the link row, where another link can be chosen instead.
  check({ link, serial }) {
    const text = link === 'orvaneCors' ? makersCasterProblem(serial) : undefined
    return text === undefined ? undefined : { row: 'link', text }
  },
  // The question about the position follows a yes to the change of mode; a no to either one stops
  // the set-up.
  confirm: async (values) => (await confirmBaseMode()) && (await confirmPosition(values)),
  commands: (values) => settingLines(sandingBaseCommands(values)),
  vitalText: tr('The base was not set up', 'بیس تنظیم نشد'),
  // The command lines end with questions about the state and hold no START_BASE, so the operator
  // is sent on to the start button.
  doneText: () =>
    tr('Base configured — press Start to transmit', 'بیس تنظیم شد — برای ارسال «شروع» را بزنید'),
  remember(values) {
    // Of the other links, the radio is not on the page: nobody has chosen its channel.
    const { channel, protocol, power, airBaud } = values.link === 'UHF' ? values : stored.read()
    // The order matters: the four radio fields come after the spread and replace those in
    // `values`. After a set-up over EXT, the channel last chosen for UHF is thus written back
    // unchanged.
    return stored.write({ ...values, channel, protocol, power, airBaud })
  },
  configurations: {
    store: sandingBaseConfigurations,
    defaultName: ({ link }) => buildDefaultConfigName('Base', baseLinkText(link)),
    // Stores the start mode that is sent, not the one chosen: a record for the maker's caster says
    // SINGLE even if REPEAT was picked under another link. Missing coordinates become zeros. Power
    // and air baud are not part of a record.
    toRecord(values, { id, name, createdAt }) {
      const isMakers = values.link === 'orvaneCors'
      const { wifiSsid, wifiPass, serial } = values
      return {
        id,
        name,
        datalink: baseLinkCode(values.link),
        orvCors: isMakers,
        startMode: sentStartMode(values),
        diffType: values.diffType,
        intervalSec: values.interval,
        pdopLimit: values.pdop,
        lat: values.lat ?? 0,
        lon: values.lon ?? 0,
        alt: values.alt ?? 0,
        // Its password comes with the installation.
        ...(isMakers ? { ...makersCaster(serial), pass: '' } : noCaster),
        ...(isMakers ? { wifiSsid, wifiPass } : { wifiSsid: '', wifiPass: '' }),
        channel: values.channel,
        protocol: values.protocol,
        createdAt,
      }
    },
    // The flag goes before `datalink`, which is WIFI for the maker's caster too. An empty Wi-Fi
    // name leaves both Wi-Fi fields out, so the result does not claim that they are empty.
    fromRecord(record) {
      const { wifiSsid, wifiPass } = record
      return {
        link: record.orvCors ? 'orvaneCors' : record.datalink,
        startMode: record.startMode,
        diffType: record.diffType,
        interval: record.intervalSec,
        pdop: record.pdopLimit,
        ...storedBasePlace(record.lat, record.lon, record.alt),
        channel: record.channel,
        protocol: record.protocol,
        ...(wifiSsid === '' ? {} : { wifiSsid, wifiPass }),
      }
    },
    summary: baseSummary,
    // At the maker's caster each receiver has its own mount point.
    learned: ['mountpoint', 'user'],
  },
}

function confirmBaseMode(): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Switch to Base mode?', 'به حالت بیس برود؟'),
    text: tr(
      'The receiver will stop working as a rover and be set up to broadcast corrections.\n\nApplying only configures it — press Start on the Base screen to begin transmitting.',
      'گیرنده دیگر به‌عنوان روور کار نمی‌کند و برای پخش تصحیحات تنظیم می‌شود.\n\n«اعمال» فقط آن را تنظیم می‌کند — برای شروع ارسال، در صفحه بیس «شروع» را بزنید.',
    ),
    confirm: tr('Confirm', 'تأیید'),
  })
}

/** A base that starts from a given position needs one: else it may take the one of an earlier site. */
async function confirmPosition(values: SandingBaseValues): Promise<boolean> {
  const mode = sentStartMode(values)
  // Tests the chosen mode, as `positionCommands` does, since SMART sends no position and there is
  // none to confirm.
  if (values.startMode === 'SMART') return true
  // The latitude answers for the whole place. SINGLE goes this way even without a place, so the
  // warning below is left for a base in MANUAL or REPEAT that has none.
  if (values.lat !== undefined || mode === 'SINGLE') return confirmBasePlace(values)
  return showConfirmDialog({
    title: tr('No base coordinates', 'بدون مختصات بیس'),
    text: tr(
      `With start mode ${mode} the base may start from the position that the receiver still holds, perhaps that of an earlier site. All rovers would be off by that much.`,
      `در روش شروع ${mode} ممکن است بیس از موقعیتی شروع کند که هنوز در گیرنده مانده و شاید متعلق به محل قبلی باشد. همه روورها به همین اندازه خطا خواهند داشت.`,
    ),
    confirm: tr('Go on without', 'ادامه بدون مختصات'),
    danger: true,
  })
}

function baseSections(
  values: SandingBaseValues,
  control: FormControl<SandingBaseValues>,
): Section<SandingBaseValues>[] {
  // With the maker's caster the start mode becomes a fixed row, because `sentStartMode` ignores
  // the choice. The chosen mode stays in the values and is back when another link is picked.
  const { link, startMode } = values
  const startModeTitle = tr('Start mode', 'روش شروع')
  return [
    {
      rows: [
        { kind: 'value', key: 'mode', title: tr('Work mode', 'حالت کاری'), value: tr('Base', 'بیس') },
        link === 'orvaneCors'
          ? { kind: 'value', key: 'startMode', title: startModeTitle, value: sentStartMode(values) }
          : { kind: 'choice', key: 'startMode', title: startModeTitle, choices: startModes, label: asIs },
        {
          kind: 'choice',
          key: 'diffType',
          title: tr('Correction format', 'قالب تصحیحات'),
          choices: values.formats,
          label: asIs,
        },
        {
          kind: 'choice',
          key: 'interval',
          title: tr('Interval (s)', 'فاصله ارسال (ثانیه)'),
          choices: secondChoices,
          label: String,
        },
        {
          kind: 'choice',
          key: 'pdop',
          title: tr('PDOP limit', 'حد PDOP'),
          choices: pdopLimits,
          // One decimal for whole limits too, so that 2 reads 2.0 beside 2.5.
          label: (limit) => limit.toFixed(1),
        },
      ],
    },
    startMode === 'SMART'
      ? { notice: { text: smartText } }
      : basePlaceSection(values, control, { mayBeEmpty: true }),
    {
      rows: [
        {
          kind: 'choice',
          key: 'link',
          title: tr('Data link', 'لینک داده'),
          choices: Object.keys(baseLinkCodes).filter((key) => key !== 'orvaneCors' || knowsMakersCaster()),
          label: baseLinkText,
        },
      ],
    },
    ...linkSections(values),
    { notice: { text: applyText } },
  ]
}

/**
 * Each link brings the rows for what `sandingBaseCommands` sends for it. EXT and WIFI add no lines
 * beyond the choice of the data link, so they get a notice in place of rows.
 */
function linkSections(values: SandingBaseValues): Section<SandingBaseValues>[] {
  const { link, serial, radio } = values
  switch (link) {
    case 'UHF': {
      // The list can have gaps, which must not be counted: 438.125, undefined and 440 make two
      // available, shown with the first as 438.125. With no known frequency `first` is undefined
      // and the row stays empty.
      const known = radio.frequencies.filter((mhz) => mhz !== undefined)
      const [first] = known
      return [
        {
          title: tr('Radio Settings', 'تنظیمات رادیو'),
          rows: [
            ...radioRows(values, 1),
            {
              kind: 'choice',
              key: 'power',
              title: tr('Power', 'توان'),
              choices: powers,
              // A word without a translation is shown as it is.
              label: (power) => powerTexts[power] ?? power,
            },
            {
              kind: 'choice',
              key: 'airBaud',
              title: tr('Air Baud Rate', 'نرخ باود رادیویی'),
              choices: airBauds,
              label: String,
            },
          ],
        },
        {
          rows: [
            ...radioModuleRows(radio),
            {
              kind: 'value',
              title: tr('Frequencies (MHz)', 'فرکانس‌ها (مگاهرتز)'),
              value:
                first === undefined
                  ? ''
                  : joinTexts(String(known.length), tr(' available, ', ' فرکانس، '), `${first.toFixed(3)}…`),
            },
          ],
        },
      ]
    }
    case 'EXT':
      return [{ notice: { text: externalText } }]
    case 'WIFI':
      return [{ notice: { text: wifiText } }]
    case 'orvaneCors':
      // The mount point is the serial number, so it can be shared once that is known; until then
      // the row says it is waiting and cannot be tapped. The Wi-Fi rows are given the comma and
      // the bar because these separate the fields of the line that carries name and password.
      return [
        {
          title: tr('Orvane caster', 'کستر Orvane'),
          rows: [
            {
              kind: 'value',
              key: 'mountpoint',
              title: tr('Mount point', 'مانت‌پوینت'),
              value: serial || tr('Waiting for serial…', 'در انتظار شماره سریال…'),
              onTap: serial === '' ? undefined : () => void shareBaseMountPoint(serial),
            },
            { kind: 'value', key: 'host', title: tr('Server', 'سرور'), value: tr('Built in', 'داخلی') },
          ],
        },
        { title: datalinkText('WIFI'), rows: wifiRows(',|') },
        { notice: { text: makersText } },
      ]
    // A link that the app does not know has no rows of its own; `baseLinkCode` passes its word on
    // unchanged.
    default:
      return []
  }
}

/**
 * Keyed by the words in `powers`. This table and the texts below stand after the functions that
 * use them, which works because those run once the module has loaded.
 */
const powerTexts: Record<string, Text> = {
  low: tr('Low', 'کم'),
  mid: tr('Mid', 'متوسط'),
  high: tr('High', 'زیاد'),
}
const smartText = tr(
  'SMART start lets the receiver choose its own base coordinate, so no position is sent.',
  'در روش SMART گیرنده خودش مختصات بیس را انتخاب می‌کند و موقعیتی فرستاده نمی‌شود.',
)
const applyText = tr(
  'Applying switches the receiver to base mode and writes these settings. It does not start transmitting — press Start on the Base screen for that.',
  '«اعمال» گیرنده را به حالت بیس می‌برد و این تنظیمات را می‌نویسد. ارسال شروع نمی‌شود — برای آن در صفحه بیس «شروع» را بزنید.',
)
const externalText = tr(
  'Configure the external radio on the radio itself, and set it to the same channel and protocol as the rovers.',
  'رادیو خارجی را روی خود رادیو تنظیم کنید و کانال و پروتکل آن را مانند روورها قرار دهید.',
)
const wifiText = tr(
  'The receiver uploads corrections over its own Wi-Fi. The caster and Wi-Fi settings are not configurable from here yet — set them in the vendor app, then Apply here to switch mode and select this datalink. For the Orvane caster, pick ORVANE Internet CORS instead: it needs nothing but the Wi-Fi.',
  'گیرنده تصحیحات را از طریق وای‌فای خود می‌فرستد. تنظیمات کستر و وای‌فای هنوز از اینجا ممکن نیست — آن‌ها را در برنامه سازنده تنظیم کنید و سپس اینجا «اعمال» را بزنید تا حالت و لینک داده عوض شود. برای کستر Orvane به‌جای این، «بیس اینترنتی ORVANE» را انتخاب کنید: فقط وای‌فای لازم دارد.',
)
/**
 * Has to agree with `sentStartMode`, which forces SINGLE, and with `internetCommands`, which sets
 * up the Wi-Fi before it starts the connection to the caster.
 */
const makersText = tr(
  'Apply joins this Wi-Fi, dials the Orvane caster and publishes under the mount point above. Send that mount point to the rover operator; the server and login are built into both apps.\n\nStart mode is forced to SINGLE — MANUAL stops transmitting by itself on this receiver.',
  '«اعمال» به این وای‌فای وصل می‌شود، با کستر Orvane ارتباط می‌گیرد و با مانت‌پوینت بالا منتشر می‌کند. این مانت‌پوینت را برای کاربر روور بفرستید؛ سرور و اطلاعات ورود در هر دو برنامه هست.\n\nروش شروع همیشه SINGLE است — در روش MANUAL این گیرنده خودبه‌خود ارسال را قطع می‌کند.',
)

function baseSummary(record: SandingBaseProfile): [Text, Text][] {
  const { datalink, orvCors, lat, lon, mountpoint, wifiSsid } = record
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), tr('Base', 'بیس')],
    [tr('Data link', 'لینک داده'), baseLinkText(orvCors ? 'orvaneCors' : datalink)],
    [tr('Start mode', 'روش شروع'), record.startMode],
    [tr('Format', 'قالب'), record.diffType],
    [tr('Interval', 'فاصله ارسال'), `${record.intervalSec}s`],
  ]
  // Either coordinate may be zero on its own, on the equator or the prime meridian; both at zero
  // mean that no place was saved.
  if (lat !== 0 || lon !== 0) {
    rows.push([tr('Position', 'موقعیت'), `\u2066${lat.toFixed(8)}, ${lon.toFixed(8)}\u2069`])
  }
  if (mountpoint !== '') rows.push([tr('Mount point', 'مانت‌پوینت'), mountpoint])
  if (orvCors && wifiSsid !== '') rows.push([tr('Wi-Fi', 'وای‌فای'), wifiSsid])
  // Records hold a channel and protocol whatever the link, so these rows are tied to UHF, where
  // they take effect.
  if (datalink === 'UHF') {
    rows.push([tr('Channel', 'کانال'), String(record.channel)], [tr('Protocol', 'پروتکل'), record.protocol])
  }
  return rows
}
