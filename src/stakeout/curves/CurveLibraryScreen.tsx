/*
 * Lists the curves held in curveLibrary and starts what can be done with them: staking, editing,
 * deleting, adding, and exchanging the whole library as CSV text. The list follows the shared
 * library value, so deleting and importing work on the library and keep no copy of it here. A row
 * leads to staking only if its definition passes validation and a plane projection exists at the
 * moment of the tap. Deleting and importing both wait for the library to report whether it was
 * written, and share one message for a failed write.
 */
import Add from '@mui/icons-material/Add'
import DeleteOutlineOutlined from '@mui/icons-material/DeleteOutlineOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import ErrorOutline from '@mui/icons-material/ErrorOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import Moving from '@mui/icons-material/Moving'
import Tune from '@mui/icons-material/Tune'
import Box from '@mui/material/Box'
import Checkbox from '@mui/material/Checkbox'
import FormControlLabel from '@mui/material/FormControlLabel'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { copyText } from '../../app/copyText.ts'
import { showConfirmDialog, showOptionPickerSheet } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openDialog, openScreen } from '../../app/navigation.ts'
import { joinTexts, ltrText, type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { type CurveDefinition, validateCurveDefinition } from './curveDefinition.ts'
import { computeAlignmentCurve } from './curveLayout.ts'
import { curveLibrary, curveLibraryToCsv, deleteCurve, importCurveLibraryCsv } from './curveLibrary.ts'
import { formatChainage } from './curvePegs.ts'
import { curvePlaneProjection, isCurveTiePointInForce, setCurveTiePoint } from './curvePlane.ts'
import { curveElementTypeLabels, needsTiePoint } from './curveTexts.ts'

/** The road curves of the surveyor, and the way to stake them out. */
export default function CurveLibraryScreen() {
  const curves = useValue(curveLibrary)
  return (
    <Screen
      title={tr('Spirals Database', 'پایگاه قوس‌ها')}
      actions={
        <>
          <IconAction
            icon={Tune}
            label={tr('Spiral Stakeout Settings', 'تنظیمات پیاده‌سازی قوس')}
            onClick={() => void openScreen('curveStakeSettings')}
          />
          <IconAction icon={MoreVert} label={tr('More', 'بیشتر')} onClick={() => void showMore()} />
        </>
      }
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('New Curve', 'قوس جدید')}
            onClick={() => void openScreen('curveEditor', {})}
          />
        </ActionBar>
      }
    >
      {curves.length === 0 ? (
        <EmptyState
          icon={Moving}
          title={tr(
            'No curves defined yet. Add one to start staking out.',
            'هنوز قوسی تعریف نشده است. برای شروع یکی اضافه کنید.',
          )}
        />
      ) : (
        <SectionCard>
          {curves.map((curve, index) => (
            <CurveRow key={index} curve={curve} />
          ))}
        </SectionCard>
      )}
    </Screen>
  )
}

/**
 * Validation runs on each render and decides three things together: the icon, the subtitle and
 * whether the row can be tapped. Editing and deleting stay available for a curve with a problem,
 * so that it can be corrected or removed. The row has no React state of its own, which is why the
 * list can key rows by index even though a deletion shifts the later ones.
 */
function CurveRow({ curve }: { curve: CurveDefinition }) {
  const problem = validateCurveDefinition(curve)
  // An empty name becomes a dash here once, so the row, the confirmation and the button labels all
  // have something to show.
  const name = curve.name || '—'

  async function remove(): Promise<void> {
    const isSure = await showConfirmDialog({
      title: tr(`Delete "${name}"?`, `حذف «${name}»؟`),
      confirm: tr('Delete', 'حذف'),
      danger: true,
    })
    // Cancelling ends here without a message. The failure message appears only when deletion was
    // confirmed and deleteCurve gave a falsy result.
    if (isSure && !(await deleteCurve(curve))) tellNotSaved()
  }

  // The projection is looked up at the tap and not at render, so a tie point set meanwhile counts.
  // Without a projection the curve cannot be placed on the map, and the user is told what is
  // needed instead of being led to a screen that could show just the same notice.
  function stake(): void {
    if (curvePlaneProjection()) void openScreen('curveStakeout', { curve })
    else showMessage(needsTiePoint, { durationMs: 8000 })
  }

  return (
    <Box sx={{ display: 'flex', alignItems: 'center' }}>
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <ValueRow
          icon={problem ? ErrorOutline : Moving}
          title={name}
          subtitle={problem ?? summaryOf(curve)}
          onClick={problem ? undefined : stake}
        />
      </Box>
      <IconAction
        icon={EditOutlined}
        label={tr(`Edit ${name}`, `ویرایش ${name}`)}
        color="primary"
        onClick={() => void openScreen('curveEditor', { curve })}
      />
      <IconAction
        icon={DeleteOutlineOutlined}
        label={tr(`Delete ${name}`, `حذف ${name}`)}
        color="error"
        onClick={() => void remove()}
      />
    </Box>
  )
}

/**
 * Lays the curve out in full to learn its start and length. The row calls this only when
 * validation found no problem, since the subtitle falls back to it through ??; keep that order,
 * because the definition is not checked again here.
 */
