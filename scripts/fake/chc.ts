/*
 * Answers binary CHC messages out of a map of settings, keyed by item id. Bytes from the app are
 * split into messages whose first item tells whether the others are to be read or written: reads
 * look into the map, while writes, corrections apart, change it and are acknowledged. The same map
 * decides what goes out each second, so the app starts a stream by writing its item. Once
 * power-off is written, neither commands nor the passing seconds bring anything more.
 */
import { joinBytes } from '../../src/receiver/protocols/bytes.ts'
import {
  dataView,
  float32,
  float64,
  uint8,
  uint16,
  uint32,
  zeros,
} from '../../src/receiver/protocols/chc/binary.ts'
import { ChcFrameSplitter, type ChcSettingItem } from '../../src/receiver/protocols/chc/frameSplitter.ts'
import {
  buildChcMessage,
  ChcFrameEncoder,
  chcItem,
  isWriteCode,
} from '../../src/receiver/protocols/chc/messages.ts'
import { encodeChcStaticParams } from '../../src/receiver/protocols/chc/staticParams.ts'
import { toBytes } from '../../src/receiver/protocols/lineFramer.ts'
import { placeAt, standardEpoch } from './epoch.ts'
import type { FakeReceiver, Output } from './fakeReceiver.ts'

const COMMAND = 0x0001
const POWER_OFF = 0x0303
const TILT = 0x0318
const SENTENCES = 0x0408
const POSITION = 0x0430
const STATUS = 0x0801
const START_RECORDING = 0x0b03
const STOP_RECORDING = 0x0b04
const RECORDING = 0x0b07
const CORRECTIONS = 0x1504
const WORK_MODE = 0x1505

/**
 * Fills up with zeros to a fixed size, so `value` must not be longer than `size`.
 */
const text = (value: string, size: number) => joinBytes([toBytes(value), zeros(size - value.length)])
/**
 * From 450.05 to 456.05 MHz. The factory frequency is entry 7, 452.85, so it is one of the listed
 * channels.
 */
const channels = Array.from({ length: 16 }, (_, i) => 450.05 + i * 0.4)

/** What it holds from the start, by item. Written items replace it in the same layout. */
const factorySettings: [id: number, data: Uint8Array[]][] = [
  [0x0304, [uint32(1), float32(87), float32(64)]],
  [0x0306, [uint32(71), text('3301234', 24), text('i80', 24)]],
  [0x0307, [text('1.6.52', 20)]],
  [0x0310, ['main', '20240102', 'board 7.1'].flatMap((part) => [uint16(part.length), toBytes(part)])],
  [TILT, [uint8(0), uint32(1), float64(0), zeros(4)]],
  [0x0323, [uint8(6), toBytes('CHCI80'), float64(0.0745), zeros(16)]],
  [0x0703, [float32(channels[7])]],
  [0x0704, [uint32(10)]],
  [0x0709, [uint32(250)]],
  [0x070b, [uint32(9600)]],
  [0x070c, [uint16(1)]],
  [0x0716, [uint8(3)]],
  [0x0717, [uint8(0)]],
  [0x0719, [uint32(channels.length), ...channels.flatMap((mhz) => [float32(mhz), uint8(0)])]],
  [RECORDING, [uint16(0)]],
  [
    0x0b0a,
    [
      encodeChcStaticParams({
        leadByte: 0,
        intervalCode: 9,
        elevationMaskDeg: 10,
        sessionMinutes: 60,
        stationName: 'BASE1',
        antennaHeightM: 1.8,
        tailBytes: zeros(6),
      }),
    ],
  ],
  [WORK_MODE, [uint32(0x10), uint32(8), uint32(1), zeros(28)]],
  [0x1605, [uint8(0), uint16(9999), zeros(2)]],
]

