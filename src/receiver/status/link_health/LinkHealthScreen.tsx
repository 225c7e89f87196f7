/*
 * Shows the link health held by the driver on two tabs and sends the commands that refresh or
 * change the network link. Replies are not read here: commands go out through one hook, the driver
 * takes in the answers, and the screen follows the health computed from the driver's state.
 * Queries share one running promise and commands share one abort signal, which fires when the
 * screen closes. A newly available receiver is asked for everything at once; an action on the
 * status tab is followed by a shorter refresh.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded'
import CheckRounded from '@mui/icons-material/CheckRounded'
import CloseRounded from '@mui/icons-material/CloseRounded'
import ErrorRounded from '@mui/icons-material/ErrorRounded'
import HelpRounded from '@mui/icons-material/HelpRounded'
import LinkOffRounded from '@mui/icons-material/LinkOffRounded'
import LinkRounded from '@mui/icons-material/LinkRounded'
import MyLocationRounded from '@mui/icons-material/MyLocationRounded'
import PublicRounded from '@mui/icons-material/PublicRounded'
import RadioRounded from '@mui/icons-material/RadioRounded'
import RefreshRounded from '@mui/icons-material/RefreshRounded'
import RemoveRounded from '@mui/icons-material/RemoveRounded'
import ReportRounded from '@mui/icons-material/ReportRounded'
import RestartAltRounded from '@mui/icons-material/RestartAltRounded'
import SatelliteAltRounded from '@mui/icons-material/SatelliteAltRounded'
import SimCardRounded from '@mui/icons-material/SimCardRounded'
import WarningRounded from '@mui/icons-material/WarningRounded'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import LinearProgress from '@mui/material/LinearProgress'
import Tab from '@mui/material/Tab'
import Tabs from '@mui/material/Tabs'
import Typography from '@mui/material/Typography'
import { useCallback, useEffect, useRef, useState } from 'react'
import { showMessage } from '../../../app/messages.ts'
import { type Text, tr } from '../../../app/texts.ts'
import { ActionBar } from '../../../app/ui/actions.tsx'
import { SectionCard } from '../../../app/ui/cards.tsx'
import { EmptyState } from '../../../app/ui/EmptyState.tsx'
import { useText } from '../../../app/ui/hooks.tsx'
import { PullToRefresh } from '../../../app/ui/PullToRefresh.tsx'
import { SettingsIconBadge } from '../../../app/ui/rows.tsx'
import { Screen } from '../../../app/ui/Screen.tsx'
import { colors, tint } from '../../../app/ui/theme.tsx'
import { runReceiverCommands } from '../../link/commandRunner.ts'
import { wait } from '../../link/wait.ts'
import type { ReplyLevel } from '../../protocols/dotted/replyCodes.ts'
import { DeviceInfoGroupCard, InfoGroupHeading } from '../device_information/DeviceInfoGroups.tsx'
import { LevelBar, ReceiverInfoCard } from '../device_information/infoBlocks.tsx'
import { useDriverState } from '../useDriverState.tsx'
import { currentLinkHealth, type LinkHealth, type WorkingSection } from './linkHealth.ts'
import { SummaryHeader } from './SummaryHeader.tsx'

/** What the receiver works with now, and how healthy its own radio and network links are. */
export default function LinkHealthScreen() {
  const t = useText()
  const [tab, setTab] = useState<'working' | 'status'>('working')
  // Undefined health means no suitable receiver. The command hook is still called before the early
  // return below, since React needs the same hooks in the same order on each render; it just gets
  // `false` and sends nothing by itself.
  const health = useDriverState(currentLinkHealth)
  const { busy, refresh, refreshAll, send } = useLinkCommands(health !== undefined)
  if (!health) {
    return (
      <Screen strip={<SummaryHeader health={undefined} />}>
        <EmptyState icon={LinkOffRounded} title={tr('Receiver not connected', 'گیرنده متصل نیست')} />
      </Screen>
    )
  }
  // The actions belong to the status tab alone. The progress strip keeps its 2 px even when idle,
  // so the content does not jump when a query starts. `key={tab}` gives each tab a fresh
  // PullToRefresh, and pulling on the working tab asks for everything while the status tab asks
  // only for the link.
  return (
    <Screen
      strip={<SummaryHeader health={health} />}
      fill
      footer={tab === 'status' && <LinkActions busy={busy} refresh={refresh} send={send} />}
    >
      <Tabs
        variant="fullWidth"
        value={tab}
        onChange={(_event, next) => setTab(next)}
        sx={{ flex: 'none', bgcolor: 'background.paper', borderBottom: 1, borderColor: 'divider' }}
      >
        <Tab value="working" label={t(tr('Working Information', 'اطلاعات کاری'))} />
        <Tab value="status" label={t(tr('Status', 'وضعیت'))} />
      </Tabs>
      <Box sx={{ flex: 'none', height: 2 }}>{busy && <LinearProgress sx={{ height: 2 }} />}</Box>
      <PullToRefresh key={tab} onRefresh={tab === 'working' ? refreshAll : refresh}>
        <Box sx={{ maxWidth: 720, mx: 'auto', p: 2, pb: 4, display: 'grid', gap: 2 }}>
          {tab === 'working' ? <WorkingInformation health={health} /> : <LinkStatus health={health} />}
        </Box>
      </PullToRefresh>
    </Screen>
  )
}

