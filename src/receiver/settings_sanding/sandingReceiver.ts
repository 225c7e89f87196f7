import { activeDriver, receiverConnected } from '../link/receiver.ts'
import { ReplyAdapterSic } from '../protocols/sic/sicDriver.ts'

/** What the SANDING receiver last told of a key; '' for nothing, and for any other receiver. */
export function sandingValue(key: string): string {
  const driver = activeDriver.value
  return driver instanceof ReplyAdapterSic ? driver.replyValue(key).trim() : ''
}

/** The same, of a word that is one of several. */
export const sandingWord = (key: string): string => sandingValue(key).toUpperCase()

/** What a state card may say: without a link nobody knows what has become of a value. */
export const currentValue = (key: string): string => (receiverConnected.value ? sandingValue(key) : '')

/** The parts of a value that lists what the receiver can do; `usual` while it told none. */
export function sandingList(key: string, usual: readonly string[] = []): readonly string[] {
  const parts = sandingValue(key)
    .split('|')
    .map((part) => part.trim())
    .filter(Boolean)
  return parts.length > 0 ? parts : usual
}
