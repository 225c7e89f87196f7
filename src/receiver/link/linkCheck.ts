/*
 * Publishes how the receiver link stands and what is missing for a new one. `startLinkCheck` runs
 * `refreshLinkState` on a timer and at changes of the link. An open or opening link is reported at
 * once; otherwise `checkReadiness` awaits `readiness`, which asks the transport and the settings,
 * and publishes the finding unless a newer check or a link has overtaken it. A finding of
 * 'ReadyToConnect' may start the launch connection, and the flags at module level keep that to one
 * attempt per run.
 */
import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { settingGet } from '../../app/settings.ts'
import { joinTexts, type Text, textIn, tr } from '../../app/texts.ts'
import { keepScreenOn } from '../../platform/wakeLock.ts'
import { isBrowserPort } from '../../platform/webSerial.ts'
import {
  connectReceiver,
  connectsOnLaunch,
  handleLostLink,
  missingLinkText,
  selectedTarget,
  selectedTransportKind,
} from './connect.ts'
import {
  bondedDevices,
  linkConnecting,
  linkEvents,
  linkStatusText,
  type ReceiverLinkState,
  receiverLinkState,
  selectedDeviceText,
  transportConnectedFlag,
} from './linkState.ts'
import { activeDriver, type OpenLink, openLink, unansweredMs } from './receiver.ts'
import { loadTransport, type ReceiverTransport, type TransportKind } from './transport.ts'

const CHECK_MS = 2000
/**
 * How old the list of paired devices may grow before a check reads it again; the checks in between
 * use the list they have.
 */
const BONDED_DEVICES_MS = 15_000
/** Some systems keep a port open whose receiver is gone for good: after this silence it is opened anew. */
const DEAD_MS = 30_000

/** What a check found while no link is open or being opened. */
interface Readiness {
  /**
   * Either 'PendingRequirements' or 'ReadyToConnect' here; the other states are set without a
   * `Readiness`.
   */
  state: ReceiverLinkState
  status: Text
  device: Text
}

/** Checks the link now, at every change of it and every 2 s; answers the function that ends it. */
export function startLinkCheck(): () => void {
  // A new start may connect on launch again. If a link is already up, the first check below sets
  // the flag before it could matter.
  wasConnected = false
  let stopWatchingTransport: (() => void) | undefined
  const watchTransport = (): void => {
    // The listener on the former transport has to go first, or listeners would pile up with each
    // new link. Without an open link the variable ends up undefined.
    stopWatchingTransport?.()
    stopWatchingTransport = openLink.value?.transport.state.addListener(onLinkChange)
    onLinkChange()
  }
  const stops = [openLink.addListener(watchTransport), linkConnecting.addListener(onLinkChange)]
  const timer = setInterval(() => void refreshLinkState(), CHECK_MS)
  // Listens to a link that was open before the start, and makes the first check without waiting
  // for the timer.
  watchTransport()
  return () => {
    clearInterval(timer)
    stopWatchingTransport?.()
    for (const stop of stops) stop()
  }
}

/**
 * Runs for changes of the open link, of its transport's state and of `linkConnecting`. While a
 * connection is being made, 'disconnected' does not count as a loss and goes through the plain
 * check.
 */
function onLinkChange(): void {
  const link = openLink.value
  // Lost, not closed by us: it can be opened again.
  if (link?.transport.state.value === 'disconnected' && !linkConnecting.value) {
    engineDebugLog(`link lost: ${link.kind}`)
    handleLostLink()
    return
  }
  void refreshLinkState()
}

/** The check that is on, and since when; one at a time, unless it hangs. */
let check: { sinceMs: number } | undefined
/**
 * A check that hangs blocks the following ones for this long. Begun at 0 s, it turns away those at
 * 2, 4, 6 and 8 s; the one at 10 s takes its place, and a late answer of the first is dropped.
 */
const HANGING_MS = 10_000