/**
 * Sent in this order: the status is asked after the test has been started.
 */
const statusQueries = ['GET,NETWORK.SIGNAL_LEVEL', 'SET,NETWORK.TEST', 'GET,NETWORK.STATUS']
/** The receiver tests its network for some seconds. */
const TEST_MS = 5000

/**
 * Owns all traffic of this screen. `busy` covers queries as well as single commands and disables
 * the action buttons meanwhile. `ready` tells whether there is a receiver to ask.
 */
function useLinkCommands(ready: boolean) {
  const [busy, setBusy] = useState(false)
  // The query in progress, if there is one. A ref, because changing it must not render and callers
  // need its current value at once.
  const running = useRef<Promise<void>>(undefined)
  // Aborted when the screen closes; queries, their waiting time and single commands all listen to
  // it.
  const open = useRef(new AbortController())

  // While a query runs, a second call does not send its own lines but gets the promise of the
  // first. A pull during a refresh therefore ends together with that refresh.
  const query = useCallback((lines: string[]): Promise<void> => {
    const { signal } = open.current
    setBusy(true)
    // The run ends once the lines are out, yet the network test goes on, so `busy` stays set for
    // another TEST_MS. A run that ended in another way skips that wait.
    running.current ??= runReceiverCommands(lines, { replyTimeoutMs: 0, signal })
      .then(({ ended }) => (ended === 'finished' ? wait(TEST_MS, signal) : undefined))
      .finally(() => {
        // Cleared on success and failure alike; otherwise later calls would keep getting this
        // settled promise and nothing would be sent again.
        running.current = undefined
        setBusy(false)
      })
    return running.current
  }, [])
  // Stable identity matters: `refreshAll` is a dependency of the effect below, and a new function
  // on each render would ask the receiver again each time.
  const refresh = useCallback(() => query(statusQueries), [query])
  const refreshAll = useCallback(() => query(['GETALL', ...statusQueries]), [query])

  // Sends one command and, unlike `query`, looks at whether it succeeded. Success shows `done` and
  // then reads the link status again, which sets `busy` once more.
  async function send(line: string, done: Text): Promise<void> {
    setBusy(true)
    const { ok } = await runReceiverCommands([line], { signal: open.current.signal })
    setBusy(false)
    // The screen was closed while the command ran, so neither a message nor a refresh follows.
    if (open.current.signal.aborted) return
    if (!ok) return showMessage(tr('Command failed', 'فرمان ناموفق بود'), { kind: 'error' })
    showMessage(done)
    await refresh()
  }

  // Must stay before the effect that calls refreshAll: effects run in order, and the first query
  // has to pick up this new signal. Making the controller here, not just in the ref, gives a
  // repeated mount a signal that is not already aborted.
  useEffect(() => {
    open.current = new AbortController()
    return () => open.current.abort()
  }, [])
  // Runs when `ready` turns true, so a receiver that reconnects while the screen is open is asked
  // again.
  useEffect(() => {
    if (ready) void refreshAll()
  }, [ready, refreshAll])
  return { busy, refresh, refreshAll, send }
}

