import { settingGet, settingSet } from '../../app/settings.ts'
import { deleteNtripProfile } from '../../corrections/ntripProfiles.ts'
import { setActiveTcpServerProfile, tcpServerProfileStore } from '../../corrections/tcpServers.ts'
import { adoptCaster, profileIdOf } from '../settings/roverCaster.ts'
import type { EsuRoverProfile } from '../settings/savedConfigurations.ts'
import type { DottedRoverValues } from './roverCommands.ts'

/** The server that sends corrections without any request: the active one, or the one that was typed here. */
export function currentTcpServer(): { tcpHost: string; tcpPort: string } {
  const setting = (key: string) => settingGet(key, 'text') ?? ''
  const { host, port } = tcpServerProfileStore.active ?? {
    host: setting('esu_tcp_custom_host'),
    port: setting('esu_tcp_custom_port'),
  }
  return { tcpHost: host.trim(), tcpPort: port.trim() }
}

/** The corrections that this device fetches come from the caster or server of the rover's set-up from now on. */
export async function adoptRoverServer(values: DottedRoverValues, saved?: EsuRoverProfile): Promise<void> {
  const { link, connectMode, tcpHost, tcpPort } = values
  if (link === 'phoneInternet' && connectMode === 'TCP Client') {
    const current = currentTcpServer()
    if (current.tcpHost === tcpHost && current.tcpPort === tcpPort) return
    await settingSet('esu_tcp_custom_host', tcpHost)
    await settingSet('esu_tcp_custom_port', tcpPort)
    if (!saved) return void (await setActiveTcpServerProfile(''))
    await tcpServerProfileStore.upsert({
      id: profileIdOf(saved),
      label: saved.name,
      host: tcpHost,
      port: tcpPort,
    })
  } else if (link === 'phoneInternet' || link === 'deviceInternet') await adoptCaster(values, saved)
}

export async function forgetRoverServer(saved: EsuRoverProfile): Promise<void> {
  await deleteNtripProfile(profileIdOf(saved))
  await tcpServerProfileStore.delete(profileIdOf(saved))
}
