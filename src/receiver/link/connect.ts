import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { normaliseReceiverBrand } from '../protocols/createDriver.ts'
import { linkConnecting, linkEvents, linkStatusText, transportConnectedFlag } from './linkState.ts'
import { activeDriver, openLink, restoreReceiverSelection, transportReceiver } from './receiver.ts'
import { resetReceiverLiveData } from './receiverSession.ts'
import { LinkError, loadTransport, type TransportKind, type TransportTarget } from './transport.ts'
import { wait, waitFor } from './wait.ts'

/** The link that the settings name. The simulator and the phone's GNSS need no connection type. */
export function selectedTransportKind(): TransportKind {
  const brand = normaliseReceiverBrand(settingGet('comm_manufacturer', 'text') ?? 'DEMO')
  if (brand === 'DEMO') return 'demo'
  if (brand === 'ANDROID') return 'internal'
  const transport = settingGet('target_transport', 'text')
  return transport === 'ble' || transport === 'wifi' ? transport : 'bluetooth'
}

export function selectedTarget(): TransportTarget {
  return {
    address: settingGet('target_bdaddr', 'text') ?? '',
    name: settingGet('target_bdname', 'text') ?? '',
    wifiSsid: (settingGet('target_wifi_ssid', 'text') ?? '').trim(),
    wifiPassword: settingGet('target_wifi_password', 'text'),
  }
}

/**
 * Opens the link to the selected receiver; `receiverLinkState` follows. Fails with a `LinkError` that says why,
 * except when `disconnectReceiver` ended the attempt. A second call leaves the first alone.
 */
export async function connectReceiver(): Promise<void> {
  if (linkConnecting.value) {
    throw new LinkError(tr('Already connecting, please wait...', 'در حال اتصال است، لطفاً صبر کنید...'))
  }
  if (transportConnectedFlag.value || openLink.value) {
    throw new LinkError(tr('Already connected...', 'از قبل متصل است...'))
  }
  await whileConnecting(openSelectedLink)
}

/** Ends the connecting that is going on. */
let cancelConnecting = new AbortController()

async function whileConnecting(connect: (signal: AbortSignal) => Promise<void>): Promise<void> {
  cancelConnecting = new AbortController()
  linkConnecting.value = true
  try {
    await connect(cancelConnecting.signal)
  } finally {
    linkConnecting.value = false
  }
}

/** Pauses before the attempts to open a lost link again; the last one stays. */
const RETRY_MS = [1000, 2000, 5000, 10_000]

/**
 * To be called for a link that ended by itself: a dead battery, a pulled cable. When the user wants that, it is
 * opened again as soon as it can be, until `disconnectReceiver` ends the attempts.
 */
export function handleLostLink(): void {
  if (settingGet('reconnect', 'flag') === true) void whileConnecting(keepTrying)
  openLink.value = undefined
}

async function keepTrying(signal: AbortSignal): Promise<void> {
  for (let attempt = 0; !signal.aborted; attempt++) {
    linkStatusText.value = connectionLostText
    await wait(RETRY_MS[Math.min(attempt, RETRY_MS.length - 1)], signal)
    try {
      if (!signal.aborted) await openSelectedLink(signal, connectionLostText)
      return
    } catch {
      // Logged already; the receiver may still be off.
    }
  }
}

const connectionLostText = tr('Connection lost. Connecting again...', 'اتصال قطع شد. در حال اتصال دوباره...')

async function openSelectedLink(signal: AbortSignal, status?: Text): Promise<void> {
  const kind = selectedTransportKind()
  const target = selectedTarget()
  engineDebugLog(`connectReceiver: ${kind}`)
  resetReceiverLiveData()
  await restoreReceiverSelection()
  activeDriver.value.reset()
  activeDriver.value.wifiActive = kind === 'wifi'
  const problem = targetProblem(kind, target)
  if (problem) throw new LinkError(problem)
  const transport = await loadTransport(kind)
  if (!transport) throw new LinkError(missingLinkText)
  if (signal.aborted) return

  const link = { kind, transport }
  const isOpen = (): boolean => openLink.value === link
  linkStatusText.value = status ?? startingText(kind, target)
  openLink.value = link
  try {
    const opening = transport.open(target, {
      bytes: (bytes) => isOpen() && transportReceiver.bytes(bytes),
      line: (line) => isOpen() && transportReceiver.line(line),
    })
    // Who gives up does not wait for a receiver that does not answer.
    await waitFor(opening, Number.POSITIVE_INFINITY, signal)
  } catch (error) {
    engineDebugLog(`connectReceiver: ${kind} failed: ${errorText(error)}`)
    // Closed by the user meanwhile: that is no failure.
    if (!isOpen()) return
    openLink.value = undefined
    linkStatusText.value = failureText(kind, error)
    throw new LinkError(linkStatusText.value)
  }
  if (!isOpen()) return
  linkStatusText.value = tr('Connected', 'متصل')
  void settingSet(BY_HAND_ONLY, undefined)
  linkEvents.emit({ kind: 'opened', transport: kind })
}

