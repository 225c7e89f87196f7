/*
 * Turns a dialog request into the form, option sheet or progress display that its type asks for,
 * and hands the answer to `close`. The forms share `DialogFrame`: the submit button and the Enter
 * key both reach its `onSubmit`, which passes a result on only when nothing speaks against it. The
 * cancel button calls `close` without an argument, so to the caller `undefined` means no answer.
 * Fields keep what was typed as plain text in state, and numbers and angles are read from that
 * text. The progress dialog stands apart: it gets no `close` and is fed by reports through
 * `listen`.
 */
import Check from '@mui/icons-material/Check'
import Clear from '@mui/icons-material/Clear'
import ContentCopy from '@mui/icons-material/ContentCopy'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import IconButton from '@mui/material/IconButton'
import InputAdornment from '@mui/material/InputAdornment'
import LinearProgress from '@mui/material/LinearProgress'
import type { SxProps } from '@mui/material/styles'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { formatDegreesDmsWithHemisphere, formatPackedDms, parsePackedDmsText } from '../angles.ts'
import { copyText } from '../copyText.ts'
import type {
  ConfirmQuestion,
  DialogRequest,
  DmsQuestion,
  MessageNotice,
  NumberQuestion,
  OptionList,
  ProgressNotice,
  ProgressReport,
  TextQuestion,
} from '../dialogs.ts'
import { numberFromText, shortestNumberText, typedNumberProblem } from '../numbers.ts'
import { ltrText, type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'
import { useLayerTitleId } from './layerContext.tsx'
import { LtrField, SignKey } from './NumberField.tsx'
import { Ltr } from './theme.tsx'

const OK = tr('OK', 'تأیید')
const NOT_A_NUMBER = tr('Enter a number', 'یک عدد وارد کنید')

/**
 * The result is `unknown` because the kinds of dialog answer differently: a text, a number, `true`
 * or the value of an option.
 */
type Close = (result?: unknown) => void

/** Draws the dialogs that logic may open. */
export function Dialogs({ request, close }: { request: DialogRequest; close: Close }) {
  switch (request.type) {
    case 'text':
      return <TextDialog {...request} close={close} />
    case 'number':
      return <NumberDialog {...request} close={close} />
    case 'dms':
      return <DmsDialog {...request} close={close} />
    case 'confirm':
      return <ConfirmDialog {...request} close={close} />
    case 'message':
      return <MessageDialog {...request} close={close} />
    case 'options':
      return <OptionSheet {...request} close={close} />
    case 'progress':
      // Gets no `close`, since it has no answer to give; its button calls the request's own
      // `cancel`.
      return <ProgressDialog {...request} />
  }
}

/** The heading of a sheet or dialog, which is announced by it. */
export function LayerTitle({ children, sx }: { children: ReactNode; sx?: SxProps }) {
  // The id belongs to the surrounding layer, whose panel refers to it by `aria-labelledby`. A
  // second title in the same layer would repeat the id.
  return (
    <Typography id={useLayerTitleId()} variant="h6" component="h2" sx={sx}>
      {children}
    </Typography>
  )
}

/** Title, content and a row of buttons: the frame of every dialog. */
export function DialogFrame({
  title,
  children,
  buttons,
  onSubmit,
}: {
  title: Text
  children?: ReactNode
  buttons: ReactNode
  /**
   * Without it a submit does nothing, as in the progress dialog, which has no submit button.
   */
  onSubmit?: () => void
}) {
  const t = useText()
  return (
    <Box
      component="form"
      noValidate
      onSubmit={(event: { preventDefault(): void }) => {
        // Without this the browser would send the form and load the page anew, and the state of
        // the app would be lost.
        event.preventDefault()
        onSubmit?.()
      }}
      sx={{ p: 2.5, display: 'grid', gap: 2 }}
    >
      <LayerTitle>{t(title)}</LayerTitle>
      {children}
      <Box sx={{ display: 'flex', justifyContent: 'flex-end', flexWrap: 'wrap', gap: 1 }}>{buttons}</Box>
    </Box>
  )
}

/**
 * It doesn't submit the form around it, as a MUI button has the type `button` unless another is
 * given. An undefined `label`, which `DialogButtons` passes on when it has no `cancel`, falls back
 * to the default text.
 */
export function CancelButton({
  label = tr('Cancel', 'انصراف'),
  disabled,
  onClick,
}: {
  label?: Text
  disabled?: boolean
  onClick: () => void
}) {
  const t = useText()
  return (
    <Button disabled={disabled} onClick={onClick}>
      {t(label)}
    </Button>
  )
}

/** The buttons of most dialogs: one that closes without a result, and one that submits. */
export function DialogButtons({
  close,
  cancel,
  ok = OK,
  disabled,
  danger,
}: {
  close: () => void
  cancel?: Text
  ok?: Text
  disabled?: boolean
  danger?: boolean
}) {
  const t = useText()
  // The arrow function drops the click event, which would otherwise arrive as the result of the
  // dialog. The second button needs no handler: it submits the form, and `onSubmit` of the frame
  // does the rest. While it is disabled, browsers don't submit by Enter either.
  return (
    <>
      <CancelButton label={cancel} onClick={() => close()} />
      <Button type="submit" variant="contained" disabled={disabled} color={danger ? 'error' : 'primary'}>
        {t(ok)}
      </Button>
    </>
  )
}

/** The field is ready for typing when the dialog opens, with its text selected. */
function useSelectedField() {
  const field = useRef<HTMLInputElement>(null)
  // Runs once after the first drawing, so the selection isn't renewed while somebody types. The
  // field must therefore be part of the first drawing.
  useEffect(() => {
    field.current?.focus()
    field.current?.select()
  }, [])
  return field
}

function TextDialog(question: TextQuestion & { close: Close }) {
  const t = useText()
  const field = useSelectedField()
  const [text, setText] = useState(question.initial ?? '')
  const [error, setError] = useState<Text>()
  // A hidden text keeps its outer spaces, which may belong to a password; others lose them before
  // they are checked and returned, so ` P1 ` gives `P1`. An empty field gives an empty string,
  // which callers can tell from the `undefined` of a cancel.
  const result = question.hidden ? text : text.trim()

  function change(next: string): void {
    // What `refuse` matches is taken out of typed and pasted text and of a picked preset alike, as
    // all of them come through here. Without the global flag a pattern removes only its first
    // match.
    setText(question.refuse ? next.replace(question.refuse, '') : next)
    // The message was about the text as it was submitted, so it goes with the next change.
    setError(undefined)
  }

  function submit(): void {
    // The check sees the same text that the caller would get, already trimmed. What it returns is
    // shown under the field, and the dialog stays open.
    const problem = question.check?.(result)
    if (problem) setError(problem)
    else question.close(result)
  }

  // A preset only fills the field and still has to be confirmed. It is compared with the trimmed
  // result, so spaces around the typed text don't unmark it.
  return (
    <DialogFrame
      title={question.title}
      onSubmit={submit}
      buttons={<DialogButtons close={question.close} ok={question.confirm} />}
    >
      <TextField
        inputRef={field}
        value={text}
        type={question.hidden ? 'password' : 'text'}
        onChange={(event) => change(event.target.value)}
        placeholder={t(question.hint ?? tr('please input', 'مقدار را وارد کنید'))}
        error={error !== undefined}
        helperText={error ? t(error) : question.help && t(question.help)}
        slotProps={{
          htmlInput: {
            'aria-label': t(question.title),
            // An empty field would count as left to right, its placeholder too.
            dir: question.ltr || question.hidden ? 'ltr' : text === '' ? undefined : 'auto',
            inputMode: question.keyboard,
            autoComplete: 'off',
            spellCheck: false,
          },
        }}
      />
      {question.presets && <Presets values={question.presets} current={result} onPick={change} />}
    </DialogFrame>
  )
}

function NumberDialog(question: NumberQuestion & { close: Close }) {
  const t = useText()
  const field = useSelectedField()
  const initial = question.value
  // A number is printed in its shortest form, the same as the presets below, so a preset equal to
  // the initial value is marked from the start. A string is shown as it stands.
  const [text, setText] = useState(
    typeof initial === 'number' ? shortestNumberText(initial) : (initial ?? ''),
  )
  const [error, setError] = useState<Text>()

  function change(next: string): void {
    setText(next)
    setError(undefined)
  }

  function submit(): void {
    // Parameters of coordinate systems are printed as 1.25E-8; of a coordinate that form has lost decimals.
    const value = numberFromText(text)
    // The value no longer shows how it was typed, so for a coordinate the text is looked at before
    // the number. `numberProblem` then answers an unreadable text with a message, which keeps
    // `undefined`, the sign of a cancel, from being sent as an answer.
    const problem = (question.coordinate && typedNumberProblem(text, true)) || numberProblem(question, value)
    if (problem) setError(problem)
    else question.close(value)
  }

  // The sign key is there where a negative number may be valid: without `min` the -1 takes its
  // place and the key is shown, with a `min` of 0 it isn't. The unit and the button that clears
  // the field share the other end; the button comes only with presets.
  return (
    <DialogFrame title={question.title} onSubmit={submit} buttons={<DialogButtons close={question.close} />}>
      <LtrField
        inputRef={field}
        label={question.label && t(question.label)}
        value={text}
        onChange={(event) => change(event.target.value)}
        error={error !== undefined}
        helperText={error ? t(error) : question.help && t(question.help)}
        slotProps={{
          input: {
            startAdornment: (question.min ?? -1) < 0 && <SignKey value={text} onChange={change} />,
            endAdornment: (question.unit || question.presets) && (
              <InputAdornment position="end">
                {question.unit && t(question.unit)}
                {question.presets && (
                  <IconButton
                    edge="end"
                    aria-label={t(tr('Clear', 'پاک کردن'))}
                    onClick={() => {
                      // Goes through `change` so that an old error disappears too. The focus then
                      // returns from the button to the field, ready for typing.
                      change('')
                      field.current?.focus()
                    }}
                  >
                    <Clear />
                  </IconButton>
                )}
              </InputAdornment>
            ),
          },
          htmlInput: {
            'aria-label': t(question.label ?? question.title),
            dir: 'ltr',
            inputMode: question.whole ? 'numeric' : 'decimal',
            autoComplete: 'off',
          },
        }}
      />
      {question.presets && (
        <Ltr>
          <Presets values={question.presets.map(shortestNumberText)} current={text} onPick={change} />
        </Ltr>
      )}
    </DialogFrame>
  )
}

/**
 * Suggested values as buttons. The current one is found by comparing texts, not numbers: a typed
 * `5.0` doesn't mark the preset `5`.
 */
function Presets({
  values,
  current,
  onPick,
}: {
  /**
   * They must differ from each other, since each one is also the key of its button.
   */
  values: readonly string[]
  current: string
  onPick: (value: string) => void
}) {
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, maxHeight: 232, overflow: 'auto' }}>
      {values.map((value) => (
        <Button
          key={value}
          variant={value === current ? 'contained' : 'outlined'}
          aria-pressed={value === current}
          onClick={() => onPick(value)}
          sx={{ minWidth: 60, px: 1 }}
        >
          <bdi>{value}</bdi>
        </Button>
      ))}
    </Box>
  )
}

