import { type Text, tr } from '../../app/texts.ts'
import { EventStream, ValueHolder } from '../../app/valueHolder.ts'
import type { TransportKind } from './transport.ts'

/** In the order in which a link comes up. 'PendingRequirements': something is missing, `linkStatusText` says what. */
export type ReceiverLinkState =
  'Loading' | 'PendingRequirements' | 'ReadyToConnect' | 'Connecting' | 'Connected'

/** Written by the link check alone (`refreshLinkState`). */
export const receiverLinkState = new ValueHolder<ReceiverLinkState>('Loading')

/** Why the link is not ready, or how it stands. */
export const linkStatusText = new ValueHolder<Text>(tr('Loading status...', 'در حال خواندن وضعیت...'))

/** Which receiver is selected, for people. */
export const selectedDeviceText = new ValueHolder<Text>(
  tr('Loading selected device...', 'در حال خواندن دستگاه انتخاب‌شده...'),
)

export const transportConnectedFlag = new ValueHolder(false)

/** From the start of `connectReceiver` until the link is up or has failed. */
export const linkConnecting = new ValueHolder(false)

/** Names of the paired Bluetooth devices, by address. */
export const bondedDevices = new ValueHolder<ReadonlyMap<string, string>>(new Map())

/** Raised whenever the user has switched Bluetooth on because the app asked. */
export const btEnabledByRequestCount = new ValueHolder(0)

/** The transport of the connected receiver; none while there is no receiver. */
export const activeTransport = new ValueHolder<TransportKind | undefined>(undefined)

/** The surveyor wants positions of the pole tip; the position stream uses them whenever they are fresh. */
export const tiltSurveyEnabled = new ValueHolder(false)

/**
 * What the corrections follow. 'opened': a link that carries corrections is up; 'closing': it is about to be
 * closed; 'checked': the link was checked (every 2 s).
 */
export type LinkEvent = { kind: 'opened' | 'closing'; transport: TransportKind } | { kind: 'checked' }
export const linkEvents = new EventStream<LinkEvent>()
