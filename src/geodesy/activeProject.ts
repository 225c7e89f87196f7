import { ValueHolder } from '../app/valueHolder.ts'
import { parseUtmZoneText, type UtmDefinition } from './utm.ts'

export interface ActiveProject {
  /** Empty while no project is open. */
  id: string
  /** The project's coordinate system, such as "UTM 39N"; other texts name no zone. */
  zoneText: string
}

/** The project in whose grid everything is shown; the project list sets it at start-up and on each change. */
export const activeProject = new ValueHolder<ActiveProject>({ id: '', zoneText: '' })

/**
 * The project's zone, for what is called UTM also under a site calibration (typed, imported and exported UTM
 * values) and for scale factors. Undefined when the project names none.
 */
export function activeProjectUtmZone(): UtmDefinition | undefined {
  return parseUtmZoneText(activeProject.value.zoneText)
}
