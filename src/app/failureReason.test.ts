/*
 * Checks the wording of `failureReason` in both languages; the locale is shared state, so it is
 * reset after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { EngineError } from '../platform/engine.ts'
import { failureReason } from './failureReason.ts'
import { appLocale } from './texts.ts'

afterEach(() => {
  appLocale.value = 'en'
})

test('a full storage is told in the words of the user, an unusual failure in its own', () => {
  const full = new EngineError('disk-full', 'ENOSPC: no space left on device, write')
  const gone = new EngineError('not-found', 'Backup file is gone: a.sqlite')
  expect([full, gone, new Error('no columns')].map(failureReason)).toEqual([
    'the storage is full',
    'Backup file is gone: a.sqlite',
    'no columns',
  ])
  appLocale.value = 'fa'
  expect(failureReason(full)).toBe('حافظه پر است')
  // The gap in the pattern covers the bracket and the invisible U+2068 that stand before the
  // English message.
  expect(failureReason(gone)).toMatch(/^پیدا نشد .*a\.sqlite/)
})
