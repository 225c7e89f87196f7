import type { Text } from './texts.ts'
import { ValueHolder } from './valueHolder.ts'

export interface ShownMessage {
  id: number
  text: Text
  kind: 'info' | 'error' | 'success'
  action?: { label: Text; run: () => void }
  /** Technical lines below the text, small and from the left. */
  details?: string
  /** Stands at the top, where it hides no button at the foot; taps go through it. */
  atTop?: boolean
}

/** The message that lies over the screen; a newer one takes its place at once. */
export const shownMessage = new ValueHolder<ShownMessage | undefined>(undefined)

const MESSAGE_MS = 4000
let lastId = 0

/** Shows a short message for 4 seconds. */
export function showMessage(
  text: Text,
  {
    durationMs = MESSAGE_MS,
    ...options
  }: Partial<Omit<ShownMessage, 'id' | 'text'>> & {
    durationMs?: number
  } = {},
): void {
  const id = ++lastId
  shownMessage.value = { kind: 'info', ...options, id, text }
  setTimeout(() => hideMessage(id), durationMs)
}

/** Hides the message of this id, or whichever is shown. */
export function hideMessage(id?: number): void {
  if (id === undefined || shownMessage.value?.id === id) shownMessage.value = undefined
}
