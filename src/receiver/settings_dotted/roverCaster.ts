import { deployment } from '../../app/deployment.ts'
import { newTimestampId } from '../../app/ids.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import {
  deleteNtripProfile,
  type NtripCasterEntry,
  ntripProfileStore,
  saveNtripProfile,
  setActiveNtripProfile,
} from '../../corrections/ntripProfiles.ts'
import { setActiveTcpServerProfile, tcpServerProfileStore } from '../../corrections/tcpServers.ts'
import type { EsuRoverProfile } from '../settings/savedConfigurations.ts'
import type { Caster, DottedRoverValues } from './roverCommands.ts'

const noCaster: Caster = { host: '', port: '', mountpoint: '', user: '', pass: '' }

export function casterOf(profile: NtripCasterEntry | undefined): Caster {
  if (!profile) return noCaster
  const { host, port, mountpoint, user, pass } = profile
  return { host, port, mountpoint, user, pass }
}

/** The profile that holds just these values. */
export function profileOf(caster: Caster): NtripCasterEntry | undefined {
  const isSame = (profile: NtripCasterEntry) =>
    (Object.keys(noCaster) as (keyof Caster)[]).every((key) => profile[key].trim() === caster[key].trim())
  const { active, records } = ntripProfileStore
  return active && isSame(active) ? active : records.find(isSame)
}

/** The server that sends corrections without any request: the active one, or the one that was typed here. */
export function currentTcpServer(): { tcpHost: string; tcpPort: string } {
  const setting = (key: string) => settingGet(key, 'text') ?? ''
  const { host, port } = tcpServerProfileStore.active ?? {
    host: setting('esu_tcp_custom_host'),
    port: setting('esu_tcp_custom_port'),
  }
  return { tcpHost: host.trim(), tcpPort: port.trim() }
}

/** Profiles that came with a saved configuration go with it. */
const profileId = ({ id }: { id: string }) => `esucfg:${id}`

/** The corrections that this device fetches come from the caster or server of the rover's set-up from now on. */
export async function adoptRoverCaster(values: DottedRoverValues, saved?: EsuRoverProfile): Promise<void> {
  const { link, connectMode, tcpHost, tcpPort } = values
  if (link === 'phoneInternet' && connectMode === 'TCP Client') {
    const current = currentTcpServer()
    if (current.tcpHost === tcpHost && current.tcpPort === tcpPort) return
    await settingSet('esu_tcp_custom_host', tcpHost)
    await settingSet('esu_tcp_custom_port', tcpPort)
    if (!saved) return void (await setActiveTcpServerProfile(''))
    await tcpServerProfileStore.upsert({
      id: profileId(saved),
      label: saved.name,
      host: tcpHost,
      port: tcpPort,
    })
  } else if (link === 'phoneInternet' || link === 'deviceInternet') {
    const known = profileOf(values)
    if (known) await setActiveNtripProfile(known.id)
    else if (values.host.trim() !== '') {
      const head = saved ? { id: profileId(saved), label: saved.name } : { id: newTimestampId(), label: '' }
      const { host, port, mountpoint, user, pass } = values
      await saveNtripProfile({ ...head, host, port, mountpoint, user, pass }, true)
    }
  }
}

export async function forgetRoverCaster(saved: EsuRoverProfile): Promise<void> {
  await deleteNtripProfile(profileId(saved))
  await tcpServerProfileStore.delete(profileId(saved))
}

/** The maker's own caster brings its login, which no list holds. */
export function isMakersCaster({ host }: { host: string }): boolean {
  const own = deployment.builtinCasters.orvaneCorsHost
  return own !== '' && host.trim() === own
}
