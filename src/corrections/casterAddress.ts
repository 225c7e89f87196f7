import type { CorrectionSource } from '../../engine/corrections.ts'
import { readTypedNumber, toAsciiNumberText } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'

/** The host as it goes into a request: Persian digits and the brackets of an IPv6 address are read too. */
export function readHost(text: string): string {
  return toAsciiNumberText(text.trim()).replace(/^\[(.*)\]$/, '$1')
}

/** The mount point as it goes into a request. Some are serial numbers, which a Persian keyboard types in its digits. */
export function readMountpoint(text: string): string {
  return toAsciiNumberText(text.trim()).replace(/^\/+/, '')
}

/** A port from 1 to 65535; undefined for anything else. */
export function readPort(text: string): number | undefined {
  const port = readTypedNumber(text)
  return typeof port === 'number' && Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : undefined
}

const blankControlOrSlash = /[\s\x00-\x1f\x7f/\\]/

/** Why a typed host cannot be called; undefined when it can. */
export function hostProblem(text: string): Text | undefined {
  const host = readHost(text)
  if (host === '') return tr('Host is required', 'هاست الزامی است')
  // A single colon parts a port; IPv6 addresses have several.
  if (!blankControlOrSlash.test(host) && host.split(':').length !== 2) return undefined
  return tr(
    'Only the name or address belongs here, for example caster.example.com — without http://, port and blanks',
    'اینجا فقط نام یا نشانی سرور می‌آید، مثل caster.example.com — بدون \u2066http://\u2069، پورت و فاصله',
  )
}

export function portProblem(text: string): Text | undefined {
  if (readPort(text) !== undefined) return undefined
  return tr('Port must be between 1 and 65535', 'پورت باید بین 1 و 65535 باشد')
}

/** An empty mount point is none yet, and no problem. */
export function mountpointProblem(text: string): Text | undefined {
  if (!blankControlOrSlash.test(readMountpoint(text))) return undefined
  return tr(
    'Only the name of the stream belongs here, for example RTCM32 — without blanks and slashes',
    'اینجا فقط نام جریان می‌آید، مثل RTCM32 — بدون فاصله و اسلش',
  )
}

/** User names and passwords of casters hold printable ASCII without blanks. */
export function loginProblem(text: string): Text | undefined {
  if (/^[\x21-\x7e]*$/.test(text)) return undefined
  return tr(
    'Only English letters, digits and signs, without blanks',
    'فقط حروف انگلیسی، رقم و نشانه، بدون فاصله',
  )
}

/** "host:port", or the host alone; '' without a host. */
export function addressText({ host, port }: { host: string; port: string }): string {
  return host.trim() && port.trim() ? `${host.trim()}:${port.trim()}` : host.trim()
}

/** The caster or server to call; undefined while something that it needs is missing or wrong. */
export function correctionSource(
  protocol: CorrectionSource['protocol'],
  from: { host: string; port: string; mountpoint?: string; user?: string; pass?: string },
): CorrectionSource | undefined {
  const port = readPort(from.port)
  const mountpoint = readMountpoint(from.mountpoint ?? '')
  if (port === undefined || hostProblem(from.host) || mountpointProblem(mountpoint)) return undefined
  if (protocol === 'ntrip' && mountpoint === '') return undefined
  return {
    protocol,
    host: readHost(from.host),
    port,
    mountpoint,
    user: (from.user ?? '').trim(),
    password: from.pass ?? '',
  }
}
