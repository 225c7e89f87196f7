/*
 * Draws the satellites on a round SVG chart that follows the width of its container. The measuring
 * box reports a width, which is kept as state and sets the scale of the whole drawing; until a
 * width has come, nothing is drawn. The view box puts the origin at the centre, so the rings, the
 * cross, the letters and the marks are all placed relative to the receiver. Each row passes
 * through the shared geometry helpers to get its point and the size of its mark.
 */
import Box from '@mui/material/Box'
import { useState } from 'react'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { SizeReportingBox } from '../../app/ui/SizeReportingBox.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { constellationLooks } from './constellations.ts'
import type { SatelliteSignalRow } from './satelliteModel.ts'
import { satelliteMarkRadius, satellitePoint, skyPoint } from './skyPlot.ts'

/**
 * Also outlines the satellite numbers, which keeps them readable where they cross a ring or a
 * line.
 */
const SKY = '#C0E0E0'
const LINE = '#607080'

/** The sky over the receiver, north up: a mark for each satellite, filled when it is used. */
export function SkyPlot({ rows }: { rows: readonly SatelliteSignalRow[] }) {
  const t = useText()
  const [side, setSide] = useState(0)
  // The margin of 18 leaves room for the compass letters, which stand 12 outside the horizon
  // circle. A side of 360 gives a radius of 162, letters at 174 and the edge at 180; the rings for
  // 30° and 60° then fall at 108 and 54, with the zenith in the centre. Before the first
  // measurement the radius is -18, and the check below keeps a negative radius out of the SVG.
  const radius = side / 2 - 18
  // Read once for each render, so that all marks are sized against the same moment.
  const now = Date.now()
  return (
    <SizeReportingBox onSize={({ width }) => setSide(width)}>
      {radius > 0 && (
        <Box
          component="svg"
          role="img"
          aria-label={t(tr('Skyplot', 'اسکای‌پلات'))}
          width={side}
          height={side}
          viewBox={`${-side / 2} ${-side / 2} ${side} ${side}`}
          direction="ltr"
          textAnchor="middle"
          dominantBaseline="central"
          fill={colors.ink}
          sx={{ display: 'block', overflow: 'visible' }}
        >
          <circle r={radius} fill={SKY} stroke={LINE} strokeWidth={2} />
          <path d={`M${-radius} 0H${radius}M0 ${-radius}V${radius}`} stroke="rgba(0,0,0,0.25)" />
          {[30, 60].map((elevationDeg) => (
            <circle key={elevationDeg} r={radius * (1 - elevationDeg / 90)} fill="none" stroke={LINE} />
          ))}
          {['N', 'E', 'S', 'W'].map((letter, quarter) => (
            <text key={letter} {...skyPoint(90 * quarter, 0, radius + 12)} fontSize={14} fontWeight={700}>
              {letter}
            </text>
          ))}
          {rows.map((row) => {
            // A row for which the helper finds no point gets no mark, though it still belongs to
            // the rows that the page counts.
            const point = satellitePoint(row, radius)
            if (!point) return null
            const { color } = constellationLooks[row.constellation]
            // Sets the distance of the number below as well, so the text stays clear of the mark
            // when the mark grows.
            const markRadius = satelliteMarkRadius(row, now)
            return (
              <g key={row.constellation + row.prn} transform={`translate(${point.x} ${point.y})`}>
                <circle
                  r={markRadius}
                  fill={color}
                  fillOpacity={row.used ? 1 : 0.18}
                  stroke={color}
                  strokeWidth={row.used ? 2 : 1.2}
                />
                <text
                  y={markRadius + 8}
                  fontSize={11}
                  fontWeight={600}
                  stroke={SKY}
                  strokeWidth={3}
                  paintOrder="stroke"
                >
                  {row.prn}
                </text>
              </g>
            )
          })}
        </Box>
      )}
    </SizeReportingBox>
  )
}
