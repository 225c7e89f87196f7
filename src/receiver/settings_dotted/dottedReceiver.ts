import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { activeDriver, receiverConnected } from '../link/receiver.ts'
import { ReplyAdapterGeIns } from '../protocols/dotted/dottedDriver.ts'
import { receiverReplyStatusText } from '../protocols/dotted/replyCodes.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { receiverText } from '../protocols/texts/receiverTexts.ts'
import type { NetworkValues } from '../settings/networkRows.ts'
import { readReceiverNetwork } from '../settings/savedConfigurations.ts'

/** What the connected dotted-key receiver last told of a key; '' for nothing, and for any other receiver. */
export function dottedValue(key: string): string {
  const driver = activeDriver.value
  return driver instanceof ReplyAdapterGeIns ? driver.dottedKeyReplyValue(key) : ''
}

/** What a state card may say: without a link nobody knows what has become of a value. */
export const currentDottedValue = (key: string): string => (receiverConnected.value ? dottedValue(key) : '')

/** The same, of a word that is one of several. */
export const dottedWord = (key: string): string => dottedValue(key).trim().toUpperCase()

/** A length that the receiver tells in millimetres. */
export function dottedMetres(key: string): number | undefined {
  const millimetres = realField(dottedValue(key))
  return millimetres === undefined ? undefined : millimetres / 1000
}

/** `known` with network and Wi-Fi as the receiver told them. */
export function withReportedNetwork<V extends NetworkValues>(known: V): V {
  const network = dottedValue('DEVICE.CUR_NETWORK')
  if (network === '') return known
  return { ...known, netMode: readReceiverNetwork(network), ...reportedWifi(known) }
}

/** A receiver that keeps the password to itself has the known one, as long as the network is the same. */
function reportedWifi(known: NetworkValues): Pick<NetworkValues, 'wifiSsid' | 'wifiPass'> {
  const wifiSsid = dottedValue('DEVICE.WIFI.SSID').trim()
  const wifiPass = dottedValue('DEVICE.WIFI.PASS')
  return { wifiSsid, wifiPass: wifiPass === '' && wifiSsid === known.wifiSsid ? known.wifiPass : wifiPass }
}

export const networkQuestions = [
  'GET,DEVICE.CUR_NETWORK',
  'GET,DEVICE.WIFI.SSID',
  'GET,DEVICE.WIFI.PASS',
  'GET,NETWORK.STATUS',
]

/** The Wi-Fi that the receiver knows beats the one that was saved. */
export function withReceiverWifi<V extends NetworkValues>(values: V): V {
  const wifi = reportedWifi(values)
  return values.netMode !== 'WIFI' || wifi.wifiSsid === '' ? values : { ...values, ...wifi }
}

/** Why the receiver's modem cannot reach the internet, as far as it tells. */
export type CellularFault = 'noSim' | 'modemOff' | 'initFailed'

type Values = (key: string) => string

export function receiverCellularFault(value: Values): CellularFault | undefined {
  const status = integerField(value('NETWORK.STATUS'))
  const error = integerField(value('NETWORK.ERRORCODE'))
  if (status === 403 || error === 403) return 'noSim'
  if (hasNetworkSigns(value)) return undefined
  if (status === 432 || status === 401 || error === 401) return 'initFailed'
  const word = (key: string) => value(key).trim().toUpperCase()
  const dialsItself = word('DEVICE.CUR_DATALINK') === 'NETWORK' && word('DEVICE.CUR_NETWORK') === 'GPRS'
  return status === 440 && dialsItself ? 'modemOff' : undefined
}

function hasNetworkSigns(value: Values): boolean {
  const signal = integerField(value('NETWORK.SIGNAL_LEVEL').replaceAll('%', ''))
  if (signal !== undefined && signal >= 1) return true
  return ['NETWORK.GPRS_NETTYPE', 'NETWORK.LOCAL_IP', 'NETWORK.LOCAL_SP', 'NETWORK.TYPE'].some(
    (key) => value(key).trim() !== '',
  )
}

const faultTexts: Record<CellularFault, { title: Text; text: Text }> = {
  noSim: {
    title: tr('No SIM card detected in the receiver', 'سیم‌کارتی در گیرنده شناسایی نشد'),
    text: tr(': no SIM card in its slot. ', ' را گزارش می‌کند: سیم‌کارتی در شیار آن نیست. '),
  },
  modemOff: {
    title: tr("The receiver's network module is off", 'ماژول شبکهٔ گیرنده خاموش است'),
    text: tr(
      ': its cellular module is not powered, so it cannot dial the caster. ',
      ' را گزارش می‌کند: ماژول سیم‌کارت آن روشن نیست و نمی‌تواند به سرور وصل شود. ',
    ),
  },
  initFailed: {
    title: tr("The receiver's network module did not start", 'ماژول شبکهٔ گیرنده راه‌اندازی نشد'),
    text: tr(': its cellular module would not start. ', ' را گزارش می‌کند: ماژول سیم‌کارت آن راه‌اندازی نشد. '),
  },
}

/** What is wrong with the receiver's modem, with what to do about it; none for a receiver without one. */
export function receiverSimNotice(advice: Text): { title: Text; text: Text; kind: 'warning' } | undefined {
  if (!currentDottedValue('DEVICE.AVAILABLE_MODEL').toUpperCase().includes('NETWORK')) return undefined
  const fault = receiverCellularFault(dottedValue)
  if (!fault) return undefined
  const { title, text } = faultTexts[fault]
  const status = receiverText(receiverReplyStatusText(dottedValue('NETWORK.STATUS')))
  const reported = joinTexts(tr('The receiver reports "', 'گیرنده وضعیت «'), status, tr('"', '»'))
  return { title, text: joinTexts(reported, text, advice), kind: 'warning' }
}
