/*
 * Draws the state of a localization: none yet, calculated but not applied, or applied. Everything
 * shown follows from the props, and the card keeps no state of its own; the switch and the buttons
 * only report to the owner, who has to pass the new props back. Errors, switch and buttons need a
 * fit, while the warning about changed points depends on `isCurrent` alone. One ink colour, chosen
 * by the state, is handed down to the error boxes so that they match the background.
 */
import CheckCircle from '@mui/icons-material/CheckCircle'
import EjectOutlined from '@mui/icons-material/EjectOutlined'
import PauseCircleOutlined from '@mui/icons-material/PauseCircleOutlined'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import TravelExplore from '@mui/icons-material/TravelExplore'
import WarningAmber from '@mui/icons-material/WarningAmber'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Switch from '@mui/material/Switch'
import Typography from '@mui/material/Typography'
import { useId } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { atMostLines, colors, reducedMotion, tint } from '../../app/ui/theme.tsx'
import type { LocalizationFit } from '../../geodesy/siteCalibrationFit.ts'

/** Says whether a calibration is in force and how well it fits, and switches it on and off. */
export function CalibrationStatusCard({
  fit,
  isApplied,
  isCurrent,
  name,
  onApply,
  onSave,
  onUnload,
}: {
  /** None while nothing was calculated. */
  fit: LocalizationFit | undefined
  /**
   * Counts only together with a fit; without one the card shows the empty state whatever this
   * says.
   */
  isApplied: boolean
  /** The points are those that the parameters were calculated from. */
  isCurrent: boolean
  /** Of the saved localization that is loaded. */
  name: string | undefined
  /**
   * Gets the state that the user asks for. The switch is controlled, so it stays where it is until
   * `isApplied` changes.
   */
  onApply: (isApplied: boolean) => void
  onSave: () => void
  /**
   * Can be called only while the fit is applied, since the button is not drawn otherwise.
   */
  onUnload: () => void
}) {
  const t = useText()
  // Ties the switch to the caption further down, which serves as its accessible name. Both are
  // drawn under the same condition, a fit, so the reference has a target whenever the switch
  // exists. `useId` keeps it unique if several cards are on a page.
  const captionId = useId()
  const isInForce = fit !== undefined && isApplied
  // Tests for a missing fit first, as does the title, so the two always describe the same one of
  // the three states.
  const Icon = !fit ? TravelExplore : isInForce ? CheckCircle : PauseCircleOutlined
  const title = !fit
    ? tr('No localization yet', 'هنوز محلی‌سازی نشده')
    : isInForce
      ? tr('Applied to survey coordinates', 'روی مختصات برداشت اعمال شده')
      : tr('Calculated — not applied', 'محاسبه شده — اعمال نشده')
  // A name wins even when there is no fit. With a fit but no name there is no second line at all,
  // and the hint to add points is left for the case with neither.
  const subtitle =
    name ??
    (fit ? undefined : tr('Add control points, then Calculate', 'نقاط کنترل را اضافه کنید و محاسبه را بزنید'))
  // White for the coloured gradient of the applied state, the normal ink for the plain surface of
  // the other two.
  const ink = isInForce ? '#fff' : colors.ink

  // The gradient lies in a `::before` layer whose opacity fades in. `isolation` gives the card its
  // own stacking context, so the layer's z-index of -1 puts it behind the content but still in
  // front of the card's background colour. Without it the layer could slip behind the card.
  // `position: relative` makes the layer fill this box and not an outer one.
  return (
    <Box
      component="section"
      sx={{
        position: 'relative',
        isolation: 'isolate',
        overflow: 'hidden',
        flex: 'none',
        display: 'grid',
        gap: 1.5,
        p: '18px',
        borderRadius: '24px',
        color: ink,
        bgcolor: colors.surfaceHighest,
        transition: 'color 250ms',
        // Gradients don't change gradually, but what lies on top of each other does.
        '&::before': {
          content: '""',
          position: 'absolute',
          inset: 0,
          zIndex: -1,
          background: `linear-gradient(135deg, ${colors.primary}, color-mix(in srgb, ${colors.primary} 55%, ${colors.success}))`,
          opacity: isInForce ? 1 : 0,
          transition: 'opacity 250ms',
        },
        [reducedMotion]: { transition: 'none', '&::before': { transition: 'none' } },
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25 }}>
        <Icon aria-hidden sx={{ fontSize: 32 }} />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography component="h2" sx={{ fontWeight: 700, fontSize: '1.08rem', lineHeight: 1.3 }}>
            {t(title)}
          </Typography>
          {subtitle && (
            <Typography variant="body2" sx={atMostLines(2)}>
              <bdi>{t(subtitle)}</bdi>
            </Typography>
          )}
        </Box>
        {fit && (
          <Switch
            checked={isApplied}
            onChange={(event) => onApply(event.target.checked)}
            color="default"
            slotProps={{ input: { role: 'switch', 'aria-labelledby': captionId } }}
          />
        )}
      </Box>
      {!isCurrent && (
        <Box
          role="status"
          sx={{
            display: 'flex',
            alignItems: 'center',
            gap: 1,
            px: 1.25,
            py: 0.75,
            borderRadius: '12px',
            fontWeight: 700,
            color: colors.onWarningContainer,
            bgcolor: colors.warningContainer,
          }}
        >
          <WarningAmber aria-hidden />
          {t(tr('Points changed, calculate again', 'نقاط تغییر کرده‌اند، دوباره محاسبه کنید'))}
        </Box>
      )}
      {fit && (
        <>
          <Box sx={{ display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 1 }}>
            <ErrorChip
              label={tr('Horizontal error', 'خطای مسطحاتی')}
              valueM={fit.hrms}
              missingPoints={fit.params.has_h ? fit.missingForPlane : 0}
              ink={ink}
            />
            <ErrorChip
              label={tr('Vertical error', 'خطای ارتفاعی')}
              valueM={fit.vrms}
              missingPoints={fit.params.has_v ? fit.missingForHeights : 0}
              ink={ink}
            />
          </Box>
          <Typography id={captionId} variant="body2">
            {t(
              tr(
                'Show and enter survey coordinates in the local site system',
                'نمایش و ورود مختصات نقشه‌برداری در سیستم محلی سایت',
              ),
            )}
          </Typography>
          <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, mx: -1, mb: -1 }}>
            <Button color="inherit" startIcon={<SaveOutlined />} onClick={onSave}>
              {t(tr('Save current', 'ذخیره فعلی'))}
            </Button>
            {isApplied && (
              <Button color="inherit" startIcon={<EjectOutlined />} onClick={onUnload}>
                {t(tr('Unload', 'برداشتن'))}
              </Button>
            )}
          </Box>
        </>
      )}
    </Box>
  )
}

