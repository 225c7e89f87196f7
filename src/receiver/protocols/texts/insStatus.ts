import type { InsStatus } from '../records.ts'

/** Meaning of the bits of a tilt status word, the lowest first. */
type BitTexts = [mask: number, text: string][]

const filterBits: BitTexts = [
  [0x1, 'FilterUninitialized'],
  [0x2, 'Ready'],
  [0x4, 'Inaccurate'],
  [0x8, 'TiltReject'],
  [0x10, 'GnssReject'],
]

const dottedBits: BitTexts = [
  ...filterBits,
  [0x20, 'GyroOverRange'],
  [0x40, 'NeedMoving'],
  [0x80, 'GnssLost'],
  [0x100, 'AccelOverRange'],
  [0x200, 'MemsOnly'],
  [0x400, 'MagEnvChanged'],
]

const vor1Bits: BitTexts = [
  ...filterBits,
  [0x20, 'FilterReset'],
  [0x40, 'InstallStage1'],
  [0x80, 'InstallStage2'],
  [0x100, 'InstallStage3'],
  [0x200, 'InstallStage4'],
  [0x400, 'InstallOk'],
  [0x2000, 'ShakeDirection1'],
  [0x4000, 'ShakeDirection2'],
  [0x10000, 'GnssLost'],
  [0x20000, 'FilterInitOk'],
  [0x40000, 'PpsReady'],
  [0x80000, 'SyncReady'],
  [0x100000, 'GnssConnected'],
]

/** Status word of the dotted-key dialect. */
export function dottedInsStatus(word: number): InsStatus {
  return statusOfBits(word, dottedBits)
}

/** Status word of the VOREV VOR1. */
export function vor1InsStatus(word: number): InsStatus {
  return statusOfBits(word, vor1Bits)
}

function statusOfBits(signedWord: number, bits: BitTexts): InsStatus {
  const word = signedWord >>> 0
  const names = bits.filter(([mask]) => word & mask).map(([, text]) => text)
  const is = (...texts: string[]) => texts.some((text) => names.includes(text))
  const tiltRejected = is('TiltReject')
  const needsRtkFix = is('GnssReject', 'GnssLost')
  return {
    word,
    text: `0x${word.toString(16)} (${names.join(' | ')})`,
    initialised: is('Ready') && !is('FilterUninitialized', 'Inaccurate') && !tiltRejected && !needsRtkFix,
    tiltRejected,
    needsRtkFix,
    moving: is('GyroOverRange', 'AccelOverRange'),
  }
}

/**
 * Status word of the flat dialect. Its bits are not known; the receiver gives a pole-tip position only
 * once its filter has converged.
 */
export function undecodedInsStatus(signedWord: number, hasPosition: boolean): InsStatus {
  const word = signedWord >>> 0
  return { word, text: `POLE 0x${word.toString(16)} (bits undecoded)`, initialised: hasPosition }
}

/** Status code of CHC receivers: 0 is ready. */
export function chcInsStatus(signedWord: number): InsStatus {
  const word = signedWord >>> 0
  return { word, text: word === 0 ? 'Ready' : `NotReady(0x${word.toString(16)})`, initialised: word === 0 }
}

/** The four status fields of the "$PSIC,TCM" sentence. */
export interface SicTiltStatus extends InsStatus {
  tiltMeasure: number
  /** 2: initialised. */
  attitudeState: number
  calibrationProgress: number
  errorCode: number
}

export function sicTiltStatus(
  tiltMeasure: number,
  attitudeState: number,
  calibrationProgress: number,
  errorCode: number,
): SicTiltStatus {
  const initialised = attitudeState === 2
  const parts = initialised ? [] : ['AttitudeUninitialized']
  if (tiltMeasure !== 0) parts.push(`TiltMeasure(${tiltMeasure})`)
  if (calibrationProgress !== 0) parts.push(`CalibrationProgress(${calibrationProgress})`)
  if (errorCode !== 0) parts.push(`Error(${errorCode})`)
  return {
    tiltMeasure,
    attitudeState,
    calibrationProgress,
    errorCode,
    text: initialised && errorCode === 0 ? 'Ready' : parts.join(' | '),
    initialised: initialised && errorCode === 0,
    moving: attitudeState <= 0,
  }
}

/** Tilt status of RAYMAND receivers; `compensation` is the member name of the receiver's compensation status. */
export function raymandInsStatus(
  attitudeInitialised: boolean,
  headingInitialised: boolean,
  compensation: string,
): InsStatus {
  const flags = [attitudeInitialised && 'AttitudeInit', headingInitialised && 'HeadingInit', compensation]
  return {
    text: flags.filter(Boolean).join(' | '),
    initialised: attitudeInitialised && compensation === 'IMU_COMPENSATION_STATUS_AVAILABLE',
    tiltRejected: compensation === 'IMU_COMPENSATION_STATUS_ANGLE',
    needsRtkFix: compensation === 'IMU_COMPENSATION_STATUS_NOT_RTK',
  }
}
