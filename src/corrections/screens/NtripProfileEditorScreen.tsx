/*
 * Shows the form in which a caster entry is added or changed, and hands the result to
 * saveNtripProfile. Everything typed lives in one form object: each render derives the problems
 * from it, and field() ties one of its keys to one ProfileField. Two kinds of built-in entry
 * narrow the form: name, host and port are locked for each of them, and one that brings its own
 * login shows nothing but the base's serial number, kept in the mountpoint key. Streams can be
 * listed once host and port have no problem, and the picked one is written back into the form.
 * Saving is refused while a problem is left, and the screen closes with true only after the store
 * reported success.
 */
import CellTower from '@mui/icons-material/CellTower'
import LockOutlined from '@mui/icons-material/LockOutlined'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import VisibilityOff from '@mui/icons-material/VisibilityOffOutlined'
import Visibility from '@mui/icons-material/VisibilityOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import InputAdornment from '@mui/material/InputAdornment'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ComponentProps, useRef, useState } from 'react'
import { confirmDiscard } from '../../app/confirmDiscard.ts'
import { newTimestampId } from '../../app/ids.ts'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { goToNextField } from '../../app/ui/formFields.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { LtrField } from '../../app/ui/NumberField.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import {
  hostProblem,
  loginProblem,
  mountpointProblem,
  portProblem,
  readHost,
  readMountpoint,
  readPort,
} from '../casterAddress.ts'
import {
  builtinProfileHasOwnCredentials,
  isBuiltinCasterEntry,
  type NtripCasterEntry,
  ntripProfileDisplayName,
  saveNtripProfile,
} from '../ntripProfiles.ts'
import { fetchCasterStreams } from '../sourceTable.ts'
import { useStreamPicker } from '../useStreamPicker.tsx'

/**
 * The id is left out because it is settled only on saving: a known profile keeps its own, a new
 * one gets a fresh one.
 */
type Form = Omit<NtripCasterEntry, 'id'>

/**
 * Shared by each new entry and never changed in place; edits put a copy in the state. The port is
 * a real prefilled value, not just a placeholder.
 */
const newForm: Form = { label: '', host: '', port: '2101', mountpoint: '', user: '', pass: '' }

