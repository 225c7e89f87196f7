/*
 * Builds the rover page as a `SettingsForm` whose values join the receiver's reports, the stored
 * settings and the active NTRIP profile. `readRoverMode` gathers these, `roverModeSections` lays
 * out rows for the chosen datalink, and `roverModeProblem` makes the checks that span rows.
 * `roverSetup` puts the values into the driver's terms, and the driver makes the command lines
 * from them. The driver is looked up through `activeDriver.value` whenever a function runs, so the
 * choices follow the receiver that is connected at that moment. What was accepted goes to two
 * stores, with the datalink kept apart from the rest.
 */
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useSetting } from '../../app/ui/hooks.tsx'
import { SettingSwitchRow, SwitchRow } from '../../app/ui/rows.tsx'
import { effectiveRoverDatalink } from '../../corrections/correctionRules.ts'
import { MountpointSettings } from '../../corrections/MountpointSettings.tsx'
import { NtripProfileCard } from '../../corrections/NtripProfileCard.tsx'
import { ntripProfileStore } from '../../corrections/ntripProfiles.ts'
import { deviceStateNumber, deviceStateText, liveValue } from '../link/liveData.ts'
import { activeDriver } from '../link/receiver.ts'
import type { DatalinkKind } from '../protocols/capabilities.ts'
import type { RoverSetupSettings } from '../protocols/driver.ts'
import { integerField } from '../protocols/fields.ts'
import { CorrectionLinkCard } from './CorrectionLinkCard.tsx'
import { commonLines } from './commonLines.ts'
import { PppStatusCard } from './PppStatusCard.tsx'
import { type RadioValues, radioFrequency, radioFrequencyTable, radioRows } from './radioRows.ts'
import { type Caster, casterOf, receiverCasterProblem } from './roverCaster.ts'
import type { FormControl, Row, RowProblem, Section, SettingsForm } from './settingsForm.ts'
import { inFlag, inInteger, inReal, inText, storedValues } from './storedValues.ts'

/**
 * The radio and caster fields lie flat beside the page's own, so that `radioRows` and
 * `receiverCasterProblem` can take the whole object. The caster fields have no key in `stored`:
 * they are read from the active NTRIP profile.
 */
export interface RoverModeValues extends RadioValues, Caster {
  cutoffDeg: number
  diffDelayS: number
  ppkRecording: boolean
  /** One that the receiver offers. */
  datalink: DatalinkKind
  pppType: string
  /**
   * This and `baseCoordAlert` are left out of `roverSetup`, so they never reach the driver.
   */
  phoneAccess: boolean
  baseCoordAlert: boolean
}

/**
 * These serve where the receiver reports nothing. The property names must match `RoverModeValues`,
 * because `readRoverMode` spreads the result into the form values and `remember` hands the whole
 * values back to `write`.
 */
const stored = storedValues({
  cutoffDeg: inInteger('rover_cutoff_deg', 10),
  diffDelayS: inInteger('rover_diff_delay_s', 10),
  ppkRecording: inFlag('rover_ppk'),
  channel: inInteger('rover_radio_channel', 30),
  freq: inReal('rover_radio_freq', 455.875),
  userFreq: inFlag('rover_radio_user_freq'),
  protocolCode: inInteger('rover_radio_protocol_code', 3),
  pppType: inText('rover_ppp_type', 'HAS'),
  phoneAccess: inFlag('rover_phone_access'),
  baseCoordAlert: inFlag('rover_base_coord_alert', true),
})
/** Kept by its place in `datalinkTexts`, also while a receiver is connected that doesn't offer it. */
const storedDatalink = storedValues({ index: inInteger('rover_datalink', 0) })

/**
 * The order of these keys is part of what is stored: `remember` saves the position, so
 * 'internalRadio' is kept as 2. Moving or inserting a key would give numbers that are already
 * stored another meaning.
 */
const datalinkTexts: Record<DatalinkKind, Text> = {
  phoneInternet: tr('Phone Internet', 'اینترنت گوشی'),
  deviceInternet: tr('Device Internet', 'اینترنت دستگاه'),
  internalRadio: tr('Internal Radio', 'رادیو داخلی'),
  ppp: 'PPP',
}

