/*
 * Frames every receiver settings page and keeps its values fresh. Questions are sent as one run
 * that shows a progress line, while polls are sent singly by a timer that stays out of the way of
 * such runs. Both wait until a fitting receiver is connected; until then a notice says what is
 * missing. While settings are being applied, a bar with a cancel button takes the place of the
 * page's footer.
 */
import Refresh from '@mui/icons-material/Refresh'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import LinearProgress from '@mui/material/LinearProgress'
import Typography from '@mui/material/Typography'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { Notice } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useIsTopScreen } from '../../app/ui/layerContext.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { NtripErrorBanner } from '../../corrections/status_panel/NtripErrorBanner.tsx'
import { isCommandRunActive, runReceiverCommands } from '../link/commandRunner.ts'
import { activeDriver, receiverConnected, writeReceiverCommand } from '../link/receiver.ts'
import type { ReceiverCapabilities } from '../protocols/capabilities.ts'
import type { ReceiverFamily } from '../protocols/driver.ts'
import { whyNotSettable } from './applyForm.ts'
import { applyProgress } from './applySettings.ts'

/** Whether a receiver is connected that takes the settings of a family's page; of any when it names none. */
export function useTakesSettings(family?: ReceiverFamily, needs?: keyof ReceiverCapabilities): boolean {
  // The results of these two calls are not used. They subscribe the component, so that the answer
  // is worked out again when the connection or the driver changes.
  useValue(receiverConnected)
  useValue(activeDriver)
  return whyNotSettable({ family, needs }) === undefined
}

/**
 * The frame of all pages that set up a receiver: its name, what to do without one, and how far settings are that are
 * on their way. `questions` go out when the page opens, when the receiver comes back, and on refresh;
 * `polls` every 3 seconds.
 */
export function ReceiverPage({
  title,
  family,
  needs,
  questions = [],
  polls = [],
  footer,
  fill,
  children,
}: {
  title: Text
  family?: ReceiverFamily
  needs?: keyof ReceiverCapabilities
  questions?: string[]
  polls?: string[]
  footer?: ReactNode
  fill?: boolean
  children: ReactNode
}) {
  const ready = useTakesSettings(family, needs)
  const driver = useValue(activeDriver)
  const { reading, read } = useQuestions(questions, ready)
  usePolls(polls, ready)
  const progress = useValue(applyProgress)
  // Refresh is blocked during a reading and while settings are sent, so a tap can't start a second
  // run beside them. The driver's label appears only when the receiver fits the page.
  return (
    <Screen
      title={title}
      subtitle={ready ? driver.label() : undefined}
      titleFrame={NtripErrorBanner}
      fill={fill}
      actions={
        questions.length > 0 && (
          <IconAction
            icon={Refresh}
            label={tr('Read from the receiver', 'خواندن از گیرنده')}
            disabled={!ready || reading || progress !== undefined}
            onClick={read}
          />
        )
      }
      footer={progress ? <ApplyingBar /> : footer}
    >
      {reading && <LinearProgress sx={{ flex: 'none', height: 3, mb: fill ? 0 : -1 }} />}
      {!ready && (
        <Box sx={fill ? { p: 1.5, pb: 0 } : undefined}>
          <Notice text={whyNotSettable({ family, needs })} />
        </Box>
      )}
      {children}
    </Screen>
  )
}

function useQuestions(questions: string[], ready: boolean): { reading: boolean; read: () => void } {
  const [reading, setReading] = useState(false)
  const page = useRef(new AbortController())
  const latest = useRef(questions)
  // Renewed on each render, so read can stay the same function and still send the current
  // questions, even when the caller passes a new array every time.
  latest.current = questions
  // Another datalink has other questions.
  const asked = questions.join('\n')

  const read = useCallback(() => {
    // Taken once at the start, so the end of the run checks the controller it began with and not
    // one that has replaced it.
    const { signal } = page.current
    if (latest.current.length === 0) return
    setReading(true)
    void runReceiverCommands(latest.current, { pauseMs: 100, replyTimeoutMs: 2000, signal }).then(() => {
      if (!signal.aborted) setReading(false)
    })
  }, [])

  // The controller is made anew on mounting, since React's strict mode runs the cleanup once and
  // would leave an aborted one behind. This effect must stay above the next, which may start
  // reading at once with its signal.
  useEffect(() => {
    page.current = new AbortController()
    return () => page.current.abort()
  }, [])
  // Depends on the joined text and not on the array, so equal questions in a new array are not
  // sent again. A receiver that comes back turns ready to true and is asked afresh.
  useEffect(() => {
    if (ready && asked) read()
  }, [ready, read, asked])
  return { reading, read }
}

const POLL_MS = 3000

/** Asks again and again, while this page is the top one and no settings are on their way. */
function usePolls(lines: string[], ready: boolean): void {
  const isOnTop = useIsTopScreen()
  const latest = useRef(lines)
  latest.current = lines
  useEffect(() => {
    if (!ready || !isOnTop || latest.current.length === 0) return
    // The first poll goes out after 3 seconds, not at once. The check is repeated before each
    // line, because a command run may begin while the line before is still being written.
    const timer = setInterval(async () => {
      for (const line of latest.current) if (!isCommandRunActive()) await writeReceiverCommand(line)
    }, POLL_MS)
    // Stops the timer when the page closes, is covered by another screen or loses its receiver.
    return () => clearInterval(timer)
  }, [ready, isOnTop])
}

/** How far the settings are, and the way to stop them. */
function ApplyingBar() {
  const t = useText()
  const progress = useValue(applyProgress)
  // Progress may end before the parent has taken the bar away.
  if (!progress) return null
  const { done, total, cancel } = progress
  // With 3 of 12 sent the bar stands at 25. Once all are sent it turns indeterminate while the
  // receiver is asked for its values. The lower bound of 1 keeps a total of 0 from giving 0 / 0.
  return (
    <Box sx={{ maxWidth: 720, mx: 'auto', p: 1.25, display: 'flex', alignItems: 'center', gap: 1.5 }}>
      <Box sx={{ flex: 1, minWidth: 0 }} role="status">
        <Typography sx={{ fontWeight: 600 }}>
          {t(
            done < total
              ? tr(`Sending settings: ${done} of ${total}`, `ارسال تنظیمات: ${done} از ${total}`)
              : tr('Asking the receiver what it has now', 'پرسش از گیرنده درباره مقادیر فعلی'),
          )}
        </Typography>
        <LinearProgress
          variant={done < total ? 'determinate' : 'indeterminate'}
          value={(100 * done) / Math.max(1, total)}
          sx={{ mt: 0.75, height: 6, borderRadius: 3 }}
        />
      </Box>
      <Button variant="outlined" color="error" onClick={cancel} sx={{ minHeight: 54, minWidth: 96 }}>
        {t(tr('Cancel', 'لغو'))}
      </Button>
    </Box>
  )
}
