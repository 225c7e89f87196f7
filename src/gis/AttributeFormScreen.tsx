/*
 * Shows the form in which one feature gets its name and attribute values, and hands them to the
 * caller's save function. Name and values live in the screen's state as text; each input reports
 * its new text upwards and is drawn again from that state. While the user types, the entries also
 * go to the optional keep function after a short pause, or at once when the user goes back. Saving
 * checks first, then converts the texts, and closes the screen only after the save has succeeded.
 * Which input a field gets depends on its type and on whether it may be edited.
 */
import CameraAlt from '@mui/icons-material/CameraAlt'
import QrCodeScanner from '@mui/icons-material/QrCodeScanner'
import Box from '@mui/material/Box'
import Paper from '@mui/material/Paper'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { colorToHexRgb } from '../app/argb.ts'
import { confirmDiscard } from '../app/confirmDiscard.ts'
import { showTextPickerSheet } from '../app/dialogs.ts'
import { failureReason } from '../app/failureReason.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { showMessage } from '../app/messages.ts'
import { openScreen, type ScreenProps } from '../app/navigation.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { SectionCard } from '../app/ui/cards.tsx'
import { showFirstProblem } from '../app/ui/formFields.ts'
import { useText } from '../app/ui/hooks.tsx'
import { useBackGuard } from '../app/ui/layerContext.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import { SwitchRow, ValueRow } from '../app/ui/rows.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import { tint } from '../app/ui/theme.tsx'
import { dataFileAddress } from '../platform/fileExchange.ts'
import { projectPhotosDirectory } from '../project/folders.ts'
import { projectList } from '../project/projectList.ts'
import { filePhoto } from '../survey/photos/filePhotos.ts'
import {
  type AttributeFormArgs,
  attributeProblem,
  featureNotSavedText,
  isEditable,
  storedAttributeText,
} from './attributeForm.ts'
import { askCode, scanCodeLabel } from './code_scan/askCode.ts'
import { featureSummary, joinParts } from './featureSummary.ts'
import { GisTypeIcon } from './layerLook.tsx'
import {
  type AttributeFieldDef,
  gisFeatureTypeLabels,
  gisLayerDisplayName,
  visibleAttributeFields,
} from './layers.ts'

const title = tr('Attributes', 'مشخصه‌ها')
/** After the last key, before the entry is kept on the disk. */
const KEEP_MS = 300