/**
 * The stored position is weighed against what the connected receiver offers, so the answer can
 * change with the receiver while the stored number stays as it is.
 */
function datalinkInForce(): DatalinkKind {
  return effectiveRoverDatalink(activeDriver.value.settingOptions().datalinks, storedDatalink.read().index)
}

/** The value, if the receiver offers it; else the usual one, or the first that it offers. */
function offered<T>(choices: readonly T[], value: T, usual: T): T {
  // An empty list means there is nothing to choose from, so the value passes unchanged. With
  // choices 5 and 15, a value of 20 and a usual 10, neither is offered and the result is 5.
  if (choices.length === 0 || choices.includes(value)) return value
  return choices.includes(usual) ? usual : choices[0]
}

/** What the receiver told goes before what was set last. */
function readRoverMode(): RoverModeValues {
  // Later entries of the returned object win over earlier ones: stored values come first, then
  // single reports, then the channel group, and the caster last.
  const options = activeDriver.value.settingOptions()
  const values = stored.read()
  // A missing report is turned into '' before parsing. The `??` behind each call falls back only
  // on undefined or null, so a 0 that comes out of here still counts as told.
  const told = (key: string) => integerField(String(deviceStateNumber(key) ?? ''))
  // Only a real boolean counts as a report; anything else leaves the stored switch in place.
  const ppk = liveValue('device_ppk')
  // The first offered code serves as the usual protocol. With no protocols it is undefined, but
  // `offered` has then already returned the value itself.
  const protocols = options.radioProtocols.map(({ code }) => code)
  const protocol = told('device_radio_protocol') ?? values.protocolCode
  return {
    ...values,
    cutoffDeg: offered(options.cutoffChoicesDeg, told('device_cutoff_angle') ?? values.cutoffDeg, 10),
    diffDelayS: offered(options.diffDelayChoicesS, told('device_diff_delay') ?? values.diffDelayS, 10),
    ppkRecording: typeof ppk === 'boolean' ? ppk : values.ppkRecording,
    datalink: datalinkInForce(),
    ...reportedChannel(told('device_radio_channel')),
    protocolCode: offered(protocols, protocol, protocols[0]),
    pppType: offered(options.pppTypes, deviceStateText('device_ppp_type') || values.pppType, 'HAS'),
    ...casterOf(ntripProfileStore.active),
  }
}

/**
 * Channels count from 1 and the table from 0. Without a report the default 0 looks up index -1,
 * finds nothing and returns an empty object, so the stored channel, frequency and switch stay
 * together. For a table of 441 and 442.5, channel 2 gives 442.5.
 */
function reportedChannel(channel = 0): Partial<RadioValues> {
  const table = radioFrequencyTable()
  const freq = table[channel - 1]
  if (freq === undefined) return {}
  const { customFrequencyAllowed } = activeDriver.value.settingOptions()
  // The last channel of the table is taken as the one with a free frequency, if the receiver
  // allows that. All three fields are replaced at once so that the frequency belongs to the
  // channel.
  return { channel, freq, userFreq: customFrequencyAllowed && channel === table.length }
}

/**
 * Both `commands` and `unsendableText` go through here, so the check judges the same set-up that
 * is sent. Names are trimmed and an empty host becomes undefined, but the password stays as typed,
 * since spaces may belong to it.
 */
function roverSetup(values: RoverModeValues): RoverSetupSettings {
  return {
    cutoffDeg: values.cutoffDeg,
    diffDelayS: values.diffDelayS,
    ppkRecording: values.ppkRecording,
    datalink: values.datalink,
    ntripHost: values.host.trim() || undefined,
    ntripPort: integerField(values.port),
    ntripMountpoint: values.mountpoint.trim(),
    ntripUser: values.user.trim(),
    ntripPassword: values.pass,
    radioChannel: values.channel,
    radioFrequencyMhz: radioFrequency(values),
    customFrequency: values.userFreq,
    radioProtocol: values.protocolCode,
    pppType: values.pppType,
  }
}

