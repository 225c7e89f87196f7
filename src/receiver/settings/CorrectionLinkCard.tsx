/*
 * Shows the bytes and the status of the corrections fetched by this device, with one button to
 * start or stop them. All of it is read from shared correction state, so the card follows a link
 * that was started elsewhere too. A start that fails at once is told in a message; what happens
 * later arrives through the status text.
 */
import PlayArrow from '@mui/icons-material/PlayArrow'
import Stop from '@mui/icons-material/Stop'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import Typography from '@mui/material/Typography'
import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { atMostLines } from '../../app/ui/theme.tsx'
import {
  startNtripCorrections,
  startTcpCorrections,
  stopCorrections,
} from '../../corrections/correctionControl.ts'
import {
  correctionProtocol,
  correctionStatusText,
  correctionsExpected,
} from '../../corrections/correctionState.ts'
import { phoneCorrectionByteCount } from '../../corrections/phoneCorrections.ts'
import { ByteCounterRing } from '../status/ByteCounterRing.tsx'

/**
 * The corrections that this device fetches for the receiver, from the active caster or TCP server. `adopt` makes those
 * of the page the active ones first.
 */
export function CorrectionLinkCard({ viaTcp, adopt }: { viaTcp?: boolean; adopt?: () => Promise<unknown> }) {
  const t = useText()
  const bytes = useValue(phoneCorrectionByteCount)
  const status = useValue(correctionStatusText)
  const isExpected = useValue(correctionsExpected)
  // Only the card of the protocol in use counts as running; while NTRIP runs, the TCP card offers
  // Start and shows 0 bytes. The hook stands left of the "&&" so that it is called on every
  // render.
  const isRunning = useValue(correctionProtocol) === (viaTcp ? 'tcp' : 'ntrip') && isExpected

  async function start(): Promise<void> {
    // Has to finish first, because the start functions take no arguments and work with whatever is
    // active by then. If it fails, nothing is started.
    await adopt?.()
    const problem = viaTcp ? startTcpCorrections() : startNtripCorrections()
    if (problem) showMessage(problem, { kind: 'error' })
  }

  return (
    <SectionCard title={tr('RX Data Status', 'وضعیت داده دریافتی')}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 2, p: 1.75 }}>
        <ByteCounterRing bytes={isRunning ? bytes : 0} />
        <Box sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 1 }}>
          <Button
            variant="outlined"
            color={isRunning ? 'error' : 'primary'}
            startIcon={isRunning ? <Stop /> : <PlayArrow />}
            onClick={isRunning ? stopCorrections : () => void start()}
            sx={{ minHeight: 48 }}
          >
            {t(isRunning ? tr('Stop', 'توقف') : tr('Start', 'شروع'))}
          </Button>
          <Typography variant="body2" color="textSecondary" sx={atMostLines(6)}>
            {t(status)}
          </Typography>
        </Box>
      </Box>
    </SectionCard>
  )
}
