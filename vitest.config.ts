import { defineConfig } from 'vitest/config'

export default defineConfig({
  cacheDir: '.cache/vitest',
  test: { include: ['src/**/*.test.{ts,tsx}', 'platform/**/*.test.ts'], testTimeout: 20_000 },
})
