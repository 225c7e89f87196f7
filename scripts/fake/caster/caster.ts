/**
 * An NTRIP caster with every habit and fault that casters are known for, one for each mount point:
 *
 *     npm run fake -- caster [--port 2101]
 *
 * The login is "user" with "pass". Nine ports above it, the same corrections come without any request.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { ggaFixQuality, ggaLatLon, parseNmeaSentence } from '../../../src/receiver/protocols/nmea.ts'
import { basePosition, rtcmEpoch } from './rtcmEpoch.ts'

/** Somebody who asked for a mount point and was let in. */
interface Guest {
  link: Socket
  /** Settles with the first position that is sent. */
  position: Promise<void>
  /** The corrections of each second, until the link ends. */
  stream(write?: (epoch: Buffer) => void): void
}

/**
 * Ends the status line but not the header: each habit adds the blank line itself or leaves it out.
 */
const ICY = 'ICY 200 OK\r\n'
/**
 * Left open in the same way, so that CHUNKED can add one more header before the blank line.
 */
const HTTP = 'HTTP/1.1 200 OK\r\nNtrip-Version: Ntrip/2.0\r\nContent-Type: gnss/data\r\n'

/** What each mount point does with a guest. */
const habits: Record<string, { about: string; welcome(guest: Guest): unknown }> = {
  RTCM32: {
    about: 'as it should be',
    welcome({ link, stream }) {
      link.write(`${ICY}\r\n`)
      stream()
    },
  },
  NOBLANK: {
    about: 'no blank line, frames later',
    async welcome({ link, stream }) {
      link.write(ICY)
      // Keeps the frames out of the header's packet. Even after this wait the first frame comes
      // only with the next tick of the caster's timer.
      await wait(300)
      stream()
    },
  },
  TOGETHER: {
    about: 'no blank line, frames in the same packet',
    welcome({ link, stream }) {
      // Held back until the first epoch, so that both leave in one write. After that it is empty
      // and adds nothing to later epochs.
      let header = Buffer.from(ICY)
      stream((epoch) => {
        link.write(Buffer.concat([header, epoch]))
        header = Buffer.alloc(0)
      })
    },
  },
  LATE: {
    about: 'header in several packets',
    async welcome({ link, stream }) {
      // The breaks fall inside the status code, between \r and \n, and inside a header. The blank
      // line comes last, by itself.
      for (const piece of ['ICY 2', '00 OK\r', '\nServer: fake', ' caster\r\nDate: now\r\n', '\r\n']) {
        link.write(piece)
        await wait(100)
      }
      stream()
    },
  },
  HTTP: {
    about: 'NTRIP 2',
    welcome({ link, stream }) {
      link.write(`${HTTP}\r\n`)
      stream()
    },
  },
  CHUNKED: {
    about: 'chunks that cut frames, cut by packets',
    welcome({ link, stream }) {
      link.write(`${HTTP}Transfer-Encoding: chunked\r\n\r\n`)
      const write = async (piece: string | Buffer): Promise<void> => {
        link.write(piece)
        await wait(20)
      }
      // A chain that keeps the pieces in order, each 20 ms after the one before. An epoch makes
      // two chunks of three pieces, so it takes about 120 ms; with a shorter `everyMs` the chain
      // would grow without end.
      let written = Promise.resolve()
      stream((epoch) => {
        const half = Math.floor(epoch.length / 2)
        for (const part of [epoch.subarray(0, half), epoch.subarray(half)]) {
          // A part of 150 bytes has the size "96". It goes out as "9", then "6\r\n" with the part
          // and "\r", then "\n", so both the size and the closing line end are cut by packets.
          const size = part.length.toString(16)
          const rest = Buffer.concat([Buffer.from(`${size.slice(1)}\r\n`), part, Buffer.from('\r')])
          for (const piece of [size.slice(0, 1), rest, '\n']) written = written.then(() => write(piece))
        }
      })
    },
  },
  RTCM2: {
    about: 'bytes that are all letters and signs',
    welcome({ link, stream }) {
      link.write(ICY)
      // Drops the top two bits and sets 0x40, which puts each byte between 0x40 and 0x7f: 0xd3
      // becomes 0x53, the letter S.
      stream((epoch) => link.write(epoch.map((byte) => 0x40 | (byte & 0x3f))))
    },
  },
  NETWORK: {
    about: 'computes for a position',
    async welcome({ link, position, stream }) {
      link.write(`${ICY}\r\n`)
      // A guest that sends no usable position waits here until its link ends, and gets the header
      // only.
      await position
      await wait(2000)
      stream()
    },
  },
  SILENT: { about: 'accepts and sends nothing', welcome: ({ link }) => link.write(`${ICY}\r\n`) },
  DROPS: { about: 'accepts and hangs up', welcome: ({ link }) => link.end(`${ICY}\r\n`) },
  MUTE: { about: 'hangs up without a word', welcome: ({ link }) => link.end() },
  BUSY: { about: 'account in use', welcome: ({ link }) => link.end('HTTP/1.1 409 Conflict\r\n\r\n') },
  DOWN: {
    about: 'out of service',
    welcome: ({ link }) => link.end('HTTP/1.1 503 Service Unavailable\r\n\r\n'),
  },
  FREE: {
    about: 'needs no login',
    welcome({ link, stream }) {
      link.write(`${ICY}\r\n`)
      stream()
    },
  },
}