/** A CHC receiver with radio, tilt sensor and static recording. */
export function createReceiver(): FakeReceiver {
  const splitter = new ChcFrameSplitter()
  // Separate from `splitter`, so that bytes given to `describe` never mix with those given to
  // `onCommand`.
  const described = new ChcFrameSplitter()
  const link = new ChcFrameEncoder()
  // Each receiver has its own map. Writes replace entries here and leave `factorySettings` as it
  // is for the next receiver.
  const settings = new Map<number, Uint8Array>(factorySettings.map(([id, data]) => [id, joinBytes(data)]))
  let isOn = true

  function send(...items: ChcSettingItem[]): Output[] {
    return items.length ? [link.encode(buildChcMessage({ commandCode: 0, reference: 0, items })!)] : []
  }

  function answer([command, ...items]: ChcSettingItem[]): Output[] {
    // Without a leading command item of two bytes there is no telling a read from a write, so the
    // message gets no answer.
    if (!isOn || command?.id !== COMMAND || command.data.length !== 2) return []
    const isWrite = isWriteCode(dataView(command.data).getUint16(0))
    return send(...items.flatMap(isWrite ? write : read))
  }

  function write({ id, data }: ChcSettingItem): ChcSettingItem[] {
    // Corrections are neither stored nor acknowledged.
    if (id === CORRECTIONS) return []
    // The check of `isOn` is already past, so this write and the rest of its message are still
    // acknowledged; the next message is not.
    if (id === POWER_OFF) isOn = false
    // Starting and stopping are kept as 1 or 0 under `RECORDING`, where the app reads the state
    // back, not under their own ids.
    if (id === START_RECORDING) settings.set(RECORDING, uint16(1))
    else if (id === STOP_RECORDING) settings.set(RECORDING, uint16(0))
    else settings.set(id, data)
    // Names the written item, followed by zeros for success; `refuse` sends the same item with
    // other values.
    return [chcItem(0x0003, uint16(id), uint16(0), uint32(0))]
  }

  function read({ id }: ChcSettingItem): ChcSettingItem[] {
    if (id === STATUS) {
      // The work mode travels inside the status item, after its own id and length. The factory one
      // has 4 + 4 + 4 + 28 = 40 bytes.
      const workMode = settings.get(WORK_MODE)!
      return [chcItem(STATUS, uint16(1), uint16(WORK_MODE), uint16(workMode.length), workMode)]
    }
    // An item that was never set is left out of the answer.
    const data = settings.get(id)
    return data ? [{ id, data }] : []
  }

  /** Whether a stream that is set by its rate was asked for. */
  function isStreaming(id: number): boolean {
    // Neither stream has a factory setting, so both are silent until written. One byte other than
    // zero starts a stream, and writing only zeros stops it.
    return settings.get(id)?.some((byte) => byte !== 0) ?? false
  }

  return {
    name: 'CHC i-series',
    onCommand: (bytes) =>
      splitter.splitChcStream(bytes).flatMap((part) => ('items' in part ? answer(part.items) : [])),
    // Messages are named by their items: "0x070c".
    describe: (bytes) =>
      described
        .splitChcStream(bytes)
        .flatMap((part) => ('items' in part ? part.items.map(({ id }) => itemName(id)) : []))
        .join(),
    // Takes the list that `describe` gives: "0x0001,0x070c" loses the command item and refuses
    // 0x070c alone.
    refuse: (items) =>
      send(
        ...items
          .split(',')
          .map(Number)
          .filter((id) => id > COMMAND)
          .map((id) => chcItem(0x0003, uint16(id), uint16(1), uint32(5))),
      ),
    everySecond() {
      if (!isOn) return []
      const streams: ChcSettingItem[] = []
      if (isStreaming(POSITION)) streams.push(positionItem())
      // Only the first byte is the switch. `isStreaming` would not do here, since the factory item
      // has a 1 further on and would count as running from the start.
      if (settings.get(TILT)![0] !== 0) streams.push(attitudeItem())
      return [...(isStreaming(SENTENCES) ? standardEpoch() : []), ...send(...streams)]
    },
  }
}

const itemName = (id: number) => `0x${id.toString(16).padStart(4, '0')}`

const GPS_EPOCH_MS = Date.UTC(1980, 0, 6)
const WEEK_S = 604_800

/**
 * GPS time has no leap seconds and so runs 18 s ahead of UTC.
 */
function gpsSeconds(): number {
  return Math.floor((Date.now() - GPS_EPOCH_MS) / 1000) + 18
}

/** RTK fixed, with corrections of one second ago. */
function positionItem(): ChcSettingItem {
  // Read once for both fields, so that week and second agree even at the turn of a week: 604,805
  // gives week 1, second 5.
  const seconds = gpsSeconds()
  const time = [uint32(Math.floor(seconds / WEEK_S)), uint32(seconds % WEEK_S)]
  // 80 bytes in all: the week starts at byte 28, the second at 32 and the age of the corrections
  // at 76.
  return chcItem(POSITION, zeros(24), uint32(11), ...time, zeros(40), uint32(1))
}

/** The pole leans 3 degrees. */
function attitudeItem(): ChcSettingItem {
  const { latDeg, lonDeg, heightM } = placeAt()
  const reals = [latDeg, lonDeg, heightM, 3, 0, 90].map(float64)
  // Shares its id with the tilt setting but not its layout: the six reals start at byte 57, after
  // 1 + 8 + 4 + 4 + 40.
  return chcItem(TILT, uint8(1), float64(gpsSeconds() % WEEK_S), uint32(0), uint32(0), zeros(40), ...reals)
}
