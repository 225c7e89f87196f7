/*
 * Draws one control point as a card: tapping it edits the point, and pulling it aside or pressing
 * the bin asks for its deletion. The caller hands in the point, its residual and the result of the
 * fit without it; the tile holds no state of its own. The worst residual picks one colour for both
 * the number's circle and the tint of the residual line, so the two agree. Helpers turn the
 * figures into text and leave out a half that has no value. The bin stands beside the edit area,
 * not inside it, so pressing it does not open the editor too.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { fixedOrDash } from '../../app/numbers.ts'
import { joinTexts, ltrText, type TextPair, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { IconAction } from '../../app/ui/Screen.tsx'
import { atMostLines, colors, textColorOn, tint } from '../../app/ui/theme.tsx'
import type { SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import type { FitsWithout, PointResidual } from '../../geodesy/siteCalibrationFit.ts'
import { DOUBTFUL_RESIDUAL_M, GOOD_RESIDUAL_M, worstResidual } from './calibrationChecks.ts'
import { SwipeToDelete } from './SwipeToDelete.tsx'

/**
 * The limits are tried from strict to loose and belong to the better side: a worst residual of
 * exactly GOOD_RESIDUAL_M is still green. A point with no residual, or none that can be judged,
 * gets the neutral outline colour, so that it looks neither good nor bad.
 */
function residualColor(residual: PointResidual | undefined): string {
  const worstM = worstResidual(residual)
  if (worstM === undefined) return colors.outline
  return worstM <= GOOD_RESIDUAL_M ? '#43A047' : worstM <= DOUBTFUL_RESIDUAL_M ? '#F57C00' : colors.error
}

/** A control point with both its halves, how far they are apart in the fit, and how the others fit without it. */
export function ControlPointTile({
  number,
  point,
  residual,
  without,
  onEdit,
  onDelete,
}: {
  /** Its place in the list, from 1. */
  number: number
  /**
   * Its local_h and measured_h may be null. The height is then left out of its line together with
   * its letter, while the horizontal pair stays.
   */
  point: SiteCalibrationPoint
  residual: PointResidual | undefined
  /**
   * Whatever a lookup by point id gives, so it is undefined for a point that was not left out in a
   * fit of its own.
   */
  without: ReturnType<FitsWithout['get']>
  onEdit: () => void
  /**
   * Called by the swipe and by the bin alike, with no question asked here first; a confirmation is
   * up to the caller.
   */
  onDelete: () => void
}) {
  const t = useText()
  const { name, local_n, local_e, local_h, lat, lon, measured_h, use_h, use_v } = point
  const color = residualColor(residual)
  // Undefined both when there is no such fit and when that fit has neither error; the line under
  // the residual then disappears.
  const withoutText = without && errorsWithout(without)
  return (
    <SwipeToDelete onDelete={onDelete}>
      <Paper
        variant="outlined"
        sx={{ display: 'flex', alignItems: 'center', borderRadius: '20px', overflow: 'hidden' }}
      >
        <ButtonBase
          onClick={onEdit}
          sx={{
            flex: 1,
            minWidth: 0,
            gap: 1.25,
            p: 1.5,
            paddingInlineEnd: 0,
            alignItems: 'flex-start',
            justifyContent: 'flex-start',
            textAlign: 'start',
          }}
        >
          <Box
            component="span"
            sx={{
              flex: 'none',
              width: 34,
              height: 34,
              display: 'grid',
              placeItems: 'center',
              borderRadius: '50%',
              fontWeight: 700,
              color: textColorOn(color),
              bgcolor: color,
            }}
          >
            {number}
          </Box>
          <Box component="span" sx={{ minWidth: 0, display: 'grid', gap: 0.25, justifyItems: 'start' }}>
            <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
              <Typography component="span" sx={{ ...atMostLines(2), fontWeight: 700 }}>
                <bdi>{name}</bdi>
              </Typography>
              {use_h && <Tag>H</Tag>}
              {use_v && <Tag>V</Tag>}
            </Box>
            <Numbers>
              {`N ${fixedOrDash(local_n, 3)}  E ${fixedOrDash(local_e, 3)}${local_h === null ? '' : `  H ${fixedOrDash(local_h, 3)}`}`}
            </Numbers>
            <Numbers color="textSecondary">
              {`${fixedOrDash(lat, 8)}, ${fixedOrDash(lon, 8)}${measured_h === null ? '' : `  h ${fixedOrDash(measured_h, 3)}`}`}
            </Numbers>
            {residual && (
              <Typography
                component="span"
                variant="body2"
                sx={{
                  mt: 0.5,
                  px: 1,
                  py: 0.25,
                  borderRadius: '8px',
                  whiteSpace: 'pre-wrap',
                  fontWeight: 600,
                  bgcolor: tint(color, 16),
                }}
              >
                {t(joinTexts(tr('Residual', 'باقیمانده'), ': ', ltrText(residualText(residual))))}
              </Typography>
            )}
            {withoutText && (
              <Typography component="span" variant="body2" sx={{ mt: 0.25 }}>
                {t(withoutText)}
              </Typography>
            )}
          </Box>
        </ButtonBase>
        <IconAction
          icon={DeleteOutlined}
          color="error"
          label={joinTexts(tr('Delete', 'حذف'), ': ', name)}
          onClick={onDelete}
        />
      </Paper>
    </SwipeToDelete>
  )
}