const BY_HAND_ONLY = 'connect_by_hand_only'

/** For lost settings, which name a receiver that nobody chose: none is connected until the user does it. */
export function connectByHandOnly(): Promise<boolean> {
  return settingSet(BY_HAND_ONLY, true)
}

/** The user wants a receiver to be connected when the app begins. */
export function connectsOnLaunch(): boolean {
  return settingGet('autoconnect_on_launch', 'flag') === true && settingGet(BY_HAND_ONLY, 'flag') !== true
}

/** Goes on with a link that was kept open while the page was away. */
export async function resumeReceiverLink(): Promise<void> {
  try {
    const transport = await loadTransport(selectedTransportKind())
    if (await transport?.isStillOpen?.()) await connectReceiver()
  } catch (error) {
    engineDebugLog(`resumeReceiverLink: ${errorText(error)}`)
  }
}

/** Closes the link that is open, whatever the settings name by now; also ends an attempt to open one. */
export async function disconnectReceiver(): Promise<void> {
  const link = openLink.value
  if (!link && !linkConnecting.value) return
  linkEvents.emit({ kind: 'closing', transport: link?.kind ?? selectedTransportKind() })
  cancelConnecting.abort()
  openLink.value = undefined
  await link?.transport.close()
}

export const missingLinkText = tr(
  'This kind of connection is not available on this device',
  'این نوع اتصال در این دستگاه در دسترس نیست',
)

function targetProblem(kind: TransportKind, target: TransportTarget): Text | undefined {
  if ((kind === 'ble' || kind === 'bluetooth') && !target.address) {
    return tr('No bluetooth device selected in settings', 'هیچ دستگاه بلوتوثی در تنظیمات انتخاب نشده است')
  }
  if (kind !== 'wifi') return undefined
  if (!target.wifiSsid) {
    return tr('No receiver Wi-Fi name set in Communication', 'نام وای‌فای گیرنده در بخش ارتباط تنظیم نشده است')
  }
  if (activeDriver.value.wifiLink()) return undefined
  return tr('This receiver has no Wi-Fi link in Orvane', 'این گیرنده در Orvane اتصال وای‌فای ندارد')
}

function startingText(kind: TransportKind, target: TransportTarget): Text {
  switch (kind) {
    case 'demo':
      return tr('Starting simulator ...', 'در حال راه‌اندازی شبیه‌ساز ...')
    case 'internal':
      return tr('Starting internal GPS ...', 'در حال راه‌اندازی GPS داخلی ...')
    case 'wifi':
      return joinTexts(
        tr('Joining ', 'در حال پیوستن به '),
        target.wifiSsid,
        tr(' - please wait ...', ' - لطفاً صبر کنید ...'),
      )
    default:
      return tr('Connecting - please wait ...', 'در حال اتصال - لطفاً صبر کنید ...')
  }
}

function failureText(kind: TransportKind, error: unknown): Text {
  const reason = error instanceof LinkError ? error.text : failureReason(error)
  const failed = {
    demo: tr('Failed to start simulator', 'راه‌اندازی شبیه‌ساز ناموفق بود'),
    internal: tr('Failed to start internal GPS', 'راه‌اندازی GPS داخلی ناموفق بود'),
    wifi: connectFailed,
    ble: connectFailed,
    bluetooth: connectFailed,
  }[kind]
  return reason ? joinTexts(failed, ': ', reason) : joinTexts(failed, '...')
}

const connectFailed = tr('Failed to connect', 'اتصال ناموفق بود')
