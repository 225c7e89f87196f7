/*
 * Builds the sections in which a rover's caster and its mount point are chosen. The form holds a
 * copy of the caster's values, and the NTRIP profile behind them is looked up from that copy each
 * time the sections are built. Choosing a profile first makes it the active one and then copies it
 * into the form; choosing a mount point writes it to the profile as well as to the form.
 */
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { MountpointSettings } from '../../corrections/MountpointSettings.tsx'
import {
  hasNoHost,
  ntripProfileDisplayName,
  ntripProfileRowSubtitle,
  ntripProfileStore,
  saveNtripProfile,
  setActiveNtripProfile,
} from '../../corrections/ntripProfiles.ts'
import type { DatalinkKind } from '../protocols/capabilities.ts'
import { type Caster, casterOf, isMakersCaster, profileOf } from './roverCaster.ts'
import type { FormControl, Row, Section } from './settingsForm.ts'

export const casterTitle = tr('CORS Settings', 'تنظیمات CORS')
export const manageText = tr('Manage servers…', 'مدیریت سرورها…')
const MANAGE = 'manage'

/** The caster whose corrections the rover takes, and its mount point. `datalink` tells who calls it. */
export function casterSections<V extends Caster>(
  values: V,
  control: FormControl<Caster>,
  datalink: DatalinkKind,
): Section<V>[] {
  const caster = casterOf(values)
  const { host, port, user, pass } = caster
  // Values that match no profile are still shown, under their host; with a blank host the row asks
  // for a choice instead.
  const profile = profileOf(caster)
  const name = profile ? ntripProfileDisplayName(profile) : host.trim()

  async function pick(): Promise<void> {
    // Profiles without a host are left out, and the entry for managing servers comes last, so it
    // is there even when no profile can be offered.
    const chosen = await showOptionPickerSheet<string>({
      title: casterTitle,
      current: profile?.id,
      options: [
        ...ntripProfileStore.records
          .filter((record) => !hasNoHost(record))
          .map((record) => ({
            value: record.id,
            label: ntripProfileDisplayName(record),
            note: ntripProfileRowSubtitle(record),
          })),
        { value: MANAGE, label: manageText },
      ],
    })
    if (chosen === undefined) return
    if (chosen === MANAGE) {
      // Remembered before the screen opens: if the same profile is active afterwards, the form
      // keeps its values, including any that differ from that profile.
      const before = ntripProfileStore.active
      await openScreen('ntripProfiles')
      if (ntripProfileStore.active === before) return
    } else await setActiveNtripProfile(chosen)
    // Reads the active profile only now, after either branch has been awaited, so that the form
    // gets the new one and not the one before.
    control.change(casterOf(ntripProfileStore.active))
  }

  async function takeMountpoint(chosen: string): Promise<void> {
    // Without a matching profile the mount point goes into the form alone.
    if (profile) await saveNtripProfile({ ...profile, mountpoint: chosen })
    control.change({ mountpoint: chosen })
  }

  // Address and login of the maker's own caster are nobody's concern.
  const isHidden = isMakersCaster(caster) || host.trim() === ''
  // Hidden rows become false in this list. The password shows as six dots whatever its length, so
  // the row does not give that away either.
  const rows: (Row<Caster> | false)[] = [
    {
      kind: 'value',
      key: 'host',
      title: tr('Name', 'نام'),
      value:
        name ||
        tr('No NTRIP profile selected — tap to choose', 'پروفایل NTRIP انتخاب نشده — برای انتخاب ضربه بزنید'),
      onTap: () => void pick(),
    },
    !isHidden && { kind: 'value', title: tr('Host', 'هاست'), value: host.trim() },
    !isHidden && { kind: 'value', key: 'port', title: tr('Port', 'پورت'), value: port.trim() },
    !isHidden && { kind: 'value', title: tr('User', 'نام کاربری'), value: user.trim() },
    !isHidden && {
      kind: 'value',
      key: 'pass',
      title: tr('Password', 'رمز عبور'),
      value: pass && '••••••',
    },
  ]
  // A page with more values has these rows too.
  return [
    { title: casterTitle, rows: rows as Row<V>[] },
    {
      content: (
        <MountpointSettings
          datalink={datalink}
          caster={caster}
          onPick={(chosen) => void takeMountpoint(chosen)}
        />
      ),
    },
  ]
}
