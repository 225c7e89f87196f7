import type { Text } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { PointTableRow } from '../../project/pointRows.ts'
import { type SurveyPointListEntry, storeFailureText, storeMeasuredPoint } from '../../project/pointStore.ts'
import { tellStored } from '../storedMessage.ts'
import { giveFeedback } from '../surveySounds.ts'

export interface KeptPointState {
  isSaving: boolean
  /** Set once the point is on the disk; it is not stored again. */
  entry?: SurveyPointListEntry
  /** Why the last try came to nothing. */
  problem?: Text
}

/** Keeps a measured point until it is stored, however often that is tried. */
export class PointKeeper {
  readonly state = new ValueHolder<KeptPointState>({ isSaving: false })
  #row: PointTableRow | undefined

  /**
   * Stores the point, then does what belongs to it and may answer what is left undone. True once there is nothing
   * left; else another call goes on where this one failed. A warning follows the message that the point is stored.
   */
  async save(
    row: PointTableRow,
    warning: Text,
    finish?: (entry: SurveyPointListEntry) => Promise<Text | undefined>,
  ): Promise<boolean> {
    if (this.state.value.isSaving) return false
    this.state.value = { isSaving: true, entry: this.state.value.entry }
    const entry = this.state.value.entry ?? (await this.#store(row))
    if (!entry) return false
    this.state.value = { isSaving: true, entry }
    const problem = await finish?.(entry)
    this.state.value = { isSaving: false, entry, problem }
    giveFeedback(problem === undefined && warning === '' ? 'success' : 'warning')
    tellStored(entry, warning)
    return problem === undefined
  }

  async #store(row: PointTableRow): Promise<SurveyPointListEntry | undefined> {
    // The store knows a row again whose answer got lost, and does not write it twice.
    if (JSON.stringify(row) !== JSON.stringify(this.#row)) this.#row = row
    const result = await storeMeasuredPoint(this.#row as PointTableRow)
    if (result.kind !== 'stored') {
      giveFeedback('warning')
      this.state.value = { isSaving: false, problem: storeFailureText(result) }
      return undefined
    }
    return result.entry
  }
}
