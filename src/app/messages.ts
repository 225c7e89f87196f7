import type { Text } from './texts.ts'
import { ValueHolder } from './valueHolder.ts'

export interface ShownMessage {
  id: number
  text: Text
  kind: 'info' | 'error' | 'success'
  action?: { label: Text; run: () => void }
}

/** The message at the foot of the screen; a newer one takes its place at once. */
export const shownMessage = new ValueHolder<ShownMessage | undefined>(undefined)

const MESSAGE_MS = 4000
let lastId = 0

/** Shows a short message for 4 seconds. */
export function showMessage(
  text: Text,
  options: { kind?: ShownMessage['kind']; durationMs?: number; action?: ShownMessage['action'] } = {},
): void {
  const id = ++lastId
  shownMessage.value = { id, text, kind: options.kind ?? 'info', action: options.action }
  setTimeout(() => hideMessage(id), options.durationMs ?? MESSAGE_MS)
}

/** Hides the message of this id, or whichever is shown. */
export function hideMessage(id?: number): void {
  if (id === undefined || shownMessage.value?.id === id) shownMessage.value = undefined
}
