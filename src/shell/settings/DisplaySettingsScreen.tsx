/*
 * Draws the settings page for map symbols, labels and colours, and writes each change straight
 * back to the shared displaySettings value. No draft is kept on the page: a row takes its field
 * name, reads the current value through useValue and passes a partial object to change, which
 * hands it to changeDisplaySettings. Symbols and the position icon are chosen in dialogs whose
 * promise gives an index into a drawing list, or undefined when nothing was chosen. The field
 * types are derived from DisplaySettings, so a row cannot be given a field whose value has the
 * wrong shape.
 */
import ArrowDropDown from '@mui/icons-material/ArrowDropDown'
import LayersOutlined from '@mui/icons-material/LayersOutlined'
import PaletteOutlined from '@mui/icons-material/PaletteOutlined'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import TextFieldsRounded from '@mui/icons-material/TextFieldsRounded'
import TuneRounded from '@mui/icons-material/TuneRounded'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Slider from '@mui/material/Slider'
import Switch from '@mui/material/Switch'
import { type ReactNode, useState } from 'react'
import { colorToHexRgb } from '../../app/argb.ts'
import { openDialog } from '../../app/navigation.ts'
import { comingSoon, openPlannedScreen } from '../../app/plannedScreens.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { CancelButton, DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { SwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import {
  changeDisplaySettings,
  type DisplaySettings,
  displaySettings,
  type LabelStyle,
  type SymbolStyle,
} from '../../map/displaySettings.ts'
import { DrawingView } from '../../map/drawings/DrawingView.tsx'
import type { Drawing } from '../../map/drawings/drawing.ts'
import { pointSymbols, positionIcons } from '../../map/drawings/symbols.ts'
import { ColorSwatch } from './ColorSwatch.tsx'
import { SettingsHeaderBanner } from './SettingsHeaderBanner.tsx'

/**
 * Maps each setting to its own name if its value fits T and to never otherwise; indexing with all
 * the keys then leaves a union of the names that fit. A field newly added to DisplaySettings joins
 * the right union by its type alone.
 */
type KeysOf<T> = {
  [K in keyof DisplaySettings]: DisplaySettings[K] extends T ? K : never
}[keyof DisplaySettings]
type SymbolKey = KeysOf<SymbolStyle>
/**
 * The match goes by structure, so a symbol style that has all the fields of a label style would
 * count as a label too. Taking the symbol keys out keeps the two unions apart.
 */
type LabelKey = Exclude<KeysOf<LabelStyle>, SymbolKey>

/**
 * The order here is the order of the rows on the page. The first entry of each pair is the
 * settings field that is written, the second the title to show.
 */
const labelRows: [LabelKey, Text][] = [
  ['name', tr('Name', 'نام')],
  ['elevation', tr('Point elevation', 'ارتفاع نقطه')],
  ['code', tr('Point code', 'کد نقطه')],
  ['comment', tr('Comment', 'توضیح')],
  ['graphicName', tr('Graphic name', 'نام گرافیکی')],
  ['graphicCode', tr('Graphic code', 'کد گرافیکی')],
]

/**
 * Serves as section title, row title and the first part of the placeholder's text, so the three
 * cannot drift apart.
 */
const layerManagement = tr('Layer management', 'مدیریت لایه‌ها')

/** How points, labels and the own position are drawn; every change shows on open maps at once. */
export default function DisplaySettingsScreen() {
  return (
    <Screen title={tr('Display', 'نمایش')}>
      <SettingsHeaderBanner
        icon={PaletteOutlined}
        title={tr('Display', 'نمایش')}
        subtitle={tr('Map symbols, labels and colours', 'نمادها، برچسب‌ها و رنگ‌های نقشه')}
      />
      <SectionCard icon={LayersOutlined} title={layerManagement}>
        <ValueRow
          title={layerManagement}
          onClick={() =>
            void openPlannedScreen(undefined, layerManagement, {
              comingSoonText: joinTexts(layerManagement, ' — ', comingSoon),
            })
          }
        />
      </SectionCard>
      <SectionCard
        icon={PlaceOutlined}
        title={tr('Display point', 'نمایش نقطه')}
        note={tr(
          'Symbol and Color only apply to points without Code Symbol',
          'نماد و رنگ فقط برای نقاط بدون نماد کد اعمال می‌شود',
        )}
      >
        <SymbolRow field="survey" title={tr('Survey point', 'نقطه برداشت')} />
        <SizeRow field="surveyMarkerSize" title={tr('Marker size', 'اندازه نشانگر')} />
        <SymbolRow field="stake" title={tr('Point to stake', 'نقطه پیاده‌سازی')} />
        <SymbolRow field="input" title={tr('Input point', 'نقطه ورودی')} />
      </SectionCard>
      <SectionCard icon={TextFieldsRounded} title={tr('Style', 'سبک')}>
        {labelRows.map(([field, title]) => (
          <LabelRow key={field} field={field} title={title} />
        ))}
        <SizeRow field="textSize" title={tr('Text size', 'اندازه متن')} />
        <FlagRow
          field="selectedPointsDisplay"
          title={tr('Selected points display', 'نمایش نقاط انتخاب‌شده')}
        />
      </SectionCard>
      <SectionCard icon={TuneRounded} title={tr('Others', 'سایر')}>
        <FlagRow
          field="laserEye"
          title={tr('Laser eye intelligent zoom and focus', 'زوم و فوکوس هوشمند (چشم لیزری)')}
        />
        <FlagRow
          field="featureColorByDate"
          title={tr('Display feature color based on date', 'رنگ عارضه بر اساس تاریخ')}
        />
        <PositionIconRow />
        <BubbleRow />
      </SectionCard>
    </Screen>
  )
}

