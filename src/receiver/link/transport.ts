import { type Text, textIn } from '../../app/texts.ts'
import type { ValueHolder } from '../../app/valueHolder.ts'

/**
 * 'demo': the simulated receiver, 'internal': this device's own GNSS, 'ble': Bluetooth LE, 'wifi': TCP over the
 * receiver's Wi-Fi, 'bluetooth': serial link (classic Bluetooth or cable).
 */
export type TransportKind = 'demo' | 'internal' | 'ble' | 'wifi' | 'bluetooth'

export type TransportState = 'disconnected' | 'connecting' | 'connected'

/** Why a link could not be opened, in both languages. */
export class LinkError extends Error {
  readonly text: Text

  constructor(text: Text) {
    super(textIn('en', text))
    this.text = text
  }
}

/** Which receiver to open, from the settings; a transport reads what it needs. */
export interface TransportTarget {
  /** Bluetooth address, device id or port path; '' when none is selected. */
  address: string
  name: string
  wifiSsid: string
  wifiPassword: string | undefined
}

/** Where a transport puts what it receives. */
export interface TransportReceiver {
  /** Received bytes in pieces of any size. */
  bytes(bytes: Uint8Array): void
  /** One line without its end, for transports that receive lines. */
  line(line: string): void
}

/**
 * Moves bytes between the app and one receiver and knows nothing of their meaning. `state` is the truth about the
 * link: a transport that loses it goes to 'disconnected' by itself, and is then ready to be opened again.
 */
export interface ReceiverTransport {
  readonly state: ValueHolder<TransportState>
  /** Opens the link; fails with an error that says why (best a `LinkError`), and is 'disconnected' afterwards. */
  open(target: TransportTarget, receiver: TransportReceiver): Promise<void>
  /** True when the transport took all bytes. */
  write(bytes: Uint8Array): Promise<boolean>
  /** Ends the link, also one that is just being opened; never fails. */
  close(): Promise<void>
  /** Whether a link has outlived an earlier page; `open` then goes on with it. */
  isStillOpen?(): Promise<boolean>
  /** Epochs or sentences received in this session, where the transport counts them. */
  messageCount?(): number
  /** Names of permissions that the transport needs and does not have. */
  missingPermissions?(): Promise<string[]>
  /** Whether the radio that it needs is switched on; a transport without one needs none. */
  isRadioOn?(): Promise<boolean>
  /** Asks the user to switch the radio on. */
  requestRadioOn?(): Promise<void>
  /** Paired devices by address, where the transport connects to paired ones only. */
  bondedDevices?(): Promise<Map<string, string>>
}

const loaders = new Map<TransportKind, () => Promise<ReceiverTransport>>()
const loaded = new Map<TransportKind, Promise<ReceiverTransport>>()

/** Makes a transport known; it is loaded when first used. A later registration replaces an earlier one. */
export function registerTransport(kind: TransportKind, load: () => Promise<ReceiverTransport>): void {
  loaders.set(kind, load)
  loaded.delete(kind)
}

/** The transport of a kind; none where this device has no such link. */
export async function loadTransport(kind: TransportKind): Promise<ReceiverTransport | undefined> {
  const load = loaders.get(kind)
  if (!load) return undefined
  let transport = loaded.get(kind)
  if (!transport) {
    transport = load()
    loaded.set(kind, transport)
    // A module that failed to load is tried again next time.
    transport.catch(() => loaded.delete(kind))
  }
  return transport
}
