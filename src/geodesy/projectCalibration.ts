import { isObject, RecordReader } from '../app/recordReader.ts'
import { settingSet } from '../app/settings.ts'
import { readStoredJson } from '../app/storedJson.ts'
import {
  localizationParametersFromJson,
  readCalibrationPairs,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
} from './siteCalibration.ts'

/** The calibration that a project works with. */
export interface ProjectCalibration {
  pairs: readonly SiteCalibrationPoint[]
  params: SiteCalibrationParams | null
  /** The parameters are in force. */
  apply: boolean
  /** Id of the saved localization that the pairs came from or were saved as. */
  loaded: string | null
  /** Stored pairs that could not be read: they stay in the stored list. */
  unreadablePairs: readonly unknown[]
}

export const noCalibration: ProjectCalibration = {
  pairs: [],
  params: null,
  apply: false,
  loaded: null,
  unreadablePairs: [],
}

/** To be removed with the project. */
export function siteCalibrationSettingsKey(projectId: string): string {
  return `site_calibration_${projectId}`
}

/** Reads as much of the stored calibration as is sound. */
export function readProjectCalibration(projectId: string): ProjectCalibration {
  const calibration = { ...noCalibration }
  readStoredJson(siteCalibrationSettingsKey(projectId), (json) => {
    Object.assign(calibration, readCalibrationPairs(json.pairs))
    if (isObject(json.params)) {
      calibration.params = localizationParametersFromJson(new RecordReader(json.params))
    }
    const reader = new RecordReader(json)
    calibration.apply = reader.flag('apply', false)
    calibration.loaded = reader.text('loaded') || null
  })
  return calibration
}

export function writeProjectCalibration(
  projectId: string,
  { pairs, params, apply, loaded, unreadablePairs }: ProjectCalibration,
): Promise<boolean> {
  const json = { pairs: [...pairs, ...unreadablePairs], params, apply, loaded }
  return settingSet(siteCalibrationSettingsKey(projectId), JSON.stringify(json))
}

/** The parameters in force in any project, for exports and changes of projects that are not open. */
export function loadAppliedCalibrationParams(projectId: string): SiteCalibrationParams | undefined {
  const { apply, params } = readProjectCalibration(projectId)
  return apply && params ? params : undefined
}