/** Name and attributes of one feature. */
export default function AttributeFormScreen({ args, close }: ScreenProps<AttributeFormArgs>) {
  // The args give only the starting name and values; from then on the state below holds the
  // entries, and the args serve to tell whether something changed.
  const { layer, save, keep } = args
  const [name, setName] = useState(args.name)
  const [values, setValues] = useState(args.values)
  const [isSaving, setSaving] = useState(false)
  /** Save was pressed: from then on what is missing is marked. */
  const [isChecked, setChecked] = useState(false)
  const inputs = useRef<HTMLDivElement>(null)
  // The name is compared by its text, the values by identity. Each edit of a value makes a new
  // Map, so typing a value back to what it was still counts as a change.
  const isChanged = name !== args.name || values !== args.values
  const keepNow = useKeptEntries(keep, isChanged, name, values)
  // Going back is refused while a save is running. With a keep function the entries are written
  // down first and no question is needed; without one, the user is asked only if something
  // changed.
  useBackGuard(() => {
    if (isSaving) return false
    if (keep) keepNow()
    return keep !== undefined || !isChanged || confirmDiscard()
  })

  const nameProblem = name.trim() === '' ? tr('Enter a feature name', 'نام عارضه را وارد کنید') : undefined
  // A field without an entry is checked as an empty text, the same text that its input shows.
  const problemOf = (field: AttributeFieldDef) => attributeProblem(field, values.get(field.id) ?? '')
  const fields = visibleAttributeFields(layer)

  async function store(): Promise<void> {
    setChecked(true)
    // The name comes before the fields, and the fields follow the order of the layer. Only the
    // first problem is told in the message, while the inputs mark theirs because isChecked is now
    // set.
    const problem = nameProblem ?? layer.fields.map(problemOf).find((known) => known !== undefined)
    if (problem) {
      showMessage(problem, { kind: 'error' })
      showFirstProblem(inputs.current)
      return
    }
    // Locks the inputs and the way back until the save ends. After a success it is not reset,
    // because the screen closes; after a failure the catch block unlocks the form with its entries
    // still in place.
    setSaving(true)
    try {
      // Goes over the layer's own field list, not the keys of the Map, so a field that was never
      // touched gets a pair too.
      const texts = layer.fields.map((field) => {
        const value = values.get(field.id) ?? ''
        return [field.id, storedAttributeText(field, value)] as const
      })
      // The name is trimmed here as it was for the check, so spaces around it are not passed on.
      // Closing waits for this promise: a rejected save leaves the form open.
      await save(name.trim(), new Map(texts))
      close()
    } catch (error) {
      setSaving(false)
      showMessage(featureNotSavedText(error), { kind: 'error', durationMs: 8000 })
    }
  }

  return (
    <Screen
      title={title}
      footer={
        <ActionBar>
          <MainActionButton label={tr('Save', 'ذخیره')} busy={isSaving} onClick={() => void store()} />
        </ActionBar>
      }
    >
      <FeatureCard {...args} />
      <div ref={inputs}>
        <SectionCard title={title} subtitle={fieldsNote(fields.length, gisLayerDisplayName(layer))}>
          <FieldFrame>
            <PlainField
              label={tr('Feature name', 'نام عارضه')}
              value={name}
              error={isChecked ? nameProblem : undefined}
              disabled={isSaving}
              onChange={setName}
            />
          </FieldFrame>
          {fields.map((field) => (
            <AttributeInput
              key={field.id}
              field={field}
              featureName={name.trim()}
              value={values.get(field.id) ?? ''}
              problem={isChecked ? problemOf(field) : undefined}
              disabled={isSaving}
              onChange={(value) => setValues((known) => new Map(known).set(field.id, value))}
            />
          ))}
        </SectionCard>
      </div>
    </Screen>
  )
}

function fieldsNote(count: number, layerName: Text): Text {
  if (count === 0) return tr('This layer records no attributes', 'این لایه مشخصه‌ای ثبت نمی‌کند')
  return joinTexts(
    tr('Values recorded with every ', 'مقادیری که با هر عارضه '),
    layerName,
    tr(' feature', ' ثبت می‌شود'),
  )
}

/** Writes the entries down a moment after the last one; the answer does it at once. */
function useKeptEntries(
  keep: AttributeFormArgs['keep'],
  isChanged: boolean,
  name: string,
  values: ReadonlyMap<string, string>,
): () => void {
  // Holds the running timer between renders, so that both keepNow and the effect's cleanup can
  // cancel it.
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined)
  // Cancels the wait first, so the entries written now are not written a second time when the
  // timer would have ended.
  const keepNow = () => {
    clearTimeout(waiting.current)
    // The effect also starts a timer when the form opens; this line keeps that one from writing an
    // untouched form.
    if (!isChanged) return
    // Without a keep function the whole chain is skipped, the catch included. The Map is turned
    // into a plain object for keep. Nobody waits for the result, so a failure is reported here and
    // does not hold up the user.
    keep?.({ name, values: Object.fromEntries(values) }).catch((error: unknown) => {
      const reason = failureReason(error)
      showMessage(tr(`Entries not kept: ${reason}`, `ورودی‌ها نگه داشته نشد: ${reason}`), { kind: 'error' })
    })
  }
  // The timer calls through this ref and so reaches the closure of the newest render, even if keep
  // or isChanged became different without a new entry to restart the effect.
  const latest = useRef(keepNow)
  latest.current = keepNow
  // biome-ignore lint/correctness/useExhaustiveDependencies: each entry starts the wait anew.
  useEffect(() => {
    // Each new entry first runs the cleanup and then starts a fresh wait: keys at 0, 200 and 400
    // ms lead to one write at about 700 ms. Unmounting cancels the wait too, which is why the back
    // guard calls keepNow itself.
    waiting.current = setTimeout(() => latest.current(), KEEP_MS)
    return () => clearTimeout(waiting.current)
  }, [name, values])
  return keepNow
}

