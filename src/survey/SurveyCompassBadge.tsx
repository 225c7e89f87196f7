/*
 * Draws a small compass whose needle turns against the device's heading. SurveyCompassBadge
 * subscribes to the heading while it is mounted and keeps it in whole degrees; Needle turns that
 * number into a rotation. The letters on the disc stay where they are.
 */
import Box from '@mui/material/Box'
import { useEffect, useState } from 'react'
import { tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { colors, Ltr } from '../app/ui/theme.tsx'
import { watchCompassHeading } from '../platform/compass.ts'

/**
 * Matches the 56 units of the needle's viewBox, so one unit is one pixel. PointSurveyScreen places
 * the bubble level below the badge with this height in mind.
 */
const SIZE_PX = 56

/**
 * Opposite edges set to 0 stretch a letter's box along that side, and the grid centres the letter
 * in it. The place is spread last, which lets N override the common font size and weight.
 */
const letters: [letter: string, place: object][] = [
  ['N', { top: 3, left: 0, right: 0, color: colors.primary, fontSize: 10, fontWeight: 700 }],
  ['S', { bottom: 3, left: 0, right: 0 }],
  ['W', { left: 4.5, top: 0, bottom: 0 }],
  ['E', { right: 4.5, top: 0, bottom: 0 }],
]

/** Where north lies, by this device's own compass. */
export function SurveyCompassBadge() {
  const t = useText()
  // Undefined until the first heading arrives, and a dash is shown meanwhile. The checks compare
  // with undefined because 0 is a real heading.
  const [headingDeg, setHeadingDeg] = useState<number>()
  // Rounding spares redraws: 89.6 and 90.3 both become 90, and setting an equal state changes
  // nothing. The function that watchCompassHeading returns becomes the effect's cleanup.
  useEffect(() => watchCompassHeading((heading) => setHeadingDeg(Math.round(heading))), [])
  const name = t(tr('Compass', 'قطب‌نما'))
  return (
    <Ltr>
      <Box
        role="img"
        aria-label={headingDeg === undefined ? name : `${name}: ${headingDeg}°`}
        sx={{
          position: 'relative',
          width: SIZE_PX,
          height: SIZE_PX,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '50%',
          bgcolor: 'background.paper',
          boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.2), 0 2px 6px rgba(9, 22, 33, 0.35)',
        }}
      >
        {letters.map(([letter, place]) => (
          <Box
            key={letter}
            component="span"
            sx={{
              position: 'absolute',
              display: 'grid',
              placeItems: 'center',
              fontSize: 9,
              fontWeight: 600,
              lineHeight: 1,
              ...place,
            }}
          >
            {letter}
          </Box>
        ))}
        {headingDeg === undefined ? <span>—</span> : <Needle headingDeg={headingDeg} />}
      </Box>
    </Ltr>
  )
}

/** The red end points north however the device is turned. */
function Needle({ headingDeg }: { headingDeg: number }) {
  // The viewBox is centred on 0,0, so the needle turns about its own middle. Facing east, a
  // heading of 90 rotates it by -90 and the red end points left, to where north lies.
  return (
    <svg
      aria-hidden
      viewBox="-28 -28 56 56"
      width={SIZE_PX}
      height={SIZE_PX}
      stroke={colors.ink}
      style={{ position: 'absolute', transform: `rotate(${-headingDeg}deg)` }}
    >
      <path d="M0-19-3.9 0H3.9z" fill="#D32F2F" />
      <path d="M0 19-3.9 0H3.9z" fill="#fff" />
      <circle r="2.8" fill={colors.ink} stroke="none" />
    </svg>
  )
}
