/*
 * Carries bytes to and from a receiver on a port that either the browser or the engine holds; the
 * address decides which. For a browser port the received bytes go straight to `receiver.bytes`,
 * and `#port` is set; without `#port`, writing and closing go to the engine. Every opening and
 * closing puts a new object into `#session`, and whatever finishes later compares its own object
 * with it before touching shared state. Failures of the engine that a user can act on become
 * texts.
 */
import { engineDebugLog, errorText } from '../../../app/log.ts'
import { settingGet } from '../../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../../app/texts.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import { callEngine, EngineError } from '../../../platform/engine.ts'
import { browserBle } from '../../../platform/webBluetooth.ts'
import {
  isBrowserBluetoothPort,
  isBrowserPort,
  type OpenBrowserPort,
  openBrowserPort,
} from '../../../platform/webSerial.ts'
import {
  LinkError,
  type ReceiverTransport,
  type TransportReceiver,
  type TransportState,
  type TransportTarget,
} from '../transport.ts'
import { requestEnableBluetooth } from './bluetoothRadio.ts'
import { fetchBondedDeviceMap } from './classicDevices.ts'
import { watchEngineLink } from './engineLink.ts'

const ENGINE = 'com.orvane.plovex/engine'

/**
 * Classic Bluetooth and cables: a port that the browser opens, or one of the engine's. What the engine receives
 * comes with its events.
 */
export class SerialTransport implements ReceiverTransport {
  readonly state = new ValueHolder<TransportState>('disconnected')
  #port: OpenBrowserPort | undefined
  #stopWatching: (() => void) | undefined
  /** Changes with every opening and closing. */
  #session = {}

  async open({ address, name }: TransportTarget, receiver: TransportReceiver): Promise<void> {
    const session = {}
    this.#session = session
    this.state.value = 'connecting'
    // Handed out as a callback that may come at any time, so it does nothing once another opening
    // or a closing has replaced the session.
    const lose = () => {
      if (this.#session === session) this.#forget()
    }
    try {
      if (isBrowserPort(address)) {
        const port = await openBrowserPort(address, receiver.bytes, lose)
        if (!port) throw new LinkError(notGrantedText)
        // If the user closed or opened again during the wait, nobody else holds this port. It is
        // closed here, or it would stay open and stand in the way of the next opening.
        if (this.#session === session) this.#port = port
        else await port.close()
      } else {
        await callEngine(ENGINE, 'connect', { bdaddr: address })
        // A watcher started for an outdated session would have nobody to stop it.
        if (this.#session === session) {
          this.#stopWatching = watchEngineLink(() => callEngine(ENGINE, 'is_bt_connected'), lose)
        }
      }
    } catch (error) {
      lose()
      throw openingError(error, name || address)
    }
    if (this.#session === session) this.state.value = 'connected'
  }

  /**
   * Answers false when there is no connection. A browser port that fails to write makes the
   * promise reject instead.
   */
  async write(bytes: Uint8Array): Promise<boolean> {
    if (this.state.value !== 'connected') return false
    if (!this.#port) return callEngine(ENGINE, 'send_raw_to_device', { bytes })
    await this.#port.write(bytes)
    return true
  }

  async close(): Promise<void> {
    // The port is read before `#forget` clears it. Forgetting comes before closing, so a loss
    // reported while the port closes belongs to an old session and is ignored. A failed closing is
    // logged, not thrown.
    const port = this.#port
    this.#forget()
    await (port ? port.close() : callEngine(ENGINE, 'disconnect')).catch((error: unknown) =>
      engineDebugLog(`WARNING: disconnect failed exception: ${errorText(error)}`),
    )
  }

  /**
   * Clears only what this object holds; closing the port itself is left to `close`.
   */
  #forget(): void {
    this.#session = {}
    this.#port = undefined
    this.#stopWatching?.()
    this.#stopWatching = undefined
    this.state.value = 'disconnected'
  }

  isStillOpen(): Promise<boolean> {
    return callEngine(ENGINE, 'is_bt_connected')
  }

  /** Cables need no radio, and the system answers for its own ports. */
  async isRadioOn(): Promise<boolean> {
    return !isBrowserBluetoothPort(settingGet('target_bdaddr', 'text') ?? '') || browserBle.isOn()
  }

  requestRadioOn(): Promise<void> {
    return requestEnableBluetooth()
  }

  async bondedDevices(): Promise<Map<string, string>> {
    return fetchBondedDeviceMap()
  }
}

const notGrantedText = tr(
  'The browser no longer knows this receiver: tap SCAN in Communication and choose it again',
  'مرورگر دیگر این گیرنده را نمی‌شناسد: در بخش ارتباط «جست‌وجو» را بزنید و دوباره آن را انتخاب کنید',
)

/**
 * Only the kinds `refused` and `not-found` get a text. Other kinds, and errors that are not the
 * engine's, such as the `LinkError` for a port not granted, pass through unchanged.
 */
function openingError(error: unknown, receiver: string): unknown {
  if (!(error instanceof EngineError)) return error
  const texts: Partial<Record<EngineError['kind'], Text>> = {
    refused: joinTexts(
      receiver,
      tr(
        ' is in use by another program, or this user may not open it (on Linux: add the user to the group "dialout")',
        ' در اختیار برنامه دیگری است یا این کاربر اجازه باز کردن آن را ندارد (در لینوکس کاربر را به گروه «dialout» اضافه کنید)',
      ),
    ),
    'not-found': joinTexts(
      receiver,
      tr(
        ' is not there: check the cable, or pair the receiver again',
        ' در دسترس نیست: کابل را بررسی کنید یا گیرنده را دوباره جفت کنید',
      ),
    ),
  }
  const text = texts[error.kind]
  return text ? new LinkError(text) : error
}
