/*
 * Builds three sections of labelled rows from the driver's last told values each time it is
 * called. It sends no queries itself, so a key that was never answered gives an empty value.
 */
import { tr } from '../../../app/texts.ts'
import type { DeviceInfoSection } from '../driver.ts'
import { infoSection, withUnit } from '../texts/deviceInfo.ts'

/** Device information of SANDING receivers; `value` gives what the receiver last told of a key, or ''. */
export function sicInfoSections(value: (key: string) => string): DeviceInfoSection[] {
  // Picks one part of the "|" list: in "0|SD1|0|0|0|0|SANDING|T7|20250830|T7.1|UM980" index 7 is
  // the model T7 and index 10 the board UM980. A short or empty reply gives ''.
  const info = (index: number) => value('DEVICE.INFO').split('|')[index] ?? ''
  // "TRIMTALK|SOUTH" is shown as "TRIMTALK, SOUTH"; the stored value keeps its separators.
  const list = (key: string) => value(key).replaceAll('|', ', ')
  return [
    infoSection(
      tr('Device', 'دستگاه'),
      [tr('Model', 'مدل'), info(7)],
      [tr('Brand', 'برند'), info(6)],
      [tr('Serial', 'شماره سریال'), value('DEVICE.INFO.SN')],
      [tr('Board', 'برد'), info(10)],
      [tr('Firmware', 'میان‌افزار'), info(9)],
      [tr('Battery', 'باتری'), withUnit(value('DEVICE.POWER_FREE'), '%')],
    ),
    infoSection(
      tr('Working', 'کارکرد'),
      [tr('Work Mode', 'حالت کاری'), value('DEVICE.CUR_SYSMODE')],
      [tr('Datalink', 'لینک داده'), value('DEVICE.CUR_DATALINK')],
      [tr('Available Datalinks', 'لینک‌های داده موجود'), list('DEVICE.AVAILABLE_DATALINK')],
      [tr('Available Functions', 'قابلیت‌های موجود'), list('DEVICE.AVAILABLE_FUNCTION')],
      [tr('Cut-off Angle', 'زاویه قطع'), value('GNSS.CUTANGLE')],
      [tr('Raw Recording', 'ثبت داده خام'), value('DEVICE.RECORD.RTK_RECORD')],
      [tr('Record Interval', 'فاصله زمانی ثبت'), value('DEVICE.RECORD.INTERVAL')],
    ),
    infoSection(
      tr('Radio', 'رادیو'),
      [tr('Radio Model', 'مدل رادیو'), value('UHF.INFO.MODEL')],
      [tr('Base ID', 'شناسه بیس'), value('UHF.BASE_ID')],
      [tr('Protocols', 'پروتکل‌ها'), list('UHF.AVAILABLE_PROTOCOL')],
      [tr('Antenna', 'آنتن'), list('ANTENNA.INFO')],
    ),
  ]
}
