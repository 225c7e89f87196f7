/*
 * Lists Wi-Fi networks of receivers and lets the user choose one by its name. Networks, scan state
 * and `canJoin` come from `page.wifi`, the chosen name from the settings; scanning and choosing go
 * back through the page. When there are no rows, the text depends on the reason, and where the app
 * cannot join a network itself, a button leads to the system's settings.
 */
import Lock from '@mui/icons-material/Lock'
import Wifi from '@mui/icons-material/Wifi'
import Button from '@mui/material/Button'
import type { WifiNetworkEntry } from '../../../../engine/wifiNetworks.ts'
import { showMessage } from '../../../app/messages.ts'
import { tr } from '../../../app/texts.ts'
import { useSetting, useText, useValue } from '../../../app/ui/hooks.tsx'
import { callEngine } from '../../../platform/engine.ts'
import type { CommunicationPage } from './communicationPage.ts'
import { SelectableLinkRow } from './DeviceRows.tsx'
import { DeviceSection, EmptyListText } from './DeviceSection.tsx'
import { networkDetail, networkRows, networkSignal } from './wifiRows.ts'

/** The receivers' own Wi-Fi networks; `hasWifiLink`: those of the chosen model have one that the app knows. */
export function WifiNetworks({
  page,
  locked,
  hasWifiLink,
}: {
  page: CommunicationPage
  locked: boolean
  /**
   * The screen passes false also while the answer for the model is still awaited, so the text for
   * a missing link can stand there briefly.
   */
  hasWifiLink: boolean
}) {
  const { networks, scanning, canJoin } = useValue(page.wifi)
  const [chosen = ''] = useSetting('target_wifi_ssid', 'text')
  // Without a known link the rows stay empty even if networks were found, which brings up
  // `noWifiLinkText`. The rows are keyed by `ssid`, so `networkRows` has to give each name once.
  const rows: WifiNetworkEntry[] = hasWifiLink ? networkRows(networks, chosen) : []
  return (
    <DeviceSection
      title={tr('Nearby Wi-Fi Networks', 'شبکه‌های وای‌فای نزدیک')}
      scanning={scanning}
      disabled={locked || scanning}
      onScan={() => void page.scanWifiNetworks()}
      empty={
        !hasWifiLink ? (
          <EmptyListText text={noWifiLinkText} />
        ) : scanning ? (
          <EmptyListText text={scanningText} />
        ) : canJoin ? (
          <EmptyListText text={noNetworkText} />
        ) : (
          <EmptyListText text={joinByHandText} action={<WifiSettingsButton />} />
        )
      }
    >
      {rows.map((network) => (
        <SelectableLinkRow
          key={network.ssid}
          name={network.ssid}
          subtitle={networkDetail(network)}
          icon={network.secured ? Lock : Wifi}
          selectedIcon={Wifi}
          signalDbm={networkSignal(network)}
          selected={network.ssid === chosen}
          onClick={locked ? undefined : () => void page.chooseNetwork(network)}
        />
      ))}
    </DeviceSection>
  )
}

function WifiSettingsButton() {
  const t = useText()
  async function open(): Promise<void> {
    // A failed call counts as "not opened", so the user gets the same message either way. Without
    // the `catch` the rejection would go unhandled, since the click handler does not wait for the
    // promise.
    const opened = await callEngine('com.orvane.plovex/rtk_wifi', 'openWifiSettings').catch(() => false)
    if (!opened) showMessage(openByHandText)
  }
  return (
    <Button variant="outlined" onClick={() => void open()} sx={{ mt: 1.5 }}>
      {t(tr('Wi-Fi settings', 'تنظیمات وای‌فای'))}
    </Button>
  )
}

const noWifiLinkText = tr(
  'This receiver has no Wi-Fi connection in Orvane. Use Bluetooth.',
  'این گیرنده در Orvane اتصال وای‌فای ندارد. از بلوتوث استفاده کنید.',
)

/**
 * Tested after the missing link but before `canJoin`, so a running scan hides the advice on what
 * to do next.
 */
const scanningText = tr('Looking for Wi-Fi networks...', 'در حال جست‌وجوی شبکه‌های وای‌فای…')

const noNetworkText = tr(
  "No Wi-Fi networks found. Switch the receiver's Wi-Fi on and tap SCAN.",
  'شبکه‌ای پیدا نشد. وای‌فای گیرنده را روشن کنید و «جست‌وجو» را بزنید.',
)

/**
 * Shown with the settings button when `canJoin` is false: the user has to join the network outside
 * the app and then scan again.
 */
const joinByHandText = tr(
  "No receiver answers yet. Join the receiver's Wi-Fi in the system's settings, then tap SCAN.",
  'هنوز گیرنده‌ای پاسخ نمی‌دهد. در تنظیمات سیستم به وای‌فای گیرنده وصل شوید و سپس «جست‌وجو» را بزنید.',
)

const openByHandText = tr(
  "The app can't open the Wi-Fi settings. Please open them on this device yourself.",
  'برنامه نمی‌تواند تنظیمات وای‌فای را باز کند. لطفاً خودتان آن را در این دستگاه باز کنید.',
)
