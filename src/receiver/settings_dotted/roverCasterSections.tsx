/*
 * Builds the form sections in which a rover's source of corrections is chosen: an NTRIP caster
 * with its mount point, or a plain TCP server. The form's values lead, and the profile shown is
 * whichever stored one matches them, so no profile id is kept in the form. A pick goes the other
 * way: it makes a profile the active one in its store, then copies that profile's values into the
 * form through control.change.
 */
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { hostProblem, portProblem } from '../../corrections/casterAddress.ts'
import { MountpointSettings } from '../../corrections/MountpointSettings.tsx'
import {
  hasNoHost,
  ntripProfileDisplayName,
  ntripProfileRowSubtitle,
  ntripProfileStore,
  saveNtripProfile,
  setActiveNtripProfile,
} from '../../corrections/ntripProfiles.ts'
import {
  setActiveTcpServerProfile,
  tcpServerProfileDisplayName,
  tcpServerProfileStore,
} from '../../corrections/tcpServers.ts'
import type { FormControl, Section } from '../settings/settingsForm.ts'
import { casterOf, isMakersCaster, profileOf } from './roverCaster.ts'
import type { DottedRoverValues } from './roverCommands.ts'

const casterTitle = tr('CORS Settings', 'تنظیمات CORS')
const manageText = tr('Manage servers…', 'مدیریت سرورها…')
const nameText = tr('Name', 'نام')
/**
 * Stands among the profile ids as an option value, so no profile may have it as its id.
 */
const MANAGE = 'manage'
const CUSTOM = ''

/** The caster whose corrections the rover takes, and its mount point. */
export function casterSections(
  values: DottedRoverValues,
  control: FormControl<DottedRoverValues>,
): Section<DottedRoverValues>[] {
  const { host, port, user, pass, mountpoint } = values
  // A match needs all five caster fields to agree, mount point included. Otherwise the row falls
  // back to the bare host as its name.
  const profile = profileOf(values)
  const name = profile ? ntripProfileDisplayName(profile) : host.trim()

  async function pick(): Promise<void> {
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
      // The manager screen may change the active profile. If the same one is active on return, the
      // form keeps what it holds.
      const before = ntripProfileStore.active
      await openScreen('ntripProfiles')
      if (ntripProfileStore.active === before) return
    } else await setActiveNtripProfile(chosen)
    // Replaces all five caster fields together, so a login or mount point of the previous caster
    // cannot stay behind. With no active profile, casterOf hands over noCaster.
    control.change(casterOf(ntripProfileStore.active))
  }

  async function takeMountpoint(chosen: string): Promise<void> {
    // The profile is saved with the new mount point before the form changes. Were only the form
    // changed, profileOf would no longer find this profile and the row would lose its name.
    if (profile) await saveNtripProfile({ ...profile, mountpoint: chosen })
    control.change({ mountpoint: chosen })
  }

  // Address and login of the maker's own caster are nobody's concern.
  const isHidden = isMakersCaster(values) || host.trim() === ''
  // Hidden rows become false entries, while MountpointSettings still gets the whole caster. The
  // password shows as six dots whatever its length. Any link other than deviceInternet counts as
  // phoneInternet for the mount points.
  return [
    {
      title: casterTitle,
      rows: [
        {
          kind: 'value',
          key: 'host',
          title: nameText,
          value:
            name ||
            tr(
              'No NTRIP profile selected — tap to choose',
              'پروفایل NTRIP انتخاب نشده — برای انتخاب ضربه بزنید',
            ),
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
      ],
    },
    {
      content: (
        <MountpointSettings
          datalink={values.link === 'deviceInternet' ? 'deviceInternet' : 'phoneInternet'}
          caster={{ host, port, user, pass, mountpoint }}
          onPick={(chosen) => void takeMountpoint(chosen)}
        />
      ),
    },
  ]
}

/** A server that sends corrections to this device without any request. */
export function tcpServerSection(
  values: DottedRoverValues,
  control: FormControl<DottedRoverValues>,
): Section<DottedRoverValues> {
  const { tcpHost, tcpPort } = values
  const { records } = tcpServerProfileStore
  // Only the record's side is trimmed here, so the form has to hold trimmed values to be
  // recognised; pick() writes them that way. Of two records with the same address, the first one
  // is shown.
  const profile = records.find(({ host, port }) => host.trim() === tcpHost && port.trim() === tcpPort)

  async function pick(): Promise<void> {
    // An address that no record holds counts as the custom one. The note wraps host and port in
    // Unicode left-to-right isolates, which keep their order inside Persian text.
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
      const before = tcpServerProfileStore.active
      await openScreen('tcpServers')
      if (tcpServerProfileStore.active === before) return
    } else await setActiveTcpServerProfile(chosen)
    // Read only now, after the choice or the manager screen has taken effect. Unlike the caster's
    // pick, this leaves the form alone when no profile is active, so a typed address survives.
    const { active } = tcpServerProfileStore
    if (active) control.change({ tcpHost: active.host.trim(), tcpPort: active.port.trim() })
  }

  // Host and port stay editable even when a profile matches. Typing an address that no record has
  // turns the name above them into the custom one.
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

/**
 * Can stand below its use because tcpServerSection reads it when called; a call while this module
 * is still loading would throw.
 */
const customText: Text = tr('Custom', 'سفارشی')
