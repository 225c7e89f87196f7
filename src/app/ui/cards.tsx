/*
 * Lays out cards, headers, notices, pills, tiles and a folding panel for the app's screens. Texts
 * arrive as language pairs and become strings through useText while drawing, so a change of
 * language redraws them. The notice and the pill take their colours from one table of tones, and
 * the section card composes the header and the hint. Apart from the folding panel's open flag no
 * state is kept here: values and selection come in as props, and taps go out through callbacks.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CheckCircle from '@mui/icons-material/CheckCircle'
import ErrorOutline from '@mui/icons-material/ErrorOutlined'
import ExpandMore from '@mui/icons-material/ExpandMore'
import InfoOutlined from '@mui/icons-material/InfoOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { Children, Fragment, type ReactNode, useId, useState } from 'react'
import { type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'
import { DirectionalChevron, SettingsIconBadge } from './rows.tsx'
import { colors, textColorOn } from './theme.tsx'

/** The line above a card: icon, title, and at its end an optional action. */
export function SettingsSectionHeader({
  icon: Icon,
  title,
  subtitle,
  action,
}: {
  icon?: SvgIconComponent
  title: Text
  subtitle?: Text
  action?: ReactNode
}) {
  const t = useText()
  // The text box takes all free width, which pushes the action to the end. Its minWidth of 0 lets
  // it shrink below its content, so a long title wraps and does not crowd the action out.
  return (
    <Box
      sx={{ display: 'flex', alignItems: 'center', gap: 1, px: 0.5, minHeight: 32, color: 'primary.main' }}
    >
      {Icon && <Icon aria-hidden sx={{ fontSize: 20 }} />}
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography component="h2" sx={{ fontWeight: 700 }}>
          {t(title)}
        </Typography>
        {subtitle && (
          <Typography variant="body2" color="textSecondary">
            {t(subtitle)}
          </Typography>
        )}
      </Box>
      {action}
    </Box>
  )
}

/** A card that stacks rows with a thin line between them; with a title it has its header above. */
export function SectionCard({
  icon,
  title,
  subtitle,
  action,
  note,
  children,
}: {
  icon?: SvgIconComponent
  /**
   * Without it the whole header is left out, so icon, subtitle and action are not drawn either.
   */
  title?: Text
  subtitle?: Text
  action?: ReactNode
  /** A remark under the card. */
  note?: Text
  children: ReactNode
}) {
  // Children.toArray drops null, undefined and booleans, so a row switched off by a condition
  // leaves no divider behind: a row, false and a row give two rows and one line. A component that
  // renders nothing still counts as a row and gets its line.
  const rows = Children.toArray(children)
  return (
    <Box component="section" sx={{ display: 'grid', gap: 0.75 }}>
      {title !== undefined && (
        <SettingsSectionHeader icon={icon} title={title} subtitle={subtitle} action={action} />
      )}
      <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden' }}>
        {rows.map((row, index) => (
          <Fragment key={index}>
            {index > 0 && <Box sx={{ height: '1px', bgcolor: 'divider', marginInline: '14px' }} />}
            {row}
          </Fragment>
        ))}
      </Paper>
      {note && <SettingsHintText text={note} />}
    </Box>
  )
}

/** A short explanation under a card. */
export function SettingsHintText({ text }: { text: Text }) {
  const t = useText()
  // pre-line keeps the line breaks of the text, and overflowWrap breaks long unbroken strings that
  // would widen the card.
  return (
    <Box sx={{ display: 'flex', gap: 1, px: 1, color: 'text.secondary' }}>
      <InfoOutlined aria-hidden sx={{ fontSize: 18, mt: '2px' }} />
      <Typography variant="body2" sx={{ minWidth: 0, overflowWrap: 'anywhere', whiteSpace: 'pre-line' }}>
        {t(text)}
      </Typography>
    </Box>
  )
}

/**
 * A new tone also needs its pair in toneColors, as the Record type there demands every one.
 */
export type BadgeTone = 'neutral' | 'primary' | 'success' | 'warning' | 'error'

