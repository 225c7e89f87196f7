/*
 * Shows the page's heading card: a drawing of a receiver, the active driver's name, the serial
 * number and the kind of data link. The name is asked from the driver during render, so the card
 * has to render again when the driver or the reported model changes, and the hooks at its top see
 * to that. SerialNumber reads its own live text and doubles as a copy button. An empty serial
 * number leaves a dash in its place, while an empty data link leaves out its pill.
 */
import BluetoothRounded from '@mui/icons-material/BluetoothRounded'
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded'
import LinkRounded from '@mui/icons-material/LinkRounded'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { copyText } from '../../../app/copyText.ts'
import { tr } from '../../../app/texts.ts'
import { useText, useValue } from '../../../app/ui/hooks.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import { activeDriver } from '../../link/receiver.ts'
import { useLiveText } from '../../link/useLiveValue.tsx'
import { ReceiverInfoCard, ReceiverValue } from './infoBlocks.tsx'

/** Which receiver this is, and where its corrections come from. */
export function ReceiverSummaryCard() {
  // Follows the selected driver, so that switching to another one replaces the name.
  const driver = useValue(activeDriver)
  // Some drivers put the reported model into the name.
  useLiveText('device_model')
  // Empty text is falsy and passes through the next step unchanged, which is what hides the pill
  // below.
  const reported = useLiveText('device_datalink')
  // Some dialects cut the word short.
  const datalink = reported === 'BLUE' ? 'BLUETOOTH' : reported
  // Tests the lengthened word, so a receiver that reports 'BLUE' gets the Bluetooth icon too. Any
  // other link gets the chain icon, and the comparison is exact in its case.
  const DatalinkIcon = datalink === 'BLUETOOTH' ? BluetoothRounded : LinkRounded
  return (
    <ReceiverInfoCard bgcolor={tint(colors.primaryContainer, 45)}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.75 }}>
        <Box
          aria-hidden
          sx={{
            flex: 'none',
            width: 76,
            height: 76,
            display: 'grid',
            placeItems: 'center',
            borderRadius: '18px',
            bgcolor: 'background.paper',
          }}
        >
          <ReceiverPicture />
        </Box>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography variant="h6" component="h2" sx={{ overflowWrap: 'anywhere', lineHeight: 1.3 }}>
            <bdi>{driver.displayName()}</bdi>
          </Typography>
          <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', columnGap: 1.5 }}>
            <SerialNumber />
            {datalink && (
              <Box
                sx={{
                  display: 'inline-flex',
                  alignItems: 'center',
                  gap: 0.5,
                  px: 1.25,
                  py: 0.4,
                  borderRadius: 99,
                  bgcolor: 'primary.main',
                  color: 'primary.contrastText',
                  fontSize: '0.82rem',
                  fontWeight: 700,
                }}
              >
                <DatalinkIcon aria-hidden sx={{ fontSize: 16 }} />
                <ReceiverValue value={datalink} />
              </Box>
            )}
          </Box>
        </Box>
      </Box>
    </ReceiverInfoCard>
  )
}

/**
 * A component of its own, so that its early return can't skip hooks of the card.
 */
function SerialNumber() {
  const t = useText()
  const serial = useLiveText('device_serial')
  // With no serial number there is nothing to copy, so plain text takes the place of the button.
  // This return must stay below both hooks.
  if (serial === '') return <Typography color="textSecondary">—</Typography>

  // The number is copied exactly as it is shown, and `void` marks that the click doesn't wait for
  // copyText. The fixed direction keeps a serial number of letters and digits in order on a
  // Persian page.
  return (
    <ButtonBase
      onClick={() => void copyText(serial, tr('Serial number copied', 'شماره سریال کپی شد'))}
      title={t(tr('Copy serial number', 'کپی شماره سریال'))}
      sx={{ minHeight: 44, gap: 0.75, borderRadius: 2, color: 'text.secondary', textAlign: 'start' }}
    >
      <Typography component="bdi" dir="ltr" sx={{ fontWeight: 600, overflowWrap: 'anywhere' }}>
        {serial}
      </Typography>
      <ContentCopyRounded aria-hidden sx={{ fontSize: 18 }} />
    </ButtonBase>
  )
}

/** A receiver on its pole, in the style of the menu's drawings. */
function ReceiverPicture() {
  // The drawing's 64 units match its 64 pixels, which leaves 6 pixels on each side of the 76 pixel
  // box around it. The paths inherit the ink stroke unless they set their own. The lights in the
  // last path are lines of almost no length, which the round caps turn into dots.
  return (
    <svg
      aria-hidden
      viewBox="0 0 64 64"
      width={64}
      height={64}
      fill="none"
      stroke={colors.ink}
      strokeWidth={2.2}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <path d="M14 27c0-10 8-15 18-15s18 5 18 15z" fill={colors.primaryContainer} />
      <path d="M11 27h42v7a5 5 0 0 1-5 5H16a5 5 0 0 1-5-5z" fill="#fff" />
      <path d="M11 30.5h42" stroke="#E85D04" strokeWidth={3} />
      <path d="M27 39h10v5H27zM32 44v15" />
      <path d="M20 35h.01M26 35h.01M32 35h.01" stroke={colors.success} strokeWidth={3} />
    </svg>
  )
}
