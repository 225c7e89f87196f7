import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { EngineProblem } from '../engine/api.ts'
import { createEngine, type Engine } from '../engine/engine.ts'
import { errorKindOf } from '../engine/errors.ts'
import { openSettingsStore } from '../src/app/settings.ts'
import { EngineError, setEngineLink } from '../src/platform/engine.ts'

export interface TestEngine {
  engine: Engine
  dataFolder: string
  /** Ends the engine and starts another on the same folder, as after a crash; answers what the settings met. */
  restart(): Promise<EngineProblem[]>
  close(): Promise<void>
}

/** The real engine on a folder of its own, called without a socket. The settings store is open afterwards. */
export async function startTestEngine(): Promise<TestEngine> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'orvane-test-'))
  const test: TestEngine = {
    engine: connectEngine(dataFolder),
    dataFolder,
    async restart() {
      await test.engine.close()
      test.engine = connectEngine(dataFolder)
      return openSettingsStore()
    },
    async close() {
      setEngineLink(undefined)
      await test.engine.close()
      rmSync(dataFolder, { recursive: true, force: true })
    },
  }
  await openSettingsStore()
  return test
}

/** Calls go to an engine on this folder from now on. */
export function connectEngine(dataFolder: string): Engine {
  const engine = createEngine(dataFolder)
  setEngineLink({
    async call(channel, method, args, options) {
      try {
        return await engine.call(channel, method, args, {
          progress: (value) => options?.onProgress?.(value),
          signal: options?.signal ?? new AbortController().signal,
        })
      } catch (error) {
        throw new EngineError(errorKindOf(error), error instanceof Error ? error.message : String(error))
      }
    },
    listen: (listener) => engine.listen(listener),
  })
  return engine
}
