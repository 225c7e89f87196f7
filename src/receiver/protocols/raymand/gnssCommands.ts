/*
 * Turns the argument text of GNSS, serial output and base station commands into the input for the
 * receiver's API. The commands parse their arguments first, so a refused value stops them before a
 * configuration is taken up for change. Most then go through one shared helper, which hands the
 * GNSS configuration to a small edit function and returns it as the input. The serial output takes
 * another way on one model, where it is an entry in the list of output streams. A result of
 * undefined means that there is nothing to change.
 */
import { clearField, create } from '@bufbuild/protobuf'
import type { ApiInputInit } from './apiInput.ts'
import { flag, given, integer, keyValues, oneOf, real, refuse } from './commandArguments.ts'
import { configToChange, currentConfig, reported } from './configs.ts'
import { isSerialPort } from './links.ts'
import { IRO_G3B } from './model.ts'
import {
  CoordsSchema,
  DiffSource,
  type GnssConfig,
  GnssConfigSchema,
  GnssMode,
  GnssOutputPortConfigSchema,
  GnssTrackingConfigSchema,
  OutputStreamSchema,
  OutputStreamType,
  RtcmGen,
} from './raymand_pb.ts'
import type { RaymandState } from './state.ts'
import { constellationCodes } from './status.ts'

/** Correction ages in seconds that the satellite services need, and what is usual without them. */
const LBAND_AGE_S = 650
/**
 * Also the threshold in setDiffSource: a correction age from here up is taken as a leftover of a
 * satellite service.
 */
const SBAS_AGE_S = 600
const USUAL_AGE_S = 30

/**
 * The edit works in place on the object from configToChange, and the same object is returned, so
 * fields that the edit leaves alone keep their values. The reported configuration is asked for
 * first and its value dropped here; keep that call ahead of configToChange.
 */
function changeGnss(state: RaymandState, edit: (config: GnssConfig) => void): ApiInputInit {
  reported(state.configs.gnssConfig)
  const gnssConfig = configToChange(state, 'gnssConfig')
  edit(gnssConfig)
  return { gnssConfig }
}

/**
 * The tracking part may be absent from the configuration. A new one is attached before it is
 * returned, so what callers assign to it ends up in the configuration.
 */
function trackingOf(config: GnssConfig) {
  config.tracking ??= create(GnssTrackingConfigSchema)
  return config.tracking
}

/**
 * Same pattern as trackingOf: an existing port is reused, and a missing one is created and
 * attached.
 */
function outputPortOf(config: GnssConfig) {
  config.outputPort ??= create(GnssOutputPortConfigSchema)
  return config.outputPort
}

export function setCutoff(state: RaymandState, args: string): ApiInputInit {
  const angle = integer(args, 0, 90)
  return changeGnss(state, (config) => {
    trackingOf(config).cutOffAngle = angle
  })
}

/**
 * Has a lower limit only. A later setDiffSource may replace the age set here.
 */
export function setCorrectionAge(state: RaymandState, args: string): ApiInputInit {
  const seconds = integer(args, 1)
  return changeGnss(state, (config) => {
    trackingOf(config).maxDiffAge = seconds
  })
}

/**
 * Changes the mode alone; startBase sets it together with the base's position and identity.
 */
export function setGnssMode(state: RaymandState, args: string): ApiInputInit {
  const mode = oneOf(args, { rover: GnssMode.ROVER, base: GnssMode.BASE })
  return changeGnss(state, (config) => {
    config.gnssMode = mode
  })
}

/** Switches the listed systems off and all others on. Single signals stay off unless their system comes on. */
export function setConstellations(state: RaymandState, args: string): ApiInputInit {
  // Splitting an empty text would give one empty code, which the next check would refuse, so
  // "nothing off" is handled apart.
  const off = args === '' ? [] : args.split(',')
  if (off.some((code) => !constellationCodes.includes(code))) refuse()
  return changeGnss(state, (config) => {
    const tracking = trackingOf(config)
    const before = tracking.excludeSignals
    // Only systems that were off and are no longer listed count as coming on. A system that was on
    // all along keeps its single signals switched off.
    const switchedOn = constellationCodes.filter((code) => before.includes(code) && !off.includes(code))
    // Drops all whole-system codes, and the single signals of systems that come on. With codes A
    // and B, exclusions A, A1 and B2 and the argument B, A comes on, so A and A1 go, B2 stays and
    // the new list is B2, B.
    const signals = before.filter(
      (entry) => !constellationCodes.includes(entry) && !switchedOn.some((code) => entry.startsWith(code)),
    )
    tracking.excludeSignals = [...signals, ...off]
  })
}