/** Adds a caster, or changes one. Closes with true after it was saved. */
export default function NtripProfileEditorScreen({
  args: { profile },
  close,
}: ScreenProps<{ profile?: NtripCasterEntry }, boolean>) {
  const t = useText()
  // Locks label, host and port below, and takes host and port out of the checks, since the user
  // could not correct them here.
  const isBuiltin = profile !== undefined && isBuiltinCasterEntry(profile)
  /** Of a caster that brings its login, only the base is chosen. */
  const isOwnCaster = profile !== undefined && builtinProfileHasOwnCredentials(profile.id)
  // The setter is not taken, so this stays the same object as long as the screen is open, whatever
  // happens to the profile meanwhile. A built-in entry shows its display name in the language in
  // use at the time of opening.
  const [saved] = useState<Form>(() =>
    profile
      ? { ...profile, label: isBuiltin ? t(ntripProfileDisplayName(profile)) : profile.label }
      : newForm,
  )
  // Starts as the very object in saved. Each edit makes a new object, so comparing the two by
  // identity tells whether anything was touched.
  const [form, setForm] = useState(saved)
  // Going back asks first once there was an edit. Typing a letter and deleting it again still
  // counts as one, because the contents are not compared.
  useBackGuard(form === saved ? undefined : confirmDiscard)
  // Turned on by the first attempt to save, or to list streams with a bad address, and never off
  // again. From then on empty fields show their problems too.
  const [isChecked, setIsChecked] = useState(false)
  // Holds the form's element, so that a refused save can look up the first field marked invalid.
  const fields = useRef<HTMLDivElement>(null)
  const { isFetching, pickStream } = useStreamPicker()

  // Worked out anew on each render; undefined means the field is fine. The user name is checked
  // trimmed and the password as typed, because that is how each of them is saved. For a caster
  // with its own login an empty mountpoint gets a text about the serial number, since that is what
  // its field asks for.
  const problems: Partial<Record<keyof Form, Text>> = {
    host: isBuiltin ? undefined : hostProblem(form.host),
    port: isBuiltin ? undefined : portProblem(form.port),
    mountpoint:
      isOwnCaster && readMountpoint(form.mountpoint) === ''
        ? tr('Base serial number is required', 'وارد کردن شماره سریال بیس الزامی است')
        : mountpointProblem(form.mountpoint),
    user: loginProblem(form.user.trim()),
    pass: loginProblem(form.pass),
  }

  /** What belongs to one field, and to all of them alike. */
  function field(name: keyof Form): FieldProps {
    // Nothing but spaces counts as empty too, so such a field stays unmarked until isChecked is
    // set.
    const isMissing = form[name].trim() === ''
    return {
      value: form[name],
      // Builds on the latest state rather than on this render's form, so two changes before the
      // next render do not undo each other.
      onChange: (value) => setForm((latest) => ({ ...latest, [name]: value })),
      // A wrong sign is told at once, an empty field only when it is to be saved.
      problem: isChecked || !isMissing ? problems[name] : undefined,
    }
  }
  // Like field(), but read-only for a built-in entry. Mountpoint and login use field() directly
  // and stay editable.
  const fixed = (name: keyof Form): FieldProps => ({ ...field(name), isFixed: isBuiltin })

  async function listCasterStreams(): Promise<void> {
    const { host, port } = problems
    // Only the address matters for asking the caster; a bad mountpoint or login does not hold the
    // request back.
    if (host || port) {
      // Without this a field left empty would stay unmarked, and the message alone would have to
      // tell what is wrong.
      setIsChecked(true)
      showMessage(tr('Please enter Host and Port first', 'لطفاً ابتدا هاست و پورت را وارد کنید'), {
        kind: 'error',
      })
      return
    }
    // The request uses the form as it stands now. The fields are inert while it runs, so the list
    // cannot end up beside a different host.
    const mountpoint = await pickStream((signal) => fetchCasterStreams(form, signal), form.mountpoint)
    // Undefined leaves the mountpoint as it was. Otherwise only that key is replaced in the latest
    // form, which also makes the form count as edited.
    if (mountpoint !== undefined) setForm((latest) => ({ ...latest, mountpoint }))
  }

  // Reached from the footer's button, which lies outside the form element, and from the form's own
  // submit. Both must therefore go through the same checks here.
  async function saveNtripProfileFromEditor(): Promise<void> {
    setIsChecked(true)
    // These are the problems of the render that made this function. They do not depend on
    // isChecked, so the call above need not have taken effect yet.
    if (Object.values(problems).some(Boolean)) {
      // The fields get their marks first.
      requestAnimationFrame(() =>
        fields.current?.querySelector<HTMLInputElement>('[aria-invalid="true"]')?.focus(),
      )
      return
    }
    // Host, port and mountpoint are stored as their read functions give them, not as typed. The
    // port of a built-in entry went unchecked, so if readPort finds none, '' is stored instead of
    // the word "undefined". The password keeps its spaces.
    const isSaved = await saveNtripProfile({
      id: profile?.id ?? newTimestampId(),
      label: form.label.trim(),
      host: readHost(form.host),
      port: String(readPort(form.port) ?? ''),
      mountpoint: readMountpoint(form.mountpoint),
      user: form.user.trim(),
      pass: form.pass,
    })
    // After a failure the screen stays open with all input, so saving can be tried again.
    if (isSaved) close(true)
    else showMessage(tr('The profile could not be saved', 'پروفایل ذخیره نشد'), { kind: 'error' })
  }

  // An entry can be both built-in and bring its own login, so isOwnCaster has to be asked before
  // isBuiltin.
  const title = !profile
    ? tr('Add new NTRIP account', 'افزودن حساب NTRIP جدید')
    : isOwnCaster
      ? ntripProfileDisplayName(profile)
      : isBuiltin
        ? tr('Edit built-in NTRIP', 'ویرایش NTRIP پیش‌ساخته')
        : tr('Edit NTRIP account', 'ویرایش حساب NTRIP')

  return (
    <Screen
      title={title}
      footer={
        <ActionBar>
          <Button fullWidth variant="outlined" onClick={() => close(false)} sx={{ minHeight: 54 }}>
            {t(tr('Cancel', 'انصراف'))}
          </Button>
          <MainActionButton
            icon={SaveOutlined}
            label={tr('Save', 'ذخیره')}
            disabled={isFetching}
            onClick={() => void saveNtripProfileFromEditor()}
          />
        </ActionBar>
      }
    >
      {isBuiltin && (
        <Notice
          text={
            isOwnCaster
              ? tr(
                  'Server and login are built in. Just enter the serial number of the base receiver you want corrections from.',
                  'سرور و اطلاعات ورود از پیش تنظیم شده‌اند. فقط شماره سریال گیرندهٔ بیس مورد نظرتان را وارد کنید.',
                )
              : tr(
                  'Built-in profile. Name, host and port are fixed — only mount-point and credentials can be edited.',
                  'پروفایل پیش‌ساخته. نام، هاست و پورت ثابت هستند — فقط مانت‌پوینت و اطلاعات ورود قابل ویرایش‌اند.',
                )
          }
        />
      )}
      <Box
        ref={fields}
        component="form"
        noValidate
        // The list that is on its way belongs to what stands here.
        inert={isFetching}
        onSubmit={(event: { preventDefault(): void }) => {
          // Otherwise the browser would submit the form itself and load the page anew, and the
          // input would be lost.
          event.preventDefault()
          void saveNtripProfileFromEditor()
        }}
        sx={{ display: 'grid', gap: 1.5 }}
      >
        <SectionCard title={tr('Server', 'سرور')}>
          <Box sx={formStyle}>
            {!isOwnCaster && (
              <>
                <ProfileField {...fixed('label')} label={tr('Label (optional)', 'برچسب (اختیاری)')} isName />
                <ProfileField {...fixed('host')} label={tr('Host', 'هاست')} keyboard="url" />
                <ProfileField {...fixed('port')} label={tr('Port', 'پورت')} keyboard="numeric" hint="2101" />
              </>
            )}
            <ProfileField
              {...field('mountpoint')}
              {...(isOwnCaster
                ? {
                    label: tr('Base serial number', 'شماره سریال بیس'),
                    help: tr(
                      'The serial number of the receiver running the base',
                      'شماره سریال گیرنده‌ای که به‌عنوان بیس کار می‌کند',
                    ),
                  }
                : { label: tr('Stream (mount-point)', 'جریان (مانت‌پوینت)') })}
            />
            {!isOwnCaster && (
              <Button
                variant="outlined"
                onClick={() => void listCasterStreams()}
                startIcon={isFetching ? <CircularProgress size={20} color="inherit" /> : <CellTower />}
              >
                {t(tr('List streams from above server', 'فهرست جریان‌های سرور بالا'))}
              </Button>
            )}
          </Box>
        </SectionCard>
        {!isOwnCaster && (
          <SectionCard title={tr('Credentials', 'اطلاعات ورود')}>
            <Box sx={formStyle}>
              <ProfileField {...field('user')} label={tr('User', 'نام کاربری')} />
              <ProfileField {...field('pass')} label={tr('Password', 'رمز عبور')} isSecret />
            </Box>
          </SectionCard>
        )}
      </Box>
      <Typography variant="body2" color="textSecondary" sx={{ textAlign: 'center', px: 2 }}>
        {t(
          profile
            ? tr(
                'Changes apply immediately to the active profile.',
                'تغییرات بلافاصله روی پروفایل فعال اعمال می‌شوند.',
              )
            : tr(
                'Saved profile will appear in the NTRIP list. Tap it to make it active.',
                'پروفایل ذخیره‌شده در فهرست NTRIP نمایان می‌شود. برای فعال کردن روی آن ضربه بزنید.',
              ),
        )}
      </Typography>
    </Screen>
  )
}

