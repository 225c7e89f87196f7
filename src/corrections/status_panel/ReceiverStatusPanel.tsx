/*
 * Draws a card that tells whether corrections flow, how fast, and what stands in the way. Once a
 * second the time of the last correction, the receiver's live values and the caller's trouble are
 * turned into one state, which sets the label, colour, explanation and bar. The rate is sampled
 * only when the count changes, but the age is measured against the clock at each render, so a
 * stream that falls silent is noticed without any new value. A rover's count and time come from
 * holders that the caller passes in; a base's come from the receiver link.
 */
import { keyframes } from '@emotion/react'
import type { SvgIconComponent } from '@mui/icons-material'
import CellTower from '@mui/icons-material/CellTower'
import GpsFixed from '@mui/icons-material/GpsFixed'
import Hub from '@mui/icons-material/HubOutlined'
import Podcasts from '@mui/icons-material/Podcasts'
import Radio from '@mui/icons-material/RadioOutlined'
import Schedule from '@mui/icons-material/Schedule'
import Speed from '@mui/icons-material/Speed'
import Wifi from '@mui/icons-material/Wifi'
import WifiOff from '@mui/icons-material/WifiOff'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { clamp } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { useEverySecond, useText, useValue } from '../../app/ui/hooks.tsx'
import { useIsTopScreen } from '../../app/ui/layerContext.tsx'
import { Sparkline } from '../../app/ui/Sparkline.tsx'
import { atMostLines, Ltr, reducedMotion, tint } from '../../app/ui/theme.tsx'
import { ValueHolder } from '../../app/valueHolder.ts'
import { correctionTxTime } from '../../receiver/link/correctionTimes.ts'
import { fixQualityLook } from '../../receiver/link/fixQuality.ts'
import { useLiveNumber, useLiveText } from '../../receiver/link/useLiveValue.tsx'
import { receiverReplyStatusText, replyCodeLevel } from '../../receiver/protocols/dotted/replyCodes.ts'
import { receiverText } from '../../receiver/protocols/texts/receiverTexts.ts'
import { type ByteRate, byteRateSampler } from '../byteRate.ts'
import { leaveWordsToPanel } from '../correctionAlarm.ts'
import {
  areCorrectionsLive,
  correctionAgeText,
  correctionStreamExplanation,
  correctionStreamStateForBase,
  correctionStreamStateForRelay,
  formatByteCount,
  type PanelState,
  panelLooks,
  type RelayTrouble,
  radioChannelText,
  type StatusPanelWorkMode,
  secondsSinceLastCorrection,
} from './panelState.ts'

/**
 * The work mode decides which optional props matter. `trouble` and `checksUse` shape the state of
 * a rover only, `wifiSsid` that of 'baseInternet' only. `radio` takes the place of the mount point
 * in the chip in each mode, but its tiles appear for 'baseRadio' alone.
 */
export interface ReceiverStatusPanelProps {
  title: Text
  workMode: StatusPanelWorkMode
  mountpoint?: string
  /** Of the network that the base shall join. */
  wifiSsid?: string
  /** As the base reports it. */
  radio?: { channel: string; frequencyMhz: string; protocol: string; power: string; status: string }
  /** What a rover gets: its count since the stream began, and when the last came, in ms since 1970 (0: never). */
  relay?: { count: ValueHolder<number>; lastDataMs: ValueHolder<number> }
  rateUnit?: 'B/s' | 'msg/s'
  /** The rate that fills the bar. */
  fullScaleRate?: number
  /** Says the count in other words than "12 kB received this session". */
  countText?: (count: number) => Text
  /** Why no corrections flow, in place of the panel's own explanation. */
  problem?: Text
  /**
   * Without it the state of a rover rests on times and on the receiver's own report.
   */
  trouble?: RelayTrouble
  /** Corrections that reach the rover, but that it does not use, are a fault. */
  checksUse?: boolean
  /**
   * Moves the title into the head row, leaves out the tiles, and drops the explanation while
   * corrections flow.
   */
  compact?: boolean
  /** A control at the card's foot. */
  trailing?: ReactNode
  /**
   * Makes the whole content one button; `trailing` stays outside it.
   */
  onClick?: () => void
}

const white = (percent: number) => tint('#fff', percent)
const secondary = white(72)

