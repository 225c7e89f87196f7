/** What the user sees and copies lies below this folder, one folder for each purpose. */
const userFolder = 'Download/Orvane'

/** One database for each project, and beside it a folder of its name with its photos. */
export const projectsDirectory = `${userFolder}/Projects`
/** Snapshots of the projects, a folder for each. */
export const backupsDirectory = `${userFolder}/Backup`
/** Files that the user exported. */
export const exportsDirectory = `${userFolder}/exports`
/** Recordings fetched from receivers. */
export const staticDirectory = `${userFolder}/static`

export function projectDatabasePath(projectName: string): string {
  return `${projectsDirectory}/${projectName}.sqlite`
}

export function projectPhotosDirectory(projectName: string): string {
  return `${projectsDirectory}/${projectName}/photos`
}

/** Small copies of the photos, for lists. */
export function photoThumbnailsDirectory(projectName: string): string {
  return `${projectsDirectory}/${projectName}/thumbnails`
}