/**
 * The rows' common way to write settings. The result is dropped with void, so a control does not
 * wait for it, and a rejection is left to the listener for unhandled rejections.
 */
function change(changes: Partial<DisplaySettings>): void {
  void changeDisplaySettings(changes)
}

/**
 * Without titleWidth the title takes all the free space and pushes the controls to the end of the
 * row. With it the title keeps that width, and children that can grow share the rest, which lines
 * them up from row to row.
 */
function Row({ title, titleWidth, children }: { title: Text; titleWidth?: number; children: ReactNode }) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, minHeight: 60, px: 1.75, py: 0.75 }}>
      <Box sx={{ flex: titleWidth ? 'none' : 1, width: titleWidth, minWidth: 0, fontWeight: 600 }}>
        {t(title)}
      </Box>
      {children}
    </Box>
  )
}

/**
 * Works for symbols and labels alike, because it needs no more than their common enabled flag.
 */
function EnabledSwitch({ title, field }: { title: Text; field: SymbolKey | LabelKey }) {
  const t = useText()
  // The whole style is read, not just the flag: the change below puts a complete object under the
  // field, so colour and symbol must be carried over by the spread.
  const style = useValue(displaySettings)[field]
  return (
    <Switch
      checked={style.enabled}
      onChange={(event) => change({ [field]: { ...style, enabled: event.target.checked } })}
      slotProps={{ input: { role: 'switch', 'aria-label': t(title) } }}
    />
  )
}

/**
 * Joins three controls on one style object, and each replaces a single property of it. The
 * picker's answer is compared with undefined and not tested for truth, since index 0 is a valid
 * choice: the first symbol would otherwise be taken for a cancelled dialog.
 */
function SymbolRow({ field, title }: { field: SymbolKey; title: Text }) {
  const style = useValue(displaySettings)[field]
  return (
    <Row title={title}>
      <DrawingButton
        label={joinTexts(title, tr(': symbol', ': نماد'))}
        drawing={pointSymbols[style.symbol]}
        color={style.color}
        onClick={() =>
          void showSymbolPicker(style).then(
            (symbol) => symbol !== undefined && change({ [field]: { ...style, symbol } }),
          )
        }
      />
      <ColorSwatch
        title={title}
        color={style.color}
        onChange={(color) => change({ [field]: { ...style, color } })}
      />
      <EnabledSwitch title={title} field={field} />
    </Row>
  )
}

/**
 * Like SymbolRow but without a drawing to pick, so the swatch grows into the space beside the
 * fixed title.
 */
function LabelRow({ field, title }: { field: LabelKey; title: Text }) {
  const style = useValue(displaySettings)[field]
  return (
    <Row title={title} titleWidth={120}>
      <ColorSwatch
        grow
        title={title}
        color={style.color}
        onChange={(color) => change({ [field]: { ...style, color } })}
      />
      <EnabledSwitch title={title} field={field} />
    </Row>
  )
}

/**
 * Sizes run from 1 to 10 in the slider's default step of 1, and the number beside it reads for
 * example 4/10. The bdi element keeps that fraction in its order inside right-to-left text. The
 * slider reports while it is dragged, so settings are written during the movement and not just at
 * its end.
 */
function SizeRow({ field, title }: { field: 'surveyMarkerSize' | 'textSize'; title: Text }) {
  const t = useText()
  const size = useValue(displaySettings)[field]
  return (
    <Row title={title} titleWidth={120}>
      <Slider
        aria-label={t(title)}
        value={size}
        min={1}
        max={10}
        valueLabelDisplay="auto"
        onChange={(_event, value) => change({ [field]: value })}
        sx={{ mx: 1 }}
      />
      <Box component="bdi" sx={{ width: 44, textAlign: 'end', fontWeight: 600 }}>
        {size}/10
      </Box>
    </Row>
  )
}

function FlagRow({
  field,
  title,
}: {
  /**
   * Just fields with a plain on/off value belong here; styles with an enabled flag go through
   * EnabledSwitch.
   */
  field: 'selectedPointsDisplay' | 'laserEye' | 'featureColorByDate'
  title: Text
}) {
  const value = useValue(displaySettings)[field]
  return <SwitchRow title={title} value={value} onChange={(next) => change({ [field]: next })} />
}

