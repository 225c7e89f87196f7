/*
 * Shows the active project's coordinate system as a list of groups and edits it through a draft.
 * The screen makes one ValueHolder when it opens and shares it with the header, the sections and
 * the pages opened from them; useValue redraws a reader when the holder gets a new definition.
 * Edits replace the definition rather than change it in place, which keeps the saved one intact
 * for comparison. Confirm hands the whole draft to projectCoordinateSystem and closes the screen
 * once that has succeeded.
 */
import Check from '@mui/icons-material/Check'
import EditOutlined from '@mui/icons-material/EditOutlined'
import GridOn from '@mui/icons-material/GridOn'
import Height from '@mui/icons-material/Height'
import LandscapeOutlined from '@mui/icons-material/LandscapeOutlined'
import OpenWith from '@mui/icons-material/OpenWith'
import Public from '@mui/icons-material/Public'
import Straighten from '@mui/icons-material/Straighten'
import SwapHoriz from '@mui/icons-material/SwapHoriz'
import TerrainOutlined from '@mui/icons-material/TerrainOutlined'
import ThreeDRotation from '@mui/icons-material/ThreeDRotation'
import TravelExplore from '@mui/icons-material/TravelExplore'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { type ComponentProps, useState } from 'react'
import { confirmDiscard } from '../../app/confirmDiscard.ts'
import { showTextInputDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen, type ScreenProps } from '../../app/navigation.ts'
import { settingsFailureReason } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge, SectionCard } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { atMostLines } from '../../app/ui/theme.tsx'
import { ValueHolder } from '../../app/valueHolder.ts'
import {
  type CoordinateSystemDefinition,
  datumTransformModels,
  projectionModes,
  utmDefinitionFromProjection,
  verticalAdjustTypes,
} from '../../geodesy/coordinateSystem.ts'
import { projectCoordinateSystem } from '../../geodesy/projectCoordinateSystem.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'
import { ellipsoidDisplayName } from './builtinEllipsoids.ts'
import type { CoordinateSystemPage } from './CoordinateSystemPageScreen.tsx'
import { type Draft, GridInForceNote } from './editorRows.tsx'

/** Describes the active project's coordinate system. Nothing is saved before Confirm. */
export default function CoordinateSystemEditorScreen({ close }: ScreenProps) {
  // State without a setter keeps the definition as it was when the screen opened. It stays the
  // basis for comparison even if projectCoordinateSystem.definition is replaced in the meantime.
  const [saved] = useState(projectCoordinateSystem.definition)
  // The holder must remain the same object while the screen is open, because the pages opened from
  // here write into it. The initializer function makes React create it for the first render
  // instead of on each one.
  const [draft] = useState<Draft>(() => new ValueHolder(saved))
  const definition = useValue(draft)
  const [isSaving, setSaving] = useState(false)
  // Compares contents, since an edit yields a new object even when the values are equal. Changing
  // a value and then setting it back therefore counts as unchanged. The order of keys matters to
  // this comparison; a spread that overrides an existing key keeps it.
  const isChanged = JSON.stringify(definition) !== JSON.stringify(saved)
  // Asks before leaving just while there is something to lose; with undefined there is no question
  // to answer.
  useBackGuard(isChanged ? confirmDiscard : undefined)

  // Works with the definition of the render in which the button was tapped, so the name in the
  // message is that of the system handed over for saving.
  async function confirm(): Promise<void> {
    // Keeps the button busy until the promise resolves. A failed save is expected as the value
    // false, not as an exception, and the flag is cleared for both outcomes.
    setSaving(true)
    const isSaved = await projectCoordinateSystem.saveProjectCoordinateSystem(definition)
    setSaving(false)
    const { name } = definition
    if (!isSaved) {
      const reason = settingsFailureReason()
      showMessage(
        tr(`Coordinate system "${name}" not saved: ${reason}`, `سیستم مختصات «${name}» ذخیره نشد: ${reason}`),
        { kind: 'error' },
      )
      // Leaves the screen open with the draft untouched, so that the user can try again without
      // entering anything twice.
      return
    }
    showMessage(tr(`Coordinate system "${name}" saved`, `سیستم مختصات «${name}» ذخیره شد`), {
      kind: 'success',
    })
    // Reached after a successful save, never after a failed one.
    close()
  }

  return (
    <Screen
      title={tr('Coordinate System', 'سیستم مختصات')}
      footer={
        <ActionBar>
          <MainActionButton
            icon={Check}
            label={tr('Confirm', 'تأیید')}
            busy={isSaving}
            onClick={() => void confirm()}
          />
        </ActionBar>
      }
    >
      <Header draft={draft} />
      <GridInForceNote />
      <Sections draft={draft} />
    </Screen>
  )
}

