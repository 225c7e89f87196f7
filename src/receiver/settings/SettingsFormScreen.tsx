/*
 * Turns a form description into a working page with rows, problems and the buttons that fit the
 * form. Values are layered from the driver state, the values given at opening and the user's
 * edits. A row change lands in `change`, which either stores it or sends it straight away; both
 * ways of sending meet in `send`, whose result goes back to the rows through `showAtRows`. Saving
 * under a name runs apart from that and sends nothing.
 */
import TaskAlt from '@mui/icons-material/TaskAlt'
import Box from '@mui/material/Box'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { showTextInputDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton, SaveApplyActionBar } from '../../app/ui/actions.tsx'
import { Notice, SectionCard, SettingsHintText } from '../../app/ui/cards.tsx'
import { useDriverState } from '../status/useDriverState.tsx'
import { applyForm, type FormResult, saveConfiguration, showFormResult } from './applyForm.ts'
import { FormRow } from './FormRow.tsx'
import { ReceiverPage, useTakesSettings } from './ReceiverPage.tsx'
import {
  fieldOf,
  firstProblem,
  isSameValue,
  type RowProblem,
  rowsOf,
  type SavedConfiguration,
  type Section,
  type SettingLine,
  type SettingsForm,
} from './settingsForm.ts'

/**
 * Draws a `SettingsForm` and puts it to work. `start` are values that the way here has set, such as the datalink that
 * was tapped; `edited` is a saved configuration, whose values go before all that is known otherwise.
 */
export function SettingsFormScreen<V extends object, R extends SavedConfiguration>({
  form,
  start,
  edited: opened,
  close,
}: {
  form: SettingsForm<V, R>
  start?: Partial<V>
  edited?: R
  close: () => void
}) {
  const [edited, setEdited] = useState(opened)
  // Fixed at the first render: later changes of the props don't reach the form. The opened
  // configuration is spread last, so it wins over `start`.
  const [given] = useState<Partial<V>>(() => ({
    ...start,
    ...(opened && form.configurations?.fromRecord(opened)),
  }))
  const known = useDriverState(form.read)
  // Holds only what the user has changed here, by row key; a key that is present counts even if
  // its value equals the known one.
  const [touched, setTouched] = useState<Partial<V>>({})
  const [problems, setProblems] = useState<RowProblem[]>([])
  /** What the last try came to, when it did not succeed. */
  const [failure, setFailure] = useState<Text>()
  const [busy, setBusy] = useState(false)
  const ready = useTakesSettings(form.family, form.needs)
  const isOpen = useIsMounted()
  // Later spreads win. If the receiver tells 5, the saved configuration 7 and the user types 9,
  // the form holds 9; without the edit it holds 7, whatever the receiver reports meanwhile.
  const values: V = { ...known, ...given, ...touched }
  const latest = useRef(values)
  // Renewed on each render, so that code resuming after an await reads the values of the last
  // render and not those it started with.
  latest.current = values

  // An edit that was taken back doesn't count: from 5 to 7 and back to 5 is no change. A line
  // without a row is never a changed one.
  const isChanged = (row: string | undefined): boolean =>
    row !== undefined && row in touched && !isSameValue(fieldOf(touched, row), fieldOf(known, row))

  function change(changes: Partial<V>): void {
    if (form.sends === 'at once') return void sendAtOnce(changes)
    setTouched((before) => ({ ...before, ...changes }))
    // What kept the form from being sent may be solved by another row; what the receiver said stays true.
    setProblems((before) =>
      failure === undefined ? [] : before.filter(({ row }) => row === undefined || !(row in changes)),
    )
  }

  async function sendAtOnce(changes: Partial<V>): Promise<void> {
    // The change is not kept in `touched`. The full set of values is still built, since a command
    // may need more than the changed one.
    const wanted = { ...latest.current, ...changes }
    const lines = form.commands(wanted).filter(({ row }) => row !== undefined && row in changes)
    await send(wanted, lines)
  }

  async function apply(): Promise<void> {
    const lines = form.commands(values)
    // Forms that don't send by changes send all their lines, touched or not.
    if (form.sends !== 'changes') return send(values, lines)
    const changed = lines.filter(({ row }) => isChanged(row))
    if (changed.length > 0) return send(values, changed)
    // No command is due, but a touched row may still differ because it has no line of its own.
    // Only when none differs is there nothing to do.
    if (!Object.keys(touched).some(isChanged))
      return showMessage(tr('Nothing was changed', 'چیزی تغییر نکرده است'))
    // What stays in the app needs no receiver.
    await form.remember?.(values)
    showMessage(tr('Settings saved', 'تنظیمات ذخیره شد'), { kind: 'success' })
  }

  async function send(wanted: V, lines: SettingLine[]): Promise<void> {
    // One sending at a time from this page; a second request is dropped, not queued.
    if (busy) return
    setBusy(true)
    setProblems([])
    setFailure(undefined)
    const result = await applyForm(form, wanted, { edited, lines }).finally(() => isOpen() && setBusy(false))
    // The user declined the form's own confirmation, so there is nothing to report.
    if (!result) return
    // The sending outlives the page. Once it is closed there are no rows to mark, and the result
    // appears as a message or dialog instead.
    if (!isOpen()) return showFormResult(form, wanted, result)
    showAtRows(result)
    // The accepted edits are dropped so that the next comparison starts afresh and the rows follow
    // the receiver again.
    if (result.ok && form.sends === 'changes') setTouched({})
    if (result.ok && form.closesWhenDone) close()
  }

  function showAtRows({ ok, text, problems: found }: FormResult): void {
    // Rows can depend on the values, so they are taken from the latest ones and not from those
    // that were sent.
    const rows = rowsOf(form, latest.current)
    // What has no row on this page stands at its top.
    setProblems(
      found.map(({ row, text: said }) => ({
        row: rows.some(({ key }) => key === row) ? row : undefined,
        text: said,
      })),
    )
    setFailure(ok ? undefined : text)
    // A failure without a text of its own is announced by its first problem.
    const message = text ?? found[0]?.text
    if (message) showMessage(message, { kind: ok ? 'success' : 'error' })
  }

  async function save(): Promise<void> {
    const { configurations, savedText } = form
    if (savedText) {
      // Only an explicit false means failure; a form without `remember` passes as stored.
      const isStored = (await form.remember?.(values)) !== false
      showMessage(isStored ? savedText : notSavedText, { kind: isStored ? 'success' : 'error' })
    }
    if (!configurations) return
    // Checked before the name is asked for, so that invalid values are not saved as a
    // configuration.
    const problem = firstProblem(form, values)
    if (problem) return showAtRows({ ok: false, problems: [problem] })
    const name = await showTextInputDialog({
      title: tr('Save configuration', 'ذخیره پیکربندی'),
      initial: edited?.name ?? configurations.defaultName(values),
      hint: tr('Name', 'نام'),
    })
    // A cancelled dialog and an empty name both end here, before anything of the configuration is
    // written.
    if (!name) return
    await form.remember?.(values)
    // A configuration that was opened can get another name; one that was just saved is joined by a second one.
    const target = opened || edited?.name === name ? edited : undefined
    // With a target the record keeps its id and is replaced; without one it gets a new id. Saving
    // as "A" and then as "B" on a fresh form leaves two records.
    const saved = await saveConfiguration(configurations, values, name, target)
    // From now on this record is the origin of the values: its name is proposed next time, and
    // applying passes it along.
    if (saved) setEdited(saved)
    if (saved) showMessage(tr('Configuration saved', 'پیکربندی ذخیره شد'), { kind: 'success' })
    else showMessage(tr('The configuration could not be saved', 'پیکربندی ذخیره نشد'), { kind: 'error' })
  }

  // A form may put false or undefined in place of a section to leave it out.
  const sections = form
    .sections(values, { change })
    .filter((section) => section !== false && section !== undefined)
  const elsewhere = problems.filter(({ row }) => row === undefined)
  // What stays in the app can be changed without a receiver, and so can what is only saved.
  const disabled = busy || (!ready && form.sends !== 'all')
  return (
    <ReceiverPage
      title={form.title(values)}
      family={form.family}
      needs={form.needs}
      questions={form.questions?.(values)}
      footer={
        form.configurations || form.savedText ? (
          <SaveApplyActionBar
            saveLabel={tr('Save', 'ذخیره')}
            applyLabel={tr('Apply', 'اعمال')}
            busy={busy}
            onSave={() => void save()}
            onApply={() => void apply()}
          />
        ) : (
          form.sends !== 'at once' && (
            <ActionBar>
              <MainActionButton
                label={tr('Apply to device', 'اعمال روی دستگاه')}
                icon={TaskAlt}
                busy={busy}
                disabled={!ready}
                onClick={() => void apply()}
              />
            </ActionBar>
          )
        )
      }
    >
      {(failure || elsewhere.length > 0) && (
        <Notice kind="error" title={failure} text={elsewhereText(elsewhere)} />
      )}
      {sections.map((section, index) => (
        <FormSection key={section.title ? JSON.stringify(section.title) : index} section={section}>
          {section.rows?.map(
            (row, rowIndex) =>
              row && (
                <Box
                  key={row.key ?? rowIndex}
                  ref={row.key !== undefined && row.key === problems[0]?.row ? bringIntoView : undefined}
                >
                  <FormRow
                    row={row}
                    values={values}
                    problem={
                      problems.find((problem) => row.key !== undefined && problem.row === row.key)?.text
                    }
                    disabled={disabled}
                    onChange={change}
                  />
                </Box>
              ),
          )}
        </FormSection>
      ))}
    </ReceiverPage>
  )
}

