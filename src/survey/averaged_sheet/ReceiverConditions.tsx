/*
 * Shows the receiver's live solution as a card: fix status, satellites, PDOP, correction age and
 * the two RMS values, then the conditions that fail. The numbers come from live values, the
 * verdicts from the tolerance gates. The gates are built again at each render, so numbers and
 * verdicts are refreshed together.
 */
import Cancel from '@mui/icons-material/Cancel'
import CheckCircle from '@mui/icons-material/CheckCircle'
import Box from '@mui/material/Box'
import { fixedOrDash } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { Badge } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { fixQualityLook } from '../../receiver/link/fixQuality.ts'
import { useLiveNumber } from '../../receiver/link/useLiveValue.tsx'
import { buildSurveyToleranceGates, solutionGate } from '../toleranceGates.ts'

/** The receiver's solution now, and which conditions for measuring it does not meet. */
export function ReceiverConditions() {
  const t = useText()
  const [satellites, pdop, ageS] = [
    useLiveNumber('n_sats'),
    useLiveNumber('pdop'),
    useLiveNumber('ANY_dgps_age_s'),
  ]
  const [hrmsM, vrmsM] = [useLiveNumber('ANY_hrms_m'), useLiveNumber('ANY_vrms_m')]
  const look = fixQualityLook(useLiveNumber('ANY_fix_quality'))
  // The gates are those of 'topo', whatever survey mode is chosen elsewhere. The card takes its
  // highlighted colours only when this list is empty.
  const failing = buildSurveyToleranceGates('topo').filter(({ passed }) => !passed)
  // The icon follows the solution gate alone, while card and badges follow all gates. A green
  // check can therefore stand above red badges, when the solution passes but another condition
  // fails.
  const hasSolution = solutionGate('topo').passed
  const Mark = hasSolution ? CheckCircle : Cancel
  return (
    <Box
      component="section"
      sx={{
        display: 'grid',
        gap: 0.75,
        p: 1.5,
        borderRadius: '16px',
        bgcolor: failing.length === 0 ? colors.primaryContainer : colors.background,
        color: failing.length === 0 ? colors.onPrimaryContainer : colors.ink,
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Box sx={{ flex: 1, fontWeight: 700, fontSize: 18 }}>
          <bdi>{look.status}</bdi>
        </Box>
        <Mark
          titleAccess={t(hasSolution ? solutionGood : solutionPoor)}
          sx={{ color: hasSolution ? '#43A047' : colors.error }}
        />
      </Box>
      <div>{t(solutionText(satellites, pdop, ageS))}</div>
      <Box sx={{ display: 'flex', gap: 2 }}>
        <bdi dir="ltr">HRMS {fixedOrDash(hrmsM, 3)}</bdi>
        <bdi dir="ltr">VRMS {fixedOrDash(vrmsM, 3)}</bdi>
      </Box>
      {failing.length === 0 ? (
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75, fontWeight: 600 }}>
          <CheckCircle aria-hidden sx={{ fontSize: 20, color: '#43A047' }} />
          {t(tr('All conditions met', 'همه شرایط برقرار است'))}
        </Box>
      ) : (
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
          {failing.map(({ label, status }) => (
            <Badge key={label} text={`${label} · ${status}`} tone="error" />
          ))}
        </Box>
      )}
    </Box>
  )
}

/**
 * Titles for the icon, so that its meaning does not hang on colour alone.
 */
const solutionGood = tr('The solution is good enough', 'کیفیت حل کافی است')
const solutionPoor = tr('The solution is not good enough', 'کیفیت حل کافی نیست')

function solutionText(
  satellites: number | undefined,
  pdop: number | undefined,
  ageS: number | undefined,
): Text {
  // Formatted once, so both languages show the same digits: 14 satellites, a PDOP of 1.26 and an
  // age of 1 give "14 Sats · PDOP 1.3 · Age 1s".
  const [count, dop, age] = [fixedOrDash(satellites, 0), fixedOrDash(pdop, 1), fixedOrDash(ageS, 0)]
  return tr(`${count} Sats · PDOP ${dop} · Age ${age}s`, `${count} ماهواره · PDOP ${dop} · سن ${age}s`)
}
