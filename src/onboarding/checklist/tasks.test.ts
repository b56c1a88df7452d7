/*
 * Checks the merge of two progress records, with a different outcome for each task.
 */
import { expect, test } from 'vitest'
import { mergeChecklistCompletedAt } from './tasks.ts'

test('the earlier time of each task on two machines counts, and invalid times are ignored', () => {
  // `yesterday` cannot be parsed, so the valid incoming time replaces it; the number 7 is not text
  // and adds no entry.
  const local = { changePhoto: '2026-02-02', changeScene: '2026-02-02', rateWithShortcut: 'yesterday' }
  const other = { changePhoto: '2026-01-01', changeScene: '2026-03-03', rateWithShortcut: '2026-03-03', shipAndEdit: 7 }
  expect(mergeChecklistCompletedAt(local, other)).toEqual({
    changePhoto: '2026-01-01',
    changeScene: '2026-02-02',
    rateWithShortcut: '2026-03-03',
  })
})
