import { defineConfig } from 'vitest/config'

/** Benches are ordinary tests that print their figures; they run one after the other. */
export default defineConfig({
  test: {
    include: ['bench/**/*.bench.ts'],
    fileParallelism: false,
    testTimeout: 120_000,
    hookTimeout: 120_000,
  },
})
