/*
 * Shows one saved configuration as a card with its values in two columns and a menu beside them.
 * The card changes nothing itself: a tap on the body or a choice in the menu ends in a callback of
 * the parent, except for the details, which it shows in a dialog of its own. Deletion goes through
 * a confirmation before the parent hears of it.
 */
import CheckCircle from '@mui/icons-material/CheckCircle'
import MoreVert from '@mui/icons-material/MoreVert'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { showConfirmDialog, showMessageDialog, showOptionPickerSheet } from '../../app/dialogs.ts'
import { joinTexts, type Text, textNow, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { IconAction } from '../../app/ui/Screen.tsx'

/** A configuration that was saved under a name: what it sets, and what can be done with it. */
export function SavedConfigurationCard({
  name,
  isCurrent,
  rows,
  disabled,
  onTap,
  onApply,
  onEdit,
  onDelete,
}: {
  name: string
  /** The receiver has accepted it last. */
  isCurrent: boolean
  /**
   * Labels serve as React keys within a column, so they have to differ there. An empty value is
   * drawn as a dash.
   */
  rows: [label: Text, value: Text][]
  /** Nothing can be applied just now. */
  disabled?: boolean
  /**
   * Without it the body is a plain `div` that takes no taps; the menu works all the same.
   */
  onTap?: () => void
  onApply: () => void
  onEdit?: () => void
  onDelete: () => void
}) {
  const t = useText()
  // Rounded up so that the left column takes the odd row: of 5 rows, 3 stand left and 2 right.
  // Reading order runs down the first column, then down the second.
  const half = Math.ceil(rows.length / 2)

  // Each option's value is a key of `actions`, so a new entry needs both an action and an option.
  // `disabled` blocks only Apply; editing, details and deletion stay open.
  async function showMenu(): Promise<void> {
    const actions = {
      apply: onApply,
      edit: onEdit,
      // The dialog gets one finished string, so each label and value is put into the current
      // language here, one row per line.
      details: () =>
        void showMessageDialog({
          title: name,
          text: rows
            .map(([label, value]) => textNow(joinTexts(label, ': ', textNow(value) || '—')))
            .join('\n'),
        }),
      // `onDelete` runs only after a yes; any other answer leaves the configuration alone.
      delete: async () => {
        if (await confirmDelete(name)) onDelete()
      },
    }
    const chosen = await showOptionPickerSheet<keyof typeof actions>({
      title: name,
      options: [
        { value: 'apply', label: tr('Apply', 'اعمال'), disabled },
        ...(onEdit ? [{ value: 'edit' as const, label: tr('Edit', 'ویرایش') }] : []),
        { value: 'details', label: tr('Details', 'جزئیات') },
        { value: 'delete', label: tr('Delete', 'حذف') },
      ],
    })
    // Nothing is chosen when the sheet is dismissed. The optional call is needed because `edit` is
    // undefined when the parent gave no `onEdit`.
    if (chosen) await actions[chosen]?.()
  }

  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden', display: 'flex' }}>
      <ButtonBase
        component={onTap ? 'button' : 'div'}
        disabled={!onTap}
        onClick={onTap}
        sx={{ flex: 1, minWidth: 0, display: 'block', p: 1.75, pe: 0, textAlign: 'start' }}
      >
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
          <Typography variant="subtitle1" component="span" sx={{ overflowWrap: 'anywhere' }}>
            <bdi>{name}</bdi>
          </Typography>
          {isCurrent && (
            <CheckCircle color="primary" titleAccess={t(tr('Current', 'فعلی'))} sx={{ fontSize: 20 }} />
          )}
        </Box>
        <Box sx={{ display: 'grid', gridTemplateColumns: '1fr 1fr', columnGap: 1.5, mt: 0.5 }}>
          {[rows.slice(0, half), rows.slice(half)].map((column, index) => (
            <Box key={index} sx={{ minWidth: 0 }}>
              {column.map(([label, value]) => (
                <Typography
                  key={t(label)}
                  variant="body2"
                  color="textSecondary"
                  sx={{ overflowWrap: 'anywhere' }}
                >
                  {t(label)}: <bdi>{t(value) || '—'}</bdi>
                </Typography>
              ))}
            </Box>
          ))}
        </Box>
      </ButtonBase>
      <Box sx={{ alignSelf: 'center' }}>
        <IconAction
          icon={MoreVert}
          label={tr(`More for ${name}`, `گزینه‌های ${name}`)}
          onClick={() => void showMenu()}
        />
      </Box>
    </Paper>
  )
}

/**
 * In the Persian text the name sits between U+2068 and U+2069, which let it take its own direction
 * without disturbing the quotes and the question mark.
 */
function confirmDelete(name: string): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Delete configuration', 'حذف پیکربندی'),
    text: tr(`Delete "${name}"?`, `«\u2068${name}\u2069» حذف شود؟`),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
}
