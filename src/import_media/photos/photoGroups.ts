import { clockPart, datePart } from '../../app/dates.ts'
import { type Text, tr } from '../../app/texts.ts'
import { type ProjectPhoto, photoTime } from '../../project/photos.ts'

/** Photos of one day, in the order of their list. */
export interface PhotoDayGroup {
  /** Its beginning in local time. */
  day: Date
  photos: ProjectPhoto[]
}

/** Those whose point, file or code contains the text. */
export function filterProjectPhotos(photos: readonly ProjectPhoto[], query: string): readonly ProjectPhoto[] {
  const wanted = query.trim().toLowerCase()
  if (wanted === '') return photos
  return photos.filter(({ pointName, fileName, point }) =>
    [pointName, fileName, point?.code ?? ''].some((text) => text.toLowerCase().includes(wanted)),
  )
}

/** The photos come sorted by time. */
export function groupPhotosByDay(photos: readonly ProjectPhoto[]): PhotoDayGroup[] {
  const groups: PhotoDayGroup[] = []
  for (const photo of photos) {
    const day = startOfDay(new Date(photoTime(photo)))
    const last = groups.at(-1)
    if (last?.day.getTime() === day.getTime()) last.photos.push(photo)
    else groups.push({ day, photos: [photo] })
  }
  return groups
}

function startOfDay(time: Date, daysLater = 0): Date {
  return new Date(time.getFullYear(), time.getMonth(), time.getDate() + daysLater)
}

export function photoDayLabel(day: Date, now = new Date()): Text {
  // Dates are compared, not hours: a day may have 23 of them.
  if (day.getTime() === startOfDay(now).getTime()) return tr('Today', 'امروز')
  if (day.getTime() === startOfDay(now, -1).getTime()) return tr('Yesterday', 'دیروز')
  return datePart(day, '-')
}

/** "2024-05-01  09:30" */
export function photoTimeText(photo: ProjectPhoto): string {
  const time = new Date(photoTime(photo))
  return `${datePart(time, '-')}  ${clockPart(time, ':').slice(0, 5)}`
}

export function photoCountText(count: number): { en: string; fa: string } {
  if (count === 0) return { en: 'No photos', fa: 'بدون تصویر' }
  if (count === 1) return { en: '1 photo', fa: '۱ تصویر' }
  return { en: `${count} photos`, fa: `${count} تصویر` }
}
