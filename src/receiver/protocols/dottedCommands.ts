/*
 * Holds the fixed start-up and poll lines of the dotted-key dialect and builds the lines that
 * depend on settings: channel table, network choice and rover set-up. `dottedRoverCommands` ties
 * the builders together, placing the lines of the chosen datalink between the common settings and
 * the closing questions. All of it is plain text without side effects; sending and matching
 * answers are left to the caller. Optional lines may be written as conditions, since `given` drops
 * whatever turns out empty.
 */
import type { RoverSetupSettings } from './driver.ts'
import { geNmeaLogListRates } from './outputSettings.ts'

/** Sent to every receiver of the dialect once the link is up. */
export const dottedStartupCommands = [
  'GETALL',
  'GET,DEVICE.INFO.SERIAL',
  `SET,DEVICE.LOGLIST,${geNmeaLogListRates(1000)}`,
  'GET,DEVICE.LOGLIST',
  'GET,DEVICE.RTK.STATUS',
  'SET,DEVICE.ANT_MEASURE,4',
  'LOGALL',
  'LOG,GESNR,ONTIME,5S',
  'LOG,GEREF,ONTIME,5S',
]

/**
 * Questions alone, no SET among them, so repeating the list changes nothing in the receiver.
 */
export const dottedPollCommands = [
  'GET,DEVICE.POWER_LEVEL',
  'GET,DEVICE.POWER_SOURCE',
  'GET,DEVICE.BATTERY_CHARGING',
  'GET,DEVICE.SYS_MODE',
  'GET,DEVICE.CUR_DATALINK',
  'GET,DEVICE.RECORD.STATUS',
]

/** Frequencies in MHz, parted by "|"; what is no number is left out. */
export function parseFrequencyList(text: string): number[] {
  // Blank parts must go before the conversion, because `Number('')` is 0 and would pass as a
  // frequency. "438.125||x|440.125" gives 438.125 and 440.125; the x becomes NaN and is dropped at
  // the end.
  return text
    .split('|')
    .filter((part) => part.trim() !== '')
    .map(Number)
    .filter(Number.isFinite)
}

/** The receiver's channel table with a frequency of the user's own as its last channel. */
export function radioFrequencyTableCommand(tableMhz: number[], frequencyMhz: number): string | undefined {
  // Without this check an untold table would turn into a table of one channel, the user's own.
  if (tableMhz.length === 0) return undefined
  // A new array, so the caller's table stays unchanged. [441.125, 442, 443] with 450.5 is sent as
  // 441.125|442.000|450.500.
  const table = [...tableMhz.slice(0, -1), frequencyMhz]
  return `SET,RADIO.FREQUENCY,${table.map((mhz) => mhz.toFixed(3)).join('|')}`
}

/** Chooses between the receiver's SIM card and a Wi-Fi that it joins. */
export function receiverNetworkSelectCommands(
  wifiName: string,
  wifiPassword: string,
  useWifi: boolean,
  readBack = false,
): string[] {
  // Name and password go out together or not at all: without a name the Wi-Fi is merely switched
  // on, and the network that the receiver holds is left alone.
  const select = useWifi
    ? [
        'SET,DEVICE.CUR_NETWORK,WIFI',
        ...(wifiName ? [`SET,DEVICE.WIFI.SSID,${wifiName}`, `SET,DEVICE.WIFI.PASS,${wifiPassword}`] : []),
        'SET,DEVICE.WIFI.MODE,CLIENT',
      ]
    : ['SET,DEVICE.WIFI.MODE,MASTER', 'SET,DEVICE.CUR_NETWORK,GPRS']
  // The questions follow the settings, so that the answers show the new state.
  return readBack ? [...select, ...receiverNetworkReadBackCommands(useWifi)] : select
}

export function receiverNetworkReadBackCommands(useWifi: boolean): string[] {
  // Name and password are asked for only on the Wi-Fi way; the modem has no use for them.
  const wifi = useWifi ? ['GET,DEVICE.WIFI.SSID', 'GET,DEVICE.WIFI.PASS'] : []
  return ['GET,DEVICE.CUR_NETWORK', 'GET,DEVICE.WIFI.MODE', ...wifi]
}

/** The lines that make a receiver of the dialect a rover; `tableMhz` is its present channel table. */
export function dottedRoverCommands(settings: RoverSetupSettings, tableMhz: number[]): string[] {
  return [
    'SET,DEVICE.SYS_MODE,ROVER',
    ...(settings.cutoffDeg >= 0 ? [`SET,GPS.ELE_MASK,${settings.cutoffDeg}`] : []),
    `SET,DEVICE.RTK.RECORD_RAW,${yesNo(settings.ppkRecording)}`,
    ...datalinkCommands(settings, tableMhz),
    'GET,DEVICE.SYS_MODE',
    'GET,DEVICE.CUR_DATALINK',
  ]
}

function datalinkCommands(settings: RoverSetupSettings, tableMhz: number[]): string[] {
  switch (settings.datalink) {
    case 'phoneInternet':
      return ['SET,DEVICE.CUR_DATALINK,BLUE']
    case 'internalRadio': {
      // Takes the frequency itself as the condition: undefined and 0 both count as no own
      // frequency, and the table line is dropped.
      const own = settings.customFrequency && settings.radioFrequencyMhz
      return given(
        'SET,DEVICE.CUR_DATALINK,UHF',
        own ? radioFrequencyTableCommand(tableMhz, own) : undefined,
        settings.radioChannel !== undefined && `SET,RADIO.CHANNEL,${settings.radioChannel}`,
        settings.radioProtocol !== undefined && `SET,RADIO.MODE,${settings.radioProtocol}`,
      )
    }
    case 'deviceInternet':
      // Disconnect comes before the new caster data and reconnect after it, so the receiver does
      // not connect with half of them changed. `autoConnect` is compared with undefined because
      // false is a real choice and must be sent as NO.
      return given(
        'SET,DEVICE.CUR_DATALINK,NETWORK',
        'SET,NETWORK.DISCONNECT',
        'SET,NETWORK.MODE,NTRIP',
        ...(settings.networkKind
          ? receiverNetworkSelectCommands(
              settings.wifiSsid ?? '',
              settings.wifiPassword ?? '',
              settings.networkKind === 'WIFI',
              true,
            )
          : []),
        settings.ntripHost && `SET,NETWORK.ADDR,${settings.ntripHost}`,
        (settings.ntripPort ?? 0) > 0 && `SET,NETWORK.PORT,${settings.ntripPort}`,
        settings.ntripMountpoint && `SET,NETWORK.MOUNTPOINT,${settings.ntripMountpoint}`,
        `SET,NETWORK.MOUNTPOINTUSERPASS,${settings.ntripUser ?? ''}|${settings.ntripPassword ?? ''}`,
        settings.uploadGga && `SET,NETWORK.UPLOADGGA,${settings.uploadGga}`,
        settings.autoConnect !== undefined && `SET,NETWORK.AUTO_CONNECT,${yesNo(settings.autoConnect)}`,
        'SET,NETWORK.RECONNECT',
      )
    // Datalinks without lines of their own, such as PPP, end here; the common rover lines are
    // still sent.
    default:
      return []
  }
}

function given(...lines: (string | false | undefined)[]): string[] {
  // Empty strings are dropped along with false and undefined: an empty `ntripHost` makes its `&&`
  // expression '', which must not go out as a blank command.
  return lines.filter((line): line is string => Boolean(line))
}

function yesNo(value: boolean): 'YES' | 'NO' {
  return value ? 'YES' : 'NO'
}
