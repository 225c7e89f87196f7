import { runReceiverCommands } from '../../link/commandRunner.ts'
import { activeDriver, receiverConnected } from '../../link/receiver.ts'
import { wait } from '../../link/wait.ts'
import type { DeviceInfoSection } from '../../protocols/driver.ts'

/** The answers to the last question still come in for a moment. */
const LAST_ANSWERS_MS = 600

/** Asks the connected receiver for all that it tells about itself; its driver and the live values follow. */
export async function queryDeviceInformation(signal: AbortSignal): Promise<void> {
  if (!receiverConnected.value) return
  await runReceiverCommands(activeDriver.value.deviceInfoQueries(), { replyTimeoutMs: 0, signal })
  await wait(LAST_ANSWERS_MS, signal)
}

/** What the driver knows now. A receiver that is gone leaves its rows without values, as it does the live values. */
export function deviceInformation(): DeviceInfoSection[] {
  const sections = activeDriver.value.deviceInfoSections()
  if (receiverConnected.value) return sections
  return sections.map(({ title, rows }) => ({ title, rows: rows.map((row) => ({ ...row, value: '' })) }))
}

export type InfoGroupIcon = 'network' | 'radio' | 'other' | 'information'

export function groupIconFor(englishTitle: string): InfoGroupIcon {
  const title = englishTitle.toLowerCase()
  return (['network', 'radio', 'other'] as const).find((word) => title.includes(word)) ?? 'information'
}
