/*
 * Runs the block-wise import against a test engine with a fresh project for each test. Blocks are
 * functions that the import calls one after the other, so a test puts its disturbance inside a
 * block: measuring, aborting, closing or renaming then happens while the import is under way.
 * Results are read from the point list in memory.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { callEngine, EngineError, setEngineLink } from '../platform/engine.ts'
import { projectDatabasePath } from './folders.ts'
import type { PointTableRow } from './pointRows.ts'
import { storeMeasuredPoint, surveyPointList } from './pointStore.ts'
import { storePointsInBlocks } from './stagedPoints.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestProject()
})
afterEach(() => running.close())

/**
 * Points of a block differ in name only, so the expected lists check order and count; repeated
 * names are allowed.
 */
const block = (...names: string[]) =>
  names.map((name) => ({ type: 'Import', name, latDeg: 35.7, lonDeg: 51.4 }))
const storedNames = () => surveyPointList.value.map(({ name }) => name)

test('blocks are stored in their order, beside a point that is measured meanwhile', async () => {
  // Not awaited, because a block has to return its points synchronously; the measured point is
  // stored between two blocks.
  const measured = () => {
    void storeMeasuredPoint({ type: 'SURVEY', name: 'measured', latDeg: 35.7, lonDeg: 51.4 })
    return block('b')
  }
  const fractions: number[] = []
  const onProgress = (fraction: number) => fractions.push(fraction)
  await storePointsInBlocks('default', [() => block('a', 'a'), measured, () => block('c')], { onProgress })
  // The measured point comes first although block "a" was sent earlier: staged points reach the
  // project only in the last step.
  expect(storedNames()).toEqual(['measured', 'a', 'a', 'b', 'c'])
  // Three blocks count as four steps, (index + 1) / 4; the missing quarter is the final copy.
  expect(fractions).toEqual([0.25, 0.5, 0.75])
})

test('a connection that breaks in the last step makes no failure of what was stored', async () => {
  setEngineLink({
    async call(channel, method, args) {
      const context = { progress: () => {}, signal: new AbortController().signal }
      const result = await running.engine.call(channel, method, args, context)
      // Only the final copy names the Point table as its target; blocks go into a temporary one.
      // The call has already run when the error is thrown, so the points are stored but the answer
      // is lost.
      if (!JSON.stringify(args).includes('INSERT INTO Point')) return result
      throw new EngineError('offline', 'the connection to the engine was lost')
    },
    listen: (listener) => running.engine.listen(listener),
  })
  await storePointsInBlocks('default', [() => block('a', 'b')])
  expect(storedNames()).toEqual(['a', 'b'])
})

test('a cancelled or failed import leaves the project as it was, and the next one works', async () => {
  const controller = new AbortController()
  // Aborts while the last block is being prepared, so it is the check just before the final copy
  // that stops the import.
  const cancelling = () => {
    controller.abort()
    return block('b')
  }
  const { signal } = controller
  await expect(storePointsInBlocks('default', [() => block('a'), cancelling], { signal })).rejects.toThrow(
    'abort',
  )
  const nowhere = (): PointTableRow[] => [{ type: 'Import', name: 'x', latDeg: Number.NaN, lonDeg: 0 }]
  await expect(storePointsInBlocks('default', [() => block('a'), nowhere])).rejects.toThrow(
    'no valid position',
  )

  const path = projectDatabasePath('default')
  // Releasing the file drops its temporary table, and the next statement fails.
  const closing = () => {
    void callEngine('database', 'release', { path })
    return block('b')
  }
  await expect(storePointsInBlocks('default', [() => block('a'), closing])).rejects.toThrow(
    'Nothing was stored',
  )

  const renaming = () => {
    void callEngine('projects', 'rename', { from: 'default', to: 'moved', settings: {} })
    return block('b')
  }
  await expect(storePointsInBlocks('default', [() => block('a'), renaming])).rejects.toThrow(
    'Nothing was stored',
  )
  // The last import below addresses the project by its old name.
  await callEngine('projects', 'rename', { from: 'moved', to: 'default', settings: {} })

  await storePointsInBlocks('default', [() => block('d')])
  // "d" alone shows that none of the four failed imports left a point behind.
  expect(storedNames()).toEqual(['d'])
})
