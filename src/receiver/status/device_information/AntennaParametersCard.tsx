/*
 * Shows the name and four measures of the antenna that the receiver reported. The card subscribes
 * to one live value and passes the single measures down to small chips, which format them. Until a
 * record arrives the card keeps its full layout, with dashes for the name and the numbers.
 */
import SettingsInputAntennaRounded from '@mui/icons-material/SettingsInputAntennaRounded'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { colors } from '../../../app/ui/theme.tsx'
import { useLiveValue } from '../../link/useLiveValue.tsx'
import type { AntennaRecord } from '../../protocols/records.ts'
import { ReceiverInfoCard } from './infoBlocks.tsx'

export function AntennaParametersCard() {
  const t = useText()
  // The cast tells the compiler what to expect and checks nothing at run time. Any falsy value,
  // such as the empty string allowed for here, becomes undefined, so the optional chaining below
  // covers the case of no record.
  const antenna = (useLiveValue('device_antenna_mm') as AntennaRecord | '') || undefined
  return (
    <ReceiverInfoCard>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, mb: 1.5 }}>
        <SettingsInputAntennaRounded aria-hidden color="primary" />
        <Box sx={{ minWidth: 0 }}>
          <Typography component="h2" variant="body2" color="textSecondary">
            {t(tr('Antenna Parameters', 'پارامترهای آنتن'))}
          </Typography>
          <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
            <bdi>{antenna?.name || '—'}</bdi>
          </Typography>
        </Box>
      </Box>
      <Box sx={{ display: 'flex', gap: 1 }}>
        <AntennaParameterChip label="R" valueMm={antenna?.radiusMm} />
        <AntennaParameterChip label="H" valueMm={antenna?.lowerOffsetMm} />
        <AntennaParameterChip label="HL1" valueMm={antenna?.upperOffsetMm} />
        <AntennaParameterChip label="HL2" valueMm={antenna?.upperOffsetL2Mm} />
      </Box>
    </ReceiverInfoCard>
  )
}

/**
 * Rounds to two decimals, then goes back through Number to drop trailing zeros: 62.5 shows as 62.5
 * mm and not 62.50 mm. Only undefined gives a dash, so a measured zero shows as 0 mm. The equal
 * flex basis makes the chips in the row equally wide, and the zero minimum width lets a long value
 * be cut off instead of widening its chip.
 */
function AntennaParameterChip({ label, valueMm }: { label: string; valueMm: number | undefined }) {
  return (
    <Box
      sx={{
        flex: '1 1 0',
        minWidth: 0,
        px: 0.5,
        py: 1,
        borderRadius: '12px',
        textAlign: 'center',
        bgcolor: colors.surfaceHighest,
      }}
    >
      <Typography
        variant="body2"
        color="textSecondary"
        sx={{ fontWeight: 700, letterSpacing: '0.06em', fontSize: '0.8rem' }}
      >
        {label}
      </Typography>
      <Typography component="bdi" dir="ltr" noWrap sx={{ fontWeight: 700, fontSize: '0.88rem' }}>
        {valueMm === undefined ? '—' : `${Number(valueMm.toFixed(2))} mm`}
      </Typography>
    </Box>
  )
}