/** Background and ink. */
export const toneColors: Record<BadgeTone, [string, string]> = {
  neutral: [colors.surfaceHighest, colors.ink],
  primary: [colors.primaryContainer, colors.onPrimaryContainer],
  success: [colors.successContainer, colors.onSuccessContainer],
  warning: [colors.warningContainer, colors.onWarningContainer],
  error: [colors.errorContainer, colors.onErrorContainer],
}

/**
 * `as const` keeps the tones as literal types, so they can index toneColors, and the keys double
 * as the allowed kinds of Notice.
 */
const noticeLooks = {
  info: { tone: 'primary', icon: InfoOutlined },
  success: { tone: 'success', icon: CheckCircle },
  warning: { tone: 'warning', icon: ErrorOutline },
  error: { tone: 'error', icon: ErrorOutline },
} as const

/** A box that explains: why something is not shown, what to do first. */
export function Notice({
  kind = 'info',
  title,
  text,
  action,
}: {
  kind?: keyof typeof noticeLooks
  title?: Text
  text?: Text
  action?: ReactNode
}) {
  const t = useText()
  // Two lookups: the kind 'info' gives the tone 'primary', and that gives primaryContainer as
  // background with onPrimaryContainer as ink.
  const { icon: Icon, tone } = noticeLooks[kind]
  const [bgcolor, color] = toneColors[tone]
  // Only an error gets the alert role, which screen readers announce when it appears. Inside a
  // form it is also a target for showFirstProblem, which looks for that role.
  return (
    <Box
      role={kind === 'error' ? 'alert' : 'note'}
      sx={{ bgcolor, color, display: 'flex', gap: 1.25, p: 1.75, borderRadius: '18px' }}
    >
      <Icon aria-hidden sx={{ fontSize: 22, mt: '1px' }} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        {title && <Typography sx={{ fontWeight: 700 }}>{t(title)}</Typography>}
        {text && (
          <Typography variant="body2" sx={{ overflowWrap: 'anywhere', whiteSpace: 'pre-line' }}>
            {t(text)}
          </Typography>
        )}
        {action}
      </Box>
    </Box>
  )
}

/** A small word in a coloured pill: a state. */
export function Badge({
  text,
  tone = 'neutral',
  icon: Icon,
  color,
}: {
  text: Text
  tone?: BadgeTone
  icon?: SvgIconComponent
  /**
   * Replaces the tone's background and its ink too: textColorOn picks white where the contrast
   * with white is at least 4.5, else black. It has to be a colour that can be parsed, such as
   * '#1B7F3B'; a palette path like 'primary.main' would throw.
   */
  color?: string
}) {
  const t = useText()
  const [bgcolor, ink] = toneColors[tone]
  return (
    <Box
      component="span"
      sx={{
        display: 'inline-flex',
        alignItems: 'center',
        gap: 0.5,
        px: 1.1,
        py: 0.3,
        borderRadius: 99,
        fontSize: '0.82rem',
        fontWeight: 700,
        whiteSpace: 'nowrap',
        bgcolor: color ?? bgcolor,
        color: color ? textColorOn(color) : ink,
      }}
    >
      {Icon && <Icon aria-hidden sx={{ fontSize: 16 }} />}
      {t(text)}
    </Box>
  )
}

/** A tile for one of a few ways to work (a datalink, a format): icon in a coloured circle, title, description. */
export function OptionTile({
  title,
  description,
  icon,
  color = colors.primary,
  selected,
  disabled,
  onClick,
}: {
  title: Text
  description?: Text
  icon: SvgIconComponent
  /**
   * Fills the circle behind the icon. The icon stays white, so the colour must be dark enough to
   * show it.
   */
  color?: string
  selected?: boolean
  disabled?: boolean
  onClick?: () => void
}) {
  const t = useText()
  // Without onClick the tile is a div that takes no taps, yet it fades only when `disabled` is
  // set. Boolean turns a missing `selected` into false, so a tappable tile is announced as a
  // toggle in either state.
  return (
    <ButtonBase
      component={onClick ? 'button' : 'div'}
      disabled={disabled || !onClick}
      onClick={onClick}
      aria-pressed={onClick ? Boolean(selected) : undefined}
      sx={{
        width: '100%',
        gap: 1.5,
        p: 1.5,
        justifyContent: 'flex-start',
        textAlign: 'start',
        borderRadius: '18px',
        bgcolor: 'background.paper',
        border: 2,
        borderColor: selected ? 'primary.main' : colors.outlineSoft,
        opacity: disabled ? 0.5 : 1,
      }}
    >
      <SettingsIconBadge icon={icon} size={44} round color="#fff" background={color} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography variant="subtitle1">{t(title)}</Typography>
        {description && (
          <Typography variant="body2" color="textSecondary">
            {t(description)}
          </Typography>
        )}
      </Box>
      {selected && <CheckCircle aria-hidden color="primary" />}
    </ButtonBase>
  )
}

