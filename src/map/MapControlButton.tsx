import type { SvgIconComponent } from '@mui/icons-material'
import ButtonBase from '@mui/material/ButtonBase'
import type { ReactNode } from 'react'
import type { Text } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'

const SIZE_PX = 46

/** A round button on a map. `active` says that what it switches is on. */
export function MapControlButton({
  label,
  icon: Icon,
  children,
  active,
  activeColor = colors.primary,
  toggle = active !== undefined,
  onClick,
}: {
  label: Text
  icon?: SvgIconComponent
  /** Shown in place of the icon. */
  children?: ReactNode
  active?: boolean
  activeColor?: string
  /** Screen readers tell whether it is on; off for a button whose label says it. */
  toggle?: boolean
  onClick: () => void
}) {
  const t = useText()
  return (
    <ButtonBase
      aria-label={t(label)}
      title={t(label)}
      aria-pressed={toggle ? Boolean(active) : undefined}
      onClick={onClick}
      sx={{
        flex: 'none',
        width: SIZE_PX,
        height: SIZE_PX,
        borderRadius: '50%',
        bgcolor: active ? activeColor : '#fff',
        color: active ? '#fff' : '#000',
        boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.28), 0 2px 5px rgba(9, 22, 33, 0.35)',
        // The finger may miss the rim a little.
        '&::after': { content: '""', position: 'absolute', inset: '-3px', borderRadius: '50%' },
      }}
    >
      {children ?? (Icon && <Icon />)}
    </ButtonBase>
  )
}
