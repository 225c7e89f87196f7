/*
 * Describes the device settings page shared by receivers without one of their own. Its values come
 * from the app's storage, since these receivers can't be asked, and go back there through
 * `remember`. On the way to the receiver the active driver turns them into command lines, which
 * `commonLines` then names. Each list of choices serves twice: for the rows and for checking what
 * was stored.
 */
import { type Text, tr } from '../../app/texts.ts'
import { activeDriver } from '../link/receiver.ts'
import type { ReceiverOutputSettings } from '../protocols/driver.ts'
import { whyNotSettable } from './applyForm.ts'
import { commonLines } from './commonLines.ts'
import type { SettingsForm } from './settingsForm.ts'
import { inFlag, inInteger, inReal, storedValues } from './storedValues.ts'

/**
 * A rate taken off this list is also no longer accepted from storage: a stored 20 Hz is read as
 * the default, 1 Hz for positions.
 */
const ratesHz = [1, 2, 5, 10]
const timeZonesHours = [-8, -6, -5, -4, -3, 0, 1, 2, 3, 3.5, 4, 4.5, 5, 5.5, 5.75, 6, 7, 8, 9, 9.5, 10, 12]

/**
 * The keys are those under which values are already stored, so renaming one loses the user's
 * setting. The second argument is the default for a value that is absent or not offered.
 */
const stored = storedValues<ReceiverOutputSettings>({
  positionRateHz: inInteger('dev_cfg_position_hz', 1, ratesHz),
  imuRateHz: inInteger('dev_cfg_imu_hz', 5, ratesHz),
  tiltStream: inFlag('dev_cfg_tilt_tech', true),
  voice: inFlag('dev_cfg_voice', true),
  timeZoneHours: inReal('dev_cfg_timezone', 0, timeZonesHours),
})

/** "UTC+03:30". */
export function formatUtcOffset(hours: number): string {
  // Works on the absolute value and adds the sign later: -3.5 gives 210 minutes, so 3 and 30,
  // hence "UTC-03:30". Rounding -3.5 hours down directly would give -4.
  const minutes = Math.round(Math.abs(hours) * 60)
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `UTC${hours < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
}

const rateText = (rate: number): Text => tr(`${rate} Hz`, `${rate} هرتز`)

/** Device settings of all receivers without such a page of their own. They can't be asked for what they hold. */
export const commonDeviceForm: SettingsForm<ReceiverOutputSettings> = {
  needs: 'deviceSettings',
  sends: 'all',
  title: () => tr('Device Settings', 'تنظیمات دستگاه'),
  read: stored.read,
  // The driver is looked up at each call, so the lines are in the dialect of the receiver that is
  // active then.
  commands: (values) => commonLines(activeDriver.value.deviceSettingsCommands(values)),
  remember: stored.write,
  sections() {
    // Asked anew whenever the sections are built; one reason against sending disables every row of
    // the page.
    const disabled = whyNotSettable(commonDeviceForm) !== undefined
    return [
      {
        rows: [
          {
            kind: 'choice',
            key: 'positionRateHz',
            title: tr('Positioning Output Frequency', 'نرخ خروجی موقعیت'),
            choices: ratesHz,
            label: rateText,
            disabled,
          },
          {
            kind: 'choice',
            key: 'imuRateHz',
            title: tr('IMU Data Output Frequency', 'نرخ خروجی داده IMU'),
            choices: ratesHz,
            label: rateText,
            disabled,
          },
          {
            kind: 'choice',
            key: 'timeZoneHours',
            title: tr('Time Zone', 'منطقه زمانی'),
            choices: timeZonesHours,
            label: formatUtcOffset,
            disabled,
          },
        ],
      },
      {
        rows: [
          {
            kind: 'switch',
            key: 'tiltStream',
            title: tr('UGypsophila Technology', 'فناوری UGypsophila'),
            subtitle: tr('Tilt compensation (SAU attitude stream)', 'جبران‌سازی شیب (جریان وضعیت SAU)'),
            disabled,
          },
          {
            kind: 'switch',
            key: 'voice',
            title: tr('Enable Voice', 'فعال‌سازی صدا'),
            subtitle: tr('Spoken status prompts from the receiver', 'اعلان‌های صوتی وضعیت از گیرنده'),
            disabled,
          },
        ],
        note: tr(
          'The receiver does not tell these settings: the page shows what was sent last.',
          'گیرنده این تنظیمات را اعلام نمی‌کند: صفحه آخرین مقادیر ارسال‌شده را نشان می‌دهد.',
        ),
      },
    ]
  },
}
