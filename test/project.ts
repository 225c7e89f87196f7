import { callEngine } from '../src/platform/engine.ts'
import { loadSurveyPointsFromDatabase } from '../src/project/pointStore.ts'
import { loadProjectList } from '../src/project/projectList.ts'
import { startTestEngine, type TestEngine } from './engine.ts'

/** An engine with the project "default", which is the active one and has no points. */
export async function startTestProject(): Promise<TestEngine> {
  const running = await startTestEngine()
  await loadProjectList()
  await createDefaultProject()
  await loadSurveyPointsFromDatabase()
  return running
}

export function createDefaultProject(): Promise<unknown> {
  return callEngine('projects', 'create', { name: 'default', utm: 'UTM39', srid: 32639 })
}
