import { activeDriver } from '../link/receiver.ts'
import { ReplyAdapterSic } from '../protocols/sic/sicDriver.ts'

/** What the connected SANDING receiver last told of a key; '' for nothing, and for any other receiver. */
export function sandingValue(key: string): string {
  const driver = activeDriver.value
  return driver instanceof ReplyAdapterSic ? driver.replyValue(key).trim() : ''
}

/** The same, of a word that is one of several. */
export const sandingWord = (key: string): string => sandingValue(key).toUpperCase()

/** The parts of a value that lists what the receiver can do; `usual` while it told none. */
export function sandingList(key: string, usual: readonly string[] = []): readonly string[] {
  const parts = sandingValue(key)
    .split('|')
    .map((part) => part.trim())
    .filter(Boolean)
  return parts.length > 0 ? parts : usual
}
