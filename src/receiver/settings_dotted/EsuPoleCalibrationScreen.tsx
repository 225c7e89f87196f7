/*
 * Guides a user through calibrating the tilt sensor and shows how the run is going. One
 * PoleCalibration object per visit owns the run; the screen starts, finishes and ends it, and
 * redraws from its state. The live tilt status word is turned into a gate that decides whether
 * Start is enabled and which notice is shown. Stage draws the current phase with its countdown and
 * the four directions, and Verdict reports the outcome.
 */
import Check from '@mui/icons-material/Check'
import PlayArrow from '@mui/icons-material/PlayArrow'
import Stop from '@mui/icons-material/Stop'
import Box from '@mui/material/Box'
import LinearProgress from '@mui/material/LinearProgress'
import Paper from '@mui/material/Paper'
import Typography from '@mui/material/Typography'
import { useEffect, useState } from 'react'
import { clamp } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Notice, SectionCard } from '../../app/ui/cards.tsx'
import { useClock, useText, useValue } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { useLiveValue } from '../link/useLiveValue.tsx'
import type { InsSolution } from '../protocols/records.ts'
import { ReceiverPage, useTakesSettings } from '../settings/ReceiverPage.tsx'
import {
  isPoleCalibrationRunning,
  PoleCalibration,
  type PoleCalibrationPhase,
  type PoleCalibrationState,
  poleCalibrationGate,
  windowMs,
} from './poleCalibration.ts'

/**
 * Typed as a Record over the phases, so a phase added to poleCalibration.ts without a text here
 * fails type checking.
 */
const phaseTexts: Record<PoleCalibrationPhase, Text> = {
  idle: tr('Ready to start', 'آماده شروع'),
  starting: tr('Starting…', 'در حال شروع…'),
  shaking: tr('SHAKE the receiver', 'گیرنده را تکان دهید'),
  rotating: tr('ROTATE 90°', '۹۰ درجه بچرخید'),
  finishing: tr('Asking the receiver…', 'پرسش از گیرنده…'),
  complete: tr('Calibrated', 'کالیبره شد'),
  failed: tr('Calibration failed', 'کالیبراسیون ناموفق بود'),
  noAnswer: tr('The receiver did not answer', 'گیرنده پاسخ نداد'),
  timedOut: tr('No verdict from the receiver', 'گیرنده نتیجه‌ای اعلام نکرد'),
}

/** Calibrates the tilt sensor of a dotted-key receiver on its pole. */
export default function EsuPoleCalibrationScreen() {
  // The initialiser function makes the object once per visit. Creating it directly in the body
  // would give every redraw a new one and lose the run in progress.
  const [calibration] = useState(() => new PoleCalibration())
  // The object stays the same between redraws, so this cleanup runs when the page goes away and a
  // run does not outlive it.
  useEffect(() => () => calibration.end(), [calibration])
  const state = useValue(calibration.state)
  const ready = useTakesSettings('dotted')
  // An empty string means that no tilt record is there yet. The word is then undefined, the gate
  // is not 'ready', and Start stays disabled.
  const ins = useLiveValue('device_ins') as InsSolution | ''
  const word = ins === '' ? undefined : ins.status.word
  const gate = poleCalibrationGate(word)
  // Decides between Stop and Start, and hides the guidance during a run. Stop calls finish(),
  // which asks for a result, and is disabled in the finishing phase so that it can't be pressed a
  // second time.
  const isRunning = isPoleCalibrationRunning(state)
  return (
    <ReceiverPage
      title={tr('Pole Calibration', 'کالیبراسیون ژالن')}
      family="dotted"
      footer={
        <ActionBar>
          {isRunning ? (
            <MainActionButton
              label={tr('Stop', 'توقف')}
              icon={Stop}
              color="error"
              disabled={state.phase === 'finishing'}
              onClick={() => void calibration.finish()}
            />
          ) : (
            <MainActionButton
              label={state.phase === 'idle' ? tr('Start', 'شروع') : tr('Start again', 'شروع دوباره')}
              icon={PlayArrow}
              disabled={!ready || gate !== 'ready'}
              onClick={() => void calibration.start()}
            />
          )}
        </ActionBar>
      }
    >
      {ready && <TiltStatus word={word} />}
      <Stage state={state} isReady={ready && gate === 'ready'} />
      <Verdict state={state} />
      {!isRunning && <Guidance />}
    </ReceiverPage>
  )
}

