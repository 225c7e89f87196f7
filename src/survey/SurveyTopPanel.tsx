/*
 * Places the fast codes and the automatic recording panel over the top of the map and reports
 * their joint height, by which PointSurveyScreen moves the compass, the bubble level and the
 * notices down.
 */
import Box from '@mui/material/Box'
import { useValue } from '../app/ui/hooks.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import { reducedMotion } from '../app/ui/theme.tsx'
import { mapControlsExpandedNotifier } from '../map/mapControls.ts'
import { AutoPointPanel } from './auto/AutoPointPanel.tsx'
import { FastCodeBar, useIsFastCodeBarShown } from './fast_coding/FastCodeBar.tsx'
import type { PointMeasurement } from './pointMeasurement.ts'

/** What a mode shows at the top of the map, beside its buttons: the fast codes, or the automatic recording. */
export function SurveyTopPanel({
  measurement,
  onHeight,
}: {
  measurement: PointMeasurement
  onHeight: (heightPx: number) => void
}) {
  // With the button column out, the panel starts at 76 px from the left instead of 16, which keeps
  // it clear of the buttons; the change of left is animated unless reduced motion is asked for.
  const hasButtons = useValue(mapControlsExpandedNotifier('pointSurvey'))
  const hasFastCodes = useIsFastCodeBarShown()
  return (
    <Box
      sx={{
        position: 'absolute',
        transition: 'left 260ms cubic-bezier(0.215, 0.61, 0.355, 1)',
        [reducedMotion]: { transition: 'none' },
      }}
      style={{ top: 16, left: hasButtons ? 76 : 16, right: 16 }}
    >
      <SizeReportingBox onSize={({ height }) => onHeight(height)}>
        {hasFastCodes && <FastCodeBar measurement={measurement} />}
        <AutoPointPanel />
      </SizeReportingBox>
    </Box>
  )
}
