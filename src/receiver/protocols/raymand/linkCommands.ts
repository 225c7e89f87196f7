/*
 * Turns the argument text of commands for radio, modem, casters, output streams, Wi-Fi, network
 * and FTP upload into the input for the receiver's API. Radio, modem, caster and stream commands
 * edit the configuration that configToChange gives, so settings they don't touch go along
 * unchanged. Wi-Fi, network and FTP inputs are built from the arguments alone. Arguments are
 * parsed before a configuration is taken up. Connecting a rover without a mount point also leaves
 * a request in the state, which the handling of the correction source's status answers later.
 */
import { create, type DescEnum } from '@bufbuild/protobuf'
import type { ApiInputInit } from './apiInput.ts'
import { fields, flag, given, integer, keyValues, notEmpty, oneOf, real } from './commandArguments.ts'
import { configToChange, currentConfig, reported } from './configs.ts'
import { ALL_RTCM3 } from './gnssCommands.ts'
import { protocolFieldOfRadio } from './links.ts'
import {
  NetworkConfigAction,
  NtripProfileSchema,
  OutputStreamSchema,
  OutputStreamType,
  RadioGeoProtocolSchema,
  RadioHarxonProtocolSchema,
  RadioOperationMode,
  RadioSatelProtocolSchema,
  RadioSpacing,
  RtcmSource,
  SimNetworkMode,
  WifiMode,
} from './raymand_pb.ts'
import type { RaymandState } from './state.ts'

/**
 * Keyed by the field names that protocolFieldOfRadio gives, so a protocol number can be checked
 * against the enum of the module in use.
 */
const protocolsOfField: Record<string, DescEnum> = {
  satelProtocol: RadioSatelProtocolSchema,
  geoProtocol: RadioGeoProtocolSchema,
  harxonProtocol: RadioHarxonProtocolSchema,
}

export function setRadio(state: RaymandState, args: string): ApiInputInit {
  const values = keyValues(args, [
    'rx',
    'tx',
    'txmode',
    'fec',
    'power',
    'repeat',
    'bwopt',
    'proto',
    'spacing',
  ])
  const [rx, tx] = [given(values.rx, real), given(values.tx, real)]
  const sends = given(values.txmode, flag)
  const repeats = given(values.repeat, flag)
  // A switch that is not given stays undefined, which further down means "leave as it is" and not
  // "off".
  const [fec, highPower, narrow] = [values.fec, values.power, values.bwopt].map((text) => given(text, flag))
  const protocol = given(values.proto, integer)
  const spacing = given(values.spacing, (text) =>
    oneOf(text, { 1250: RadioSpacing.RADIO_SPACING_1250, 2500: RadioSpacing.RADIO_SPACING_2500 }),
  )

  const radioConfig = configToChange(state, 'radioConfig')
  // The mode is set anew each time, so this command also brings back a radio that was off. The
  // order decides: receiving is the default, repeating overrides it, and sending overrides both.
  radioConfig.mode = RadioOperationMode.RX
  if (repeats) radioConfig.mode = RadioOperationMode.REPEATER
  if (sends) radioConfig.mode = RadioOperationMode.RX_TX
  // A given transmit frequency wins. Without one, a sending radio transmits on the receive
  // frequency: rx 440.5 with txmode on sets both to 440.5. If it does not send, the old transmit
  // frequency stays.
  const transmit = tx ?? (sends ? rx : undefined)
  if (rx !== undefined) radioConfig.frequencyRx = rx
  if (transmit !== undefined) radioConfig.frequencyTx = transmit
  if (fec !== undefined) radioConfig.fec = fec
  if (highPower !== undefined) radioConfig.highPower = highPower
  if (narrow !== undefined) radioConfig.bandwidthOptimization = narrow
  if (spacing !== undefined) radioConfig.spacing = spacing
  // Modules without an entry have no protocol field, and a protocol given for them is ignored.
  const field = protocolFieldOfRadio[state.radioModule]
  if (field && protocol !== undefined) {
    // A number that the module's enum does not define becomes 0, which radioSettings then shows as
    // no protocol.
    Object.assign(radioConfig, { [field]: protocolsOfField[field].value[protocol] ? protocol : 0 })
  }
  return { radioConfig }
}

/**
 * Frequencies and the other settings stay, so a later setRadio needs to name only what differs.
 */
export function switchRadioOff(state: RaymandState): ApiInputInit {
  const radioConfig = configToChange(state, 'radioConfig')
  radioConfig.mode = RadioOperationMode.OFF
  return { radioConfig }
}

/**
 * "off" is one of the network modes, so switching the modem off takes the same way as choosing a
 * network.
 */
export function setModem(state: RaymandState, args: string): ApiInputInit {
  const networkMode = oneOf(args, {
    off: SimNetworkMode.SIM_NETWORK_MODE_OFF,
    auto: SimNetworkMode.SIM_NETWORK_MODE_AUTO,
    '4g': SimNetworkMode.SIM_NETWORK_MODE_4G,
    '3g': SimNetworkMode.SIM_NETWORK_MODE_3G,
    '2g': SimNetworkMode.SIM_NETWORK_MODE_2G,
  })
  const simConfig = configToChange(state, 'simConfig')
  simConfig.networkMode = networkMode
  return { simConfig }
}

/**
 * Used for both directions, rover and base. The profile comes out enabled, and an empty mount
 * point is left to the callers to judge.
 */
function casterProfile(args: string) {
  const [addr, mount, user, pass] = fields(args, 4)
  return create(NtripProfileSchema, { addr, mount, user, pass, enabled: true })
}