function summaryOf(definition: CurveDefinition): Text {
  const { startChainage, lengthM } = computeAlignmentCurve(definition)
  // The end is derived, not stored: a start of 1000 m and a length of 85.5 m give an end of 1085.5
  // m, followed in the summary by "85.50 m".
  const range = `${formatChainage(startChainage)} → ${formatChainage(startChainage + lengthM)}`
  const label = curveElementTypeLabels[definition.kind]
  // The range and the length are wrapped as left-to-right pieces, so that their digits and the
  // arrow keep their order inside a Persian line.
  return joinTexts(label, '  ·  ', ltrText(range), '  ·  ', ltrText(`${lengthM.toFixed(2)} m`))
}

/**
 * The option values are matched as plain strings below, so both places must change together.
 * Export is disabled for an empty library, and the tie point entry is added only while such a
 * point is in force. A choice that matches none of the values does nothing.
 */
async function showMore(): Promise<void> {
  const choice = await showOptionPickerSheet({
    title: tr('Spirals Database', 'پایگاه قوس‌ها'),
    options: [
      { value: 'import', label: tr('Import CurveLibrary.csv', 'واردکردن CurveLibrary.csv') },
      {
        value: 'export',
        label: tr('Export CurveLibrary.csv', 'خروجی CurveLibrary.csv'),
        disabled: curveLibrary.value.length === 0,
      },
      ...(isCurveTiePointInForce()
        ? [
            {
              value: 'forget',
              label: tr('Forget the tie point', 'فراموش‌کردن نقطه اتصال'),
              note: tr(
                'Curves are then placed by the next position that is used for one.',
                'سپس قوس‌ها با موقعیت بعدی که برایشان به کار رود جای می‌گیرند.',
              ),
            },
          ]
        : []),
    ],
  })
  if (choice === 'import') await importFromPaste()
  else if (choice === 'forget') setCurveTiePoint(undefined)
  else if (choice === 'export') {
    await copyText(
      curveLibraryToCsv(),
      tr(
        'Library copied to the clipboard as CurveLibrary.csv',
        'کتابخانه به صورت CurveLibrary.csv در کلیپ‌بورد کپی شد',
      ),
    )
  }
}

/**
 * Waits for the dialog, then for the import, and reports exactly one outcome: not saved, the
 * number of curves imported, or no curve found.
 */
async function importFromPaste(): Promise<void> {
  const pasted = await openDialog<{ text: string; replace: boolean }>((close) => (
    <ImportDialog close={close} />
  ))
  // A dialog closed without a result and a text of nothing but white space both stop here, so
  // ticking "replace" over an empty field cannot empty the library.
  if (!pasted || pasted.text.trim() === '') return
  // The write result is looked at before the count: even if 12 curves were read, a failed write
  // must not be announced as a success.
  const { count, isSaved } = await importCurveLibraryCsv(pasted.text, pasted.replace)
  if (!isSaved) tellNotSaved()
  else if (count > 0) {
    showMessage(tr(`${count} curves imported`, `${count} قوس وارد شد`), { kind: 'success' })
  } else {
    showMessage(
      tr(
        'No line of this text is a curve. Nothing was changed.',
        'هیچ خطی از این متن قوس نیست. چیزی تغییر نکرد.',
      ),
      { kind: 'error', durationMs: 8000 },
    )
  }
}

function tellNotSaved(): void {
  showMessage(tr('The library could not be written to the storage.', 'کتابخانه در حافظه نوشته نشد.'), {
    kind: 'error',
    durationMs: 8000,
  })
}

/**
 * Text and checkbox live only in this dialog until submit hands both over through close. The
 * result is optional, so the caller has to expect undefined.
 */
function ImportDialog({ close }: { close: (result?: { text: string; replace: boolean }) => void }) {
  const t = useText()
  const [text, setText] = useState('')
  const [replace, setReplace] = useState(false)
  const submit = () => close({ text, replace })
  const title = tr('Import CurveLibrary.csv', 'واردکردن CurveLibrary.csv')
  return (
    <DialogFrame title={title} onSubmit={submit} buttons={<DialogButtons close={close} />}>
      <Typography variant="body2">
        {t(
          tr(
            'Paste the contents of a CurveLibrary.csv from a ZurIdi or ApekSurv controller.',
            'محتوای فایل CurveLibrary.csv را اینجا بچسبانید.',
          ),
        )}
      </Typography>
      <TextField
        multiline
        minRows={3}
        maxRows={6}
        value={text}
        onChange={(event) => setText(event.target.value)}
        slotProps={{
          htmlInput: {
            dir: 'ltr',
            spellCheck: false,
            'aria-label': t(title),
            style: { fontFamily: 'monospace', fontSize: 13 },
          },
        }}
      />
      <FormControlLabel
        control={<Checkbox checked={replace} onChange={(event) => setReplace(event.target.checked)} />}
        label={t(tr('Replace the current library', 'جایگزینی کتابخانه فعلی'))}
      />
    </DialogFrame>
  )
}