/**
 * Summarises the draft in a name and three badges, and lets the name be changed. It reads the
 * holder itself, so changes made on other pages appear here without passing through props.
 */
function Header({ draft }: { draft: Draft }) {
  const t = useText()
  const definition = useValue(draft)
  const { name, ellipsoid, projection } = definition
  // mode selects the entry, and proj tells which kind of projection it is. For "utm" the badge
  // shows the zone, which says more than the label of the mode.
  const { label, proj } = projectionModes[projection.mode]
  const adjustments = countEnabledAdjustments(definition)

  async function rename(): Promise<void> {
    const typed = await showTextInputDialog({
      title: tr('Coordinate system name', 'نام سیستم مختصات'),
      initial: name,
    })
    // undefined leaves the name alone, while an empty entry becomes "default", so that the system
    // does not end up without a name. The spread reads draft.value after the dialog has closed,
    // not the definition captured before it, so a change made in between is kept.
    if (typed !== undefined) draft.value = { ...draft.value, name: typed || 'default' }
  }

  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden' }}>
      <ButtonBase
        onClick={() => void rename()}
        sx={{ width: '100%', gap: 1.5, px: 1.75, pt: 1.5, pb: 1, justifyContent: 'space-between' }}
      >
        <Typography component="span" sx={{ ...atMostLines(1), fontSize: '1.5rem', fontWeight: 800 }}>
          <bdi>{name}</bdi>
        </Typography>
        <EditOutlined color="primary" titleAccess={t(tr('Rename', 'تغییر نام'))} />
      </ButtonBase>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75, px: 1.75, pb: 1.75 }}>
        <Badge text={ellipsoidDisplayName(ellipsoid)} />
        <Badge text={proj === 'utm' ? utmZoneLabel(utmDefinitionFromProjection(projection)) : label} />
        <Badge tone={adjustments > 0 ? 'primary' : 'neutral'} text={adjustmentsText(adjustments)} />
      </Box>
    </Paper>
  )
}

/**
 * With seven and offsets switched on this gives 2. The ellipsoid, the projection and the grid
 * files do not count, as they have no use flag here. A new group with such a flag must be added to
 * this list by hand, as well as to Sections.
 */
function countEnabledAdjustments(definition: CoordinateSystemDefinition): number {
  const { seven, four, heightFit, vertAdj, offsets, gridToGround } = definition
  return [seven, four, heightFit, vertAdj, offsets, gridToGround].filter(({ use }) => use).length
}

/**
 * English needs a singular, "1 adjustment" against "3 adjustments"; the Persian noun stays the
 * same after a number.
 */
function adjustmentsText(count: number): Text {
  if (count === 0) return tr('No adjustments', 'بدون تصحیح')
  return tr(count === 1 ? '1 adjustment' : `${count} adjustments`, `${count} تصحیح`)
}

/**
 * Lists the groups as rows that show their present state. Switched-off groups remain tappable,
 * since their page is opened in the same way.
 */
