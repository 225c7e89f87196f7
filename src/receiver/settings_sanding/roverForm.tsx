/*
 * Describes the rover page of SANDING receivers as one form object: how its values are read,
 * shown, checked, turned into commands and saved. They start from the stored settings, with gaps
 * filled from what the receiver reports, and the caster comes from the active NTRIP profile. The
 * chosen data link steers much of the rest: which sections appear, whether a caster is checked,
 * what is asked of the receiver and what is kept after sending. Named configurations pass through
 * toRecord and fromRecord, which carry the caster of the page for WIFI alone.
 */
import { clamp } from '../../app/numbers.ts'
import { settingSet } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { SettingSwitchRow } from '../../app/ui/rows.tsx'
import { readPort } from '../../corrections/casterAddress.ts'
import { ntripProfileStore } from '../../corrections/ntripProfiles.ts'
import { sicRoverCommands } from '../protocols/sic/sicRover.ts'
import { casterSections } from '../settings/casterSections.tsx'
import {
  adoptCaster,
  type Caster,
  casterFromStore,
  casterOf,
  isMakersCaster,
  noCaster,
  receiverCasterProblem,
  storedCaster,
} from '../settings/roverCaster.ts'
import { externalRadioText, noCorrectionsText, notRoverText } from '../settings/roverTexts.ts'
import { type SandingRoverProfile, sandingRoverConfigurations } from '../settings/savedConfigurations.ts'
import type { FormControl, RowProblem, Section, SettingsForm } from '../settings/settingsForm.ts'
import { buildDefaultConfigName } from '../settings/sharedBase.ts'
import { inFlag, inInteger, inOptionalInteger, inText, storedValues } from '../settings/storedValues.ts'
import { sandingValue } from './sandingReceiver.ts'
import {
  cutoffRow,
  datalinkText,
  datalinkTexts,
  radioModuleRows,
  radioQuestions,
  radioRows,
  reportedChannel,
  reportedRadio,
  type SandingRadioValues,
  secondChoices,
  settingLines,
} from './sandingRows.ts'

export interface SandingRoverValues extends SandingRadioValues, Caster {
  /** The receiver's word: BLUETOOTH, WIFI, UHF, EXT or NO_DATALINK. */
  link: string
  /**
   * Degrees; held to 0 to 89 when it comes from the store or from a saved configuration.
   */
  cutoff: number
  recordStatic: boolean
  /**
   * Its row shows while recordStatic is on, but the value is kept and handed on either way.
   */
  pointName: string
  /** Seconds. */
  interval: number
  initImu: boolean
}

/**
 * The link is not among these, so the page opens with BLUETOOTH each time. Channel and protocol
 * may be unset, which means that nobody has chosen them yet.
 */
const stored = storedValues({
  cutoff: inInteger('sanding_rover_cutoff_deg', 10),
  recordStatic: inFlag('sanding_rover_record_static'),
  pointName: inText('sanding_rover_point_name', ''),
  interval: inInteger('sanding_rover_record_interval', 1, secondChoices),
  initImu: inFlag('sanding_rover_init_imu'),
  channel: inOptionalInteger('sanding_rover_radio_channel'),
  protocol: inText('sanding_rover_radio_protocol', ''),
})

/**
 * The order of the spread matters: the stored values come first, then the lines after them replace
 * what needs a limit or a fallback. A stored cutoff of 120 becomes 89. An unset channel or
 * protocol is taken from the receiver's report, while a stored choice wins over it.
 */
function readRoverValues(): SandingRoverValues {
  const values = stored.read()
  return {
    link: 'BLUETOOTH',
    ...values,
    cutoff: clamp(values.cutoff, 0, 89),
    channel: values.channel ?? reportedChannel(),
    protocol: values.protocol || sandingValue('UHF.PROTOCOL'),
    radio: reportedRadio(),
    ...casterOf(ntripProfileStore.active),
  }
}

