import type { WifiNetworkEntry } from '../../../../engine/wifiNetworks.ts'

const UNKNOWN_SIGNAL = -127

/** The networks in reach; one that was chosen before leads the list also when it is not. */
export function networkRows(networks: readonly WifiNetworkEntry[], chosen: string): WifiNetworkEntry[] {
  if (!chosen || networks.some(({ ssid }) => ssid === chosen)) return [...networks]
  return [{ ssid: chosen, bssid: '', rssi: UNKNOWN_SIGNAL, frequency: 0, secured: false }, ...networks]
}

export function networkDetail({ bssid, frequency }: WifiNetworkEntry): string {
  if (frequency === 0) return ''
  return `${bssid.toUpperCase()}  ·  ${frequency < 4900 ? '2.4' : '5'} GHz`
}

export function networkSignal({ rssi }: WifiNetworkEntry): number | undefined {
  return rssi === UNKNOWN_SIGNAL ? undefined : rssi
}
