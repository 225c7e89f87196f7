/*
 * Lists each measuring condition with its present state and turns the surveyor's answer into a
 * boolean. showToleranceCheckDialog opens the dialog and waits; ToleranceCheckDialog draws one
 * GateRow per condition and answers through close.
 */
import Cancel from '@mui/icons-material/Cancel'
import CheckCircle from '@mui/icons-material/CheckCircle'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { openDialog } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { useBackGuard } from '../app/ui/layerContext.tsx'
import { colors } from '../app/ui/theme.tsx'
import type { ToleranceCheckItem } from './toleranceGates.ts'

/**
 * Shows how the conditions for measuring stand and asks whether to measure all the same; where storing outside the
 * limits is not allowed, it only informs. True for OK alone.
 */
export async function showToleranceCheckDialog(
  gates: readonly ToleranceCheckItem[],
  mayStore = true,
): Promise<boolean> {
  const answer = await openDialog<boolean>((close) => (
    <ToleranceCheckDialog gates={gates} mayStore={mayStore} close={close} />
  ))
  // Closing the dialog without a button may give no boolean at all, so anything other than true
  // counts as a refusal.
  return answer === true
}

/**
 * Shared by the heading and the rows so that their columns line up; the heading leaves the 28 px
 * column of the marks empty. Of 308 px inside the padding, each text column gets (308 - 28) / 2 =
 * 140.
 */
const columns = { display: 'grid', gridTemplateColumns: '1fr 1fr 28px', alignItems: 'center', px: 2.5 }

function ToleranceCheckDialog({
  gates,
  mayStore,
  close,
}: {
  /**
   * Conditions that are met are listed too, each with its own mark. The label serves as the React
   * key, so no two items may share one.
   */
  gates: readonly ToleranceCheckItem[]
  /**
   * When false, the OK button is not drawn and an explanation takes its place. No path to
   * close(true) is left, so the caller gets false however the dialog ends.
   */
  mayStore: boolean
  close: (answer: boolean) => void
}) {
  const t = useText()
  // A tap beside the dialog is no answer.
  useBackGuard(() => true)
  return (
    <Box sx={{ pt: 2.5 }}>
      <LayerTitle sx={{ px: 2.5, pb: 1.5, textAlign: 'center' }}>
        {t(
          tr(
            'The current conditions are not met. Save the point?',
            'شرایط فعلی برآورده نشده‌اند. نقطه ذخیره شود؟',
          ),
        )}
      </LayerTitle>
      <Box sx={{ ...columns, py: 1, bgcolor: colors.surfaceHighest, fontWeight: 600 }}>
        <span>{t(tr('Condition', 'شرط'))}</span>
        <Box component="span" sx={{ textAlign: 'center' }}>
          {t(tr('Real time', 'لحظه‌ای'))}
        </Box>
      </Box>
      {gates.map((gate) => (
        <GateRow key={gate.label} gate={gate} />
      ))}
      {!mayStore && (
        <Typography variant="body2" sx={{ px: 2.5, pt: 1.5, pb: 0.5 }}>
          {t(
            tr(
              'Storing outside these limits is switched off in the collection settings.',
              'ذخیره خارج از این محدوده‌ها در تنظیمات برداشت غیرفعال است.',
            ),
          )}
        </Typography>
      )}
      <Box sx={{ display: 'flex', justifyContent: 'flex-end', gap: 1, p: 2 }}>
        <Button onClick={() => close(false)}>
          {t(mayStore ? tr('Cancel', 'انصراف') : tr('Close', 'بستن'))}
        </Button>
        {mayStore && (
          <Button variant="contained" onClick={() => close(true)}>
            {t(tr('OK', 'تأیید'))}
          </Button>
        )}
      </Box>
    </Box>
  )
}

/**
 * Label and status sit in bdi elements, so text of one direction does not reorder what stands
 * around it in the other.
 */
function GateRow({ gate: { label, status, passed } }: { gate: ToleranceCheckItem }) {
  const t = useText()
  // The verdict is given by shape, by colour and by the icon's title, so it does not rest on
  // colour alone.
  const Mark = passed ? CheckCircle : Cancel
  const color = passed ? '#4CAF50' : '#F44336'
  return (
    <Box sx={{ ...columns, py: 1.25, borderTop: 1, borderColor: 'divider' }}>
      <bdi>{label}</bdi>
      <Box component="bdi" sx={{ textAlign: 'center', fontWeight: 600, color }}>
        {status}
      </Box>
      <Mark
        titleAccess={t(passed ? tr('met', 'برآورده') : tr('not met', 'برآورده نشده'))}
        sx={{ fontSize: 20, color }}
      />
    </Box>
  )
}
