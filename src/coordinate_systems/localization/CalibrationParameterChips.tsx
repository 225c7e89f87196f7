/*
 * Shows the parameters of a site calibration as small labelled boxes. The component only draws; a
 * helper picks the parameters and formats them, leaving out the horizontal or vertical part if the
 * calibration lacks it.
 */
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { fixedText } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { degrees } from '../../geodesy/coordinates.ts'
import type { SiteCalibrationParams } from '../../geodesy/siteCalibration.ts'
import { calibrationScale } from './calibrationChecks.ts'

/** The parameters of a calibration, as far as it has them. */
export function CalibrationParameterChips({ params }: { params: SiteCalibrationParams }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
      {parameterTexts(params).map(([label, value], index) => (
        <Box
          key={index}
          sx={{
            px: 1.25,
            py: 0.5,
            border: 1,
            borderColor: 'divider',
            borderRadius: '14px',
            bgcolor: 'background.paper',
          }}
        >
          <Typography variant="body2" color="textSecondary">
            {t(label)}
          </Typography>
          <Typography dir="ltr" sx={{ fontWeight: 600 }}>
            {value}
          </Typography>
        </Box>
      ))}
    </Box>
  )
}

/**
 * The UTM zone is always there, so the list is never empty.
 */
function parameterTexts(params: SiteCalibrationParams): [label: Text, value: string][] {
  const { utm_zone, utm_south, has_h, a, b, tx, ty, has_v, v0, ve, vn } = params
  // Zone 39 with `utm_south` false gives `39N`.
  const texts: [Text, string][] = [['UTM', `${utm_zone}${utm_south ? 'S' : 'N'}`]]
  // The flag and not the numbers decides, so a shift of zero is still shown when the part exists.
  if (has_h) {
    texts.push(
      [tr('Scale', 'مقیاس'), calibrationScale(params).toFixed(9)],
      [tr('Rotation', 'دوران'), `${fixedText(degrees(Math.atan2(b, a)), 6)}°`],
      ['ΔE', `${fixedText(tx, 3)} m`],
      ['ΔN', `${fixedText(ty, 3)} m`],
    )
  }
  if (has_v) {
    texts.push([tr('Vertical shift', 'جابه‌جایی ارتفاعی'), `${fixedText(v0, 3)} m`])
    // Hidden only if both slopes are exactly zero; with one of them set, both are written.
    if (ve !== 0 || vn !== 0) {
      // From a ratio to parts per million: 0.000012 becomes 12.0.
      const [east, north] = [ve, vn].map((slope) => fixedText(1e6 * slope, 1))
      texts.push([tr('Vertical slope', 'شیب ارتفاعی'), `E ${east} · N ${north} ppm`])
    }
  }
  return texts
}
