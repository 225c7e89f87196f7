/*
 * Builds the link health from the replies that a dotted-key driver has stored. currentLinkHealth
 * checks the connection and the kind of driver, then hands readLinkHealth a lookup into those
 * replies; from there on the code is free of shared state and works on strings. The work mode and
 * datalink decide which sections are made, and small helpers fill each one. A reply that never
 * came is an empty string and mostly stays an empty value, so the screen does not present a guess
 * as fact.
 */
import { clamp } from '../../../app/numbers.ts'
import { type Text, tr } from '../../../app/texts.ts'
import { activeDriver, receiverConnected } from '../../link/receiver.ts'
import { normaliseWorkMode, type WorkMode } from '../../link/workMode.ts'
import type { RadioProtocolOption } from '../../protocols/capabilities.ts'
import { ReplyAdapterGeIns } from '../../protocols/dotted/dottedDriver.ts'
import { type ReplyLevel, receiverReplyErrorText, replyCodeLevel } from '../../protocols/dotted/replyCodes.ts'
import { integerField } from '../../protocols/fields.ts'
import { withUnit, yesNoText } from '../../protocols/texts/deviceInfo.ts'
import { receiverText } from '../../protocols/texts/receiverTexts.ts'

/**
 * `key` selects the icon on the screen and is the React key there, so a section may occur once at
 * most.
 */
export interface WorkingSection {
  key: 'positioning' | 'cors' | 'carrier' | 'radio' | 'base'
  title: Text
  rows: { label: Text; value: string; monospace?: boolean }[]
}

/** What a receiver of the dotted-key dialect works with, and how its correction links are doing. */
export interface LinkHealth {
  workMode: WorkMode | ''
  /** In upper case, as the receiver calls it. */
  datalink: string
  /**
   * Ready to show; for BLUE it depends on the work mode as well.
   */
  datalinkText: Text
  /**
   * From 0 to 100; undefined when the receiver told no readable number.
   */
  signalPercent: number | undefined
  sections: WorkingSection[]
  /** Undefined: the receiver has not told. */
  constellations: { label: string; isOn: boolean | undefined }[]
  statuses: { key: 'radio' | 'network' | 'error'; label: Text; text: Text; level: ReplyLevel }[]
}

/**
 * Three outcomes: nothing told, a code without a known text, and a known code with its text and
 * level. '435' gives "Connected to server." and good; '999' gives "Code 999" and unknown.
 */
export function classifyLinkStatus(status: string): { text: Text; level: ReplyLevel } {
  if (status === '') return { text: tr('No data', 'بدون داده'), level: 'unknown' }
  const text = receiverReplyErrorText(status)
  if (text === undefined) return { text: tr(`Code ${status}`, `کد ${status}`), level: 'unknown' }
  return { text: receiverText(text), level: replyCodeLevel(status) }
}

const noDatalink = tr('No datalink', 'بدون لینک داده')

/**
 * BLUE is absent because its text depends on the work mode; readLinkHealth handles it. Other names
 * not listed are shown as the receiver sent them.
 */
const datalinkTexts = new Map<string, Text>([
  ['', noDatalink],
  ['NO_DATALINK', noDatalink],
  ['DUAL', tr('Dual', 'دوگانه')],
  ['NETWORK', tr('Device Internet', 'اینترنت دستگاه')],
  ['EXT', tr('External Radio', 'رادیو خارجی')],
  ['UHF', tr('Internal Radio', 'رادیو داخلی')],
  ['WIFI', tr('WIFI', 'وای‌فای')],
])

/**
 * Only formats whose shown name differs from the reply, keyed in upper case.
 */
const correctionFormats = new Map([
  ['CMRPLUS', 'CMR+'],
  ['RTCM32', 'RTCM3 MSM'],
])

/**
 * The labels are shown as they are, in this order.
 */
const constellationKeys = {
  GPS: 'GPS.GPS',
  BEIDOU: 'GPS.BEIDOU',
  GLONASS: 'GPS.GLONASS',
  GALILEO: 'GPS.GALILEO',
  SBAS: 'GPS.SBAS',
  QZSS: 'GPS.QZSS',
  IRNSS: 'GPS.NAVIC',
}

