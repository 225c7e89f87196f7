import type { Snapshot } from '../../engine/snapshots.ts'
import { clockPart, datePart } from '../app/dates.ts'
import { formatByteSize } from '../app/numbers.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { utmZoneFromLatLon, utmZoneLabel } from '../geodesy/utm.ts'
import type { ProjectRecord } from './projectList.ts'

/** All zones of the northern hemisphere, then those of the southern. */
export const utmZoneChoices: readonly string[] = [false, true].flatMap((south) =>
  Array.from({ length: 60 }, (_, index) => utmZoneLabel({ zone: index + 1, south })),
)

/** The coordinate system that fits a position, such as "UTM 39N". */
export function suggestedCoordinateSystem(position: LatLon): string {
  return utmZoneLabel(utmZoneFromLatLon(position))
}

const shamsiDate = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
})

/** Today in the Persian calendar as eight digits: the name that is proposed for a new project. */
export function todayShamsiCompact(now = new Date()): string {
  const parts = Object.fromEntries(shamsiDate.formatToParts(now).map(({ type, value }) => [type, value]))
  return `${parts.year}${parts.month}${parts.day}`
}

/** The description, else "09:05  2024/03/07", when the project was created. */
export function projectCardSubtitle({ description, created_at }: ProjectRecord): string {
  const created = new Date(created_at)
  return description.trim() || `${clockPart(created, ':').slice(0, 5)}  ${datePart(created, '/')}`
}

/** "2024/03/07  09:05:01". */
export function snapshotTimeLabel({ timeMs }: Snapshot): string {
  const time = new Date(timeMs)
  return `${datePart(time, '/')}  ${clockPart(time, ':')}`
}

export function snapshotSizeText({ size }: Snapshot): string {
  return formatByteSize(size, 1)
}

/** The project that a screen goes on working with when the list changes under it; undefined without projects. */
export function keptProjectChoice(
  projects: readonly ProjectRecord[],
  chosenId: string,
): ProjectRecord | undefined {
  return projects.find(({ id }) => id === chosenId) ?? projects[0]
}
