/*
 * Lays out the device information page of an ATLAS receiver as five sections of label and value.
 * It keeps nothing itself: each row asks the `value` callback for the receiver's last answer, so a
 * call shows the state of that moment. Some rows show a whole answer, others one comma-separated
 * part of it, and a few pass through a helper that adds a unit or rewrites a word. What the
 * receiver hasn't told comes through as an empty text.
 */
import { tr } from '../../../app/texts.ts'
import type { DeviceInfoSection } from '../driver.ts'
import { capitalizeWord, enableFlagText, infoSection, withUnit } from '../texts/deviceInfo.ts'

/** Device information of ATLAS receivers; `value` gives what the receiver last told of a key, or ''. */
export function atlasInfoSections(value: (key: string) => string, model: string): DeviceInfoSection[] {
  // One part of an answer, counted from 0: when VERSION holds "A, 2.3, 4", index 1 gives "2.3". An
  // index past the end gives ''. The position is all that identifies a part, so a comma inside a
  // value, say in a WiFi name, moves the later parts up by one.
  const field = (key: string, index: number) => value(key).split(',')[index]?.trim() ?? ''
  return [
    infoSection(
      tr('Device info', 'اطلاعات دستگاه'),
      [tr('Serial', 'شماره سریال'), value('SERIAL')],
      [tr('Model', 'مدل'), model],
      [tr('Bluetooth Name', 'نام بلوتوث'), value('BLUETOOTH_NAME')],
      [tr('Hardware Version', 'نسخه سخت‌افزار'), field('VERSION', 0)],
      [tr('Firmware Version', 'نسخه میان‌افزار'), field('VERSION', 1)],
      [tr('Protocol Version', 'نسخه پروتکل'), field('VERSION', 2)],
      [tr('Manufacture Date', 'تاریخ ساخت'), value('MANUFACTUREDATE')],
      [tr('Work Mode', 'حالت کاری'), capitalizeWord(value('MODE'))],
      [tr('Current DataLink', 'لینک داده فعلی'), capitalizeWord(value('DATALINK'))],
      [tr('Power Source', 'منبع تغذیه'), capitalizeWord(value('POWER.SOURCE'))],
      [tr('Battery Power', 'شارژ باتری'), value('POWER.BATTERYLEVEL')],
      [tr('Features', 'قابلیت‌ها'), value('FEATURES')],
    ),
    infoSection(
      tr('GNSS info', 'اطلاعات GNSS'),
      [tr('GNSS Board', 'برد GNSS'), field('GNSS.INFO', 0)],
      [tr('Board Serial', 'شماره سریال برد'), field('GNSS.INFO', 1)],
      [tr('Board Id', 'شناسه برد'), field('GNSS.INFO', 2)],
      [tr('Board Firmware', 'میان‌افزار برد'), field('GNSS.INFO', 3)],
      [tr('Antenna Type', 'نوع آنتن'), field('ANTENNA', 0)],
      [tr('Antenna Radius', 'شعاع آنتن'), withUnit(field('ANTENNA', 1), ' mm')],
      [tr('Antenna Height', 'ارتفاع آنتن'), withUnit(field('ANTENNA', 2), ' mm')],
      [tr('L1 Offset', 'آفست L1'), withUnit(field('ANTENNA', 3), ' mm')],
      [tr('L2 Offset', 'آفست L2'), withUnit(field('ANTENNA', 4), ' mm')],
      [tr('Cut-off Angle', 'زاویه قطع'), value('CUTOFF')],
      [tr('Satellite Systems', 'سامانه‌های ماهواره‌ای'), enabledCountText(value('SATELLITESYSTEM'))],
      [tr('Differential Interval', 'فاصله زمانی تصحیحات'), value('DIFF_INTERVAL')],
    ),
    infoSection(
      tr('IMU info', 'اطلاعات IMU'),
      [tr('IMU Module', 'ماژول IMU'), field('INS.INFO', 0)],
      [tr('IMU Serial', 'شماره سریال IMU'), field('INS.INFO', 1)],
      [tr('IMU Firmware', 'میان‌افزار IMU'), field('INS.INFO', 2)],
    ),
    infoSection(
      tr('Network info', 'اطلاعات شبکه'),
      ['IMEI', value('IMEI')],
      [tr('Mobile', 'اینترنت همراه'), enableFlagText(field('MOBILE', 0))],
      [tr('NTRIP Protocol', 'پروتکل NTRIP'), field('NETWORK', 0)],
      [tr('NTRIP Host', 'هاست NTRIP'), field('NETWORK', 1)],
      [tr('NTRIP Port', 'پورت NTRIP'), field('NETWORK', 2)],
      [tr('NTRIP Mountpoint', 'مانت‌پوینت NTRIP'), field('NETWORK', 3)],
      [tr('NTRIP User', 'کاربر NTRIP'), field('NETWORK', 4)],
      [tr('WiFi Mode', 'حالت وای‌فای'), field('WLAN0', 0)],
      [tr('WiFi SSID', 'نام وای‌فای'), field('WLAN0', 1)],
      [tr('WiFi IP', 'آی‌پی وای‌فای'), field('WLAN0', 4)],
      [tr('WiFi Channel', 'کانال وای‌فای'), value('WLAN0_CHANNEL')],
    ),
    infoSection(
      tr('Survey', 'برداشت'),
      [tr('Marker Name', 'نام نقطه'), value('MARKER_NAME')],
      [tr('Rover Cut-off', 'زاویه قطع روور'), field('ROVER', 0)],
      [tr('Rover Diff Delay', 'تأخیر تصحیحات روور'), field('ROVER', 1)],
      [tr('Static Interval', 'فاصله زمانی استاتیک'), field('STATIC', 2)],
      [tr('Static Measure', 'نوع اندازه‌گیری استاتیک'), capitalizeWord(field('STATIC', 4))],
      [tr('Static Antenna Height', 'ارتفاع آنتن استاتیک'), field('STATIC', 5)],
      [tr('Static File Type', 'نوع فایل استاتیک'), field('STATIC', 6)],
      [tr('PPK Recording', 'ثبت PPK'), enableFlagText(value('PPK'))],
      [tr('Raw Recording', 'ثبت داده خام'), enableFlagText(value('RECORD'))],
      [tr('Record Interval', 'فاصله زمانی ثبت'), value('RECORD_INTERVAL')],
    ),
  ]
}

/**
 * "ENABLE, DISABLE,ENABLE," becomes "2 / 3 enabled": the flags are trimmed, and the empty piece
 * behind the last comma is left out of the total.
 */
function enabledCountText(flags: string): string {
  // Without this, a receiver that hasn't answered yet would show "0 / 0 enabled".
  if (flags === '') return ''
  const systems = flags.split(',').map((flag) => flag.trim())
  // Only the exact word in capitals counts as enabled; any other flag that isn't empty still adds
  // to the total.
  const enabled = systems.filter((flag) => flag === 'ENABLE').length
  return `${enabled} / ${systems.filter(Boolean).length} enabled`
}
