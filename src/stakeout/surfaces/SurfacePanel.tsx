/*
 * Shows below the map how far the ground is from the design, with the heights behind that figure
 * and a button to collect the point. SurfacePanel picks what to show from the surface and the
 * rover's state, and CutAndFill draws the values once both are there. useStakeCheck joins the
 * rover's epoch with the vertical offset from the settings. It is shared with the drawings over
 * the map, so that they and the panel work from one calculation.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import { type Text, tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { heightReferenceNames, knownHeightReference } from '../../survey/heights.ts'
import { GuidanceNotice, LargeText, levelText, metresText, NoPosition } from '../GuidancePanel.tsx'
import type { GuidanceRun } from '../guidanceRun.ts'
import { heightState } from '../heightState.ts'
import { stakeoutPreferences } from '../stakeoutPreferences.ts'
import { CutFillBadge } from './CutFillBadge.tsx'
import { type DesignSurface, surfaceSettings } from './designSurface.ts'
import { showSurfaceSettings } from './SurfaceSettingsSheet.tsx'
import { makeSurfaceStakeCheck, type SurfaceStakeCheck } from './surfaceGuidance.ts'
import { cutFillText, outOfSurface, stateColors } from './surfaceTexts.ts'

/** The rover's place over the design; undefined while nobody knows it. */
export function useStakeCheck(run: GuidanceRun, surface: DesignSurface): SurfaceStakeCheck | undefined {
  // Followed as a value, so a component that uses this hook draws again with a new epoch, and
  // likewise with a new offset below.
  const { epoch } = useValue(run.state)
  const { verticalOffsetM } = useValue(surfaceSettings)
  // Undefined here means no position. A rover beside the surface still gets a check, but one whose
  // cutM is undefined; callers have to keep the two apart.
  return epoch && makeSurfaceStakeCheck(surface, epoch, verticalOffsetM)
}

/** Whether the ground has to go, to come, or is right, to be read at arm's length. */
export function SurfacePanel({
  run,
  surface,
  onCollect,
}: {
  run: GuidanceRun
  /**
   * Undefined as long as no surface is loaded; the panel then says so.
   */
  surface: DesignSurface | undefined
  onCollect: () => void
}) {
  const state = useValue(run.state)
  // The surface is asked for first: without a design even a good position has nothing to be
  // compared with. CutAndFill is a component of its own, so its hooks run only when surface and
  // epoch are both there and are never called conditionally.
  return (
    <Box
      component="section"
      sx={{
        display: 'grid',
        alignItems: 'center',
        containerType: 'inline-size',
        px: 1.5,
        py: 1.25,
        pb: 'max(10px, env(safe-area-inset-bottom))',
        bgcolor: 'background.paper',
        borderTop: 1,
        borderColor: 'divider',
      }}
    >
      {!surface ? (
        <GuidanceNotice
          title={tr('No surface loaded', 'سطحی بارگذاری نشده است')}
          detail={tr(
            'Open a LandXML design surface to stake it out.',
            'برای پیاده‌سازی، یک سطح طراحی LandXML باز کنید.',
          )}
        />
      ) : state.epoch ? (
        <CutAndFill run={run} surface={surface} onCollect={onCollect} />
      ) : (
        <NoPosition state={state} />
      )}
    </Box>
  )
}

function CutAndFill({
  run,
  surface,
  onCollect,
}: {
  run: GuidanceRun
  surface: DesignSurface
  onCollect: () => void
}) {
  const t = useText()
  const { toleranceM } = useValue(stakeoutPreferences)
  const { verticalOffsetM } = useValue(surfaceSettings)
  const check = useStakeCheck(run, surface)
  // The panel shows this part only with an epoch, but the hook may still give undefined, and the
  // lines below need a check.
  if (!check) return <GuidanceNotice title={tr('Waiting for position...', 'در انتظار موقعیت…')} />
  const { cutM, designM, measuredM } = check
  // Beside the surface there is no state: the badge turns to its muted colour, the text says so,
  // the design height shows dashes and Collect is disabled. The current height is still shown, as
  // it doesn't depend on the design.
  const state = cutM === undefined ? undefined : heightState(cutM, toleranceM)
  // An offset of 0 takes the plus.
  const sign = verticalOffsetM >= 0 ? '+' : '\u2212'
  // Label and value together make the key in the list below. The value alone would not do, since
  // the current and the design height can read the same. A changed value thus gets a new key, and
  // React builds its box afresh.
  const values: [Text, string][] = [
    [tr('Current height', 'ارتفاع فعلی'), levelText(measuredM)],
    [tr('Design height', 'ارتفاع طراحی'), designM === undefined ? '----' : levelText(designM)],
    [tr('Vertical offset', 'آفست ارتفاعی'), `${sign}${metresText(verticalOffsetM)}`],
  ]
  // The badge, the large text and Collect form the upper row. The three values below are one
  // button that opens the surface settings, where a surveyor who taps the offset would look for
  // it.
  return (
    <div>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25 }}>
        <CutFillBadge state={state} />
        <Box sx={{ flex: 1, minWidth: 0, containerType: 'inline-size' }}>
          <LargeText
            text={t(cutM === undefined ? outOfSurface : cutFillText(cutM, toleranceM))}
            maxPx={36}
            color={state && stateColors[state]}
          />
          <Box
            sx={{
              color: 'text.secondary',
              overflow: 'hidden',
              textOverflow: 'ellipsis',
              whiteSpace: 'nowrap',
            }}
          >
            <bdi>{surface.record.name}</bdi> ·{' '}
            {t(heightReferenceNames[knownHeightReference(surface.record.heightReference)])}
          </Box>
        </Box>
        <Button
          variant="contained"
          color="secondary"
          startIcon={<AddLocationAlt />}
          disabled={cutM === undefined}
          onClick={onCollect}
          sx={{ minHeight: 56, flex: 'none' }}
        >
          {t(tr('Collect', 'ثبت'))}
        </Button>
      </Box>
      <ButtonBase
        aria-label={t(tr('Surface Settings', 'تنظیمات سطح'))}
        onClick={() => showSurfaceSettings(surface, run)}
        sx={{
          width: '100%',
          mt: 1,
          display: 'grid',
          gridTemplateColumns: 'repeat(3, 1fr)',
          gap: 1,
          textAlign: 'start',
        }}
      >
        {values.map(([label, value]) => (
          <Box key={value + t(label)} component="span" sx={{ minWidth: 0, containerType: 'inline-size' }}>
            <Box component="span" sx={{ display: 'block', fontSize: 14, color: 'text.secondary' }}>
              {t(label)}
            </Box>
            <LargeText text={value} maxPx={22} />
          </Box>
        ))}
      </ButtonBase>
    </div>
  )
}
