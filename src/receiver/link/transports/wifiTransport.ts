/*
 * Links to a receiver over its own Wi-Fi in two engine calls: join the network, then open a TCP
 * connection for the data. Received bytes arrive as engine events and go on to `receiver.bytes`;
 * writing goes through the engine too. `#session` marks the current opening, so that a step or
 * event of an earlier one can tell that it is outdated. `#stops` holds what ends the event
 * listener and the watcher, and `close` runs it for a user's closing, a failed opening and a lost
 * link alike.
 */
import { engineDebugLog, errorText } from '../../../app/log.ts'
import { joinTexts, type Text, tr } from '../../../app/texts.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import { callEngine, EngineError, onEngineEvent } from '../../../platform/engine.ts'
import { activeDriver } from '../receiver.ts'
import {
  LinkError,
  type ReceiverTransport,
  type TransportReceiver,
  type TransportState,
  type TransportTarget,
} from '../transport.ts'
import { watchEngineLink } from './engineLink.ts'

const WIFI = 'com.orvane.plovex/rtk_wifi'
/**
 * Passed to the engine as the limit for joining; no timer runs here.
 */
const JOIN_MS = 45_000
/** Where receivers serve their data. */
const DATA_PORT = 1212

/** A receiver with a Wi-Fi of its own: the engine joins it where it can, and opens its data port. */
export class WifiTransport implements ReceiverTransport {
  readonly state = new ValueHolder<TransportState>('disconnected')
  #stops: (() => void)[] = []
  #session = {}

  async open({ wifiSsid, wifiPassword }: TransportTarget, receiver: TransportReceiver): Promise<void> {
    const session = {}
    this.#session = session
    this.state.value = 'connecting'
    try {
      // An empty password is sent as null, like a missing one.
      const password = wifiPassword || null
      await this.#step(
        session,
        (error) => joinProblem(wifiSsid, error),
        () => callEngine(WIFI, 'connect', { ssid: wifiSsid, password, bssid: null, timeoutMs: JOIN_MS }),
      )
      // Listening starts before the connection is opened, so that the first bytes are not missed.
      this.#stops.push(
        onEngineEvent('com.orvane.plovex/rtk_wifi_events', (event) => {
          if (event.type === 'tcp') receiver.bytes(event.data)
          else if (event.type === 'tcpclosed') this.#lose(session)
        }),
      )
      // The driver of the active receiver may name its own port; otherwise it is 1212.
      const port = activeDriver.value.wifiLink()?.port ?? DATA_PORT
      await this.#step(session, dataPortProblem, () => callEngine(WIFI, 'tcpOpen', { port, host: null }))
      this.#stops.push(
        watchEngineLink(
          () => this.isStillOpen(),
          () => this.#lose(session),
        ),
      )
    } catch (error) {
      engineDebugLog(`WifiTransport: connect failed: ${errorText(error)}`)
      // After a `close` or a newer `open` the session differs. Closing again would then cut the
      // connection of the newer opening, since the engine's `disconnect` names no session.
      if (this.#session === session) await this.close()
      throw error
    }
    // Nothing is awaited since the last step checked the session, so it is still the current one.
    this.state.value = 'connected'
  }

  /** One step of the opening; its failure gets a text for people, and it is in vain when the user gave up. */
  async #step(
    session: object,
    tell: (error: EngineError) => Text,
    step: () => Promise<unknown>,
  ): Promise<void> {
    try {
      await step()
    } catch (error) {
      throw error instanceof EngineError ? new LinkError(tell(error)) : error
    }
    // A step cannot be interrupted, so giving up shows only once it has ended. The plain error
    // then stops `open` before its next step.
    if (this.#session !== session) throw new Error('disconnected meanwhile')
  }

  async write(bytes: Uint8Array): Promise<boolean> {
    return this.state.value === 'connected' && callEngine(WIFI, 'tcpWrite', { data: bytes })
  }

  /**
   * The session changes first, so that an opening under way fails at its next check. The listeners
   * stop before the engine disconnects, so the end of the connection is not taken for a lost link.
   */
  async close(): Promise<void> {
    this.#session = {}
    for (const stop of this.#stops.splice(0)) stop()
    this.state.value = 'disconnected'
    await callEngine(WIFI, 'disconnect').catch((error: unknown) =>
      engineDebugLog(`WifiTransport: disconnect failed: ${errorText(error)}`),
    )
  }

  #lose(session: object): void {
    // Both the close event and the watcher may report the same loss. The first report ends the
    // session, so the second does nothing.
    if (this.#session !== session || this.state.value !== 'connected') return
    engineDebugLog('WifiTransport: link lost')
    void this.close()
  }

  isStillOpen(): Promise<boolean> {
    return callEngine(WIFI, 'tcpIsOpen')
  }
}

/**
 * For `missing` and `refused` the user has to join the network by hand; every kind not listed is
 * answered with the advice to check the password.
 */
function joinProblem(ssid: string, error: EngineError): Text {
  switch (error.kind) {
    case 'missing':
    case 'refused':
      return tr(
        `join "${ssid}" in the system's Wi-Fi settings, then connect again`,
        `در تنظیمات وای‌فای سیستم به «${ssid}» وصل شوید و سپس دوباره اتصال را بزنید`,
      )
    case 'not-found':
      return tr(
        `"${ssid}" is not in range. Switch the receiver's Wi-Fi on`,
        `«${ssid}» در محدوده نیست. وای‌فای گیرنده را روشن کنید`,
      )
    default:
      return tr(
        `check the password of "${ssid}", or join it in the system's Wi-Fi settings`,
        `رمز «${ssid}» را بررسی کنید یا در تنظیمات وای‌فای سیستم به آن وصل شوید`,
      )
  }
}

/**
 * One text serves all kinds of failure, so the engine's own message is added in brackets to tell
 * them apart.
 */
function dataPortProblem(error: EngineError): Text {
  return joinTexts(
    tr(
      'the receiver does not answer. Check that this device is on its Wi-Fi',
      'گیرنده پاسخ نمی‌دهد. بررسی کنید که این دستگاه به وای‌فای آن وصل باشد',
    ),
    ` (${error.message})`,
  )
}
