/*
 * Turns a simulated epoch into the text lines a receiver would send. The standard sentences need
 * the epoch alone, while tilt and reference station also read the receiver's registers and
 * settings. Nothing here changes state, so the caller must have updated the receiver for the epoch
 * beforehand. Values that don't apply leave empty fields or zeros inside a sentence, or drop the
 * whole line, depending on the sentence.
 */
import { radians } from '../../../geodesy/coordinates.ts'
import { crc8Hex, nmeaChecksum, wrapNmeaSentence } from '../../protocols/checksums.ts'
import { realField } from '../../protocols/fields.ts'
import {
  METRES_PER_SECOND_IN_KNOT,
  nmeaDateFields,
  nmeaPositionFields,
  nmeaTimeField,
} from '../../protocols/nmeaFields.ts'
import type { GnssTalker } from '../../protocols/records.ts'
import { type SimulatedReceiverState, undulationM } from './receiverState.ts'
import {
  type DemoSolution,
  degreesPerMetre,
  isTiltAligned,
  isTracked,
  type SimulatedEpoch,
  type SimulatedSatellite,
  usesCorrections,
} from './simulation.ts'

/**
 * The numbers don't rise with precision: fixed is 4 and float is 5.
 */
const ggaQuality: Record<DemoSolution, number> = { none: 0, single: 1, float: 5, fixed: 4 }
const rmcMode: Record<DemoSolution, string> = { none: 'N', single: 'A', float: 'D', fixed: 'D' }

/**
 * The constellations in sentence order, with their system id in GSA, their signal id in GSV, and what "@GESNR"
 * adds to their satellite numbers: that sentence names no constellation.
 */
const constellations: { talker: GnssTalker; systemId: number; signalId: number; snrNumberOffset: number }[] =
  [
    { talker: 'GP', systemId: 1, signalId: 1, snrNumberOffset: 0 },
    { talker: 'GL', systemId: 2, signalId: 1, snrNumberOffset: 0 },
    { talker: 'GA', systemId: 3, signalId: 7, snrNumberOffset: 160 },
    { talker: 'GB', systemId: 4, signalId: 1, snrNumberOffset: 200 },
  ]

/** The standard sentences of an epoch. */
export function buildDemoNmeaLines(epoch: SimulatedEpoch): string[] {
  // Without a solution no satellite counts as used, though GSV still lists them all.
  const used = epoch.solution === 'none' ? [] : epoch.satellites.filter(isTracked)
  return [
    ggaBody(epoch, used.length),
    ...gsaBodies(epoch, used),
    ...gsvBodies(epoch.satellites),
    gstBody(epoch),
    rmcBody(epoch),
    zdaBody(epoch),
  ].map(wrapNmeaSentence)
}

/** The receiver family's own sentences of an epoch: tilt, reference station and signal strengths. */
export function buildDemoProprietaryLines(receiver: SimulatedReceiverState, epoch: SimulatedEpoch): string[] {
  // The tilt line is missing while the sensor isn't ready, the reference line without corrections;
  // the strengths always come, and last.
  return [
    buildInsLine(receiver, epoch),
    usesCorrections(epoch.solution) ? refStationLine(receiver) : undefined,
    snrLine(epoch.satellites),
  ].filter((line) => line !== undefined)
}

function ggaBody(epoch: SimulatedEpoch, usedCount: number): string {
  const hasFix = epoch.solution !== 'none'
  // Age and station number of the corrections are filled only for float and fixed.
  const corrected = usesCorrections(epoch.solution)
  return [
    'GPGGA',
    nmeaTimeField(epoch.timeMs),
    ...positionFields(epoch),
    ggaQuality[epoch.solution],
    twoDigits(usedCount),
    hasFix ? epoch.hdop.toFixed(2) : '',
    hasFix ? epoch.heightM.toFixed(3) : '',
    'M',
    hasFix ? undulationM.toFixed(3) : '',
    'M',
    corrected ? '1.0' : '',
    corrected ? '9999' : '',
  ].join(',')
}

