import { type Text, tr } from '../app/texts.ts'

/** Leaves room in a file name (255 bytes) for what exports and snapshots add; the engine checks the same. */
export const NAME_LIMIT_BYTES = 180

/** Why a name can't be a project's name: its database, photos and exports are files of that name. */
export function projectNameProblem(name: string): Text | undefined {
  const trimmed = name.trim()
  if (trimmed === '') return tr('Project name is required', 'نام پروژه الزامی است')
  if (trimmed.startsWith('.') || /[\x00-\x1f\x7f/\\:*?"<>|]/.test(trimmed)) {
    return tr(
      'A name cannot begin with a full stop or contain / \\ : * ? " < > |',
      'نام نمی‌تواند با نقطه شروع شود یا شامل / \\ : * ? " < > | باشد',
    )
  }
  if (new TextEncoder().encode(trimmed).length > NAME_LIMIT_BYTES) {
    return tr('The name is too long', 'نام بیش از حد طولانی است')
  }
}

export function nameTakenText(name: string): Text {
  return tr(`A project named "${name}" already exists.`, `پروژه‌ای با نام «${name}» از قبل وجود دارد.`)
}

/** Names that differ only in case are one name: on some systems their files would be one. */
export function isSameProjectName(a: string, b: string): boolean {
  return foldedName(a) === foldedName(b)
}

function foldedName(name: string): string {
  return name.normalize('NFC').toLowerCase()
}
