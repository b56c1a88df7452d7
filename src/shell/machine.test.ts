import { expect, test } from 'vitest'
import { formatBytes } from './machine.ts'

test.each([
  [0, '0 B'],
  [Number.NaN, '0 B'],
  [500, '500.0 B'],
  [1536, '1.5 KB'],
  [2 ** 62, '4096.0 PB'],
])('%d bytes are %s', (count, text) => expect(formatBytes(count)).toBe(text))
