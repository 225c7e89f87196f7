import { settingSet } from '../app/settings.ts'
import { readStoredJson } from '../app/storedJson.ts'
import { Notifier } from '../app/valueHolder.ts'
import { activeProject, activeProjectUtmZone } from './activeProject.ts'
import {
  type CoordinateSystemDefinition,
  coordinateSystemDefinitionFromJson,
  coordinateSystemDefinitionToJson,
  defaultCoordinateSystemDefinition,
  utmCoordinateSystemDefinition,
} from './coordinateSystem.ts'

/** To be removed with the project. */
export function coordinateSystemSettingsKey(projectId: string): string {
  return `coordinate_system_${projectId}`
}

/** The coordinate-system definition of the active project. Editors work on a copy and save it. */
export class ProjectCoordinateSystemStore extends Notifier {
  #definition = defaultCoordinateSystemDefinition

  constructor() {
    super()
    activeProject.addListener(() => this.loadProjectCoordinateSystem())
  }

  get definition(): CoordinateSystemDefinition {
    return this.#definition
  }

  /** Reads the stored definition; without one, the project's zone gives it. */
  loadProjectCoordinateSystem(): void {
    const key = coordinateSystemSettingsKey(activeProject.value.id)
    const zone = activeProjectUtmZone()
    this.#definition =
      readStoredJson(key, coordinateSystemDefinitionFromJson) ??
      (zone ? utmCoordinateSystemDefinition(zone) : defaultCoordinateSystemDefinition)
    this.notify()
  }

  /** False when it could not be written. */
  async saveProjectCoordinateSystem(definition: CoordinateSystemDefinition): Promise<boolean> {
    this.#definition = definition
    const key = coordinateSystemSettingsKey(activeProject.value.id)
    const isSaved = await settingSet(key, coordinateSystemDefinitionToJson(definition))
    this.notify()
    return isSaved
  }
}

export const projectCoordinateSystem = new ProjectCoordinateSystemStore()
