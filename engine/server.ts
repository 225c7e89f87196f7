/*
 * Answers HTTP requests for files and carries calls, progress and events over one WebSocket, all
 * on loopback and behind a token. A page first loads with the token in its URL and gets it back as
 * a cookie, which later requests and the socket upgrade can show instead. One socket is current at
 * a time: a newer one replaces it, and when the current one closes without a successor, a timer
 * tells the engine that the page is gone. Socket messages are packed arrays, whose ids tie
 * results, errors and progress to their calls.
 */
import { timingSafeEqual } from 'node:crypto'
import { createReadStream, existsSync, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { basename, extname, join, normalize, sep } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { Packr } from 'msgpackr'
import { type WebSocket, WebSocketServer } from 'ws'
import { type EngineMessage, type PageMessage, TAKEN_OVER } from './api.ts'
import type { Engine } from './engine.ts'
import { errorKindOf } from './errors.ts'

const contentTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.wasm': 'application/wasm',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
  '.wav': 'audio/wav',
}

/** How long links and recordings stay open for a page that went away: a reload, a lost tab. */
const PAGE_GRACE_MS = 60_000

export interface ServerOptions {
  engine: Engine
  token: string
  /** The built app. */
  appFolder: string
  /**
   * With 0 the system picks a free port, so the code below reads the real number from the
   * listening socket and not from here.
   */
  port: number
  /** Pages of these origins may connect too (the development server). */
  otherOrigins?: string[]
  pageGraceMs?: number
}

/** Serves the app and its socket on loopback, to pages that bring the token. Answers the port. */
export async function startServer(options: ServerOptions): Promise<{ port: number; close(): Promise<void> }> {
  const { engine, token } = options
  const server = createServer((request, response) => {
    // A failure in the middle of a file comes after the headers went out; then the status can no
    // longer change and the response is only ended.
    answer(options, cookieName(), request, response).catch((error) => {
      if (!response.headersSent) response.writeHead(errorKindOf(error) === 'refused' ? 403 : 500)
      response.end()
    })
  })
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 512 * 1024 * 1024 })
  let page: WebSocket | undefined
  let gone: NodeJS.Timeout | undefined

  const port = () => (server.address() as AddressInfo).port
  // Browsers share cookies between all ports of a host, so the port in the name keeps two servers
  // apart: port 8123 gives orvane_8123. It is a function because the port is known only once the
  // server listens.
  const cookieName = () => `orvane_${port()}`

  server.on('upgrade', (request, socket, head) => {
    // Without a listener, a connection that breaks off here would end the engine.
    socket.on('error', () => socket.destroy())
    const origin = request.headers.origin
    const known = [`http://${request.headers.host}`, ...(options.otherOrigins ?? [])]
    // Browsers let a page of any site open a socket to this machine, so the origin is checked here
    // besides the host and the token. A request without an origin is refused.
    const allowed = isOwnHost(request, port()) && origin !== undefined && known.includes(origin)
    if (!allowed || !hasToken(request, token, cookieName()) || !request.url?.startsWith('/engine')) {
      // An upgrade comes with a bare socket and no response object, so the answer is written out
      // by hand.
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, socket, head, (next) => {
      // A page that returns within the grace time stops the timer, and engine.pageGone is not
      // called.
      clearTimeout(gone)
      page?.close(TAKEN_OVER, 'a newer page has taken over')
      page = next
      next.on('close', () => {
        // The close of a replaced page arrives after `page` already holds its successor; without
        // this check it would clear the new page and start the timer.
        if (page !== next) return
        page = undefined
        gone = setTimeout(() => void engine.pageGone(), options.pageGraceMs ?? PAGE_GRACE_MS)
      })
      next.on('error', () => next.terminate())
      servePage(engine, next, () => page === next)
    })
  })

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(options.port, '127.0.0.1', resolve)
  })
  return {
    port: port(),
    async close() {
      clearTimeout(gone)
      page?.terminate()
      sockets.close()
      await new Promise((resolve) => {
        // The callback waits for open connections to end, and kept-alive ones could hold it up, so
        // the next line cuts them.
        server.close(resolve)
        server.closeAllConnections()
      })
    },
  }
}

function servePage(engine: Engine, socket: WebSocket, isCurrent: () => boolean): void {
  const packr = new Packr({ useRecords: false })
  // Calls still under way, by the id that the page gave them; cancelling and closing reach them
  // through their controllers.
  const running = new Map<number, AbortController>()
  const send = (message: EngineMessage) => {
    // A call may finish after its page has left; its answer is then dropped.
    if (socket.readyState === socket.OPEN) socket.send(packr.pack(message))
  }
  const stopListening = engine.listen((channel, event) => send(['event', channel, event]))

  socket.on('message', async (data: Buffer) => {
    // A page that was asleep when a newer one took over may still have something to say.
    if (!isCurrent()) return
    let message: PageMessage
    try {
      message = packr.unpack(data) as PageMessage
    } catch {
      return
    }
    if (!Array.isArray(message)) return
    if (message[0] === 'cancel') {
      // An id that has finished or was never known is ignored. A cancelled call still sends its
      // own result or error when it settles.
      running.get(message[1])?.abort()
      return
    }
    const [, id, channel, method, args] = message
    const controller = new AbortController()
    running.set(id, controller)
    try {
      const context = {
        signal: controller.signal,
        progress: (value: unknown) => send(['progress', id, value]),
      }
      // The handler does not hold up later messages, so calls overlap and answers come in the
      // order they finish, not the order they were asked.
      send(['result', id, await engine.call(channel, method, args, context)])
    } catch (error) {
      send(['error', id, errorKindOf(error), error instanceof Error ? error.message : String(error)])
    } finally {
      running.delete(id)
    }
  })
  socket.on('close', () => {
    stopListening()
    for (const controller of running.values()) controller.abort()
  })
}

