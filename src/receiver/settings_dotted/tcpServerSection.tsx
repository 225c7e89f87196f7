/*
 * Builds the section where the TCP server for phone corrections is typed or picked from the saved
 * profiles. The form's host and port are what counts; the profile name shown is found by comparing
 * them with the saved records. Picking a profile makes it the active one in the app at once and
 * then copies its address into the form.
 */
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { hostProblem, portProblem } from '../../corrections/casterAddress.ts'
import {
  setActiveTcpServerProfile,
  tcpServerProfileDisplayName,
  tcpServerProfileStore,
} from '../../corrections/tcpServers.ts'
import { casterTitle, manageText } from '../settings/casterSections.tsx'
import type { FormControl, Section } from '../settings/settingsForm.ts'
import type { DottedRoverValues } from './roverCommands.ts'

const nameText = tr('Name', 'نام')
const MANAGE = 'manage'
const CUSTOM = ''

/** A server that sends corrections to this device without any request. */
export function tcpServerSection(
  values: DottedRoverValues,
  control: FormControl<DottedRoverValues>,
): Section<DottedRoverValues> {
  const { tcpHost, tcpPort } = values
  const { records } = tcpServerProfileStore
  // The form does not hold a profile id, so editing either field by hand turns the name into
  // "Custom". Stored values are trimmed because the form gets them trimmed. Of several profiles
  // with the same address, the first is shown.
  const profile = records.find(({ host, port }) => host.trim() === tcpHost && port.trim() === tcpPort)

  async function pick(): Promise<void> {
    const chosen = await showOptionPickerSheet<string>({
      title: nameText,
      current: profile?.id ?? CUSTOM,
      options: [
        ...records.map((record) => ({
          value: record.id,
          label: tcpServerProfileDisplayName(record),
          note: `\u2066${record.host.trim()}:${record.port.trim()}\u2069`,
        })),
        { value: CUSTOM, label: customText },
        { value: MANAGE, label: manageText },
      ],
    })
    if (chosen === undefined) return
    if (chosen === MANAGE) {
      // Remembered to tell whether another profile became active on the managing screen. If not,
      // the address in the form is left as it was typed.
      const before = tcpServerProfileStore.active
      await openScreen('tcpServers')
      if (tcpServerProfileStore.active === before) return
    } else await setActiveTcpServerProfile(chosen)
    // Read only now, because both branches above may have changed it. After choosing "Custom"
    // there may be no active profile, and then host and port stay for further editing.
    const { active } = tcpServerProfileStore
    if (active) control.change({ tcpHost: active.host.trim(), tcpPort: active.port.trim() })
  }

  return {
    title: casterTitle,
    rows: [
      {
        kind: 'value',
        title: nameText,
        value: profile ? tcpServerProfileDisplayName(profile) : customText,
        onTap: () => void pick(),
      },
      {
        kind: 'text',
        key: 'tcpHost',
        title: tr('Host', 'هاست'),
        keyboard: 'url',
        check: hostProblem,
      },
      {
        kind: 'text',
        key: 'tcpPort',
        title: tr('Port', 'پورت'),
        keyboard: 'numeric',
        check: portProblem,
      },
    ],
  }
}

const customText: Text = tr('Custom', 'سفارشی')