function gsaBodies(epoch: SimulatedEpoch, used: SimulatedSatellite[]): string[] {
  const hasFix = epoch.solution !== 'none'
  const dops = [epoch.pdop, epoch.hdop, epoch.vdop].map((dop) => dop.toFixed(2))
  return constellations.flatMap(({ talker, systemId }) => {
    const numbers = used.filter((satellite) => satellite.talker === talker).map(({ prn }) => prn)
    // With a fix, a constellation without used satellites gets no sentence. Without one, all four
    // get theirs, with mode 1 and no numbers.
    if (hasFix && numbers.length === 0) return []
    // The sentence has exactly twelve places: missing satellites leave empty fields, and any
    // beyond the twelfth aren't listed.
    const numberFields = Array.from({ length: 12 }, (_, i) => numbers[i] ?? '')
    return ['GNGSA', 'A', hasFix ? 3 : 1, ...numberFields, ...dops, systemId].join(',')
  })
}

/** Four satellites in each message. */
function gsvBodies(satellites: SimulatedSatellite[]): string[] {
  return constellations.flatMap(({ talker, signalId }) => {
    // A strength of 0 leaves its field empty, while the satellite keeps its place and counts in
    // the total.
    const blocks = satellites
      .filter((satellite) => satellite.talker === talker)
      .map(({ prn, elevationDeg, azimuthDeg, snr }) =>
        [prn, twoDigits(elevationDeg), String(azimuthDeg).padStart(3, '0'), snr ? twoDigits(snr) : ''].join(
          ',',
        ),
      )
    // Five satellites need two messages, the second holding a single block without padding. No
    // satellites give no message.
    const messageCount = Math.ceil(blocks.length / 4)
    return Array.from({ length: messageCount }, (_, i) =>
      [
        `${talker}GSV`,
        messageCount,
        i + 1,
        twoDigits(blocks.length),
        ...blocks.slice(4 * i, 4 * i + 4),
        signalId,
      ].join(','),
    )
  })
}

function gstBody(epoch: SimulatedEpoch): string {
  const { hrmsM, vrmsM, courseDeg } = epoch
  // The horizontal error is split evenly over latitude and longitude, so that their squares add up
  // to its square. With 0.020 m the fields are 0.020, 0.022, 0.018 and 0.014.
  const [rms, major, minor, axis, vertical] = [
    hrmsM,
    1.1 * hrmsM,
    0.9 * hrmsM,
    hrmsM / Math.SQRT2,
    vrmsM,
  ].map((value) => value.toFixed(3))
  return [
    'GPGST',
    nmeaTimeField(epoch.timeMs),
    rms,
    major,
    minor,
    courseDeg.toFixed(1),
    axis,
    axis,
    vertical,
  ].join(',')
}

function rmcBody(epoch: SimulatedEpoch): string {
  const { day, month, year } = nmeaDateFields(epoch.timeMs)
  // Used twice: as the validity near the start and again as the last field.
  const status = epoch.solution === 'none' ? 'V' : 'A'
  // Speed goes out in knots, so 0.45 m/s becomes 0.875. The two empty fields are the magnetic
  // variation.
  return [
    'GPRMC',
    nmeaTimeField(epoch.timeMs),
    status,
    ...positionFields(epoch),
    (epoch.speedMps / METRES_PER_SECOND_IN_KNOT).toFixed(3),
    epoch.courseDeg.toFixed(2),
    day + month + year.slice(2),
    '',
    '',
    rmcMode[epoch.solution],
    status,
  ].join(',')
}

function zdaBody(epoch: SimulatedEpoch): string {
  const { day, month, year } = nmeaDateFields(epoch.timeMs)
  // The final zeros are the hours and minutes of the local zone, so the time is UTC.
  return ['GPZDA', nmeaTimeField(epoch.timeMs), day, month, year, '00', '00'].join(',')
}

/** Signal strengths of three frequencies for each satellite. */
function snrLine(satellites: SimulatedSatellite[]): string {
  const fields = satellites.flatMap(({ talker, prn, snr }) => {
    // Each talker must be in `constellations`; one that isn't would throw here.
    const offset = constellations.find((constellation) => constellation.talker === talker)!.snrNumberOffset
    // The other two frequencies are derived as 5 and 3 lower, but not below 0: 40 gives 35 and 37,
    // and 4 gives 0 and 1.
    return [prn + offset, snr, Math.max(snr - 5, 0), Math.max(snr - 3, 0)]
  })
  return wrapProprietary(['GESNR', satellites.length, ...fields].join(','))
}