/** Brings `receiverLinkState` up to date. An open link is seen at once; what a new one needs takes a moment. */
export async function refreshLinkState(): Promise<void> {
  const link = openLink.value
  // Only the transport is closed; `openLink` stays as it is, so a transport that then reports
  // 'disconnected' is handled by `onLinkChange` as a lost link. Without `reconnect` a silent link
  // is left open.
  if (link && unansweredMs(link) > DEAD_MS && settingGet('reconnect', 'flag') === true) {
    await link.transport.close()
    return
  }
  const connected = link?.transport.state.value === 'connected'
  transportConnectedFlag.value = connected
  keepScreenOn(connected)
  if (link && connected) {
    // Links opened by hand count as well, so the launch connection can't follow once the user has
    // disconnected.
    wasConnected = true
    // Written anew at each check, which keeps the message count on the screen moving.
    linkStatusText.value = connectedText(link)
    receiverLinkState.value = 'Connected'
  } else if (linkConnecting.value) {
    // `readiness` doesn't run while a link is being opened, so the device is named here. The
    // status text is left as it is.
    selectedDeviceText.value = selectedDevice()
    receiverLinkState.value = 'Connecting'
  } else await checkReadiness()
  // Also raised when `checkReadiness` gave way to a check still under way; just the closing of a
  // silent link above skips it.
  linkEvents.emit({ kind: 'checked' })
}

async function checkReadiness(): Promise<void> {
  // Takes back a state that no longer holds before the slow part begins. 'PendingRequirements' and
  // 'ReadyToConnect' stay visible meanwhile, or the display would flicker at each check.
  if (receiverLinkState.value === 'Connected' || receiverLinkState.value === 'Connecting') {
    receiverLinkState.value = 'Loading'
  }
  if (check && Date.now() - check.sinceMs < HANGING_MS) return
  const mine = { sinceMs: Date.now() }
  check = mine
  // A failure becomes a finding too: the user reads the reason, and the code below still frees
  // `check` for the next round.
  const { state, status, device } = await readiness().catch((error: unknown): Readiness => {
    engineDebugLog(`link check failed: ${errorText(error)}`)
    const text = tr('The connection could not be checked: ', 'بررسی اتصال ممکن نشد: ')
    return { state: 'PendingRequirements', status: joinTexts(text, failureReason(error)), device: '' }
  })
  // A newer check has taken over, and `check` is now its mark, which must not be cleared here.
  if (check !== mine) return
  // Has to come before the next return, or the following checks would be held up for the rest of
  // the 10 s.
  check = undefined
  // A link that was opened meanwhile knows better.
  if (linkConnecting.value || openLink.value) return
  // The texts go first, so that whoever listens to the state finds texts that fit it.
  linkStatusText.value = status
  selectedDeviceText.value = device
  receiverLinkState.value = state
  if (state === 'ReadyToConnect') void connectOnLaunch()
}

/**
 * A transport without `messageCount` counts as 0, which for the internal GPS reads as still
 * waiting for a fix.
 */
function connectedText({ kind, transport }: OpenLink): Text {
  const count = transport.messageCount?.() ?? 0
  if (kind === 'demo') {
    return tr(`Connected (simulator, ${count} epochs)`, `متصل (شبیه‌ساز، ${count} اپک)`)
  }
  if (kind !== 'internal') return tr('Connected', 'متصل')
  return count > 0
    ? tr(`Connected (internal GPS, ${count} sentences)`, `متصل (GPS داخلی، ${count} جمله)`)
    : tr('Internal GPS started - waiting for the first fix...', 'GPS داخلی روشن شد - در انتظار اولین فیکس...')
}

/**
 * Asks in a fixed order and answers with the first thing that is missing: the transport, the
 * permissions, then what the kind of link needs. The simulator is ready whatever permissions are
 * lacking.
 */
