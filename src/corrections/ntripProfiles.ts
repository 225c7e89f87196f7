import { deployment } from '../app/deployment.ts'
import { newTimestampId } from '../app/ids.ts'
import type { RecordReader } from '../app/recordReader.ts'
import { RecordStore } from '../app/recordStore.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { type Text, tr } from '../app/texts.ts'
import { addressText } from './casterAddress.ts'

/** A caster with a mount point and a login. All fields are texts, as they were typed. */
export interface NtripCasterEntry {
  id: string
  label: string
  host: string
  port: string
  mountpoint: string
  user: string
  pass: string
}

interface BuiltinCaster {
  id: string
  label: string
  persianLabel: string
  host: string
  /** The login that comes with the caster; the user enters only the mount point then. */
  login?: { user: string; pass: string }
}

const BUILTIN_PORT = '2101'
const NATIONAL_NETWORK = 'builtin:shamim'

/** Hosts and logins are those of the installation, read anew each time: a file of the user may replace them. */
function builtinCasters(): BuiltinCaster[] {
  const own = deployment.builtinCasters
  return [
    {
      id: 'builtin:orvane_cors',
      label: 'ORVANE Internet CORS',
      persianLabel: 'بیس اینترنتی',
      host: own.orvaneCorsHost,
      login: { user: own.orvaneCorsUser, pass: own.orvaneCorsPassword },
    },
    { id: NATIONAL_NETWORK, label: 'Shamim', persianLabel: 'شمیم', host: own.shamimHost },
    { id: 'builtin:hoda_pro', label: 'Hoda Pro', persianLabel: 'هدی پرو', host: own.hodaProHost },
    { id: 'builtin:sahab', label: 'Sahab', persianLabel: 'سحاب', host: own.sahabHost },
    { id: 'builtin:samt', label: 'Samt', persianLabel: 'سمت', host: own.samtHost },
  ]
}

const builtinCaster = (id: string) => builtinCasters().find((caster) => caster.id === id)

export function isBuiltinCasterEntry({ id }: { id: string }): boolean {
  return id.startsWith('builtin:')
}

export function builtinProfileHasOwnCredentials(id: string): boolean {
  return builtinCaster(id)?.login !== undefined
}

/** A built-in caster whose host this installation does not know: it is listed, but cannot be chosen. */
export function hasNoHost({ host }: NtripCasterEntry): boolean {
  return host.trim() === ''
}

/** All casters, the built-in ones first. Read it here; changes go through the functions below. */
export const ntripProfileStore = new RecordStore<NtripCasterEntry>({
  listKey: 'ntrip_profiles_json',
  activeKey: 'ntrip_active_profile_id',
  decode: ntripProfileFromJson,
  secretFields: ['pass'],
  upsertActivates: 'when-asked',
  fallbackId: defaultActiveNtripProfileId,
})

function ntripProfileFromJson(json: RecordReader): NtripCasterEntry {
  return {
    id: json.text('id'),
    label: json.text('label'),
    host: json.text('host'),
    port: json.text('port'),
    mountpoint: json.text('mountpoint'),
    user: json.text('user'),
    pass: json.text('pass'),
  }
}

/** The national network, or else the first caster that can be called; '' when there is none. */
function defaultActiveNtripProfileId(profiles: NtripCasterEntry[]): string {
  const usable = profiles.filter((profile) => !hasNoHost(profile))
  return (usable.find(({ id }) => id === NATIONAL_NETWORK) ?? usable[0])?.id ?? ''
}

export async function loadNtripProfiles(): Promise<void> {
  const prune = settingGet('ntrip_legacy_igs_pruned', 'flag') !== true
  await ntripProfileStore.load((stored, storedActiveId) => {
    const migrated = stored.length === 0 ? profileFromSingleSettings() : undefined
    const wantedId = migrated?.id ?? storedActiveId
    const own = [...stored, ...(migrated ? [migrated] : [])].filter(
      (profile) => !isBuiltinCasterEntry(profile) && !(prune && isStalePublicCasterCopy(profile)),
    )
    const builtin = builtinCasters().map(({ id }) =>
      withBuiltinValues(
        stored.findLast((p) => p.id === id),
        id,
      ),
    )
    const records = [...builtin, ...own]
    const active = records.find(({ id }) => id === wantedId)
    return {
      records,
      activeId: active && !hasNoHost(active) ? wantedId : defaultActiveNtripProfileId(records),
    }
  })
  await settingSet('ntrip_legacy_igs_pruned', true)
  await applyNtripProfileToSettings()
}

