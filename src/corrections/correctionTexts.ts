/*
 * Puts the state of corrections into one line in English and Persian, and holds the reasons why
 * they cannot run. The control returns the same reason texts when a start is refused, so the
 * button and the status line agree. Nothing is stored here, but some wording also depends on the
 * settings and the active caster profile.
 */
import type { CorrectionSource, CorrectionStreamState } from '../../engine/corrections.ts'
import { settingGet } from '../app/settings.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { correctionFaultText } from './correctionFaults.ts'
import type { RoverReport } from './correctionRules.ts'
import { builtinProfileHasOwnCredentials, ntripProfileStore } from './ntripProfiles.ts'

/**
 * Keyed by protocol, so that `whyNotFed` can pick the text directly.
 */
export const noReceiverTexts = {
  ntrip: tr(
    'Connect to the receiver first — NTRIP has nothing to send corrections to.',
    'ابتدا به گیرنده متصل شوید — NTRIP جایی برای ارسال تصحیحات ندارد.',
  ),
  tcp: tr(
    'Connect to the receiver first — the TCP client has nothing to send corrections to.',
    'ابتدا به گیرنده متصل شوید — کلاینت TCP جایی برای ارسال تصحیحات ندارد.',
  ),
}

/** Receivers without an input for corrections. */
export const ownPositionTexts = {
  demo: tr('The demo receiver takes no corrections', 'گیرنده نمایشی تصحیحات نمی‌گیرد'),
  internal: tr("This device's own GNSS takes no corrections", 'GNSS داخلی این دستگاه تصحیحات نمی‌گیرد'),
}

/**
 * Used when `activeSource` yields nothing, both as the answer to a start and as the status.
 */
export const incompleteTexts = {
  ntrip: tr(
    'Choose a profile with host, port and mount point first',
    'ابتدا پروفایلی با هاست، پورت و مانت‌پوینت انتخاب کنید',
  ),
  tcp: tr('TCP server not set (host / port)', 'سرور TCP تنظیم نشده است (هاست / پورت)'),
}

/** Keeps Latin text together within Persian. */
const isolated = (text: string) => `\u2068${text}\u2069`

export function fedElsewhereText(report: RoverReport): Text {
  // An item not yet reported shows as a dash: datalink "UHF" with no work mode gives "(datalink
  // UHF, work mode —)".
  const datalink = report.datalink || '—'
  const workMode = report.workMode || '—'
  return tr(
    `The receiver does not take corrections from this app (datalink ${datalink}, work mode ${workMode})`,
    `گیرنده تصحیحات را از این برنامه نمی‌گیرد (لینک داده ${isolated(datalink)}، حالت کار ${isolated(workMode)})`,
  )
}

/** How corrections through this device stand, in one line. */
export function describeCorrections(now: {
  protocol: CorrectionSource['protocol']
  isConnected: boolean
  /** Why the receiver takes none. */
  obstacle: Text | undefined
  /** The user, or the start of the link, wants them. */
  isStarted: boolean
  /**
   * Undefined when the active profile or server gives no source to run.
   */
  source: CorrectionSource | undefined
  needsRtcm3: boolean
  stream: CorrectionStreamState
}): Text {
  const { protocol, isStarted, source } = now
  const { phase, fault } = now.stream
  const name = protocol === 'ntrip' ? 'NTRIP' : 'TCP'
  // The checks run from the strongest reason to the weakest, and the first that applies wins. This
  // one must precede the obstacle: without a link `whyNotFed` gives an obstacle too, which would
  // hide the waiting text.
  if (!now.isConnected) {
    return isStarted
      ? tr(`${name} waiting for the receiver link...`, `${name} در انتظار اتصال گیرنده...`)
      : tr(`${name} not started: no receiver is connected`, `${name} شروع نشده است: گیرنده‌ای متصل نیست`)
  }
  // Comes before the stopped state, so that a demo receiver gives its reason even when nothing was
  // started.
  if (now.obstacle) return now.obstacle
  if (!isStarted) {
    return protocol === 'ntrip' && settingGet('disable_ntrip', 'flag') === true
      ? tr('NTRIP disabled in Settings', 'NTRIP در تنظیمات غیرفعال است')
      : tr(`${name} stopped`, `${name} متوقف شد`)
  }
  if (!source) return incompleteTexts[protocol]
  // Must precede the phase: the stream can be receiving well while the receiver finds nothing
  // usable in it.
  if (now.needsRtcm3) {
    return tr(
      'This receiver needs RTCM 3 — choose a mount point with that format',
      'این گیرنده به RTCM 3 نیاز دارد — مانت‌پوینتی با این فرمت انتخاب کنید',
    )
  }
  // While the engine waits to try again, the cause tells more than "Reconnecting".
  if (fault) return correctionFaultText(fault)
  if (phase === 'off') return tr(`Waiting for ${name} connect...`, `در انتظار اتصال ${name}...`)
  const to = sourceName(source)
  if (phase === 'connecting') return tr(`Connecting to ${to}...`, `در حال اتصال به ${isolated(to)}...`)
  if (phase === 'waiting') return tr(`Reconnecting to ${name}...`, `در حال اتصال دوباره به ${name}...`)
  const connected = tr(`Connected to ${to}`, `متصل به ${isolated(to)}`)
  if (phase === 'receiving') return connected
  // What remains is a connection that is up but has brought no data yet.
  return joinTexts(connected, tr(', waiting for corrections', '، در انتظار تصحیحات'))
}

/** The address of a caster that comes with its login is not shown. */
function sourceName({ protocol, host, port, mountpoint }: CorrectionSource): string {
  if (protocol === 'tcp') return `${host}:${port}`
  // Reads the active profile, from which `activeSource` also builds the caster's source, so label
  // and mount point belong together.
  const profile = ntripProfileStore.active
  const isOwn = profile && builtinProfileHasOwnCredentials(profile.id)
  return `${isOwn ? profile.label : `${host}:${port}`}/${mountpoint}`
}
