import { defineConfig } from 'vitest/config'

/** The built program in the real browser. Each file starts whole applications, so few of them run side by side. */
export default defineConfig({
  cacheDir: '.cache/e2e',
  test: {
    include: ['test/e2e/**/*.test.ts'],
    maxWorkers: 3,
    expect: { poll: { timeout: 30_000 } },
    passWithNoTests: true,
    testTimeout: 240_000,
    hookTimeout: 240_000,
  },
})
