import { tr } from '../../app/texts.ts'
import type { ReceiverNetwork } from './savedConfigurations.ts'
import type { Row } from './settingsForm.ts'

/** How the receiver itself reaches the internet. */
export interface NetworkValues {
  netMode: ReceiverNetwork
  wifiSsid: string
  wifiPass: string
}

export const networkTexts = {
  GPRS: tr('Internal SIM Card', 'سیم‌کارت داخلی'),
  WIFI: tr('WIFI Client', 'اتصال به وای‌فای'),
}

export function networkRows({ netMode }: NetworkValues): Row<NetworkValues>[] {
  return [
    {
      kind: 'choice',
      key: 'netMode',
      title: tr('Network', 'شبکه'),
      choices: ['GPRS', 'WIFI'],
      label: (mode) => networkTexts[mode],
    },
    ...(netMode === 'WIFI' ? wifiRows() : []),
  ]
}

/** Name and password of the network that the receiver joins; `separators` end a field in its dialect. */
export function wifiRows(separators = ''): Row<Pick<NetworkValues, 'wifiSsid' | 'wifiPass'>>[] {
  return [
    { kind: 'text', key: 'wifiSsid', title: tr('WIFI SSID', 'نام وای‌فای'), separators },
    { kind: 'text', key: 'wifiPass', title: tr('WIFI password', 'رمز وای‌فای'), isPassword: true, separators },
  ]
}
