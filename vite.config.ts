import { globSync, readFileSync } from 'node:fs'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'

const tests = globSync('{src,engine,test}/**/*.test.{ts,tsx}', { cwd: import.meta.dirname })
/** Tests that start the built app in a browser: a few at a time, or they wait for each other. */
const browserTests = tests.filter((path) => /\/(browser|sharedApp)\.ts'/.test(readFileSync(path, 'utf8')))

export default defineConfig({
  plugins: [react()],
  build: { target: 'es2022', outDir: 'dist', chunkSizeWarningLimit: 3000 },
  worker: { format: 'es' },
  test: {
    hookTimeout: 120_000,
    // The log of a test is of interest when it fails.
    silent: 'passed-only',
    teardownTimeout: 20_000,
    projects: [
      {
        extends: true,
        test: { name: 'logic', include: tests, exclude: browserTests, testTimeout: 20_000 },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: browserTests,
          testTimeout: 180_000,
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
