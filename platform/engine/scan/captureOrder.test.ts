import { expect, test } from 'vitest'
import { inOrderOfWriting } from './captureOrder.ts'

const hour = 3600
test.each([
  ['two cameras take turns', { A1: 0, A2: hour, A3: 4 * hour, B1: hour / 2, B2: 3 * hour }, 'A1 B1 A2 B2 A3'],
  ['a burst within one second stays in the order of its names', { A1: hour, A2: hour, A3: hour, B1: 0 }, 'B1 A1 A2 A3'],
  ['copies bear the time of the copying', { A1: 2, A2: 2, A3: 0, B1: 1, B2: 1 }, 'A1 A2 A3 B1 B2'],
  ['one of the copies was edited a day later', { A1: 24 * hour, A2: 2, A3: 0, B1: 1, B2: 1 }, 'A1 A2 A3 B1 B2'],
])('%s', (_, times, expected) => {
  const shots = Object.entries(times).map(([path, at]) => ({ path, at }))
  const order = inOrderOfWriting(shots).map(({ path }) => path)
  expect(order.join(' ')).toBe(expected)
})
