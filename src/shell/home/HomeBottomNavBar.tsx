/*
 * Draws the bar of four menus with a highlight that glides between them. Selected tab and drag are
 * added up to one fractional position, which is handed to CSS as a custom property; the
 * highlight's place and the label colours are computed from it there. Taps go out through
 * onSelect, and the bar keeps no selection of its own.
 */
import { Global } from '@emotion/react'
import type { SvgIconComponent } from '@mui/icons-material'
import Calculate from '@mui/icons-material/Calculate'
import CalculateOutlined from '@mui/icons-material/CalculateOutlined'
import FolderSpecial from '@mui/icons-material/FolderSpecial'
import FolderSpecialOutlined from '@mui/icons-material/FolderSpecialOutlined'
import MapIcon from '@mui/icons-material/Map'
import MapOutlined from '@mui/icons-material/MapOutlined'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import type { CSSProperties } from 'react'
import { clamp } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { colors, reducedMotion } from '../../app/ui/theme.tsx'
import type { ValueHolder } from '../../app/valueHolder.ts'

interface HomeNavItem {
  icon: SvgIconComponent
  selectedIcon: SvgIconComponent
  label: Text
}

/**
 * The index in this list is the tab number given to onSelect, so the order has to match the list
 * of pages in HomeScreen.
 */
const homeTabs: readonly HomeNavItem[] = [
  { icon: FolderSpecialOutlined, selectedIcon: FolderSpecial, label: tr('Project', 'پروژه') },
  { icon: SettingsInputAntenna, selectedIcon: SettingsInputAntenna, label: tr('Device', 'دستگاه') },
  { icon: MapOutlined, selectedIcon: MapIcon, label: tr('Survey', 'برداشت') },
  { icon: CalculateOutlined, selectedIcon: Calculate, label: tr('COGO', 'محاسبات') },
]

const POSITION = '--tab-position'
/** The way to another menu, of the pages and of the bar. */
export const TAB_MOTION = '250ms cubic-bezier(0.42, 0, 0.58, 1)'

// As a number the position moves smoothly, and with it all that is computed from it.
const positionProperty = (
  <Global styles={`@property ${POSITION} { syntax: '<number>'; inherits: true; initial-value: 0; }`} />
)

/** Switches the menus. Highlight and colours follow the pages, also under the finger. */
export function HomeBottomNavBar({
  selected,
  draggedPages,
  onSelect,
}: {
  selected: number
  /** How far the pages are pulled towards the next one. */
  draggedPages: ValueHolder<number>
  onSelect: (tab: number) => void
}) {
  const t = useText()
  const dragged = useValue(draggedPages)
  // Tab 1 pulled by 0.4 gives 1.4, which puts the highlight at 1.4 × 25% = 35% of the width plus 3
  // px. The clamp keeps it inside the bar when the first or last page is pulled outwards. While
  // dragged is not 0, the inline transition is none, so the highlight sticks to the finger; at 0
  // the class's transition applies again and it glides to its tab.
  const position = clamp(selected + dragged, 0, homeTabs.length - 1)
  return (
    <Box
      role="tablist"
      style={{ [POSITION]: position, transition: dragged === 0 ? undefined : 'none' } as CSSProperties}
      sx={{
        position: 'relative',
        display: 'grid',
        gridTemplateColumns: `repeat(${homeTabs.length}, 1fr)`,
        height: 64,
        mb: '4px',
        transition: `${POSITION} ${TAB_MOTION}`,
        [reducedMotion]: { transition: 'none' },
        '&::before': {
          content: '""',
          position: 'absolute',
          insetBlock: 0,
          insetInlineStart: `calc(var(${POSITION}) * ${100 / homeTabs.length}% + 3px)`,
          width: `calc(${100 / homeTabs.length}% - 6px)`,
          borderRadius: '16px',
          bgcolor: colors.primaryContainer,
        },
      }}
    >
      {positionProperty}
      {homeTabs.map(({ icon, selectedIcon, label }, index) => {
        // Icon, weight and aria-selected cannot blend, so they switch at the halfway point: 1.4
        // still marks tab 1, 1.5 marks tab 2.
        const isSelected = index === Math.round(position)
        const Icon = isSelected ? selectedIcon : icon
        // The larger of both differences is the distance without its sign. At position 1.4 tab 1
        // is 0.4 away and 40% muted, tab 2 is 60% muted, and tab 3 at 1.6 is capped at fully
        // muted.
        const distance = `max(var(${POSITION}) - ${index}, ${index} - var(${POSITION}))`
        return (
          <ButtonBase
            key={index}
            role="tab"
            aria-selected={isSelected}
            onClick={() => onSelect(index)}
            sx={{
              flexDirection: 'column',
              gap: '4px',
              borderRadius: '16px',
              fontSize: '0.8rem',
              lineHeight: 1.1,
              fontWeight: isSelected ? 700 : 500,
              color: `color-mix(in srgb, ${colors.muted} calc(100% * min(1, ${distance})), ${colors.onPrimaryContainer})`,
            }}
          >
            <Icon aria-hidden sx={{ fontSize: 28 }} />
            {t(label)}
          </ButtonBase>
        )
      })}
    </Box>
  )
}
