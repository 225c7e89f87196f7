/*
 * Shows the question before a disconnect and hands the choice back as a promise. The dialog keeps
 * the checkbox as local state and passes it on only when the user confirms; the caller does the
 * actual disconnecting.
 */
import BluetoothDisabled from '@mui/icons-material/BluetoothDisabled'
import PowerSettingsNew from '@mui/icons-material/PowerSettingsNew'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { openDialog } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'

/**
 * Exists only when the user confirmed. Cancel yields undefined instead, so a caller must test for
 * the answer itself and not just for powerOff, which is false after a plain disconnect too.
 */
interface Answer {
  powerOff: boolean
}

/** Asks whether to let the receiver go, and to switch it off where that is possible. */
export function askToDisconnect(supportsPowerOff: boolean): Promise<Answer | undefined> {
  // The close function given by openDialog settles the promise, with whatever the pressed button
  // passes to it.
  return openDialog<Answer>((close) => <DisconnectDialog supportsPowerOff={supportsPowerOff} close={close} />)
}

function DisconnectDialog({
  supportsPowerOff,
  close,
}: {
  supportsPowerOff: boolean
  close: (answer?: Answer) => void
}) {
  const t = useText()
  // Starts unticked. Where the receiver cannot be switched off the checkbox is not rendered, so
  // this stays false and the answer cannot ask for it. The confirming button changes its text with
  // it, so it names what will happen.
  const [powerOff, setPowerOff] = useState(false)
  return (
    <Box sx={{ p: 2.5, display: 'grid', gap: 2, textAlign: 'center' }}>
      <BluetoothDisabled aria-hidden color="primary" sx={{ mx: 'auto', fontSize: 36 }} />
      <LayerTitle>{t(tr('Disconnect device?', 'قطع اتصال دستگاه؟'))}</LayerTitle>
      <Typography>
        {t(
          tr(
            'Are you sure you want to disconnect from the device?',
            'آیا مطمئن هستید که می‌خواهید اتصال دستگاه را قطع کنید؟',
          ),
        )}
      </Typography>
      {supportsPowerOff && (
        <FormControlLabel
          control={<Checkbox checked={powerOff} onChange={(event) => setPowerOff(event.target.checked)} />}
          label={t(tr('Power off device', 'خاموش کردن دستگاه'))}
          sx={{ minHeight: 48 }}
        />
      )}
      <Button
        variant="contained"
        color="error"
        startIcon={<PowerSettingsNew />}
        onClick={() => close({ powerOff })}
        sx={{ minHeight: 52 }}
      >
        {t(powerOff ? tr('Power off & disconnect', 'خاموش کردن و قطع اتصال') : tr('Disconnect', 'قطع اتصال'))}
      </Button>
      <Button variant="outlined" onClick={() => close()} sx={{ minHeight: 52 }}>
        {t(tr('Cancel', 'انصراف'))}
      </Button>
    </Box>
  )
}
