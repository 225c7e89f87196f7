/*
 * Shows the live receiver position as grid coordinates, latitude and longitude, and elevation, on
 * a card that folds. PositionInfoCard holds the folded state in a setting and reports its height
 * through onHeight, while PositionRows reads the live values and turns them into text. Folding
 * only shrinks the grid row around the rows to nothing, so they stay mounted and go on following
 * the receiver.
 */
import ExpandMore from '@mui/icons-material/ExpandMore'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { formatDms } from '../app/angles.ts'
import { type Text, tr } from '../app/texts.ts'
import { useSetting, useText } from '../app/ui/hooks.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import { Ltr } from '../app/ui/theme.tsx'
import { formatElevation, formatGridCoordinates } from '../geodesy/positionTexts.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { useLiveHolder, useLiveNumber } from '../receiver/link/useLiveValue.tsx'

/**
 * Stands in for latitude and longitude while there is no position; the grid coordinates and the
 * elevation get their text from their formatters in either case.
 */
const NO_VALUE = '----'

/** Where the receiver is, on a card that a tap folds away. `onHeight` hears how much room it takes. */
export function PositionInfoCard({ onHeight }: { onHeight?: (heightPx: number) => void }) {
  const t = useText()
  // An unset flag counts as not collapsed, so the card starts open. The flag drives the arrow, the
  // row height and aria-expanded together.
  const [isCollapsed = false, setCollapsed] = useSetting('cad_info_card_collapsed', 'flag')
  return (
    <SizeReportingBox onSize={({ height }) => onHeight?.(height)}>
      <ButtonBase
        aria-label={t(tr('Position', 'موقعیت'))}
        aria-expanded={!isCollapsed}
        onClick={() => void setCollapsed(!isCollapsed)}
        sx={{
          width: '100%',
          display: 'block',
          borderRadius: '18px',
          bgcolor: 'background.paper',
          boxShadow: '0 3px 12px rgba(9, 22, 33, 0.35)',
        }}
      >
        <Box
          sx={{ height: 40, display: 'flex', alignItems: 'center', justifyContent: 'center', gap: '10px' }}
        >
          <Box sx={{ width: 44, height: 5, borderRadius: '3px', bgcolor: 'text.primary', opacity: 0.5 }} />
          <ExpandMore
            sx={{ fontSize: 26, rotate: isCollapsed ? '0deg' : '180deg', transition: 'rotate 260ms' }}
          />
        </Box>
        <Box
          sx={{
            display: 'grid',
            gridTemplateRows: isCollapsed ? '0fr' : '1fr',
            transition: `grid-template-rows 260ms ${isCollapsed ? 'cubic-bezier(0.55, 0.055, 0.675, 0.19)' : 'cubic-bezier(0.215, 0.61, 0.355, 1)'}`,
            '@media (prefers-reduced-motion: reduce)': { transition: 'none' },
          }}
        >
          <Box sx={{ overflow: 'hidden' }}>
            <PositionRows />
          </Box>
        </Box>
      </ButtonBase>
    </SizeReportingBox>
  )
}

function PositionRows() {
  const position = useLiveHolder(livePosition)
  const altitudeM = useLiveNumber('alt')
  // A missing separation counts as 0, which leaves the altitude as it came: 1200.5 with a
  // separation of -12.3 gives 1188.2, and without one it stays 1200.5.
  const separationM = useLiveNumber('ANY_geoid_sep_m') ?? 0
  const { east, north } = formatGridCoordinates(position)
  // A missing altitude must stay undefined. Adding to it would give NaN, which the formatter could
  // not tell from a number by its type.
  const heightM = altitudeM === undefined ? undefined : altitudeM + separationM
  return (
    <Ltr>
      <Box sx={{ display: 'grid', gap: 0.5, px: 2, pb: 1.5 }}>
        <Pair>
          <Value label="N" value={north} strong />
          <Value label="E" value={east} strong />
        </Pair>
        <Pair>
          <Value
            label={tr('Lat', 'عرض')}
            value={position ? formatDms(position.latDeg, 'N', 'S') : NO_VALUE}
          />
          <Value
            label={tr('Lon', 'طول')}
            value={position ? formatDms(position.lonDeg, 'E', 'W') : NO_VALUE}
          />
        </Pair>
        <Value label={tr('Elevation', 'ارتفاع')} value={formatElevation(position, heightM)} />
      </Box>
    </Ltr>
  )
}

/**
 * The minimum of 0 lets both columns shrink below the width of their text, so they stay equal
 * halves and a long value is cut instead of pushing its neighbour aside.
 */
function Pair({ children }: { children: ReactNode }) {
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(2, minmax(0, 1fr))', gap: 1 }}>{children}</Box>
  )
}

/**
 * The label goes through the translation, but the value is shown as given, so callers pass
 * finished text. A value too long for its column ends in an ellipsis.
 */
function Value({ label, value, strong }: { label: Text; value: string; strong?: boolean }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', gap: 0.75, fontSize: 15, textAlign: 'start' }}>
      <Box component="span" sx={{ color: 'text.secondary' }}>
        {t(label)}:
      </Box>
      <Typography component="span" noWrap sx={{ font: 'inherit', fontWeight: strong ? 700 : 500 }}>
        {value}
      </Typography>
    </Box>
  )
}
