import { defineConfig } from 'vitest/config'

export default defineConfig({
  cacheDir: '.cache/vitest',
  test: {
    // some start an engine, which a busy machine takes its time for
    testTimeout: 180_000,
    hookTimeout: 180_000,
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
      { extends: true, test: { name: 'machine', include: ['src/shell/**/*.test.ts', 'platform/**/*.test.ts'] } },
    ],
  },
})
