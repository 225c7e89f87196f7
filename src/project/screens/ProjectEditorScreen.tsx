/*
 * Edits the settings of a project in a form and saves them, for a new project as well as an
 * existing one. The fields are filled once from the record or from defaults and then live in local
 * state; nothing is stored until saveProject accepts them. A refusal that concerns the name is
 * shown at its field, other refusals as a message. The coordinate system can also be suggested
 * from the receiver's current position, which changes the form after a confirmation. The header
 * card at the top is drawn from the same form and so follows the typing.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAltOutlined'
import CalendarToday from '@mui/icons-material/CalendarToday'
import Check from '@mui/icons-material/Check'
import Close from '@mui/icons-material/Close'
import CreateNewFolder from '@mui/icons-material/CreateNewFolderOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import MyLocation from '@mui/icons-material/MyLocation'
import Public from '@mui/icons-material/Public'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import TerrainOutlined from '@mui/icons-material/TerrainOutlined'
import TuneOutlined from '@mui/icons-material/TuneOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { useRef, useState } from 'react'
import { showMessageDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openDialog, type ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { Badge, SectionCard } from '../../app/ui/cards.tsx'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { ChoiceRow, SettingsIconBadge, SwitchRow, TextRow } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { Ltr } from '../../app/ui/theme.tsx'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { livePosition } from '../../receiver/link/epochs.ts'
import { codeTemplates, templateDisplayName } from '../codes/codeTemplates.ts'
import { type ProjectForm, saveProject } from '../projectActions.ts'
import { suggestedCoordinateSystem, todayShamsiCompact, utmZoneChoices } from '../projectLabels.ts'
import { DEFAULT_COORDINATE_SYSTEM, type ProjectRecord } from '../projectList.ts'

/** Creates a project, or changes one. Closes with true after it was saved. */
export default function ProjectEditorScreen({
  args: { project },
  close,
}: ScreenProps<{ project?: ProjectRecord }, boolean>) {
  const t = useText()
  // Taken once when the screen opens. The default name, the comparison and the button below thus
  // agree on one date, even if midnight passes while the form is open.
  const [today] = useState(todayShamsiCompact)
  // The function runs on the first render only, so a later change of the record does not overwrite
  // what has been typed. Without a project the name starts as today's date.
  const [form, setForm] = useState<ProjectForm>(() => ({
    name: project?.name ?? today,
    coordinate_system: project?.coordinate_system ?? DEFAULT_COORDINATE_SYSTEM,
    code_template_id: project?.code_template_id ?? '',
    outsourcing: project?.outsourcing ?? false,
    description: project?.description ?? '',
  }))
  const [nameProblem, setNameProblem] = useState<Text>()
  const [saving, setSaving] = useState(false)
  // Sits on the box around the row, since the input itself is created inside TextRow; save looks
  // for it from here.
  const nameField = useRef<HTMLDivElement>(null)
  const templates = useNotified(codeTemplates, () => codeTemplates.records)

  // Merges into the form of the current render. Two calls from one handler would both start from
  // that same form and the second would undo the first, so fields that change together belong in
  // one call. Any new name, even an empty one, removes the complaint about the old one.
  function change(fields: Partial<ProjectForm>): void {
    setForm({ ...form, ...fields })
    if (fields.name !== undefined) setNameProblem(undefined)
  }

  // Passes the record along with the form; without a record this is a new project. The saving flag
  // blocks both save buttons and Cancel meanwhile, and is taken back before the result is looked
  // at, so that the form can be used again after a refusal.
  async function save(): Promise<void> {
    setSaving(true)
    const result = await saveProject(project, form)
    setSaving(false)
    if (result.ok) {
      // A warning comes with a successful save: the screen closes all the same, and the message
      // stays for 10 seconds.
      if (result.warning) showMessage(result.warning, { kind: 'error', durationMs: 10_000 })
      close(true)
    } else if (result.field === 'name') {
      // The name field may be scrolled out of sight when Save is pressed, as there is a button at
      // the top and one at the bottom. So it is brought to the middle and focused, ready for
      // another name.
      setNameProblem(result.text)
      nameField.current?.scrollIntoView({ block: 'center' })
      nameField.current?.querySelector('input')?.focus()
    } else showMessage(result.text, { kind: 'error' })
  }

  // Reads the position once, at the tap; later positions change neither the dialog nor the
  // suggestion. Without a position it explains what is needed and ends.
  async function suggestZone(): Promise<void> {
    const position = livePosition.value
    if (!position) {
      await showMessageDialog({
        title: tr('No position available', 'موقعیتی در دسترس نیست'),
        text: tr(
          'Connect a Plovex device and wait for a valid NMEA fix, then tap this helper again to auto-detect the proper UTM zone.',
          'یک دستگاه GNSS بلوتوث متصل کنید و منتظر فیکس معتبر NMEA بمانید، سپس دوباره این دکمه را بزنید تا زون UTM مناسب به‌طور خودکار شناسایی شود.',
        ),
      })
      return
    }
    const zone = suggestedCoordinateSystem(position)
    const applied = await openDialog<boolean>((closeDialog) => (
      <ZoneSuggestion position={position} zone={zone} close={closeDialog} />
    ))
    // Works on the latest form instead of using change, because the form seen by this function
    // dates from before the dialog was awaited. Cancelling leaves the coordinate system as it was,
    // and applying it still needs a save.
    if (applied) setForm((latest) => ({ ...latest, coordinate_system: zone }))
  }

  // A project may carry a coordinate system that is not among the choices. It is added at the end,
  // so the row can show it and opening the editor does not replace it. With choices A and B and a
  // stored C, the items are A, B and C; after picking A, C is gone from the list.
  const zones = utmZoneChoices.includes(form.coordinate_system)
    ? utmZoneChoices
    : [...utmZoneChoices, form.coordinate_system]
  // If no template has the stored id, the row shows None instead of a value missing from its
  // items. The form itself keeps the id until another choice is made, so the template appears if
  // it turns up in the records later.
  const templateId = templates.some(({ id }) => id === form.code_template_id) ? form.code_template_id : ''

  return (
    <Screen
      title={project ? tr('Edit project', 'ویرایش پروژه') : tr('Create new project', 'ایجاد پروژه جدید')}
      actions={
        <Button color="inherit" startIcon={<SaveOutlined />} disabled={saving} onClick={() => void save()}>
          {t(tr('SAVE', 'ذخیره'))}
        </Button>
      }
    >
      <EditorHeader project={project} form={form} />

      <SectionCard
        title={tr('Identity', 'شناسه')}
        subtitle={tr('A short name shown across the app', 'نام کوتاهی که در سراسر برنامه نمایش داده می‌شود')}
      >
        <Box ref={nameField}>
          <TextRow
            title={tr('Project name', 'نام پروژه')}
            value={form.name}
            onChange={(name) => change({ name })}
            error={nameProblem}
          />
          {form.name !== today && (
            <Button
              startIcon={<CalendarToday />}
              onClick={() => change({ name: today })}
              sx={{ mx: 1, mb: 0.5 }}
            >
              {t(tr('Use today (Shamsi): ', 'امروز (شمسی): '))}
              {today}
            </Button>
          )}
        </Box>
      </SectionCard>

      <SectionCard
        title={tr('Reference system', 'سیستم مرجع')}
        subtitle={tr('Coordinate system used for surveys', 'سیستم مختصات مورد استفاده برای برداشت‌ها')}
        note={tr(
          'Tap the location button to auto-detect the UTM zone from your position.',
          'برای شناسایی خودکار زون UTM از موقعیت خود، دکمه مکان را بزنید.',
        )}
      >
        <Box sx={{ display: 'flex', alignItems: 'center', pr: 0.5 }}>
          <Box sx={{ flex: 1, minWidth: 0 }}>
            <ChoiceRow
              title={tr('Coordinate system', 'سیستم مختصات')}
              value={form.coordinate_system}
              items={zones}
              label={(zone) => zone}
              onChange={(coordinate_system) => change({ coordinate_system })}
            />
          </Box>
          <IconAction
            icon={MyLocation}
            color="primary"
            label={tr('Detect UTM zone from current position', 'شناسایی زون UTM از موقعیت فعلی')}
            onClick={() => void suggestZone()}
          />
        </Box>
      </SectionCard>

      <SectionCard
        title={tr('Project setup', 'پیکربندی پروژه')}
        subtitle={tr('Code template and project options', 'قالب کد و گزینه‌های پروژه')}
      >
        <ChoiceRow
          title={tr('Code template', 'قالب کد')}
          subtitle={tr('Quick codes offered in the survey Code list', 'کدهای سریع موجود در فهرست کد برداشت')}
          value={templateId}
          items={['', ...templates.map(({ id }) => id)]}
          label={(id) => {
            // The number in brackets is the count of the template's entries, as in "Roads  (12)".
            // An id that finds no template reads as None.
            const template = codeTemplates.find(id)
            return template
              ? `${templateDisplayName(template)}  (${template.entries.length})`
              : tr('None', 'هیچ‌کدام')
          }}
          onChange={(code_template_id) => change({ code_template_id })}
        />
        <SwitchRow
          title={tr('Outsourcing project', 'پروژه برون‌سپاری')}
          subtitle={tr(
            'Mark this project as outsourced work',
            'علامت‌گذاری این پروژه به‌عنوان کار برون‌سپاری‌شده',
          )}
          value={form.outsourcing}
          onChange={(outsourcing) => change({ outsourcing })}
        />
      </SectionCard>

      <SectionCard
        title={tr('Notes', 'یادداشت‌ها')}
        subtitle={tr(
          'Optional description, site references, contacts…',
          'توضیحات اختیاری، مراجع سایت، مخاطبین…',
        )}
      >
        <TextRow
          title={tr('Description (optional)', 'توضیحات (اختیاری)')}
          lines={[3, 6]}
          value={form.description}
          onChange={(description) => change({ description })}
        />
      </SectionCard>

      <Box sx={{ display: 'flex', gap: 1.25, mt: 1 }}>
        <Button
          variant="outlined"
          startIcon={<Close />}
          disabled={saving}
          onClick={() => close(false)}
          sx={{ flex: 'none' }}
        >
          {t(tr('Cancel', 'انصراف'))}
        </Button>
        <MainActionButton
          icon={Check}
          busy={saving}
          label={project ? tr('Save changes', 'ذخیره تغییرات') : tr('Create project', 'ایجاد پروژه')}
          onClick={() => void save()}
        />
      </Box>
      <Typography variant="body2" color="textSecondary" sx={{ textAlign: 'center' }}>
        {t(
          project
            ? tr('Changes apply immediately to this project.', 'تغییرات بلافاصله روی این پروژه اعمال می‌شوند.')
            : tr(
                'New projects appear in the Projects list. Tap a project to make it active.',
                'پروژه‌های جدید در فهرست پروژه‌ها نمایان می‌شوند. برای فعال کردن، روی پروژه ضربه بزنید.',
              ),
        )}
      </Typography>
    </Screen>
  )
}

