/*
 * Draws a tappable card from a format's data: its icon with a small badge, the name below and the
 * file ending last. It keeps no state and leaves the whole effect of a tap to the caller's
 * onClick.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import type { Text } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'

export interface ExportFormatOption {
  name: Text
  /** The short word on the icon: "TXT". */
  fileType: string
  /** ".txt". */
  extension: string
  icon: SvgIconComponent
  /**
   * Must be a six-digit hex colour such as #1B7F3B, because the card appends 24 to it for the pale
   * ground behind the icon. That gives #1B7F3B24, where hex 24 is 36 of 255, about 14 % opacity; a
   * colour name or a three-digit form would not survive this.
   */
  color: string
}

/** Stands for one file format, in the grids of the export and the import screen. */
export function ExportFormatCard({ format, onClick }: { format: ExportFormatOption; onClick: () => void }) {
  const t = useText()
  // The icon is renamed with a capital since JSX takes a lower-case tag for an HTML element.
  const { name, fileType, extension, icon: Icon, color } = format
  // The aria-label replaces the inner texts for screen readers, so they announce the name without
  // the badge and the ending.
  return (
    <ButtonBase
      aria-label={t(name)}
      onClick={onClick}
      sx={{
        aspectRatio: '0.8',
        flexDirection: 'column',
        gap: 0.75,
        p: 1,
        color: 'text.primary',
        bgcolor: 'background.paper',
        border: 1,
        borderColor: 'divider',
        borderRadius: '18px',
        transition: 'scale 110ms ease-out',
        '&:active': { scale: '0.97' },
        '& .MuiTouchRipple-root': { color },
      }}
    >
      <Box
        sx={{
          position: 'relative',
          width: 56,
          height: 56,
          display: 'grid',
          placeItems: 'center',
          borderRadius: '14px',
          color,
          bgcolor: `${color}24`,
        }}
      >
        <Icon sx={{ fontSize: 40 }} />
        <Box
          component="span"
          sx={{
            position: 'absolute',
            bottom: -4,
            insetInlineEnd: -6,
            px: 0.5,
            borderRadius: '5px',
            fontSize: 10,
            fontWeight: 800,
            lineHeight: 1.5,
            color: '#fff',
            bgcolor: color,
          }}
        >
          {fileType}
        </Box>
      </Box>
      <Box
        component="span"
        sx={{
          mt: 0.5,
          fontWeight: 700,
          lineHeight: 1.25,
          textAlign: 'center',
          ...atMostLines(2),
        }}
      >
        {t(name)}
      </Box>
      <Box component="span" dir="ltr" sx={{ fontSize: '0.82rem', color: colors.muted }}>
        {extension}
      </Box>
    </ButtonBase>
  )
}