function TiltStatus({ word }: { word: number | undefined }) {
  const gate = poleCalibrationGate(word)
  const [kind, title] = gate ? gateTexts[gate] : waitingForTilt
  // A word of 26 is shown as 0x1a, and a word of 0 still shows as 0x0, because only undefined
  // drops the line. The marks around the Persian value keep it left to right inside right-to-left
  // text.
  const hex = word?.toString(16)
  return (
    <Notice
      kind={kind}
      title={title}
      text={hex === undefined ? undefined : tr(`Tilt status 0x${hex}`, `وضعیت تیلت \u20660x${hex}\u2069`)}
    />
  )
}

/**
 * Same pair of kind and title as the entries of gateTexts, so TiltStatus can take either. Without
 * "as const" the kind would widen to a plain string.
 */
const waitingForTilt = [
  'info',
  tr('Waiting for the receiver’s tilt status…', 'در انتظار وضعیت تیلت گیرنده…'),
] as const

/**
 * Keyed by the results of poleCalibrationGate. Only 'ready' allows a start; the other two tell the
 * user what has to happen first.
 */
const gateTexts = {
  ready: ['success', tr('Sensor ready.', 'حسگر آماده است.')],
  needsImuInit: [
    'warning',
    tr(
      'The IMU is not initialised yet — walk with the pole upright until the tilt solution settles, then come back.',
      'حسگر IMU هنوز مقداردهی نشده است — با ژالن قائم راه بروید تا تیلت پایدار شود، سپس برگردید.',
    ),
  ],
  needsMagneticCalibration: [
    'warning',
    tr(
      'The receiver reports a changed magnetic environment; it wants a magnetic calibration first.',
      'گیرنده تغییر محیط مغناطیسی را گزارش می‌کند؛ ابتدا کالیبراسیون مغناطیسی لازم است.',
    ),
  ],
} as const

/** What to do now, large enough for somebody who holds a pole. */
function Stage({ state, isReady }: { state: PoleCalibrationState; isReady: boolean }) {
  const t = useText()
  // The clock only moves the countdown and the bar. The phase comes from the calibration state, so
  // a display at 0 s does not itself move the run on.
  const nowMs = useClock(200)
  const { phase, direction, startMs } = state
  const isTimed = phase === 'shaking' || phase === 'rotating'
  // Zero outside the two timed phases, which is why the progress bar tests isTimed before it
  // divides by this length.
  const lengthMs = isTimed ? windowMs[phase] : 0
  // A missing start counts as now, giving 0. The clamp also covers a clock reading slightly older
  // than startMs, which would be negative, and a window that has overrun, which would push the
  // remaining seconds below zero.
  const elapsedMs = clamp(nowMs - (startMs ?? nowMs), 0, lengthMs)
  // Rounded down: in a window of 15000 ms with 3200 ms gone, 11800 ms remain and 11 is shown.
  // During the last second it reads 0.
  const seconds = Math.floor((lengthMs - elapsedMs) / 1000)
  // The cast only satisfies the index type. In other phases the lookup gives undefined and the
  // headline keeps its normal colour.
  const color = { shaking: colors.action, rotating: colors.primary }[phase as 'shaking' | 'rotating']
  return (
    <Paper variant="outlined" sx={{ borderRadius: '18px', p: 2, display: 'grid', gap: 1.5 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, minHeight: 56 }}>
        <Typography
          role="status"
          sx={{ flex: 1, minWidth: 0, fontSize: '1.5rem', fontWeight: 700, lineHeight: 1.25, color }}
        >
          {t(phase === 'idle' && !isReady ? tr('Not ready yet', 'هنوز آماده نیست') : phaseTexts[phase])}
        </Typography>
        {isTimed && (
          <Typography component="span" sx={{ fontSize: '2.4rem', fontWeight: 700, whiteSpace: 'nowrap' }}>
            {t(tr(`${seconds} s`, `${seconds} ثانیه`))}
          </Typography>
        )}
      </Box>
      <LinearProgress
        aria-hidden
        variant="determinate"
        value={isTimed ? (100 * elapsedMs) / lengthMs : 0}
        sx={{ height: 10, borderRadius: 5 }}
      />
      <Box sx={{ display: 'flex', justifyContent: 'space-around' }}>
        {['A', 'B', 'C', 'D'].map((letter, index) => {
          // Stopped early, the receiver may be content with fewer directions.
          const isDone =
            index < direction || (index === direction && ['finishing', 'complete'].includes(phase))
          // While rotating with direction 2, A and B are done, C is active and D is plain. In the
          // finishing phase C counts as done too, so no circle is active; after completion at that
          // point D keeps its letter.
          const isActive = isPoleCalibrationRunning(state) && index === direction && !isDone
          return <Direction key={letter} letter={letter} isDone={isDone} isActive={isActive} />
        })}
      </Box>
    </Paper>
  )
}

