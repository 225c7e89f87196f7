/*
 * Brings the project list in step with the database files at start, then keeps two things
 * following the active project: the id and zone text in `activeProject`, and the survey points in
 * memory. `openId` remembers the project for which points were last loaded, so a list change that
 * keeps the same project loads nothing.
 */
import { engineDebugLog, errorText } from '../app/log.ts'
import { activeProject } from '../geodesy/activeProject.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import { replaceGridSourcedPointsOfActiveProject } from './gridSourcedPoints.ts'
import { loadSurveyPointsFromDatabase } from './pointStore.ts'
import { syncProjectsWithDatabaseFiles } from './projectActions.ts'
import { loadProjectList, projectList } from './projectList.ts'

let openId = ''

/** To be awaited before the first screen: a point can be stored from then on. */
export async function startProjects(): Promise<void> {
  siteCalibrationLibrary.replaceGridPoints = replaceGridSourcedPointsOfActiveProject
  const isFirstStart = await loadProjectList()
  try {
    await syncProjectsWithDatabaseFiles({ isFirstStart })
  } catch (error) {
    // A failed comparison is only logged: the start goes on with the list as it was loaded.
    engineDebugLog(`projects not compared with their databases: ${errorText(error)}`)
  }
  // Set before the listener is added, so its first call for this same project does not load the
  // points again.
  openId = projectList.activeId
  publishActiveProject()
  projectList.addListener(followActiveProject)
  await loadSurveyPointsFromDatabase()
}

function followActiveProject(): void {
  // Comes before the id check, because the zone text can change while the project stays the same.
  publishActiveProject()
  if (projectList.activeId === openId) return
  openId = projectList.activeId
  void loadSurveyPointsFromDatabase()
}

/** Tells the grid conversions below which project counts. */
function publishActiveProject(): void {
  // Without an active project both become '', so the values of the last one do not linger.
  const { id = '', coordinate_system: zoneText = '' } = projectList.active ?? {}
  const known = activeProject.value
  if (known.id !== id || known.zoneText !== zoneText) activeProject.value = { id, zoneText }
}