/**
 * One error of the fit, with a note when too few points leave it without a check.
 */
function ErrorChip({
  label,
  valueM,
  missingPoints,
  ink,
}: {
  label: Text
  /**
   * Undefined is written as a dash, so that a missing error can't be taken for 0.000 m.
   */
  valueM: number | undefined
  /**
   * Zero hides the note. The card passes 0 for a part that the parameters don't have, so such a
   * box doesn't ask for more points. One has its own wording because of the English singular.
   */
  missingPoints: number
  /**
   * The background is a tint of this colour, so the box follows the card in both of its looks.
   */
  ink: string
}) {
  const t = useText()
  return (
    <Box sx={{ px: 1.25, py: 0.75, borderRadius: '14px', bgcolor: tint(ink, 12) }}>
      <Typography variant="body2">{t(label)}</Typography>
      <Typography sx={{ fontWeight: 800, fontSize: '1.2rem' }}>
        <bdi>{valueM === undefined ? '—' : `${valueM.toFixed(3)} m`}</bdi>
      </Typography>
      {missingPoints > 0 && (
        <Typography variant="body2" sx={{ fontWeight: 700 }}>
          {t(
            missingPoints === 1
              ? tr('no check, one more point needed', 'بدون کنترل، یک نقطه دیگر لازم است')
              : tr(
                  `no check, ${missingPoints} more points needed`,
                  `بدون کنترل، ${missingPoints} نقطه دیگر لازم است`,
                ),
          )}
        </Typography>
      )}
    </Box>
  )
}
