import { clone, create, type DescMessage, type Message } from '@bufbuild/protobuf'
import { tr } from '../../../app/texts.ts'
import { refuse } from './commandArguments.ts'
import {
  GnssConfigSchema,
  NtripCastersConfigSchema,
  OutputStreamsConfigSchema,
  RadioConfigSchema,
  RtcmSourceConfigSchema,
  SimConfigSchema,
  SimNetworkMode,
} from './raymand_pb.ts'
import type { RaymandConfigs, RaymandState } from './state.ts'

/** A report that comes this soon after a change may have been under way before it. */
const REPORT_DELAY_MS = 1000

const schemas: Record<keyof RaymandConfigs, DescMessage> = {
  gnssConfig: GnssConfigSchema,
  radioConfig: RadioConfigSchema,
  ntripCastersConfig: NtripCastersConfigSchema,
  outputStreamsConfig: OutputStreamsConfigSchema,
  rtcmSourceConfig: RtcmSourceConfigSchema,
  simConfig: SimConfigSchema,
}

export function storeReport<K extends keyof RaymandConfigs>(
  state: RaymandState,
  name: K,
  config: RaymandConfigs[K],
): void {
  state.configs[name] = config
  const sent = state.sentConfigs[name]
  if (sent && Date.now() - sent.sentMs > REPORT_DELAY_MS) delete state.sentConfigs[name]
}

/**
 * The configuration that the receiver has by now: the reported one, or one sent since then. Commands change a
 * copy of it, so without the latter each of several commands in a row would undo the one before.
 */
export function currentConfig<K extends keyof RaymandConfigs>(
  state: RaymandState,
  name: K,
): RaymandConfigs[K] {
  return state.sentConfigs[name]?.config ?? state.configs[name]
}

/** A copy of the current configuration, or an empty one: to be changed and sent. */
export function configToChange<K extends keyof RaymandConfigs>(
  state: RaymandState,
  name: K,
): NonNullable<RaymandConfigs[K]> {
  const schema: DescMessage = schemas[name]
  const current: Message | undefined = currentConfig(state, name)
  const copy: Message = current ? clone(schema, current) : create(schema)
  const config = copy as NonNullable<RaymandConfigs[K]>
  Object.assign(state.sentConfigs, { [name]: { config, sentMs: Date.now() } })
  return config
}

/** For changes that make no sense without the receiver's other settings. */
export function reported<T>(value: T | undefined): T {
  if (value !== undefined) return value
  return refuse(
    tr('The receiver has not reported its settings yet', 'گیرنده هنوز تنظیمات خود را گزارش نکرده است'),
  )
}

/** The caster that a base sends its corrections to. */
export function activeCasterUpload(state: RaymandState): { address: string; mountpoint: string } | undefined {
  const profile = currentConfig(state, 'ntripCastersConfig')?.profiles.find(({ enabled }) => enabled)
  return profile && { address: profile.addr, mountpoint: profile.mount }
}

/** "sim:off" while the receiver's modem is on. */
export function simOffCommand(state: RaymandState): string | undefined {
  const mode = currentConfig(state, 'simConfig')?.networkMode ?? SimNetworkMode.SIM_NETWORK_MODE_INVALID
  const isOff =
    mode === SimNetworkMode.SIM_NETWORK_MODE_OFF || mode === SimNetworkMode.SIM_NETWORK_MODE_INVALID
  return state.hasModem && !isOff ? 'sim:off' : undefined
}
