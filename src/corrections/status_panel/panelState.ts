import { noNegativeZero } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { replyCodeLevel } from '../../receiver/protocols/dotted/replyCodes.ts'

/**
 * What a panel reports on: a base that sends its corrections to a caster or over its radio, or a rover that gets them
 * through this device or its own modem.
 */
export type StatusPanelWorkMode = 'baseInternet' | 'baseRadio' | 'roverPhoneInternet'

export type PanelState =
  | 'transmitting'
  | 'receiving'
  | 'connecting'
  | 'starting'
  | 'stalled'
  | 'noWifi'
  | 'down'
  | 'notApplied'
  | 'off'
  | 'authFailed'

const [green, blue, amber, red, grey] = ['#34D399', '#60A5FA', '#FBBF24', '#F87171', '#94A3B8']

/** The short words are the same in both languages. `isActive`: something is under way. */
export const panelLooks: Record<PanelState, { label: string; color: string; isActive: boolean }> = {
  transmitting: { label: 'TRANSMITTING', color: green, isActive: true },
  receiving: { label: 'RECEIVING', color: green, isActive: true },
  connecting: { label: 'CONNECTING', color: blue, isActive: true },
  starting: { label: 'STARTING UP', color: blue, isActive: true },
  stalled: { label: 'STALLED', color: amber, isActive: true },
  noWifi: { label: 'NO WIFI', color: red, isActive: false },
  down: { label: 'OFFLINE', color: red, isActive: false },
  notApplied: { label: 'NOT APPLIED', color: red, isActive: false },
  off: { label: 'NOT CONNECTED', color: grey, isActive: false },
  authFailed: { label: 'AUTH FAILED', color: red, isActive: false },
}

/** Corrections older than this no longer flow. */
const LIVE_S = 8
/** So long a stream may take until its first corrections count as overdue. */
const START_S = 26

/** Whole seconds; undefined for 0, which stands for never, and for a time that is still to come. */
export function secondsSinceLastCorrection(lastMs: number, nowMs: number): number | undefined {
  return lastMs === 0 || lastMs > nowMs ? undefined : Math.floor((nowMs - lastMs) / 1000)
}

export const areCorrectionsLive = (ageS: number | undefined) => ageS !== undefined && ageS <= LIVE_S

/** Texts are as the receiver reports them; '' when it has not. */
export function correctionStreamStateForBase({
  isRadio,
  ageS,
  startedS,
  wifiSsid,
  wifiStatus,
  networkStatus,
}: {
  isRadio: boolean
  ageS: number | undefined
  /** Since when the first corrections are awaited. */
  startedS: number
  /** The network that it shall join, if any. */
  wifiSsid: string
  wifiStatus: string
  networkStatus: string
}): PanelState {
  if (areCorrectionsLive(ageS)) return 'transmitting'
  if (!isRadio) {
    if (wifiSsid && wifiStatus && wifiStatus !== 'CONNECT') return 'noWifi'
    const level = replyCodeLevel(networkStatus)
    if (level === 'good' || level === 'warn') return 'connecting'
    if (level === 'bad') return 'down'
  }
  return ageS === undefined && startedS < START_S ? 'starting' : 'stalled'
}

/** Why a rover gets no corrections, as far as it is known: its stream is not started, refused, or has failed. */
export type RelayTrouble = 'off' | 'authFailed' | 'failed'

export function correctionStreamStateForRelay({
  trouble,
  ageS,
  startedS,
  isUsed,
  checksUse,
}: {
  trouble?: RelayTrouble
  ageS: number | undefined
  startedS: number
  /** The receiver reports the age of its corrections. */
  isUsed: boolean
  /** Corrections that it does not use are a fault. */
  checksUse: boolean
}): PanelState {
  if (trouble === 'authFailed' || trouble === 'off') return trouble
  if (!areCorrectionsLive(ageS)) {
    return ageS === undefined && startedS < START_S && !trouble ? 'starting' : 'stalled'
  }
  if (isUsed || !checksUse) return 'receiving'
  return startedS < START_S ? 'starting' : 'notApplied'
}

