/*
 * Offers a map button that flips the shared surveySoundsEnabled value; label and icon are drawn
 * from that same value, so they also follow a change made elsewhere.
 */
import VolumeOff from '@mui/icons-material/VolumeOff'
import VolumeUp from '@mui/icons-material/VolumeUp'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { surveySoundsEnabled } from './surveySounds.ts'

/** Switches the sounds of recording on and off, among a map's buttons. */
export function SoundsButton() {
  const isOn = useValue(surveySoundsEnabled)
  return (
    <MapControlButton
      label={isOn ? tr('Sounds On', 'صدا روشن') : tr('Sounds Off', 'صدا خاموش')}
      icon={isOn ? VolumeUp : VolumeOff}
      onClick={() => {
        surveySoundsEnabled.value = !isOn
      }}
    />
  )
}
