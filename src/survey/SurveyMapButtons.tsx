import CropFree from '@mui/icons-material/CropFree'
import LayersRounded from '@mui/icons-material/LayersRounded'
import ListAlt from '@mui/icons-material/ListAlt'
import Tune from '@mui/icons-material/Tune'
import VolumeOff from '@mui/icons-material/VolumeOff'
import VolumeUp from '@mui/icons-material/VolumeUp'
import { openScreen } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { showBaseMapPicker } from '../map/BaseMapPicker.tsx'
import { computeLatLngBounds } from '../map/geoJson.ts'
import { MapControlButton } from '../map/MapControlButton.tsx'
import { MapControlsPanel } from '../map/MapControlsPanel.tsx'
import { goToReceiverPosition } from '../map/receiverPosition.ts'
import type { SurveyMap } from '../map/surveyMap.ts'
import { surveyPointList } from '../project/pointStore.ts'
import { AntennaHeightButton } from './AntennaHeightButton.tsx'
import { freeMapMargins } from './SurveyMapCanvas.tsx'
import { currentSurveyMode, surveySettingsTitle } from './surveyMode.ts'
import { surveySoundsEnabled } from './surveySounds.ts'
import { BubbleLevelButton } from './tilt/BubbleLevelButton.tsx'
import { TiltSurveyToggle } from './tilt/TiltSurveyToggle.tsx'

/** The column of buttons on the survey map. */
export function SurveyMapButtons({ map, bottomInsetPx }: { map: SurveyMap | null; bottomInsetPx: number }) {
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
        onClick={() => map && fitMapToSurveyPoints(map, bottomInsetPx)}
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

/** Shows all points; as long as there are not two, the place where the next one will be. */
function fitMapToSurveyPoints(map: SurveyMap, bottomInsetPx: number): void {
  const points = surveyPointList.value
  const bounds = computeLatLngBounds(points)
  if (bounds && points.length > 1) {
    void map.fitBounds(bounds, { margins: freeMapMargins(bottomInsetPx), durationMs: 500 })
  } else void goToReceiverPosition(map)
}

function SoundsButton() {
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

function SettingsButton() {
  const mode = useValue(currentSurveyMode)
  return (
    <MapControlButton
      label={surveySettingsTitle[mode]}
      icon={Tune}
      onClick={() => void openScreen('surveyModeSettings', { mode })}
    />
  )
}
