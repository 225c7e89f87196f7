import { cannedRegisters } from './registers.ts'

/** Start of the simulated track; the height is above mean sea level. */
export const startPoint = { latDeg: 35.6997, lonDeg: 51.3381, heightM: 1180 }
/** Height of the geoid above the ellipsoid around the start point. */
export const undulationM = -9.5
/** The base that the simulated corrections come from; the height is above the ellipsoid. */
const basePoint = { latDeg: 35.7152, lonDeg: 51.3191, heightM: 1176.5 }

/** Configuration and counters of the simulated receiver, for one session. Instants are Unix milliseconds. */
export interface SimulatedReceiverState {
  /** Dotted key to value, in the order in which GETALL lists them. */
  registers: Map<string, string>
  /** Correction bytes that the started base has sent. */
  txBytes: number
  /** Correction bytes that the rover has received. */
  rxBytes: number
  baseStartMs?: number
  rawRecordStartMs?: number
  antennaHeightM: number
  /** Tilt sentences come only while it is above 0. The register alone doesn't switch them on, a SET does. */
  sensorRate: number
  /** Since when the solution has been fixed with an antenna height above 0. */
  tiltReadySinceMs?: number
}

/** A receiver that was just switched on. */
export function resetSimulatedReceiverState(): SimulatedReceiverState {
  const registers = new Map(Object.entries(cannedRegisters))
  seedSimulatedPositions(registers)
  return { registers, txBytes: 0, rxBytes: 0, antennaHeightM: 0, sensorRate: 0 }
}

function seedSimulatedPositions(registers: Map<string, string>): void {
  const { latDeg, lonDeg, heightM } = basePoint
  registers.set('GPS.BASE.LAT', latDeg.toFixed(9))
  registers.set('GPS.BASE.LON', lonDeg.toFixed(9))
  registers.set('GPS.BASE.HEIGHT', heightM.toFixed(3))
  registers.set(
    'GPS.BASE.POSITION',
    `REPEAT,${lonDeg.toFixed(16)}|${latDeg.toFixed(16)}|${heightM.toFixed(4)}`,
  )
  registers.set('GPS.POSITION.LAT', startPoint.latDeg.toFixed(9))
  registers.set('GPS.POSITION.LON', startPoint.lonDeg.toFixed(9))
  registers.set('GPS.POSITION.HEIGHT', (startPoint.heightM + undulationM).toFixed(3))
  registers.set('GPS.POSITION.UNDULATION', undulationM.toFixed(3))
}

/** "ROVER", "BASE" or "STATIC". */
export function systemMode(receiver: SimulatedReceiverState): string {
  return (receiver.registers.get('DEVICE.SYS_MODE') ?? 'ROVER').toUpperCase()
}
