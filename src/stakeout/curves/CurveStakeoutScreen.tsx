/*
 * Guides the user to a curve on the map, either continuously or to one peg after another, and
 * records the points staked. The outer screen fixes the projection, validates the definition and
 * lays out the curve; if the projection or a valid curve is lacking, it shows a notice instead.
 * The inner component combines that curve with the live stake settings into pegs, a guide and map
 * overlays, which StakeoutFrame receives. Memoised values follow their inputs, so a change of
 * offset or interval takes effect without reopening the screen.
 */
import { useCallback, useMemo, useState } from 'react'
import type { ScreenProps } from '../../app/navigation.ts'
import { joinTexts, ltrText, tr } from '../../app/texts.ts'
import { Badge, Notice } from '../../app/ui/cards.tsx'
import { useValue } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import type { Projection } from '../../geodesy/projection.ts'
import { displaySettings } from '../../map/displaySettings.ts'
import type { SurveyMap } from '../../map/surveyMap.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { cutFillValue, type GuidanceTexts, metresText } from '../GuidancePanel.tsx'
import type { Guidance } from '../guidance.ts'
import type { GuidanceState } from '../guidanceRun.ts'
import { PointStepBar } from '../PointStepBar.tsx'
import { recordStaked } from '../recordStaked.ts'
import { StakeoutFrame } from '../StakeoutFrame.tsx'
import { wayToLineOverlays } from '../stakeoutOverlays.ts'
import { type ComputedCurve, curvePointAtChainage } from './computedCurve.ts'
import { type CurveDefinition, validateCurveDefinition } from './curveDefinition.ts'
import { guideToCurve } from './curveGuidance.ts'
import { computeAlignmentCurve } from './curveLayout.ts'
import { curveStakeSettings } from './curveLibrary.ts'
import { curveOverlays, pegsOverlay } from './curveOverlays.ts'
import { type AlignmentStakeStation, formatChainage, generateCurvePegs, MOST_PEGS } from './curvePegs.ts'
import { curvePlaneProjection } from './curvePlane.ts'
import { needsTiePoint } from './curveTexts.ts'

/** The offset may have been set for another road: it is told wherever it counts. */
const textsWith = (offsetM: number): GuidanceTexts => ({
  reached: tr('On line', 'روی مسیر'),
  hint({ stationM = 0 }) {
    const chainage = ltrText(formatChainage(stationM))
    // With no offset the chainage stands alone; otherwise the offset follows with its sign, plus
    // for right of the curve and minus for left.
    if (offsetM === 0) return chainage
    const offset = ltrText(`${offsetM > 0 ? '+' : '\u2212'}${metresText(offsetM)}`)
    return joinTexts(chainage, tr('  ·  offset ', '  ·  آفست '), offset)
  },
  // The direction is carried by the label: a northM of -2 is shown under "To South". Zero counts
  // as north and east, and a side other than 'left' is labelled right.
  values: ({ northM, eastM, side, besideM = 0, cutM }) => [
    {
      label: northM >= 0 ? tr('To North', 'تا شمال') : tr('To South', 'تا جنوب'),
      value: metresText(northM),
    },
    { label: eastM >= 0 ? tr('To East', 'تا شرق') : tr('To West', 'تا غرب'), value: metresText(eastM) },
    { label: side === 'left' ? tr('Left', 'چپ') : tr('Right', 'راست'), value: metresText(besideM) },
    cutFillValue(cutM),
  ],
})

/** Key points have names of their own; the others are called by their chainage. */
function pegName({ label, chainage }: AlignmentStakeStation): string {
  const text = formatChainage(chainage)
  // Comparing with the formatted chainage avoids showing the same text twice, once as label and
  // once in brackets.
  return label === text ? text : `${label}  (${text})`
}

