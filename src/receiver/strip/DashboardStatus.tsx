/*
 * Draws the header strip that shows the receiver's condition on a screen. The link state picks one
 * of two rows: a short message while there is no connection, or the badges and figures once there
 * is one. In the connected row, the driver's capabilities and the work mode decide which parts
 * appear. Those parts read their own live values instead of getting them as props, so each can be
 * moved or left out without touching the others.
 */
import BluetoothDisabled from '@mui/icons-material/BluetoothDisabled'
import GpsFixed from '@mui/icons-material/GpsFixed'
import SatelliteAltOutlined from '@mui/icons-material/SatelliteAltOutlined'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import Typography from '@mui/material/Typography'
import { openScreen } from '../../app/navigation.ts'
import { fixedOrDash } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { BackButton } from '../../app/ui/Screen.tsx'
import { positionAgeS } from '../link/epochs.ts'
import { fixQualityLook } from '../link/fixQuality.ts'
import { receiverLinkState } from '../link/linkState.ts'
import { activeDriver } from '../link/receiver.ts'
import { useLiveHolder, useLiveNumber, useLiveText } from '../link/useLiveValue.tsx'
import { normaliseWorkMode } from '../link/workMode.ts'
import { BaseStatusBadge, CorrectionAgeBadge } from './CorrectionBadges.tsx'
import { ReceiverBatteryIndicator } from './ReceiverBatteryIndicator.tsx'
import { StripBadge } from './StripBadge.tsx'

/** The receiver at a glance, in place of a screen's title bar: fix, corrections, accuracy, satellites, battery. */
export function DashboardStatus({ showBackButton }: { showBackButton?: boolean }) {
  // Any state other than 'Connected' gets the message row.
  const isConnected = useValue(receiverLinkState) === 'Connected'
  return (
    <Box
      component="header"
      sx={{
        flex: 'none',
        minHeight: 64,
        pt: 'env(safe-area-inset-top)',
        display: 'flex',
        alignItems: 'center',
        bgcolor: 'background.paper',
        borderBottom: 1,
        borderColor: 'divider',
      }}
    >
      {showBackButton && <BackButton />}
      {isConnected ? <ConnectedRow /> : <NotConnectedRow />}
    </Box>
  )
}

function NotConnectedRow() {
  const t = useText()
  // Only 'Connecting' shows the spinner; the remaining states all read as not connected.
  const isConnecting = useValue(receiverLinkState) === 'Connecting'
  return (
    <Box sx={{ flex: 1, minWidth: 0, display: 'flex', alignItems: 'center', gap: 1.5, px: 2 }}>
      {isConnecting ? (
        <CircularProgress aria-hidden size={20} thickness={5.5} />
      ) : (
        <BluetoothDisabled aria-hidden color="action" />
      )}
      <Typography noWrap sx={{ fontWeight: 600 }}>
        {t(
          isConnecting
            ? tr('Connecting to device...', 'در حال اتصال به دستگاه…')
            : tr('Bluetooth not connected', 'بلوتوث متصل نیست'),
        )}
      </Typography>
    </Box>
  )
}

/**
 * A component of its own, so that the hooks here and in its parts run only while the receiver is
 * connected.
 */
function ConnectedRow() {
  // Asked of the driver in use, so a receiver whose driver doesn't offer a battery status gets no
  // gauge at all, rather than an empty one.
  const { batteryStatus } = useValue(activeDriver).capabilities()
  // A base sends corrections and a rover uses them, so the second badge differs. Any mode that
  // doesn't normalise to 'BASE' gets the correction age.
  const isBase = normaliseWorkMode(useLiveText('device_work_mode')) === 'BASE'
  return (
    <Box sx={{ flex: 1, minWidth: 0, display: 'flex', alignItems: 'center', justifyContent: 'space-evenly' }}>
      <Box sx={{ minWidth: 102, display: 'grid', gap: '4px' }}>
        <FixBadge />
        {isBase ? <BaseStatusBadge /> : <CorrectionAgeBadge />}
      </Box>
      <Accuracy />
      <Satellites />
      {batteryStatus && <ReceiverBatteryIndicator />}
    </Box>
  )
}

