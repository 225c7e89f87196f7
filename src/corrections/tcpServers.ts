import { RecordStore } from '../app/recordStore.ts'
import { type Text, tr } from '../app/texts.ts'
import { addressText } from './casterAddress.ts'

/** A server that streams corrections without any request. All fields are texts, as they were typed. */
export interface TcpServerProfile {
  id: string
  label: string
  host: string
  port: string
}

/** A server that is saved becomes the active one. `setActiveTcpServerProfile` chooses another. */
export const tcpServerProfileStore = new RecordStore<TcpServerProfile>({
  listKey: 'tcp_profiles_json',
  activeKey: 'tcp_active_profile_id',
  decode: (json) => ({
    id: json.text('id'),
    label: json.text('label'),
    host: json.text('host'),
    port: json.text('port'),
  }),
  upsertActivates: 'always',
})

export function loadTcpServerProfiles(): Promise<void> {
  return tcpServerProfileStore.load((records, activeId) => ({
    records,
    activeId:
      activeId === '' || records.some(({ id }) => id === activeId) ? activeId : (records[0]?.id ?? ''),
  }))
}

/** '' for none; false for an unknown server, and when it could not be saved. */
export async function setActiveTcpServerProfile(id: string): Promise<boolean> {
  if (id !== '' && !tcpServerProfileStore.find(id)) return false
  return tcpServerProfileStore.setActive(id)
}

export function tcpServerProfileDisplayName(server: TcpServerProfile): Text {
  return server.label.trim() || addressText(server) || tr('Untitled server', 'سرور بی‌نام')
}
