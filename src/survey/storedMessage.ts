import { showMessage } from '../app/messages.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { equalNameNote, type SurveyPointListEntry } from '../project/pointStore.ts'

/** Says that a measured point is stored, and warns where its surveyor should look again. */
export function tellStored(entry: SurveyPointListEntry, warning: Text, details?: string): void {
  const isGood = warning === ''
  const stored = tr(`Point ${entry.name} stored`, `نقطه ${entry.name} ذخیره شد`)
  showMessage(joinTexts(stored, warning, equalNameNote(entry)), {
    kind: isGood ? 'success' : 'info',
    details,
    atTop: true,
    durationMs: isGood ? undefined : 8000,
  })
}
