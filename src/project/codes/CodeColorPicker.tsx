/*
 * Shows the preset colours as a wrapping row of round-cornered buttons and hands the tapped one to
 * `close`. It keeps no state: the caller passes in the current colour, and a tap ends the choice
 * at once, with no separate confirmation. Texts have defaults for quick codes, which a caller with
 * another purpose can replace.
 */
import Check from '@mui/icons-material/Check'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { colorToHexRgb } from '../../app/argb.ts'
import { type Text, tr } from '../../app/texts.ts'
import { LayerTitle } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { codeColors } from './codePresets.ts'

/** Answers one of the preset colours. */
export function CodeColorPicker({
  title = tr('Pick a color', 'انتخاب رنگ'),
  text = tr(
    'Used for the marker, polyline or fill of this code.',
    'برای نشانگر، خط یا پرکردن این کد استفاده می‌شود.',
  ),
  current,
  close,
}: {
  title?: Text
  /**
   * Pass '' to leave the explanation out; leaving the prop out shows the default text instead.
   */
  text?: Text
  /**
   * Compared with the `argb` numbers of the presets; a colour that is not among them leaves no
   * button marked.
   */
  current: number
  close: (color?: number) => void
}) {
  const t = useText()
  return (
    <Box sx={{ p: 2.5, display: 'grid', gap: 1.5 }}>
      <LayerTitle>{t(title)}</LayerTitle>
      {text !== '' && (
        <Typography variant="body2" color="textSecondary">
          {t(text)}
        </Typography>
      )}
      <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}>
        {codeColors.map(({ argb, name }) => {
          // Drives the thick border, the shadow, the tick and `aria-pressed` together, so the
          // choice does not show by colour alone.
          const selected = argb === current
          return (
            <ButtonBase
              key={argb}
              aria-label={t(name)}
              aria-pressed={selected}
              onClick={() => close(argb)}
              sx={{
                width: 48,
                height: 48,
                borderRadius: '12px',
                color: '#fff',
                border: selected ? 3 : 1,
                borderColor: selected ? 'primary.main' : 'divider',
                boxShadow: selected ? '0 2px 8px rgba(0, 88, 138, 0.3)' : 'none',
              }}
              style={{ background: colorToHexRgb(argb) }}
            >
              {selected && <Check aria-hidden />}
            </ButtonBase>
          )
        })}
      </Box>
    </Box>
  )
}
