export type DatalinkIconName = 'wifi' | 'sim' | 'phone' | 'radio' | 'external' | 'direct' | 'tower'

/** The icon for the road that corrections take, from the receiver's words for datalink and network. */
export function datalinkIcon(datalink: string, networkMode: string, forBase: boolean): DatalinkIconName {
  switch (datalink.trim().toUpperCase()) {
    case 'NETWORK':
      return networkMode.trim().toUpperCase() === 'WIFI' ? 'wifi' : 'sim'
    case 'BLUETOOTH':
    case 'BLUE':
      return forBase ? 'tower' : 'phone'
    case 'RADIO':
    case 'UHF':
      return 'radio'
    case 'EXTEND':
    case 'EXTERNAL':
    case 'EXT':
      return 'external'
    default:
      return forBase ? 'tower' : 'direct'
  }
}