/** Whether corrections flow on the current datalink, and if not, why. */
export function ReceiverStatusPanel(props: ReceiverStatusPanelProps) {
  const { title, mountpoint = '', workMode, radio, compact, onClick } = props
  const t = useText()
  const { state, ageS, rate, count } = usePanelState(props)
  const { label, color, isActive } = panelLooks[state]
  // Empty when neither channel nor frequency is known, or no mount point is given; the chip is
  // then left out.
  const identity = radio ? radioChannelText(radio.channel, radio.frequencyMhz) : mountpoint
  const isFlowing = state === 'receiving' || state === 'transmitting'
  // The caller's problem is ignored while corrections flow, so an outdated reason cannot stand
  // under a green label. An empty one falls back to the card's own words too.
  const explanation = (!isFlowing && props.problem) || correctionStreamExplanation(state, workMode, ageS)

  // Built from inline elements, because with `onClick` it goes into a button, where HTML allows
  // phrasing content only.
  const content = (
    <>
      <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1, minWidth: 0 }}>
        <PulsingStatusDot color={color} isActive={isActive} />
        <Typography
          component="span"
          role="status"
          sx={{ flex: 'none', color, fontSize: '0.85rem', fontWeight: 800, letterSpacing: '0.06em' }}
        >
          {label}
        </Typography>
        <Box component="span" sx={{ flex: 1, minWidth: 0 }}>
          {compact && (
            <Typography
              // A name that is too long loses its end, whichever way the page runs.
              component={typeof title === 'string' ? 'bdi' : 'span'}
              noWrap
              sx={{ display: 'block', textAlign: 'match-parent', fontWeight: 600 }}
            >
              {t(title)}
            </Typography>
          )}
        </Box>
        {identity && <IdentityChip icon={radio ? Radio : CellTower} text={identity} />}
      </Box>
      {!compact && (
        <Typography component="span" sx={{ ...atMostLines(2), fontSize: '1.1rem', fontWeight: 700 }}>
          <Words text={title} />
        </Typography>
      )}
      <RateRow {...props} rate={rate} count={count} color={color} />
      <ActivityBar
        color={color}
        isSearching={state === 'connecting' || state === 'starting'}
        share={clamp(rate.current / (props.fullScaleRate ?? FULL_SCALE), 0, 1)}
      />
      {!(compact && isFlowing) && (
        <Typography component="span" variant="body2" sx={{ ...atMostLines(4), color: white(88) }}>
          {t(explanation)}
        </Typography>
      )}
      {!compact && <DetailTiles {...props} color={color} />}
    </>
  )
  // The column's minimum of 0 lets it become narrower than its content; without it a long title
  // would widen the card instead of being cut.
  const contentStyle = {
    width: '100%',
    p: 1.75,
    display: 'grid',
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 1,
    textAlign: 'start',
  }
  // `trailing` may hold buttons of its own, and these must not be nested in the ButtonBase.
  return (
    <Box
      component="section"
      aria-label={t(title)}
      sx={{
        flex: 'none',
        borderRadius: '18px',
        overflow: 'hidden',
        color: '#fff',
        background: 'linear-gradient(135deg, #1B2430, #243040)',
        border: `1px solid ${tint(color, 45)}`,
        transition: 'border-color 200ms',
      }}
    >
      {onClick ? (
        <ButtonBase onClick={onClick} sx={contentStyle}>
          {content}
        </ButtonBase>
      ) : (
        <Box sx={contentStyle}>{content}</Box>
      )}
      {props.trailing && <Box sx={{ px: 1.75, pb: 1.75 }}>{props.trailing}</Box>}
    </Box>
  )
}

/** Names run in their own direction, sentences in that of the page. */
function Words({ text }: { text: Text }) {
  const t = useText()
  // A plain string counts as a name, a text in two languages as a sentence.
  return typeof text === 'string' ? <bdi>{text}</bdi> : <span>{t(text)}</span>
}

/**
 * The rate that fills the bar unless the caller sets another: 190 fills half of it, and 760 is
 * clamped to the whole.
 */
const FULL_SCALE = 380
/**
 * Stands in for a missing relay, since hooks must run at each render and useValue needs a holder.
 * Its 0 reads as no correction so far.
 */
const never = new ValueHolder(0)

