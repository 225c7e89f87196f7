/*
 * Shows a byte count as text inside a ring whose position `byteRingValue` derives from the same
 * count.
 */
import Typography from '@mui/material/Typography'
import { formatByteSize } from '../../app/numbers.ts'
import { colors } from '../../app/ui/theme.tsx'
import { RingProgress } from '../../survey/graphics/Gauges.tsx'
import { byteRingValue } from '../../survey/graphics/gauges.ts'

/** Received bytes: while they come, the ring turns. */
export function ByteCounterRing({ bytes }: { bytes: number }) {
  // Only the first space is removed, so "1.5 MB" would fit as "1.5MB".
  return (
    <RingProgress value={byteRingValue(bytes)} color={colors.primary} size={110}>
      <Typography component="bdi" dir="ltr" sx={{ fontWeight: 700 }}>
        {formatByteSize(bytes, 1).replace(' ', '')}
      </Typography>
    </RingProgress>
  )
}