export function setDiffSource(state: RaymandState, args: string): ApiInputInit {
  const source = oneOf(args, {
    auto: DiffSource.AUTO,
    lband: DiffSource.LBAND,
    sbas: DiffSource.SBAS,
    b2bppp: DiffSource.B2BPPP,
  })
  return changeGnss(state, (config) => {
    const tracking = trackingOf(config)
    tracking.preferredDiffSource = source
    // The age follows the source, as the satellite services need older corrections to be accepted.
    // Going to auto or b2bppp, an age of 45 stays, while 600 or 650 falls back to 30.
    if (source === DiffSource.LBAND) tracking.maxDiffAge = LBAND_AGE_S
    else if (source === DiffSource.SBAS) {
      tracking.maxDiffAge = SBAS_AGE_S
      // An exclusion of the geostationary satellites, whole or by signal, would keep out the very
      // ones that SBAS corrections come from.
      tracking.excludeSignals = tracking.excludeSignals.filter((entry) => !entry.startsWith('GEO'))
    } else if (tracking.maxDiffAge >= SBAS_AGE_S) tracking.maxDiffAge = USUAL_AGE_S
  })
}

export function setObservationRate(state: RaymandState, args: string): ApiInputInit | undefined {
  const hertz = integer(args, 1)
  const known = [reported(state.configs.gnssConfig), currentConfig(state, 'gnssConfig')]
  // Both configurations must already hold the rate for the command to be skipped. With 1 reported,
  // 5 current and 5 asked for, the change is still sent; a missing current configuration also
  // counts as different.
  if (known.every((config) => config?.rawObservationFrequency === hertz)) return undefined
  return changeGnss(state, (config) => {
    config.rawObservationFrequency = hertz
  })
}

/**
 * The keys are the texts accepted as arguments, the values the numbers that are sent. Shared by
 * setSerialOutput and startBase.
 */
const bauds = { 19200: 19200, 38400: 38400, 57600: 57600, 115200: 115200, 230400: 230400 }
const intervalsS = [0, 0.2, 0.5, 1, 2, 5]

/** "off", or the baud rate followed by the sentences' intervals and the corrections' switch. */
export function setSerialOutput(state: RaymandState, args: string): ApiInputInit | undefined {
  // Undefined stands for "off" from here on. The arguments are parsed before the model is looked
  // at, so both ways accept the same ones.
  const output = args === 'off' ? undefined : serialOutput(args)
  if (state.modelName === IRO_G3B) return changeSerialStream(state, output)
  return changeGnss(state, (config) => {
    // Writes all six values over an existing port. For "off" the whole port is removed, which
    // serialPortOutput later reads as switched off.
    if (output) Object.assign(outputPortOf(config), output)
    else clearField(config, GnssConfigSchema.field.outputPort)
  })
}

/**
 * The names are those of the receiver's own fields, because the object is copied over a port as it
 * is. Rates are intervals in seconds.
 */
type SerialOutput = Record<'baudrate' | 'ggaRate' | 'zdaRate' | 'rmcRate' | 'gstRate', number> & {
  rtcm3: boolean
}

function serialOutput(args: string): SerialOutput {
  // The baud rate has no key and must come first; the rest is joined again for the key parser.
  const [baud, ...list] = args.split(',')
  const values = keyValues(list.join(), ['gga', 'zda', 'rmc', 'gst', 'rtcm'])
  // A sentence that is not named gets interval 0. Others must match the list exactly: 0.5 passes,
  // 0.3 is refused and not rounded.
  const interval = (text = '0') => {
    const seconds = real(text)
    return intervalsS.includes(seconds) ? seconds : refuse()
  }
  // Corrections are sent unless their switch says otherwise, in contrast to the sentences, which
  // stay at 0 until named.
  return {
    baudrate: oneOf(baud, bauds),
    ggaRate: interval(values.gga),
    zdaRate: interval(values.zda),
    rmcRate: interval(values.rmc),
    gstRate: interval(values.gst),
    rtcm3: given(values.rtcm, flag) ?? true,
  }
}

