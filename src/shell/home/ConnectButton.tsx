import type { SvgIconComponent } from '@mui/icons-material'
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded'
import BluetoothConnectedRounded from '@mui/icons-material/BluetoothConnectedRounded'
import ErrorRounded from '@mui/icons-material/ErrorRounded'
import Fab from '@mui/material/Fab'
import { tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { onHomeConnectButtonTap } from '../../receiver/link/connectButton.ts'
import { type ReceiverLinkState, receiverLinkState } from '../../receiver/link/linkState.ts'
import { askToDisconnect } from './DisconnectDialog.tsx'

const icons: Record<Exclude<ReceiverLinkState, 'Connected'>, SvgIconComponent> = {
  Loading: AccessTimeRounded,
  PendingRequirements: ErrorRounded,
  ReadyToConnect: BluetoothConnectedRounded,
  Connecting: AccessTimeRounded,
}

/** Height of the strip at the foot of the page in which the button floats. */
export const CONNECT_BUTTON_PX = 80

/** Connects the selected receiver, or says what is missing; gone while one is connected. */
export function ConnectButton() {
  const t = useText()
  const state = useValue(receiverLinkState)
  if (state === 'Connected') return null
  const Icon = icons[state]
  return (
    <Fab
      color="secondary"
      aria-label={t(tr('Connect receiver', 'اتصال گیرنده'))}
      onClick={() => void onHomeConnectButtonTap(askToDisconnect)}
      sx={{ position: 'absolute', bottom: 16, right: 16, width: 64, height: 64 }}
    >
      <Icon sx={{ fontSize: 32 }} />
    </Fab>
  )
}