export interface FakeCaster {
  port: number
  /**
   * The port that streams to whoever connects. It is nine above `port` only if a port was asked
   * for; with 0 both are free ones.
   */
  tcpPort: number
  /** The requests so far: the mount point, and when it was asked for. */
  readonly calls: { mountpoint: string; atMs: number }[]
  /** Every GGA that a guest has sent. */
  readonly positions: string[]
  /** The numbers of the epochs that went out to somebody. */
  readonly sentEpochs: number[]
  /** Ends all links, as a network does that is gone for a moment. */
  hangUp(): void
  close(): Promise<void>
}

/** Serves the caster on this machine until `close`; port 0 takes a free one. */
export async function serveFakeCaster(
  wantedPort = 0,
  { everyMs = 1000, manyStreams = 0, firstEpoch = 0 } = {},
): Promise<FakeCaster> {
  const calls: FakeCaster['calls'] = []
  const positions: string[] = []
  const links = new Set<Socket>()
  const streams = new Set<(epoch: Buffer) => void>()
  const sentEpochs: number[] = []
  let epochs = firstEpoch
  const timer = setInterval(() => {
    // A number counts as sent only if somebody is streaming, while `epochs` goes on regardless. A
    // guest who was away therefore finds a gap in the numbers.
    if (streams.size > 0) sentEpochs.push(epochs)
    // All streams share this buffer, so a habit must build its own bytes instead of changing
    // these.
    const epoch = Buffer.from(rtcmEpoch(epochs++))
    for (const write of streams) write(epoch)
  }, everyMs)

  function stream(link: Socket, write: (epoch: Buffer) => void = (epoch) => void link.write(epoch)): void {
    // Some habits wait before they stream, and the guest may have left by then. Its 'close' event
    // would be over, so the writer would stay in `streams` for good and epochs would count as sent
    // to nobody.
    if (link.destroyed) return
    streams.add(write)
    link.on('close', () => streams.delete(write))
  }

  function answer(link: Socket): void {
    let request = ''
    let onPosition = (): void => {}
    const position = new Promise<void>((resolve) => {
      onPosition = resolve
    })
    link.setEncoding('latin1')
    link.on('data', (text: string) => {
      // Looked up before the new text is added: the packet that completes the request opens the
      // mount point, and only packets after it are read as positions.
      const isKnown = request.includes('\r\n\r\n')
      request += text
      if (isKnown) {
        for (const line of text.split('\r\n').filter(Boolean)) {
          // Noted before it is checked, so a line that ends the link is listed too.
          positions.push(line)
          // These checks hold at every mount point, not just at NETWORK: a line that is no GGA, or
          // one with quality 0, ends the link. Only the first good one matters to `position`,
          // since a promise settles once.
          const gga = parseNmeaSentence(line)
          // Casters that compute for a position cannot do so without one.
          if (gga && ggaFixQuality(gga) && ggaLatLon(gga)) onPosition()
          else link.end()
        }
      } else if (request.includes('\r\n\r\n')) open(link, request, position)
    })
  }

  function open(link: Socket, request: string, position: Promise<void>): void {
    // A request for "/" and one that doesn't match both give an empty name, which has no habit and
    // so brings the source table.
    const mountpoint = /^GET \/(\S*) HTTP/.exec(request)?.[1] ?? ''
    calls.push({ mountpoint, atMs: Date.now() })
    // A plain lookup would also find inherited names such as "constructor", which must bring the
    // source table like other unknown ones.
    const habit = Object.hasOwn(habits, mountpoint) ? habits[mountpoint] : undefined
    const isLoggedIn = request.includes(`\r\nAuthorization: Basic ${btoa('user:pass')}\r\n`)
    // Answers with an empty source table. As it is not among `habits`, the full table doesn't list
    // it either.
    if (mountpoint === 'GONE') {
      link.end('HTTP/1.1 200 OK\r\nContent-Type: gnss/sourcetable\r\n\r\nENDSOURCETABLE\r\n')
    } else if (!habit) link.end(sourceTable(manyStreams), 'latin1')
    else if (!isLoggedIn && mountpoint !== 'FREE') link.end('HTTP/1.0 401 Unauthorized\r\n')
    else habit.welcome({ link, position, stream: (write) => stream(link, write) })
  }

  async function serve(port: number, welcome: (link: Socket) => void): Promise<Server> {
    const server = createServer((link) => {
      links.add(link)
      // Small writes must leave at once. Otherwise the system could join the pieces that LATE and
      // CHUNKED send apart.
      link.setNoDelay(true)
      // A socket error without a listener would be thrown and end the whole process.
      link.on('error', () => link.destroy())
      link.on('close', () => links.delete(link))
      welcome(link)
    })
    server.listen(port, '127.0.0.1')
    await once(server, 'listening')
    return server
  }

  const caster = await serve(wantedPort, answer)
  // 0 stays 0 and takes a free port; 2101 gives 2110.
  const plain = await serve(wantedPort && wantedPort + 9, (link) => stream(link))
  // Both servers go on listening and the timer keeps counting, so guests can come back at once.
  const hangUp = (): void => {
    for (const link of links) link.destroy()
  }
  return {
    port: (caster.address() as AddressInfo).port,
    tcpPort: (plain.address() as AddressInfo).port,
    calls,
    positions,
    sentEpochs,
    hangUp,
    async close() {
      clearInterval(timer)
      hangUp()
      // A server closes only when its last link has ended, which is why `hangUp` comes first.
      await Promise.all([caster, plain].map((server) => once(server.close(), 'close')))
    },
  }
}