/** Rover set-up of all receivers without a rover page of their own: their drivers know the lines. */
export const roverModeForm: SettingsForm<RoverModeValues> = {
  needs: 'roverSettings',
  sends: 'all',
  title: () => tr('Rover Mode Settings', 'تنظیمات حالت روور'),
  read: readRoverMode,
  sections: roverModeSections,
  check: roverModeProblem,
  commands: (values) => commonLines(activeDriver.value.roverSettingsCommands(roverSetup(values))),
  savedText: tr('Rover settings saved', 'تنظیمات روور ذخیره شد'),
  async remember(values) {
    // The result is kept rather than returned at once, so that the datalink is still written when
    // this write reports failure.
    const isStored = await stored.write(values)
    // A datalink that is already in force is not written. If 3 (PPP) is stored and the present
    // receiver falls back to another datalink, saving that page leaves the 3 for a receiver that
    // does offer PPP.
    if (values.datalink === datalinkInForce()) return isStored
    const index = Object.keys(datalinkTexts).indexOf(values.datalink)
    return (await storedDatalink.write({ index })) && isStored
  },
}

/**
 * The internal radio is judged by its channel alone. The other datalinks are judged by the caster,
 * and their problem is reported under 'host'.
 */
function roverModeProblem(values: RoverModeValues): RowProblem | undefined {
  const { datalink, channel, userFreq } = values
  if (datalink === 'internalRadio') {
    const table = radioFrequencyTable()
    // A free frequency needs no table entry, and an empty table gives nothing to check against.
    // Otherwise channel 9 of a table with 8 entries is refused, because index 8 is undefined.
    const isKnown = userFreq || table.length === 0 || table[channel - 1] !== undefined
    return isKnown
      ? undefined
      : { row: 'channel', text: tr('This receiver has no such channel', 'این گیرنده چنین کانالی ندارد') }
  }
  // Only a receiver that calls the caster by itself needs a complete address, login and mount
  // point. For the others it is enough that the driver can make its lines.
  const text = datalink === 'deviceInternet' ? receiverCasterProblem(values) : unsendableText(values)
  return text === undefined ? undefined : { row: 'host', text }
}

/** Some receivers are told the caster on every datalink. */
function unsendableText(values: RoverModeValues): Text | undefined {
  const driver = activeDriver.value
  const setup = roverSetup(values)
  // An empty list of commands is the sign that the driver can't express this set-up; only then is
  // it asked for the reason.
  return driver.roverSettingsCommands(setup).length > 0 ? undefined : driver.roverSettingsProblem(setup)
}

function roverModeSections(
  values: RoverModeValues,
  control: FormControl<RoverModeValues>,
): (Section<RoverModeValues> | false)[] {
  // Built first, because a receiver that offers none of these settings gets no card at all instead
  // of an empty one.
  const general = generalRows()
  return [
    general.length > 0 && { title: tr('General Parameters', 'پارامترهای عمومی'), rows: general },
    {
      title: tr('Datalink Settings', 'تنظیمات لینک داده'),
      rows: [
        {
          kind: 'choice',
          key: 'datalink',
          title: tr('Datalink', 'لینک داده'),
          choices: activeDriver.value.settingOptions().datalinks,
          label: (kind) => datalinkTexts[kind],
        },
      ],
    },
    ...datalinkSections(values, control),
    {
      rows: [
        {
          kind: 'switch',
          key: 'baseCoordAlert',
          title: tr('Base Coordinates Change Alert (VRS excluded)', 'هشدار تغییر مختصات بیس (به‌جز VRS)'),
          subtitle: keptInApp,
        },
      ],
    },
  ]
}

const keptInApp = tr('Kept in the app, not sent', 'در برنامه می‌ماند و ارسال نمی‌شود')

/**
 * A row appears only for what the driver offers. A value without a row still stays in the form and
 * still reaches `roverSetup`.
 */
