import { expect, test } from 'vitest'
import type { ShipOperation, ShipTransactionSnapshot } from './operations.ts'
import { completedSentences, findRetryStart, outcomeOf } from './outcome.ts'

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

const completed = { type: 'copy', status: 'completed', result: { failed: [] } }
const cancelled = { type: 'ship', status: 'cancelled' }
test.each([
  [
    'a skipped drag does not affect the copy before it',
    [completed, { ...cancelled, meta: { isDragDrop: true } }],
    'left out, again from ship',
  ],
  ['a program that was not started', [completed, cancelled], ''],
  ['two files that could not be copied', [{ ...completed, result: { failed: [1, 2] } }], 'partly, again from copy'],
  [
    'two files that could not be moved',
    [{ ...completed, type: 'move', result: { failed: [1, 2] } }],
    'partly, again from move',
  ],
])('%s', (_, operations, expected) => {
  const ship = { operations } as unknown as ShipTransactionSnapshot
  const outcome = outcomeOf(ship)
  const again = findRetryStart(outcome, ship.operations)
  const told = [outcome.isDragLeftOut && 'left out', outcome.isPartly && 'partly', again && `again from ${again}`]
  expect(told.filter(Boolean).join(', ')).toBe(expected)
})