export function correctionStreamExplanation(
  state: PanelState,
  workMode: StatusPanelWorkMode,
  ageS: number | undefined,
): Text {
  if (state === 'stalled') return stalledExplanation(workMode, ageS)
  if (state === 'transmitting' && workMode === 'baseRadio') {
    return tr('Corrections are going out over the radio', 'تصحیحات از طریق رادیو ارسال می‌شود')
  }
  return explanations[state]
}

const explanations: Record<Exclude<PanelState, 'stalled'>, Text> = {
  transmitting: tr('Corrections are leaving the receiver', 'تصحیحات از گیرنده ارسال می‌شود'),
  receiving: tr('Corrections are reaching the receiver', 'تصحیحات به گیرنده می‌رسد'),
  connecting: tr('Dialling the caster…', 'در حال تماس با کستر…'),
  starting: tr('Waiting for the first corrections…', 'در انتظار اولین تصحیحات…'),
  noWifi: tr(
    'The receiver has not joined the hotspot — check the WIFI SSID and password',
    'گیرنده به هات‌اسپات وصل نشده است — نام و رمز وای‌فای را بررسی کنید',
  ),
  down: tr('The receiver reports its network module is down', 'گیرنده گزارش می‌دهد که ماژول شبکه‌اش قطع است'),
  notApplied: tr(
    'The receiver is not using them — check its datalink and that the mount point is in range',
    'گیرنده از آن‌ها استفاده نمی‌کند — لینک داده و نزدیک بودن مانت‌پوینت را بررسی کنید',
  ),
  off: tr('Tap Connect to start the correction stream', 'برای شروع تصحیحات، «اتصال» را بزنید'),
  authFailed: tr(
    'The caster rejected the username or password — edit the profile',
    'کستر نام کاربری یا رمز را نپذیرفت — پروفایل را ویرایش کنید',
  ),
}

function stalledExplanation(workMode: StatusPanelWorkMode, ageS: number | undefined): Text {
  const isRover = workMode === 'roverPhoneInternet'
  if (ageS !== undefined) {
    return isRover
      ? tr(`Nothing received for ${ageS}s`, `${ageS} ثانیه است که چیزی دریافت نشده`)
      : tr(`Nothing sent for ${ageS}s`, `${ageS} ثانیه است که چیزی ارسال نشده`)
  }
  if (isRover) {
    return tr(
      'Nothing received yet — check the caster settings and that the link is started',
      'هنوز چیزی دریافت نشده — تنظیمات کستر و برقرار بودن اتصال را بررسی کنید',
    )
  }
  if (workMode === 'baseInternet') return tr('No corrections sent yet', 'هنوز تصحیحاتی ارسال نشده')
  return tr(
    'Nothing sent yet — check the base has a position and the radio channel is set',
    'هنوز چیزی ارسال نشده — موقعیت بیس و کانال رادیو را بررسی کنید',
  )
}

/** "999 B", "1.0 kB", "12 kB", "2.5 MB" */
export function formatByteCount(bytes: number): string {
  if (bytes < 1000) return `${bytes} B`
  if (bytes >= 1e6) return `${(bytes / 1e6).toFixed(1)} MB`
  return `${(bytes / 1000).toFixed(bytes < 10_000 ? 1 : 0)} kB`
}

/** "CH 3 · 433.5 MHz", or the one that is known. */
export function radioChannelText(channel: string, frequencyMhz: string): string {
  return [channel && `CH ${channel}`, frequencyMhz && `${frequencyMhz} MHz`].filter(Boolean).join(' · ')
}

/** How old the corrections are that the receiver uses. */
export function correctionAgeText(ageS: number | undefined): string {
  if (ageS === undefined) return '—'
  return `${ageS > 0 && ageS < 1 ? 1 : noNegativeZero(ageS.toFixed(0))} s`
}
