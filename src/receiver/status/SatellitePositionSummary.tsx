/*
 * Renders two text blocks for the sky page: the receiver's current solution and the colour legend
 * of the constellations. The summary keeps no state and takes what it shows from the fix and row
 * count it is given, turning them into strings before it lays them out. Fields of the fix may be
 * absent, and the summary then keeps its layout with dashes in their place, so a caller can pass
 * an empty fix to blank the figures. The legend takes no input and draws from the shared
 * constellation tables.
 */
import ExploreOutlined from '@mui/icons-material/ExploreOutlined'
import GpsFixed from '@mui/icons-material/GpsFixed'
import SatelliteAltOutlined from '@mui/icons-material/SatelliteAltOutlined'
import Speed from '@mui/icons-material/Speed'
import Box from '@mui/material/Box'
import { fixedOrDash } from '../../app/numbers.ts'
import { Badge } from '../../app/ui/cards.tsx'
import { Ltr } from '../../app/ui/theme.tsx'
import { fixQualityLook } from '../link/fixQuality.ts'
import { ConstellationDisc } from './ConstellationDisc.tsx'
import { constellationLooks, knownConstellations } from './constellations.ts'
import type { SatelliteFix } from './satelliteModel.ts'

/**
 * Indexed by the fix type number: 0 and 1 both give a dash, 2 gives 2D and 3 gives 3D. A missing
 * type is read as 0, so it gives a dash too.
 */
const fixTypes = ['—', '—', '2D', '3D']
const spread = { display: 'flex', justifyContent: 'space-between', alignItems: 'center', gap: 1 }

/**
 * The sign turns into a hemisphere letter, so no minus is shown: -33.5 with N and S becomes
 * 33.5000000° S. Zero takes the positive letter. Seven decimals of a degree of latitude are about
 * a centimetre on the ground, and the non-breaking spaces keep the letter on the line of its
 * number.
 */
function coordinate(valueDeg: number | undefined, positive: string, negative: string): string {
  if (valueDeg === undefined) return '—'
  return `${Math.abs(valueDeg).toFixed(7)}°\u00A0\u00A0${valueDeg >= 0 ? positive : negative}`
}

/** What the receiver makes of its satellites: quality, time, position and dilution of precision. */
export function SatellitePositionSummary({ fix, rowCount }: { fix: SatelliteFix; rowCount: number }) {
  const { description, color } = fixQualityLook(fix.fixQuality)
  // toISOString writes UTC whatever the zone of the device, and characters 11 to 18 of it are the
  // hours, minutes and seconds, such as 08:15:30. It throws on an invalid date, so timeMs has to
  // be a finite number when it is there.
  const time = fix.timeMs === undefined ? '—' : `${new Date(fix.timeMs).toISOString().slice(11, 19)} UTC`
  // Pairs of label and value in display order. The label doubles as the React key, so it must stay
  // unique, and the grid below is fixed at five columns, so another pair needs another column.
  // With 12 satellites used and 31 rows the first value reads 12/31.
  const cells = [
    ['SATS', `${fix.satellitesUsed ?? '—'}/${rowCount}`],
    ['TYPE', fixTypes[fix.fixType ?? 0]],
    ['PDOP', fixedOrDash(fix.pdop, 1)],
    ['HDOP', fixedOrDash(fix.hdop, 1)],
    ['VDOP', fixedOrDash(fix.vdop, 1)],
  ]
  return (
    <Ltr>
      <Box sx={{ display: 'grid', gap: 1.25, p: 1.75 }}>
        <Box sx={spread}>
          <Badge text={description} color={color} icon={GpsFixed} />
          <Box sx={{ fontWeight: 600 }}>{time}</Box>
        </Box>
        <Box sx={spread}>
          <Box sx={{ fontSize: '1.1rem', fontWeight: 700, lineHeight: 1.45 }}>
            <div>{coordinate(fix.position?.latDeg, 'N', 'S')}</div>
            <div>{coordinate(fix.position?.lonDeg, 'E', 'W')}</div>
          </Box>
          <Box sx={{ textAlign: 'end' }}>
            <Box sx={labelStyle}>ALT</Box>
            <Box sx={{ fontSize: '1.1rem', fontWeight: 700 }}>
              {fix.altitudeM === undefined ? '—' : `${fix.altitudeM.toFixed(1)} m`}
            </Box>
          </Box>
        </Box>
        <Box
          sx={{
            display: 'grid',
            gridTemplateColumns: 'repeat(5, 1fr)',
            alignItems: 'end',
            py: 1,
            border: 1,
            borderColor: 'divider',
            borderRadius: '14px',
            bgcolor: 'background.paper',
          }}
        >
          {cells.map(([label, value], index) => (
            <Box
              key={label}
              sx={{ textAlign: 'center', borderInlineStart: index > 0 ? 1 : 0, borderColor: 'divider' }}
            >
              {index === 0 && (
                <SatelliteAltOutlined aria-hidden sx={{ display: 'block', mx: 'auto', fontSize: 16 }} />
              )}
              <Box sx={{ fontWeight: 700 }}>{value}</Box>
              <Box sx={labelStyle}>{label}</Box>
            </Box>
          ))}
        </Box>
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75, color: 'text.secondary' }}>
          <Speed aria-hidden fontSize="small" />
          {fixedOrDash(fix.speedKnots, 2)} kt
          <ExploreOutlined aria-hidden fontSize="small" sx={{ ml: 2 }} />
          {fixedOrDash(fix.courseDeg, 1)}°
        </Box>
      </Box>
    </Ltr>
  )
}

/**
 * Stands below the component that uses it, which works because it is read only when the component
 * renders, after the module has been evaluated.
 */
const labelStyle = { fontSize: '0.7rem', letterSpacing: 1, color: 'text.secondary' }

/**
 * Leaves out the entry for unknown satellites, whose label is empty. It is placed outside the
 * left-to-right wrapper of the summary and therefore sets its own direction.
 */
export function ConstellationLegend() {
  return (
    <Box
      dir="ltr"
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        justifyContent: 'center',
        columnGap: 1.75,
        rowGap: 0.5,
        pb: 1,
      }}
    >
      {knownConstellations.map((constellation) => (
        <Box
          key={constellation}
          sx={{ display: 'flex', alignItems: 'center', gap: 0.5, fontSize: '0.82rem' }}
        >
          <ConstellationDisc constellation={constellation} size={16} />
          {constellationLooks[constellation].label}
        </Box>
      ))}
    </Box>
  )
}
