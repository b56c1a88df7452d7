import { expect, test } from 'vitest'
import { decodedImageCacheBudget, loaderConcurrencyFor } from './machine.ts'

test.each([
  [{ memory: 1, cores: 2 }, 256, 3],
  [{ memory: 8, cores: 4 }, 1638, 3],
  [{ memory: 32, cores: 8 }, 5120, 6],
  [{ memory: 128, cores: 32 }, 5120, 8],
])('%o', (machine, mebibytes, loaders) => {
  expect(decodedImageCacheBudget(machine)).toBe(mebibytes * 1024 * 1024)
  expect(loaderConcurrencyFor(machine)).toBe(loaders)
})
