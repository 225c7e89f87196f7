/*
 * Sums up the fault log of the receiver in one row that opens the full list when tapped. The log
 * is read from a live value, so the row follows new reports while it is on screen.
 */
import ReportProblemRounded from '@mui/icons-material/ReportProblemRounded'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { openScreen } from '../../../app/navigation.ts'
import { tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { DirectionalChevron, SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { colors } from '../../../app/ui/theme.tsx'
import { useLiveValue } from '../../link/useLiveValue.tsx'
import { faultCountsText, faultLogErrorCount, faultLogOf } from './faults.ts'
import { ReceiverInfoCard } from './infoBlocks.tsx'

/**
 * Exported so that the full list uses the same words for an empty log.
 */
export const nothingReported = tr('Nothing reported', 'موردی گزارش نشده')

/** How many faults the receiver reported; opens their list. */
export function ReceiverFaultsCard() {
  const t = useText()
  const log = faultLogOf(useLiveValue('device_faults'))
  // Only errors colour the badge. A log that holds nothing but notices shows its counts with the
  // badge's default look, which is what passing undefined leaves in place.
  const hasErrors = faultLogErrorCount(log) > 0
  return (
    <ReceiverInfoCard padding="0">
      <ButtonBase
        onClick={() => void openScreen('receiverFaults')}
        sx={{ width: '100%', p: 2, gap: 1.5, textAlign: 'start' }}
      >
        <SettingsIconBadge
          icon={ReportProblemRounded}
          color={hasErrors ? 'error.main' : undefined}
          background={hasErrors ? colors.errorContainer : undefined}
        />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography variant="subtitle1">{t(tr('Faults', 'خطاها'))}</Typography>
          <Typography variant="body2" color="textSecondary" noWrap>
            {t(log.length === 0 ? nothingReported : faultCountsText(log))}
          </Typography>
        </Box>
        <DirectionalChevron />
      </ButtonBase>
    </ReceiverInfoCard>
  )
}
