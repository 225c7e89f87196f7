/*
 * Sorts each fault reason that the engine reports into a coarse kind and a full sentence for the
 * user. One table holds both: the kind goes into the fault that the banner and alarm read, the
 * sentence into the status line. The short banner texts are looked up by kind, so reasons that
 * share a kind share a banner.
 */
import type { CorrectionFault, CorrectionFaultReason } from '../../engine/corrections.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { casterRefusalText } from './casterRefusals.ts'

/** What the fault banner and the alarm tell apart. */
export type NtripErrorKind =
  'none' | 'authFailed' | 'tooManyConnections' | 'timeout' | 'rejected' | 'unreachable'

export interface NtripFault {
  kind: NtripErrorKind
  /** The caster's status line, or the system's message. */
  detail: string
}

/**
 * Stands for "no fault" where a value is needed: `showStream` sets it when the stream has no
 * fault, and also for TCP, whose faults appear only in the status text.
 */
export const noNtripFault: NtripFault = { kind: 'none', detail: '' }

/**
 * The `Record` type makes the compiler demand an entry for each reason. Several may share a kind:
 * 'no-answer' and 'silent' are both 'timeout', yet keep their own sentences.
 */
const faults: Record<CorrectionFaultReason, [kind: NtripErrorKind, text: Text]> = {
  'wrong-login': ['authFailed', tr('Wrong user name or password', 'نام کاربری یا رمز نادرست است')],
  'account-in-use': [
    'tooManyConnections',
    tr('Account already in use elsewhere', 'این حساب جای دیگری در حال استفاده است'),
  ],
  'unknown-mountpoint': [
    'rejected',
    tr('Mount point not found on this caster', 'مانت‌پوینت در این کستر پیدا نشد'),
  ],
  refused: ['rejected', tr('The caster refused the request', 'کستر درخواست را نپذیرفت')],
  'no-caster': [
    'rejected',
    tr(
      'What answers there is no NTRIP caster — check host and port',
      'آنچه آنجا پاسخ می‌دهد کستر NTRIP نیست — هاست و پورت را بررسی کنید',
    ),
  ],
  'no-answer': [
    'timeout',
    tr('No answer — check the internet, host and port', 'پاسخی نیامد — اینترنت، هاست و پورت را بررسی کنید'),
  ],
  silent: ['timeout', tr('Connected, but no corrections come', 'متصل است، ولی تصحیحاتی نمی‌رسد')],
  'hung-up': ['rejected', tr('The other side ended the connection', 'طرف مقابل اتصال را قطع کرد')],
  unreachable: [
    'unreachable',
    tr(
      'Cannot be reached — check the internet, host and port',
      'در دسترس نیست — اینترنت، هاست و پورت را بررسی کنید',
    ),
  ],
  'unknown-host': [
    'unreachable',
    tr('Host not found — check the internet and the host', 'هاست پیدا نشد — اینترنت و هاست را بررسی کنید'),
  ],
  'bad-certificate': [
    'unreachable',
    tr('The security certificate is not valid for this host', 'گواهی امنیتی برای این هاست معتبر نیست'),
  ],
}

/**
 * For 'account-in-use' the kind is 'tooManyConnections'; the detail is passed on unchanged.
 */
export function ntripFaultOf({ reason, detail }: CorrectionFault): NtripFault {
  return { kind: faults[reason][0], detail }
}

/** Why no corrections come, in the user's words. */
export function correctionFaultText({ reason, detail }: CorrectionFault): Text {
  const [, text] = faults[reason]
  // Only a refusal needs the detail to be understood; the other sentences stand without it.
  if (reason !== 'refused') return text
  // A refusal without a text of its own shows the caster's words. The two characters isolate their
  // writing direction, so that Latin words do not upset the order of a Persian line.
  return casterRefusalText(detail) ?? joinTexts(text, ': \u2068', detail, '\u2069')
}

/** The faults that the banner tells of, in few words; all others stand on the panel. */
export const ntripFaultTexts: Partial<Record<NtripErrorKind, { title: Text; hint: Text }>> = {
  authFailed: {
    title: tr('NTRIP login rejected', 'ورود NTRIP رد شد'),
    hint: tr('Wrong NTRIP user name or password', 'نام کاربری یا رمز NTRIP نادرست است'),
  },
  tooManyConnections: {
    title: tr('NTRIP account in use', 'حساب NTRIP در حال استفاده است'),
    hint: tr('Too many at once - close another', 'اتصال همزمان زیاد - یکی را ببندید'),
  },
  timeout: {
    title: tr('NTRIP not responding', 'NTRIP پاسخ نمی‌دهد'),
    hint: tr('No caster data - check the internet', 'داده‌ای از کستر نمی‌رسد - اینترنت را بررسی کنید'),
  },
}