/**
 * `line` also serves as the React key, so no two actions may share one. `done` is shown once the
 * command has succeeded, before the status has been read again.
 */
const actions: { label: Text; icon: SvgIconComponent; line: string; done: Text }[] = [
  {
    label: tr('Connect', 'اتصال'),
    icon: LinkRounded,
    line: 'SET,NETWORK.RECONNECT',
    done: tr('Reconnecting…', 'در حال اتصال دوباره…'),
  },
  {
    label: tr('Disconnect', 'قطع اتصال'),
    icon: LinkOffRounded,
    line: 'SET,NETWORK.DISCONNECT',
    done: tr('Disconnected', 'اتصال قطع شد'),
  },
  {
    label: tr('Restart', 'راه‌اندازی مجدد'),
    icon: RestartAltRounded,
    line: 'SET,NETWORK.RESET',
    done: tr('Network restarted', 'شبکه دوباره راه‌اندازی شد'),
  },
]

function LinkActions({
  busy,
  refresh,
  send,
}: {
  busy: boolean
  refresh: () => Promise<void>
  send: (line: string, done: Text) => Promise<void>
}) {
  // `line` and `done` stay here for the click; what is left in `look` is the label and icon,
  // passed on as props.
  return (
    <ActionBar>
      {actions.map(({ line, done, ...look }) => (
        <ActionButton key={line} {...look} disabled={busy} onClick={() => void send(line, done)} />
      ))}
      <ActionButton
        label={tr('Update', 'به‌روزرسانی')}
        icon={RefreshRounded}
        disabled={busy}
        onClick={() => void refresh()}
        filled
      />
    </ActionBar>
  )
}

/**
 * Icon above text. Zero basis and zero minimum width let the buttons share the bar equally,
 * however long their labels are.
 */
function ActionButton({
  label,
  icon: Icon,
  disabled,
  onClick,
  filled,
}: {
  label: Text
  icon: SvgIconComponent
  disabled: boolean
  onClick: () => void
  filled?: boolean
}) {
  const t = useText()
  return (
    <Button
      variant={filled ? 'contained' : 'outlined'}
      disabled={disabled}
      onClick={onClick}
      sx={{
        flex: '1 1 0',
        minWidth: 0,
        px: 0.25,
        flexDirection: 'column',
        fontSize: '0.78rem',
        lineHeight: 1.3,
      }}
    >
      <Icon aria-hidden />
      {t(label)}
    </Button>
  )
}

/**
 * Typed by the section keys, so a new kind of section does not compile until it has an icon here.
 */
const sectionIcons: Record<WorkingSection['key'], SvgIconComponent> = {
  positioning: MyLocationRounded,
  cors: PublicRounded,
  carrier: SimCardRounded,
  radio: RadioRounded,
  base: CellTowerRounded,
}

/**
 * Draws the sections in the order given; which ones exist is decided in readLinkHealth. The
 * constellations are shown in any case.
 */
function WorkingInformation({ health }: { health: LinkHealth }) {
  return (
    <>
      {health.sections.map((section) => (
        <DeviceInfoGroupCard key={section.key} group={section} icon={sectionIcons[section.key]} />
      ))}
      <section>
        <InfoGroupHeading icon={SatelliteAltRounded} title={tr('Constellations', 'سامانه‌های ماهواره‌ای')} />
        <ReceiverInfoCard>
          <Box component="ul" sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, m: 0, p: 0 }}>
            {health.constellations.map((constellation) => (
              <ConstellationChip key={constellation.label} {...constellation} />
            ))}
          </Box>
        </ReceiverInfoCard>
      </section>
    </>
  )
}

