/*
 * Lets the user tick the columns of a custom export, starting from the choice saved last time. The
 * ticks live in a set of column keys held by the screen, and nothing is saved until the export
 * button is pressed. Cancelling closes without keys, which the caller takes as giving up.
 */
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Checkbox from '@mui/material/Checkbox'
import { useState } from 'react'
import { showMessageDialog } from '../../app/dialogs.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { exportColumnCatalogue, readCustomExportFields, saveCustomExportFields } from './exportColumns.ts'

const total = exportColumnCatalogue.length

/** Chooses the columns of an export one by one; closes with their keys. */
export default function ExportFieldsScreen({ close }: ScreenProps<void, string[]>) {
  const t = useText()
  // Given as a function so that the saved fields are read once, when the screen opens, and not on
  // each render.
  const [selected, setSelected] = useState<ReadonlySet<string>>(() => new Set(readCustomExportFields()))
  // Comparing sizes is enough as long as the set holds catalogue keys only. It decides whether the
  // top button clears or selects everything.
  const isFull = selected.size === total

  function toggle(key: string): void {
    // A copy is needed: React skips the update when it is handed the same set again.
    const next = new Set(selected)
    // `delete` returns false when the key was not there, and only then is it added. With x and y
    // ticked, toggling y leaves x, and toggling it again brings y back.
    if (!next.delete(key)) next.add(key)
    setSelected(next)
  }

  async function finish(): Promise<void> {
    if (selected.size > 0) {
      // Saving comes first, and the screen closes with what it returns. The set itself would give
      // the keys in the order of ticking.
      close(await saveCustomExportFields(selected))
      return
    }
    // With nothing ticked the screen stays open behind the message, so the user can go on
    // choosing.
    await showMessageDialog({
      title: tr('No columns selected', 'ستونی انتخاب نشده'),
      text: tr('Tick at least one field to export.', 'برای خروجی گرفتن دست‌کم یک فیلد را انتخاب کنید.'),
    })
  }

  return (
    <Screen
      title={tr('Select fields', 'انتخاب فیلدها')}
      subtitle={tr(`${selected.size} of ${total} selected`, `${selected.size} از ${total} انتخاب شد`)}
      actions={
        <Button
          color="inherit"
          onClick={() => setSelected(new Set(isFull ? [] : exportColumnCatalogue.map(({ key }) => key)))}
        >
          {t(isFull ? tr('Clear all', 'پاک کردن همه') : tr('Select all', 'انتخاب همه'))}
        </Button>
      }
      footer={
        <ActionBar>
          <Button variant="outlined" onClick={() => close()} sx={{ flex: 'none' }}>
            {t(tr('Cancel', 'انصراف'))}
          </Button>
          <MainActionButton
            icon={FileDownloadOutlined}
            label={tr('Export', 'خروجی داده')}
            onClick={() => void finish()}
          />
        </ActionBar>
      }
    >
      <SectionCard>
        {exportColumnCatalogue.map(({ key, header }) => (
          <Box
            key={key}
            component="label"
            sx={{ display: 'flex', alignItems: 'center', minHeight: 52, pl: 1.75, pr: 0.5 }}
          >
            <Box sx={{ flex: 1, fontWeight: 600 }}>
              <bdi>{header}</bdi>
            </Box>
            <Checkbox checked={selected.has(key)} onChange={() => toggle(key)} />
          </Box>
        ))}
      </SectionCard>
    </Screen>
  )
}
