import { tr } from '../../../app/texts.ts'
import { parseFrequencyList } from '../fields.ts'

/** Selects the receiver's own way into the internet: a Wi-Fi network, or its modem. */
export function receiverNetworkSelectCommands(
  wifiName: string,
  wifiPassword: string,
  viaWifi: boolean,
  readBack = false,
): string[] {
  const lines = viaWifi
    ? [
        'SET,DEVICE.CUR_NETWORK,WIFI',
        ...(wifiName === ''
          ? []
          : [`SET,DEVICE.WIFI.SSID,${wifiName}`, `SET,DEVICE.WIFI.PASS,${wifiPassword}`]),
        'SET,DEVICE.WIFI.MODE,CLIENT',
      ]
    : ['SET,DEVICE.WIFI.MODE,MASTER', 'SET,DEVICE.CUR_NETWORK,GPRS']
  return readBack ? [...lines, ...receiverNetworkReadBackCommands(viaWifi)] : lines
}

export function receiverNetworkReadBackCommands(viaWifi: boolean): string[] {
  const wifi = viaWifi ? ['GET,DEVICE.WIFI.SSID', 'GET,DEVICE.WIFI.PASS'] : []
  return ['GET,DEVICE.CUR_NETWORK', 'GET,DEVICE.WIFI.MODE', ...wifi]
}

export const channelsUnknownText = tr(
  'The receiver has not told its radio channels yet: read them first',
  'گیرنده هنوز کانال‌های رادیو را اعلام نکرده است: ابتدا آن‌ها را بخوانید',
)

/**
 * The radio channels that the receiver told, if every one of them could be read: the table goes back to it, and a gap
 * would move all channels behind it.
 */
export function wholeFrequencyTable(reported: string): readonly number[] {
  const text = reported.replace(/\|\s*$/, '')
  const table = parseFrequencyList(text)
  return table.length === text.split('|').length ? table : []
}

/** The receiver's channel table with the user's frequency in its last channel; none without a table. */
export function radioFrequencyTableCommand(
  tableMhz: readonly number[],
  frequencyMhz: number,
): string | undefined {
  if (tableMhz.length === 0) return undefined
  const frequencies = [...tableMhz.slice(0, -1), frequencyMhz]
  return `SET,RADIO.FREQUENCY,${frequencies.map((mhz) => mhz.toFixed(3)).join('|')}`
}
