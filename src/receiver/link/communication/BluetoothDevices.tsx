/*
 * Shows two lists for the classic serial link: devices already paired, where a tap chooses one,
 * and newly found ones, where a tap starts pairing. Scan results, signal levels and the address
 * being paired come together in `page.classic.found`; the paired devices come from
 * `bondedDevices`. A device that gets bonded moves from the lower list to the upper one, as the
 * lower list leaves out whatever the upper one holds.
 */
import Bluetooth from '@mui/icons-material/Bluetooth'
import BluetoothConnected from '@mui/icons-material/BluetoothConnected'
import { tr } from '../../../app/texts.ts'
import { useSetting, useValue } from '../../../app/ui/hooks.tsx'
import { isBrowserPort } from '../../../platform/webSerial.ts'
import { bondedDevices } from '../linkState.ts'
import { sortDevices } from './classicDiscovery.ts'
import type { CommunicationPage } from './communicationPage.ts'
import { PairableDeviceRow, SelectableLinkRow } from './DeviceRows.tsx'
import { DeviceSection, EmptyListText } from './DeviceSection.tsx'
import { choosePairedDevice } from './selection.ts'

/** The devices of the classic serial link: those in use before, and new ones. */
export function BluetoothDevices({ page, locked }: { page: CommunicationPage; locked: boolean }) {
  const bonded = useValue(bondedDevices)
  const { devices, signalLevels, scanning, unavailable, pairingAddress } = useValue(page.classic.found)
  const [selectedAddress] = useSetting('target_bdaddr', 'text')
  const [selectedName] = useSetting('target_bdname', 'text')
  // A lost receiver is listed nowhere while the app connects it again.
  const isAway = locked && selectedAddress && !bonded.has(selectedAddress)
  // A new map is built because `bonded` is the value shared through `bondedDevices` and must not
  // gain an entry that is not bonded. With two bonded devices and a lost third one, three rows
  // appear; if no name is stored for the lost one, its address serves as the name.
  const paired = isAway
    ? new Map([...bonded, [selectedAddress, selectedName || selectedAddress] as const])
    : bonded
  // The scan reports paired devices too, so without this filter a receiver could stand in both
  // lists. Testing against `paired` rather than `bonded` also keeps the receiver that is away out
  // of the lower list.
  const available = [...devices].filter(([address]) => !paired.has(address))
  // One pairing runs at a time: while an address is set, SCAN and the rows of the lower list are
  // disabled, but the spinner appears just on the row with that address.
  const pairing = pairingAddress !== ''
  return (
    <>
      <DeviceSection
        title={tr('Currently Paired Device', 'دستگاه‌های جفت‌شده فعلی')}
        empty={<EmptyListText text={noBondedText} />}
      >
        {sortDevices(paired, signalLevels).map(([address, name]) => (
          <SelectableLinkRow
            key={address}
            name={name}
            subtitle={isBrowserPort(address) ? pickedText : address}
            icon={Bluetooth}
            selectedIcon={BluetoothConnected}
            signalDbm={signalLevels.get(address)}
            selected={address === selectedAddress}
            onClick={locked ? undefined : () => void choosePairedDevice(address)}
          />
        ))}
      </DeviceSection>
      {/* While a receiver is connected nobody looks for another. */}
      {(!locked || available.length > 0) && (
        <DeviceSection
          title={tr('Available Devices', 'دستگاه‌های در دسترس')}
          scanning={scanning}
          disabled={locked || pairing}
          onScan={() => void page.classic.scan()}
          empty={
            <EmptyListText text={unavailable ? unavailableText : scanning ? scanningText : noDeviceText} />
          }
        >
          {sortDevices(available, signalLevels).map(([address, name]) => (
            <PairableDeviceRow
              key={address}
              name={name}
              detail={address}
              signalDbm={signalLevels.get(address)}
              busy={address === pairingAddress}
              actionHint={tr('Tap to pair', 'برای جفت‌شدن لمس کنید')}
              busyText={tr('Pairing...', 'در حال جفت‌شدن…')}
              onClick={locked || pairing ? undefined : () => void page.classic.pair(address, name)}
            />
          ))}
        </DeviceSection>
      )}
    </>
  )
}

/**
 * Replaces the address in the subtitle of a browser port; the row's key and the choice still use
 * the address itself.
 */
const pickedText = tr('Chosen in the browser', 'انتخاب‌شده در مرورگر')

const noBondedText = tr(
  'No paired Bluetooth devices.\nPair your receiver in Phone Settings > Bluetooth, then return here.',
  'هیچ دستگاه بلوتوث جفت‌شده‌ای وجود ندارد.\nگیرنده خود را در تنظیمات گوشی > بلوتوث جفت کنید و سپس به اینجا برگردید.',
)

const scanningText = tr('Scanning for Bluetooth devices...', 'در حال جست‌وجوی دستگاه‌های بلوتوث…')

const noDeviceText = tr(
  'No new devices found.\nMake sure the receiver is powered on and in range, then tap SCAN.',
  'دستگاه جدیدی یافت نشد.\nمطمئن شوید گیرنده روشن و در محدوده است، سپس روی «جست‌وجو» بزنید.',
)

/**
 * Takes precedence over the scanning and the empty text, since a hint to tap SCAN would not help
 * where devices cannot be looked for.
 */
const unavailableText = tr(
  'This browser cannot reach Bluetooth receivers. Open Orvane in Chrome 138 or newer.',
  'این مرورگر به گیرنده‌های بلوتوث دسترسی ندارد. Orvane را در Chrome نسخه ۱۳۸ یا جدیدتر باز کنید.',
)
