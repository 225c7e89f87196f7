import { settingGet, settingSet } from '../../app/settings.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { projectList } from '../../project/projectList.ts'

/** The codes on the bar, in its order; each once, "Tree" and "tree" are two. */
export const fastCodeList = new ValueHolder<readonly string[]>([])

/** Each project has a bar of its own. */
function fastCodesKey(): string {
  return `ps_fast_codes_${projectList.activeId}`
}

/** Takes the codes of the active project; for screens with the bar, when they open. */
export function loadFastCodes(): void {
  fastCodeList.value = readFastCodes(settingGet(fastCodesKey(), 'text') ?? '')
}

function readFastCodes(text: string): string[] {
  let stored: unknown
  try {
    stored = JSON.parse(text || '[]')
  } catch {
    return []
  }
  const codes = new Set(Array.isArray(stored) ? stored.map((code) => String(code).trim()) : [])
  codes.delete('')
  return [...codes]
}

/** False when the code is on the bar already, or empty. */
export async function addFastCode(text: string): Promise<boolean> {
  const code = text.trim()
  if (code === '' || fastCodeList.value.includes(code)) return false
  await saveFastCodes([...fastCodeList.value, code])
  return true
}

export async function removeFastCode(code: string): Promise<void> {
  await saveFastCodes(fastCodeList.value.filter((other) => other !== code))
}

async function saveFastCodes(codes: readonly string[]): Promise<void> {
  fastCodeList.value = codes
  await settingSet(fastCodesKey(), JSON.stringify(codes))
}
