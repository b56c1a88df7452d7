import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { isAnyOf } from './atOnce.ts'

test('one match is enough, even if later answers are no', async () => {
  const isFirst = async (turns: number) => {
    for (let turn = 0; turn < turns; turn++) await nextTurn()
    return turns === 0
  }
  expect(await isAnyOf([0, 1, 2], isFirst)).toBe(true)
  expect(await isAnyOf([1, 2], isFirst)).toBe(false)
})