async function readiness(): Promise<Readiness> {
  const kind = selectedTransportKind()
  const transport = await loadTransport(kind)
  const device = activeDriver.value.displayName()
  if (!transport) return pending(missingLinkText, device)
  const missing = (await transport.missingPermissions?.()) ?? []
  if (kind === 'demo') {
    return ready(tr('Ready to start the simulated receiver', 'آماده راه‌اندازی گیرنده شبیه‌سازی‌شده'), device)
  }
  if (kind === 'internal') {
    return missing.length > 0
      ? pending(
          tr(
            "Location permission is required to read the phone's GPS...",
            'برای خواندن GPS گوشی دسترسی موقعیت مکانی لازم است...',
          ),
          device,
        )
      : ready(tr("Ready to use the phone's internal GPS", 'آماده استفاده از GPS داخلی گوشی'), device)
  }
  if (missing.length > 0) {
    const text = tr(
      'Please allow required app permissions... Re-install app if declined earlier and not seeing permission request pop-up: ',
      'لطفاً دسترسی‌های لازم برنامه را مجاز کنید... اگر قبلاً رد کرده‌اید و درخواست نمایش داده نمی‌شود، برنامه را دوباره نصب کنید: ',
    )
    return pending(joinTexts(text, `[${missing.join(', ')}]`), device)
  }
  return kind === 'wifi' ? wifiReadiness() : bluetoothReadiness(kind, transport)
}

/**
 * Looks at the stored network name alone, not at whether the device is in that network.
 */
function wifiReadiness(): Readiness {
  const { wifiSsid } = selectedTarget()
  if (wifiSsid) return ready(readyText, wifiSsid)
  return pending(
    tr(
      "Please enter the receiver's Wi-Fi name in Communication",
      'لطفاً نام وای‌فای گیرنده را در بخش ارتباط وارد کنید',
    ),
    tr('No receiver Wi-Fi name set...', 'نام وای‌فای گیرنده تنظیم نشده...'),
  )
}

const readyText = tr('Ready to connect', 'آماده اتصال')
/**
 * Whether the last look found the radio on. Switching it off clears this, so the paired devices
 * are read afresh when it returns.
 */
let bluetoothWasOn = false
/**
 * Zero makes the list count as old at the first look.
 */
let bondedDevicesMs = 0

async function bluetoothReadiness(kind: TransportKind, transport: ReceiverTransport): Promise<Readiness> {
  const { address, name } = selectedTarget()
  // A transport that can't tell about its radio is taken to have it on.
  if (transport.isRadioOn && !(await transport.isRadioOn())) {
    bluetoothWasOn = false
    // Not awaited: the user may take long to answer, and the status below should show meanwhile.
    void askBluetoothOnForLaunch(transport)
    return pending(
      tr('Please turn ON Bluetooth...', 'لطفاً بلوتوث را روشن کنید...'),
      deviceText(name, address),
    )
  }
  // BLE needs no pairing, so a stored address is enough and the list of paired devices is not
  // consulted.
  if (kind === 'ble') {
    if (address) return ready(readyText, deviceText(name, address))
    return pending(
      tr(
        'Please scan and select your BLE receiver in Communication',
        'لطفاً در بخش ارتباط گیرنده BLE خود را جست‌وجو و انتخاب کنید',
      ),
      tr('No BLE device selected...', 'هیچ دستگاه BLE انتخاب نشده...'),
    )
  }

  // While no device is known the list is read at each check, so a fresh pairing shows within about
  // 2 s. Otherwise a list read at 0 s serves until the check at 16 s.
  const old = Date.now() - bondedDevicesMs > BONDED_DEVICES_MS
  if (transport.bondedDevices && (!bluetoothWasOn || bondedDevices.value.size === 0 || old)) {
    setBondedDevices(await transport.bondedDevices())
    bondedDevicesMs = Date.now()
  }
  bluetoothWasOn = true
  // The name comes from the system's list, not from the settings; a device that is not listed is
  // shown by its address alone.
  const bondedName = bondedDevices.value.get(address)
  const device = address
    ? deviceText(bondedName ?? '', address)
    : tr('No device selected', 'هیچ دستگاهی انتخاب نشده')
  // An empty list or an unlisted address stands in the way only if the transport can list paired
  // devices and this setting is off.
  if (transport.bondedDevices && settingGet('ble_gap_scan_mode', 'flag') !== true) {
    if (bondedDevices.value.size === 0) {
      return pending(
        tr(
          'Please pair your Bluetooth GPS/GNSS Receiver in phone Settings > Bluetooth first.\n\n',
          'لطفاً ابتدا گیرنده GPS/GNSS بلوتوث خود را در تنظیمات گوشی > بلوتوث جفت کنید.\n\n',
        ),
        tr('No paired Bluetooth devices found...', 'هیچ دستگاه بلوتوث جفت‌شده‌ای یافت نشد...'),
      )
    }
    if (!bondedName) {
      return pending(
        tr(
          'Please select your Bluetooth GPS/GNSS Receiver in the Settings tab',
          'لطفاً گیرنده GPS/GNSS بلوتوث خود را در زبانه تنظیمات انتخاب کنید',
        ),
        device,
      )
    }
  }
  return ready(
    tr('Please press the floating button to connect...', 'برای اتصال دکمه شناور را بزنید...'),
    device,
  )
}

