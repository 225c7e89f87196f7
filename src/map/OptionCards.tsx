/*
 * Asks the user to choose one of a few options on a sheet of cards. The caller's list is handed
 * unchanged to the sheet, which marks the card of the current value; a tap passes that card's
 * value to the sheet's `close`, and this settles the caller's promise. Nothing is stored here, so
 * applying the choice is up to the caller.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CheckCircle from '@mui/icons-material/CheckCircle'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { openSheet } from '../app/navigation.ts'
import { type Text, tr } from '../app/texts.ts'
import { Badge } from '../app/ui/cards.tsx'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../app/ui/rows.tsx'
import { colors } from '../app/ui/theme.tsx'

export interface CardOption<T> {
  /**
   * Compared with `===` to find the current card, so an object must be the very same one as
   * `current`. If none matches, no card is marked.
   */
  value: T
  icon: SvgIconComponent
  title: Text
  subtitle?: Text
}

interface CardList<T> {
  title: Text
  icon: SvgIconComponent
  options: CardOption<T>[]
  /** The option in force. */
  current: T
}

/** A sheet with a card for each of a few options; answers the chosen one, or undefined when it is dismissed. */
export function showOptionCards<T>(list: CardList<T>): Promise<T | undefined> {
  // `close` serves directly as `onChoose`, so one tap both chooses and closes, with no step to
  // confirm. A tap on the current card answers its value too, unlike dismissing.
  return openSheet<T>((close) => <OptionCards {...list} onChoose={close} />)
}

function OptionCards<T>({
  title,
  icon,
  options,
  current,
  onChoose,
}: CardList<T> & { onChoose: (value: T) => void }) {
  const t = useText()
  // The index can be the key because the list is fixed when the sheet opens; a value of type T
  // need not be usable as one.
  return (
    <Box sx={{ px: 2, pt: 2, pb: 2.5 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, pb: 1 }}>
        <SettingsIconBadge icon={icon} size={38} background="rgba(0, 88, 138, 0.13)" />
        <LayerTitle>{t(title)}</LayerTitle>
      </Box>
      {options.map((option, index) => (
        <OptionCard
          key={index}
          {...option}
          selected={option.value === current}
          onClick={() => onChoose(option.value)}
        />
      ))}
    </Box>
  )
}

/**
 * Knows nothing of the value: the parent decides what is selected and binds the value into
 * `onClick`, so the card needs no type parameter.
 */
function OptionCard({
  icon,
  title,
  subtitle,
  selected,
  onClick,
}: {
  icon: SvgIconComponent
  title: Text
  subtitle?: Text
  selected: boolean
  onClick: () => void
}) {
  const t = useText()
  // The outline is an inset shadow, which takes no room, so the step from 1 to 1.5 pixels doesn't
  // shift the content of the selected card. The parts inside are spans because a button may not
  // hold block elements, and `minWidth: 0` lets a long title be cut off instead of pushing the
  // mark at the end out of the card.
  return (
    <ButtonBase
      aria-current={selected || undefined}
      onClick={onClick}
      sx={{
        width: '100%',
        my: '5px',
        p: 1.25,
        gap: '14px',
        textAlign: 'start',
        borderRadius: '18px',
        bgcolor: selected ? colors.primaryContainer : 'background.paper',
        boxShadow: selected
          ? `inset 0 0 0 1.5px ${colors.primary}, 0 3px 10px rgba(0, 88, 138, 0.2)`
          : `inset 0 0 0 1px ${colors.outlineSoft}`,
      }}
    >
      <SettingsIconBadge
        icon={icon}
        size={44}
        color={selected ? '#fff' : colors.ink}
        background={selected ? colors.primary : colors.surfaceHighest}
      />
      <Box component="span" sx={{ flex: 1, minWidth: 0 }}>
        <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
          <Typography component="span" noWrap sx={{ fontWeight: 600 }}>
            {t(title)}
          </Typography>
          {selected && <Badge text={tr('ACTIVE', 'فعال')} color={colors.primary} />}
        </Box>
        {subtitle && (
          <Typography
            component="span"
            variant="body2"
            sx={{ display: 'block', mt: '2px', color: selected ? 'text.primary' : 'text.secondary' }}
          >
            {t(subtitle)}
          </Typography>
        )}
      </Box>
      {selected ? (
        <CheckCircle aria-hidden color="primary" />
      ) : (
        <RadioButtonUnchecked aria-hidden sx={{ color: colors.outline }} />
      )}
    </ButtonBase>
  )
}
