import { lineFramer, toBytes } from '../../src/receiver/protocols/lineFramer.ts'
import type { FakeReceiver, Output } from './fakeReceiver.ts'

/** How a scripted receiver misbehaves. Commands are named by a text that stands in them, such as "GPS.ELE_MASK". */
export interface Trouble {
  refuse?: string[]
  /** Left without an answer, and without effect. */
  ignore?: string[]
  /** The link breaks when such a command comes; only the first time, so that the next link works. */
  cut?: string[]
  /** Every answer comes so much later. */
  lateMs?: number
}

/** Takes what the app sends; `undefined` stands for a link that breaks. */
export function troubledAnswers(
  receiver: FakeReceiver,
  trouble: Trouble,
): (bytes: Uint8Array) => Output[] | undefined {
  const { refuse = [], ignore = [], cut = [] } = trouble
  const lines = lineFramer()
  const cutsLeft = new Set(cut)
  // What the app sends reaches the receiver as it came, unless a command has to be found in it.
  if (refuse.length + ignore.length + cut.length === 0) return (bytes) => receiver.onCommand(bytes)

  function answer(command: string, bytes: Uint8Array): Output[] | undefined {
    const isNamed = (name: string) => command.includes(name)
    const cutBy = [...cutsLeft].find(isNamed)
    if (cutBy !== undefined) {
      cutsLeft.delete(cutBy)
      return undefined
    }
    if (ignore.some(isNamed)) return []
    return refuse.some(isNamed) ? (receiver.refuse?.(command) ?? []) : receiver.onCommand(bytes)
  }

  return (bytes) => {
    const { describe } = receiver
    const answers = describe
      ? [answer(describe(bytes), bytes)]
      : lines.push(bytes).map((line) => answer(line, toBytes(`${line}\r\n`)))
    return answers.includes(undefined) ? undefined : answers.flatMap((output) => output ?? [])
  }
}
