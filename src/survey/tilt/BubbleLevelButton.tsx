import Adjust from '@mui/icons-material/Adjust'
import { tr } from '../../app/texts.ts'
import { useValue } from '../../app/ui/hooks.tsx'
import { MapControlButton } from '../../map/MapControlButton.tsx'
import { receiverReportsTilt } from '../../receiver/link/tiltState.ts'
import { bubbleLevelShown } from './bubble.ts'

/** The map button that shows and hides the bubble level; only with a receiver that has an IMU. */
export function BubbleLevelButton() {
  const isOffered = useValue(receiverReportsTilt)
  const isShown = useValue(bubbleLevelShown)
  if (!isOffered) return null
  return (
    <MapControlButton
      label={isShown ? tr('Bubble Level On', 'تراز حبابی روشن') : tr('Bubble Level Off', 'تراز حبابی خاموش')}
      icon={Adjust}
      active={isShown}
      toggle={false}
      onClick={() => {
        bubbleLevelShown.value = !isShown
      }}
    />
  )
}
