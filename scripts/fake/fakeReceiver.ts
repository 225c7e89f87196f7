/**
 * Stands in for a receiver where no hardware is at hand: answers its family's commands over TCP or, with `--pty`,
 * over a pseudo-terminal that the app lists among its serial ports.
 *
 *     npm run fake -- flat [--port 1212] [--pty [--data FOLDER]] [--needs-corrections]
 *     npm run fake -- caster [--port 2101]
 *
 * Receivers are RTK fixed from the start, unless "flat" is told to need corrections. They misbehave as they are told:
 *
 *     npm run fake -- dotted --refuse GPS.ELE_MASK --ignore RADIO.POWER --cut SYS_MODE --late 2000
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readdirSync, rmSync, symlinkSync } from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { openDataFolder } from '../../engine/dataFolder.ts'
import { latin1, lineFramer, toBytes } from '../../src/receiver/protocols/lineFramer.ts'
import { type RtkSolution, rtkSolution } from './caster/rtkSolution.ts'
import { type Trouble, troubledAnswers } from './trouble.ts'

/** Text goes out with one byte for each character, as it stands: lines bring their own ends. */
export type Output = string | Uint8Array

/** Each family file beside this one exports `createReceiver`. */
export interface FakeReceiver {
  name: string
  /** Takes what the app sends, in pieces of any size, and gives the answers. */
  onCommand(bytes: Uint8Array): Output[]
  /** What the receiver sends by itself, once a second. */
  everySecond(): Output[]
  /** What it says to a command that it does not take; nothing unless given. */
  refuse?(command: string): Output[]
  /** For families whose messages are no text: what a message asks for. */
  describe?(bytes: Uint8Array): string
}

/** `onCommand` of families that take lines: each line without its end. */
export function onLines(answer: (line: string) => Output[]): FakeReceiver['onCommand'] {
  const lines = lineFramer()
  return (bytes) => lines.push(bytes).flatMap(answer)
}

/** The bytes of some output, for tests that need no link. */
export function outputBytes(output: Output[]): Uint8Array {
  return toBytes(output.map((part) => (typeof part === 'string' ? part : latin1(part))).join(''))
}

/** Serves the receiver on this machine until `close`; port 0 takes a free one. */
export async function serveFakeReceiver(
  receiver: FakeReceiver,
  port = 0,
  trouble: Trouble = {},
): Promise<{ port: number; close(): Promise<void> }> {
  const links = new Set<Socket>()
  const answersTo = troubledAnswers(receiver, trouble)
  const server = createServer((link) => {
    links.add(link)
    link.setNoDelay(true)
    link.on('data', (bytes: Buffer) => {
      const answers = answersTo(bytes)
      if (!answers) link.destroy()
      else if (trouble.lateMs) setTimeout(() => link.write(outputBytes(answers)), trouble.lateMs)
      else link.write(outputBytes(answers))
    })
    link.on('error', () => link.destroy())
    link.on('close', () => links.delete(link))
  })
  server.listen(port, '127.0.0.1')
  await once(server, 'listening')
  const timer = setInterval(() => {
    const epoch = outputBytes(receiver.everySecond())
    for (const link of links) link.write(epoch)
  }, 1000)
  return {
    port: (server.address() as AddressInfo).port,
    async close() {
      clearInterval(timer)
      for (const link of links) link.destroy()
      server.close()
      await once(server, 'close')
    },
  }
}

/** Plugs the receiver into a serial port of the engine that has this data folder. */
export async function plugInReceiver(
  receiver: FakeReceiver,
  dataFolder: string,
  port?: number,
  trouble?: Trouble,
): Promise<{ port: number; path: string; address: string; unplug(): Promise<void> }> {
  const served = await serveFakeReceiver(receiver, port, trouble)
  const cable = await openPseudoTerminal(served.port)
  const address = linkSerialPort(dataFolder, receiver.name, cable.path)
  return {
    port: served.port,
    path: cable.path,
    address,
    async unplug() {
      cable.close()
      // The system soon gives the terminal's path to another one.
      rmSync(address, { force: true })
      await served.close()
    },
  }
}

/** Ties a new pseudo-terminal to a served receiver; Python makes it, since Node can't. */
export async function openPseudoTerminal(port: number): Promise<{ path: string; close(): void }> {
  const bridge = spawn('python3', [join(import.meta.dirname, 'ptyBridge.py'), String(port)], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const [path] = await once(bridge.stdout, 'data')
  return { path: String(path).trim(), close: () => bridge.kill() }
}

/** Lets the engine of a data folder list a terminal among its serial ports; answers its address there. */
export function linkSerialPort(dataFolder: string, name: string, path: string): string {
  const folder = join(dataFolder, 'ports')
  const address = join(folder, name)
  mkdirSync(folder, { recursive: true })
  rmSync(address, { force: true })
  symlinkSync(path, address)
  return address
}

async function main(): Promise<void> {
  const { positionals, values } = parseArgs({
    allowPositionals: true,
    options: {
      port: { type: 'string' },
      'needs-corrections': { type: 'boolean', default: false },
      pty: { type: 'boolean', default: false },
      data: { type: 'string' },
      refuse: { type: 'string', multiple: true },
      ignore: { type: 'string', multiple: true },
      cut: { type: 'string', multiple: true },
      late: { type: 'string' },
    },
  })
  const families = readdirSync(import.meta.dirname)
    .filter((file) => file.endsWith('.ts') && !['fakeReceiver.ts', 'epoch.ts', 'trouble.ts'].includes(file))
    .map((file) => file.slice(0, -3))
  const [family] = positionals
  if (family === 'caster') {
    const { serveFakeCaster } = await import('./caster/caster.ts')
    const { port, tcpPort } = await serveFakeCaster(Number(values.port ?? 2101))
    console.log(`The caster listens on 127.0.0.1:${port}, a plain TCP server on ${tcpPort}`)
    return
  }
  if (!family || !families.includes(family)) {
    console.error(
      `Usage: npm run fake -- <caster | ${families.join(' | ')}> [--port 1212] [--pty [--data FOLDER]]`,
    )
    process.exitCode = 1
    return
  }
  const { createReceiver }: { createReceiver(rtk?: RtkSolution): FakeReceiver } = await import(
    /* @vite-ignore */ `./${family}.ts`
  )
  const receiver = createReceiver(values['needs-corrections'] ? rtkSolution() : undefined)
  const wanted = Number(values.port ?? 1212)
  const { refuse, ignore, cut, late } = values
  const trouble: Trouble = { refuse, ignore, cut, lateMs: Number(late ?? 0) }
  if (values.pty) {
    const { port, path } = await plugInReceiver(receiver, openDataFolder(values.data), wanted, trouble)
    console.log(`${receiver.name} listens on 127.0.0.1:${port}`)
    console.log(`and on the serial port ${path}, which the app lists as "${receiver.name}"`)
  } else {
    const { port } = await serveFakeReceiver(receiver, wanted, trouble)
    console.log(`${receiver.name} listens on 127.0.0.1:${port}`)
  }
}

// Not awaited: the family files import this one, which must be ready by then.
if (import.meta.main) void main()
