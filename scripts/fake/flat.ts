/*
 * Answers comma-separated commands from a map of registers and, once a second, streams the
 * sentences and logs that are switched on. The dialect object does the parsing and streaming; the
 * receiver built around it adds its registers, the power state and a PPP log. Both work on the
 * same map, so a SET shows in the next GET and in the next second's output. Replies and logs look
 * alike but end in different checksums.
 */
import { geodeticToEcef } from '../../src/geodesy/ecef.ts'
import { crc32Log, nmeaChecksum, wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { basePosition } from './caster/rtcmEpoch.ts'
import type { RtkSolution } from './caster/rtkSolution.ts'
import { placeAt, standardEpoch } from './epoch.ts'
import { type FakeReceiver, type Output, onLines } from './fakeReceiver.ts'

/**
 * The checksum covers the text between # and *, not those two signs.
 */
export function flatReply(text: string): string {
  return `#${text}*${nmeaChecksum(text)}\r\n`
}

export const refuseFlat = (line: string): Output[] => [flatReply(`${line},ERROR`)]

/**
 * The CRC is padded to eight hex digits, so 0x1a2b is sent as 00001a2b.
 */
function logLine(text: string): string {
  return `#${text}*${crc32Log(text).toString(16).padStart(8, '0')}\r\n`
}

/**
 * A receiver of the flat dialect: what it answers from its registers, and what every one of them streams. It is RTK
 * fixed, unless a solution that needs corrections is given.
 */
export function flatDialect(registers: Map<string, string>, rtk?: RtkSolution) {
  /** Sentences and logs that are switched on. */
  const logs = new Set(['GGA', 'GST', 'ZDA', 'GSA', 'GSV', 'INS.NAVI', 'REFSTATION', 'SNR'])
  // Counts the calls of everySecond, not clock time; only the five-second logs depend on it.
  let seconds = 0

  function answerGet(key: string): Output[] {
    // Gives one reply per register, in the order in which the map got them.
    if (key === 'ALL') return [...registers.keys()].flatMap(answerGet)
    const value = registers.get(key)
    return [flatReply(value === undefined ? `GET,${key},ERROR` : `GET,${key},${value},OK`)]
  }

  return {
    answer(line: string): Output[] {
      // SET,ROVER,10,30,VR01 gives the key ROVER and three values, which are joined with commas
      // again before they are stored.
      const [verb, key = '', ...values] = line.split(',')
      switch (verb) {
        case 'GET':
          return answerGet(key)
        case 'SET':
          if (key === 'VOICE') return []
          registers.set(key, values.join(','))
          // A key that wasn't there is accepted too: SET,POWEROFF creates the register that
          // createReceiver looks for, and is itself still answered.
          return [flatReply(`${line},OK`)]
        case 'LOG':
          logs.add(key)
          return []
        case 'UNLOG':
          if (key === 'ALL') logs.clear()
          logs.delete(key)
          return []
        case 'INPUT': {
          // The checksum is taken over the hex text, not over the decoded bytes. Without a * it is
          // undefined and never matches, so the answer is ERROR and the solution gets nothing.
          const [hex, checksum] = (values[0] ?? '').split('*')
          const isGood = nmeaChecksum(hex) === checksum
          if (isGood) rtk?.take(Buffer.from(hex, 'hex'))
          return [flatReply(`INPUT,DIFFERENCE,${isGood ? 'OK' : 'ERROR'}`)]
        }
        default:
          return []
      }
    },
    everySecond(): Output[] {
      // The counter is read before it rises, so the slow logs come on the first call and then on
      // the 6th, 11th and so on.
      const everyFifth = seconds++ % 5 === 0
      // Characters 3 to 5 hold the sentence type, whatever the talker: $GNGGA is looked up as GGA.
      const output: Output[] = standardEpoch(new Date(), rtk?.now()).filter((sentence) =>
        logs.has(sentence.slice(3, 6)),
      )
      if (logs.has('INS.NAVI')) output.push(tiltSentence(Number(registers.get('INS.ANTHEIGHT') ?? 0)))
      if (logs.has('REFSTATION') && everyFifth) output.push(refStationLog())
      if (logs.has('SNR') && everyFifth) {
        output.push(`${wrapNmeaSentence('GPSNR,2,1,4,5,44,38,41,12,40,36,0')}\r\n`)
        output.push(`${wrapNmeaSentence('GPSNR,2,2,4,70,39,33,0,165,42,0,37')}\r\n`)
      }
      return output
    },
  }
}

/**
 * Only the height is lowered: 1200 m with a height of 2 gives 1198.0000, at an unchanged latitude
 * and longitude.
 */
function tiltSentence(phaseCentreHeightM: number): string {
  const { latDeg, lonDeg, heightM } = placeAt()
  const tip = [latDeg.toFixed(9), lonDeg.toFixed(9), (heightM - phaseCentreHeightM).toFixed(4)]
  const unused = Array(9).fill('0').join(',')
  return `${wrapNmeaSentence(`INS.NAVI,0,${tip.join(',')},0,0,0,0.02,-0.01,${unused},3`)}\r\n`
}

function refStationLog(): string {
  const station = geodeticToEcef(basePosition).map((metres) => metres.toFixed(4))
  return logLine(`REFSTATIONA,COM1,0,60.0;0,${station.join(',')},0,1234,"FAKE"`)
}

/** A VOREV rover with tilt sensor, radio and PPP. */
export function createReceiver(rtk?: RtkSolution): FakeReceiver {
  const registers = new Map([
    ['SERIAL', 'VR87654321'],
    ['VERSION', '1.0,2.3.1'],
    ['MANUFACTUREDATE', '2025-04-12'],
    ['MODE', 'ROVER'],
    ['DATALINK', 'BLUETOOTH'],
    ['POWER.SOURCE', 'BATTERY'],
    ['POWER.BATTERYLEVEL', '76%'],
    ['ANTENNA', 'VRANT,65.0,60.0,75.0,82.0'],
    ['FUNCTION', 'RTK,TILT,PPP'],
    ['CUTOFF', '10'],
    ['ROVER', '10,30,VR01'],
    ['PPK', 'DISABLE'],
    ['PPP', 'DISABLE'],
    ['PPP.TYPE', 'HAS'],
    ['RADIO', '5,3,LOW,0,0,450.125|451.125|452.125|453.125|450.625|451.625|452.625|453.625'],
    ['NETWORK', 'NTRIP,caster.example,2101,MOUNT,user,secret,CMNET,card,card'],
    ['STATIC', '10,3.0000,1000,1234,BOTTOM,2.0000'],
    ['BASE', '0,5,3.0000,51.3381|35.6997|1170.5,RTCM32,AUTO'],
  ])
  const dialect = flatDialect(registers, rtk)
  return {
    name: 'VOREV',
    onCommand: onLines((line) => {
      if (line.startsWith('#car,')) return [`@${line.slice(1)},OK\r\n`]
      return registers.has('POWEROFF') ? [] : dialect.answer(line)
    }),
    refuse: refuseFlat,
    everySecond() {
      // The presence of the register counts, not its value. No command removes it, so the receiver
      // stays off.
      if (registers.has('POWEROFF')) return []
      const output = dialect.everySecond()
      if (registers.get('PPP') === 'ENABLE') {
        const { latDeg, lonDeg, heightM } = placeAt()
        const solution = `SOL_COMPUTED,PPP,${latDeg},${lonDeg},${heightM},-9.5,WGS84,0.04,0.05,0.08,"0",2,0,24,21`
        output.push(logLine(`PPPNAVA,COM1,0,60.0;${solution}`))
      }
      return output
    },
  }
}
