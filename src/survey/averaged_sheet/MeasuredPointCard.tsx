/*
 * Presents a finished measurement as a verdict, a scatter of its epochs around the solution, and
 * the coordinates. It measures and judges nothing itself: whether the point is usable and which
 * epochs passed come with the solution. The plane limit from the run's settings gives the scatter
 * its tolerance and, together with the residuals, its scale.
 */
import Check from '@mui/icons-material/Check'
import PriorityHigh from '@mui/icons-material/PriorityHigh'
import Box from '@mui/material/Box'
import { fixedOrDash } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { colors, reducedMotion } from '../../app/ui/theme.tsx'
import { formatGridCoordinates } from '../../geodesy/positionTexts.ts'
import { ToleranceScatter } from '../graphics/EpochScatter.tsx'
import type { OccupationResult } from '../occupation/occupationRun.ts'
import type { OccupationSettings } from '../occupation/occupationSettings.ts'
import type { OccupationSolution } from '../occupation/solveOccupation.ts'
import { ValueLines } from '../occupation/ValueTiles.tsx'
import { ellipsoidalHeight } from '../pointRecord.ts'

/** What was measured, and how well its epochs agree. */
export function MeasuredPointCard({
  result: { solution, quality },
  settings: { planeLimitM },
}: {
  result: OccupationResult
  /**
   * The settings the run was made with, so the drawn limit fits the result even if the stored
   * settings have changed since.
   */
  settings: OccupationSettings
}) {
  const { residuals } = solution
  // Half the width of the scatter in metres: the limit with 40% to spare, or the farthest epoch
  // with 15%, whichever is larger. With a limit of 0.02 and a largest residual of 0.04, the
  // candidates are 0.028, 0.01 and 0.046, and the caption reads ±4.6 cm. The 0.01 keeps the range
  // above zero when the limit and the residuals are zero or there are no residuals.
  const rangeM = Math.max(
    1.4 * planeLimitM,
    0.01,
    ...residuals.map(({ eastM, northM }) => 1.15 * Math.max(Math.abs(eastM), Math.abs(northM))),
  )
  const { east, north } = formatGridCoordinates(solution)
  // Epochs are marked by the solution's own `passed`, not by comparing them with the limit again,
  // so the picture agrees with the verdict's figures.
  return (
    <Box
      component="section"
      sx={{
        display: 'grid',
        gap: 0.5,
        py: 1.25,
        borderRadius: '16px',
        bgcolor: colors.background,
        animation: 'orvane-measured 350ms ease-out',
        '@keyframes orvane-measured': { from: { opacity: 0 } },
        [reducedMotion]: { animation: 'none' },
      }}
    >
      <Verdict solution={solution} />
      <Box sx={{ display: 'grid', justifyItems: 'center' }}>
        <ToleranceScatter
          epochs={residuals.map(({ eastM, northM, passed }) => ({ eastM, northM, isWithin: passed }))}
          toleranceM={planeLimitM}
          rangeM={rangeM}
        />
        <Box component="bdi" dir="ltr" sx={{ fontSize: 13, color: colors.muted }}>
          ±{(rangeM * 100).toFixed(1)} cm
        </Box>
      </Box>
      <ValueLines
        rows={[
          [tr('Latitude', 'عرض جغرافیایی'), solution.latDeg.toFixed(8)],
          [tr('Longitude', 'طول جغرافیایی'), solution.lonDeg.toFixed(8)],
          [tr('Height (h)', 'ارتفاع (h)'), fixedOrDash(ellipsoidalHeight(solution, quality), 3)],
        ]}
      />
      <Box component="bdi" dir="ltr" sx={{ textAlign: 'center', fontWeight: 700 }}>
        N {north} · E {east}
      </Box>
    </Box>
  )
}

/**
 * Sums the solution up in a mark, a word and figures. Only isUsable decides between the two looks;
 * the pass rate and the RMS are shown but not judged here.
 */
function Verdict({
  solution: { isUsable, passRatePct, usedCount, residuals, planeRmsM },
}: {
  solution: OccupationSolution
}) {
  const t = useText()
  // Fills the disc behind the white mark; the word beside it stands on the card's light ground and
  // takes the separate `ink`.
  const color = isUsable ? '#43A047' : '#EF6C00'
  const ink = isUsable ? colors.success : '#B45309'
  // Capitalized so that JSX renders the chosen icon as a component.
  const Mark = isUsable ? Check : PriorityHigh
  // The word has the status role, so screen readers can announce the outcome. The count sets used
  // epochs against all residuals: 8 / 10 means 8 of 10 went into the solution.
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, px: 1.75 }}>
      <Box
        aria-hidden
        sx={{
          flex: 'none',
          width: 34,
          height: 34,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '50%',
          bgcolor: color,
          color: '#fff',
        }}
      >
        <Mark />
      </Box>
      <Box sx={{ flex: 1, minWidth: 0, lineHeight: 1.3 }}>
        <Box role="status" sx={{ fontSize: 18, fontWeight: 700, color: ink }}>
          {t(isUsable ? tr('Good', 'خوب') : tr('Check', 'بررسی'))}
        </Box>
        <Box sx={{ fontSize: 14 }}>
          {t(tr(`${passRatePct}% of epochs within tolerance`, `${passRatePct}٪ اپوک‌ها در محدوده مجاز`))}
        </Box>
      </Box>
      <Box dir="ltr" sx={{ flex: 'none', textAlign: 'right', lineHeight: 1.3 }}>
        <Box sx={{ fontSize: 18, fontWeight: 700 }}>
          {usedCount} / {residuals.length}
        </Box>
        <Box sx={{ fontSize: 14 }}>RMS {planeRmsM.toFixed(3)} m</Box>
      </Box>
    </Box>
  )
}
