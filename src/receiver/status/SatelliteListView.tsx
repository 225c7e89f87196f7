/*
 * Shows satellites as a table with a summary of counts above it. `SatelliteListView` passes the
 * rows as they came to the summary and a sorted copy to the virtual list, which draws each through
 * `SatelliteSignalRowView`. That row hands its current signal strengths to `SatelliteSnrBar` for
 * one bar per band. An empty list shows a waiting message instead of the header and the table.
 */
import CheckCircle from '@mui/icons-material/CheckCircle'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import TaskAlt from '@mui/icons-material/TaskAlt'
import Box from '@mui/material/Box'
import { alpha } from '@mui/material/styles'
import { clamp } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { Ltr } from '../../app/ui/theme.tsx'
import { VirtualList } from '../../app/ui/VirtualList.tsx'
import { ConstellationDisc } from './ConstellationDisc.tsx'
import { constellationLooks, constellationOrder, knownConstellations } from './constellations.ts'
import { type BandSnr, displayedSnr, type SatelliteSignalRow } from './satelliteModel.ts'

/**
 * Shared by the header and the rows so that their cells line up. There are six tracks for six
 * cells; adding a cell to one means changing the other and the template. The signal bars take the
 * space left over.
 */
const columns = {
  display: 'grid',
  gridTemplateColumns: '28px 32px 1fr 38px 42px 24px',
  alignItems: 'center',
  columnGap: '12px',
  px: 1.5,
}

/** Every satellite with its signals, by constellation and number. */
export function SatelliteListView({ rows }: { rows: readonly SatelliteSignalRow[] }) {
  // `toSorted` returns a new array, so the caller's read-only rows stay as they are. The number
  // decides only when the constellations are equal and the first difference is 0. A constellation
  // absent from the order list would get -1 and come first.
  const sorted = rows.toSorted(
    (a, b) =>
      constellationOrder.indexOf(a.constellation) - constellationOrder.indexOf(b.constellation) ||
      a.prn - b.prn,
  )
  // `minHeight: 0` lets this flex child shrink below its content, so the list can scroll inside
  // it. The row key joins constellation and number because satellites of different constellations
  // can share a number.
  return (
    <Box
      sx={{ flex: 1, minHeight: 0, display: 'flex', flexDirection: 'column', bgcolor: 'background.paper' }}
    >
      <SignalTableSummary rows={rows} />
      {sorted.length === 0 ? (
        <EmptyState title={tr('Waiting for satellites…', 'در انتظار ماهواره‌ها…')} />
      ) : (
        <>
          <SignalTableHeader />
          <VirtualList
            label={tr('Satellites', 'ماهواره‌ها')}
            items={sorted}
            rowHeight={64}
            keyOf={(row) => row.constellation + row.prn}
            renderRow={(row) => <SatelliteSignalRowView row={row} />}
          />
        </>
      )}
    </Box>
  )
}

function SignalTableSummary({ rows }: { rows: readonly SatelliteSignalRow[] }) {
  return (
    <Box dir="ltr" sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75, p: 1, minHeight: 8 }}>
      {knownConstellations.map((constellation) => {
        // Both figures of a badge come from this subset: 12 rows of which 8 are used read "8 /
        // 12".
        const own = rows.filter((row) => row.constellation === constellation)
        // A constellation with no satellites gets no badge, rather than "0 / 0".
        if (own.length === 0) return null
        const { color } = constellationLooks[constellation]
        return (
          <Box
            key={constellation}
            sx={{
              display: 'flex',
              alignItems: 'center',
              gap: 0.75,
              py: 0.4,
              paddingInline: '4px 9px',
              borderRadius: 99,
              border: 1,
              borderColor: alpha(color, 0.28),
              bgcolor: alpha(color, 0.1),
            }}
          >
            <ConstellationDisc constellation={constellation} size={20} />
            <span>
              <Box component="strong" sx={{ color }}>
                {own.filter((row) => row.used).length}
              </Box>
              {' / '}
              {own.length}
            </span>
          </Box>
        )
      })}
    </Box>
  )
}