/** A card that sums up a configuration: title, lines of "label: value", and controls below. */
export function SummaryCard({
  label,
  title,
  rows,
  onClick,
  actions,
}: {
  /** The small word above the title; "Current" unless given. */
  label?: Text
  title: Text
  /**
   * The dash stands in when the translated value is empty, so a pair that is empty in the current
   * language alone gets it too. The bdi keeps a value of the other writing direction from
   * reordering the label and colon.
   */
  rows: [label: Text, value: Text][]
  onClick?: () => void
  actions?: ReactNode
}) {
  const t = useText()
  const content = (
    <>
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography variant="body2" color="primary" sx={{ fontWeight: 700 }}>
          {t(label ?? tr('Current', 'فعلی'))}
        </Typography>
        <Typography variant="h6" component="p" sx={{ overflowWrap: 'anywhere' }}>
          {t(title)}
        </Typography>
        {rows.map(([name, value], index) => (
          <Typography key={index} variant="body2" color="textSecondary">
            {t(name)}: <bdi>{t(value) || '—'}</bdi>
          </Typography>
        ))}
      </Box>
      {onClick && <DirectionalChevron />}
    </>
  )
  // Shared by the button and the plain box, so a card keeps its layout whether or not it can be
  // tapped.
  const style = { width: '100%', p: 1.75, gap: 1, display: 'flex', alignItems: 'center', textAlign: 'start' }
  // The actions stand beside the ButtonBase and not in it: a button must not contain buttons, and
  // their taps would bubble up and set off onClick as well.
  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden' }}>
      {onClick ? (
        <ButtonBase sx={style} onClick={onClick}>
          {content}
        </ButtonBase>
      ) : (
        <Box sx={style}>{content}</Box>
      )}
      {actions && <Box sx={{ display: 'flex', gap: 1, px: 1.75, pb: 1.5 }}>{actions}</Box>}
    </Paper>
  )
}

/** A part of a screen that folds away; it stays mounted while folded. */
export function CollapsiblePanel({
  icon: Icon,
  title,
  subtitle,
  warns,
  open: initiallyOpen = false,
  children,
}: {
  icon?: SvgIconComponent
  title: Text
  subtitle?: Text
  /** Icon and subtitle tell of something amiss. */
  warns?: boolean
  /**
   * Read only as the first state: a later change of this prop neither opens nor folds the panel.
   */
  open?: boolean
  children: ReactNode
}) {
  const t = useText()
  const [open, setOpen] = useState(initiallyOpen)
  const id = useId()
  // Folding only sets the `hidden` attribute, so the children run their effects even before the
  // first opening. The sx of that box must not set `display`, which would override the attribute
  // and show the folded content.
  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden' }}>
      <ButtonBase
        onClick={() => setOpen(!open)}
        aria-expanded={open}
        aria-controls={id}
        sx={{
          width: '100%',
          minHeight: 56,
          px: 1.75,
          gap: 1.25,
          justifyContent: 'flex-start',
          textAlign: 'start',
        }}
      >
        {Icon && <Icon aria-hidden color={warns ? 'error' : 'primary'} />}
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography component="span" variant="subtitle1" sx={{ overflowWrap: 'anywhere' }}>
            {t(title)}
          </Typography>
          {subtitle && (
            <Typography component="div" variant="body2" color={warns ? 'error' : 'textSecondary'}>
              {t(subtitle)}
            </Typography>
          )}
        </Box>
        <ExpandMore aria-hidden sx={{ transition: 'rotate 150ms', rotate: open ? '180deg' : '0deg' }} />
      </ButtonBase>
      <Box id={id} hidden={!open} sx={{ px: 1.75, pb: 1.75 }}>
        {children}
      </Box>
    </Paper>
  )
}