/** Why a typed number can't be taken, or undefined. */
function numberProblem(question: NumberQuestion, value: number | undefined): Text | undefined {
  // Comes first, because the checks below need a number.
  if (value === undefined) return question.notANumberText ?? NOT_A_NUMBER
  if (question.whole && !Number.isInteger(value)) return tr('Enter a whole number', 'یک عدد صحیح وارد کنید')
  const { min, max, rangeText } = question
  // Both limits are themselves allowed: with 1 and 60, the numbers 1 and 60 pass and 0 and 61
  // don't. A missing limit leaves its side open.
  if ((min !== undefined && value < min) || (max !== undefined && value > max)) {
    if (rangeText) return rangeText
    if (min !== undefined && max !== undefined) {
      // The invisible mark before each number in the Persian text keeps a minus sign on the left;
      // without it -5 would be displayed as `5-`.
      return tr(`Must be between ${min} and ${max}`, `باید بین \u200e${min} و \u200e${max} باشد`)
    }
    // Only one limit is set here, as the case of both has returned above.
    return min !== undefined
      ? tr(`At least ${min}`, `حداقل \u200e${min}`)
      : tr(`At most ${max}`, `حداکثر \u200e${max}`)
  }
  // Runs last, so it can rely on a number that is within the limits and, where asked for, whole.
  return question.check?.(value)
}

