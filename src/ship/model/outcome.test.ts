import { expect, test } from 'vitest'
import type { ShipOperation } from './operations.ts'
import { completedSentences } from './outcome.ts'

test.each([
  [{ copy: 30, edit: 11 }, 'copy 30, edit 11'],
  [{ copy: 30, edit: 11, ship: 30 }, 'copy_ship 30, edit 11'],
  [{ move: 5, edit: 5, ship: 5 }, 'move_edit_ship 5'],
  [{ edit: 4 }, 'edit 4'],
])('%j', (counts, sentences) => {
  const operations = Object.entries(counts).map(([type, count]) => ({
    type,
    status: 'completed',
    result: { succeeded: Array(count) },
  }))
  const told = completedSentences(operations as unknown as ShipOperation[])
  expect(told.map(({ combo, count }) => `${combo} ${count}`).join(', ')).toBe(sentences)
})
