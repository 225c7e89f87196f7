/*
 * Draws one menu tile as a button with an image above its title, and hands the whole entry to
 * openHomeMenuEntry on a tap. The caller chooses the sizes: fixed pixels from a computed layout,
 * or a relative image width with responsive title sizes. The entry's mode changes only the look
 * and what is read out, so a dimmed tile can still be tapped.
 */
import Check from '@mui/icons-material/Check'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import { type HomeMenuEntry, openHomeMenuEntry } from './menuEntry.ts'
import { menuImage } from './menuImages.ts'

/** Phones and tablets. */
export const titleSize = { xs: 14, sm: 17 }
export interface TileSizes {
  /** In pixels, or a part of the tile's width. */
  image: number | string
  /**
   * A number is used as it is; the object form lets the theme's breakpoints pick the size.
   */
  title: number | typeof titleSize
  /** Of two lines; a tile without it has room for three, and its image gives way. */
  titleHeight?: number
  /**
   * Compact tiles have 2 × 4 px of vertical padding, a 2 px gap and 2 × 1 px of border. That makes
   * 12 px, the TILE_FRAME that deviceGrid.ts reckons with, so the two must change together.
   */
  compact?: boolean
}

/** A tile of the home menus: its drawing over its title. */
export function HomeMenuTile({ entry, sizes }: { entry: HomeMenuEntry; sizes: TileSizes }) {
  const t = useText()
  // Entries outside the work modes have no mode and get neither the green border and check mark
  // nor the dimming. For them aria-current is undefined, which leaves the attribute out instead of
  // writing "false".
  const isCurrent = entry.mode === 'current'
  return (
    <ButtonBase
      onClick={() => openHomeMenuEntry(entry)}
      aria-current={isCurrent || undefined}
      sx={{
        position: 'relative',
        height: '100%',
        flexDirection: 'column',
        gap: sizes.compact ? '2px' : '4px',
        p: sizes.compact ? '4px' : '8px 4px',
        borderRadius: '18px',
        border: 1,
        borderColor: isCurrent ? '#2E7D32' : colors.outlineSoft,
        bgcolor: 'background.paper',
        opacity: entry.mode === 'other' ? 0.65 : 1,
      }}
    >
      <Box
        component="img"
        src={menuImage(entry.image)}
        alt=""
        draggable={false}
        sx={{
          width: sizes.image,
          minHeight: 0,
          objectFit: 'contain',
          transform: entry.mirrored ? 'scaleX(var(--reading-direction))' : undefined,
        }}
      />
      <Box
        component="span"
        sx={{
          width: '100%',
          height: sizes.titleHeight,
          fontSize: sizes.title,
          ...atMostLines(sizes.titleHeight ? 2 : 3),
          flexShrink: 0,
          fontWeight: 600,
          lineHeight: 1.4,
          textAlign: 'center',
        }}
      >
        {t(entry.title)}
      </Box>
      {isCurrent && (
        <Box
          sx={{
            position: 'absolute',
            top: 4,
            insetInlineEnd: 4,
            width: 28,
            height: 28,
            display: 'grid',
            placeItems: 'center',
            borderRadius: '50%',
            color: '#fff',
            bgcolor: '#2E7D32',
          }}
        >
          <Check titleAccess={t(tr('current mode', 'حالت فعلی'))} sx={{ fontSize: 20 }} />
        </Box>
      )}
    </ButtonBase>
  )
}
