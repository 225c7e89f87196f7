import { localDateTimeText } from '../app/dates.ts'
import { newTimestampId } from '../app/ids.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { RecordStore } from '../app/recordStore.ts'
import { Notifier } from '../app/valueHolder.ts'
import { activeProject } from './activeProject.ts'
import { type ControlPointsFile, readControlPointsCsv } from './controlPointsCsv.ts'
import {
  noCalibration,
  type ProjectCalibration,
  readProjectCalibration,
  writeProjectCalibration,
} from './projectCalibration.ts'
import {
  type LocalizationFile,
  readLocalizationFile,
  type SavedLocalization,
  savedLocalizationFromJson,
  savedLocalizationToJson,
} from './savedLocalization.ts'
import type { SiteCalibrationParams, SiteCalibrationPoint } from './siteCalibration.ts'
import { computeCalibrationResiduals } from './siteCalibrationFit.ts'

/**
 * The site calibration of the active project, and the localizations saved for all projects. What changes it
 * answers whether the change is on the disk.
 */
export class SiteCalibrationLibrary extends Notifier {
  #projectId = ''
  #working = noCalibration
  readonly #saved = new RecordStore<SavedLocalization>({
    listKey: 'site_calibration_library',
    decode: savedLocalizationFromJson,
    encode: savedLocalizationToJson,
    upsertActivates: 'when-asked',
  })
  #savedIsRead: Promise<void> | undefined

  /**
   * Places the points again that were entered as grid coordinates, and answers how many. The point store sets
   * it at start-up; it runs after each change of the calibration in force.
   */
  replaceGridPoints: (() => Promise<number>) | undefined
  /** How many points the last change placed again; undefined when that failed and they lie where they were. */
  replacedPointCount: number | undefined = 0

  constructor() {
    super()
    this.#saved.addListener(() => this.notify())
    activeProject.addListener(() => {
      if (activeProject.value.id !== this.#projectId) this.loadSiteCalibration()
    })
  }

  /** Reads the active project's calibration, as at start-up and after a restored backup. */
  loadSiteCalibration(): void {
    this.#projectId = activeProject.value.id
    this.#working = readProjectCalibration(this.#projectId)
    void this.#readSaved()
    this.notify()
  }

  get workingSetPoints(): readonly SiteCalibrationPoint[] {
    return this.#working.pairs
  }

  /** The parameters last calculated or loaded, in force or not. */
  get params(): SiteCalibrationParams | undefined {
    return this.#working.params ?? undefined
  }

  get isApplied(): boolean {
    return this.#working.apply
  }

  /** The parameters in force. */
  get appliedParams(): SiteCalibrationParams | undefined {
    return this.isApplied ? this.params : undefined
  }

  /** Newest first. */
  get savedLocalizations(): readonly SavedLocalization[] {
    return this.#saved.records
  }

  /** The saved localization that the working set came from. */
  get loadedSavedLocalization(): SavedLocalization | undefined {
    return this.#saved.find(this.#working.loaded ?? '')
  }

  /** Replaces the point of this id, or adds it at the end. */
  upsertWorkingPoint(point: SiteCalibrationPoint): Promise<boolean> {
    const { pairs } = this.#working
    const index = pairs.findIndex(({ id }) => id === point.id)
    return this.#change({ pairs: index < 0 ? [...pairs, point] : pairs.with(index, point) })
  }

  removeWorkingPoint(pointId: string): Promise<boolean> {
    return this.#change({ pairs: this.#working.pairs.filter(({ id }) => id !== pointId) })
  }

  clearWorkingPoints(): Promise<boolean> {
    return this.#change({ pairs: [], unreadablePairs: [] })
  }

  setCalculatedCalibration(params: SiteCalibrationParams): Promise<boolean> {
    return this.#change({ params, loaded: null })
  }

  /** Puts the parameters in force or out of it; without parameters nothing changes. */
  setCalibrationApplied(apply: boolean): Promise<boolean> {
    return this.#change(this.#working.params ? { apply } : {})
  }

  unloadSiteCalibration(): Promise<boolean> {
    return this.#change({ apply: false, loaded: null })
  }

  clearSiteCalibration(): Promise<boolean> {
    return this.#change(noCalibration)
  }

  applySavedSiteCalibration({ id, pairs, params }: SavedLocalization): Promise<boolean> {
    return this.#change({ pairs, params, apply: true, loaded: id, unreadablePairs: [] })
  }

  /** Saves the working set with its parameters for all projects; undefined when nothing was calculated yet. */
  async saveSiteCalibrationAs(name: string): Promise<SavedLocalization | undefined> {
    const { pairs, params } = this.#working
    if (!params) return undefined
    const { hrms = null, vrms = null } = computeCalibrationResiduals(params, pairs)
    const saved_at = localDateTimeText(new Date())
    const fit = { pairs, params, hrms, vrms, unreadablePairs: [] }
    const entry = { id: newTimestampId(), name: name.trim(), saved_at, ...fit }
    await this.#readSaved()
    await this.#saved.replaceAll([entry, ...this.#saved.records])
    await this.#change({ loaded: entry.id })
    return entry
  }

  /** The working set stays as it is, also when it came from this one. */
  async deleteSavedSiteCalibration(id: string): Promise<boolean> {
    await this.#readSaved()
    if (this.#working.loaded === id) await this.#change({ loaded: null })
    return this.#saved.delete(id)
  }

  async renameSavedLocalization(id: string, name: string): Promise<boolean> {
    await this.#readSaved()
    const entry = this.#saved.find(id)
    return entry !== undefined && this.#saved.upsert({ ...entry, name: name.trim() })
  }

  /** Adds the sound entries of an exchange file; undefined when the text is no such file. */
  async importLocalizationLibrary(text: string): Promise<LocalizationFile | undefined> {
    const file = readLocalizationFile(text)
    if (file && file.entries.length > 0) {
      await this.#readSaved()
      await this.#saved.replaceAll([...file.entries.toReversed(), ...this.#saved.records])
    }
    return file
  }

  /** Adds the sound points of a CSV file to the working set. */
  async importControlPointsCsv(text: string): Promise<ControlPointsFile> {
    const file = readControlPointsCsv(text)
    if (file.points.length > 0) await this.#change({ pairs: [...this.#working.pairs, ...file.points] })
    return file
  }

  /** Once for each run of the app, and before the first change, which would else overwrite the list. */
  #readSaved(): Promise<void> {
    this.#savedIsRead ??= this.#saved.load()
    return this.#savedIsRead
  }

  async #change(change: Partial<ProjectCalibration>): Promise<boolean> {
    const before = JSON.stringify(this.appliedParams)
    this.#working = { ...this.#working, ...change }
    const isSaved = await writeProjectCalibration(this.#projectId, this.#working)
    this.replacedPointCount = 0
    if (this.replaceGridPoints && JSON.stringify(this.appliedParams) !== before) {
      try {
        this.replacedPointCount = await this.replaceGridPoints()
      } catch (error) {
        this.replacedPointCount = undefined
        engineDebugLog(`localization: re-placing grid points failed: ${errorText(error)}`)
      }
    }
    this.notify()
    return isSaved
  }
}

export const siteCalibrationLibrary = new SiteCalibrationLibrary()
