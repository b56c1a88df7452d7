import { expect, test } from 'vitest'
import type { Edit } from '../unsavedEdits.ts'
import { packEdits, unpackEdits } from './packedEdits.ts'

const edit = (id: string, decision: Edit['decision'], rating: string): Edit => ({
  id,
  decision,
  attributes: { rating },
})

test('decisions are read as they were stored', () => {
  const edits = [edit('a', { rating: 3 }, '3'), edit('b', { rating: null }, '0'), edit('c', { rating: 3 }, '3')]
  const packed = packEdits(edits)
  expect(packed).toHaveLength(2)
  expect(unpackEdits(packed)).toEqual([edits[0], edits[2], edits[1]])
})
