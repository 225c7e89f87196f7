/*
 * Translates one "hc:" text line into the messages that carry it out, without encoding them or
 * changing any state. Whole-line commands are looked up first, then the heartbeat and the PPK
 * stop, which draw on the caller's context, and last the commands recognised by their beginning,
 * whose remaining text is parsed as an argument. A result is either a complete list or undefined,
 * so a caller never receives part of a command.
 */
import { integerField, realField } from '../fields.ts'
import { float64, hexToBytes, uint8, uint16, uint32, zeros } from './binary.ts'
import type { ChcSettingItem } from './frameSplitter.ts'
import { type ChcMessage, chcItem, readCodeOfItem } from './messages.ts'
import { buildChcPpkMarkerMessage, type ChcGnssTime } from './ppkMarker.ts'
import { PHASE_CENTRE_OFFSET_M } from './tilt.ts'

/** What some commands need besides their own text. */
export interface HcCommandContext {
  /**
   * Still 0 when a heartbeat line is translated before the driver has drawn a session number.
   */
  heartbeatSession: number
  heartbeatCount: number
  /**
   * Decides whether "hc:nmea:" adds its port item.
   */
  wifiActive: boolean
  /** Undefined until the receiver has sent a position. */
  gnssTime?: ChcGnssTime
  /**
   * Sent in the marker that ends a PPK point.
   */
  ppkEpochs: number
}

/**
 * One object shared by the tilt query and the commands that switch tilt on and off, so it must not
 * be modified.
 */
const tiltQuery = message(11, 0x0318, chcItem(0x0318))
/**
 * Goes ahead of the record item in the "hc:rec:" messages.
 */
const recordNumber = chcItem(0x0b09, uint16(1))

/**
 * Built once and handed out without copying: changing a returned list would change the command for
 * later calls.
 */
const fixedCommands: Record<string, ChcMessage[]> = {
  'hc:model': [message(2, 0x0108, chcItem(0x0108, uint16(3)))],
  'hc:devcode': [message(11, 0, chcItem(0x0324, Uint8Array.of(0, 4, 1, 0, 0, 0)))],
  'hc:wm:rover-phone': [message(50, 0x1505, chcItem(0x1505, uint32(0x10), uint32(8), uint32(1), zeros(28)))],
  'hc:status': [message(19, 0x0801, chcItem(0x0801, zeros(4)))],
  'hc:radio:info': [
    message(
      23,
      0,
      ...[0x0711, 0x0727, 0x0726, 0x0703, 0x070d, 0x070c, 0x070b, 0x0704, 0x0709, 0x0717, 0x0716, 0x0718].map(
        (id) => chcItem(id),
      ),
    ),
  ],
  'hc:radio:channels': [message(23, 0x0719, chcItem(0x0719))],
  'hc:rec:status': [message(39, 0, recordNumber, chcItem(0x0b07))],
  'hc:rec:params?': [message(39, 0x0b0a, recordNumber, chcItem(0x0b0a))],
  'hc:rec:start': [message(38, 0x0b03, recordNumber, chcItem(0x0b03))],
  'hc:rec:stop': [message(38, 0x0b04, recordNumber, chcItem(0x0b04))],
  'hc:tilt?': [tiltQuery],
  // The query behind a tilt command makes the receiver report its new state at once.
  'hc:tilt:off': [message(10, 0x0318, chcItem(0x0318, uint8(0), uint32(1), zeros(12))), tiltQuery],
  'hc:poweroff': [message(10, 0x0303, chcItem(0x0303))],
}

/**
 * Undefined in place of the list means a bad argument; undefined inside it means a message that
 * couldn't be built. wholeList turns both into a refusal.
 */
type ArgumentCommand = (argument: string, context: HcCommandContext) => (ChcMessage | undefined)[] | undefined

