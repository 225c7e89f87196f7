import type { SvgIconComponent } from '@mui/icons-material'
import ArrowBack from '@mui/icons-material/ArrowBack'
import Box from '@mui/material/Box'
import IconButton from '@mui/material/IconButton'
import Typography from '@mui/material/Typography'
import { type ComponentType, Fragment, type ReactNode } from 'react'
import { goBack } from '../navigation.ts'
import { type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'
import { atMostLines, colors } from './theme.tsx'

/** A button that shows only an icon; its name is read out and shown as a hint. */
export function IconAction({
  icon: Icon,
  label,
  onClick,
  disabled,
  color = 'inherit',
  selected,
}: {
  icon: SvgIconComponent
  label: Text
  onClick: () => void
  disabled?: boolean
  color?: 'inherit' | 'primary' | 'error'
  selected?: boolean
}) {
  const t = useText()
  return (
    <IconButton
      aria-label={t(label)}
      aria-pressed={selected}
      title={t(label)}
      onClick={onClick}
      disabled={disabled}
      color={color}
      sx={{
        bgcolor: selected ? 'rgba(255,255,255,0.2)' : undefined,
        // The toolkit's grey can't be seen on the dark bar.
        '&.Mui-disabled': { color: 'inherit', opacity: 0.4 },
      }}
    >
      <Icon />
    </IconButton>
  )
}

/** The arrow points back in the reading direction. */
export function BackButton({
  label = tr('Back', 'بازگشت'),
  onClick = goBack,
}: {
  label?: Text
  onClick?: () => void
}) {
  const t = useText()
  return (
    <IconButton color="inherit" aria-label={t(label)} title={t(label)} onClick={() => void onClick()}>
      <ArrowBack sx={{ transform: 'scaleX(var(--reading-direction))' }} />
    </IconButton>
  )
}

/** The dark bar at the top of a screen, whatever stands in it. */
export function BarFrame({ role, children }: { role?: 'search'; children: ReactNode }) {
  return (
    <Box
      component="header"
      role={role}
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 0.5,
        minHeight: 56,
        px: 0.5,
        pt: 'env(safe-area-inset-top)',
        color: '#fff',
        bgcolor: colors.ink,
      }}
    >
      {children}
    </Box>
  )
}

/** Back, title, and at most a few actions. */
function ScreenBar({
  title,
  subtitle,
  titleFrame: Frame = Fragment,
  actions,
  onBack = goBack,
}: {
  title: Text
  subtitle?: Text
  titleFrame?: ComponentType<{ children: ReactNode }>
  actions?: ReactNode
  onBack?: (() => void) | null
}) {
  const t = useText()
  return (
    <BarFrame>
      {onBack && <BackButton onClick={onBack} />}
      <Box sx={{ flex: 1, minWidth: 0, px: onBack ? 0 : 1.5, userSelect: 'none' }}>
        <Frame>
          <Typography
            variant="h6"
            component="h1"
            sx={{ lineHeight: subtitle ? undefined : 1.25, ...atMostLines(subtitle ? 1 : 2) }}
          >
            {t(title)}
          </Typography>
          {subtitle && (
            <Typography variant="body2" noWrap sx={{ opacity: 0.85 }}>
              {t(subtitle)}
            </Typography>
          )}
        </Frame>
      </Box>
      {actions}
    </BarFrame>
  )
}

/**
 * The frame of a screen: a bar, content that scrolls, and a foot that stays. `strip` stands in place of the
 * bar (the receiver's status strip); `fill` gives content the whole height without scrolling (maps, lists).
 */
export function Screen({
  title,
  subtitle,
  titleFrame,
  actions,
  strip,
  onBack,
  footer,
  fill,
  children,
}: {
  title?: Text
  subtitle?: Text
  /** Stands around the title, for example `NtripErrorBanner`. */
  titleFrame?: ComponentType<{ children: ReactNode }>
  actions?: ReactNode
  strip?: ReactNode
  onBack?: (() => void) | null
  footer?: ReactNode
  fill?: boolean
  children: ReactNode
}) {
  return (
    <>
      {strip}
      {title !== undefined && (
        <ScreenBar
          title={title}
          subtitle={subtitle}
          titleFrame={titleFrame}
          actions={actions}
          onBack={onBack}
        />
      )}
      <Box
        component="main"
        sx={{
          flex: 1,
          minHeight: 0,
          position: 'relative',
          display: 'flex',
          flexDirection: 'column',
          overflow: fill ? 'hidden' : 'auto',
          overscrollBehavior: 'contain',
        }}
      >
        {fill ? (
          children
        ) : (
          <Box
            sx={{
              width: '100%',
              maxWidth: 720,
              mx: 'auto',
              p: 1.5,
              pb: 4,
              flexGrow: 1,
              display: 'flex',
              flexDirection: 'column',
              gap: 1.5,
            }}
          >
            {children}
          </Box>
        )}
      </Box>
      {footer && (
        <Box component="footer" sx={{ bgcolor: 'background.paper', pb: 'env(safe-area-inset-bottom)' }}>
          {footer}
        </Box>
      )}
    </>
  )
}
