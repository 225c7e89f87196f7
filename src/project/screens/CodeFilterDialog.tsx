/*
 * Lets the user tick codes in a list and hands the chosen set back on submit. The ticks live in a
 * state of the dialog until then, so the caller's filter stays as it was while the user is still
 * choosing.
 */
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { tr } from '../../app/texts.ts'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'

/** Chooses the codes whose points are listed; none means all. */
export function CodeFilterDialog({
  codes,
  initial,
  close,
}: {
  codes: readonly string[]
  initial: ReadonlySet<string>
  /**
   * An empty set is a choice too and lifts the filter, so callers must tell it from a missing
   * argument.
   */
  close: (codes?: ReadonlySet<string>) => void
}) {
  const t = useText()
  const [chosen, setChosen] = useState(initial)

  function toggle(code: string): void {
    // Copied because the initial set belongs to the caller, and because React redraws only for a
    // new object.
    const next = new Set(chosen)
    // `delete` answers whether the code was in the set, so one call both removes a ticked code and
    // detects an unticked one.
    if (!next.delete(code)) next.add(code)
    setChosen(next)
  }

  return (
    <DialogFrame
      title={tr('Filter by code', 'فیلتر بر اساس کد')}
      onSubmit={() => close(chosen)}
      buttons={
        <>
          <Button onClick={() => setChosen(new Set())} sx={{ mr: 'auto' }}>
            {t(tr('Clear', 'پاک کردن'))}
          </Button>
          <DialogButtons close={close} ok={tr('Apply', 'اعمال')} />
        </>
      }
    >
      <Box sx={{ display: 'grid', maxHeight: '55vh', overflow: 'auto' }}>
        {codes.map((code) => (
          <FormControlLabel
            key={code}
            control={<Checkbox checked={chosen.has(code)} onChange={() => toggle(code)} />}
            label={<bdi>{code || t(tr('(no code)', '(بدون کد)'))}</bdi>}
            sx={{ minHeight: 48, m: 0 }}
          />
        ))}
        {codes.length === 0 && (
          <Typography color="textSecondary">
            {t(tr('No codes to filter.', 'کدی برای فیلتر وجود ندارد.'))}
          </Typography>
        )}
      </Box>
    </DialogFrame>
  )
}
