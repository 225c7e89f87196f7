import { normaliseWorkMode } from '../receiver/link/workMode.ts'
import type { DatalinkKind } from '../receiver/protocols/capabilities.ts'

/** What a receiver tells of its corrections, and what its driver knows to set. */
export interface RoverReport {
  /** Empty while it has not told. */
  datalink: string
  workMode: string
  /** Its datalink and work mode can be set, so that it reports them. */
  hasRoverSettings: boolean
  /** Those that its driver offers for a rover. */
  datalinks: readonly DatalinkKind[]
}

/** The link to this device is called "BLUETOOTH" or "BLUE", whatever carries it. */
const isThisDevice = (datalink: string) => datalink.trim().toUpperCase().startsWith('BLUE')

/** It takes its corrections another way, or is no rover: it must not be fed. */
export function hasLeftRoverOnPhoneInternet({ datalink, workMode, hasRoverSettings }: RoverReport): boolean {
  if (datalink.trim() !== '' && !isThisDevice(datalink)) return true
  return hasRoverSettings && !['', 'ROVER'].includes(normaliseWorkMode(workMode))
}

/** It may still tell that it is not to be fed. */
export function isUndecided({ datalink, workMode, hasRoverSettings }: RoverReport): boolean {
  return datalink.trim() === '' || (hasRoverSettings && normaliseWorkMode(workMode) === '')
}

/** In the order in which they are stored as numbers. */
const roverDatalinks: DatalinkKind[] = ['phoneInternet', 'deviceInternet', 'internalRadio', 'ppp']

/** How the rover shall get its corrections: as stored, or the first way that its driver offers. */
export function effectiveRoverDatalink(
  datalinks: readonly DatalinkKind[],
  storedDatalink: number,
): DatalinkKind {
  const chosen = roverDatalinks[storedDatalink] ?? 'phoneInternet'
  return datalinks.length === 0 || datalinks.includes(chosen) ? chosen : datalinks[0]
}

/** The user has set the receiver up as a rover that is fed by this device. */
export function isRoverOnPhoneInternet(report: RoverReport, storedDatalink: number): boolean {
  const { datalink, workMode, hasRoverSettings, datalinks } = report
  const reportsNone = datalink.trim() === '' && datalinks.every((kind) => kind === 'phoneInternet')
  if (!isThisDevice(datalink) && !reportsNone) return false
  const chosen = effectiveRoverDatalink(datalinks, storedDatalink)
  return chosen === 'phoneInternet' && (!hasRoverSettings || normaliseWorkMode(workMode) === 'ROVER')
}
