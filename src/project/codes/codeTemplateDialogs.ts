/*
 * Leads the user through creating, deleting, exporting and importing templates. Each action
 * settles its questions before it touches the template store or the disk, so backing out leaves
 * everything as it was. The import passes through the most stages: file extension, reading,
 * decoding, agreement and then storing, and a failure at one stage ends it with its own message.
 * Storing and decoding themselves are left to the two template modules.
 */
import { showConfirmDialog, showMessageDialog, showTextInputDialog } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { showMessage } from '../../app/messages.ts'
import { unsavedSettings } from '../../app/settings.ts'
import { readPickedFileAsText } from '../../app/textFiles.ts'
import { joinTexts, textNow, tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { ownFolderExportPath } from '../export/exportFiles.ts'
import {
  codeTemplateFile,
  importCodeTemplate,
  isTemplateNameTaken,
  readCodeTemplateFile,
  type TemplateFile,
} from './codeTemplateFiles.ts'
import {
  type CodeTemplate,
  type CodeTemplateEntryKind,
  codeTemplates,
  deleteCodeTemplate,
  newCodeTemplate,
  templateDisplayName,
} from './codeTemplates.ts'

/** The templates' actions with the questions that come before them and the messages after. */

/** Asks for a name and makes an empty template of it the active one. */
export async function createCodeTemplate(): Promise<CodeTemplate | undefined> {
  // The count serves as a suggestion: with two templates the field starts as "Template 3". A clash
  // with an existing name does no harm to the store, which finds templates by id.
  const number = codeTemplates.records.length + 1
  const name = await showTextInputDialog({
    title: tr('New template', 'قالب جدید'),
    help: tr(
      'Give the template a name. You can rename it later.',
      'برای قالب یک نام انتخاب کنید. بعداً می‌توانید آن را تغییر دهید.',
    ),
    hint: tr('Template name', 'نام قالب'),
    initial: textNow(tr(`Template ${number}`, `قالب ${number}`)),
    confirm: tr('Create', 'ایجاد'),
    check: (text) => (text === '' ? tr('Required', 'الزامی') : undefined),
  })
  // Undefined means that the user backed out, so no template is built or stored.
  if (name === undefined) return undefined
  const template = newCodeTemplate(name)
  // The `true` makes the new template active even though another one already is; the store's own
  // setting is `when-none`.
  await codeTemplates.upsert(template, true)
  return template
}

/**
 * The promise of a new default template is kept by `deleteCodeTemplate`, which never leaves the
 * list empty. The display name is used so that a template with a blank name can still be
 * recognised in the question.
 */
export async function confirmAndDeleteCodeTemplate(template: CodeTemplate): Promise<void> {
  const name = templateDisplayName(template)
  const confirmed = await showConfirmDialog({
    title: tr('Delete template?', 'حذف قالب؟'),
    text: tr(
      `"${name}" and all of its codes will be permanently removed. If this is the only template, a new default template will be created.`,
      `«${name}» و همهٔ کدهای آن برای همیشه حذف خواهند شد. اگر این تنها قالب باشد، یک قالب پیش‌فرض جدید ساخته می‌شود.`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  if (confirmed) await deleteCodeTemplate(template.id)
}

/** Writes a template as a file for other devices. */
export async function exportCodeTemplate(
  template: CodeTemplate,
): Promise<{ path: string; file: TemplateFile } | undefined> {
  // The file is built once and returned along with its path, so that the caller has the name, type
  // and share texts that belong to what was written.
  const file = codeTemplateFile(template)
  const path = ownFolderExportPath('quickcode_export', file.fileName)
  try {
    await callEngine('files', 'write', { path, content: file.content })
    return { path, file }
  } catch (error) {
    // The user is told here; the undefined result just tells the caller that there is no file to
    // go on with.
    const reason = failureReason(error)
    showMessage(tr(`Export failed: ${reason}`, `خروجی گرفتن ناموفق بود: ${reason}`), { kind: 'error' })
    return undefined
  }
}

/** Reads a template from a file that the user has chosen, and adds it when they agree. */
export async function importPickedTemplate(file: File): Promise<void> {
  // The name is compared in lower case, so "ROADS.JSON" passes. This looks at the extension alone;
  // the content is judged further down.
  if (!file.name.toLowerCase().endsWith('.json')) {
    await showMessageDialog({
      title: tr('Wrong file type', 'نوع فایل نادرست'),
      text: tr(
        `Please choose a .json file. You picked "${file.name}".`,
        `لطفاً یک فایل .json انتخاب کنید. شما «${file.name}» را انتخاب کردید.`,
      ),
    })
    return
  }
  let content: string
  // Reading and decoding have separate `try` blocks, so that an unreadable file is not reported as
  // an invalid template.
  try {
    content = await readPickedFileAsText(file)
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Could not read file: ${reason}`, `خواندن فایل ممکن نشد: ${reason}`), { kind: 'error' })
    return
  }
  let read: CodeTemplate
  try {
    // Throws on broken JSON, on a top level that is not an object and on a blank template name;
    // the reason is added to the dialog's text.
    read = readCodeTemplateFile(content)
  } catch (error) {
    await showMessageDialog({
      title: tr('Invalid template file', 'فایل قالب نامعتبر'),
      text: joinTexts(
        tr(
          'The selected file is not a valid Quick Code template.',
          'فایل انتخاب‌شده یک قالب کد سریع معتبر نیست.',
        ),
        `\n\n${failureReason(error)}`,
      ),
      kind: 'error',
    })
    return
  }
  // Decoding comes before the question because the question shows the name and the counts. Until
  // the user agrees, nothing has been stored.
  if (!(await confirmImport(read))) return
  // The name is taken from the stored template, not from the file: when "Roads" is taken, the
  // message says "Roads (2)".
  const { name, entries } = await importCodeTemplate(read)
  // With a full storage the template waits to be written, and the app's own notice says so.
  if (unsavedSettings.value > 0) return
  showMessage(
    tr(`Imported "${name}" — ${entries.length} code(s)`, `«${name}» وارد شد — ${entries.length} کد`),
    { kind: 'success' },
  )
}

/**
 * The three counts add up to all entries, because decoding turns an unknown kind into a point:
 * kinds "Line" and "area" are shown as one line and one point.
 */
function confirmImport(template: CodeTemplate): Promise<boolean> {
  const count = (kind: CodeTemplateEntryKind) => template.entries.filter(({ type }) => type === kind).length
  const [points, lines, polygons] = [count('point'), count('line'), count('polygon')]
  // This is the same test that `importCodeTemplate` uses to pick a name, so the wording agrees
  // with what the import then does.
  const isCopy = isTemplateNameTaken(template.name)
  return showConfirmDialog({
    title: tr('Import template?', 'ورود قالب؟'),
    text: joinTexts(
      `${templateDisplayName(template)}\n`,
      tr(
        `Points: ${points}    Lines: ${lines}    Polygons: ${polygons}`,
        `نقاط: ${points}    خطوط: ${lines}    چندضلعی‌ها: ${polygons}`,
      ),
      isCopy
        ? tr(
            '\n\nA template with this name already exists. It will be imported as a copy.',
            '\n\nقالبی با این نام از قبل وجود دارد. به‌صورت کپی وارد می‌شود.',
          )
        : '',
    ),
    confirm: isCopy ? tr('Import as copy', 'ورود به‌صورت کپی') : tr('Import', 'ورود داده'),
  })
}
