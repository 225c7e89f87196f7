/*
 * Checks that a fake receiver can be told to refuse, ignore or cut off one command, and that the
 * driver tells these cases apart. The driver encodes a line, the fake answers through
 * `troubledAnswers`, and the bytes go back into the same driver, whose matcher judges the replies
 * the host recorded.
 */
import { expect, test } from 'vitest'
import { type FakeReceiver, outputBytes } from '../scripts/fake/fakeReceiver.ts'
import { troubledAnswers } from '../scripts/fake/trouble.ts'
import { createReceiverDriver } from '../src/receiver/protocols/createDriver.ts'
import { recordingHost } from './recordingHost.ts'

test.each([
  ['STONEX', 'Generic', 'dotted', 'SET,GPS.ELE_MASK,10', 'GPS.ELE_MASK'],
  ['SANDING', 'T7', 'sic', 'SET,GNSS.CUTANGLE,10', 'GNSS.CUTANGLE'],
  ['VOREV', 'AP10', 'flat', 'SET,CUTOFF,10', 'CUTOFF'],
  ['VOREV', 'VOR1', 'vor1', 'gnss_cuf,10', 'gnss_cuf'],
  ['ATLAS', 'Generic', 'atlas', 'SET,CUTOFF,10', 'CUTOFF'],
  ['CHC', 'i-series', 'chc', 'hc:rec:start', '0x0b03'],
])('%s %s refuses what it is told to refuse', async (brand, model, family, line, name) => {
  const { createReceiver }: { createReceiver(): FakeReceiver } = await import(`../scripts/fake/${family}.ts`)
  const driver = await createReceiverDriver(brand, model)
  const command = driver.encodeCommand(line)
  if (command.outcome !== 'send') throw new Error(`no command: ${line}`)
  const meaning = (trouble: Parameters<typeof troubledAnswers>[1]) => {
    const host = recordingHost()
    const answers = troubledAnswers(createReceiver(), trouble)(command.bytes)
    // No answers at all stands for a cut link; an ignored command still gives a result, but no
    // reply in it that the matcher knows, hence `undefined`.
    if (!answers) return 'cut'
    driver.feedBytes(outputBytes(answers), host)
    return host.replies.map((reply) => driver.replyMatcher(line)?.(reply)).find(Boolean)
  }
  expect([
    meaning({}),
    meaning({ refuse: [name] }),
    meaning({ ignore: [name] }),
    meaning({ cut: [name] }),
  ]).toEqual(['accepted', 'refused', undefined, 'cut'])
})
