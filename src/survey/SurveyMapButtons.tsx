/*
 * Fills the column of controls on the survey map, from layers and antenna height to the settings
 * of the current mode. Most buttons open a screen or a picker or stand as components of their own;
 * only fitting to the points needs the map itself, along with the height of the panel at its foot.
 */
import CropFree from '@mui/icons-material/CropFree'
import LayersRounded from '@mui/icons-material/LayersRounded'
import ListAlt from '@mui/icons-material/ListAlt'
import Tune from '@mui/icons-material/Tune'
import { openScreen } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { showBaseMapPicker } from '../map/BaseMapPicker.tsx'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { MapControlsPanel } from '../map/MapControlsPanel.tsx'
import type { SurveyMap } from '../map/surveyMap.ts'
import { AntennaHeightButton } from './AntennaHeightButton.tsx'
import { fitMapToSurveyPoints } from './fitMapToSurveyPoints.ts'
import { SoundsButton } from './SoundsButton.tsx'
import { freeMapMargins } from './SurveyMapCanvas.tsx'
import { currentSurveyMode, surveySettingsTitle } from './surveyMode.ts'
import { BubbleLevelButton } from './tilt/BubbleLevelButton.tsx'
import { TiltSurveyToggle } from './tilt/TiltSurveyToggle.tsx'

/** The column of buttons on the survey map. */
export function SurveyMapButtons({ map, bottomInsetPx }: { map: SurveyMap | null; bottomInsetPx: number }) {
  // The panel's screen name is the one SurveyTopPanel passes to mapControlsExpandedNotifier, so
  // the two must stay equal for the top panel to make room. Fitting does nothing while the map is
  // null. Its margins follow the inset: 80 px leaves 195 free at the bottom.
  return (
    <MapControlsPanel screen="pointSurvey" gap={10} spread>
      <MapControlButton
        label={tr('Map Layers', 'لایه‌های نقشه')}
        icon={LayersRounded}
        onClick={() => void showBaseMapPicker()}
      />
      <AntennaHeightButton />
      <MapControlButton
        label={tr('Fit to Bounds', 'نمایش کل محدوده')}
        icon={CropFree}
        onClick={() => map && fitMapToSurveyPoints(map, freeMapMargins(bottomInsetPx))}
      />
      <MapControlButton
        label={tr('Points Database', 'پایگاه داده نقاط')}
        icon={ListAlt}
        onClick={() => void openScreen('pointDatabase')}
      />
      <SoundsButton />
      <BubbleLevelButton />
      <TiltSurveyToggle />
      <SettingsButton />
    </MapControlsPanel>
  )
}

function SettingsButton() {
  // Gives the button its label and is also passed to the settings screen, so a tap opens the
  // settings of the mode the label names.
  const mode = useValue(currentSurveyMode)
  return (
    <MapControlButton
      label={surveySettingsTitle[mode]}
      icon={Tune}
      onClick={() => void openScreen('surveyModeSettings', { mode })}
    />
  )
}