/**
 * Joins clock, counters and reports into what the card shows. Both kinds of source are read in
 * each mode, as hooks may not be skipped; the mode then picks between them.
 */
function usePanelState({
  workMode,
  relay,
  wifiSsid = '',
  trouble,
  checksUse = false,
}: ReceiverStatusPanelProps): {
  state: PanelState
  ageS: number | undefined
  rate: ByteRate
  count: number | undefined
} {
  // Ages come from the clock, not from a stored value: without this tick the card would go on
  // saying RECEIVING after the last byte.
  useEverySecond()
  const isRover = workMode === 'roverPhoneInternet'
  const isOnTop = useIsTopScreen()
  // What leaveWordsToPanel() returns becomes the effect's cleanup, so it runs when another screen
  // covers this one, the mode changes or the card goes away.
  useEffect(() => (isOnTop && isRover ? leaveWordsToPanel() : undefined), [isOnTop, isRover])
  const lastMs = useValue(isRover ? (relay?.lastDataMs ?? never) : correctionTxTime)
  const relayed = useValue(relay?.count ?? never)
  const sent = useLiveNumber('device_corr_tx_total')
  const count = isRover ? relay && relayed : sent
  const rate = useRate(count, relay?.count)

  const wifiStatus = useLiveText('device_wifi_status')
  const networkStatus = useLiveText('device_net_status')
  // Only the presence of an age counts here, not how large it is.
  const isUsed = useLiveNumber('ANY_dgps_age_s') !== undefined

  // The wait starts anew when the mode changes, when the stream is switched on or off, and when
  // the first correction arrives. The last gives the receiver its own time to begin using the
  // data: if corrections first come after 20 s and `checksUse` is set, 'notApplied' can appear 26
  // s after that arrival, not 6 s.
  const startedS = useSecondsSince(`${workMode} ${trouble === 'off'} ${lastMs === 0}`)
  const ageS = secondsSinceLastCorrection(lastMs, Date.now())
  const state = isRover
    ? correctionStreamStateForRelay({ trouble, ageS, startedS, isUsed, checksUse })
    : correctionStreamStateForBase({
        isRadio: workMode === 'baseRadio',
        ageS,
        startedS,
        wifiSsid,
        wifiStatus,
        networkStatus,
      })
  // No sample is taken while the count stands still, so the last rate would remain on show. Once
  // the age passes 8 s, or the stream is off, the current rate is set to 0; the history stays for
  // the sparkline.
  const isLive = areCorrectionsLive(ageS) && state !== 'off'
  return { state, ageS, rate: isLive ? rate : { ...rate, current: 0 }, count }
}

/** How long this has been so. */
function useSecondsSince(what: string): number {
  // Uses performance.now(), which does not jump when the device's clock is set.
  const [since, setSince] = useState({ what, atMs: performance.now() })
  // Setting the state while rendering makes React discard this pass, so the seconds of the former
  // condition are not shown for the new one.
  if (since.what !== what) setSince({ what, atMs: performance.now() })
  // Has no timer of its own and moves on only because the caller renders each second. 25.9 s still
  // count as 25, below the start-up limit of 26.
  return Math.floor((performance.now() - since.atMs) / 1000)
}

/**
 * Each count holder gets a sampler of its own, so the total of one stream is not compared with
 * that of the next. A base passes no holder and keeps one sampler throughout.
 */
function useRate(count: number | undefined, source: ValueHolder<number> | undefined): ByteRate {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another source is counted anew
  const sample = useMemo(byteRateSampler, [source])
  const [rate, setRate] = useState<ByteRate>({ current: 0, history: [] })
  // Runs when the count or the sampler changes, not at each tick; the time goes along because the
  // changes come at uneven intervals.
  useEffect(() => setRate(sample(count, performance.now())), [sample, count])
  return rate
}

/**
 * Begins at the opacity of the still glow, so the dot does not jump when the animation sets in.
 * Run to and fro, one full pulse takes 2.8 s.
 */
const pulse = keyframes({ from: { opacity: 0.25 }, to: { opacity: 0.7 } })

