/*
 * Draws one pill whose border keeps the given colour in both looks, while the fill and the text
 * change places between that colour and white or ink. The children come first, then the text, then
 * the detail in a lighter weight.
 */
import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import { colors, textColorOn } from '../../app/ui/theme.tsx'

/** A pill of the status strip: icons and a short text on its colour, or the other way round. */
export function StripBadge({
  color,
  inverted,
  text,
  detail,
  children,
}: {
  color: string
  inverted?: boolean
  text: string
  /**
   * An empty string is left out just like undefined, because the detail is tested for truth.
   */
  detail?: string
  children: ReactNode
}) {
  return (
    <Box
      component="span"
      dir="ltr"
      style={{
        color: inverted ? colors.ink : textColorOn(color),
        backgroundColor: inverted ? '#fff' : color,
        borderColor: color,
      }}
      sx={{
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'center',
        gap: '2px',
        height: 23,
        px: '6px',
        border: '2px solid',
        borderRadius: '20px',
        fontSize: 'min(0.75rem, 15px)',
        fontWeight: 700,
        lineHeight: 1,
        whiteSpace: 'nowrap',
        '& svg': { flex: 'none', fontSize: 14 },
      }}
    >
      {children}
      <span>{text}</span>
      {detail && (
        <Box component="span" sx={{ fontWeight: 500 }}>
          {detail}
        </Box>
      )}
    </Box>
  )
}
