import { deployment } from '../../app/deployment.ts'
import { newTimestampId } from '../../app/ids.ts'
import { type Text, tr } from '../../app/texts.ts'
import { hostProblem, loginProblem, mountpointProblem, portProblem } from '../../corrections/casterAddress.ts'
import {
  builtinProfileHasOwnCredentials,
  type NtripCasterEntry,
  ntripProfileStore,
  saveNtripProfile,
  setActiveNtripProfile,
} from '../../corrections/ntripProfiles.ts'
import { activeDriver } from '../link/receiver.ts'

/** A caster with mount point and login, as texts. */
export interface Caster {
  host: string
  port: string
  mountpoint: string
  user: string
  pass: string
}

export const noCaster: Caster = { host: '', port: '', mountpoint: '', user: '', pass: '' }

export function casterOf(profile: Caster | undefined): Caster {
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

/** Profiles that came with a saved configuration go with it. */
export const profileIdOf = ({ id }: { id: string }) => `esucfg:${id}`

/** The caster of a rover's set-up is the one of this device, too, from now on. */
export async function adoptCaster(
  caster: Caster,
  saved: { id: string; name: string } | undefined,
): Promise<void> {
  const known = profileOf(caster)
  if (known) await setActiveNtripProfile(known.id)
  else if (caster.host.trim() !== '') {
    const head = saved ? { id: profileIdOf(saved), label: saved.name } : { id: newTimestampId(), label: '' }
    await saveNtripProfile({ ...head, ...casterOf(caster) }, true)
  }
}

/** The maker's own caster brings its login, which no list holds. */
export function isMakersCaster({ host }: { host: string }): boolean {
  const own = deployment.builtinCasters.orvaneCorsHost
  return own !== '' && host.trim() === own
}

/** The caster as a saved configuration keeps it. */
export function storedCaster(caster: Caster): Caster {
  return {
    host: caster.host.trim(),
    port: caster.port.trim(),
    mountpoint: caster.mountpoint.trim(),
    user: caster.user.trim(),
    pass: isMakersCaster(caster) ? '' : caster.pass,
  }
}

/** The other way round: the maker's password comes with the installation. */
export function casterFromStore(stored: Caster): Caster {
  const caster = casterOf(stored)
  if (!isMakersCaster(caster)) return caster
  const makers = ntripProfileStore.records.find(({ id }) => builtinProfileHasOwnCredentials(id))
  return { ...caster, pass: makers?.pass ?? '' }
}

/** Why the receiver itself cannot call this caster; undefined when it can. */
export function receiverCasterProblem({ host, port, mountpoint, user, pass }: Caster): Text | undefined {
  return (
    hostProblem(host) ??
    portProblem(port) ??
    mountpointProblem(mountpoint) ??
    loginProblem(user.trim()) ??
    loginProblem(pass) ??
    activeDriver.value.roverSettingsProblem({
      ntripHost: host,
      ntripMountpoint: mountpoint,
      ntripUser: user,
      ntripPassword: pass,
    }) ??
    (mountpoint.trim() === ''
      ? tr('Choose a mount point first', 'ابتدا یک مانت‌پوینت انتخاب کنید')
      : undefined)
  )
}