/** Without a position for some seconds, it tells for how long. */
function FixBadge() {
  const { badge, color } = fixQualityLook(useLiveNumber('ANY_fix_quality'))
  // An age of 7 is shown as '7s'; a missing age or 0 adds nothing to the badge.
  const ageS = useLiveHolder(positionAgeS)
  return (
    <StripBadge color={color} text={badge} detail={ageS ? `${ageS}s` : undefined}>
      <GpsFixed aria-hidden />
    </StripBadge>
  )
}

/** Standard deviations; from receivers that report none, the 68 % level. */
function Accuracy() {
  const t = useText()
  // All four values are read on every render, even if only two are shown, because React needs
  // hooks to be called in the same order each time.
  const rms = [useLiveNumber('ANY_hrms_m'), useLiveNumber('ANY_vrms_m')]
  const level68 = [useLiveNumber('ANY_h68_m'), useLiveNumber('ANY_v68_m')]
  // One known value is enough for a pair to count as known.
  const isKnown = (values: (number | undefined)[]) => values.some((value) => value !== undefined)
  // The two kinds are never mixed. With a horizontal deviation of 0.012, no vertical one and an
  // H68 of 0.015, the deviations still win: H gets 0.012 and V gets undefined, not the V68 value.
  const use68 = !isKnown(rms) && isKnown(level68)
  const [horizontalM, verticalM] = use68 ? level68 : rms
  return (
    <Box role="group" aria-label={t(tr('Accuracy', 'دقت'))} dir="ltr" sx={{ display: 'grid', gap: '3px' }}>
      <AccuracyLine tag={use68 ? 'H68' : 'H'} color="#2E7DFF" valueM={horizontalM} />
      <AccuracyLine tag={use68 ? 'V68' : 'V'} color="#8B5CF6" valueM={verticalM} />
    </Box>
  )
}

/**
 * `color` must be a hex colour of six digits, because two more are appended as its opacity for the
 * tag's background: 2E is 46 of 255, about 18 %. Tags longer than one letter, such as H68, get
 * side padding, as they outgrow the minimum width.
 */
function AccuracyLine({ tag, color, valueM }: { tag: string; color: string; valueM: number | undefined }) {
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', lineHeight: 1.25 }}>
      <Box
        component="span"
        sx={{
          minWidth: 16,
          px: tag.length > 1 ? '3px' : 0,
          marginInlineEnd: '6px',
          borderRadius: '5px',
          textAlign: 'center',
          fontSize: 10,
          fontWeight: 700,
          lineHeight: 1.6,
          bgcolor: `${color}2E`,
        }}
      >
        {tag}
      </Box>
      <Box component="span" sx={{ fontSize: 15, fontWeight: 700 }}>
        {fixedOrDash(valueM, 3)}
      </Box>
      <Box component="span" sx={{ marginInlineStart: '2px', fontSize: 10, opacity: 0.7 }}>
        m
      </Box>
    </Box>
  )
}

/** Opens the sky plot; beside it how many satellites are used, over how many are tracked. */
function Satellites() {
  const t = useText()
  // Either count may be missing; it is then shown as 0, so the two figures keep their places. A
  // fraction is cut off, not rounded.
  const used = useLiveNumber('n_sats')
  const tracked = useLiveNumber('ANY_sats_tracked')
  return (
    <Box dir="ltr" sx={{ display: 'flex', alignItems: 'center' }}>
      <IconButton
        aria-label={t(tr('Skyplot', 'اسکای‌پلات'))}
        title={t(tr('Skyplot', 'اسکای‌پلات'))}
        onClick={() => void openScreen('skyPlot')}
        sx={{ p: 0.5, color: 'text.primary' }}
      >
        <SatelliteAltOutlined sx={{ fontSize: 34 }} />
      </IconButton>
      <Box sx={{ display: 'grid', textAlign: 'center', fontSize: 15, fontWeight: 700, lineHeight: 1.35 }}>
        <span>{Math.trunc(used ?? 0)}</span>
        <span>{Math.trunc(tracked ?? 0)}</span>
      </Box>
    </Box>
  )
}
