import { expect, test } from 'vitest'
import { startEngine } from '../../../test/engine.ts'
import { storm } from '../../../test/storms.ts'

test.concurrent.each([
  [102, 1],
  [109, 1],
  [112, 1],
  [3, 10],
  [9, 10],
])('storm %i of another program leaves each photograph what was decided about it', async (seed, steps) => {
  const { faults, isRefused } = await storm(startEngine, seed, steps)
  expect({ faults: [...faults.values()], isRefused }).toEqual({ faults: [], isRefused: false })
})
