/*
 * Draws a round badge whose letter and background come from the shared looks table, with a text
 * colour derived from that background.
 */
import Box from '@mui/material/Box'
import { textColorOn } from '../../app/ui/theme.tsx'
import type { Constellation } from '../protocols/nmea.ts'
import { constellationLooks } from './constellations.ts'

/** The letter of a constellation on its colour. */
export function ConstellationDisc({ constellation, size }: { constellation: Constellation; size: number }) {
  const { letter, color } = constellationLooks[constellation]
  // The letter scales with the disc: a size of 28 gives about 17 pixels of text. `flex: 'none'`
  // stops a narrow row from squeezing the circle into an oval.
  return (
    <Box
      component="span"
      sx={{
        flex: 'none',
        width: size,
        height: size,
        display: 'inline-grid',
        placeItems: 'center',
        borderRadius: '50%',
        fontSize: size * 0.62,
        fontWeight: 700,
        lineHeight: 1,
        color: textColorOn(color),
        bgcolor: color,
      }}
    >
      {letter}
    </Box>
  )
}