/** Name, host and port of a built-in caster are fixed, and its login where it brings one. */
function withBuiltinValues(profile: NtripCasterEntry | undefined, id: string): NtripCasterEntry {
  const stored = { mountpoint: '', user: '', pass: '', ...profile }
  const caster = builtinCaster(id)
  if (!caster) return { label: '', host: '', port: '', ...stored, id }
  return { ...stored, id, label: caster.label, host: caster.host, port: BUILTIN_PORT, ...caster.login }
}

/** Earlier versions knew one caster only. */
function profileFromSingleSettings(): NtripCasterEntry | undefined {
  const read = (key: string) => (settingGet(key, 'text') ?? '').trim()
  const host = read('ntrip_host')
  if (host === '') return undefined
  return {
    id: newTimestampId(),
    label: host,
    host,
    port: read('ntrip_port'),
    mountpoint: read('ntrip_mountpoint'),
    user: read('ntrip_user'),
    pass: read('ntrip_pass'),
  }
}

/** An untouched copy of a public caster that earlier versions had built in. */
function isStalePublicCasterCopy(profile: NtripCasterEntry): boolean {
  const retiredHost = deployment.builtinCasters.retiredPublicHost.toLowerCase()
  const plain = (text: string) => text.trim().toLowerCase()
  return (
    retiredHost !== '' &&
    plain(profile.host) === retiredHost &&
    ['', BUILTIN_PORT].includes(profile.port.trim()) &&
    [profile.mountpoint, profile.user, profile.pass].every((text) => text.trim() === '') &&
    ['', retiredHost].includes(plain(profile.label))
  )
}

/** Replaces the profile of this id or adds it; the first one that can be called becomes active. False when it could not be saved. */
export async function saveNtripProfile(profile: NtripCasterEntry, makeActive = false): Promise<boolean> {
  const record = isBuiltinCasterEntry(profile) ? withBuiltinValues(profile, profile.id) : profile
  const isFirst = !ntripProfileStore.active && !hasNoHost(record)
  const saved = await ntripProfileStore.upsert(record, makeActive || isFirst)
  return (await applyNtripProfileToSettings()) && saved
}

/** Built-in casters stay. */
export async function deleteNtripProfile(id: string): Promise<boolean> {
  if (isBuiltinCasterEntry({ id })) return false
  const saved = await ntripProfileStore.delete(id)
  return (await applyNtripProfileToSettings()) && saved
}

/** False for an unknown caster, for one without a host, and when it could not be saved. */
export async function setActiveNtripProfile(id: string): Promise<boolean> {
  const profile = ntripProfileStore.find(id)
  if (!profile || hasNoHost(profile)) return false
  const saved = await ntripProfileStore.setActive(id)
  return (await applyNtripProfileToSettings()) && saved
}

/** The single settings follow the active profile, for all who need only a caster's address. */
async function applyNtripProfileToSettings(): Promise<boolean> {
  const active = ntripProfileStore.active
  const saved = await Promise.all([
    settingSet('ntrip_host', active?.host ?? ''),
    settingSet('ntrip_port', active?.port ?? ''),
    settingSet('ntrip_mountpoint', active?.mountpoint ?? ''),
    settingSet('ntrip_user', active?.user ?? ''),
    settingSet('ntrip_pass', active?.pass ?? ''),
  ])
  return saved.every(Boolean)
}

export function ntripProfileDisplayName(profile: NtripCasterEntry): Text {
  const persian = builtinCaster(profile.id)?.persianLabel
  const label = profile.label.trim()
  if (persian) return tr(label, persian)
  return label || addressText(profile) || tr('Untitled profile', 'پروفایل بی‌نام')
}

/** Address and mount point. The title of a profile without a name is its address already. */
export function ntripProfileRowSubtitle(profile: NtripCasterEntry): Text {
  const mountpoint = profile.mountpoint.trim()
  const hidesAddress = builtinProfileHasOwnCredentials(profile.id) || profile.label.trim() === ''
  const address = hidesAddress ? '' : addressText(profile)
  if (mountpoint) return address ? `${address}  ·  ${mountpoint}` : mountpoint
  const none = tr('(no mount-point)', '(بدون مانت‌پوینت)')
  return address ? tr(`${address}  ·  ${none.en}`, `\u2066${address}\u2069  ·  ${none.fa}`) : none
}
