import { restoreAntennaHeight } from './antennaHeight.ts'
import { resumeReceiverLink } from './connect.ts'
import { connectAfterBluetoothWasEnabled } from './connectButton.ts'
import { initEventChannels } from './engineEvents.ts'
import { startLinkCheck } from './linkCheck.ts'
import { subscribePositionStreamToNmea } from './positionStream.ts'
import { restoreReceiverSelection } from './receiver.ts'
import { startReceiverConnectionSync } from './receiverSession.ts'
import { registerTransport } from './transport.ts'

/**
 * Brings the receiver link to life, once the settings are open: from here on the link is watched, and the last
 * used receiver is connected by itself when the user wants that.
 */
export async function startReceiverLink(): Promise<void> {
  registerTransport('demo', async () => new (await import('./demo/demoTransport.ts')).DemoTransport())
  registerTransport('internal', async () => {
    const { InternalGnssTransport } = await import('./transports/phoneGnssTransport.ts')
    return new InternalGnssTransport()
  })
  registerTransport('ble', async () => (await import('./transports/bleTransport.ts')).bleTransport)
  registerTransport('wifi', async () => new (await import('./transports/wifiTransport.ts')).WifiTransport())
  registerTransport('bluetooth', async () => {
    const { SerialTransport } = await import('./transports/serialTransport.ts')
    return new SerialTransport()
  })
  restoreAntennaHeight()
  initEventChannels()
  subscribePositionStreamToNmea()
  startReceiverConnectionSync()
  await restoreReceiverSelection()
  connectAfterBluetoothWasEnabled()
  startLinkCheck()
  void resumeReceiverLink()
}