/** Each begins with its name; the rest of the line is its argument. */
const argumentCommands: Record<string, ArgumentCommand> = {
  'hc:q:': (argument) => {
    const id = hexNumber(argument, 0xffff)
    const code = id === undefined ? undefined : readCodeOfItem(id)
    // The assertion on the id holds because an undefined id leaves the code undefined too.
    return code === undefined ? undefined : [message(code, 0, chcItem(id!))]
  },
  'hc:nmea:': (argument, { wifiActive }) => {
    const rate = integer(argument)
    if (rate === undefined) return undefined
    const items = [0x0408, 0x0412, 0x0414, 0x0413].map((id) => chcItem(id, uint16(rate)))
    // Sentences come over Bluetooth unless the link is the receiver's Wi-Fi.
    const port = wifiActive ? [] : [chcItem(0x0404, uint16(4))]
    // The last item takes 1 for rate 1 and 11 for any other: "hc:nmea:9" puts 9 in the four
    // sentence items and 11 here.
    return [message(14, 14, ...port, ...items, chcItem(0x0409, uint16(rate === 1 ? 1 : 11)))]
  },
  'hc:pos:': (argument) => {
    const rate = integer(argument)
    return rate === undefined ? undefined : [message(14, 0, chcItem(0x0430, uint16(rate)))]
  },
  'hc:rover:': (argument) => {
    const maskDeg = integer(argument)
    if (maskDeg === undefined) return undefined
    // Fixed values sent along with the mask in one message; "hc:elev:" sends the mask alone.
    const settings = [chcItem(0x0450, uint8(99)), chcItem(0x0452, uint16(1), zeros(24))]
    return [message(14, 0x045e, chcItem(0x0451, uint8(maskDeg)), ...settings)]
  },
  'hc:elev:': (argument) => {
    const maskDeg = integer(argument)
    return maskDeg === undefined ? undefined : [message(14, 0x0451, chcItem(0x0451, uint8(maskDeg)))]
  },
  'hc:pkt:': (argument) => [packet(argument)],
  'hc:rec:params:': (argument) => {
    const params = hexToBytes(argument)
    // Refuses empty parameters as well as unreadable ones.
    return params?.length ? [message(38, 0x0b0a, recordNumber, chcItem(0x0b0a, params))] : undefined
  },
  'hc:tilt:on:': (argument) => {
    const heightM = realField(argument) ?? 0
    if (heightM <= 0) return undefined
    // The argument excludes the phase centre offset, which is added here. Rounding to four
    // decimals removes floating-point residue: 1.8000000000000003 becomes 1.8.
    const upToPhaseCentreM = Math.round((heightM + PHASE_CENTRE_OFFSET_M) * 1e4) / 1e4
    // Adds up to 17 bytes (1 + 4 + 8 + 1 + 3), the same length as the item that switches tilt off.
    const settings = [uint8(1), uint32(7), float64(upToPhaseCentreM), uint8(1), zeros(3)]
    return [message(10, 0x0318, chcItem(0x0318, ...settings)), tiltQuery]
  },
  'hc:ppk:start:': (argument, { gnssTime }) => {
    // Splits at the first colon only: "1.8000:P:1" gives the height "1.8000" and the name "P:1".
    // An empty name doesn't match.
    const [, height, name] = /^([^:]*):(.+)$/s.exec(argument) ?? []
    const antennaHeightM = realField(height)
    if (antennaHeightM === undefined || !gnssTime) return undefined
    // Both markers carry the same time, and if either can't be built neither is sent.
    return [
      buildChcPpkMarkerMessage({ kind: 'name', name }, gnssTime),
      buildChcPpkMarkerMessage({ kind: 'height', antennaHeightM }, gnssTime),
    ]
  },
}

/**
 * The messages of an "hc:" line: the text form in which the app names this family's binary commands. Undefined
 * for an unknown line, a bad argument or a marker before the first position.
 */
export function translateHcCommand(line: string, context: HcCommandContext): ChcMessage[] | undefined {
  // An own-property check keeps a line such as "constructor" from finding something inherited from
  // Object.
  if (Object.hasOwn(fixedCommands, line)) return fixedCommands[line]
  if (line === 'hc:hb') {
    const { heartbeatSession, heartbeatCount } = context
    return [message(11, 0, chcItem(0x0331, uint32(heartbeatSession), uint32(heartbeatCount), zeros(8)))]
  }
  if (line === 'hc:ppk:stop') {
    const end = { kind: 'end', epochs: context.ppkEpochs } as const
    // Without a GNSS time this yields undefined, which the driver reports as a missing position.
    return context.gnssTime && wholeList([buildChcPpkMarkerMessage(end, context.gnssTime)])
  }
  // No name is the beginning of another, so the order of the table doesn't matter; a new entry
  // should keep it that way. "hc:elev:15" leaves "15" as the argument.
  const name = Object.keys(argumentCommands).find((start) => line.startsWith(start))
  return name === undefined ? undefined : wholeList(argumentCommands[name](line.slice(name.length), context))
}

/**
 * A function declaration, so the constants above can call it while the module loads.
 */
function message(commandCode: number, reference: number, ...items: ChcSettingItem[]): ChcMessage {
  return { commandCode, reference, items }
}

function wholeList(messages: (ChcMessage | undefined)[] | undefined): ChcMessage[] | undefined {
  return messages?.every((one) => one !== undefined) ? messages : undefined
}

/** "code:reference:id=bytes;id=bytes", all in hexadecimal: any items, for settings pages. */
function packet(argument: string): ChcMessage | undefined {
  const fields = argument.split(':')
  const code = hexNumber(fields[0], 0xffff)
  const reference = hexNumber(fields[1], 0xffffffff)
  if (fields.length !== 3 || code === undefined || reference === undefined) return undefined
  const items: ChcSettingItem[] = []
  // Empty entries are skipped, so a trailing ";" does no harm. "e:451:451=0f" gives code 14,
  // reference 0x0451 and one item holding the byte 15, the same message as "hc:elev:15".
  for (const entry of fields[2].split(';').filter(Boolean)) {
    const [, idText, value] = /^([^=]*)=(.*)$/.exec(entry) ?? []
    const id = hexNumber(idText, 0xffff)
    const data = value === undefined ? undefined : hexToBytes(value)
    // One bad entry refuses the whole packet instead of sending the rest.
    if (id === undefined || !data) return undefined
    items.push({ id, data })
  }
  return items.length ? message(code, reference, ...items) : undefined
}

function hexNumber(text: string | undefined, largest: number): number | undefined {
  // The pattern checks the whole text because parseInt stops at the first foreign character and
  // would read "31x" as 0x31. A "0x" prefix is refused too.
  const value = text && /^[0-9a-f]+$/i.test(text) ? Number.parseInt(text, 16) : undefined
  return value !== undefined && value <= largest ? value : undefined
}

function integer(text: string): number | undefined {
  const value = integerField(text)
  // The upper bound is the largest value a 16-bit field can hold.
  return value !== undefined && value >= 0 && value <= 0xffff ? value : undefined
}
