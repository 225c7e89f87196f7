import { vi } from 'vitest'
import { settingSet } from '../src/app/settings.ts'
import { ValueHolder } from '../src/app/valueHolder.ts'
import { connectReceiver } from '../src/receiver/link/connect.ts'
import {
  type ReceiverTransport,
  registerTransport,
  type TransportReceiver,
  type TransportState,
} from '../src/receiver/link/transport.ts'
import { crc8Hex } from '../src/receiver/protocols/checksums.ts'
import { startReceiverSession } from './receiverSession.ts'

const values: Record<string, string> = { 'DEVICE.SYS_MODE': 'ROVER', 'ANTENNA.H': '0', 'ANTENNA.HL1': '0' }

/** A link to a receiver of the dotted-key dialect that answers as a test tells it to. */
export class ScriptedTransport implements ReceiverTransport {
  readonly state = new ValueHolder<TransportState>('disconnected')
  /** Every command line that arrived. */
  readonly written: string[] = []
  /** What the receiver says to a line; by default it is a rover that accepts everything, with an antenna without offsets. */
  answer: (line: string) => string[] = (line) => {
    const told = (key: string) => `GNSS,GET,${key},OK,${values[key]}`
    if (line === 'GETALL') return [...Object.keys(values).map(told), 'GNSS,GETALL,OK']
    const key = line.replace('GET,', '')
    return [key in values ? told(key) : `GNSS,${line},OK`]
  }
  /** Set to let `open` wait, or fail. */
  opening: Promise<void> = Promise.resolve()
  isRadioOn?: () => Promise<boolean>
  requestRadioOn?: () => Promise<void>
  #receiver: TransportReceiver | undefined

  async open(_target: unknown, receiver: TransportReceiver): Promise<void> {
    this.state.value = 'connecting'
    try {
      await this.opening
    } catch (error) {
      this.state.value = 'disconnected'
      throw error
    }
    this.#receiver = receiver
    this.state.value = 'connected'
  }

  async write(bytes: Uint8Array): Promise<boolean> {
    if (this.state.value !== 'connected') return false
    const line = new TextDecoder().decode(bytes).trimEnd()
    this.written.push(line)
    for (const text of this.answer(line)) this.reply(text)
    return true
  }

  async close(): Promise<void> {
    this.state.value = 'disconnected'
  }

  /** Sends an answer with its frame and checksum. */
  reply(text: string): void {
    this.send(`@${text}*${crc8Hex(`@${text}`)}`)
  }

  send(line: string): void {
    this.#receiver?.bytes(new TextEncoder().encode(`${line}\r\n`))
  }
}

/** Answers of a dotted-key receiver that takes every setting into `held`, and tells it when asked. */
export function keepsSettings(held: Map<string, string>): (line: string) => string[] {
  const told = ([key, value]: [string, string]) => `GNSS,GET,${key},OK,${value}`
  return (line) => {
    const [verb, key, ...value] = line.split(',')
    if (verb === 'GETALL') return [...held].map(told)
    if (verb === 'GET') return [held.has(key) ? told([key, held.get(key) ?? '']) : `GNSS,${line},ERROR,2`]
    if (value.length > 0) held.set(key, value.join(','))
    return [`GNSS,${line},OK`]
  }
}

/**
 * Connects a scripted receiver and waits, on fake timers, until it is set up; `end` disconnects it. `prepare` is for
 * those that answer in their own way from the start.
 */
export async function connectScriptedReceiver(
  brand = 'STONEX',
  prepare?: (receiver: ScriptedTransport) => void,
): Promise<{
  receiver: ScriptedTransport
  end(): Promise<void>
}> {
  const receiver = new ScriptedTransport()
  prepare?.(receiver)
  registerTransport('bluetooth', async () => receiver)
  await settingSet('comm_manufacturer', brand)
  const end = await startReceiverSession()
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(5000)
  return { receiver, end }
}
