import { formatReceiverNumber3 } from '../commandText.ts'
import type { DriverHost } from '../driver.ts'
import { checkedFields, integerField, realField } from '../fields.ts'
import { poleTipPosition } from '../insNavi.ts'
import type { AntennaRecord, InsSolution } from '../records.ts'
import { vor1InsStatus } from '../texts/insStatus.ts'

/** Satellite systems by their names in commands and replies. */
const constellations = ['gps', 'glonass', 'beidou', 'galileo', 'sbas', 'qzss', 'irnss']

/** What the receiver told about itself since the session began. */
export interface Vor1State {
  /** A reply came: it is a rover, since it knows no other work. */
  answered: boolean
  serialNumber: string
  deviceFirmware: string
  gnssFirmware: string
  sensorVersion: string
  rtkStatus: string
  features: string
  imuMake: string
  imuVersion: string
  batteryPercent?: number
  pppSupported?: boolean
  antennaModel: string
  /** In millimetres, as far as they were told. */
  antennaRadiusMm?: number
  antennaHeightMm?: number
  antennaL1OffsetMm?: number
  constellationsOn: Record<string, boolean>
  nmeaIntervalsMs: Record<string, number>
}

export function emptyVor1State(): Vor1State {
  return {
    answered: false,
    serialNumber: '',
    deviceFirmware: '',
    gnssFirmware: '',
    sensorVersion: '',
    rtkStatus: '',
    features: '',
    imuMake: '',
    imuVersion: '',
    antennaModel: '',
    constellationsOn: {},
    nmeaIntervalsMs: { gpgga: 1000 },
  }
}

/** Takes the fields behind a reply's name. */
type ReplyDecoder = (state: Vor1State, fields: string[], host: DriverHost) => void

const knowsNothing: ReplyDecoder = () => {}

/** All names with which the receiver answers; any other "$" line is a sentence. */
const replies: Record<string, ReplyDecoder> = {
  ...Object.fromEntries(
    [
      'Base_SOC',
      'Chain',
      'YQPZ',
      'bt_static',
      'cors_set',
      'get_agnss',
      'get_antijam',
      'get_ionmode',
      'get_laser_close_time',
      'get_mmp',
      'get_psrposbias',
      'get_pvtalg',
      'get_rtk_volume',
      'gnss_reset',
      'hc_apn_config',
      'laser',
      'record',
      'set_INS_AntennaHeight',
      'setAntennaHeight',
      'set_RTK_TIMEOUT',
    ].map((name) => [name, knowsNothing]),
  ),
  ...Object.fromEntries(
    constellations.flatMap((system) => [
      [`get_${system}_on_off`, constellationDecoder(system)],
      [`set_${system}_on_off`, constellationDecoder(system)],
    ]),
  ),
  SYDL: (state, [level], host) => {
    const percent = integerField(level)
    if (percent === undefined) return
    state.batteryPercent = percent
    host.setDeviceStateValue('device_battery_pct', percent)
  },
  GPSver: (state, [version], host) => {
    if (version === undefined) return
    state.deviceFirmware = version
    host.setDeviceStateValue('device_firmware', version)
  },
  gps: (state, [what, version]) => {
    if (what === 'ver' && version !== undefined) state.gnssFirmware = version.replaceAll('"', '')
  },
  get_antenna: decodeAntenna,
  get_features: (state, [features]) => {
    if (features !== undefined) state.features = features
  },
  limit_check: (state, [status, detail]) => {
    if (detail !== undefined) state.rtkStatus = `${status}(${detail})`
  },
  get_INS_infor: (state, [make, version, sensorVersion]) => {
    if (sensorVersion !== undefined)
      Object.assign(state, { imuMake: make, imuVersion: version, sensorVersion })
  },
  get_RTK_TIMEOUT: (_state, [seconds], host) => publishInteger(host, 'device_diff_delay', seconds),
  gnss_cuf: (_state, [degrees], host) => publishInteger(host, 'device_cutoff_angle', degrees),
  hc_get_imei: (state, [answer], host) => {
    const serial = serialNumberOf(answer?.trim() ?? '')
    if (!serial || serial === 'nil') return
    state.serialNumber = serial
    host.setDeviceStateValue('device_serial', serial)
  },
  get_PPP: (state, [support]) => {
    if (support !== undefined) state.pppSupported = support !== 'fail'
  },
  hc_gnss_nmea: decodeNmeaInterval,
}

