/*
 * Covers the outcome of each level, the order and labels of the comparisons, and the text for
 * elapsed times.
 */
import { expect, test } from 'vitest'
import { diagnosticRows, levelOutcome } from './diagnostics.ts'
import { elapsedText } from './elapsedText.ts'

// A level that is not in the known order cannot be placed before or after the others, so nothing
// counts as passed.
test.each([
  [null, 'passed,passed,passed,passed'],
  ['gaze', 'passed,passed,failed,skipped'],
  ['elsewhere', 'skipped,skipped,skipped,skipped'],
])('a comparison that ended at %s', (filteredAt, outcomes) => {
  expect(['metadata', 'faces', 'gaze', 'pose'].map(level => levelOutcome(level, filteredAt)).join()).toBe(outcomes)
})

test('compared photographs are sorted by capture time, with those without a time last', () => {
  const compared = (comparatorAssetId: string) => ({
    id: comparatorAssetId,
    comparatorAssetId,
    filteredAtLevel: null,
    filteredReason: null,
    levels: {},
  })
  const known = (id: string, captureTimestamp: number | null) => ({ id, filename: `${id}.JPG`, captureTimestamp })
  const comparatorsById = { late: known('late', 9), early: known('early', 3), timeless: known('timeless', null) }
  // The first id has no comparator, so its label is cut to eight characters. It ties with
  // "timeless" for the last place and stays ahead because the sort is stable.
  const assessments = ['0123456789', 'timeless', 'late', 'early'].map(compared)
  expect(diagnosticRows({ assessments, comparatorsById }).map(row => row.comparatorLabel)).toEqual([
    'early.JPG',
    'late.JPG',
    '01234567',
    'timeless.JPG',
  ])
})

// Negative times become zero, part seconds are cut off, and hours appear from one hour on.
test.each([
  [null, '—'],
  [-5, '0:00'],
  [59_999, '0:59'],
  [3_600_000, '1:00:00'],
])('%s ms are shown as %s', (time, text) => expect(elapsedText(time)).toBe(text))