function generalRows(): Row<RoverModeValues>[] {
  const { cutoffChoicesDeg, diffDelayChoicesS, ppkRecordingOffered } = activeDriver.value.settingOptions()
  const rows: (Row<RoverModeValues> | false)[] = [
    cutoffChoicesDeg.length > 0 && {
      kind: 'choice',
      key: 'cutoffDeg',
      title: tr('Cut-Off Angle', 'زاویه قطع'),
      choices: cutoffChoicesDeg,
      label: (degrees) => `${degrees}°`,
    },
    diffDelayChoicesS.length > 0 && {
      kind: 'choice',
      key: 'diffDelayS',
      title: tr('Diff Delay', 'تأخیر تصحیحات'),
      choices: diffDelayChoicesS,
      label: (seconds) => tr(`${seconds} s`, `${seconds} ثانیه`),
    },
    ppkRecordingOffered && {
      kind: 'switch',
      key: 'ppkRecording',
      title: tr('PPK Recording', 'ثبت PPK'),
      subtitle: tr('Record raw observations for post-processing', 'ثبت مشاهدات خام برای پس‌پردازش'),
    },
  ]
  // The filter also narrows the type, so the caller can count real rows by `length`.
  return rows.filter((row) => row !== false)
}

/**
 * The setting says "disabled" while the switch says "enabled", so both directions are inverted. A
 * setting that was never written counts as on. The change is written at once and doesn't wait for
 * the form to be applied.
 */
function NtripStartsWithLink() {
  const [isOff, setOff] = useSetting('disable_ntrip', 'flag')
  return (
    <SwitchRow
      title={tr('Auto Connect to Network', 'اتصال خودکار به شبکه')}
      subtitle={tr(
        'Start NTRIP automatically when the receiver connects',
        'شروع خودکار NTRIP هنگام اتصال گیرنده',
      )}
      value={isOff !== true}
      onChange={(on) => void setOff(!on)}
    />
  )
}

function datalinkSections(
  values: RoverModeValues,
  control: FormControl<RoverModeValues>,
): Section<RoverModeValues>[] {
  // The profile card and mount point list work on their own stores, not through form rows; they
  // are shared by the two datalinks that need a caster.
  const caster = {
    content: (
      <>
        <NtripProfileCard />
        <MountpointSettings datalink={values.datalink} />
      </>
    ),
  }
  // There is no default branch, so under strict null checks a new `DatalinkKind` fails to compile
  // here until it gets its sections.
  switch (values.datalink) {
    // The two switches below write different settings, `rover_net_auto_connect` and
    // `disable_ntrip`, and neither is part of the form values.
    case 'phoneInternet':
      return [
        caster,
        {
          content: (
            <>
              <SectionCard>
                <SettingSwitchRow
                  settingKey="rover_net_auto_connect"
                  title={tr('Auto connect to network', 'اتصال خودکار به شبکه')}
                  subtitle={tr(
                    'Start NTRIP automatically when the receiver connects in rover mode, also after it had another mode or datalink',
                    'وقتی گیرنده در حالت رور وصل شد، NTRIP خودکار شروع شود، حتی پس از حالت یا لینک داده دیگر',
                  )}
                />
              </SectionCard>
              <CorrectionLinkCard />
              <SectionCard>
                <NtripStartsWithLink />
              </SectionCard>
            </>
          ),
        },
      ]
    case 'deviceInternet':
      return [
        caster,
        {
          rows: [
            {
              kind: 'switch',
              key: 'phoneAccess',
              title: tr('Phone Internet Access', 'دسترسی به اینترنت گوشی'),
              subtitle: joinTexts(
                tr(
                  "Let the receiver use the phone's internet connection",
                  'به گیرنده اجازه استفاده از اینترنت گوشی را بده',
                ),
                ' · ',
                keptInApp,
              ),
            },
          ],
        },
      ]
    case 'internalRadio':
      // A page with more values has these rows too.
      return [
        {
          title: tr('Radio Settings', 'تنظیمات رادیو'),
          rows: radioRows(values, control) as Row<RoverModeValues>[],
        },
      ]
    // Without any offered types the choice is dropped, while the note and the status card remain.
    case 'ppp': {
      const { pppTypes } = activeDriver.value.settingOptions()
      return [
        {
          rows: [
            pppTypes.length > 0 && {
              kind: 'choice',
              key: 'pppType',
              title: tr('Data Type', 'نوع داده'),
              choices: pppTypes,
              label: (type) => type,
            },
          ],
          note: tr(
            'PPP uses satellite-delivered corrections. No datalink configuration is required.',
            'PPP از تصحیحات ماهواره‌ای استفاده می‌کند. نیازی به پیکربندی لینک داده نیست.',
          ),
        },
        { content: <PppStatusCard /> },
      ]
    }
  }
}
