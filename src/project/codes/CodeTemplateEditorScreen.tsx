/*
 * Lists the quick codes of one template under a tab for each kind of feature. The template is read
 * from `codeTemplates` through `useNotified`, so renaming, deleting and saving only change the
 * store, and the screen redraws from there. The chosen tab is the only local state: it filters the
 * list, picks the words and icon of the empty state, and is the kind that a new code starts with.
 */
import Add from '@mui/icons-material/Add'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import DriveFileRenameOutline from '@mui/icons-material/DriveFileRenameOutline'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { showConfirmDialog, showTextInputDialog } from '../../app/dialogs.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { VirtualList } from '../../app/ui/VirtualList.tsx'
import { CodeColorSwatch, codeKindLooks } from './codeLook.tsx'
import {
  type CodeTemplateEntry,
  type CodeTemplateEntryKind,
  codeKinds,
  codeTemplates,
  removeCodeTemplateEntry,
  renameCodeTemplate,
  templateDisplayName,
} from './codeTemplates.ts'

/**
 * The tabs have their own short names; the other words and icons for a kind come from
 * `codeKindLooks`. A kind added to `codeKinds` needs an entry here as well.
 */
const tabNames = {
  point: tr('POINT', 'نقطه'),
  line: tr('LINE', 'خط'),
  polygon: tr('POLYGON', 'چندضلعی'),
}

/** The quick codes of one template, by kind of feature. */
export default function CodeTemplateEditorScreen({ args: { id } }: ScreenProps<{ id: string }>) {
  const t = useText()
  // Looked up by id on each reading instead of being passed in, so the screen shows the stored
  // state. It is undefined when the id is not, or no longer, in the store.
  const template = useNotified(codeTemplates, () => codeTemplates.find(id))
  const [kind, setKind] = useState<CodeTemplateEntryKind>('point')

  // Has to stay below the hooks: React needs the same hooks in the same order on each render, also
  // when the template disappears while the screen is open.
  if (!template) {
    return (
      <Screen title={tr('Detail', 'جزئیات')}>
        <EmptyState title={tr('Template not found', 'قالب یافت نشد')} />
      </Screen>
    )
  }

  async function rename(): Promise<void> {
    // Starts from the stored name, whereas the screen's title uses `templateDisplayName`. The `?.`
    // is there because the check above does not narrow `template` inside a function that runs
    // later.
    const name = await showTextInputDialog({
      title: tr('Rename template', 'تغییر نام قالب'),
      hint: tr('Template name', 'نام قالب'),
      initial: template?.name,
      confirm: tr('Save', 'ذخیره'),
    })
    // Undefined means cancelled. Any other answer is passed on, an empty text too.
    if (name !== undefined) await renameCodeTemplate(id, name)
  }

  // The entry's id is renamed on the way in, so that `id` still means the template; the removal
  // needs both.
  async function deleteCode({ id: entryId, code }: CodeTemplateEntry): Promise<void> {
    const confirmed = await showConfirmDialog({
      title: tr('Delete code?', 'حذف کد؟'),
      text: tr(`"${code}" will be removed from this template.`, `«${code}» از این قالب حذف خواهد شد.`),
      confirm: tr('Delete', 'حذف'),
      danger: true,
    })
    if (confirmed) await removeCodeTemplateEntry(id, entryId)
  }

  // Without an entry the code screen makes a new one of the kind whose tab is open.
  async function open(entry?: CodeTemplateEntry): Promise<void> {
    const savedKind = await openScreen('codeEntry', { templateId: id, entry, kind })
    // The tab follows the saved code. Someone who starts on the point tab but changes the type to
    // line lands on the line tab, where the new code is; otherwise it would seem to have vanished.
    // Leaving without saving answers nothing and keeps the tab.
    if (savedKind) setKind(savedKind)
  }

  // Filtered afresh on each render, so a code whose type was changed moves to its other tab by
  // itself.
  const entries = template.entries.filter(({ type }) => type === kind)
  const { word, icon } = codeKindLooks[kind]

  return (
    <Screen
      fill
      title={templateDisplayName(template)}
      actions={
        <IconAction
          icon={DriveFileRenameOutline}
          label={tr('Rename template', 'تغییر نام قالب')}
          onClick={() => void rename()}
        />
      }
      footer={
        <ActionBar>
          <MainActionButton icon={Add} label={tr('Add code', 'افزودن کد')} onClick={() => void open()} />
        </ActionBar>
      }
    >
      <Tabs
        variant="fullWidth"
        value={kind}
        onChange={(_event, next: CodeTemplateEntryKind) => setKind(next)}
        sx={{ flex: 'none', bgcolor: 'background.paper', borderBottom: 1, borderColor: 'divider' }}
      >
        {codeKinds.map((each) => {
          const { icon: Icon } = codeKindLooks[each]
          return (
            <Tab
              key={each}
              value={each}
              label={t(tabNames[each])}
              icon={<Icon aria-hidden />}
              iconPosition="start"
              sx={{ minHeight: 52 }}
            />
          )
        })}
      </Tabs>
      {entries.length > 0 ? (
        <>
          <Box sx={{ ...row, minHeight: 36, bgcolor: 'background.default', color: 'text.secondary' }}>
            <Typography variant="body2" sx={{ flex: 3 }}>
              {t(tr('Code', 'کد'))}
            </Typography>
            <Typography variant="body2" sx={{ flex: 5 }}>
              {t(tr('Description', 'توضیحات'))}
            </Typography>
            <Typography variant="body2">{t(tr('Color', 'رنگ'))}</Typography>
            <Box sx={{ width: 48 }} />
          </Box>
          <VirtualList
            label={codeKindLooks[kind].plural}
            items={entries}
            rowHeight={56}
            keyOf={(entry) => entry.id}
            renderRow={(entry) => (
              <CodeRow
                entry={entry}
                onEdit={() => void open(entry)}
                onDelete={() => void deleteCode(entry)}
              />
            )}
          />
        </>
      ) : (
        <EmptyState
          icon={icon}
          title={joinTexts(tr('No ', 'هنوز کد '), word, tr(' codes yet', ' وجود ندارد'))}
          text={joinTexts(
            tr('Tap the button below to add your first ', 'برای افزودن اولین کد '),
            word,
            tr(' code.', '، دکمه زیر را بزنید.'),
          )}
        />
      )}
    </Screen>
  )
}

