/*
 * Draws two scatter plots of epochs in metres around a centre, east to the right and north
 * upwards. The first takes geographic positions, turns them into offsets from the mean and derives
 * its range from them; the second gets finished offsets and a range from its caller. In both, one
 * scale turns metres into drawing units for the limit ring and the dots alike, so a dot inside the
 * ring is within the limit. North is negated because y grows downwards.
 */
import { type Text, tr } from '../../app/texts.ts'
import { Drawing } from '../../app/ui/Drawing.tsx'
import { colors } from '../../app/ui/theme.tsx'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { type EpochOffset, epochOffset, scatterRangeM } from './scatter.ts'

/** One for each session; a sixth one has the colour of the first again. */
const sessionColors = ['#2196F3', '#FF9800', '#9C27B0', '#4CAF50', '#E91E63']

/** The epochs of an occupation around their mean, coloured by session, with the limit that they should keep. */
export function EpochScatter({
  epochs,
  mean,
  planeLimitM,
  size = 260,
}: {
  epochs: readonly (LatLon & { session: number })[]
  mean: LatLon | undefined
  planeLimitM: number
  size?: number
}) {
  // Without a mean there is nothing to measure from, so no dots appear; the range then rests on
  // the limit alone and its ring is still drawn.
  const dots = mean ? epochs.map((epoch) => ({ ...epochOffset(epoch, mean), session: epoch.session })) : []
  const radius = size / 2 - 12
  // At size 260 the radius is 118; a limit of 0.03 m with epochs close by gives a range of 0.039
  // m, which puts the limit ring at about 91.
  const scale = radius / scatterRangeM(dots, planeLimitM)
  return (
    <Drawing label={scatterLabel} width={size} centred>
      <path d={`M${-radius} 0H${radius}M0 ${-radius}V${radius}`} stroke={colors.outline} />
      <circle r={radius} fill="none" stroke={colors.outline} />
      <circle r={planeLimitM * scale} fill="none" stroke={colors.primary} strokeWidth={2} />
      <text x={4} y={-planeLimitM * scale - 6} fontSize={11} fontWeight={600} fill={colors.primary}>
        R = {(planeLimitM * 100).toFixed(1)} cm
      </text>
      {dots.map((dot, index) => (
        <circle
          key={index}
          cx={dot.eastM * scale}
          cy={-dot.northM * scale}
          r={3.5}
          fill={sessionColors[dot.session % sessionColors.length]}
          fillOpacity={0.85}
        />
      ))}
      <path d="M-7 0H7M0 -7V7" stroke={colors.ink} strokeWidth={1.5} />
    </Drawing>
  )
}

const scatterLabel: Text = tr('Epochs around their mean', 'اپک‌ها پیرامون میانگین')

/** The epochs of an averaged point against their tolerance. */
export function ToleranceScatter({
  epochs,
  toleranceM,
  rangeM,
  size = 210,
}: {
  /**
   * The caller decides `isWithin`; it only picks the colour and is not checked against the ring.
   */
  epochs: readonly (EpochOffset & { isWithin: boolean })[]
  toleranceM: number
  /** The distance that the edge stands for. */
  rangeM: number
  size?: number
}) {
  const radius = size / 2 - 4
  // `rangeM` has to be above 0. An epoch farther out than that is drawn beyond the outer circle,
  // not moved to its edge.
  const scale = radius / rangeM
  return (
    <Drawing label={scatterLabel} width={size} centred>
      <circle r={radius} fill={colors.surfaceHighest} fillOpacity={0.5} />
      <path d={`M${-radius} 0H${radius}M0 ${-radius}V${radius}`} stroke={colors.outline} />
      <circle r={toleranceM * scale} fill="none" stroke={colors.primary} strokeWidth={1.5} />
      {epochs.map(({ eastM, northM, isWithin }, index) => (
        <circle
          key={index}
          cx={eastM * scale}
          cy={-northM * scale}
          r={4}
          fill={isWithin ? '#43A047' : colors.error}
        />
      ))}
    </Drawing>
  )
}
