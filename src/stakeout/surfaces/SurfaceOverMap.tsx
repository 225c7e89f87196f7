/*
 * Draws what lies over the map while a surface is staked out: the bar for cut and fill, the legend
 * of heights and the rover's pole. Bar and pole take their cut from useStakeCheck and their colour
 * from the same tolerance, so they agree on the state of a position. The legend depends on the
 * surface and its settings alone and needs no rover.
 */
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { settingSet } from '../../app/settings.ts'
import { tr } from '../../app/texts.ts'
import { useSetting, useText, useValue } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { formatDistanceCmOrM } from '../../geodesy/measurements.ts'
import { CutFillGauge } from '../../survey/graphics/StakeoutGraphics.tsx'
import type { GuidanceRun } from '../guidanceRun.ts'
import { heightState, heightStateTexts } from '../heightState.ts'
import { stakeoutPreferences } from '../stakeoutPreferences.ts'
import { CutFillIcon } from './CutFillBadge.tsx'
import { type DesignSurface, surfaceSettings } from './designSurface.ts'
import { useStakeCheck } from './SurfacePanel.tsx'
import { heightColors } from './surfaceDrawing.ts'
import {
  cutFillBarScale,
  cutFillText,
  formatCutFillScale,
  outOfSurface,
  stateColors,
} from './surfaceTexts.ts'

const OPEN_KEY = 'surface_cutfill_bar_open'
const card = { bgcolor: 'rgba(255, 255, 255, 0.94)', borderRadius: '14px', boxShadow: 2, color: colors.ink }

/** Cut and fill as a mark on a column; a tap folds it into a few words. */
export function CutFillBar({ run, surface }: { run: GuidanceRun; surface: DesignSurface }) {
  const t = useText()
  const [stored] = useSetting(OPEN_KEY, 'text')
  // Only a stored '0' folds the bar; while nothing is stored it is open.
  const isOpen = stored !== '0'
  const { toleranceM } = useValue(stakeoutPreferences)
  // Two things can be missing. Without a check there is no position; a check without cutM means
  // that the rover stands beside the surface. The icon and colour are the same for both, but the
  // words tell them apart.
  const check = useStakeCheck(run, surface)
  const cutM = check?.cutM
  const state = cutM === undefined ? undefined : heightState(cutM, toleranceM)
  const color = state && stateColors[state]
  const words = cutM !== undefined ? cutFillText(cutM, toleranceM) : check ? outOfSurface : '—'
  // The gauge and the two labels share this one range, so the marks on the column fit the figures
  // at its ends. Cut is the positive half on top, fill the negative one below.
  const scaleM = cutFillBarScale(cutM, toleranceM)
  const scale = formatCutFillScale(scaleM)
  // The figure has no sign, as colour and icon give the direction: a cutM of -0.12 is shown as a
  // distance of 0.12 m. On the design it reads 0 instead of the small rest within the tolerance.
  // The folded bar shows the words and carries the state's colour on its border.
  return (
    <ButtonBase
      aria-label={t(tr('Cut and fill', 'خاک‌برداری و خاک‌ریزی'))}
      aria-expanded={isOpen}
      onClick={() => void settingSet(OPEN_KEY, isOpen ? '0' : '1')}
      sx={{
        ...card,
        p: 1,
        minHeight: 48,
        flexDirection: 'column',
        fontWeight: 800,
        border: isOpen ? undefined : `1.5px solid ${color ?? colors.outline}`,
      }}
    >
      {isOpen ? (
        <>
          <span style={{ color: stateColors.cut }}>{t(heightStateTexts.cut)}</span>
          <small dir="ltr">+{scale}</small>
          <CutFillGauge cutM={cutM} rangeM={scaleM} toleranceM={toleranceM} width={44} height={150} />
          <small dir="ltr">{`\u2212${scale}`}</small>
          <span style={{ color: stateColors.fill }}>{t(heightStateTexts.fill)}</span>
          <CutFillIcon state={state} size={24} />
          <bdi dir="ltr" style={{ color }}>
            {cutM === undefined ? '—' : state === 'onDesign' ? '0' : formatDistanceCmOrM(Math.abs(cutM))}
          </bdi>
        </>
      ) : (
        <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
          <CutFillIcon state={state} size={22} />
          <bdi style={{ color }}>{t(words)}</bdi>
        </Box>
      )}
    </ButtonBase>
  )
}

/** Which colour stands for which height. */
export function SurfaceElevationLegend({ surface }: { surface: DesignSurface }) {
  const { is3d, exaggeration } = useValue(surfaceSettings)
  // The true heights of the model. In the 3D view the body may be drawn taller, so a factor other
  // than 1 is named below them.
  const { minHeightM, maxHeightM } = surface.tin
  return (
    <Box dir="ltr" sx={{ ...card, p: 0.75, width: 120, fontSize: 12, fontWeight: 600 }}>
      <div
        style={{
          height: 8,
          borderRadius: 4,
          background: `linear-gradient(to right, ${heightColors.join()})`,
        }}
      />
      <Box sx={{ display: 'flex', justifyContent: 'space-between' }}>
        <span>{minHeightM.toFixed(1)} m</span>
        <span>{maxHeightM.toFixed(1)} m</span>
      </Box>
      {is3d && exaggeration !== 1 && (
        <Box component="span" sx={{ px: 0.75, borderRadius: 99, bgcolor: '#FFE0B2', color: '#7A3600' }}>
          height x{exaggeration}
        </Box>
      )}
    </Box>
  )
}

/** The rover's pole on the body, from the design to where it stands. */
export function SurfacePoleMarker({ run, surface }: { run: GuidanceRun; surface: DesignSurface }) {
  // The two ends of the pole in screen pixels, as the surface's drawing publishes them.
  const pole = useValue(surface.drawing.poleOnScreen)
  const { toleranceM } = useValue(stakeoutPreferences)
  const cutM = useStakeCheck(run, surface)?.cutM
  // This return has to stay behind the hooks, since React needs the same hooks in the same order
  // at each render.
  if (!pole || cutM === undefined) return null
  // The design point comes first, the measured one second; the larger circle marks where the rover
  // stands.
  const [design, measured] = pole
  const color = stateColors[heightState(cutM, toleranceM)]
  // Without a viewBox one unit is one pixel, so the svg has to fill the same box that the pole's
  // coordinates are counted in. It takes no pointer events, which leaves drags and taps to what
  // lies beneath.
  return (
    <svg
      aria-hidden
      width="100%"
      height="100%"
      style={{ position: 'absolute', inset: 0, overflow: 'visible', pointerEvents: 'none' }}
    >
      <line
        x1={design.x}
        y1={design.y}
        x2={measured.x}
        y2={measured.y}
        stroke={color}
        strokeWidth={3}
        strokeLinecap="round"
      />
      <circle cx={design.x} cy={design.y} r={3.25} fill={color} stroke="#fff" strokeWidth={1.5} />
      <circle cx={measured.x} cy={measured.y} r={7.75} fill={color} stroke="#fff" strokeWidth={2.5} />
    </svg>
  )
}