/** Whether the receiver answers a command of this name. */
export function isAnsweredCommand(name: string): boolean {
  return Object.hasOwn(replies, name)
}

/** Takes a "$" line when it is a reply to a command; false for sentences. */
export function applyVor1Reply(state: Vor1State, line: string, host: DriverHost): boolean {
  const [name] = line.slice(1).split(/[,*]/, 1)
  // The answer to a command that the receiver does not know carries no good checksum.
  const isRejection = name === 'command'
  if (!isRejection && !isAnsweredCommand(name)) return false
  const fields = isRejection ? [] : checkedFields(line)
  if (!fields || !line.includes('*')) return true
  host.setDeviceStateValue('device_last_reply', line)
  host.replyReceived(line)
  if (isRejection) return true
  if (!state.answered) host.setDeviceStateValue('device_work_mode', 'ROVER')
  state.answered = true
  replies[name](state, fields.slice(1), host)
  return true
}

function publishInteger(host: DriverHost, key: string, field: string): void {
  const value = integerField(field)
  if (value !== undefined) host.setDeviceStateValue(key, value)
}

function constellationDecoder(system: string): ReplyDecoder {
  return (state, [answer], host) => {
    const value = integerField(answer)
    if (value === undefined) return
    // BeiDou answers with a number of its own: all but 0 is on.
    state.constellationsOn = { ...state.constellationsOn, [system]: value !== 0 }
    host.setDeviceStateValue('device_constellations', state.constellationsOn)
  }
}

/** Model, radius, height up to the measuring line and from there to the phase centre, in metres. */
function decodeAntenna(state: Vor1State, [model, ...lengths]: string[], host: DriverHost): void {
  if (lengths.length < 3) return
  const [radiusMm, heightMm, l1OffsetMm] = lengths.map((field) => {
    const metres = realField(field)
    return metres === undefined ? undefined : metres * 1000
  })
  state.antennaModel = model
  state.antennaRadiusMm = radiusMm
  state.antennaHeightMm = heightMm
  state.antennaL1OffsetMm = l1OffsetMm
  const texts = [radiusMm, heightMm, l1OffsetMm].map((mm) =>
    mm === undefined ? '' : formatReceiverNumber3(mm),
  )
  host.setDeviceStateValue('device_antenna', [model, ...texts].join(','))
  if (heightMm === undefined || l1OffsetMm === undefined) return
  const antenna: AntennaRecord = { name: model, lowerOffsetMm: heightMm, upperOffsetMm: l1OffsetMm, radiusMm }
  host.setDeviceStateValue('device_antenna_mm', antenna)
}

/** The serial number stands between "Version:" and "-IMEI". */
function serialNumberOf(answer: string): string {
  const version = answer.indexOf('Version:')
  const serial = version < 0 ? answer : answer.slice(version + 'Version:'.length)
  const end = serial.indexOf('-IMEI')
  return end > 0 ? serial.slice(0, end) : serial
}

function decodeNmeaInterval(state: Vor1State, fields: string[], host: DriverHost): void {
  const [what, sentenceField = '', result, secondsField] = fields
  const sentence = sentenceField.trim().toLowerCase()
  const seconds = realField(secondsField)
  if (what !== 'get' || result !== 'ok' || !/^g[a-z]{4}$/.test(sentence)) return
  if (seconds === undefined || seconds < 0) return
  state.nmeaIntervalsMs = { ...state.nmeaIntervalsMs, [sentence]: Math.round(seconds * 1000) }
  host.setDeviceStateValue('device_nmea_rates', state.nmeaIntervalsMs)
}

/** The "$INS.NAVI" tilt sentence; its attitude is in radians already. */
export function parseInsNaviAps(line: string): InsSolution | undefined {
  const fields = checkedFields(line)
  if (fields?.[0] !== 'INS.NAVI' || fields.length < 22) return undefined
  return {
    ...poleTipPosition(fields[2], fields[3], fields[4]),
    pitchRad: realField(fields[8]) ?? 0,
    rollRad: realField(fields[9]) ?? 0,
    status: vor1InsStatus(integerField(fields[20]) ?? 0),
  }
}
