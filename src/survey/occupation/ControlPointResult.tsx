/*
 * Lays out a finished occupation: the verdict, the statistics, the averaged coordinates, the name
 * fields and a line for each epoch. Nothing is solved here; the figures come ready in the result
 * and are turned into texts. The naming belongs to the parent, which gets every edit through
 * onNaming, so what is typed here is what it saves. A missing height difference stays undefined
 * down to its text, where it becomes dashes.
 */
import Cancel from '@mui/icons-material/Cancel'
import CheckCircle from '@mui/icons-material/CheckCircle'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { noNegativeZero } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { formatElevation, formatGridCoordinates } from '../../geodesy/positionTexts.ts'
import { ellipsoidalHeight } from '../pointRecord.ts'
import type { OccupationResult } from './occupationRun.ts'
import { PointNameFields, type PointNaming } from './PointNameFields.tsx'
import type { EpochResidual, OccupationSolution } from './solveOccupation.ts'
import { ValueLines, ValueTile } from './ValueTiles.tsx'

/** What an occupation came to, how good it is, and how far each epoch lies from it. */
export function ControlPointResult({
  result: { solution, quality },
  qualifyRatePct,
  naming,
  onNaming,
}: {
  result: OccupationResult
  /**
   * Used for the wording of the notice alone. The verdict itself is solution.isUsable, so the two
   * agree as long as this is the rate that the solver was given.
   */
  qualifyRatePct: number
  naming: PointNaming
  onNaming: (naming: PointNaming) => void
}) {
  const t = useText()
  // usedCount can be smaller than residuals.length: an epoch that was left out of the mean still
  // has its residual and its line in the list.
  const { residuals, usedCount } = solution
  const { east, north } = formatGridCoordinates(solution)
  return (
    <>
      <Notice
        kind={solution.isUsable ? 'success' : 'error'}
        title={solution.isUsable ? usable : tooFewPassed(qualifyRatePct)}
      />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, '& > *': { flexGrow: 1 } }}>
        {statistics(solution).map(([label, value], index) => (
          <ValueTile key={index} label={label} value={value} />
        ))}
      </Box>
      <SectionCard
        note={tr(
          `${usedCount} of ${residuals.length} epochs averaged`,
          `${usedCount} از ${residuals.length} اپک میانگین‌گیری شد`,
        )}
      >
        <ValueLines
          rows={[
            [tr('Northing', 'شمال'), north],
            [tr('Easting', 'شرق'), east],
            [
              tr('Ellipsoid', 'ارتفاع بیضوی'),
              formatElevation(solution, ellipsoidalHeight(solution, quality)),
            ],
            [tr('Latitude', 'عرض جغرافیایی'), solution.latDeg.toFixed(9)],
            [tr('Longitude', 'طول جغرافیایی'), solution.lonDeg.toFixed(9)],
          ]}
        />
      </SectionCard>
      <PointNameFields value={naming} onChange={onNaming} />
      <SectionCard title={tr('Residuals', 'باقیمانده‌ها')}>
        <Box component="ul" aria-label={t(tr('Residuals', 'باقیمانده‌ها'))} sx={{ m: 0, px: 1.75, py: 0.75 }}>
          {residuals.map((residual) => (
            <ResidualLine key={residual.epoch.label} residual={residual} />
          ))}
        </Box>
      </SectionCard>
    </>
  )
}

const usable = tr('This point is usable.', 'این نقطه قابل استفاده است.')

function tooFewPassed(qualifyRatePct: number): Text {
  return tr(
    `Pass rate is below ${qualifyRatePct}% — re-collect this point.`,
    `درصد قبولی کمتر از ${qualifyRatePct}٪ است — دوباره برداشت کنید.`,
  )
}

/**
 * The order of the rows is the order of the tiles. It is the same for every solution, which is why
 * the index can serve as their key.
 */
function statistics(solution: OccupationSolution): [label: Text, value: string][] {
  const { planeRmsM, maxPlaneM, maxHeightM, passCount, residuals, passRatePct } = solution
  // maxHeightM keeps its sign, so an epoch 120 mm below the mean reads -120.0 mm. It is undefined
  // where no epoch has a height, and then the dashes stand without a unit.
  return [
    [tr('Plane RMS', 'RMS مسطح'), `${millimetres(planeRmsM)} mm`],
    [tr('Max Δplane', 'بیشینه اختلاف مسطح'), `${millimetres(maxPlaneM)} mm`],
    [
      tr('Max Δheight', 'بیشینه اختلاف ارتفاع'),
      maxHeightM === undefined ? '----' : `${millimetres(maxHeightM)} mm`,
    ],
    [tr('Within tolerance', 'در محدوده مجاز'), `${passCount}/${residuals.length}`],
    [tr('Pass rate', 'درصد قبولی'), `${passRatePct}%`],
  ]
}

/**
 * The row is fixed to left-to-right, so label, signed differences and mark keep their places on a
 * Persian page too; pre-wrap keeps the wide gaps between the three values.
 */
function ResidualLine({ residual: { epoch, northM, eastM, heightM, passed } }: { residual: EpochResidual }) {
  const t = useText()
  // The icon also carries the word for passed or failed, so the outcome does not hang on colour
  // alone.
  const Mark = passed ? CheckCircle : Cancel
  return (
    <Box
      component="li"
      dir="ltr"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        py: 0.5,
        color: passed ? undefined : colors.error,
      }}
    >
      <Box component="span" sx={{ width: 34, fontWeight: 700 }}>
        {epoch.label}
      </Box>
      <Typography component="span" sx={{ flex: 1, whiteSpace: 'pre-wrap', fontSize: 15 }}>
        {`ΔN ${millimetres(northM)}   ΔE ${millimetres(eastM)}   Δh ${millimetres(heightM)}`}
      </Typography>
      <Mark
        titleAccess={t(passed ? tr('Passed', 'قبول') : tr('Failed', 'رد'))}
        sx={{ fontSize: 18, color: passed ? colors.success : colors.error }}
      />
    </Box>
  )
}

/**
 * Undefined means that there is no value, which must not read as a difference of zero. 0.0224 m
 * becomes 22.4, while -0.00004 m leaves toFixed as -0.0, hence the detour through noNegativeZero.
 */
function millimetres(metres: number | undefined): string {
  return metres === undefined ? '----' : noNegativeZero((metres * 1000).toFixed(1))
}