/** What no row on the page stands for, each thing once. */
function elsewhereText(problems: RowProblem[]): Text | undefined {
  // Keeps the first of equal texts: A, B, A becomes "A · B".
  const texts = problems
    .map(({ text }) => text)
    .filter((text, index, all) => all.findIndex((other) => isSameValue(other, text)) === index)
  return texts.length === 0
    ? undefined
    : joinTexts(...texts.flatMap((text, index) => (index ? [' · ', text] : text)))
}

const notSavedText = tr('The settings could not be saved', 'تنظیمات ذخیره نشد')

/**
 * It must stay outside the component: React calls a ref again when its function changes, so an
 * inline one would scroll on every render. On removal the element is null.
 */
function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'center', behavior: 'smooth' })
}

/**
 * The children appear only if the section has rows. A note goes into the card with them, or below
 * the content when there is no card.
 */
function FormSection<V>({ section, children }: { section: Section<V>; children: ReactNode }) {
  const { title, note, notice, rows, content } = section
  return (
    <>
      {notice && <Notice {...notice} />}
      {rows && (
        <SectionCard title={title} note={note}>
          {children}
        </SectionCard>
      )}
      {content as ReactNode}
      {!rows && note && <SettingsHintText text={note as Text} />}
    </>
  )
}

function useIsMounted(): () => boolean {
  const mounted = useRef(true)
  useEffect(() => {
    // Set again here because React's strict mode runs the cleanup once and then the effect anew;
    // otherwise the page would count as closed.
    mounted.current = true
    return () => {
      mounted.current = false
    }
  }, [])
  // The function keeps its identity and reads the ref when called, so it gives the right answer
  // even after a long await.
  return useCallback(() => mounted.current, [])
}