/**
 * Sums up the project as it would be saved. Name, coordinate system and outsourcing come from the
 * form and change at once; the geoid and seven_param are not part of the form and come from the
 * record. The name is trimmed for display only, so one made of blanks reads as untitled here while
 * the field keeps it.
 */
function EditorHeader({ project, form }: { project: ProjectRecord | undefined; form: ProjectForm }) {
  const t = useText()
  // A new project has no record and falls back to the same marker that hides the badge.
  const geoid = project?.geoid_model ?? '--NONE--'
  // Counts the flags that are set, true being 1 and false 0. Outsourcing together with seven_param
  // gives "2 options", one of them alone "1 option", and with 0 the badge is left out.
  const options = Number(form.outsourcing) + Number(project?.seven_param ?? false)
  return (
    <Paper variant="outlined" sx={{ display: 'flex', gap: 1.5, p: 1.75, borderRadius: '18px' }}>
      <SettingsIconBadge icon={project ? EditOutlined : CreateNewFolder} />
      <Box sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 0.5 }}>
        <Typography variant="body2" color="textSecondary">
          {t(project ? tr('Editing project', 'در حال ویرایش پروژه') : tr('New project', 'پروژه جدید'))}
        </Typography>
        <Typography variant="h6" component="p" noWrap>
          <bdi>{form.name.trim() || t(tr('Untitled project', 'پروژه بی‌نام'))}</bdi>
        </Typography>
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
          <Badge icon={Public} text={form.coordinate_system} />
          {geoid !== '--NONE--' && <Badge icon={TerrainOutlined} text={geoid} />}
          {options > 0 && (
            <Badge
              icon={TuneOutlined}
              text={tr(options === 1 ? '1 option' : `${options} options`, `${options} گزینه`)}
            />
          )}
        </Box>
      </Box>
    </Paper>
  )
}