function sourceTable(manyStreams: number): string {
  const { latDeg, lonDeg } = basePosition
  const stream = (name: string, about: string, format: string, lat: number, lon: number) =>
    `STR;${name};${about};${format};;2;GPS+GLO+GAL+BDS;NET;IRN;${lat.toFixed(2)};${lon.toFixed(2)};1;0;fake;none;B;N;9600;`
  // Each habit stands one degree of latitude north of the one before, starting at the base: 35.72,
  // 36.72 and so on. NETWORK is at 0, 0. ZURICH and the BASE streams are listed only; asking for
  // one brings this table again.
  const lines = [
    'CAS;127.0.0.1;2101;Fake caster;Orvane;0;IRN;35.70;51.40;;;',
    'NET;NET;Orvane;B;N;;;;',
    ...Object.entries(habits).map(([name, { about }], index) =>
      name === 'NETWORK'
        ? stream(name, about, 'RTCM 3.2', 0, 0)
        : stream(name, about, name === 'RTCM2' ? 'RTCM 2.3' : 'RTCM 3.2', latDeg + index, lonDeg),
    ),
    // One byte for the letter, as in old casters.
    stream('ZURICH', 'Zürich', 'RTCM 3.2', 47.37, 8.54),
    ...Array.from({ length: manyStreams }, (_, index) =>
      stream(`BASE${index}`, `Base ${index}`, 'RTCM 3.2', -60 + (index % 120), (index * 7) % 180),
    ),
  ]
  // The length counts characters, which equals bytes only because the caller writes the table as
  // Latin-1.
  const body = `${lines.join('\r\n')}\r\nENDSOURCETABLE\r\n`
  return `SOURCETABLE 200 OK\r\nServer: fake caster\r\nContent-Type: text/plain\r\nContent-Length: ${body.length}\r\n\r\n${body}`
}
