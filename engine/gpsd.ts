import { connect, type Socket } from 'node:net'
import { MethodError } from './errors.ts'

/** Sentences of this device's own GNSS, one or more lines; `ended`: there will be none any more. */
export type PhoneNmeaEvent = { nmea: string } | { ended: true }

/** This device's own GNSS as gpsd serves it. Fails with the kind 'missing' where there is no gpsd or no GNSS. */
export interface PhoneNmeaMethods {
  start(): Promise<void>
  stop(): void
  /** False once the sentences have ended. */
  isRunning(): boolean
}

const GPSD_PORT = 2947
const ANSWER_MS = 3000

export function openGpsd(emit: (event: PhoneNmeaEvent) => void, port = GPSD_PORT): PhoneNmeaMethods {
  let source: Socket | undefined

  function stop(): void {
    const last = source
    source = undefined
    last?.destroy()
  }

  return {
    async start() {
      stop()
      const socket = connect({ host: '127.0.0.1', port })
      source = socket
      await new Promise<void>((resolve, reject) => {
        const fail = (reason: string) => {
          if (source === socket) source = undefined
          socket.destroy()
          reject(new MethodError('missing', reason))
        }
        const timer = setTimeout(() => fail('gpsd does not answer'), ANSWER_MS)
        let rest = ''
        socket.setEncoding('latin1')
        socket.on('connect', () => socket.write('?WATCH={"enable":true,"nmea":true};\n'))
        socket.on('data', (text: string) => {
          const lines = (rest + text).split(/\r?\n/)
          rest = lines.pop()?.slice(-1000) ?? ''
          // First it names its receivers in JSON, then come the sentences.
          const devices = lines.find((line) => line.startsWith('{"class":"DEVICES"'))
          if (devices?.includes('"devices":[]')) fail('gpsd has no receiver')
          else if (devices) {
            clearTimeout(timer)
            resolve()
          }
          const sentences = lines.filter((line) => line.startsWith('$'))
          if (source === socket && sentences.length > 0) emit({ nmea: sentences.join('\r\n') })
        })
        socket.on('error', (error) => fail(error.message))
        socket.on('close', () => {
          clearTimeout(timer)
          if (source !== socket) return
          source = undefined
          emit({ ended: true })
        })
      })
    },
    stop,
    isRunning: () => source !== undefined,
  }
}
