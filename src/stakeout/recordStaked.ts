import { showMessage } from '../app/messages.ts'
import type { Text } from '../app/texts.ts'
import { storeFailureText, storeMeasuredPoint } from '../project/pointStore.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { buildPointQualityRecord, epochQuality } from '../survey/pointRecord.ts'
import { giveFeedback } from '../survey/surveySounds.ts'

/**
 * Stores where the rover stood at an epoch as a staked point. `recorded` is shown once it is on the disk, else the
 * reason why it is not; answers which.
 */
export async function recordStaked(name: string, epoch: PositionEpoch, recorded: Text): Promise<boolean> {
  const point = { ...epoch, name, code: '', type: 'STAKEOUT' } as const
  const result = await storeMeasuredPoint(buildPointQualityRecord(point, epochQuality(epoch)))
  const isStored = result.kind === 'stored'
  giveFeedback(isStored ? 'success' : 'warning')
  if (isStored) showMessage(recorded, { kind: 'success', atTop: true })
  else showMessage(storeFailureText(result), { kind: 'error', atTop: true, durationMs: 8000 })
  return isStored
}