/** What the form is about. */
function FeatureCard({ layer, vertices }: AttributeFormArgs) {
  const t = useText()
  // The last vertex adds its sol text only if it has one, so no empty part is joined. The inner
  // fallback merely satisfies the type checker, as the condition has already tested the value.
  const parts = [
    gisFeatureTypeLabels[layer.type],
    ...featureSummary(layer.type, vertices, { withPerimeter: true }),
    ...(vertices.at(-1)?.sol ? [vertices.at(-1)?.sol ?? ''] : []),
  ]
  return (
    <Paper
      variant="outlined"
      sx={{ display: 'flex', alignItems: 'center', gap: 1.5, p: 1.75, borderRadius: '18px' }}
      style={{ background: tint(colorToHexRgb(layer.color), 14) }}
    >
      <GisTypeIcon {...layer} sizePx={34} />
      <Box sx={{ minWidth: 0 }}>
        <Typography component="h2" variant="subtitle1" sx={{ overflowWrap: 'anywhere' }}>
          {t(gisLayerDisplayName(layer))}
        </Typography>
        <Typography variant="body2">{t(joinParts(parts))}</Typography>
      </Box>
    </Paper>
  )
}

function FieldFrame({ children }: { children: ReactNode }) {
  return <Box sx={{ display: 'grid', px: 1.75, pt: 1.75, pb: 1.25 }}>{children}</Box>
}

/**
 * Shared by the plain input and the attribute input. The value is text for every field type, and
 * the parent holds it: an input changes only when onChange leads to a new value.
 */
interface InputProps {
  label: Text
  value: string
  disabled: boolean
  onChange: (value: string) => void
}

function PlainField({
  label,
  value,
  error,
  help,
  end,
  maxLength,
  type,
  disabled,
  onChange,
}: InputProps & { error?: Text; help?: Text; end?: ReactNode; maxLength?: number; type?: 'date' | 'time' }) {
  const t = useText()
  // An error takes the place of the help text. Date and time inputs show a pattern even when
  // empty, so their label is kept shrunk to stay clear of it, and they run left to right. Other
  // inputs follow the direction of their content, and an empty one that of the page, which puts
  // the cursor on the right side for Persian.
  return (
    <TextField
      label={t(label)}
      value={value}
      type={type}
      error={error !== undefined}
      helperText={(error || help) && t(error ?? help ?? '')}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value)}
      slotProps={{
        input: { endAdornment: end },
        inputLabel: type && { shrink: true },
        htmlInput: {
          dir: type ? 'ltr' : value === '' ? undefined : 'auto',
          maxLength,
          autoComplete: 'off',
          ...(type === 'date' && { min: '1990-01-01', max: '2100-01-01' }),
        },
      }}
    />
  )
}

/**
 * Picks the input for one field. The order of the tests matters: a checkbox is handled before the
 * test for read-only fields, so a locked one still appears as a switch, and everything after that
 * test can assume an editable field.
 */
