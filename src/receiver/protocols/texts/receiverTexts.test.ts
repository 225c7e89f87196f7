/*
 * Checks that the reply and firmware error texts all have a translation.
 */
import { expect, test } from 'vitest'
import { receiverReplyErrorText } from '../dotted/replyCodes.ts'
import { firmwareError } from '../raymand/faults.ts'
import { FirmwareError } from '../raymand/raymand_pb.ts'
import { receiverText } from './receiverTexts.ts'

test('every reply code and every firmware error has a Persian text', () => {
  const replies = Array.from({ length: 1000 }, (_, code) => receiverReplyErrorText(String(code)))
  // Object.values of a numeric enum also yields the member names, so only positive numbers are
  // kept.
  const codes = Object.values(FirmwareError).filter((code) => typeof code === 'number' && code > 0)
  const errors = codes.map((code) => firmwareError(Number(code)).message)
  const texts = [...replies.filter((text) => text !== undefined), ...errors]
  // Without this, an empty list of texts would pass the check below.
  expect(texts.length).toBeGreaterThan(120)
  expect(texts.filter((text) => typeof receiverText(text) === 'string')).toEqual([])
})
