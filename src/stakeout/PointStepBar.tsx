/*
 * Shows the name of the current target between a button for the previous point and one for the
 * next. It keeps no state: a press reports -1 or 1 through onStep, and the caller answers with a
 * new name, index and count.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import ChevronLeft from '@mui/icons-material/ChevronLeft'
import ChevronRight from '@mui/icons-material/ChevronRight'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { type Text, tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'

/**
 * Shared by the name field and both buttons. It is spread first in each sx, so a property written
 * after it wins.
 */
const pill = {
  bgcolor: 'background.paper',
  borderRadius: '14px',
  boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.2), 0 2px 6px rgba(9, 22, 33, 0.3)',
} as const

/** The target's name between the steps to its neighbours. */
export function PointStepBar({
  name,
  index,
  count,
  onStep,
}: {
  name: string
  /** From 0. */
  index: number
  count: number
  onStep: (step: -1 | 1) => void
}) {
  // Looks at the count and not at the index: at either end of the list a press is still reported,
  // and the owner of onStep decides where it leads. With a single point or none, both buttons are
  // disabled and the position is hidden. An index of 0 among 5 points reads "1 / 5".
  const canStep = count >= 2
  // The bar takes pointer events itself, so it stays usable inside a parent that turns them off.
  return (
    <Box sx={{ display: 'flex', gap: 1, alignItems: 'stretch', pointerEvents: 'auto' }}>
      <PointStepButton
        icon={ChevronLeft}
        label={tr('Previous point', 'نقطه قبلی')}
        onClick={canStep ? () => onStep(-1) : undefined}
      />
      <Box
        sx={{
          ...pill,
          flex: 1,
          minWidth: 0,
          px: 1,
          display: 'grid',
          alignContent: 'center',
          textAlign: 'center',
        }}
      >
        <Box
          sx={{
            fontSize: 18,
            fontWeight: 700,
            lineHeight: 1.25,
            overflow: 'hidden',
            textOverflow: 'ellipsis',
            whiteSpace: 'nowrap',
          }}
        >
          <bdi>{name}</bdi>
        </Box>
        {canStep && (
          <Box dir="ltr" sx={{ fontSize: 13, lineHeight: 1.2, color: 'text.secondary' }}>
            {index + 1} / {count}
          </Box>
        )}
      </Box>
      <PointStepButton
        icon={ChevronRight}
        label={tr('Next point', 'نقطه بعدی')}
        onClick={canStep ? () => onStep(1) : undefined}
      />
    </Box>
  )
}

function PointStepButton({
  icon: Icon,
  label,
  onClick,
}: {
  icon: SvgIconComponent
  label: Text
  /**
   * The handler also decides whether the button is enabled, so one without an action can never
   * look active.
   */
  onClick: (() => void) | undefined
}) {
  const t = useText()
  // The chevron's horizontal scale comes from a CSS variable that has to be set further up; a
  // value of -1 mirrors the icon for reading from right to left.
  return (
    <ButtonBase
      aria-label={t(label)}
      title={t(label)}
      disabled={!onClick}
      onClick={onClick}
      sx={{
        ...pill,
        flex: 'none',
        width: 48,
        minHeight: 48,
        color: 'primary.main',
        '&.Mui-disabled': { color: 'text.disabled' },
      }}
    >
      <Icon sx={{ fontSize: 34, transform: 'scaleX(var(--reading-direction))' }} />
    </ButtonBase>
  )
}
