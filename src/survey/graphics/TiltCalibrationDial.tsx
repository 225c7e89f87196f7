/*
 * Shows the progress of a tilt calibration as four wedges around a dial, with a needle for the
 * present tilt. The dial places the needle and hands the same state to each `Sector`, which finds
 * its bearing relative to the current one. The distance from the centre stands for the tilt, up to
 * `RANGE_DEG` at the rim, for the needle and for the arcs of collected tilts.
 */
import { Fragment } from 'react'
import { clamp } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { Drawing } from '../../app/ui/Drawing.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { arcPath, collectedTiltBins, onCircle } from './gauges.ts'

/** The tilt at the edge of the dial. */
const RANGE_DEG = 20
/**
 * The step from one bin to the next: bin 50 is 10°, drawn at half of the radius.
 */
const BIN_DEG = 0.2
/** A direction with half of its tilts is complete. */
const DONE_PERCENT = 50
/**
 * Directions lie 90° apart, so 26° stay free between neighbouring wedges.
 */
const WEDGE_DEG = 64

/** How far the calibration of a tilt sensor has come in its four directions. */
export interface TiltCalibrationState {
  /** Where the direction that is collected now lies. */
  currentSectorBearingDeg: number
  /** 0 to 3. */
  currentSector: number
  /** One for each direction, 0 to 100. */
  sectorPercent: readonly number[]
  tiltDirectionDeg: number
  tiltDeg: number
  /** Hexadecimal digits: the tilts collected in the current direction. */
  binMask: string
}

export function TiltCalibrationDial({
  state,
  isRunning,
  size = 260,
}: {
  /**
   * Undefined leaves the empty dial: circle, cross and north mark.
   */
  state: TiltCalibrationState | undefined
  isRunning: boolean
  size?: number
}) {
  // The margin of 18 holds the letter N above the rim.
  const radius = size / 2 - 18
  // A tilt of 10° reaches half of the radius, and more than 20° stops at the rim. The lower bound
  // keeps a short needle when the pole is upright, so its direction can still be seen.
  const needle = state && onCircle(radius * clamp(state.tiltDeg / RANGE_DEG, 0.05, 1), state.tiltDirectionDeg)
  return (
    <Drawing label={tr('Calibrated directions', 'جهت‌های کالیبره‌شده')} width={size} centred>
      <circle r={radius} fill="none" stroke={colors.outline} />
      <path d={`M${-radius} 0H${radius}M0 ${-radius}V${radius}`} stroke={colors.outline} />
      {state && [0, 1, 2, 3].map((sector) => <Sector key={sector} {...{ state, sector, radius }} />)}
      {isRunning && needle && (
        <path d={`M0 0L${needle.x} ${needle.y}`} stroke="#4CAF50" strokeWidth={3} strokeLinecap="round" />
      )}
      <text y={-radius - 8} textAnchor="middle" fontSize={11} fontWeight={600} fill={colors.muted}>
        N
      </text>
    </Drawing>
  )
}

function Sector({ state, sector, radius }: { state: TiltCalibrationState; sector: number; radius: number }) {
  const percent = state.sectorPercent[sector] ?? 0
  // Only the current sector's bearing is given; the others follow in steps of 90°. With sector 1
  // at 100°, sector 3 lies at 280° and sector 0 at 10°.
  const bearingDeg = state.currentSectorBearingDeg + (sector - state.currentSector) * 90
  const isDone = percent >= DONE_PERCENT
  // A current direction that is complete is shown as done, no longer as active, and loses its
  // arcs.
  const isActive = sector === state.currentSector && !isDone
  // The rim of the wedge and the arcs of its tilts differ only in radius. For the wedge, the path
  // goes on to the centre and closes.
  const arc = (arcRadius: number) => arcPath(arcRadius, bearingDeg - WEDGE_DEG / 2, WEDGE_DEG)
  const label = onCircle(radius - 14, bearingDeg)
  // The mask belongs to the current direction, so no other sector may draw it.
  const bins = isActive ? collectedTiltBins(state.binMask) : []
  return (
    <Fragment>
      <path
        d={`${arc(radius)}L0 0Z`}
        fill={isDone ? colors.primary : 'none'}
        fillOpacity={0.18}
        stroke={isActive ? colors.primary : colors.outline}
        strokeWidth={isActive ? 2 : 1}
      />
      {bins
        .map((bin) => Math.min(1, (bin * BIN_DEG) / RANGE_DEG))
        .filter((part) => part > 0.02)
        .map((part) => (
          <path
            key={part}
            d={arc(radius * part)}
            fill="none"
            stroke={colors.primary}
            strokeOpacity={0.8}
            strokeWidth={2}
          />
        ))}
      <text
        {...label}
        textAnchor="middle"
        dominantBaseline="central"
        fontSize={11}
        fontWeight={600}
        fill={isDone ? colors.primary : colors.muted}
      >
        {percent}%
      </text>
    </Fragment>
  )
}