async function answer(
  options: ServerOptions,
  cookie: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const url = new URL(request.url ?? '/', 'http://localhost')
  if (!isOwnHost(request, request.socket.localPort ?? 0) || !hasToken(request, options.token, cookie)) {
    response.writeHead(403, { 'Content-Type': 'text/plain; charset=utf-8' })
    response.end('Open Orvane with the address that "npm start" prints.\n')
    return
  }
  if (request.method !== 'GET' && request.method !== 'HEAD') {
    response.writeHead(405).end()
    return
  }
  const path = decodeURIComponent(url.pathname)
  const isData = path.startsWith('/data/')
  // The engine decides where a data path lies: /data/a/b.png is asked for as a/b.png. Other paths
  // stay within the app folder.
  const file = isData
    ? String(await options.engine.call('files', 'locate', { path: path.slice('/data/'.length) }))
    : appFile(options.appFolder, path)
  if (!file || !existsSync(file) || !statSync(file).isFile()) {
    response.writeHead(404).end()
    return
  }
  const headers: Record<string, string | number> = {
    'Content-Type': contentTypes[extname(file).toLowerCase()] ?? 'application/octet-stream',
    'Content-Length': statSync(file).size,
    'X-Content-Type-Options': 'nosniff',
    'Referrer-Policy': 'no-referrer',
    'Cross-Origin-Resource-Policy': 'same-origin',
    'Cache-Control': path.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-store',
  }
  // A page or drawing that lies among the user's files runs no scripts, and is no page of the engine's own.
  if (isData) headers['Content-Security-Policy'] = 'sandbox'
  if (isData && url.searchParams.has('download')) {
    headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(basename(file))}`
  }
  if (url.searchParams.has('token')) {
    // The cookie lasts 365 days (31,536,000 seconds), so that later requests need no token in
    // their URL.
    headers['Set-Cookie'] = `${cookie}=${options.token}; Path=/; HttpOnly; SameSite=Strict; Max-Age=31536000`
  }
  const encoded = isData ? undefined : preCompressed(request, file)
  // Type and caching stay those of the plain file; only the encoding and the length follow the
  // compressed copy.
  if (encoded)
    Object.assign(headers, {
      'Content-Encoding': encoded.encoding,
      'Content-Length': statSync(encoded.path).size,
      Vary: 'Accept-Encoding',
    })
  response.writeHead(200, headers)
  if (request.method === 'HEAD') response.end()
  else await pipeline(createReadStream(encoded?.path ?? file), response)
}

function appFile(folder: string, path: string): string | undefined {
  // Normalizing first resolves any "..": with /srv/app, the path /../x becomes /srv/x and gives
  // undefined. The separator in the check also keeps out a sibling such as /srv/app2. The folder
  // itself must be in normalized form without a trailing separator, or no file matches.
  const file = normalize(join(folder, path === '/' ? 'index.html' : path))
  return file.startsWith(folder + sep) ? file : undefined
}

/** The build leaves compressed copies beside the larger files. */
function preCompressed(
  request: IncomingMessage,
  file: string,
): { path: string; encoding: string } | undefined {
  const accepted = String(request.headers['accept-encoding'] ?? '')
  if (accepted.includes('br') && existsSync(`${file}.br`)) return { path: `${file}.br`, encoding: 'br' }
}

/** A name that another site points to this machine is refused: only the loopback names reach the engine. */
function isOwnHost(request: IncomingMessage, port: number): boolean {
  return [`127.0.0.1:${port}`, `localhost:${port}`].includes(request.headers.host ?? '')
}

/**
 * Either place is enough: a stale token in the cookie does no harm when the URL brings the right
 * one.
 */
function hasToken(request: IncomingMessage, token: string, cookieName: string): boolean {
  const fromUrl = new URL(request.url ?? '/', 'http://localhost').searchParams.get('token')
  const fromCookie = (request.headers.cookie ?? '')
    .split('; ')
    .find((cookie) => cookie.startsWith(`${cookieName}=`))
    ?.slice(cookieName.length + 1)
  return [fromUrl, fromCookie].some(
    (given) => given !== null && given !== undefined && sameText(given, token),
  )
}

function sameText(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)]
  // timingSafeEqual throws on buffers of different length, so the lengths are compared first, in
  // bytes and not in characters.
  return left.length === right.length && timingSafeEqual(left, right)
}
