/*
 * Turns the rover page's settings into the ordered command lines for a dotted-key receiver. Common
 * lines come first, then those of the chosen datalink, then two questions that let the receiver
 * tell what it now holds. Nothing is sent or remembered here; the channel table has to be handed
 * in by the caller. Optional settings that are missing mostly leave their line out, so the
 * receiver keeps what it has.
 */
import type { TextPair } from '../../../app/texts.ts'
import { separatorProblem } from '../commandText.ts'
import type { RoverSetupSettings } from '../driver.ts'
import { radioFrequencyTableCommand, receiverNetworkSelectCommands } from './receiverNetwork.ts'

/** User and password stand in one value, with "|" between them. */
export function dottedSettingsProblem(settings: Partial<RoverSetupSettings>): TextPair | undefined {
  return separatorProblem(settings, '|', ['ntripUser', 'ntripPassword'])
}

/** The lines that make a dotted-key receiver a rover; `frequencyTableMhz` is the channel table that it reported. */
export function dottedRoverCommands(
  settings: RoverSetupSettings,
  frequencyTableMhz: readonly number[],
): string[] {
  // Of the other datalinks, the caster is none of the receiver's business.
  if (settings.datalink === 'deviceInternet' && dottedSettingsProblem(settings)) return []
  // A negative cutoff means that the elevation mask is left as it is; 0 is a real value and is
  // sent.
  return [
    'SET,DEVICE.SYS_MODE,ROVER',
    ...(settings.cutoffDeg >= 0 ? [`SET,GPS.ELE_MASK,${settings.cutoffDeg}`] : []),
    `SET,DEVICE.RTK.RECORD_RAW,${settings.ppkRecording ? 'YES' : 'NO'}`,
    ...datalinkCommands(settings, frequencyTableMhz),
    'GET,DEVICE.SYS_MODE',
    'GET,DEVICE.CUR_DATALINK',
  ]
}

function datalinkCommands(settings: RoverSetupSettings, frequencyTableMhz: readonly number[]): string[] {
  switch (settings.datalink) {
    case 'phoneInternet':
      return ['SET,DEVICE.CUR_DATALINK,BLUE']
    case 'deviceInternet':
      return deviceInternetCommands(settings)
    case 'internalRadio':
      return internalRadioCommands(settings, frequencyTableMhz)
    // No line switches the datalink for PPP; the common lines around it are still sent.
    case 'ppp':
      return []
  }
}

function deviceInternetCommands(settings: RoverSetupSettings): string[] {
  // The defaults stand in for undefined alone. Port 0 fails the `> 0` test below, so a missing
  // port gives no line.
  const {
    ntripHost,
    ntripPort = 0,
    ntripMountpoint,
    ntripUser = '',
    ntripPassword = '',
    autoConnect,
  } = settings
  // Normalised so that " wifi " matches 'WIFI' below. A missing or blank kind gives a falsy value,
  // and the network choice is then skipped.
  const network = settings.networkKind?.trim().toUpperCase()
  // The connection is dropped first and taken up again last, so that the address, mountpoint and
  // login in between are complete when the receiver reconnects. User and password are sent even
  // when both are empty, as a bare "|", which replaces an earlier login.
  return [
    'SET,DEVICE.CUR_DATALINK,NETWORK',
    'SET,NETWORK.DISCONNECT',
    'SET,NETWORK.MODE,NTRIP',
    ...(network
      ? receiverNetworkSelectCommands(
          settings.wifiSsid?.trim() ?? '',
          settings.wifiPassword ?? '',
          network === 'WIFI',
          true,
        )
      : []),
    ...(ntripHost ? [`SET,NETWORK.ADDR,${ntripHost}`] : []),
    ...(ntripPort > 0 ? [`SET,NETWORK.PORT,${ntripPort}`] : []),
    ...(ntripMountpoint ? [`SET,NETWORK.MOUNTPOINT,${ntripMountpoint}`] : []),
    `SET,NETWORK.MOUNTPOINTUSERPASS,${ntripUser}|${ntripPassword}`,
    ...(settings.uploadGga ? [`SET,NETWORK.UPLOADGGA,${settings.uploadGga}`] : []),
    ...(autoConnect === undefined ? [] : [`SET,NETWORK.AUTO_CONNECT,${autoConnect ? 'YES' : 'NO'}`]),
    'SET,NETWORK.RECONNECT',
  ]
}

function internalRadioCommands(settings: RoverSetupSettings, frequencyTableMhz: readonly number[]): string[] {
  const { customFrequency, radioFrequencyMhz, radioChannel, radioProtocol } = settings
  // Stays undefined without the user's wish, without a frequency, or when the receiver has told no
  // table to put it in.
  const table =
    customFrequency && radioFrequencyMhz !== undefined
      ? radioFrequencyTableCommand(frequencyTableMhz, radioFrequencyMhz)
      : undefined
  // The user's frequency replaces the last entry, so that channel must be selected too, whatever
  // `radioChannel` says: with a table of three the receiver gets channel 3. Channels count from 1
  // here.
  const channel = table ? frequencyTableMhz.length : radioChannel
  // The table goes before the channel, so that the channel is chosen from the new table.
  return [
    'SET,DEVICE.CUR_DATALINK,UHF',
    ...(table ? [table] : []),
    ...(channel === undefined ? [] : [`SET,RADIO.CHANNEL,${channel}`]),
    ...(radioProtocol === undefined ? [] : [`SET,RADIO.MODE,${radioProtocol}`]),
  ]
}
