import { defineConfig } from 'vitest/config'

/** The built program in the real browser; files run one after another, since each starts a whole application. */
export default defineConfig({
  cacheDir: '.cache/e2e',
  test: {
    include: ['test/e2e/**/*.test.ts'],
    fileParallelism: false,
    expect: { poll: { timeout: 15_000 } },
    passWithNoTests: true,
    testTimeout: 120_000,
    hookTimeout: 120_000,
  },
})