/** The rover's own caster connection. Without a mount point the caster answers with its list of them. */
export function connectRoverToCaster(state: RaymandState, args: string): ApiInputInit {
  const ntripProfile = casterProfile(args)
  if (ntripProfile.mount === '') {
    // The table known so far is noted, so that takeSourceTable can tell a fresh answer from a
    // repeat. A new request replaces one that is still open.
    state.sourceTableRequest = { tableBefore: state.sourceTable, otherStateSeen: false }
  }
  const rtcmSourceConfig = configToChange(state, 'rtcmSourceConfig')
  // The profile alone would not be enough: the source of corrections has to be switched to the
  // caster as well.
  rtcmSourceConfig.source = RtcmSource.NTRIP
  rtcmSourceConfig.ntripProfile = ntripProfile
  return { rtcmSourceConfig }
}

/** The one caster that a base uploads to: its profile takes the place of an older one. */
export function uploadToCaster(state: RaymandState, args: string): ApiInputInit {
  const profile = casterProfile(args)
  // An upload needs a mount point, unlike a rover's connection, where leaving it out asks for the
  // list.
  notEmpty(profile.mount)
  const ntripCastersConfig = configToChange(state, 'ntripCastersConfig')
  const { profiles } = ntripCastersConfig
  // The slot to reuse is the first profile whose mount point begins with AUTO or equals the new
  // one.
  const old = profiles.findIndex(({ mount }) => mount.startsWith('AUTO') || mount === profile.mount)
  // Runs before the new profile goes in; afterwards it would switch that one off too. One enabled
  // profile is left, the one applyCastersStatus looks for.
  for (const other of profiles) other.enabled = false
  // At the list's end there is nothing to remove, so the same call appends. With three profiles
  // and no match the new one becomes the fourth; with a match at index 1 it replaces the second.
  profiles.splice(old < 0 ? profiles.length : old, 1, profile)
  return { ntripCastersConfig }
}

export function endCasterUploads(state: RaymandState): ApiInputInit | undefined {
  // Without an enabled profile, or without a known configuration, there is nothing to end and no
  // message is needed.
  if (!currentConfig(state, 'ntripCastersConfig')?.profiles.some(({ enabled }) => enabled)) return undefined
  const ntripCastersConfig = configToChange(state, 'ntripCastersConfig')
  // The profiles stay in the list and lose only their switch.
  for (const profile of ntripCastersConfig.profiles) profile.enabled = false
  return { ntripCastersConfig }
}

export function setOutputStream(state: RaymandState, args: string): ApiInputInit {
  const [type, addr, enabled, rtcm] = fields(args, 4)
  // The type arrives as a number and must lie within the enum's span from TCP_SERVER to FILE. The
  // sentence intervals are not set here.
  const stream = create(OutputStreamSchema, {
    outputType: integer(type, OutputStreamType.TCP_SERVER, OutputStreamType.FILE) as OutputStreamType,
    addr: notEmpty(addr),
    enabled: flag(enabled),
    rtcm3Ids: flag(rtcm) ? ALL_RTCM3 : [],
  })
  const outputStreamsConfig = configToChange(state, 'outputStreamsConfig')
  const { outputStreams } = outputStreamsConfig
  // The address alone identifies a stream. One with the same address is replaced whole, its type
  // and intervals included; otherwise the new stream is appended.
  const old = outputStreams.findIndex((other) => other.addr === addr)
  outputStreams.splice(old < 0 ? outputStreams.length : old, 1, stream)
  return { outputStreamsConfig }
}

export function deleteOutputStream(state: RaymandState, addr: string): ApiInputInit {
  reported(state.configs.outputStreamsConfig)
  const outputStreamsConfig = configToChange(state, 'outputStreamsConfig')
  // Removes every stream with this address. If none has it, the list goes back as it was.
  outputStreamsConfig.outputStreams = outputStreamsConfig.outputStreams.filter(
    (stream) => stream.addr !== addr,
  )
  return { outputStreamsConfig }
}

export function setWifi(_state: RaymandState, args: string): ApiInputInit {
  // The two single words are matched first, since the split below expects three fields.
  if (args === 'off') return { wifiConfig: { mode: WifiMode.OFF } }
  if (args === 'ap') return { wifiConfig: { mode: WifiMode.ACCESS_POINT } }
  const [kind, ssid, psk] = fields(args, 3)
  // Called only for its check: any first field but "sta" is refused.
  oneOf(kind, { sta: true })
  return { wifiConfig: { mode: WifiMode.STATION, station: { ssid: notEmpty(ssid), psk, dhcp: true } } }
}

export function setNetwork(_state: RaymandState, args: string): ApiInputInit {
  // A refresh has two fields and an address setting five, so the prefix must be tested before the
  // split.
  if (args.startsWith('refresh|')) {
    const [, interfaceName] = fields(args, 2)
    return { networkConfig: { interfaceName, action: NetworkConfigAction.REFRESH } }
  }
  const [interfaceName, address, netmask, gateway, broadcast] = fields(args, 5)
  return {
    networkConfig: { interfaceName, address, netmask, gateway, broadcast, action: NetworkConfigAction.SET },
  }
}

export function setFtpUpload(_state: RaymandState, args: string): ApiInputInit {
  const [server, port, user, pass, path] = fields(args, 5)
  // Server and port are checked here; user, password and path go on as they were given.
  return { dataLoggingFtpConfig: { server: notEmpty(server), port: integer(port), user, pass, path } }
}
