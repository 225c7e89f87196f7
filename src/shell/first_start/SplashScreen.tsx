/*
 * Shows the logo, the names and a filling bar, then hands over to continueAfterSplash, which picks
 * the next screen. The hand-over comes when both the minimum time and the started promise are
 * over, whichever ends later. The bar runs on a fixed time and doesn't measure the start-up. All
 * motion is CSS that begins away from the final look and ends in it, so switching the animations
 * off leaves the finished picture.
 */
import { keyframes } from '@emotion/react'
import Box from '@mui/material/Box'
import { useEffect } from 'react'
import type { ScreenProps } from '../../app/navigation.ts'
import { Ltr, reducedMotion } from '../../app/ui/theme.tsx'
import { engineVersionLabel, PRODUCT_NAME } from '../../app/version.ts'
import { LogoTile } from '../art/LogoTile.tsx'
import { monospace, night, persianFont } from '../art/night.ts'
import { RingPulse } from '../art/RingPulse.tsx'
import { continueAfterSplash } from './firstStart.ts'

/**
 * Has to outlast the animations: the bar ends last, at 0.28 s + 2.52 s = 2.8 s, which leaves 0.3 s
 * with the full bar.
 */
const SHOWN_MS = 3100

/**
 * These keyframes have no end state, so each animation runs towards the element's own style.
 */
const appear = keyframes({ from: { opacity: 0 } })
const grow = keyframes({ from: { scale: 0.82 } })
const rise = keyframes({ from: { translate: '0 35%' } })
/**
 * Scales the width alone. The bar sets its transform origin to the left, otherwise it would grow
 * from the middle.
 */
const fill = keyframes({ from: { scale: '0 1' } })

/**
 * Spread it after the animation it cancels; an animation declared later in the same style would
 * win over it.
 */
const still = { [reducedMotion]: { animation: 'none' } }
/**
 * "both" applies the first keyframe during the 0.39 s delay as well. Without it the text would be
 * visible, vanish, and then fade in.
 */
const textAppears = { animation: `${appear} 0.9s ease-out 0.39s both`, ...still }
const smallPrint = { fontFamily: monospace, fontSize: 10.5, letterSpacing: 1.5, color: night.dim }

/** The name and the logo, while the app starts: to its end, but never too short to be read. The same in both languages. */
export default function SplashScreen({ args: { started } }: ScreenProps<{ started: Promise<void> }>) {
  useEffect(() => {
    // A start-up of 1 s leaves the splash at 3.1 s, one of 5 s at 5 s. finally also goes on when
    // started rejects, so a failed start doesn't hold the user here.
    const timer = setTimeout(() => void started.finally(continueAfterSplash), SHOWN_MS)
    // Leaving before the time is up cancels the hand-over, so it can't replace a screen that came
    // in between.
    return () => clearTimeout(timer)
  }, [started])
  // Logo and rings share one grid cell, so they lie on top of each other. Fading and moving sit in
  // nested boxes because each box carries one animation with its own timing. The two flexible
  // spacers keep the middle block between the top and the bar.
  return (
    <Box
      component="main"
      sx={{
        height: '100%',
        textAlign: 'center',
        bgcolor: night.background,
        backgroundImage:
          'radial-gradient(circle 110vmin at 50% 30%, rgba(23, 92, 230, 0.16), rgba(23, 92, 230, 0))',
      }}
    >
      <Ltr>
        <Box sx={{ height: '100dvh', display: 'flex', flexDirection: 'column', alignItems: 'center' }}>
          <Box sx={{ flex: 1 }} />
          <Box sx={{ display: 'grid', placeItems: 'center', '& > *': { gridArea: '1 / 1' } }}>
            <RingPulse kind="splash" />
            <Box sx={{ animation: `${appear} 0.5s ease-out both`, ...still }}>
              <Box sx={{ animation: `${grow} 0.9s cubic-bezier(0.175, 0.885, 0.32, 1.275) both`, ...still }}>
                <LogoTile />
              </Box>
            </Box>
          </Box>
          <Box sx={{ mt: '28px', ...textAppears }}>
            <Box sx={{ animation: `${rise} 0.9s ease-out 0.39s both`, ...still }}>
              <Box sx={{ fontFamily: monospace, fontSize: 13, letterSpacing: 4.4, color: night.text }}>
                Orvix
              </Box>
              <Box sx={{ mt: '5px', ...smallPrint }}>By {PRODUCT_NAME}</Box>
              <Box sx={{ mt: '10px', fontSize: 13, color: night.grey }}>
                Precision surveying ·{' '}
                <span lang="fa" style={{ fontFamily: persianFont }}>
                  نقشه‌برداری دقیق
                </span>
              </Box>
            </Box>
          </Box>
          <Box sx={{ flex: 1 }} />
          <Box
            sx={{
              mb: 'calc(54px + env(safe-area-inset-bottom))',
              display: 'grid',
              justifyItems: 'center',
              gap: '14px',
              ...textAppears,
            }}
          >
            <Box
              sx={{
                width: 124,
                height: 3,
                borderRadius: 99,
                overflow: 'hidden',
                bgcolor: 'rgba(255,255,255,0.1)',
              }}
            >
              <Box
                sx={{
                  height: '100%',
                  transformOrigin: 'left',
                  backgroundImage: `linear-gradient(90deg, ${night.cyan}, ${night.amber})`,
                  animation: `${fill} 2.52s cubic-bezier(0.645, 0.045, 0.355, 1) 0.28s both`,
                  ...still,
                }}
              />
            </Box>
            <Box sx={smallPrint}>{engineVersionLabel}</Box>
          </Box>
        </Box>
      </Ltr>
    </Box>
  )
}
