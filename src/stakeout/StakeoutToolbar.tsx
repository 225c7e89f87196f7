/*
 * Builds the column of buttons that lies over a stakeout map. Layers, settings and the points
 * database open through the app's own pickers and screens, while fitting the map is left to the
 * caller, who holds the map and its margins. The tools are a component apart, so that a map with
 * another column can take them over.
 */
import CropFree from '@mui/icons-material/CropFree'
import LayersRounded from '@mui/icons-material/LayersRounded'
import ListAlt from '@mui/icons-material/ListAlt'
import Tune from '@mui/icons-material/Tune'
import { openScreen } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { showBaseMapPicker } from '../map/BaseMapPicker.tsx'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { MapControlsPanel } from '../map/MapControlsPanel.tsx'
import type { MapControlsScreen } from '../map/mapControls.ts'
import { AntennaHeightButton } from '../survey/AntennaHeightButton.tsx'
import { SoundsButton } from '../survey/SoundsButton.tsx'
import { BubbleLevelButton } from '../survey/tilt/BubbleLevelButton.tsx'
import { TiltSurveyToggle } from '../survey/tilt/TiltSurveyToggle.tsx'

/** The column of buttons on every stakeout map. */
export function StakeoutToolbar({ screen, onFit }: { screen: MapControlsScreen; onFit: () => void }) {
  // `screen` is only handed on to the panel. The order of the children is the order of the
  // buttons.
  return (
    <MapControlsPanel screen={screen} gap={8} spread>
      <MapControlButton
        label={tr('Map Layers', 'لایه‌های نقشه')}
        icon={LayersRounded}
        onClick={() => void showBaseMapPicker()}
      />
      <AntennaHeightButton />
      <MapControlButton label={tr('Fit to Bounds', 'نمایش کل محدوده')} icon={CropFree} onClick={onFit} />
      <StakeoutToolButtons />
      <MapControlButton
        label={tr('Stakeout Settings', 'تنظیمات پیاده‌سازی')}
        icon={Tune}
        onClick={() => void openScreen('stakeoutSettings')}
      />
    </MapControlsPanel>
  )
}

/** Those that every map of this kind has, whatever is staked out on it. */
export function StakeoutToolButtons() {
  // A fragment adds no element around the buttons, so they line up with their neighbours in
  // whatever column they are put.
  return (
    <>
      <MapControlButton
        label={tr('Points Database', 'پایگاه داده نقاط')}
        icon={ListAlt}
        onClick={() => void openScreen('pointDatabase')}
      />
      <SoundsButton />
      <BubbleLevelButton />
      <TiltSurveyToggle />
    </>
  )
}