/**
 * The plane part depends on dE alone, so dE and dN are expected to come together. With dE 0.012,
 * dN 0.004 and no dH the text is "dE 0.012  dN 0.004".
 */
function residualText({ dE, dN, dH }: PointResidual): string {
  const plane = dE === undefined ? '' : `dE ${fixedOrDash(dE, 3)}  dN ${fixedOrDash(dN, 3)}`
  const height = dH === undefined ? '' : `dH ${fixedOrDash(dH, 3)}`
  // Dropping the empty part first keeps a lone half from getting the two separating spaces before
  // or after it.
  return [plane, height].filter(Boolean).join('  ')
}

/**
 * The figures are compared with undefined, not tested for truth, so an error of 0 is still shown,
 * as "0.000 m". The unit goes into the same left-to-right piece as the number, to keep them in
 * order within a Persian sentence.
 */
function errorsWithout({ hrms, vrms }: NonNullable<ReturnType<FitsWithout['get']>>): TextPair | undefined {
  const plane = hrms === undefined ? undefined : ltrText(`${hrms.toFixed(3)} m`)
  const height = vrms === undefined ? undefined : ltrText(`${vrms.toFixed(3)} m`)
  if (plane && height) {
    return tr(
      `Error without it: ${plane} horizontal, ${height} vertical`,
      `خطا بدون این نقطه: مسطحاتی ${plane}، ارتفاعی ${height}`,
    )
  }
  // Reached with one error at most. With neither, the function runs off its end and gives
  // undefined, which the tile takes as nothing to show.
  if (plane) return tr(`Horizontal error without it: ${plane}`, `خطای مسطحاتی بدون این نقطه: ${plane}`)
  if (height) return tr(`Vertical error without it: ${height}`, `خطای ارتفاعی بدون این نقطه: ${height}`)
}

/**
 * It does not shrink, so a long name beside it has to give way instead of the letter.
 */
function Tag({ children }: { children: string }) {
  return (
    <Box
      component="span"
      sx={{
        flex: 'none',
        px: 0.75,
        borderRadius: '8px',
        fontSize: 12,
        fontWeight: 700,
        color: colors.onPrimaryContainer,
        bgcolor: colors.primaryContainer,
      }}
    >
      {children}
    </Box>
  )
}

/** Coordinates in one line, with room between them; where a line is too short they go on in the next. */
function Numbers({ color, children }: { color?: 'textSecondary'; children: string }) {
  // HTML would merge the double spaces between the values; pre-wrap keeps them and still lets the
  // line break. The fixed direction keeps N before E in a right-to-left layout.
  return (
    <Typography component="span" dir="ltr" variant="body2" color={color} sx={{ whiteSpace: 'pre-wrap' }}>
      {children}
    </Typography>
  )
}
