/*
 * Draws a map button with the current antenna height under an upright ruler, and opens the editor
 * when pressed. It follows the shared height value, so a change from elsewhere shows too.
 */
import Straighten from '@mui/icons-material/Straighten'
import Box from '@mui/material/Box'
import { joinTexts } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { currentAntennaHeight } from '../receiver/link/antennaHeight.ts'
import { antennaHeightTitle, editAntennaHeight } from './antennaHeights.ts'

/** Shows the height of the pole among a map's buttons, and lets the surveyor change it. */
export function AntennaHeightButton() {
  const text = useValue(currentAntennaHeight).toFixed(3)
  // The face drops trailing zeros to save room, while the label keeps all three decimals: 1.800
  // becomes 1.8 and 2.000 becomes 2. Anything over four characters, such as 1.825, gets the
  // smaller font.
  const shortText = text.replace(/\.?0+$/, '')
  return (
    <MapControlButton
      label={joinTexts(antennaHeightTitle, `: ${text}`)}
      onClick={() => void editAntennaHeight()}
    >
      <Box component="span" aria-hidden sx={{ display: 'grid', justifyItems: 'center' }}>
        <Straighten sx={{ fontSize: 16, transform: 'rotate(90deg)' }} />
        <Box
          component="span"
          sx={{ fontSize: shortText.length > 4 ? 12 : 14, fontWeight: 700, lineHeight: 1.1 }}
        >
          {shortText}
        </Box>
      </Box>
    </MapControlButton>
  )
}
