/*
 * Shows one line below the status strip, in one of two forms chosen by the link state. Connected,
 * it gives coordinates and height with a button to disconnect; otherwise the link's status and the
 * selected device. The coordinates' subscriptions sit in a component of their own, which is
 * mounted only while connected.
 */
import PowerSettingsNew from '@mui/icons-material/PowerSettingsNew'
import Box from '@mui/material/Box'
import { tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { IconAction } from '../../app/ui/Screen.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { activeCalibratedHeight } from '../../geodesy/gridConverter.ts'
import { formatElevation } from '../../geodesy/positionTexts.ts'
import { onHomeConnectButtonTap } from '../../receiver/link/connectButton.ts'
import { lastEpoch, livePosition, positionAgeS } from '../../receiver/link/epochs.ts'
import {
  activeTransport,
  linkStatusText,
  receiverLinkState,
  selectedDeviceText,
} from '../../receiver/link/linkState.ts'
import { useLiveHolder } from '../../receiver/link/useLiveValue.tsx'
import { askToDisconnect } from './DisconnectDialog.tsx'

/** Where the receiver is now, greyed with its age once it falls silent; without a link, what that waits for. */
export function PositionLine() {
  const isConnected = useValue(receiverLinkState) === 'Connected'
  return (
    <Box
      sx={{
        flex: 'none',
        minHeight: 'max(56px, 3.5rem)',
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        paddingInline: '16px 4px',
        color: '#fff',
        bgcolor: colors.ink,
      }}
    >
      {isConnected ? (
        <>
          <Position />
          <IconAction
            icon={PowerSettingsNew}
            label={tr('Disconnect', 'قطع اتصال')}
            onClick={() => void onHomeConnectButtonTap(askToDisconnect)}
          />
        </>
      ) : (
        <LinkStatus />
      )}
    </Box>
  )
}

/**
 * Shared by both forms. The minimum width of 0 lets the text shrink below its natural width, so it
 * does not push the button out of the row.
 */
const lines = { flex: 1, minWidth: 0, display: 'grid', gap: '2px', lineHeight: 1.3 }
const second = { fontSize: '0.85rem', opacity: 0.8 }

function LinkStatus() {
  const t = useText()
  const status = useValue(linkStatusText)
  const device = useValue(selectedDeviceText)
  return (
    <Box sx={{ ...lines, py: 0.75, paddingInlineEnd: '12px' }}>
      <Box sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>{t(status)}</Box>
      <Box component="bdi" sx={{ ...second, justifySelf: 'start' }}>
        {t(device)}
      </Box>
    </Box>
  )
}

function Position() {
  const t = useText()
  const epoch = useLiveHolder(lastEpoch)
  const live = useLiveHolder(livePosition)
  // The live position wins. Once it is missing, the last epoch stands in and is drawn at half
  // opacity, so old coordinates stay readable without passing for current ones.
  const position = live ?? epoch
  // No age counts as 0. Any age above 0 replaces the height with the warning, even if coordinates
  // are still shown.
  const ageS = useLiveHolder(positionAgeS) ?? 0
  const isDemo = useValue(activeTransport) === 'demo'
  // Reached when there is neither a live position nor an earlier epoch; the lines below rely on
  // having one.
  if (!position) {
    return <Box sx={lines}>{t(tr('Waiting for a position…', 'در انتظار موقعیت…'))}</Box>
  }
  const { latDeg, lonDeg } = position
  // Taken from the epoch even when the coordinates are live, and undefined as long as there is no
  // epoch.
  const heightM = epoch?.ellipsoidalHeightM
  // Decides only the label: a height that the active calibration can convert is called elevation,
  // any other, a missing one included, ellipsoidal height.
  const isSiteElevation = heightM !== undefined && activeCalibratedHeight(heightM, position) !== undefined
  // The sign becomes a letter: -35.6892014 is shown as 35.6892014° S, and exactly 0 counts as N or
  // E. Seven decimals are about 1 cm of latitude. The fixed direction keeps latitude first in a
  // right-to-left language too.
  return (
    <Box sx={lines}>
      <Box
        component="bdi"
        dir="ltr"
        sx={{
          justifySelf: 'start',
          fontWeight: 700,
          // It stays in one line, also where the device's text is large.
          fontSize: 'min(1.02rem, 4.4vw)',
          whiteSpace: 'nowrap',
          opacity: live ? 1 : 0.5,
        }}
      >
        {Math.abs(latDeg).toFixed(7)}° {latDeg < 0 ? 'S' : 'N'}
        {'\u2003'}
        {Math.abs(lonDeg).toFixed(7)}° {lonDeg < 0 ? 'W' : 'E'}
      </Box>
      <Box sx={second}>
        {isDemo && (
          <>
            <Box component="span" sx={{ color: '#FFC46B', fontWeight: 700 }}>
              {t(tr('Demo receiver', 'گیرنده نمایشی'))}
            </Box>
            {' · '}
          </>
        )}
        {ageS > 0 ? (
          <Box component="span" sx={{ color: '#FFC46B', fontWeight: 700 }}>
            {t(tr(`No position for ${ageS} s`, `${ageS} ثانیه بدون موقعیت`))}
          </Box>
        ) : (
          <>
            {t(isSiteElevation ? tr('Elevation', 'ارتفاع') : tr('Ellipsoidal height', 'ارتفاع بیضوی'))}{' '}
            <bdi>{formatElevation(position, heightM)} m</bdi>
          </>
        )}
      </Box>
    </Box>
  )
}
