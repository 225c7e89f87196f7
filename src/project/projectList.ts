import type { RecordReader } from '../app/recordReader.ts'
import { RecordStore } from '../app/recordStore.ts'
import { textNow, tr } from '../app/texts.ts'

/** A project of the list; its points lie in a database of its name. Stored as it stands. */
export interface ProjectRecord {
  id: string
  name: string
  /** A label such as "UTM 39N". */
  coordinate_system: string
  geoid_model: string
  time_zone: string
  template: string
  outsourcing: boolean
  seven_param: boolean
  /** The template whose codes the project offers while measuring; empty for none. */
  code_template_id: string
  description: string
  created_at: number
  updated_at: number
}

export const DEFAULT_COORDINATE_SYSTEM = 'UTM 39N'

/** A new record; what is not given takes its default. */
export function newProjectRecord(
  fields: Pick<ProjectRecord, 'id' | 'name'> & Partial<ProjectRecord>,
): ProjectRecord {
  const now = Date.now()
  return {
    coordinate_system: DEFAULT_COORDINATE_SYSTEM,
    geoid_model: '--NONE--',
    time_zone: 'default(UTC & Local)',
    template: 'None',
    outsourcing: false,
    seven_param: false,
    code_template_id: '',
    description: '',
    created_at: now,
    updated_at: now,
    ...fields,
  }
}

export function projectRecordFromJson(json: RecordReader): ProjectRecord {
  const createdAt = json.integer('created_at', Date.now())
  return {
    id: json.text('id'),
    name: json.text('name'),
    coordinate_system: json.text('coordinate_system', 'Geographic (WGS84)'),
    geoid_model: json.text('geoid_model', '--NONE--'),
    time_zone: json.text('time_zone', 'default(UTC & Local)'),
    template: json.text('template', 'None'),
    outsourcing: json.flag('outsourcing', false),
    seven_param: json.flag('seven_param', false),
    code_template_id: json.text('code_template_id'),
    description: json.text('description'),
    created_at: createdAt,
    updated_at: json.integer('updated_at', createdAt),
  }
}

/** All projects and the active one, to which every point, photo and export belongs. */
export const projectList = new RecordStore<ProjectRecord>({
  listKey: 'projects_json',
  activeKey: 'active_project_id',
  decode: projectRecordFromJson,
  upsertActivates: 'when-none',
})

/** The list with a default project when there is none, and an active id that names one of its projects. */
export function withValidActiveProject(
  records: ProjectRecord[],
  activeId: string,
): { records: ProjectRecord[]; activeId: string } {
  if (records.length === 0) {
    return { records: [newProjectRecord({ id: 'default', name: 'default' })], activeId: 'default' }
  }
  return { records, activeId: records.some(({ id }) => id === activeId) ? activeId : records[0].id }
}

/** Answers whether there was no list yet, so that its one project is new. */
export async function loadProjectList(): Promise<boolean> {
  let isNew = false
  await projectList.load((records, activeId) => {
    isNew = records.length === 0
    return withValidActiveProject(records, activeId)
  })
  return isNew
}

export function projectDisplayName(project: ProjectRecord): string {
  return project.name.trim() || textNow(tr('Untitled project', 'پروژه بی‌نام'))
}
