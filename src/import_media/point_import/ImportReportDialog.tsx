/*
 * Shows the outcome of an import in a dialog that stays until it's closed: an icon for success or
 * failure, the warnings, the counts, the notes and a scrolling list of issues. It only displays
 * the result it's given, and showImportReportDialog resolves once the dialog is gone, so a caller
 * can wait for the user.
 */
import CheckCircle from '@mui/icons-material/CheckCircle'
import WarningAmber from '@mui/icons-material/WarningAmber'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { openDialog } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import type { PointImportResult } from './importFlows.ts'

/** To be shown after every import, also of points that come from an instrument. */
export async function showImportReportDialog(result: PointImportResult): Promise<void> {
  // The extra arrow function drops the click event, which the button would otherwise pass on to
  // close as the dialog's answer.
  await openDialog((close) => <ImportReportDialog result={result} close={() => close()} />)
}

function ImportReportDialog({ result, close }: { result: PointImportResult; close: () => void }) {
  const t = useText()
  // Warnings, notes and messages are translatable texts, so they go through t or a component that
  // takes such texts when they're drawn. messageCount is the full number of issues, and messages
  // may hold just part of them.
  const { importedCount, skippedCount, messages, messageCount, notes, warnings } = result
  // One imported point is enough for the success icon, even if others were skipped.
  const Icon = importedCount > 0 ? CheckCircle : WarningAmber
  // With 120 issues counted and 50 handed over, this is 70 and the list ends with "… and 70 more".
  // At 0 that line is left out.
  const hidden = messageCount - messages.length
  return (
    <Box sx={{ p: 2.5, display: 'grid', gap: 2 }}>
      <Box sx={{ display: 'grid', justifyItems: 'center', gap: 1, textAlign: 'center' }}>
        <Icon aria-hidden color={importedCount > 0 ? 'success' : 'error'} sx={{ fontSize: 56 }} />
        <LayerTitle>{t(tr('Import complete', 'ورود داده کامل شد'))}</LayerTitle>
      </Box>
      {warnings.map((warning, index) => (
        <Notice key={index} kind="warning" text={warning} />
      ))}
      <SectionCard>
        <ValueRow title={tr('Imported', 'واردشده')} value={pointCount(importedCount)} />
        {skippedCount > 0 && <ValueRow title={tr('Skipped', 'ردشده')} value={String(skippedCount)} />}
      </SectionCard>
      {notes.length > 0 && (
        <Typography variant="body2" color="textSecondary" sx={{ whiteSpace: 'pre-line' }}>
          {notes.map(t).join('\n')}
        </Typography>
      )}
      {messages.length > 0 && (
        <Box>
          <Typography sx={{ fontWeight: 700 }}>{t(tr('Issues:', 'مشکلات:'))}</Typography>
          <Typography
            variant="body2"
            tabIndex={0}
            sx={{ maxHeight: 160, overflow: 'auto', whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}
          >
            {messages.map(t).join('\n')}
            {hidden > 0 && `\n${t(tr(`… and ${hidden} more`, `… و ${hidden} مورد دیگر`))}`}
          </Typography>
        </Box>
      )}
      <Button variant="contained" onClick={close} sx={{ minHeight: 50 }}>
        {t(tr('OK', 'تأیید'))}
      </Button>
    </Box>
  )
}

function pointCount(count: number): Text {
  // Only English needs a singular form here; the Persian noun stays the same after a number.
  return tr(count === 1 ? '1 point' : `${count} points`, `${count} نقطه`)
}
