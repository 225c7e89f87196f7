import { connect, isIP, type Socket } from 'node:net'
import { connect as connectTls } from 'node:tls'
import { casterAnswer } from './casterAnswer.ts'
import type { CorrectionFault, CorrectionFaultReason, CorrectionSource } from './corrections.ts'

/** For the connection, and again for the first line of the answer. */
const ANSWER_MS = 10_000
/** A host may have several addresses; slow mobile networks need seconds for the first. */
const EACH_ADDRESS_MS = 4000
const TLS_PORT = 443

export interface CallListener {
  /** The other side has agreed to send. */
  accepted(): void
  data(bytes: Buffer): void
  /** Once, unless `close` came first. */
  ended(fault: CorrectionFault): void
}

export interface CorrectionCall {
  send(text: string): void
  close(): void
}

/** One connection to a caster or server; without a mount point, a caster sends its source table. */
export function callSource(source: CorrectionSource, listener: CallListener): CorrectionCall {
  const { protocol, host, port, mountpoint } = source
  const answer = protocol === 'ntrip' ? casterAnswer(mountpoint ? 'stream' : 'table') : undefined
  let isAccepted = false
  let isOver = false

  const options = { host, port, noDelay: true, autoSelectFamilyAttemptTimeout: EACH_ADDRESS_MS }
  const isSecure = protocol === 'ntrip' && port === TLS_PORT
  const socket: Socket = isSecure
    ? // Hosts that share an address tell their certificates apart by this name.
      connectTls({ ...options, servername: isIP(host) ? undefined : host })
    : connect(options)
  const patience = setTimeout(() => end('no-answer', 'no answer'), ANSWER_MS)

  function end(reason: CorrectionFaultReason, detail: string): void {
    if (isOver) return
    close()
    listener.ended({ reason, detail })
  }

  function close(): void {
    isOver = true
    clearTimeout(patience)
    socket.destroy()
  }

  function accept(): void {
    clearTimeout(patience)
    isAccepted = true
    listener.accepted()
  }

  function receive(bytes: Buffer): void {
    if (isOver) return
    const data = answer ? answer.push(bytes) : [bytes]
    if (answer?.fault) end(answer.fault.reason, answer.fault.detail)
    if (!isAccepted && answer?.isAccepted) accept()
    for (const piece of data) if (!isOver) listener.data(piece)
    if (answer?.isComplete) end('hung-up', 'end of the stream')
  }

  socket.on(isSecure ? 'secureConnect' : 'connect', () => {
    patience.refresh()
    if (answer) socket.write(ntripRequest(source))
    else accept()
  })
  socket.on('data', receive)
  socket.on('error', (error) => {
    const code = errorCode(error)
    end(reasonOf(code), code)
  })
  socket.on('close', () => {
    // The last line of a refusal may lack its end.
    if (!isAccepted) receive(Buffer.from('\n'))
    end('hung-up', 'connection closed')
  })
  return {
    send: (text) => void (socket.writable && socket.write(text)),
    close,
  }
}

export function ntripRequest({ host, port, mountpoint, user, password }: CorrectionSource): string {
  const login = Buffer.from(`${user}:${password}`).toString('base64')
  const lines = [
    `GET /${mountpoint} HTTP/1.0`,
    'User-Agent: NTRIP Orvane-1.0',
    'Accept: */*',
    `Host: ${host.includes(':') ? `[${host}]` : host}:${port}`,
    'Connection: close',
    ...(user || password ? [`Authorization: Basic ${login}`] : []),
  ]
  return `${lines.join('\r\n')}\r\n\r\n`
}

/** The message would name the host, which is nobody's business where it comes with the installation. */
function errorCode(error: Error & { code?: string }): string {
  const first = error instanceof AggregateError ? (error.errors[0] as { code?: string }) : undefined
  return error.code ?? first?.code ?? error.name
}

function reasonOf(code: string): CorrectionFaultReason {
  if (code === 'ENOTFOUND' || code === 'EAI_AGAIN') return 'unknown-host'
  if (code === 'ETIMEDOUT') return 'no-answer'
  if (code === 'ECONNRESET' || code === 'EPIPE') return 'hung-up'
  if (/CERT|UNABLE_TO|SIGNATURE/.test(code)) return 'bad-certificate'
  return /^(ERR_SSL|EPROTO)/.test(code) ? 'no-caster' : 'unreachable'
}