function ConstellationChip({ label, isOn }: { label: string; isOn: boolean | undefined }) {
  const t = useText()
  // `undefined` has to be told apart from `false`: a receiver that reported NO gets a cross, one
  // that reported nothing gets a dash. Both share the same muted colours, so the icon is the
  // visible difference.
  const Icon = isOn ? CheckRounded : isOn === undefined ? RemoveRounded : CloseRounded
  const state = isOn
    ? tr('on', 'روشن')
    : isOn === undefined
      ? tr('not reported', 'گزارش نشده')
      : tr('off', 'خاموش')
  // The icon is hidden from screen readers, so the label must speak the state too, for example
  // "SBAS: off".
  return (
    <Box
      component="li"
      aria-label={`${label}: ${t(state)}`}
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: '5px',
        px: 1.25,
        py: 0.75,
        borderRadius: '20px',
        fontSize: '0.85rem',
        fontWeight: isOn ? 700 : 500,
        bgcolor: isOn ? 'primary.main' : colors.surfaceHighest,
        color: isOn ? 'primary.contrastText' : 'text.secondary',
      }}
    >
      <Icon aria-hidden sx={{ fontSize: 16 }} />
      {label}
    </Box>
  )
}

/**
 * The colour is used for both the badge and the level icon of a status row.
 */
const levels: Record<ReplyLevel, [color: string, icon: SvgIconComponent]> = {
  good: ['#0CA30C', CheckCircleRounded],
  warn: ['#FAB219', WarningRounded],
  bad: ['#D03B3B', ErrorRounded],
  unknown: ['#9E9E9E', HelpRounded],
}

const statusIcons = { radio: RadioRounded, network: PublicRounded, error: ReportRounded }

/**
 * The signal level on top, then one row per status. The left icon tells which link a row is about,
 * the colour and right icon how it is doing.
 */
function LinkStatus({ health }: { health: LinkHealth }) {
  const t = useText()
  // A missing level and a level of 0 both draw an empty bar; only the text differs, "No data"
  // against "0%".
  const percent = health.signalPercent
  return (
    <>
      <ReceiverInfoCard>
        <Box sx={{ display: 'flex', alignItems: 'baseline', justifyContent: 'space-between', mb: 1 }}>
          <Typography variant="subtitle1">{t(tr('Signal level', 'قدرت سیگنال'))}</Typography>
          <Typography dir="auto" sx={{ fontWeight: 800, fontSize: '1.5rem' }}>
            {percent === undefined ? t(tr('No data', 'بدون داده')) : `${percent}%`}
          </Typography>
        </Box>
        <LevelBar
          fraction={(percent ?? 0) / 100}
          height={10}
          color={colors.primary}
          trackColor={colors.surfaceHighest}
        />
      </ReceiverInfoCard>
      <SectionCard title={tr('Link health', 'سلامت ارتباط')}>
        {health.statuses.map(({ key, label, text, level }) => {
          const [color, LevelIcon] = levels[level]
          const Icon = statusIcons[key]
          return (
            <Box key={key} sx={{ display: 'flex', alignItems: 'center', gap: 1.5, px: 1.75, py: 1.25 }}>
              <SettingsIconBadge icon={Icon} color={color} background={tint(color, 13)} />
              <Box sx={{ flex: 1, minWidth: 0 }}>
                <Typography variant="body2" color="textSecondary">
                  {t(label)}
                </Typography>
                <Typography sx={{ fontWeight: 600 }}>{t(text)}</Typography>
              </Box>
              <LevelIcon aria-hidden sx={{ color }} />
            </Box>
          )
        })}
      </SectionCard>
    </>
  )
}
