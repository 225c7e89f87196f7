/*
 * Builds the device information pages of a dotted-key receiver as four sections: device, network,
 * radio and other. Nothing is asked of the receiver here: every value comes through the `value`
 * callback at the moment of the call, so the result is a snapshot, and a key still untold reads as
 * ''. Raw values go into the rows as they are, or first through a helper that turns them into
 * words: status codes, yes/no flags, battery levels, the datalink and the radio protocol. Antenna
 * lengths take a longer path, as they are summed and converted to metres at the end of the file.
 */
import { tr } from '../../../app/texts.ts'
import type { DeviceInfoSection } from '../driver.ts'
import { realField } from '../fields.ts'
import {
  batteryLevelsText,
  capitalizeWord,
  datalinkDisplayName,
  infoSection,
  radioProtocolText,
  yesNoText,
} from '../texts/deviceInfo.ts'
import { receiverReplyStatusText } from './replyCodes.ts'

/** Device information of the dotted-key dialect; `value` gives what the receiver last told of a key, or ''. */
export function dottedInfoSections(value: (key: string) => string): DeviceInfoSection[] {
  // Takes one or more keys below "ANTENNA." and shows their sum, so an offset can be built from
  // two reported parts. With 'H' and 'HL1' it reads ANTENNA.H and ANTENNA.HL1.
  const antennaMetres = (...keys: string[]) =>
    tenthsOfMillimetresText(keys.map((key) => value(`ANTENNA.${key}`)))
  // Known codes become their text; a reply without a known code is shown as it came, trimmed, so
  // nothing that the receiver told is lost.
  const status = (key: string) => receiverReplyStatusText(value(key))
  // The argument is the last part of the receiver's key, not the label: the IRNSS row below reads
  // GPS.NAVIC.
  const constellation = (key: string) => yesNoText(value(`GPS.${key}`))
  // Labels used by more than one section are made once here, so that the same property reads alike
  // for the device, its network module and its radio.
  const serial = tr('Serial', 'شماره سریال')
  const model = tr('Model', 'مدل')
  const hardware = tr('Hardware Version', 'نسخه سخت‌افزار')
  const bios = tr('BIOS Version', 'نسخه BIOS')
  const firmware = tr('Firmware Version', 'نسخه میان‌افزار')
  const manufactured = tr('Manufacture Date', 'تاریخ ساخت')
  const statusCode = tr('Status Code', 'کد وضعیت')
  // The order of sections and rows is fixed here. Rows with a literal '' have no key of this
  // dialect behind them, unlike rows whose key may be told later.
  return [
    infoSection(
      tr('Device info', 'اطلاعات دستگاه'),
      [serial, value('DEVICE.INFO.SERIAL')],
      [model, value('DEVICE.INFO.MODEL')],
      [hardware, value('DEVICE.INFO.HARDWARE_VER')],
      [bios, value('DEVICE.INFO.BIOS_VER')],
      [firmware, value('DEVICE.INFO.FIRMWARE_VER')],
      [tr('GNSS Serial', 'شماره سریال GNSS'), value('GPS.INFO.SERIAL')],
      [tr('OS Version', 'نسخه سیستم‌عامل'), value('DEVICE.INFO.OS_VER')],
      [tr('MCU Version', 'نسخه MCU'), value('DEVICE.INFO.MCU_VER')],
      [tr('Sensor Version', 'نسخه سنسور'), value('SENSOR.INFO.FIRMWARE_VER')],
      [tr('Work Mode', 'حالت کاری'), capitalizeWord(value('DEVICE.SYS_MODE'))],
      [tr('Current DataLink', 'لینک داده فعلی'), datalinkDisplayName(value('DEVICE.CUR_DATALINK'))],
      [tr('RTK Status', 'وضعیت RTK'), status('DEVICE.RTK.STATUS')],
      [tr('Power Source', 'منبع تغذیه'), value('DEVICE.POWER_SOURCE')],
      [tr('Battery Power', 'شارژ باتری'), batteryLevelsText(value('DEVICE.POWER_LEVEL'))],
      [tr('Battery Serial', 'شماره سریال باتری'), value('DEVICE.BATTERY_ID')],
    ),
    infoSection(
      tr('Network info', 'اطلاعات شبکه'),
      [serial, value('DEVICE.INFO.SERIAL')],
      [tr('Network Serial', 'شماره سریال شبکه'), value('NETWORK.INFO.SERIAL')],
      [tr('Network Model', 'مدل شبکه'), value('NETWORK.INFO.MODEL')],
      [hardware, ''],
      [bios, ''],
      [firmware, value('NETWORK.INFO.FIRMWARE_VER')],
      [manufactured, ''],
      ['IMEI', value('NETWORK.INFO.IMEI')],
      ['ICCID', value('NETWORK.ESIM.INFO.ICCID')],
      [statusCode, status('NETWORK.STATUS')],
      [tr('Error Code', 'کد خطا'), status('NETWORK.ERRORCODE')],
      [tr('Network Baud', 'نرخ باود شبکه'), value('NETWORK.BAUD')],
      [tr('Signal Level', 'قدرت سیگنال'), value('NETWORK.SIGNAL_LEVEL')],
      [tr('Wifi IP', 'آی‌پی وای‌فای'), value('DEVICE.WIFI.CLIENTIP')],
    ),
    infoSection(
      tr('Radio info', 'اطلاعات رادیو'),
      [tr('Radio Serial', 'شماره سریال رادیو'), value('RADIO.INFO.SERIAL')],
      [tr('Radio Model', 'مدل رادیو'), value('RADIO.INFO.MODEL')],
      [hardware, value('RADIO.INFO.HARDWARE_VER')],
      [bios, value('RADIO.INFO.BOOT_VER')],
      [firmware, value('RADIO.INFO.FIRMWARE_VER')],
      [manufactured, ''],
      [tr('Radio Baud', 'نرخ باود رادیو'), value('RADIO.BAUD')],
      [tr('Radio Protocol', 'پروتکل رادیو'), radioProtocolText(value('RADIO.MODE'))],
      [statusCode, status('RADIO.STATUS')],
      [tr('Spacing', 'فاصله کانال‌ها'), value('RADIO.CHANNEL_SPACING')],
      [tr('Maximum Frequency', 'بیشترین فرکانس'), value('RADIO.FREQ_UPPER_LIMIT')],
      [tr('Minimum Frequency', 'کمترین فرکانس'), value('RADIO.FREQ_LOWER_LIMIT')],
      [tr('Radio Power', 'توان رادیو'), capitalizeWord(value('RADIO.POWER'))],
    ),
    infoSection(
      tr('Other', 'سایر'),
      [tr('Enable GPS', 'GPS فعال'), constellation('GPS')],
      [tr('Enable BEIDOU', 'BEIDOU فعال'), constellation('BEIDOU')],
      [tr('Enable GLONASS', 'GLONASS فعال'), constellation('GLONASS')],
      [tr('Enable GALILEO', 'GALILEO فعال'), constellation('GALILEO')],
      [tr('Enable SBAS', 'SBAS فعال'), constellation('SBAS')],
      [tr('Enable QZSS', 'QZSS فعال'), constellation('QZSS')],
      [tr('Enable IRNSS', 'IRNSS فعال'), constellation('NAVIC')],
      [tr('Bluetooth Model', 'مدل بلوتوث'), value('BLUETOOTH.MODEL')],
      [tr('Antenna Type', 'نوع آنتن'), value('ANTENNA.TYPE')],
      [tr('Radius', 'شعاع'), antennaMetres('R')],
      [tr('SHMP Offset', 'آفست SHMP'), antennaMetres('H')],
      [tr('L1 Offset', 'آفست L1'), antennaMetres('H', 'HL1')],
      [tr('L2 Offset', 'آفست L2'), antennaMetres('H', 'HL2')],
    ),
  ]
}

/** The sum in metres; '' when one of the values is missing. */
function tenthsOfMillimetresText(values: string[]): string {
  // Parsing keeps the order and length of the list, with undefined in the place of a value that
  // gives no number.
  const numbers = values.map(realField)
  // One missing part voids the whole sum: H without HL1 would otherwise look like a complete L1
  // offset, too short by the missing part.
  if (numbers.includes(undefined)) return ''
  // After the check above no undefined is left; `?? 0` is there for the type checker, which does
  // not narrow the array through `includes`.
  const sum = numbers.reduce<number>((total, value) => total + (value ?? 0), 0)
  // A metre has 10,000 tenths of a millimetre. H = 850 and HL1 = 123 add up to 973, which is
  // 0.0973 m and is shown as "0.097".
  return (sum / 10_000).toFixed(3)
}
