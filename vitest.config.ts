import { defineConfig } from 'vitest/config'

export default defineConfig({
  cacheDir: '.cache/vitest',
  test: {
    // some start an engine, which takes its time while the end-to-end tests run beside it
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 30_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: 'page',
          include: ['src/**/*.test.{ts,tsx}'],
          exclude: ['src/shell/**'],
          setupFiles: 'test/page.ts',
        },
      },
      { extends: true, test: { name: 'machine', include: ['{src/shell,platform,script}/**/*.test.ts'] } },
    ],
  },
})
