import { showMessage } from '../../../app/messages.ts'
import { tr } from '../../../app/texts.ts'
import { type BleClient, browserBle } from '../../../platform/webBluetooth.ts'
import { btEnabledByRequestCount } from '../linkState.ts'

let waiting = false

/** A browser cannot switch Bluetooth on: the user is asked to, and the app notices when it is done. */
export async function requestEnableBluetooth(client: BleClient = browserBle): Promise<void> {
  showMessage(
    tr("Switch Bluetooth on in this device's settings.", 'بلوتوث را در تنظیمات همین دستگاه روشن کنید.'),
    { durationMs: 8000 },
  )
  if (waiting) return
  waiting = true
  client.whenSwitchedOn(() => {
    waiting = false
    btEnabledByRequestCount.value++
  })
}