/**
 * Its cells must stay in the order of those in `SatelliteSignalRowView`, since only position links
 * a heading to its values.
 */
function SignalTableHeader() {
  return (
    <Ltr>
      <Box
        sx={{
          ...columns,
          py: 0.75,
          borderTop: 1,
          borderBottom: 1,
          borderColor: 'divider',
          fontSize: '0.75rem',
          fontWeight: 700,
          color: 'text.secondary',
        }}
      >
        <span>SIG</span>
        <span>PRN</span>
        <span>SNR (dB-Hz)</span>
        <span>ELE</span>
        <span>AZI</span>
        <TaskAlt aria-hidden sx={{ fontSize: 20 }} />
      </Box>
    </Ltr>
  )
}

/**
 * Strengths are taken for the moment of drawing, as `displayedSnr` gets the present time. Numbers
 * below 10 gain a leading zero, so 5 shows as 05.
 */
function SatelliteSignalRowView({ row }: { row: SatelliteSignalRow }) {
  const t = useText()
  // Compares with `undefined` because 0 is a real angle and must show as 0°, not as a dash.
  const degrees = (value: number | undefined): string => (value === undefined ? '—' : `${value}°`)
  return (
    <Ltr>
      <Box sx={{ ...columns, py: 1, borderBottom: 1, borderColor: 'divider' }}>
        <ConstellationDisc constellation={row.constellation} size={28} />
        <strong>{String(row.prn).padStart(2, '0')}</strong>
        <SatelliteSnrBar snr={displayedSnr(row, Date.now())} />
        <span>{degrees(row.elevationDeg)}</span>
        <span>{degrees(row.azimuthDeg)}</span>
        {row.used ? (
          <CheckCircle titleAccess={t(tr('used', 'استفاده‌شده'))} sx={{ color: '#4CAF50' }} />
        ) : (
          <RadioButtonUnchecked
            titleAccess={t(tr('not used', 'استفاده‌نشده'))}
            sx={{ color: 'text.secondary' }}
          />
        )}
      </Box>
    </Ltr>
  )
}

function SatelliteSnrBar({ snr }: { snr: BandSnr }) {
  const bands = Object.entries(snr)
  // Without any band there is nothing to scale, so a dash stands in for the bars.
  if (bands.length === 0) return <span>—</span>
  // The bar covers 10 to 55 dB-Hz: a value of 28 fills (28 - 10) / 45, or 40%, while 10 and below
  // stay empty and 55 and above are full. The figure beside it is not clamped. `display:
  // 'contents'` makes the three cells of each band direct items of this grid, which keeps the
  // bands aligned.
  return (
    <Box
      sx={{ display: 'grid', gridTemplateColumns: '32px 1fr 20px', alignItems: 'center', columnGap: '6px' }}
    >
      {bands.map(([band, value]) => (
        <Box key={band} sx={{ display: 'contents', fontSize: '0.78rem' }}>
          <span>{band.slice(0, 4)}</span>
          <Box sx={{ height: 8, borderRadius: 4, overflow: 'hidden', bgcolor: '#E0E0E0' }}>
            <Box
              style={{ width: `${(clamp(value - 10, 0, 45) / 45) * 100}%` }}
              sx={{ height: '100%', borderRadius: 4, bgcolor: satelliteSnrColor(value) }}
            />
          </Box>
          <Box component="span" sx={{ textAlign: 'end', fontWeight: 600 }}>
            {value}
          </Box>
        </Box>
      ))}
    </Box>
  )
}

/**
 * The limits belong to the upper step: 24 is red, 25 to 34 orange, and 35 already green.
 */
function satelliteSnrColor(snr: number): string {
  if (snr < 25) return '#F44336'
  return snr < 35 ? '#FF9800' : '#4CAF50'
}
