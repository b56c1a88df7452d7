import { expect, test } from 'vitest'
import { formatBytes, memoryBelow } from './machine.ts'

test.each([
  [0, '0 B'],
  [Number.NaN, '0 B'],
  [500, '500.0 B'],
  [1536, '1.5 KB'],
  [2 ** 62, '4096.0 PB'],
])('%d bytes are %s', (count, text) => expect(formatBytes(count)).toBe(text))

test("a process's memory includes everything it has started", () => {
  const list = [
    { pid: 1, parentPid: 0, memRss: 1 },
    { pid: 2, parentPid: 1, memRss: 10 },
    { pid: 3, parentPid: 2, memRss: 100 },
    { pid: 4, parentPid: 0, memRss: 1000 },
  ]
  expect([1, 2, 5].map(id => memoryBelow(id, list) / 1024)).toEqual([111, 110, 0])
})