/** Leads along a road curve, or from peg to peg. */
export default function CurveStakeoutScreen({
  args: { curve: definition },
}: ScreenProps<{ curve: CurveDefinition }>) {
  // Passed as an initialiser, so React asks for the projection when the screen mounts and keeps
  // it. Curve, guide and overlays thus share one plane, even if the tie point changes meanwhile.
  const [plane] = useState(curvePlaneProjection)
  const problem = plane ? validateCurveDefinition(definition) : needsTiePoint
  // Layout is skipped while there is a problem, so computeAlignmentCurve gets only definitions
  // that passed validation.
  const curve = useMemo(
    () => (problem ? undefined : computeAlignmentCurve(definition)),
    [definition, problem],
  )
  // The hooks of the inner component can rely on both values being present, which an early return
  // in a single component would not allow.
  if (plane && curve) return <CurveStakeout curve={curve} plane={plane} />
  return (
    <Screen title={tr('Spiral Stakeout', 'پیاده‌سازی قوس انتقالی')}>
      <Notice kind="error" text={problem} />
    </Screen>
  )
}

function CurveStakeout({ curve, plane }: { curve: ComputedCurve; plane: Projection }) {
  const settings = useValue(curveStakeSettings)
  const display = useValue(displaySettings)
  const [map, setMap] = useState<SurveyMap | null>(null)
  const [step, setStep] = useState(0)
  const texts = useMemo(() => textsWith(settings.offsetM), [settings.offsetM])
  // Undefined stands for too many pegs and is told apart from an empty list, which is why later
  // uses guard with ?. or ??.
  const pegs = useMemo(() => generateCurvePegs(curve, settings), [curve, settings])
  // A longer interval can shorten the list below the stored step: step 12 with 8 pegs falls back
  // to index 0.
  const index = step < (pegs?.length ?? 0) ? step : 0
  // Outside peg mode there is no peg, and the guide is built for the curve as a whole.
  const peg = settings.isPegMode ? pegs?.[index] : undefined
  const guide = useMemo(() => guideToCurve(curve, plane, settings, peg), [curve, plane, settings, peg])
  const camera = useMemo(() => {
    // Halfway along the curve: a start of 1000 m and 200 m of length give chainage 1100. Settings
    // are not among the inputs, so changing them does not build a new camera.
    const middle = curvePointAtChainage(curve, curve.startChainage + curve.lengthM / 2)
    return { ...plane.toLatLon(middle), zoom: 18 }
  }, [curve, plane])
  const lines = useMemo(
    () => curveOverlays(curve, plane, settings.offsetM, display),
    [curve, plane, settings.offsetM, display],
  )
  const pegMarks = useMemo(
    () => pegsOverlay((settings.isPegMode && pegs) || [], plane, index),
    [settings.isPegMode, pegs, plane, index],
  )
  // The third line entry comes last, after the way and the pegs, so the order of what
  // curveOverlays returns matters here.
  const overlays = useCallback(
    (state: GuidanceState) => [lines[0], lines[1], ...wayToLineOverlays(state), pegMarks, lines[2]],
    [lines, pegMarks],
  )
  const places = useMemo(() => curve.keyPoints.map(({ point }) => plane.toLatLon(point)), [curve, plane])
  const { name } = curve.definition
  const collect = useCallback(
    (epoch: PositionEpoch, { stationM = 0 }: Guidance) => {
      const chainage = formatChainage(stationM)
      return recordStaked(
        `${name || 'CURVE'}_${chainage}`,
        epoch,
        tr(`Staked point recorded at ${chainage}`, `نقطه پیاده‌شده در \u2066${chainage}\u2069 ثبت شد`),
      )
    },
    [name],
  )

  // The step bar shows only when a peg exists, so the remainder taken in onStep never divides by
  // zero. Adding count first lets it wrap backwards: from index 0 of 8 pegs, a step of -1 gives (0
  // - 1 + 8) % 8 = 7.
  const count = pegs?.length ?? 0
  const tooMany = tr(
    `More than ${MOST_PEGS} pegs: choose a longer interval`,
    `بیش از ${MOST_PEGS} میخ: فاصله بیشتری انتخاب کنید`,
  )
  return (
    <StakeoutFrame
      screen="spiralStakeout"
      guide={guide}
      texts={texts}
      camera={camera}
      map={map}
      onMap={setMap}
      overlays={overlays}
      places={places}
      overMap={
        peg ? (
          <PointStepBar
            name={pegName(peg)}
            index={index}
            count={count}
            onStep={(step) => setStep((index + step + count) % count)}
          />
        ) : (
          <Badge
            text={pegs ? tr(`${count} pegs`, `${count} میخ`) : tooMany}
            tone={pegs ? 'neutral' : 'warning'}
          />
        )
      }
      collect={collect}
    />
  )
}