// The marks around the Persian example keep it from left to right behind the Persian word.
const DMS_HELP = tr(
  'd.mmssssss  (35.4431 = 35°44\'31")',
  'd.mmssssss  (مثال: \u206635.4431 = 35°44\'31"\u2069)',
)

/**
 * Judges the angle while it is typed, unlike the text and number dialogs, which wait for the
 * submit: the message, the readable form and the state of the OK button follow every change.
 */
function DmsDialog({ title, valueDeg, limitDeg, close }: DmsQuestion & { close: Close }) {
  const t = useText()
  const field = useSelectedField()
  const [text, setText] = useState(valueDeg === undefined ? '' : formatPackedDms(valueDeg))
  // Read from the text at each drawing instead of being kept in state, so the two can't differ.
  // `35.4431` means 35°44'31", which is 35 + 44/60 + 31/3600, about 35.7419 degrees.
  const value = parsePackedDmsText(text)
  // The limit counts for both signs and is itself allowed: with 90, `-90` passes, while `90.0001`,
  // one second more, is refused.
  const problem =
    value === undefined
      ? tr('Not a valid angle', 'زاویه معتبر نیست')
      : limitDeg !== undefined && Math.abs(value) > limitDeg
        ? tr(
            `Must be between -${limitDeg}° and ${limitDeg}°`,
            `باید بین ${ltrText(`-${limitDeg}°`)} و ${ltrText(`${limitDeg}°`)} باشد`,
          )
        : undefined
  // `onSubmit` looks at the problem again, so no invalid angle gets to `close`, whatever started
  // the submit.
  return (
    <DialogFrame
      title={title}
      onSubmit={() => !problem && close(value)}
      buttons={<DialogButtons close={close} disabled={problem !== undefined} />}
    >
      <LtrField
        inputRef={field}
        value={text}
        onChange={(event) => setText(event.target.value)}
        helperText={t(DMS_HELP)}
        slotProps={{
          input: { startAdornment: <SignKey value={text} onChange={setText} /> },
          htmlInput: { 'aria-label': t(title), dir: 'ltr', inputMode: 'decimal', autoComplete: 'off' },
        }}
      />
      {value !== undefined && (
        <Typography dir="ltr" sx={{ fontWeight: 600 }}>
          {formatDegreesDmsWithHemisphere(value, '', '-')}
        </Typography>
      )}
      {problem && <Typography color="error">{t(problem)}</Typography>}
    </DialogFrame>
  )
}