/**
 * Shows the position next to the zone worked out from it, so that the user can judge the
 * suggestion. It changes nothing itself: submitting closes with true, and the caller then puts the
 * zone into the form.
 */
function ZoneSuggestion({
  position,
  zone,
  close,
}: {
  position: LatLon
  zone: string
  close: (applied?: boolean) => void
}) {
  const t = useText()
  // The const assertion keeps each pair a tuple, so the label stays a text and the degrees a
  // number when they are taken apart below. The English label serves as the key. Six decimals, as
  // in 35.500000°, resolve about 0.1 m of latitude.
  const rows = [
    [tr('Lat', 'عرض'), position.latDeg],
    [tr('Lon', 'طول'), position.lonDeg],
  ] as const
  return (
    <DialogFrame
      title={tr('Suggested UTM zone', 'زون UTM پیشنهادی')}
      onSubmit={() => close(true)}
      buttons={<DialogButtons close={close} ok={tr('Apply', 'اعمال')} />}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25 }}>
        <SettingsIconBadge icon={AddLocationAlt} />
        <Typography>{t(tr('Based on the device position:', 'بر اساس موقعیت دستگاه:'))}</Typography>
      </Box>
      <Paper variant="outlined" sx={{ px: 1.75, py: 1.25 }}>
        {rows.map(([label, degrees]) => (
          <Typography key={label.en}>
            {t(label)}: <Ltr inline>{degrees.toFixed(6)}°</Ltr>
          </Typography>
        ))}
      </Paper>
      <Typography component="div" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        {t(tr('Suggested:', 'پیشنهاد:'))} <Badge text={zone} tone="primary" />
      </Typography>
    </DialogFrame>
  )
}
