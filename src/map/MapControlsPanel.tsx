import KeyboardDoubleArrowLeft from '@mui/icons-material/KeyboardDoubleArrowLeft'
import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { Ltr, reducedMotion } from '../app/ui/theme.tsx'
import { MapControlButton } from './MapControlButton.tsx'
import { type MapControlsScreen, mapControlsExpandedNotifier, toggleMapControls } from './mapControls.ts'

/**
 * The column of round buttons at a map's left edge, with a button under it that slides the others out of the
 * way. It takes the height that it is given; where the buttons need more, it has a second column or scrolls.
 */
export function MapControlsPanel({
  screen,
  gap = 6,
  spread,
  children,
}: {
  screen: MapControlsScreen
  /** Between the buttons, in pixels. */
  gap?: number
  /** Spreads the buttons over the whole height. */
  spread?: boolean
  children: ReactNode
}) {
  const expanded = useValue(mapControlsExpandedNotifier(screen))
  const motion = expanded
    ? '260ms cubic-bezier(0.215, 0.61, 0.355, 1)'
    : '220ms cubic-bezier(0.55, 0.055, 0.675, 0.19)'
  return (
    <Ltr fill>
      <Box
        sx={{
          height: '100%',
          maxHeight: 'inherit',
          display: 'flex',
          flexDirection: 'column',
          alignItems: 'flex-start',
          gap: `${gap}px`,
          pointerEvents: 'none',
          '& button': { pointerEvents: 'auto' },
        }}
      >
        <Box
          inert={!expanded}
          sx={{
            flex: '1 1 auto',
            minHeight: 0,
            // Room for the buttons' shadows, which scrolling would cut off.
            m: '-6px',
            p: '6px',
            overflow: 'hidden auto',
            scrollbarWidth: 'none',
            display: 'flex',
            flexDirection: 'column',
            justifyContent: spread ? 'space-between' : 'flex-start',
            alignItems: 'center',
            gap: `${gap}px`,
            // A small phone has no room for a long column: a second one beside it is found, what scrolls is not.
            '@media (min-height: 501px) and (max-height: 720px)': spread
              ? {
                  flexWrap: 'wrap',
                  justifyContent: 'flex-end',
                  overflow: 'visible',
                }
              : {},
            opacity: expanded ? 1 : 0,
            transform: expanded ? 'none' : 'translateX(-160%)',
            visibility: expanded ? 'visible' : 'hidden',
            transition: `opacity ${motion}, transform ${motion}, visibility 0s ${expanded ? '0s' : '220ms'}`,
            [reducedMotion]: { transition: 'none' },
          }}
        >
          {children}
        </Box>
        <Box sx={{ transform: expanded ? 'none' : 'rotate(180deg)', transition: `transform ${motion}` }}>
          <MapControlButton
            label={
              expanded
                ? tr('Hide Map Controls', 'پنهان کردن کنترل‌های نقشه')
                : tr('Show Map Controls', 'نمایش کنترل‌های نقشه')
            }
            icon={KeyboardDoubleArrowLeft}
            onClick={() => void toggleMapControls(screen)}
          />
        </Box>
      </Box>
    </Ltr>
  )
}