function AttributeInput({
  field,
  featureName,
  value,
  problem,
  disabled,
  onChange,
}: Omit<InputProps, 'label'> & {
  field: AttributeFieldDef
  featureName: string
  problem: Text | undefined
}) {
  const label = field.input_limit === 'required' ? `${field.name} *` : field.name
  const help = field.remark.trim() || undefined
  // A length below 1 means that the field has no limit.
  const maxLength = field.text_length >= 1 ? field.text_length : undefined
  const notSet = tr('Not set', 'تعیین نشده')
  const row = { title: label, subtitle: help, problem, disabled }

  // "true" in any letter case is on and everything else, an empty value included, is off.
  // Switching writes "true" or "false" in small letters.
  if (field.type === 'checkbox') {
    return (
      <SwitchRow
        {...row}
        value={value.toLowerCase() === 'true'}
        disabled={disabled || !isEditable(field)}
        onChange={(isOn) => onChange(String(isOn))}
      />
    )
  }
  if (!isEditable(field)) return <ValueRow {...row} value={value || notSet} valueColor="text.secondary" />

  // Leaving the sheet without a choice gives undefined, and the old value then stays. A field
  // without options gets a message instead of an empty sheet.
  async function choose(): Promise<void> {
    if (field.options.length === 0) {
      showMessage(tr(`${field.name} has no choices defined`, `برای ${field.name} گزینه‌ای تعریف نشده است`))
      return
    }
    const option = await showTextPickerSheet(field.name, field.options, value)
    if (option !== undefined) onChange(option)
  }

  // False for a field that takes no codes, which React draws as nothing. A scan that ends without
  // a text leaves the value alone.
  const scan = field.scan_code && (
    <IconAction
      icon={QrCodeScanner}
      color="primary"
      label={joinTexts(scanCodeLabel, ` — ${field.name}`)}
      disabled={disabled}
      onClick={() => void askCode().then((text) => text !== undefined && onChange(text))}
    />
  )

  switch (field.type) {
    case 'dropdown':
      return <ValueRow {...row} value={value || notSet} onClick={() => void choose()} />
    case 'file':
      // The value is the photo's file name. Once there is one, it replaces the help text, and the
      // picture replaces the request to take a photo; tapping the row again takes another.
      return (
        <ValueRow
          {...row}
          icon={CameraAlt}
          subtitle={value || help}
          value={value === '' ? tr('Take photo', 'گرفتن عکس') : undefined}
          end={value !== '' && <Photo fileName={value} />}
          onClick={() => void takePhoto(featureName, onChange)}
        />
      )
    case 'date':
    case 'time':
      // A time is held with seconds but edited without them: "14:30:00" is shown as "14:30", and a
      // typed "14:30" goes back as "14:30:00". A cleared input stays empty instead of becoming
      // ":00".
      return (
        <FieldFrame>
          <PlainField
            label={label}
            help={help}
            error={problem}
            type={field.type}
            value={field.type === 'time' ? value.slice(0, 5) : value}
            disabled={disabled}
            onChange={(typed) => onChange(field.type === 'time' && typed !== '' ? `${typed}:00` : typed)}
          />
        </FieldFrame>
      )
    case 'integer':
    case 'decimal':
      // An entry beyond the limit is refused whole, unless it is shorter than the present value.
      // With a limit of 5, a stored "1234567" can thus still be shortened to "123456" and further.
      return (
        <FieldFrame>
          <NumberField
            label={label}
            help={help}
            error={problem}
            signed={field.type === 'decimal'}
            coordinate
            end={scan}
            value={value}
            disabled={disabled}
            onChange={(typed) => {
              // A number that is cut off is another number.
              if (!maxLength || typed.length <= maxLength || typed.length < value.length) onChange(typed)
            }}
          />
        </FieldFrame>
      )
    default:
      // Takes every type not named above as plain text. Here the browser itself stops the typing
      // at maxLength.
      return (
        <FieldFrame>
          <PlainField
            label={label}
            help={help}
            error={problem}
            maxLength={maxLength}
            end={scan}
            value={value}
            disabled={disabled}
            onChange={onChange}
          />
        </FieldFrame>
      )
  }
}

/**
 * Only the file name is stored, so the path is built from the folder of the project that is active
 * now. The alt text is empty because the row already shows the name.
 */
function Photo({ fileName }: { fileName: string }) {
  const path = `${projectPhotosDirectory(projectList.active?.name ?? '')}/${fileName}`
  return (
    <Box
      component="img"
      src={dataFileAddress(path)}
      alt=""
      sx={{ flex: 'none', width: 72, height: 72, objectFit: 'cover', borderRadius: '12px' }}
    />
  )
}

async function takePhoto(featureName: string, onChange: (fileName: string) => void): Promise<void> {
  const photo = await openScreen('pointPhoto', { name: featureName })
  if (!photo) return
  // Read after the photo screen has closed, so the photo goes to the project that is open at that
  // moment.
  const project = projectList.active
  if (!project) {
    showMessage(tr('Open a project to store photos', 'برای ذخیره عکس یک پروژه باز کنید'))
    return
  }
  try {
    // The field changes only after the photo has been filed, and to the name that filing returned.
    // If filing fails, the previous value stays.
    onChange(await filePhoto(project.name, featureName, photo))
  } catch (error) {
    engineDebugLog(`gis attribute photo: filing failed: ${errorText(error)}`)
    const reason = failureReason(error)
    showMessage(tr(`Photo could not be saved: ${reason}`, `عکس ذخیره نشد: ${reason}`), { kind: 'error' })
  }
}