function changeSerialStream(state: RaymandState, output: SerialOutput | undefined): ApiInputInit | undefined {
  // Switching off a port that has no stream, or whose streams are not known, needs no message and
  // must not create one.
  if (!output && !currentConfig(state, 'outputStreamsConfig')?.outputStreams.some(isSerialPort))
    return undefined
  const outputStreamsConfig = configToChange(state, 'outputStreamsConfig')
  const { outputStreams } = outputStreamsConfig
  let stream = outputStreams.find(isSerialPort)
  if (!stream) {
    stream = create(OutputStreamSchema)
    // The list holds the same object that is filled in below, so adding it before it has a type
    // and an address is fine.
    outputStreams.push(stream)
  }
  // Switching off clears this flag only; address, intervals and corrections remain in the stream.
  stream.enabled = output !== undefined
  if (output) {
    // A stream has no field for the baud rate: 115200 becomes the address "A:115200", the form
    // that isSerialPort looks for. The remaining rates carry over under their own names.
    const { baudrate, rtcm3, ...rates } = output
    Object.assign(stream, rates, {
      outputType: OutputStreamType.SERIAL,
      addr: `A:${baudrate}`,
      rawRate: 0,
      rtcm3Ids: rtcm3 ? ALL_RTCM3 : [],
    })
  }
  return { outputStreamsConfig }
}

/** The list of messages that stands for all of them. */
export const ALL_RTCM3 = [-1]

export function startBase(state: RaymandState, args: string): ApiInputInit {
  const values = keyValues(args, ['name', 'id', 'lat', 'lon', 'alt', 'rtcmgen', 'outbaud', 'outport'])
  const baseId = given(values.id, (text) => integer(text, 0, 4095))
  const latitude = given(values.lat, (text) => real(text, -90, 90))
  const longitude = given(values.lon, (text) => real(text, -180, 180))
  const height = given(values.alt, real)
  // Counts the parts against undefined and not by truth, so a latitude or longitude of 0 is a real
  // value.
  const positionParts = [latitude, longitude, height].filter((part) => part !== undefined).length
  // A position is taken whole or not at all; one or two of the three parts are refused.
  if (positionParts === 1 || positionParts === 2) refuse()
  const rtcmGen = given(values.rtcmgen, (text) =>
    oneOf(text, { 1: RtcmGen.RTCM3_GPS, 2: RtcmGen.RTCM3_GPS_GLO, 3: RtcmGen.RTCM3_FULL_GNSS }),
  )
  const baudrate = given(values.outbaud, (text) => oneOf(text, bauds))
  const closePort = given(values.outport, (text) => oneOf(text, { off: true }))
  // Closing the port and giving it a baud rate contradict each other. With neither, the port stays
  // as it is.
  if (closePort && baudrate) refuse()
  return changeGnss(state, (config) => {
    // Mode and reference position are written every time, the other values only when given. The
    // checks against undefined let a baseId of 0 through.
    config.gnssMode = GnssMode.BASE
    if (values.name !== undefined) config.baseName = values.name
    if (baseId !== undefined) config.baseId = baseId
    if (rtcmGen !== undefined) config.rtcmGen = rtcmGen
    // Without a position the receiver takes its own, not the one of the last place.
    config.referenceCoords = positionParts ? create(CoordsSchema, { latitude, longitude, height }) : undefined
    if (closePort) clearField(config, GnssConfigSchema.field.outputPort)
    if (baudrate) {
      // The port of a base carries corrections alone, so intervals left from earlier rover use are
      // set to 0.
      Object.assign(outputPortOf(config), {
        baudrate,
        ggaRate: 0,
        zdaRate: 0,
        rmcRate: 0,
        gstRate: 0,
        rtcm3: true,
      })
    }
  })
}