/**
 * Shared by the heading and the code rows so that their columns line up. Both split the free width
 * 3 to 5 between code and description, and the heading ends with an empty box 48 wide where the
 * rows have their delete button. Change these together.
 */
const row = { display: 'flex', alignItems: 'center', gap: 1, pl: 1.75, pr: 0.5 }

/**
 * One line of the list. Its minimum height of 56 matches the `rowHeight` given to `VirtualList`,
 * and the texts do not wrap, so that a long description cannot make the row taller. Edit and
 * delete are buttons side by side, not nested, so a tap on delete does not open the editor as
 * well. `bdi` keeps a code's own writing direction from disturbing the text around it.
 */
function CodeRow({
  entry,
  onEdit,
  onDelete,
}: {
  entry: CodeTemplateEntry
  onEdit: () => void
  onDelete: () => void
}) {
  return (
    <Box sx={{ ...row, minHeight: 56, bgcolor: 'background.paper', borderBottom: 1, borderColor: 'divider' }}>
      <ButtonBase onClick={onEdit} sx={{ flex: 1, minWidth: 0, minHeight: 56, gap: 1, textAlign: 'start' }}>
        <Typography component="span" noWrap sx={{ flex: 3, fontWeight: 600 }}>
          <bdi>{entry.code || '—'}</bdi>
        </Typography>
        <Typography component="span" noWrap color="textSecondary" sx={{ flex: 5 }}>
          <bdi>{entry.description || '—'}</bdi>
        </Typography>
        <CodeColorSwatch color={entry.color} />
      </ButtonBase>
      <IconAction
        icon={DeleteOutlined}
        label={joinTexts(tr('Delete ', 'حذف '), entry.code)}
        onClick={onDelete}
      />
    </Box>
  )
}
