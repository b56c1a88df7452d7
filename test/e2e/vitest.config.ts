import { defineConfig } from 'vitest/config'

/**
 * The built program in the real browser. One start keeps half of the processors busy: two files side by side use them
 * all, more would only wait for each other.
 */
export default defineConfig({
  cacheDir: '.cache/e2e',
  test: {
    include: ['test/e2e/**/*.test.ts'],
    maxWorkers: 2,
    expect: { poll: { timeout: 60_000 } },
    passWithNoTests: true,
    testTimeout: 240_000,
    hookTimeout: 240_000,
  },
})
