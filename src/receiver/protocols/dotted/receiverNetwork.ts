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

/** The receiver's channel table with the user's frequency in its last channel; none without a table. */
export function radioFrequencyTableCommand(
  tableMhz: readonly number[],
  frequencyMhz: number,
): string | undefined {
  if (tableMhz.length === 0) return undefined
  const frequencies = [...tableMhz.slice(0, -1), frequencyMhz]
  return `SET,RADIO.FREQUENCY,${frequencies.map((mhz) => mhz.toFixed(3)).join('|')}`
}
