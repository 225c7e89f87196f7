import Check from '@mui/icons-material/Check'
import Navigation from '@mui/icons-material/Navigation'
import Box from '@mui/material/Box'
import { memo, type Ref, useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import { Ltr } from '../app/ui/theme.tsx'
import { deviceHeading, followDeviceHeading } from '../map/deviceHeading.ts'
import { DialRings } from '../survey/graphics/StakeoutGraphics.tsx'

/**
 * Points to the target as seen from where the device faces; without a compass, north is up. On target it shows a
 * check mark. The letter on its rim tells where north lies.
 */
export function StakeoutDirectionDial({
  bearingDeg,
  color,
  onTarget,
  size,
}: {
  /** From the rover to the target, clockwise from true north. */
  bearingDeg: number
  color: string
  onTarget: boolean
  size: number
}) {
  const arrow = useRef<HTMLDivElement>(null)
  const north = useRef<HTMLDivElement>(null)
  const latestBearingDeg = useRef(bearingDeg)
  // A compass tells more turns than React should draw.
  const turn = useCallback(() => {
    const headingDeg = deviceHeading.value ?? 0
    if (arrow.current) arrow.current.style.rotate = `${latestBearingDeg.current - headingDeg}deg`
    if (north.current) north.current.style.rotate = `${-headingDeg}deg`
  }, [])
  useEffect(() => followDeviceHeading(turn), [turn])
  useLayoutEffect(() => {
    latestBearingDeg.current = bearingDeg
    turn()
  }, [turn, bearingDeg])
  return (
    <Ltr>
      <Box aria-hidden sx={{ position: 'relative', flex: 'none', width: size, height: size, color }}>
        <DialFace arrow={arrow} north={north} color={color} onTarget={onTarget} size={size} />
      </Box>
    </Ltr>
  )
}

const layer = { position: 'absolute', inset: 0, display: 'grid', placeItems: 'center' } as const

/** Stays as it is from epoch to epoch. */
const DialFace = memo(function DialFace({
  arrow,
  north,
  color,
  onTarget,
  size,
}: {
  arrow: Ref<HTMLDivElement>
  north: Ref<HTMLDivElement>
  color: string
  onTarget: boolean
  size: number
}) {
  return (
    <>
      <Box sx={{ opacity: 0.35 }}>
        <DialRings color={color} size={size} />
      </Box>
      <div ref={north} style={{ ...layer, placeItems: 'start center' }}>
        <Box
          sx={{
            mt: '-7px',
            px: '3px',
            borderRadius: 1,
            bgcolor: 'background.paper',
            fontSize: 12,
            fontWeight: 800,
            lineHeight: '14px',
          }}
        >
          N
        </Box>
      </div>
      <div ref={arrow} style={onTarget ? { ...layer, visibility: 'hidden' } : layer}>
        <Navigation sx={{ fontSize: 0.72 * size }} />
      </div>
      {onTarget && (
        <div style={layer}>
          <Check sx={{ fontSize: 0.72 * size, strokeWidth: 1.5, stroke: 'currentColor' }} />
        </div>
      )}
    </>
  )
})
