import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { connectReceiver, disconnectReceiver, selectedTransportKind } from './connect.ts'
import { btEnabledByRequestCount, linkStatusText, receiverLinkState } from './linkState.ts'
import { activeDriver, sendRawBytesToReceiver } from './receiver.ts'
import { LinkError, loadTransport } from './transport.ts'

/** Time for a receiver to switch itself off before the link goes. */
const POWER_OFF_MS = 600

/** Asks whether to disconnect, and to power off where the receiver can; undefined: stay connected. */
export type DisconnectQuestion = (supportsPowerOff: boolean) => Promise<{ powerOff: boolean } | undefined>

/** The home screen's receiver button: connects, or says why not; a connected receiver is let go after a question. */
export async function onHomeConnectButtonTap(question: DisconnectQuestion): Promise<void> {
  try {
    if (receiverLinkState.value === 'Connected') await confirmAndPowerOffReceiver(question)
    else if (!(await askForMissingBluetooth())) await connectOrReportLinkState()
  } catch (error) {
    engineDebugLog(`onFloatingButtonTap exception: ${errorText(error)}`)
  }
}

/** Asks the user to switch Bluetooth on when the selected link needs it; true when it was off. */
async function askForMissingBluetooth(): Promise<boolean> {
  const kind = selectedTransportKind()
  if (kind !== 'ble' && kind !== 'bluetooth') return false
  if (receiverLinkState.value === 'Loading' || receiverLinkState.value === 'Connecting') return false
  const transport = await loadTransport(kind)
  if (!transport?.isRadioOn || (await transport.isRadioOn())) return false
  await transport.requestRadioOn?.()
  return true
}

/** Connects when everything is ready, else tells how things stand. Never disconnects. */
export async function connectOrReportLinkState(): Promise<void> {
  switch (receiverLinkState.value) {
    case 'Connected':
      return
    case 'Connecting':
      showMessage(tr('Connecting, Please wait...', 'در حال اتصال، لطفاً صبر کنید...'), {
        action: { label: tr('Cancel', 'انصراف'), run: () => void disconnectReceiver() },
      })
      return
    case 'ReadyToConnect':
      try {
        await connectReceiver()
      } catch (error) {
        showMessage(error instanceof LinkError ? error.text : failureReason(error), { kind: 'error' })
        throw error
      }
      return
    default:
      // What is missing is chosen there.
      showMessage(joinTexts(tr('Not Ready: ', 'آماده نیست: '), linkStatusText.value), {
        action: { label: tr('Communication', 'ارتباط'), run: () => void openScreen('communication') },
      })
  }
}

/** True when the user agreed and the receiver was disconnected. */
export async function confirmAndPowerOffReceiver(question: DisconnectQuestion): Promise<boolean> {
  const driver = activeDriver.value
  const answer = await question(driver.capabilities().powerOff)
  if (!answer) return false
  if (answer.powerOff) {
    const command = driver.powerOffCommand()
    const sent = command !== undefined && (await sendRawBytesToReceiver(command))
    engineDebugLog(`device power off sent: ${sent}`)
    await new Promise((resolve) => setTimeout(resolve, POWER_OFF_MS))
  }
  await disconnectReceiver()
  return true
}

/** Connects by itself once the user has switched Bluetooth on at the app's request; answers the end of it. */
export function connectAfterBluetoothWasEnabled(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const connect = async (): Promise<void> => {
    // Connected or connecting by now: nothing is left to do.
    if (receiverLinkState.value !== 'ReadyToConnect') return
    try {
      await connectReceiver()
    } catch (error) {
      engineDebugLog(`_onBtEnabledByRequest connect exception: ${errorText(error)}`)
    }
  }
  const stop = btEnabledByRequestCount.addListener(() => {
    clearTimeout(timer)
    timer = setTimeout(connect, 600)
  })
  return () => {
    stop()
    clearTimeout(timer)
  }
}