/** The rover form of SANDING receivers. */
export const sandingRoverForm: SettingsForm<SandingRoverValues, SandingRoverProfile> = {
  family: 'sanding',
  sends: 'all',
  closesWhenDone: true,
  title: ({ link }) => datalinkText(link),
  // The radio rows are the ones that show values of the receiver's own radio, so the other links
  // have nothing to ask.
  questions: ({ link }) => (link === 'UHF' ? radioQuestions : []),
  read: readRoverValues,
  sections: roverSections,
  check: roverProblem,
  commands: (values) => settingLines(sandingRoverCommands(values)),
  vitalText: notRoverText,
  remember(values) {
    // Of the other links, the radio is not on the page: nobody has chosen its channel.
    const { channel, protocol } = values.link === 'UHF' ? values : stored.read()
    // What is written back for another link is what was stored before. The channel in `values` may
    // be just the receiver's report: with 3 reported and none stored, the store stays without one,
    // and the next reading follows the receiver again.
    return stored.write({ ...values, channel, protocol })
  },
  async follow(values, saved) {
    const { link } = values
    // The corrections start by themselves only for a rover that gets them from this device.
    await settingSet('rover_datalink', link === 'BLUETOOTH' ? 0 : 2)
    // These two links are the ones that show the caster rows; on the others the user has not had
    // them in view.
    if (link === 'BLUETOOTH' || link === 'WIFI') await adoptCaster(values, saved)
  },
  configurations: {
    store: sandingRoverConfigurations,
    defaultName: ({ link }) => buildDefaultConfigName('Rover', datalinkText(link)),
    // For a link other than WIFI, noCaster takes the place of the caster on the page, so a
    // configuration saved for BLUETOOTH does not carry its login along. The cutoff is stored as
    // given; the limit is applied in fromRecord.
    toRecord: (values, { id, name, createdAt }) => ({
      id,
      name,
      datalink: values.link,
      cutoff: values.cutoff,
      recordStatic: values.recordStatic,
      pointName: values.pointName,
      recordIntervalSec: values.interval,
      initImu: values.initImu,
      ...(values.link === 'WIFI' ? storedCaster(values) : noCaster),
      channel: values.channel,
      protocol: values.protocol,
      createdAt,
    }),
    // For a link other than WIFI the result has no caster keys at all, so laying it over the
    // current values leaves their caster untouched. Returning undefined ones instead would wipe it
    // out.
    fromRecord: (record) => ({
      link: record.datalink,
      cutoff: clamp(record.cutoff, 0, 89),
      recordStatic: record.recordStatic,
      pointName: record.pointName,
      interval: record.recordIntervalSec,
      initImu: record.initImu,
      channel: record.channel,
      protocol: record.protocol,
      ...(record.datalink === 'WIFI' ? casterFromStore(record) : {}),
    }),
    summary: roverSummary,
  },
}

/**
 * Translates the names of the form into those of sicRoverCommands. Host, user and mountpoint lose
 * the blanks around them, but the password goes out as typed, since a blank may belong to it.
 * Caster and radio values are handed over whatever the link is.
 */
function sandingRoverCommands(values: SandingRoverValues): string[] {
  const { link, cutoff, host, port, mountpoint, user, pass, channel, protocol } = values
  return sicRoverCommands({
    datalink: link,
    cutoffDeg: cutoff,
    recordStatic: values.recordStatic,
    pointName: values.pointName,
    recordIntervalS: values.interval,
    initialiseImu: values.initImu,
    host: host.trim(),
    port: readPort(port),
    user: user.trim(),
    password: pass,
    mountpoint: mountpoint.trim(),
    radioChannel: channel,
    radioProtocol: protocol,
  })
}

function roverProblem(values: SandingRoverValues): RowProblem | undefined {
  // Without a caster the receiver keeps the one that it has.
  if (values.link !== 'WIFI' || values.host.trim() === '') return undefined
  // The problem is shown at the host row whichever part of the caster is wrong; a port of x is
  // reported there, too.
  const text = receiverCasterProblem(values)
  return text === undefined ? undefined : { row: 'host', text }
}

