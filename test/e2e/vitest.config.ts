import { defineConfig } from 'vitest/config'

/**
 * The built program in the real browser. Three files run side by side: a test waits for about as long as it computes,
 * and `npm test` runs the unit tests at the same time.
 */
export default defineConfig({
  cacheDir: '.cache/e2e',
  test: {
    include: ['test/e2e/**/*.test.ts'],
    maxWorkers: 3,
    expect: { poll: { timeout: 60_000 } },
    passWithNoTests: true,
    testTimeout: 240_000,
    hookTimeout: 240_000,
  },
})
