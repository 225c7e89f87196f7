/*
 * Shows the current survey mode as a draggable floating button and changes it through a set of
 * option cards. The button draws its icon from the shared currentSurveyMode, and changeMode writes
 * the choice back through chooseSurveyMode, so no copy of the mode is kept here.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import AutoMode from '@mui/icons-material/AutoMode'
import Bolt from '@mui/icons-material/Bolt'
import ChangeHistory from '@mui/icons-material/ChangeHistory'
import HistoryIcon from '@mui/icons-material/History'
import Landscape from '@mui/icons-material/Landscape'
import TouchApp from '@mui/icons-material/TouchApp'
import Box from '@mui/material/Box'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { DraggableFloatingButton } from '../map/DraggableFloatingButton.tsx'
import type { PlaceKeys, Size } from '../map/floatingPosition.ts'
import { showOptionCards } from '../map/OptionCards.tsx'
import { confirmLeaveWhileAutoRunning } from './auto/autoRecording.ts'
import { availableSurveyModes, chooseSurveyMode, currentSurveyMode, surveyModeNames } from './surveyMode.ts'
import type { PointSurveyMode } from './toleranceTable.ts'

/**
 * Serves both the button and the option cards. The Record type makes the compiler demand an icon
 * for each mode that is added.
 */
const icons: Record<PointSurveyMode, SvgIconComponent> = {
  quick: Bolt,
  topo: Landscape,
  ppk: HistoryIcon,
  control: ChangeHistory,
  auto: AutoMode,
}

const label = tr('Recording method', 'روش برداشت')
/**
 * Used for the drawn circle and for the size given to the draggable button, which must agree for
 * the default place to fit. In an area of 400 by 700 with an inset of 80, that place is x = 400 -
 * 52 - 16 = 332 and y = 700 - 52 - 80 - 16 = 552.
 */
const SIZE_PX = 52

/** The floating button that shows how points are measured, and lets the surveyor choose another way. */
export function RecordingMethodSelector({
  area,
  placeKeys = ['ps_mode_fab_x', 'ps_mode_fab_y'],
  bottomInsetPx,
  leftOut = [],
  disabled,
}: {
  area: Size
  placeKeys?: PlaceKeys
  bottomInsetPx: number
  /** Modes that the screen does not offer. */
  leftOut?: readonly PointSurveyMode[]
  /** A point is being measured. */
  disabled?: boolean
}) {
  const Icon = icons[useValue(currentSurveyMode)]
  return (
    <DraggableFloatingButton
      label={label}
      area={area}
      size={SIZE_PX}
      placeKeys={placeKeys}
      bottomInsetPx={bottomInsetPx}
      placeByDefault={({ width, height }, size, inset) => ({
        x: width - size - 16,
        y: height - size - inset - 16,
      })}
      disabled={disabled}
      onClick={() => void changeMode(leftOut)}
    >
      <Box
        sx={{
          width: SIZE_PX,
          height: SIZE_PX,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '50%',
          bgcolor: 'primary.main',
          color: '#fff',
          boxShadow: '0 3px 6px rgba(0, 0, 0, 0.26)',
        }}
      >
        <Icon aria-hidden sx={{ fontSize: 26 }} />
      </Box>
    </DraggableFloatingButton>
  )
}

async function changeMode(leftOut: readonly PointSurveyMode[]): Promise<void> {
  const mode = await showOptionCards({
    title: label,
    icon: TouchApp,
    current: currentSurveyMode.value,
    options: availableSurveyModes(leftOut).map((value) => ({
      value,
      icon: icons[value],
      title: surveyModeNames[value],
    })),
  })
  // Closing the cards without a choice changes nothing. Picking auto skips the question about a
  // running automatic recording; any other mode is set only after confirmLeaveWhileAutoRunning has
  // resolved to true, so a refusal keeps the current mode.
  if (mode && (mode === 'auto' || (await confirmLeaveWhileAutoRunning()))) chooseSurveyMode(mode)
}
