/*
 * Lists the code templates as cards and starts what can be done with them: create, import,
 * activate, edit, export and delete. The list and the active id come from `codeTemplates` through
 * `useNotified`, so the actions change the store and never touch the list here. Dialogs and file
 * handling lie in `codeTemplateDialogs`; this screen decides what follows their answer, such as
 * opening a new template or showing the summary of an export.
 */
import Add from '@mui/icons-material/Add'
import CheckCircle from '@mui/icons-material/CheckCircle'
import FileOpenOutlined from '@mui/icons-material/FileOpenOutlined'
import LabelOutlined from '@mui/icons-material/LabelOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { useRef } from 'react'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { pickFile } from '../../platform/fileExchange.ts'
import { showExportSummary } from '../export/ExportSummaryDialog.tsx'
import { codeKindLooks } from './codeLook.tsx'
import {
  confirmAndDeleteCodeTemplate,
  createCodeTemplate,
  exportCodeTemplate,
  importPickedTemplate,
} from './codeTemplateDialogs.ts'
import {
  type CodeTemplate,
  codeKinds,
  codeTemplates,
  setActiveCodeTemplate,
  templateDisplayName,
} from './codeTemplates.ts'

/** The sets of quick codes, one of them active. */
export default function CodeTemplatesScreen() {
  const t = useText()
  const templates = useNotified(codeTemplates, () => codeTemplates.records)
  // Read apart from the records, as activating another template may change this id alone. Each
  // card gets its mark by comparing ids, so when no template has this id none is marked.
  const activeId = useNotified(codeTemplates, () => codeTemplates.activeId)
  // True while the file picker is open. A ref and not state, because a second tap must see the
  // change at once, without waiting for a render, and nothing on the screen depends on it.
  const picking = useRef(false)

  const open = ({ id }: CodeTemplate) => void openScreen('codeTemplateEditor', { id })

  async function createTemplate(): Promise<void> {
    const template = await createCodeTemplate()
    // A new template has no use until it has codes, so it is opened right away; nothing opens when
    // the dialog answers none.
    if (template) open(template)
  }

  // Shared by the action at the top and the button of the empty state, so the guard covers both.
  async function importTemplate(): Promise<void> {
    if (picking.current) return
    picking.current = true
    // Stays undefined when the picker fails or the user picks nothing; in both cases nothing is
    // imported, but only a failure shows a message.
    let file: File | undefined
    try {
      file = await pickFile('.json,application/json')
    } catch (error) {
      const reason = failureReason(error)
      showMessage(tr(`File picker failed: ${reason}`, `انتخابگر فایل با خطا مواجه شد: ${reason}`), {
        kind: 'error',
      })
    }
    // Reached after success and failure alike, as the catch above does not throw again; left at
    // true, it would block each later import. It is reset before the import itself, so the guard
    // covers the picker only.
    picking.current = false
    if (file) await importPickedTemplate(file)
  }

  async function exportTemplate(template: CodeTemplate): Promise<void> {
    const exported = await exportCodeTemplate(template)
    // Without a result there is no file to show, so no summary appears.
    if (!exported) return
    const { subject, text } = exported.file
    // The subject serves twice, as the title of the summary and, with the text, as the third
    // part's wording for sharing.
    await showExportSummary(
      { title: subject, rows: [], files: [exported.path], notes: [] },
      { subject, text },
    )
  }

  // Opened from the card's last button. The sheet answers the `value` of the tapped option, and
  // undefined when it is dismissed; then none of the four tests below holds and nothing happens.
  async function showMenu(template: CodeTemplate): Promise<void> {
    // Leaves "Set as active" out of the menu for the template that already is: it gets three
    // options, the others four. `as const` on that option keeps its value a literal type, so that
    // the comparisons below are checked.
    const isActive = template.id === activeId
    const chosen = await showOptionPickerSheet({
      title: templateDisplayName(template),
      options: [
        ...(isActive ? [] : [{ value: 'active', label: tr('Set as active', 'فعال‌سازی') } as const]),
        { value: 'edit', label: tr('Manage codes', 'مدیریت کدها') },
        { value: 'export', label: tr('Export / Share', 'خروجی / اشتراک‌گذاری') },
        { value: 'delete', label: tr('Delete', 'حذف') },
      ],
    })
    if (chosen === 'active') await setActiveCodeTemplate(template.id)
    if (chosen === 'edit') open(template)
    if (chosen === 'export') await exportTemplate(template)
    if (chosen === 'delete') await confirmAndDeleteCodeTemplate(template)
  }

  return (
    <Screen
      title={tr('Quick Code', 'کد سریع')}
      actions={
        <IconAction
          icon={FileOpenOutlined}
          label={tr('Import', 'ورود داده')}
          onClick={() => void importTemplate()}
        />
      }
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('New template', 'قالب جدید')}
            onClick={() => void createTemplate()}
          />
        </ActionBar>
      }
    >
      {templates.length > 0 ? (
        <>
          <Typography variant="body2" color="textSecondary" sx={{ px: 0.5 }}>
            {t(
              tr(
                'Templates group codes used in the field. Tap a template to manage its point, line and polygon codes.',
                'قالب‌ها کدهای مورد استفاده در میدان را گروه‌بندی می‌کنند. برای مدیریت کدهای نقطه، خط و چندضلعی روی قالب ضربه بزنید.',
              ),
            )}
          </Typography>
          {templates.map((template) => (
            <CodeTemplateCard
              key={template.id}
              template={template}
              isActive={template.id === activeId}
              onOpen={() => open(template)}
              onActivate={() => void setActiveCodeTemplate(template.id)}
              onMore={() => void showMenu(template)}
            />
          ))}
        </>
      ) : (
        <EmptyState
          icon={LabelOutlined}
          title={tr('No templates yet', 'هنوز قالبی وجود ندارد')}
          text={tr(
            'Templates group reusable point, line and polygon codes so you can pick them quickly while surveying.',
            'قالب‌ها کدهای قابل استفاده مجدد نقطه، خط و چندضلعی را گروه‌بندی می‌کنند تا هنگام برداشت سریع انتخابشان کنید.',
          )}
          action={
            <Button startIcon={<FileOpenOutlined />} onClick={() => void importTemplate()}>
              {t(tr('Import from file', 'ورود از فایل'))}
            </Button>
          }
        />
      )}
    </Screen>
  )
}