function PulsingStatusDot({ color, isActive }: { color: string; isActive: boolean }) {
  return (
    <Box
      component="span"
      aria-hidden
      sx={{
        position: 'relative',
        flex: 'none',
        width: 10,
        height: 10,
        m: '4px',
        borderRadius: '50%',
        bgcolor: color,
        '&::after': {
          content: '""',
          position: 'absolute',
          inset: 0,
          borderRadius: '50%',
          boxShadow: `0 0 10px 3px ${color}`,
          opacity: 0.25,
          animation: isActive ? `${pulse} 1.4s ease-in-out infinite alternate` : undefined,
          [reducedMotion]: { animation: 'none' },
        },
      }}
    />
  )
}

function IdentityChip({ icon: Icon, text }: { icon: SvgIconComponent; text: string }) {
  // May shrink to 56 px and takes at most 45% of the row, leaving room for the title; a longer
  // text is cut with an ellipsis.
  return (
    <Box
      component="span"
      sx={{
        flex: '0 1 auto',
        minWidth: 56,
        maxWidth: '45%',
        display: 'flex',
        alignItems: 'center',
        gap: 0.5,
        px: 1,
        py: 0.25,
        borderRadius: 99,
        bgcolor: white(12),
        fontSize: '0.85rem',
        fontWeight: 600,
      }}
    >
      <Icon aria-hidden sx={{ fontSize: 16 }} />
      <Typography component="bdi" noWrap sx={{ font: 'inherit' }}>
        {text}
      </Typography>
    </Box>
  )
}

function RateRow({
  workMode,
  rate,
  count,
  color,
  compact,
  countText,
  rateUnit = 'B/s',
  fullScaleRate = FULL_SCALE,
}: ReceiverStatusPanelProps & { rate: ByteRate; count: number | undefined; color: string }) {
  const t = useText()
  const done =
    workMode === 'roverPhoneInternet'
      ? tr(' received this session', ' در این نشست دریافت شد')
      : tr(' uploaded', ' ارسال شد')
  // Undefined means that no count is known yet, while 0 is a real count and reads "0 B". The
  // isolate characters keep an amount such as "12 kB" in one piece within a Persian sentence.
  const counted =
    count === undefined
      ? tr('waiting for the counter', 'در انتظار شمارنده')
      : (countText?.(count) ?? joinTexts('\u2068', formatByteCount(count), '\u2069', done))
  // The sparkline's scale is twice that of the bar, 760 by default, so peaks that the clamped bar
  // cuts off can still be told apart.
  return (
    <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
      <Box component="span" sx={{ flex: 1, minWidth: 0 }}>
        <Ltr inline>
          <Box
            component="span"
            sx={{ fontSize: compact ? '1.5rem' : '1.9rem', fontWeight: 800, lineHeight: 1.15 }}
          >
            {Math.round(rate.current)}
          </Box>
          <Box component="span" sx={{ color: secondary, fontSize: '1rem', fontWeight: 600 }}>
            {' '}
            {rateUnit}
          </Box>
        </Ltr>
        <Typography component="span" variant="body2" sx={{ display: 'block', color: secondary }}>
          {t(counted)}
        </Typography>
      </Box>
      <Sparkline
        samples={rate.history}
        fullScale={2 * fullScaleRate}
        color={color}
        {...(compact ? { width: 92, height: 30 } : { width: 108, height: 40 })}
      />
    </Box>
  )
}

/**
 * The light is 35% wide, so a start at 65% brings its far edge exactly to the end of the bar.
 * Logical insets make it follow the page's direction.
 */
const sweep = keyframes({ from: { insetInlineStart: 0 }, to: { insetInlineStart: '65%' } })

/** Fills with the rate; while something is awaited, a light runs to and fro. */
function ActivityBar({ color, isSearching, share }: { color: string; isSearching: boolean; share: number }) {
  // `share` runs from 0 to 1 and is disregarded while searching.
  return (
    <Box
      component="span"
      aria-hidden
      sx={{
        position: 'relative',
        display: 'block',
        height: 6,
        borderRadius: 99,
        overflow: 'hidden',
        bgcolor: white(10),
      }}
    >
      <Box
        component="span"
        sx={{
          position: 'absolute',
          insetBlock: 0,
          insetInlineStart: 0,
          borderRadius: 99,
          ...(isSearching
            ? {
                width: '35%',
                background: `linear-gradient(90deg, transparent, ${tint(color, 85)}, transparent)`,
                animation: `${sweep} 1.4s ease-in-out infinite alternate`,
                [reducedMotion]: { animation: 'none' },
              }
            : {
                width: `${100 * share}%`,
                bgcolor: color,
                transition: 'width 650ms cubic-bezier(0.215, 0.61, 0.355, 1)',
              }),
        }}
      />
    </Box>
  )
}

