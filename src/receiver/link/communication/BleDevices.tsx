/*
 * Lists the devices found by the BLE transport and lets the user choose one of them. Results and
 * scan state come from `bleTransport`, the chosen address from the settings; a tap hands id and
 * name to `chooseDevice`, while SCAN goes through the page. With `locked` set, rows and SCAN are
 * both disabled.
 */
import Bluetooth from '@mui/icons-material/Bluetooth'
import BluetoothConnected from '@mui/icons-material/BluetoothConnected'
import { tr } from '../../../app/texts.ts'
import { useSetting, useValue } from '../../../app/ui/hooks.tsx'
import { bleTransport, noBleText } from '../transports/bleTransport.ts'
import type { CommunicationPage } from './communicationPage.ts'
import { SelectableLinkRow } from './DeviceRows.tsx'
import { DeviceSection, EmptyListText } from './DeviceSection.tsx'
import { chooseDevice } from './selection.ts'

export function BleDevices({ page, locked }: { page: CommunicationPage; locked: boolean }) {
  const devices = useValue(bleTransport.scanResults)
  const scanning = useValue(bleTransport.scanning)
  const [selectedAddress] = useSetting('target_bdaddr', 'text')
  // Without BLE support `onScan` stays undefined, which leaves the SCAN button out of the section,
  // and the empty list shows `noBleText` instead of asking for a scan that cannot be started.
  const supported = bleTransport.isSupported()
  return (
    <DeviceSection
      title={tr('Nearby BLE Devices', 'دستگاه‌های BLE نزدیک')}
      scanning={scanning}
      disabled={locked || scanning}
      onScan={supported ? () => void page.scanBle() : undefined}
      empty={<EmptyListText text={supported ? (scanning ? scanningText : noDeviceText) : noBleText} />}
    >
      {devices.map(({ id, name }) => (
        <SelectableLinkRow
          key={id}
          name={name}
          subtitle={id}
          icon={Bluetooth}
          selectedIcon={BluetoothConnected}
          signalDbm={undefined}
          selected={id === selectedAddress}
          onClick={locked ? undefined : () => void chooseDevice(id, name)}
        />
      ))}
    </DeviceSection>
  )
}

const scanningText = tr('Scanning for nearby BLE receivers...', 'در حال جست‌وجوی گیرنده‌های BLE نزدیک…')

/**
 * The line break reaches the screen because `EmptyListText` keeps it with `pre-line`.
 */
const noDeviceText = tr(
  'No BLE devices found.\nMake sure the receiver is powered on and in range, then tap SCAN.',
  'هیچ دستگاه BLE یافت نشد.\nمطمئن شوید گیرنده روشن و در محدوده است، سپس روی «جست‌وجو» بزنید.',
)
