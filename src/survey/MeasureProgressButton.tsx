import type { SvgIconComponent } from '@mui/icons-material'
import Check from '@mui/icons-material/Check'
import HourglassBottom from '@mui/icons-material/HourglassBottom'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import { fixQualityColor } from '../receiver/link/fixQuality.ts'
import { useLiveNumber } from '../receiver/link/useLiveValue.tsx'

export const MEASURE_BUTTON_PX = 68

/** The face of a button that measures; what a press does and where it floats is told by what holds it. */
export function MeasureProgressButton({
  icon,
  done,
  waiting,
  progress,
  indeterminate,
  label,
  labelSize = 20,
}: {
  /** Shown while nothing goes on, in the colour of the receiver's fix. */
  icon: SvgIconComponent
  /** A point has just been stored. */
  done?: boolean
  /** The measurement is held up. */
  waiting?: boolean
  /** The part of the ring that is drawn, 0 to 1. */
  progress?: number
  /** The ring turns: nobody knows how long it takes. */
  indeterminate?: boolean
  /** In the middle: seconds to go, or a count. */
  label?: string
  labelSize?: number
}) {
  const hasRing = !done && (indeterminate || progress !== undefined)
  return (
    <Box
      sx={{
        position: 'relative',
        width: MEASURE_BUTTON_PX,
        height: MEASURE_BUTTON_PX,
        display: 'grid',
        placeItems: 'center',
        borderRadius: '50%',
        bgcolor: done ? '#4CAF50' : waiting ? '#FFF8E1' : '#FFFFFF',
        boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.2), 0 3px 10px rgba(9, 22, 33, 0.4)',
        // A green sign on a fading green disc could not be seen.
        transition: done ? 'background-color 150ms' : undefined,
      }}
    >
      {hasRing && <Ring waiting={waiting} progress={indeterminate ? undefined : progress} />}
      {done ? (
        <Check aria-hidden sx={{ fontSize: 40, color: '#fff' }} />
      ) : label !== undefined ? (
        <Box component="span" sx={{ fontSize: labelSize, fontWeight: 700, color: '#000' }}>
          {label}
        </Box>
      ) : waiting ? (
        <HourglassBottom aria-hidden sx={{ fontSize: 32, color: '#FFA000' }} />
      ) : (
        <FixColoredIcon icon={icon} />
      )}
    </Box>
  )
}

function Ring({ waiting, progress }: { waiting?: boolean; progress?: number }) {
  const ring = { size: MEASURE_BUTTON_PX, thickness: 4, 'aria-hidden': true } as const
  return (
    <>
      <CircularProgress
        {...ring}
        variant="determinate"
        value={100}
        sx={{ position: 'absolute', color: waiting ? '#FFECB3' : 'rgba(0, 0, 0, 0.12)' }}
      />
      <CircularProgress
        {...ring}
        variant={progress === undefined ? 'indeterminate' : 'determinate'}
        value={100 * (progress ?? 0)}
        sx={{
          position: 'absolute',
          color: waiting ? '#FFA000' : '#000',
          // The ring is redrawn ten times a second; a transition between them would draw all the time.
          '& circle': { transition: 'none' },
        }}
      />
    </>
  )
}

function FixColoredIcon({ icon: Icon }: { icon: SvgIconComponent }) {
  const fixQuality = useLiveNumber('ANY_fix_quality')
  return <Icon aria-hidden sx={{ fontSize: 38, color: fixQualityColor(fixQuality) }} />
}