/** `reply` gives what the receiver last told of a key, or ''. */
export function readLinkHealth(
  reply: (key: string) => string,
  radioProtocols: readonly RadioProtocolOption[],
): LinkHealth {
  // Trimmed once here, so the helpers can compare with '' and exact names.
  const value = (key: string) => reply(key).trim()
  const workMode = normaliseWorkMode(value('DEVICE.SYS_MODE'))
  const isBase = workMode === 'BASE'
  const datalink = value('DEVICE.CUR_DATALINK').toUpperCase()
  // Any mode other than BASE, an unknown one included, reads as the phone's internet.
  const blueText = isBase ? tr('Bluetooth', 'بلوتوث') : tr('Phone Internet', 'اینترنت گوشی')

  const sections: WorkingSection[] = [
    {
      key: 'positioning',
      title: tr('Positioning', 'تعیین موقعیت'),
      rows: [
        { label: tr('Cut-off angle', 'زاویه قطع'), value: withUnit(value('GPS.ELE_MASK'), '°') },
        { label: tr('Record raw data', 'ثبت داده خام'), value: yesNoText(value('DEVICE.RTK.RECORD_RAW')) },
        { label: tr('Start aRTK', 'شروع aRTK'), value: yesNoText(value('GPS.ARTK')) },
      ],
    },
  ]
  // The order of these pushes is the order on the screen. NETWORK adds two sections, while DUAL
  // adds only the radio one. The base section depends on the mode and can join any datalink.
  if (datalink === 'NETWORK') sections.push(corsSection(value, isBase), carrierSection(value))
  if (datalink === 'UHF' || datalink === 'DUAL') sections.push(radioSection(value, radioProtocols))
  if (isBase) sections.push(baseSection(value))

  const status = (key: string) => classifyLinkStatus(value(key))
  return {
    workMode,
    datalink,
    datalinkText: datalink === 'BLUE' ? blueText : (datalinkTexts.get(datalink) ?? datalink),
    signalPercent: signalPercent(value('NETWORK.SIGNAL_LEVEL')),
    sections,
    constellations: Object.entries(constellationKeys).map(([label, key]) => {
      // 'enable' becomes Yes and so true, 'NO' becomes false, and an empty reply stays undefined
      // instead of counting as off.
      const flag = yesNoText(value(key))
      return { label, isOn: flag === '' ? undefined : flag === 'Yes' }
    }),
    statuses: [
      { key: 'radio', label: tr('Radio', 'رادیو'), ...status('RADIO.STATUS') },
      { key: 'network', label: tr('Network', 'شبکه'), ...status('NETWORK.STATUS') },
      { key: 'error', label: tr('Error code', 'کد خطا'), ...status('NETWORK.ERRORCODE') },
    ],
  }
}

type Values = (key: string) => string

/**
 * NTRIP is shown as CORS, in whatever case it comes; other modes keep their own text. A base and a
 * rover use different mount point keys, and only the one in use is shown.
 */
function corsSection(value: Values, isBase: boolean): WorkingSection {
  const mode = value('NETWORK.MODE')
  // Without a port the address stands alone, with no trailing colon; a port without an address
  // shows nothing.
  const [address, port] = [value('NETWORK.ADDR'), value('NETWORK.PORT')]
  return {
    key: 'cors',
    title: 'CORS',
    rows: [
      {
        label: tr('Connection mode', 'روش اتصال'),
        value: mode.toUpperCase() === 'NTRIP' ? 'CORS' : mode,
      },
      {
        label: tr('Server', 'سرور'),
        value: address && port ? `${address}:${port}` : address,
        monospace: true,
      },
      isBase
        ? { label: tr('Base access point', 'نقطه دسترسی بیس'), value: value('NETWORK.MOUNTPOINT_BASE') }
        : { label: tr('Access point', 'نقطه دسترسی'), value: value('NETWORK.MOUNTPOINT') },
      // The password stands behind the first "|".
      { label: tr('User', 'نام کاربری'), value: value('NETWORK.MOUNTPOINTUSERPASS').split('|')[0].trim() },
      {
        label: tr('GGA upload interval', 'فاصله ارسال GGA'),
        value: withUnit(value('NETWORK.UPLOADGGA'), ' s'),
      },
    ],
  }
}