function roverSections(
  values: SandingRoverValues,
  control: FormControl<SandingRoverValues>,
): Section<SandingRoverValues>[] {
  // While this is off, `recordStatic && …` leaves false in the list in place of a row. The name
  // and the interval stay in the values and show again when it is switched back on.
  const { recordStatic } = values
  return [
    {
      rows: [
        { kind: 'value', key: 'mode', title: tr('Work mode', 'حالت کاری'), value: tr('Rover', 'روور') },
        cutoffRow,
        { kind: 'switch', key: 'initImu', title: tr('Initialize IMU', 'راه‌اندازی اولیه IMU') },
        { kind: 'switch', key: 'recordStatic', title: tr('Record Static Data', 'ثبت داده استاتیک') },
        recordStatic && {
          kind: 'text',
          key: 'pointName',
          title: tr('Pt ID', 'نام نقطه'),
          separators: ',',
        },
        recordStatic && {
          kind: 'choice',
          key: 'interval',
          title: tr('Record Interval (s)', 'فاصله ثبت (ثانیه)'),
          choices: secondChoices,
          label: String,
        },
      ],
    },
    {
      rows: [
        {
          kind: 'choice',
          key: 'link',
          title: tr('Data link', 'لینک داده'),
          choices: Object.keys(datalinkTexts),
          label: datalinkText,
        },
      ],
    },
    ...linkSections(values, control),
  ]
}

function linkSections(
  values: SandingRoverValues,
  control: FormControl<SandingRoverValues>,
): Section<SandingRoverValues>[] {
  // The link is a plain string, so NO_DATALINK and a word that has no case here both end in the
  // default branch, with the notice that there are no corrections.
  switch (values.link) {
    case 'BLUETOOTH':
      return [
        ...casterSections(values, control, 'phoneInternet'),
        {
          content: (
            <SectionCard>
              <SettingSwitchRow
                settingKey="rover_net_auto_connect"
                title={tr('Auto connect to network', 'اتصال خودکار به شبکه')}
              />
            </SectionCard>
          ),
        },
        { notice: { text: phoneText } },
      ]
    case 'WIFI':
      return [...casterSections(values, control, 'deviceInternet'), { notice: { text: wifiText } }]
    case 'UHF':
      return [
        { title: tr('Radio Settings', 'تنظیمات رادیو'), rows: radioRows(values, 8) },
        { rows: radioModuleRows(values.radio) },
      ]
    case 'EXT':
      return [{ notice: { text: externalRadioText } }]
    default:
      return [{ notice: { text: noCorrectionsText } }]
  }
}

const phoneText = tr(
  'This phone streams corrections to the receiver over Bluetooth. The caster settings above are used by this app, not pushed to the receiver.',
  'این گوشی تصحیحات را از طریق بلوتوث به گیرنده می‌فرستد. تنظیمات کستر بالا را خود برنامه به کار می‌برد و به گیرنده فرستاده نمی‌شود.',
)
const wifiText = tr(
  'The receiver dials the caster itself over its Wi-Fi client, so these settings are written to the receiver. Connect its Wi-Fi to an access point first.',
  'گیرنده خودش از طریق وای‌فای به کستر وصل می‌شود و به همین دلیل این تنظیمات در گیرنده نوشته می‌شود. ابتدا وای‌فای گیرنده را به یک نقطه دسترسی وصل کنید.',
)

function roverSummary(record: SandingRoverProfile): [Text, Text][] {
  const { datalink } = record
  // Three rows for any link. UHF adds two and makes five; WIFI adds one for the maker's caster and
  // four for another, which makes four or seven.
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), tr('Rover', 'روور')],
    [tr('Data link', 'لینک داده'), datalinkText(datalink)],
    [tr('Mask angle', 'زاویه قطع'), `${record.cutoff}°`],
  ]
  if (datalink === 'WIFI') rows.push(...casterSummary(record))
  if (datalink === 'UHF') {
    rows.push([tr('Channel', 'کانال'), String(record.channel)], [tr('Protocol', 'پروتکل'), record.protocol])
  }
  return rows
}

/** Address and login of the maker's own caster are nobody's concern. */
export function casterSummary(caster: Caster): [Text, Text][] {
  const { host, port, user, mountpoint } = caster
  const address: [Text, Text][] = [
    ['IP', host],
    [tr('Port', 'پورت'), port],
    [tr('User', 'نام کاربری'), user],
  ]
  // The password is never among the rows. For the maker's caster the three rows of `address` drop
  // out and the mountpoint alone is left.
  return [...(isMakersCaster(caster) ? [] : address), [tr('MountPoint', 'مانت‌پوینت'), mountpoint]]
}