/** Shows the drawing in force; a tap opens the others. */
function DrawingButton({
  label,
  drawing,
  color,
  onClick,
}: {
  label: Text
  drawing: Drawing
  /**
   * A number as the settings hold it; colorToHexRgb turns it into a CSS colour only for drawing.
   */
  color: number
  onClick: () => void
}) {
  const t = useText()
  return (
    <ButtonBase
      aria-label={t(label)}
      onClick={onClick}
      sx={{ minWidth: 60, height: 48, borderRadius: '12px', border: 1, borderColor: colors.outlineSoft }}
    >
      <DrawingView drawing={drawing} size={24} color={colorToHexRgb(color)} />
      <ArrowDropDown aria-hidden />
    </ButtonBase>
  )
}

/** The drawings to choose from, side by side; `marked` is the one in force. */
function DrawingChoice({
  drawings,
  marked,
  color,
  onChoose,
}: {
  drawings: readonly Drawing[]
  /**
   * An index into drawings, the same number that onChoose reports and the settings store.
   * Reordering a drawing list would therefore change what a stored choice shows.
   */
  marked: number
  color: number
  onChoose: (index: number) => void
}) {
  // The index can serve as key because the choices are not reordered while shown. Drawings have no
  // names, so a screen reader hears their position counted from one: index 0 is "1". The frame is
  // an inset shadow, so going from 1px to 3px does not move the neighbours.
  return (
    <Box role="radiogroup" sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
      {drawings.map((drawing, index) => (
        <ButtonBase
          key={index}
          role="radio"
          aria-checked={index === marked}
          aria-label={`${index + 1}`}
          onClick={() => onChoose(index)}
          sx={{
            width: 56,
            height: 56,
            borderRadius: '14px',
            boxShadow: `inset 0 0 0 ${index === marked ? `3px ${colors.primary}` : `1px ${colors.outline}`}`,
          }}
        >
          <DrawingView drawing={drawing} size={30} color={colorToHexRgb(color)} />
        </ButtonBase>
      ))}
    </Box>
  )
}

/**
 * One tap decides: close is passed as onChoose, so the tapped index ends the dialog and becomes
 * the result. Cancel calls close without a value, which gives undefined.
 */
function showSymbolPicker({ symbol, color }: SymbolStyle): Promise<number | undefined> {
  return openDialog<number>((close) => (
    <DialogFrame title={tr('Symbol', 'نماد')} buttons={<CancelButton onClick={() => close()} />}>
      <DrawingChoice drawings={pointSymbols} marked={symbol} color={color} onChoose={close} />
    </DialogFrame>
  ))
}

/**
 * Icon and colour are two separate settings here, not one style object, so each change names its
 * own field and needs no spread. There is no switch in this row.
 */
function PositionIconRow() {
  const { positionIcon, positionColor } = useValue(displaySettings)
  const title = tr('Current Position Icon', 'نماد موقعیت فعلی')
  return (
    <Row title={title}>
      <DrawingButton
        label={title}
        drawing={positionIcons[positionIcon]}
        color={positionColor}
        onClick={() =>
          void showLocationIconPicker(positionIcon, positionColor).then(
            (chosen) => chosen !== undefined && change({ positionIcon: chosen }),
          )
        }
      />
      <ColorSwatch
        title={title}
        color={positionColor}
        onChange={(color) => change({ positionColor: color })}
      />
    </Row>
  )
}

/**
 * The picker is a component of its own because it keeps the marked icon in a hook, which the
 * callback given to openDialog could not do itself.
 */
function showLocationIconPicker(current: number, color: number): Promise<number | undefined> {
  return openDialog<number>((close) => <LocationIconPicker current={current} color={color} close={close} />)
}

function LocationIconPicker({
  current,
  color,
  close,
}: {
  current: number
  color: number
  close: (icon?: number) => void
}) {
  // A tap only moves the mark; the icon is handed over by onSubmit. Submitting without a tap
  // returns the current index, which is then written again unchanged.
  const [marked, setMarked] = useState(current)
  return (
    <DialogFrame
      title={tr('Location icon', 'نماد موقعیت')}
      onSubmit={() => close(marked)}
      buttons={<DialogButtons close={close} />}
    >
      <DrawingChoice drawings={positionIcons} marked={marked} color={color} onChoose={setMarked} />
    </DialogFrame>
  )
}

/**
 * Both swatches grow, so they share the width left by the title. Each has a caption, since the
 * row's title does not tell which of the two colours is meant.
 */
function BubbleRow() {
  const { bubbleNotCenter, bubbleCenter } = useValue(displaySettings)
  const notCentred = tr('-Not center', 'خارج از مرکز')
  const centred = tr('Center', 'مرکز')
  return (
    <Row title={tr('Bubble color', 'رنگ حباب')} titleWidth={90}>
      <ColorSwatch
        grow
        title={notCentred}
        caption={notCentred}
        color={bubbleNotCenter}
        onChange={(color) => change({ bubbleNotCenter: color })}
      />
      <ColorSwatch
        grow
        title={centred}
        caption={centred}
        color={bubbleCenter}
        onChange={(color) => change({ bubbleCenter: color })}
      />
    </Row>
  )
}
