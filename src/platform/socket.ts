/*
 * Carries calls and events between the page and the engine over one WebSocket, packed as
 * MessagePack. Each call gets a fresh id and lies in a shared map until a result or error with
 * that id settles it; progress messages leave it there. Calls made before the socket is open are
 * sent from that map on opening. When the connection closes, calls already sent fail unless they
 * are patient, and a new connection follows after a delay, except after a takeover.
 */
import { Packr } from 'msgpackr/pack'
import type { EngineMessage, PageMessage } from '../../engine/api.ts'
import { type CallOptions, EngineError, type EngineLink } from './engine.ts'

export type EngineState = 'connecting' | 'connected' | 'lost' | 'taken-over'

const TAKEN_OVER = 4001
const RETRY_MS = [200, 500, 1000, 2000]
/** A call made while the engine is away waits this long for it before it fails. */
const PATIENCE_MS = 8000

interface Waiting {
  message: PageMessage
  sent: boolean
  options: CallOptions | undefined
  resolve(value: unknown): void
  reject(error: Error): void
}

/** The page's link to its engine. It connects again by itself until a newer page has taken over. */
export function connectEngineSocket(onState: (state: EngineState) => void): EngineLink {
  const packr = new Packr({ useRecords: false })
  const pack = (message: PageMessage) => packr.pack(message) as Uint8Array<ArrayBuffer>
  const waiting = new Map<number, Waiting>()
  const listeners = new Set<(channel: string, event: unknown) => void>()
  let socket: WebSocket | undefined
  let lastId = 0
  let attempts = 0
  let takenOver = false

  function open(): void {
    const url = new URL('/engine', location.href)
    // Only the first match is replaced, so "http:" becomes "ws:" and "https:" becomes "wss:".
    url.protocol = url.protocol.replace('http', 'ws')
    url.search = location.search
    const next = new WebSocket(url)
    next.binaryType = 'arraybuffer'
    socket = next
    next.onopen = () => {
      attempts = 0
      onState('connected')
      for (const call of waiting.values()) if (!call.sent) send(call)
    }
    next.onmessage = ({ data }) => receive(packr.unpack(new Uint8Array(data as ArrayBuffer)) as EngineMessage)
    next.onclose = ({ code }) => {
      if (socket !== next) return
      for (const [id, call] of waiting) {
        if (!call.sent) continue
        // Taking the mark back makes the next opening send the call again, under the same id.
        if (call.options?.patient) {
          call.sent = false
          continue
        }
        waiting.delete(id)
        call.reject(new EngineError('offline', 'the connection to the engine was lost'))
      }
      takenOver = code === TAKEN_OVER
      onState(takenOver ? 'taken-over' : 'lost')
      // The delays run 200, 500, 1000 and then 2000 ms for each further failure; an opened socket
      // starts the count anew.
      if (!takenOver) setTimeout(open, RETRY_MS[Math.min(attempts++, RETRY_MS.length - 1)])
    }
  }

  function send(call: Waiting): void {
    if (socket?.readyState !== WebSocket.OPEN) return
    call.sent = true
    socket.send(pack(call.message))
  }

  function receive(message: EngineMessage): void {
    if (message[0] === 'event') {
      for (const listener of [...listeners]) listener(message[1], message[2])
      return
    }
    const call = waiting.get(message[1])
    // An answer to a call that is already settled is dropped.
    if (!call) return
    if (message[0] === 'progress') {
      call.options?.onProgress?.(message[2])
      return
    }
    waiting.delete(message[1])
    if (message[0] === 'result') call.resolve(message[2])
    else call.reject(new EngineError(message[2], message[3]))
  }

  onState('connecting')
  open()
  return {
    call(channel, method, args, options) {
      return new Promise((resolve, reject) => {
        if (takenOver) {
          reject(new EngineError('offline', 'a newer page has taken over'))
          return
        }
        const id = ++lastId
        const call: Waiting = {
          message: ['call', id, channel, method, args],
          sent: false,
          options,
          resolve,
          reject,
        }
        waiting.set(id, call)
        send(call)
        options?.signal?.addEventListener('abort', () => {
          if (!waiting.has(id)) return
          // A sent call stays in the map, as the engine's answer still has to settle it. An unsent
          // one is removed at once, so that the next opening does not send it.
          if (call.sent) socket?.send(pack(['cancel', id]))
          else {
            waiting.delete(id)
            reject(new EngineError('cancelled', 'given up before the engine was there'))
          }
        })
        if (!call.sent && !options?.patient) {
          setTimeout(() => {
            // A call sent in the meantime waits for its answer; a delete that finds nothing means
            // it was cancelled before.
            if (call.sent || !waiting.delete(id)) return
            reject(new EngineError('offline', 'the engine cannot be reached'))
          }, PATIENCE_MS)
        }
      })
    },
    listen(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
  }
}
