/*
 * Reads, shows and changes the device settings of a SANDING receiver on the shared settings
 * screen. The table `switches` drives what can be changed: the parsing, the switch rows and the
 * SET lines. The table `reported` drives the rows that are shown as told. Answers to `questions`
 * become `DeviceValues` in `readDeviceValues`, `deviceSections` lays them out, and `commands`
 * turns the values back into lines.
 */
import type { ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import type { Section, SettingsForm } from '../settings/settingsForm.ts'
import { sandingList, sandingValue, sandingWord } from './sandingReceiver.ts'
import { onOff, settingLines } from './sandingRows.ts'

type Switch = 'voice' | 'ppp' | 'fence'

/** Undefined is what the receiver has not told. */
interface DeviceValues extends Partial<Record<Switch, boolean>> {
  /** In the order of `reported`. */
  told: string[]
  languages: readonly string[]
}

const switches: { key: Switch; setting: string; title: Text }[] = [
  { key: 'voice', setting: 'DEVICE.VOICE_ENABLE', title: tr('Voice Control', 'راهنمای صوتی') },
  { key: 'ppp', setting: 'GNSS.BDSPPP_ENABLE', title: tr('Dynamic PPP', 'PPP دینامیک') },
  { key: 'fence', setting: 'ELECFENCE.ALARM_ENABLE', title: tr('Geo-fence Alarm', 'هشدار حصار جغرافیایی') },
]

/**
 * The position of an entry ties its title to its answer in `told`. A setting added here or to
 * `switches` also needs a GET line in `questions`, which is written out by hand.
 */
const reported = [
  { setting: 'DEVICE.CUR_LANGUAGE', title: tr('Language', 'زبان') },
  { setting: 'GNSS.FIX_MODE', title: tr('Fix Mode', 'حالت فیکس') },
  { setting: 'ELECFENCE.AUTH_SCOPE', title: tr('Geo-fence Zone', 'محدوده حصار جغرافیایی') },
]

const form: SettingsForm<DeviceValues> = {
  family: 'sanding',
  sends: 'at once',
  title: () => tr('Device Settings', 'تنظیمات دستگاه'),
  questions: () => [
    'GET,DEVICE.VOICE_ENABLE',
    'GET,DEVICE.CUR_LANGUAGE',
    'GET,DEVICE.AVAILABLE_LANGUAGE',
    'GET,GNSS.BDSPPP_ENABLE',
    'GET,GNSS.FIX_MODE',
    'GET,ELECFENCE.ALARM_ENABLE',
    'GET,ELECFENCE.AUTH_SCOPE',
  ],
  read: readDeviceValues,
  sections: deviceSections,
  // A line is built for each entry of `switches`, not just for the one that was tapped. A switch
  // that the receiver has not told reaches `onOff` as undefined.
  commands: (values) =>
    settingLines(switches.map(({ key, setting }) => `SET,${setting},${onOff(values[key])}`)),
}

function readDeviceValues(): DeviceValues {
  const isOn = switches.map(({ key, setting }) => {
    const word = sandingWord(setting)
    // No answer stays undefined, so that the row can say so instead of passing for off. Any word
    // but ON counts as off.
    return [key, word === '' ? undefined : word === 'ON']
  })
  return {
    ...Object.fromEntries(isOn),
    told: reported.map(({ setting }) => sandingValue(setting)),
    languages: sandingList('DEVICE.AVAILABLE_LANGUAGE'),
  }
}

function deviceSections(values: DeviceValues): Section<DeviceValues>[] {
  // An empty list joins to an empty string, which leaves the note out below. In the Persian text
  // the isolate characters keep the joined names reading left to right.
  const languages = values.languages.join(', ')
  return [
    {
      rows: switches.map(({ key, title }) => ({
        kind: 'switch',
        key,
        title,
        subtitle:
          values[key] === undefined
            ? tr('Not reported by the receiver', 'گیرنده آن را اعلام نکرده است')
            : undefined,
      })),
    },
    {
      title: tr('Reported by the receiver', 'اعلام‌شده توسط گیرنده'),
      rows: reported.map(({ title }, index) => ({ kind: 'value', title, value: values.told[index] })),
      note:
        languages === ''
          ? undefined
          : tr(`Receiver supports: ${languages}`, `زبان‌های گیرنده: \u2066${languages}\u2069`),
    },
    {
      notice: {
        title: tr('Read-only rows', 'ردیف‌های فقط‌خواندنی'),
        text: tr(
          'Language, Fix Mode and Geo-fence Zone are shown as the receiver reports them. Their setters have not been verified on this hardware, so they are not editable here.',
          'زبان، حالت فیکس و محدوده حصار جغرافیایی همان‌طور که گیرنده اعلام می‌کند نشان داده می‌شوند. تغییر آن‌ها روی این سخت‌افزار آزموده نشده است و به همین دلیل اینجا ممکن نیست.',
        ),
      },
    },
  ]
}

/** The switches of SANDING receivers: each is sent at once, and moves when the receiver reports it. */
export default function SandingDeviceSettingsScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={form} close={close} />
}