function Direction({ letter, isDone, isActive }: { letter: string; isDone: boolean; isActive: boolean }) {
  const t = useText()
  // Done is tested before active, so a finished direction gets its colour and check mark whatever
  // isActive says.
  const [background, color] = isDone
    ? [colors.success, '#fff']
    : isActive
      ? [colors.action, '#fff']
      : [colors.surfaceHighest, colors.ink]
  return (
    <Box sx={{ display: 'grid', justifyItems: 'center', gap: 0.5 }}>
      <Box
        sx={{
          width: 48,
          height: 48,
          borderRadius: '50%',
          display: 'grid',
          placeItems: 'center',
          fontWeight: 700,
          fontSize: '1.2rem',
          background,
          color,
        }}
      >
        {isDone ? <Check titleAccess={t(tr('Done', 'انجام شد'))} /> : letter}
      </Box>
      <Typography variant="body2">{t(tr(`Dir ${letter}`, `جهت ${letter}`))}</Typography>
    </Box>
  )
}

function Verdict({ state: { phase, verdict } }: { state: PoleCalibrationState }) {
  // Tested before the verdict, because here the outcome is unknown rather than bad. The 4 s is
  // plain text and does not follow a change to the waiting time.
  if (phase === 'timedOut') {
    return (
      <Notice
        kind="error"
        title={tr('The receiver did not answer within 4 s.', 'گیرنده تا ۴ ثانیه پاسخ نداد.')}
        text={tr(
          'It may or may not have stored a calibration. Re-run to be sure.',
          'معلوم نیست کالیبراسیون ذخیره شده باشد. برای اطمینان دوباره اجرا کنید.',
        )}
      />
    )
  }
  // With no verdict yet, the headline in Stage is the only report of how things stand.
  if (!verdict) return null
  const { ok, code, raw } = verdict
  // English first, Persian second, each with its own leading space. A code of 7 gives "calibration
  // (code 7)."; without a code both are empty and the sentence closes normally.
  const reason = code === undefined ? ['', ''] : [` (code ${code})`, ` (کد ${code})`]
  return (
    <Notice
      kind={ok ? 'success' : 'error'}
      title={
        ok
          ? tr('Calibrated successfully.', 'کالیبراسیون با موفقیت انجام شد.')
          : tr(
              `The receiver rejected the calibration${reason[0]}.`,
              `گیرنده کالیبراسیون را نپذیرفت${reason[1]}.`,
            )
      }
      text={`\u2066${raw}\u2069`}
    />
  )
}

/**
 * The 15 and 5 seconds are written out here, whereas the countdown uses windowMs; change them
 * together. The list is fixed, so its index can serve as the key.
 */
const steps = [
  tr(
    'Plant the pole tip on one spot and keep it there for the whole procedure.',
    'نوک ژالن را روی یک نقطه بگذارید و تا پایان کار همان‌جا نگه دارید.',
  ),
  tr(
    'When prompted, rock the receiver back and forth for 15 seconds.',
    'با اعلام برنامه، گیرنده را ۱۵ ثانیه به جلو و عقب تکان دهید.',
  ),
  tr(
    'When prompted, rotate yourself and the receiver 90° around the stationary tip — you get 5 seconds.',
    'با اعلام برنامه، همراه گیرنده ۹۰ درجه دور نوک ثابت ژالن بچرخید — ۵ ثانیه فرصت دارید.',
  ),
  tr('Repeat until all four directions are done.', 'تکرار کنید تا هر چهار جهت انجام شود.'),
]

/**
 * Shown only between runs, leaving the screen to Stage while the user is holding the pole. The
 * step numbers come from the ordered list, not from the texts.
 */
function Guidance() {
  const t = useText()
  return (
    <SectionCard
      title={tr('How it works', 'روش کار')}
      note={tr(
        'The receiver reports nothing while collecting, so the timer runs whether or not the pole is moving. If a window is missed, restart rather than hoping.',
        'گیرنده هنگام جمع‌آوری چیزی گزارش نمی‌کند، پس زمان‌سنج چه ژالن حرکت کند چه نکند پیش می‌رود. اگر مرحله‌ای از دست رفت، از نو شروع کنید.',
      )}
    >
      <Box component="ol" sx={{ m: 0, py: 1.5, paddingInlineStart: '36px', paddingInlineEnd: '14px' }}>
        {steps.map((step, index) => (
          <Typography key={index} component="li" sx={{ py: 0.5 }}>
            {t(step)}
          </Typography>
        ))}
      </Box>
    </SectionCard>
  )
}