function Sections({ draft }: { draft: Draft }) {
  const definition = useValue(draft)
  const { ellipsoid, projection, seven, four, heightFit, vertAdj, offsets, gridToGround } = definition
  const { label, proj } = projectionModes[projection.mode]
  // Called whatever the mode is, unlike in Header, so utmDefinitionFromProjection must accept
  // other projections too. The zone is shown just when proj is "utm".
  const { zone } = utmDefinitionFromProjection(projection)
  // Gives the onClick to spread into a row. The page receives the holder and not a copy of the
  // definition, so what is changed there shows up in these rows at once.
  const link = (page: CoordinateSystemPage) => ({
    onClick: () => void openScreen('coordinateSystemPage', { page, draft }),
  })
  return (
    <>
      <SectionCard title={tr('Datum & projection', 'دیتوم و تصویر')}>
        <ValueRow
          icon={Public}
          title={tr('Ellipsoid', 'بیضوی')}
          value={ellipsoidDisplayName(ellipsoid)}
          {...link('ellipsoid')}
        />
        <ValueRow
          icon={TravelExplore}
          title={tr('Projection', 'تصویر')}
          value={proj === 'utm' ? tr(`UTM zone\u00a0${zone}`, `زون UTM\u00a0${zone}`) : label}
          {...link('projection')}
        />
      </SectionCard>
      <SectionCard title={tr('Transformations', 'تبدیل‌ها')}>
        <GroupRow
          icon={ThreeDRotation}
          title={tr('7 Parameters', 'هفت پارامتر')}
          subtitle={tr('Datum shift', 'انتقال دیتوم')}
          isOn={seven.use}
          value={datumTransformModels[seven.model]}
          {...link('seven')}
        />
        <GroupRow
          icon={SwapHoriz}
          title={tr('4 Parameters', 'چهار پارامتر')}
          subtitle={tr('Horizontal adjustment', 'تصحیح افقی')}
          isOn={four.use}
          {...link('four')}
        />
        <GroupRow
          icon={LandscapeOutlined}
          title={tr('Height Fitting', 'برازش ارتفاعی')}
          subtitle={tr('Geoid surface', 'سطح ژئوئید')}
          isOn={heightFit.use}
          {...link('heightFit')}
        />
        <GroupRow
          icon={Height}
          title={tr('Vertical Adjustment', 'تنظیم قائم')}
          subtitle={
            vertAdj.use ? verticalAdjustTypes[vertAdj.type] : tr('Constant and slopes', 'ثابت و شیب‌ها')
          }
          isOn={vertAdj.use}
          {...link('vertAdj')}
        />
      </SectionCard>
      <SectionCard title={tr('Ground corrections', 'تصحیحات زمینی')}>
        <GroupRow
          icon={Straighten}
          title={tr('Grid to Ground', 'شبکه به زمین')}
          subtitle={tr('Combined scale factor', 'ضریب مقیاس ترکیبی')}
          isOn={gridToGround.use}
          value={gridToGround.cf.toFixed(8)}
          {...link('gridToGround')}
        />
        <GroupRow
          icon={OpenWith}
          title={tr('Local Offsets', 'آفست‌های محلی')}
          subtitle={tr('Constant N / E / elevation shift', 'انتقال ثابت شمال / شرق / ارتفاع')}
          isOn={offsets.use}
          {...link('offsets')}
        />
      </SectionCard>
      <SectionCard title={tr('Grid files', 'فایل‌های شبکه')}>
        <GridFileRow
          icon={GridOn}
          title={tr('Plane Grid File', 'فایل شبکه مسطحاتی')}
          path={definition.planeGridFile}
        />
        <GridFileRow
          icon={TerrainOutlined}
          title={tr('Geoid File', 'فایل ژئوئید')}
          path={definition.geoidFile}
        />
      </SectionCard>
    </>
  )
}

/** A group that is on shows its value or "ON", one that is off neither. */
function GroupRow({ isOn, value, ...row }: ComponentProps<typeof ValueRow> & { isOn: boolean }) {
  // The badge stands in for a missing value: "7 Parameters" passes its model and shows that, "4
  // Parameters" passes none and shows ON. When the group is off, the expression for end is false,
  // which React renders as nothing. The spread comes first so that the properties derived from
  // isOn win over those in row.
  return (
    <ValueRow
      {...row}
      isOff={!isOn}
      value={isOn ? value : undefined}
      end={isOn && value === undefined && <Badge tone="primary" text={tr('ON', 'روشن')} />}
    />
  )
}

/**
 * An empty path stands for no file and gives a dimmed row with "None"; any other path gives the
 * badge, without showing the path. The title must be a pair of texts rather than any Text, because
 * the message uses its English and Persian parts separately.
 */
function GridFileRow({
  title,
  path,
  icon,
}: { title: ReturnType<typeof tr>; path: string } & Pick<ComponentProps<typeof ValueRow>, 'icon'>) {
  return (
    <ValueRow
      icon={icon}
      title={title}
      isOff={path === ''}
      value={path === '' ? tr('None', 'هیچ‌کدام') : undefined}
      valueColor="text.secondary"
      end={path !== '' && <Badge tone="primary" text={tr('ON', 'روشن')} />}
      onClick={() =>
        showMessage(tr(`${title.en} is not implemented yet`, `${title.fa} هنوز پیاده‌سازی نشده است`))
      }
    />
  )
}
