import type { CorrectionFault, CorrectionFaultReason } from './corrections.ts'

const LONGEST_HEADER = 32_768
const NOTHING = Buffer.alloc(0)

export interface CasterAnswer {
  /** Takes what the caster sends, in pieces of any size, and gives what lies behind the header. */
  push(bytes: Buffer): Buffer[]
  /** The caster has said yes; lines of the header may still come. */
  readonly isAccepted: boolean
  /** The answer is complete: nothing more belongs to it. */
  readonly isComplete: boolean
  readonly fault: CorrectionFault | undefined
}

/**
 * Reads the answers of NTRIP 1 ("ICY 200 OK"), NTRIP 2 (HTTP) and what lies between them. A source table is a good
 * answer only when one was asked for: casters send it for an unknown mount point.
 */
export function casterAnswer(wanted: 'stream' | 'table'): CasterAnswer {
  let part: 'status' | 'header' | 'body' = 'status'
  /** What has come of the header and is no whole line yet. */
  let rest: Buffer = NOTHING
  let headerLength = 0
  let isHttp = false
  let chunks: ReturnType<typeof chunkReader> | undefined
  let isAccepted = false
  let fault: CorrectionFault | undefined

  function readStatus(line: string): void {
    isHttp = /^HTTP\//i.test(line)
    const code = Number(/^(?:HTTP\/\d(?:\.\d)?|ICY|SOURCETABLE)\s+(\d{3})\b/i.exec(line)?.[1])
    if (code < 200 || code > 299 || Number.isNaN(code)) {
      const reason = refusalReason(line, isHttp ? code : undefined)
      const isNoTable = wanted === 'table' && reason === 'unknown-mountpoint'
      fault = { reason: isNoTable ? 'no-caster' : reason, detail: line.trim() }
    } else if (wanted === 'stream' && /^SOURCETABLE/i.test(line)) {
      fault = { reason: 'unknown-mountpoint', detail: line.trim() }
    } else isAccepted = true
  }

  function readHeader(line: string): void {
    const [, name, value] = /^([\w-]+):\s*(.*)$/.exec(line.toLowerCase()) ?? []
    if (name === 'transfer-encoding' && value.includes('chunked')) chunks = chunkReader()
    if (name !== 'content-type') return
    if (wanted === 'stream' && value.startsWith('gnss/sourcetable')) {
      fault = { reason: 'unknown-mountpoint', detail: line }
    }
    // The login page of a public network answers for every host.
    if (value.startsWith('text/html')) fault = { reason: 'no-caster', detail: line }
  }

  /** A line may be incomplete: then it tells whether it can still become one of the header. */
  function belongsToHeader(line: string): boolean {
    if (isHttp) return !/^[\x80-\xff]|[\x00-\x08\x0e-\x1f]/.test(line)
    // All bytes of RTCM 2 are letters and signs, but no blank and no colon is among them.
    return /^[\w-]{0,40}$|^[\w-]{1,40}:[^\x00-\x08\x0a-\x1f]*$/.test(line)
  }

  const body = (bytes: Buffer): Buffer[] => {
    if (bytes.length === 0) return []
    return chunks ? chunks.push(bytes) : [bytes]
  }

  return {
    push(bytes) {
      if (fault) return []
      if (part === 'body') return body(bytes)
      rest = Buffer.concat([rest, bytes])
      headerLength += bytes.length
      for (;;) {
        const end = rest.indexOf(0x0a)
        const line = rest.toString('latin1', 0, end < 0 ? rest.length : end).replace(/\r$/, '')
        if (part === 'header' && !belongsToHeader(line)) break
        if (end < 0) {
          const isNoText = part === 'status' && /[^\t\r\x20-\x7e]/.test(line)
          if (isNoText || headerLength > LONGEST_HEADER) fault = { reason: 'no-caster', detail: '' }
          return []
        }
        rest = rest.subarray(end + 1)
        if (part === 'status') {
          // Who hangs up without a word may still be a caster.
          if (line === '') continue
          readStatus(line)
          part = 'header'
        } else if (line === '') break
        else readHeader(line)
        if (fault) return []
      }
      part = 'body'
      const first = rest
      rest = NOTHING
      return body(first)
    },
    get isAccepted() {
      return isAccepted && !fault
    },
    get isComplete() {
      return chunks?.isComplete() ?? false
    },
    get fault() {
      return fault
    },
  }
}

const reasonOfCode: Record<number, CorrectionFaultReason> = {
  401: 'wrong-login',
  403: 'wrong-login',
  404: 'unknown-mountpoint',
  407: 'wrong-login',
  409: 'account-in-use',
  429: 'account-in-use',
}

/** Casters that send no HTTP status say it in words, such as "ERROR - Bad Password". */
function refusalReason(line: string, httpCode: number | undefined): CorrectionFaultReason {
  if (httpCode !== undefined) return reasonOfCode[httpCode] ?? 'refused'
  if (/bad password|unauthori[sz]ed|bad user/i.test(line)) return 'wrong-login'
  if (/too many|concurrent|connection limit|maximum number|max connections|already in use/i.test(line)) {
    return 'account-in-use'
  }
  if (/mount ?point/i.test(line)) return 'unknown-mountpoint'
  return /^(ICY|ERROR|SOURCETABLE)\b/i.test(line) ? 'refused' : 'no-caster'
}

/** "Transfer-Encoding: chunked": a line with the length in hexadecimal, then so many bytes and a line end. */
function chunkReader(): { push(bytes: Buffer): Buffer[]; isComplete(): boolean } {
  let left = 0
  let sizeLine = ''
  let isComplete = false
  /** Some casters announce chunks and send none. */
  let isPlain = false
  return {
    push(bytes) {
      const data: Buffer[] = []
      let at = 0
      while (at < bytes.length && !isComplete) {
        if (isPlain || left > 0) {
          const piece = bytes.subarray(at, isPlain ? undefined : at + left)
          data.push(piece)
          at += piece.length
          left -= piece.length
          continue
        }
        const end = bytes.indexOf(0x0a, at)
        sizeLine += bytes.toString('latin1', at, end < 0 ? undefined : end + 1)
        at = end < 0 ? bytes.length : end + 1
        if (!/^\s*([0-9a-f]{0,8}[ \t]*(;[ -~]*)?\r?\n?)$/i.test(sizeLine)) {
          isPlain = true
          data.push(Buffer.from(sizeLine, 'latin1'))
        } else if (end >= 0) {
          const size = sizeLine.trim()
          sizeLine = ''
          // The line end behind the bytes of the last chunk is empty.
          if (size === '') continue
          left = Number.parseInt(size, 16)
          isComplete = left === 0
        }
      }
      return data
    },
    isComplete: () => isComplete,
  }
}
