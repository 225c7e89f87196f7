/*
 * Shows a colour as a button and lets the user replace it from a fixed palette. A tap opens the
 * picker as a dialog whose promise gives the chosen number or undefined, and only a number reaches
 * onChange. The swatch keeps no colour of its own: the new one appears when the parent passes it
 * back in.
 */
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { useTheme } from '@mui/material/styles'
import { colorToHexRgb } from '../../app/argb.ts'
import { openDialog } from '../../app/navigation.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { CancelButton, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'

/**
 * Eight hex digits, alpha first, and here always ff for opaque. The values must differ from each
 * other, because the picker uses them as React keys.
 */
const presets: [argb: number, name: Text][] = [
  [0xff0000ff, tr('Blue', 'آبی')],
  [0xffff0000, tr('Red', 'قرمز')],
  [0xff00c000, tr('Green', 'سبز')],
  [0xffffc000, tr('Yellow', 'زرد')],
  [0xffff8000, tr('Orange', 'نارنجی')],
  [0xff8e24aa, tr('Purple', 'بنفش')],
  [0xff00bcd4, tr('Cyan', 'فیروزه‌ای')],
  [0xffe91e63, tr('Pink', 'صورتی')],
  [0xff000000, tr('Black', 'سیاه')],
  [0xffffffff, tr('White', 'سفید')],
  [0xff795548, tr('Brown', 'قهوه‌ای')],
  [0xff607d8b, tr('Grey', 'خاکستری')],
]

/** A box of a colour; a tap picks another one. A chosen colour is reported also when it is the same. */
export function ColorSwatch({
  title,
  color,
  onChange,
  caption,
  grow,
}: {
  /** What the colour is for, read out. */
  title: Text
  /**
   * An unsigned ARGB number like those in the presets. The signed form of the same bits, -16776961
   * for blue, would equal no preset, and the picker would mark none as selected.
   */
  color: number
  /**
   * Not called when the dialog is cancelled.
   */
  onChange: (color: number) => void
  /** Written on the box. */
  caption?: Text
  /**
   * Shares the free space of a flex row instead of keeping the fixed width of 64 px.
   */
  grow?: boolean
}) {
  const t = useText()
  const { palette } = useTheme()
  // The contrast colour of the caption is derived from this same string, so the caption stays
  // readable on dark and light boxes.
  const css = colorToHexRgb(color)
  return (
    <ButtonBase
      aria-label={t(joinTexts(title, tr(': colour', ': رنگ')))}
      onClick={() =>
        void showColorPickerDialog(color).then((chosen) => chosen !== undefined && onChange(chosen))
      }
      sx={{
        flex: grow ? 1 : 'none',
        width: 64,
        height: 44,
        border: 1,
        borderColor: colors.outline,
        borderRadius: '12px',
        fontWeight: 600,
      }}
      style={{ backgroundColor: css, color: palette.getContrastText(css) }}
    >
      {caption && t(caption)}
    </ButtonBase>
  )
}

/**
 * Resolves to undefined when no colour was picked, which the caller tests for explicitly instead
 * of by truthiness, so that a colour of 0 would still count.
 */
function showColorPickerDialog(current: number): Promise<number | undefined> {
  return openDialog<number>((close) => <ColorPicker current={current} close={close} />)
}

/**
 * One tap on a preset both chooses and closes, so there is no confirm button; Cancel closes
 * without a value. A current colour outside the presets is allowed and simply leaves every circle
 * without the outline.
 */
function ColorPicker({ current, close }: { current: number; close: (color?: number) => void }) {
  const t = useText()
  return (
    <DialogFrame title={tr('Pick a color', 'انتخاب رنگ')} buttons={<CancelButton onClick={() => close()} />}>
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: 'repeat(4, 56px)',
          justifyContent: 'space-evenly',
          gap: '16px',
        }}
      >
        {presets.map(([argb, name]) => (
          <ButtonBase
            key={argb}
            aria-label={t(name)}
            aria-pressed={argb === current}
            onClick={() => close(argb)}
            style={{ backgroundColor: colorToHexRgb(argb) }}
            sx={{
              height: 56,
              borderRadius: '50%',
              border: 1,
              borderColor: colors.outline,
              outline: argb === current ? `3px solid ${colors.primary}` : undefined,
              outlineOffset: 2,
            }}
          />
        ))}
      </Box>
    </DialogFrame>
  )
}