const formStyle = { display: 'grid', gap: 2, p: 1.75, pt: 2 }

/**
 * The part of a field that field() and fixed() supply; label, help and keyboard are given where
 * the field is drawn.
 */
interface FieldProps {
  value: string
  onChange: (value: string) => void
  /**
   * Already held back by field() while it is too early to show; whatever arrives here is
   * displayed.
   */
  problem?: Text
  isFixed?: boolean
}

/**
 * Draws one text field of the form. It keeps no value of its own, only whether a secret is hidden
 * at the moment.
 */
function ProfileField({
  value,
  onChange,
  problem,
  isFixed,
  label,
  help,
  hint,
  keyboard,
  isName,
  isSecret,
}: FieldProps & {
  label: Text
  /**
   * Gives way to a problem, and to the note on a fixed field.
   */
  help?: Text
  /**
   * Shown as a placeholder only; it is never saved.
   */
  hint?: string
  keyboard?: 'url' | 'numeric'
  /** It may be in any language; all others lie left to right. */
  isName?: boolean
  /**
   * Starts hidden behind a button that reveals it. It also counts as the last field: Enter is not
   * passed to goToNextField.
   */
  isSecret?: boolean
}) {
  const t = useText()
  // Undefined for ordinary fields, which therefore show plain text and get no button to change
  // that.
  const [isHidden, setIsHidden] = useState(isSecret)
  // Names what a press will do, not the present state: "Show" while the text is hidden.
  const showLabel = t(isHidden ? tr('Show', 'نمایش') : tr('Hide', 'پنهان'))
  // One line for three uses: a problem comes first, then the note that the field is fixed, then
  // the help.
  const below =
    problem ?? (isFixed ? tr('Fixed for built-in profile', 'برای پروفایل پیش‌ساخته ثابت است') : help)
  // Kept apart from the markup because two components take the same props. The error flag also
  // sets aria-invalid on the input, which the refused save searches for. A fixed field gets the
  // lock even if it were secret as well.
  const props: ComponentProps<typeof TextField> = {
    label: t(label),
    value,
    onChange: (event) => onChange(event.target.value),
    placeholder: hint,
    variant: isFixed ? 'filled' : 'outlined',
    type: isHidden ? 'password' : 'text',
    error: problem !== undefined,
    helperText: below && t(below),
    slotProps: {
      input: {
        readOnly: isFixed,
        endAdornment: (isFixed || isSecret) && (
          <InputAdornment position="end">
            {isFixed ? (
              <LockOutlined aria-hidden />
            ) : (
              <IconButton
                edge="end"
                aria-label={showLabel}
                title={showLabel}
                onClick={() => setIsHidden(!isHidden)}
              >
                {isHidden ? <Visibility /> : <VisibilityOff />}
              </IconButton>
            )}
          </InputAdornment>
        ),
      },
      htmlInput: {
        dir: isName ? 'auto' : 'ltr',
        inputMode: keyboard,
        enterKeyHint: isSecret ? 'done' : 'next',
        autoComplete: 'off',
        autoCapitalize: 'none',
        spellCheck: false,
        onKeyDown: isSecret ? undefined : goToNextField,
      },
    },
  }
  // A label may be in a right-to-left language, so it takes the plain field with direction auto.
  return isName ? <TextField {...props} /> : <LtrField {...props} />
}