function carrierSection(value: Values): WorkingSection {
  return {
    key: 'carrier',
    title: tr('Carrier', 'اپراتور تلفن همراه'),
    rows: [
      { label: tr('Operator', 'اپراتور'), value: value('NETWORK.LOCAL_SP') },
      { label: tr('Network', 'شبکه'), value: value('NETWORK.GPRS_NETTYPE') },
      { label: 'APN', value: value('NETWORK.APN') },
      { label: tr('APN account', 'حساب APN'), value: value('NETWORK.APNUSER') },
    ],
  }
}

/**
 * The receiver lists the frequencies of its channels in one reply, separated by "|", and names the
 * protocol only by code.
 */
function radioSection(value: Values, protocols: readonly RadioProtocolOption[]): WorkingSection {
  const channel = value('RADIO.CHANNEL')
  // The list may end with "|", which leaves an empty last part; the filter drops it.
  const frequencies = value('RADIO.FREQUENCY')
    .split('|')
    .map((frequency) => frequency.trim())
    .filter(Boolean)
  // Channels count from 1. With '438.125| 440.125 |' channel 2 reads index 1, '440.125'. An
  // unreadable channel gives index -1 and one beyond the list finds nothing, so both end as ''.
  const frequency = frequencies[(integerField(channel) ?? 0) - 1] ?? ''
  const mode = value('RADIO.MODE')
  // The codes come from the driver's own options; a code not among them is shown as it is.
  const protocol = protocols.find(({ code }) => code === integerField(mode))
  return {
    key: 'radio',
    title: tr('Radio', 'رادیو'),
    rows: [
      { label: tr('Channel', 'کانال'), value: channel },
      { label: tr('Frequency', 'فرکانس'), value: withUnit(frequency, ' MHz'), monospace: true },
      { label: tr('Protocol', 'پروتکل'), value: protocol?.name ?? mode },
      { label: tr('Power', 'توان'), value: value('RADIO.POWER') },
      { label: tr('Air baud rate', 'نرخ باود هوایی'), value: value('RADIO.LINKSPEED') },
    ],
  }
}

function baseSection(value: Values): WorkingSection {
  // 'cmrplus' finds CMR+, while an unlisted 'RTCM4' is kept as told.
  const format = value('GPS.BASE.DIFF_TYPE')
  return {
    key: 'base',
    title: tr('Base', 'بیس'),
    rows: [
      { label: tr('Base ID', 'شناسه بیس'), value: value('GPS.BASE.SITE_ID') },
      {
        label: tr('Diff mode', 'فرمت تصحیحات'),
        value: correctionFormats.get(format.toUpperCase()) ?? format,
      },
      { label: tr('Start-up mode', 'روش شروع'), value: value('GPS.BASE.POSITION') },
      { label: tr('PDOP limit', 'حد PDOP'), value: value('GPS.BASE.PDOP_THRESHOLD') },
      { label: tr('Delay start', 'تأخیر شروع'), value: withUnit(value('GPS.BASE.DELAY_START'), ' s') },
    ],
  }
}

function signalPercent(level: string): number | undefined {
  // '87%' gives 87, '150' gives 100 and '-5' gives 0. The undefined case is kept apart, because
  // clamping would need a number and 0 would look like a measured level.
  const percent = integerField(level.replaceAll('%', ''))
  return percent === undefined ? undefined : clamp(percent, 0, 100)
}

/** Undefined while no receiver of the dotted-key dialect is connected. */
export function currentLinkHealth(): LinkHealth | undefined {
  // There is a driver even without a connection, so both checks are needed. The instanceof also
  // narrows the type, which gives access to the stored dotted-key replies.
  const driver = activeDriver.value
  if (!receiverConnected.value || !(driver instanceof ReplyAdapterGeIns)) return undefined
  return readLinkHealth((key) => driver.dottedKeyReplyValue(key), driver.settingOptions().radioProtocols)
}