/** None while a base register holds no number. */
function refStationLine({ registers }: SimulatedReceiverState): string | undefined {
  const latDeg = realField(registers.get('GPS.BASE.LAT'))
  const lonDeg = realField(registers.get('GPS.BASE.LON'))
  const heightM = realField(registers.get('GPS.BASE.HEIGHT'))
  if (latDeg === undefined || lonDeg === undefined || heightM === undefined) return undefined
  // Ends with the same station number as GGA carries.
  return wrapProprietary(
    ['GEREF', latDeg.toFixed(10), lonDeg.toFixed(10), heightM.toFixed(4), 9999].join(','),
  )
}

function wrapProprietary(body: string): string {
  // This checksum leaves out the "@", unlike the CRC-8 of the tilt line and the command answers.
  return `@${body}*${nmeaChecksum(body)}`
}

/**
 * Tilt and the position of the pole tip, which circles around the receiver; none while the sensor is off or has
 * nothing to begin with. Zeros until the tilt filter is aligned.
 */
export function buildInsLine(receiver: SimulatedReceiverState, epoch: SimulatedEpoch): string | undefined {
  // `tiltReadySinceMs` is also undefined without a fixed solution or an antenna height, so all
  // three conditions must hold.
  if (receiver.sensorRate <= 0 || receiver.tiltReadySinceMs === undefined) return undefined
  const t = epoch.elapsedMs / 1000
  const aligned = isTiltAligned(receiver, epoch.timeMs)
  // Swings between 4 and 8 degrees with a period of about 44 s.
  const tiltDeg = 6 + 2 * Math.sin(t / 7)
  // A full circle takes about 33 s.
  const azimuthDeg = (11 * t) % 360
  const azimuth = radians(azimuthDeg)
  const poleM = phaseCentreHeightM(receiver)
  // How far the tip lies sideways from the receiver: a pole of 2.0793 m tilted by 6 degrees gives
  // about 0.217 m.
  const leverM = poleM * Math.sin(radians(tiltDeg))
  // North and east shares of the lever become degrees, the east one divided by the cosine of the
  // latitude. The height changes from sea level to ellipsoid before the pole's vertical part is
  // taken off.
  const tip = [
    epoch.latDeg + leverM * Math.cos(azimuth) * degreesPerMetre,
    epoch.lonDeg + (leverM * Math.sin(azimuth) * degreesPerMetre) / Math.cos(radians(epoch.latDeg)),
    epoch.heightM + undulationM - poleM * Math.cos(radians(tiltDeg)),
  ]
  // Splits the tilt along the azimuth, so at azimuth 0 it is all pitch and at 90 all roll.
  const pitchRollHeading = [tiltDeg * Math.cos(azimuth), tiltDeg * Math.sin(azimuth), azimuthDeg]
  const zero = '0.000000'
  // There are 22 fields whether aligned or not, so the status stays at index 20 and tells whether
  // the zeros before it are real values.
  const text = [
    '@GEINS',
    nmeaTimeField(epoch.timeMs),
    ...tip.map((value) => (aligned ? value : 0).toFixed(9)),
    ...Array<string>(3).fill(zero),
    ...pitchRollHeading.map((value) => (aligned ? value : 0).toFixed(6)),
    ...Array<string>(9).fill(zero),
    aligned ? 2 : 1025,
    '0.069800',
  ].join(',')
  return `${text}*${crc8Hex(text)}`
}

/** Along the pole from its tip up to the phase centre. The antenna's own offsets come in tenths of a millimetre. */
function phaseCentreHeightM({ antennaHeightM, registers }: SimulatedReceiverState): number {
  // A register that is missing or holds no number counts as 0. Offsets of 416 and 377 add 0.0793
  // m, which makes 2.0793 m with an antenna height of 2 m.
  const [lower, upper] = ['ANTENNA.H', 'ANTENNA.HL1'].map((key) => realField(registers.get(key)) ?? 0)
  return antennaHeightM + (lower + upper) / 10_000
}

function twoDigits(value: number): string {
  // Pads but doesn't cut: 7 becomes "07", and 100 keeps three digits.
  return String(value).padStart(2, '0')
}

/** Four empty fields without a position. */
function positionFields({ solution, latDeg, lonDeg }: SimulatedEpoch): string[] {
  // The empty fields keep the ones behind them at their usual index.
  return solution === 'none' ? ['', '', '', ''] : nmeaPositionFields(latDeg, lonDeg)
}