/**
 * One template with three separate buttons in a row: the circle activates it, the middle opens its
 * codes and the dots open the menu. They are siblings, since a button must not lie inside another,
 * and so a tap on one does not set off the next. The card only reports taps; what they do is up to
 * the screen.
 */
function CodeTemplateCard({
  template,
  isActive,
  onOpen,
  onActivate,
  onMore,
}: {
  template: CodeTemplate
  isActive: boolean
  onOpen: () => void
  onActivate: () => void
  onMore: () => void
}) {
  const t = useText()
  // Also part of the labels of the two icon buttons, so that a screen reader can tell the buttons
  // of one card from those of another.
  const name = templateDisplayName(template)
  const tapToManage = tr('Tap to manage codes', 'برای مدیریت کدها ضربه بزنید')
  return (
    <ActiveCard isActive={isActive}>
      <IconAction
        icon={isActive ? CheckCircle : RadioButtonUnchecked}
        color={isActive ? 'primary' : 'inherit'}
        label={joinTexts(tr('Set as active', 'فعال‌سازی'), ': ', name)}
        selected={isActive}
        onClick={onActivate}
      />
      <ButtonBase
        onClick={onOpen}
        sx={{ flex: 1, minWidth: 0, py: 1.5, px: 0.5, justifyContent: 'flex-start', textAlign: 'start' }}
      >
        <Box sx={{ display: 'grid', gap: 0.75, minWidth: 0 }}>
          <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
            <Typography component="span" variant="subtitle1" sx={{ overflowWrap: 'anywhere' }}>
              <bdi>{name}</bdi>
            </Typography>
            {isActive && <Badge text={tr('ACTIVE', 'فعال')} color={colors.primary} />}
          </Box>
          <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
            {codeKinds.map((kind) => {
              // Counted for each kind, also when there are none: a template with two point codes
              // and one line code shows 2, 1 and 0.
              const count = template.entries.filter(({ type }) => type === kind).length
              const { icon, plural } = codeKindLooks[kind]
              return <Badge key={kind} icon={icon} text={joinTexts(plural, `  ${count}`)} />
            })}
          </Box>
          <Typography component="span" variant="body2" color="textSecondary">
            {t(isActive ? joinTexts(tapToManage, tr(' • Active template', ' • قالب فعال')) : tapToManage)}
          </Typography>
        </Box>
      </ButtonBase>
      <IconAction icon={MoreVert} label={joinTexts(tr('More', 'بیشتر'), ': ', name)} onClick={onMore} />
    </ActiveCard>
  )
}
