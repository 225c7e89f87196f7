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
  return (
    <MapControlButton
      label={joinTexts(antennaHeightTitle, `: ${text}`)}
      onClick={() => void editAntennaHeight()}
    >
      <Box component="span" aria-hidden sx={{ display: 'grid', justifyItems: 'center' }}>
        <Straighten sx={{ fontSize: 18, transform: 'rotate(90deg)' }} />
        <Box component="span" sx={{ fontSize: 11, fontWeight: 700, lineHeight: 1.1, whiteSpace: 'nowrap' }}>
          {text.replace(/\.?0+$/, '')}
        </Box>
      </Box>
    </MapControlButton>
  )
}