/** Wakes listeners only when the list has changed. */
export function setBondedDevices(devices: ReadonlyMap<string, string>): void {
  // Equal size and each new pair found in the old list mean equal content, in whatever order. A
  // renamed device counts as a change.
  const same =
    devices.size === bondedDevices.value.size &&
    [...devices].every(([address, name]) => bondedDevices.value.get(address) === name)
  if (!same) bondedDevices.value = devices
}

/** The receiver that is being connected, also while the system doesn't list it. */
function selectedDevice(): Text {
  const { address, name, wifiSsid } = selectedTarget()
  const kind = selectedTransportKind()
  if (kind === 'wifi') return wifiSsid
  if (kind === 'bluetooth' || kind === 'ble') return deviceText(name, address)
  return activeDriver.value.displayName()
}

/**
 * 'Rover' and '00:11' give 'Rover (00:11)', and without a name just '00:11'. The address of a
 * browser port is left out.
 */
function deviceText(name: string, address: string): string {
  if (isBrowserPort(address)) return name
  return name ? `${name} (${address})` : address
}

function pending(status: Text, device: Text): Readiness {
  return { state: 'PendingRequirements', status, device }
}

function ready(status: Text, device: Text): Readiness {
  return { state: 'ReadyToConnect', status, device }
}

/** Since the app was launched; a link that outlived a reload counts too. */
let wasConnected = false
/**
 * Unlike `wasConnected`, this is not reset by `startLinkCheck`.
 */
let askedForBluetooth = false

/** Connects once in a run of the app: who disconnects later wants to stay disconnected. */
async function connectOnLaunch(): Promise<void> {
  if (wasConnected || !connectsOnLaunch()) return
  // Set before the attempt, so a failed one counts too and the check 2 s later doesn't try again.
  wasConnected = true
  engineDebugLog(`auto-connect on launch: connecting to ${textIn('en', selectedDeviceText.value)}`)
  try {
    await connectReceiver()
  } catch (error) {
    engineDebugLog(`auto-connect on launch failed: ${errorText(error)}`)
  }
}

async function askBluetoothOnForLaunch(transport: ReceiverTransport): Promise<void> {
  if (askedForBluetooth || !connectsOnLaunch()) return
  askedForBluetooth = true
  engineDebugLog('auto-connect on launch: Bluetooth is OFF, asking the user to enable it')
  // Without `requestRadioOn` the optional call skips the whole chain, `catch` included.
  await transport
    .requestRadioOn?.()
    .catch((error: unknown) => engineDebugLog(`requestEnableBluetooth exception: ${errorText(error)}`))
}