/**
 * Answers `true` or, when cancelled, `undefined`; it doesn't answer `false`, so callers shouldn't
 * compare with that. Line breaks in the text are kept.
 */
function ConfirmDialog({ title, text, confirm, cancel, danger, close }: ConfirmQuestion & { close: Close }) {
  const t = useText()
  return (
    <DialogFrame
      title={title}
      onSubmit={() => close(true)}
      buttons={<DialogButtons close={close} cancel={cancel} ok={confirm} danger={danger} />}
    >
      {text && <Typography sx={{ whiteSpace: 'pre-line' }}>{t(text)}</Typography>}
    </DialogFrame>
  )
}

function MessageDialog({ title, text, details, close }: MessageNotice & { close: Close }) {
  const t = useText()
  const [open, setOpen] = useState(false)
  // Ties the button to the part that it opens. It is unique on the page, also when two messages
  // are open at once.
  const id = useId()

  // The details stay in the tree while they are hidden, so `aria-controls` has something to point
  // to. OK closes without a result, as a message asks nothing.
  return (
    <DialogFrame
      title={title}
      onSubmit={() => close()}
      buttons={
        <>
          {details && (
            <Button aria-expanded={open} aria-controls={id} onClick={() => setOpen(!open)}>
              {t(tr('Details', 'جزئیات'))}
            </Button>
          )}
          <Button type="submit" variant="contained">
            {t(OK)}
          </Button>
        </>
      }
    >
      {text && <Typography sx={{ whiteSpace: 'pre-line' }}>{t(text)}</Typography>}
      {details && (
        <Box id={id} hidden={!open}>
          <Box
            component="pre"
            dir="ltr"
            sx={{
              m: 0,
              maxHeight: 240,
              overflow: 'auto',
              fontSize: '0.8rem',
              whiteSpace: 'pre-wrap',
              overflowWrap: 'anywhere',
            }}
          >
            {details}
          </Box>
          <Button size="small" startIcon={<ContentCopy />} onClick={() => void copyText(details)}>
            {t(tr('Copy', 'کپی'))}
          </Button>
        </Box>
      )}
    </DialogFrame>
  )
}

