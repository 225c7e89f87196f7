/*
 * Draws the rows of the device and network lists. `DeviceRow` holds the common layout: icon, name,
 * subtitle, signal bars and an end mark. The two exported rows translate their own state into it:
 * `PairableDeviceRow` turns `busy` into accent, spinner and text, `SelectableLinkRow` turns
 * `selected` into accent, icon and check mark. Neither keeps state; a caller locks a row by
 * passing no `onClick`.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import AddLink from '@mui/icons-material/AddLink'
import CheckCircle from '@mui/icons-material/CheckCircle'
import DevicesOther from '@mui/icons-material/DevicesOther'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { type Text, tr } from '../../../app/texts.ts'
import { useText } from '../../../app/ui/hooks.tsx'
import { DirectionalChevron } from '../../../app/ui/rows.tsx'
import { SignalStrengthBars } from '../../../app/ui/SignalBars.tsx'

/**
 * A row without `onClick` is disabled and fades to half opacity, except with `accent`: the chosen
 * device, or the one being paired, stays fully visible while the list is locked.
 */
function DeviceRow({
  icon: Icon,
  name,
  subtitle,
  accent,
  selected,
  signalDbm,
  end,
  onClick,
}: {
  icon: SvgIconComponent
  /**
   * An empty name is replaced by "(unnamed)". The `bdi` element keeps a Latin name from upsetting
   * the order of the text around it in a right-to-left language.
   */
  name: string
  subtitle: ReactNode
  /** The icon stands out: the device is chosen, or something happens to it. */
  accent: boolean
  /**
   * Left undefined by rows for pairing, which drops `aria-pressed` from the button, so that it is
   * not announced as a toggle.
   */
  selected?: boolean
  signalDbm: number | undefined
  end: ReactNode
  onClick: (() => void) | undefined
}) {
  const t = useText()
  return (
    <ButtonBase
      disabled={!onClick}
      onClick={onClick}
      aria-pressed={selected}
      sx={{
        width: '100%',
        minHeight: 64,
        px: 1.75,
        py: 1,
        gap: 1.5,
        textAlign: 'start',
        bgcolor: selected ? 'rgba(213, 233, 245, 0.7)' : undefined,
        '&.Mui-disabled': { opacity: accent ? 1 : 0.5 },
      }}
    >
      <Icon aria-hidden sx={{ flex: 'none', color: accent ? 'primary.main' : 'text.secondary' }} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography component="span" variant="subtitle1" sx={{ display: 'block', overflowWrap: 'anywhere' }}>
          <bdi>{name || t(tr('(unnamed)', '(بدون نام)'))}</bdi>
        </Typography>
        {subtitle && (
          <Typography component="span" variant="body2" sx={{ display: 'block', overflowWrap: 'anywhere' }}>
            {subtitle}
          </Typography>
        )}
      </Box>
      <SignalStrengthBars levelDbm={signalDbm} />
      {end}
    </ButtonBase>
  )
}

/** A device in reach that can be paired; `busy` while that goes on. */
export function PairableDeviceRow({
  name,
  detail,
  signalDbm,
  busy,
  actionHint,
  busyText,
  onClick,
}: {
  name: string
  detail: string
  signalDbm: number | undefined
  /**
   * Swaps the address and the hint for `busyText`, and the link icon for a spinner. It does not
   * disable the row; the caller does that by leaving out `onClick`.
   */
  busy: boolean
  actionHint: Text
  busyText: Text
  onClick: (() => void) | undefined
}) {
  const t = useText()
  return (
    <DeviceRow
      icon={DevicesOther}
      name={name}
      subtitle={
        busy ? (
          <Box component="span" sx={{ color: 'primary.main' }}>
            {t(busyText)}
          </Box>
        ) : (
          <Box component="span" sx={{ color: 'text.secondary' }}>
            <bdi>{detail}</bdi> — {t(actionHint)}
          </Box>
        )
      }
      accent={busy}
      signalDbm={signalDbm}
      end={busy ? <CircularProgress size={22} /> : <AddLink aria-hidden sx={{ color: 'text.secondary' }} />}
      onClick={onClick}
    />
  )
}

/** A device or network that can be chosen. */
export function SelectableLinkRow({
  name,
  subtitle,
  icon,
  selectedIcon = icon,
  signalDbm,
  selected,
  onClick,
}: {
  name: string
  /**
   * An empty text leaves out the whole second line instead of an empty one.
   */
  subtitle: Text
  icon: SvgIconComponent
  /**
   * Falls back to `icon`, so without it a chosen row differs by colour, background and check mark
   * alone.
   */
  selectedIcon?: SvgIconComponent
  signalDbm: number | undefined
  selected: boolean
  onClick: (() => void) | undefined
}) {
  const t = useText()
  return (
    <DeviceRow
      icon={selected ? selectedIcon : icon}
      name={name}
      subtitle={
        subtitle && (
          <Box component="bdi" sx={{ color: 'text.secondary' }}>
            {t(subtitle)}
          </Box>
        )
      }
      accent={selected}
      selected={selected}
      signalDbm={signalDbm}
      end={selected ? <CheckCircle aria-hidden color="primary" /> : <DirectionalChevron />}
      onClick={onClick}
    />
  )
}
