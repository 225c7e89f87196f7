import { MethodError } from './errors.ts'
import { type DataFolders, resolveDataPath, userFolder } from './paths.ts'

export interface ProjectPlaces {
  database: string
  /** Photos and other files that belong to the project. */
  files: string
  snapshots: string
  /** Where the files of a deleted project wait for its restoration. */
  keptFiles: string
}

/** Leaves room in a file name (255 bytes) for what exports and snapshots add to the project's name. */
const NAME_LIMIT_BYTES = 180

export function isSafeProjectName(name: string): boolean {
  return (
    name.trim() !== '' &&
    !name.startsWith('.') &&
    !/[\x00-\x1f\x7f/\\:*?"<>|]/.test(name) &&
    Buffer.byteLength(name) <= NAME_LIMIT_BYTES
  )
}

export function projectPlaces(folders: DataFolders, name: string): ProjectPlaces {
  if (!isSafeProjectName(name)) {
    throw new MethodError('refused', `not a name for a project: ${JSON.stringify(name)}`)
  }
  return {
    database: resolveDataPath(folders, `${userFolder}/Projects/${name}.sqlite`),
    files: resolveDataPath(folders, `${userFolder}/Projects/${name}`),
    snapshots: resolveDataPath(folders, `${userFolder}/Backup/${name}`),
    keptFiles: resolveDataPath(folders, `${userFolder}/Deleted/${name}`),
  }
}