/**
 * Has no form and no buttons to confirm: a tap on a row closes the sheet with the value of that
 * row.
 */
function OptionSheet({ title, options, current, close }: OptionList & { close: Close }) {
  const t = useText()
  const currentRow = useRef<HTMLButtonElement>(null)
  // In a long list the current option may lie far down.
  useEffect(() => {
    // Newer browsers answer a promise here, which is no clean-up.
    void currentRow.current?.scrollIntoView({ block: 'center' })
  }, [])
  // The title stays at the top while the rows scroll beneath it, and needs its own background so
  // that they don't show through.
  return (
    <Box sx={{ pb: 1.5 }}>
      <LayerTitle
        sx={{ px: 2.5, pt: 2, pb: 1, position: 'sticky', top: 0, zIndex: 1, bgcolor: 'background.paper' }}
      >
        {t(title)}
      </LayerTitle>
      {options.map((option, index) => {
        // Strict equality: an object is marked only if it is the very same one as `current`. Where
        // nothing matches, the effect above has no row to scroll to.
        const selected = option.value === current
        return (
          <ButtonBase
            key={index}
            ref={selected ? currentRow : undefined}
            disabled={option.disabled}
            aria-current={selected || undefined}
            onClick={() => close(option.value)}
            sx={{
              width: '100%',
              minHeight: 54,
              px: 2.5,
              py: 0.75,
              gap: 1.5,
              justifyContent: 'space-between',
              textAlign: 'start',
              bgcolor: selected ? 'rgba(0, 88, 138, 0.08)' : undefined,
              '&.Mui-disabled': { opacity: 0.45 },
            }}
          >
            <span>
              <Typography component="span" sx={{ display: 'block', fontWeight: selected ? 700 : 500 }}>
                <bdi>{t(option.label)}</bdi>
              </Typography>
              {option.note && (
                <Typography component="span" variant="body2" color="textSecondary">
                  <bdi>{t(option.note)}</bdi>
                </Typography>
              )}
            </span>
            {selected && <Check aria-hidden color="primary" />}
          </ButtonBase>
        )
      })}
    </Box>
  )
}

function ProgressDialog({ title, listen, cancel }: ProgressNotice) {
  const t = useText()
  // Until the first report there is no fraction, so the bar just shows that something is going on.
  const [report, setReport] = useState<ProgressReport>({})
  const [cancelled, setCancelled] = useState(false)
  // What `listen` returns becomes the clean-up of the effect. A new `listen` function at every
  // drawing would end and renew the listening each time.
  useEffect(() => listen(setReport), [listen])
  // 0.456 becomes 46. A missing fraction is kept apart from 0, which is a real bar at its start.
  const percent = report.fraction === undefined ? undefined : Math.round(report.fraction * 100)
  return (
    <DialogFrame
      title={title}
      buttons={
        cancel && (
          <CancelButton
            disabled={cancelled}
            onClick={() => {
              // Disables the button before `cancel` is called, so that a second tap doesn't ask
              // again. The dialog doesn't close itself here.
              setCancelled(true)
              cancel()
            }}
          />
        )
      }
    >
      <LinearProgress
        aria-label={t(title)}
        variant={percent === undefined ? 'indeterminate' : 'determinate'}
        value={percent}
        sx={{ height: 8, borderRadius: 4 }}
      />
      <Typography variant="body2" color="textSecondary">
        {report.text ? t(report.text) : percent === undefined ? '' : `${percent} %`}
      </Typography>
    </DialogFrame>
  )
}