/** Green while its value is as it should be. */
interface Tile {
  icon: SvgIconComponent
  label: Text
  value: Text
  /**
   * Left out for values that are neither good nor bad; these are drawn in white, as a value that
   * is not good is.
   */
  isGood?: boolean
}

/**
 * A good value takes the colour of the card's state, so it turns amber while the stream is
 * stalled.
 */
function DetailTiles({ workMode, radio, wifiSsid, color }: ReceiverStatusPanelProps & { color: string }) {
  const t = useText()
  const ageS = useLiveNumber('ANY_dgps_age_s')
  const fixQuality = useLiveNumber('ANY_fix_quality')
  const wifiStatus = useLiveText('device_wifi_status')
  const wifiAddress = useLiveText('device_wifi_ip')
  const networkStatus = useLiveText('device_net_status')

  const tiles: Tile[] = []
  if (workMode === 'roverPhoneInternet') {
    // This is the age that the receiver reports, not the time since the relay last got data. The
    // limit applies to the unrounded number: 7.4 reads "7 s" but is no longer good.
    tiles.push(
      {
        icon: Schedule,
        label: tr('Correction age', 'سن تصحیحات'),
        value: correctionAgeText(ageS),
        isGood: ageS !== undefined && ageS <= 7,
      },
      {
        icon: GpsFixed,
        label: tr('Solution', 'وضعیت حل'),
        value: fixQualityLook(fixQuality).status,
        isGood: fixQuality === 4 || fixQuality === 5,
      },
    )
  } else if (workMode === 'baseInternet') {
    const isJoined = wifiStatus === 'CONNECT'
    // The receiver may write "NONE" in any case for no address. A joined network without an
    // address reads "connected"; when it is not joined, the address is not looked at.
    const hasAddress = !['', 'NONE'].includes(wifiAddress.toUpperCase())
    if (wifiSsid) {
      tiles.push({
        icon: isJoined ? Wifi : WifiOff,
        label: wifiSsid,
        value: !isJoined ? tr('not joined', 'وصل نشده') : hasAddress ? wifiAddress : tr('connected', 'متصل'),
        isGood: isJoined,
      })
    }
    tiles.push({
      icon: Hub,
      label: tr('Network', 'شبکه'),
      value: receiverText(receiverReplyStatusText(networkStatus)),
      isGood: networkStatus === '437',
    })
  } else if (radio) {
    // Protocol and power carry no judgement, so they stay white.
    tiles.push(
      {
        icon: Podcasts,
        label: tr('Radio', 'رادیو'),
        value: receiverText(receiverReplyStatusText(radio.status)),
        isGood: replyCodeLevel(radio.status) === 'good',
      },
      { icon: Radio, label: tr('Protocol', 'پروتکل'), value: radio.protocol },
      { icon: Speed, label: tr('Power', 'توان'), value: radio.power },
    )
  }
  // With radio data, tiles without a text are left out; in the other modes they stay and show a
  // dash. The translated text is tested, as a value may be a text in two languages.
  const shown = tiles.filter(({ value }) => !radio || t(value) !== '')
  // Happens when a radio base has no `radio` data or all its texts are empty; without this an
  // empty rounded strip would remain.
  if (shown.length === 0) return null
  return (
    <Box
      component="span"
      sx={{ display: 'flex', flexWrap: 'wrap', borderRadius: '14px', overflow: 'hidden', bgcolor: white(8) }}
    >
      {shown.map(({ icon: Icon, label, value, isGood }, index) => (
        <Box key={index} component="span" sx={{ flex: '1 1 30%', minWidth: 96, px: 1.5, py: 1 }}>
          <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 0.5, color: secondary }}>
            <Icon aria-hidden sx={{ fontSize: 16 }} />
            <Typography component="span" variant="body2" noWrap>
              <Words text={label} />
            </Typography>
          </Box>
          <Typography
            component="span"
            sx={{ ...atMostLines(2), fontWeight: 700, color: isGood ? color : '#fff' }}
          >
            <Words text={t(value) === '' ? '—' : value} />
          </Typography>
        </Box>
      ))}
    </Box>
  )
}
