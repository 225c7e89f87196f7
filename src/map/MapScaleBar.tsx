/*
 * Shows the ground length of a bar of fixed width, so that the label changes with the map and the
 * bar does not. The map is read as an external store: its `moved` event asks for a new label,
 * computed from the camera's latitude and zoom.
 */
import Box from '@mui/material/Box'
import { useSyncExternalStore } from 'react'
import { formatDistanceWithUnit } from '../geodesy/measurements.ts'
import { metresPerPixel } from './mapCamera.ts'
import type { SurveyMap } from './surveyMap.ts'

const BAR_PX = 90

/** How long a bar of 90 pixels is on the ground in the middle of the map. */
export function MapScaleBar({ map, topInsetPx }: { map: SurveyMap; topInsetPx: number }) {
  const label = useSyncExternalStore(
    (changed) => map.moved.addListener(changed),
    () => {
      // The snapshot is a string, so moves that leave the text the same cause no new render. At
      // 0.5 metres per pixel it stands for 45 metres.
      const { latDeg, zoom } = map.camera
      return formatDistanceWithUnit(BAR_PX * metresPerPixel(latDeg, zoom))
    },
  )
  // Drawn for a width of 90: the ends are inset by 0.75, half the dark stroke, so that it isn't
  // cut off. Change it together with BAR_PX.
  const bracket = 'M0.75 0V5.25H89.25V0'
  return (
    <Box
      sx={{
        position: 'absolute',
        top: 'calc(16px + env(safe-area-inset-top))',
        left: '50%',
        transform: 'translateX(-50%)',
        display: 'grid',
        justifyItems: 'center',
        gap: '1px',
        pointerEvents: 'none',
        mt: `${topInsetPx}px`,
        fontSize: 11,
        fontWeight: 700,
        lineHeight: 1.2,
        color: '#000',
        textShadow: '0 0 2px #fff, 0 0 3px #fff',
      }}
    >
      <span>{label}</span>
      <svg aria-hidden width={BAR_PX} height={7} fill="none" strokeLinejoin="round">
        <path d={bracket} stroke="#fff" strokeWidth={3.5} />
        <path d={bracket} stroke="rgba(0, 0, 0, 0.87)" strokeWidth={1.5} />
      </svg>
    </Box>
  )
}
