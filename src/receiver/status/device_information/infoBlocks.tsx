import type { SvgIconComponent } from '@mui/icons-material'
import Box from '@mui/material/Box'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { Children, type ReactNode } from 'react'
import { clamp } from '../../../app/numbers.ts'
import type { Text } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import { useLiveText } from '../../link/useLiveValue.tsx'
import { receiverText } from '../../protocols/texts/receiverTexts.ts'

/** Each card of the page. */
export function ReceiverInfoCard({
  bgcolor = 'background.paper',
  padding = '16px',
  children,
}: {
  bgcolor?: string
  padding?: string
  children: ReactNode
}) {
  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', overflow: 'hidden', bgcolor, p: padding }}>
      {children}
    </Paper>
  )
}

/** A card with a title of its own, in a colour of its own. */
export function DeviceInfoSectionCard({
  icon,
  title,
  gradient,
  trailing,
  children,
}: {
  icon: SvgIconComponent
  title: Text
  /** The first one tints the card. */
  gradient: [string, string]
  trailing: ReactNode
  children: ReactNode
}) {
  const t = useText()
  const [accent, second] = gradient
  return (
    <Paper
      component="section"
      variant="outlined"
      sx={{
        p: '16px',
        display: 'grid',
        gap: '14px',
        borderRadius: '18px',
        borderColor: tint(accent, 35),
        background: `linear-gradient(${tint(accent, 9)}, transparent 60%), ${colors.surface}`,
        boxShadow: `0 4px 14px ${tint(accent, 12)}`,
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25 }}>
        <SettingsIconBadge
          icon={icon}
          size={36}
          color="#fff"
          background={`linear-gradient(135deg, ${accent}, ${second})`}
        />
        <Typography component="h2" variant="h6" sx={{ flex: 1 }}>
          {t(title)}
        </Typography>
        {trailing}
      </Box>
      {children}
    </Paper>
  )
}

/** A short state in a pill of its colour. */
export function StatusPill({ text, color, leading }: { text: Text; color: string; leading?: ReactNode }) {
  const t = useText()
  return (
    <Box
      component="span"
      sx={{
        display: 'inline-flex',
        alignItems: 'center',
        gap: 0.75,
        px: 1.25,
        py: 0.25,
        borderRadius: 99,
        border: `1px solid ${tint(color, 35)}`,
        bgcolor: tint(color, 14),
        // Darker than the tint: it must be readable in the sun.
        color: `color-mix(in srgb, ${color} 70%, black)`,
        fontSize: '0.82rem',
        fontWeight: 700,
        whiteSpace: 'nowrap',
      }}
    >
      {leading}
      {t(text)}
    </Box>
  )
}

/** Two cells in each line. */
export function DeviceInfoRowsBlock({ children }: { children: ReactNode }) {
  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(2, minmax(0, 1fr))', gap: '10px' }}>
      {Children.toArray(children)}
    </Box>
  )
}

/** A fully rounded bar that fills from the reading start. */
export function LevelBar({
  fraction,
  height,
  color,
  trackColor,
}: {
  fraction: number
  height: number
  /** A colour or a gradient. */
  color: string
  trackColor: string
}) {
  const percent = 100 * clamp(fraction, 0, 1)
  return (
    <Box aria-hidden sx={{ height, borderRadius: 99, overflow: 'hidden', bgcolor: trackColor }}>
      <Box
        sx={{
          height: '100%',
          width: `${percent}%`,
          borderRadius: 99,
          background: color,
          transition: 'width 700ms cubic-bezier(0.215, 0.61, 0.355, 1)',
        }}
      />
    </Box>
  )
}

/** What a receiver tells, in the page's language where it is words; names and numbers run from the left. */
export function ReceiverValue({ value }: { value: Text }) {
  const t = useText()
  const text = typeof value === 'string' ? receiverText(value) : value
  return typeof text === 'string' ? <bdi dir="ltr">{text || '—'}</bdi> : <span>{t(text)}</span>
}

/** One live value with its name; in a narrow tile the value has a line of its own. */
export function DeviceInfoValueRow({
  icon,
  label,
  liveKey,
  narrow,
}: {
  icon: SvgIconComponent
  label: Text
  liveKey: string
  narrow?: boolean
}) {
  const t = useText()
  const value = useLiveText(liveKey)
  return (
    <ReceiverInfoCard padding="12px 14px">
      <Box
        sx={{
          height: '100%',
          display: 'grid',
          gridTemplateColumns: 'auto minmax(0, 1fr)',
          alignContent: 'center',
          alignItems: 'center',
          columnGap: 1.25,
          rowGap: narrow ? 0.5 : 0,
        }}
      >
        <Box sx={{ gridRow: narrow ? 1 : '1 / 3' }}>
          <SettingsIconBadge icon={icon} />
        </Box>
        <Typography variant="body2" color="textSecondary" sx={{ lineHeight: 1.25 }}>
          {t(label)}
        </Typography>
        <Typography
          sx={{
            gridColumn: narrow ? '1 / 3' : 2,
            fontWeight: 700,
            lineHeight: 1.3,
            overflowWrap: 'anywhere',
          }}
        >
          <ReceiverValue value={value} />
        </Typography>
      </Box>
    </ReceiverInfoCard>
  )
}
