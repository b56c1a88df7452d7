import { expect, test } from 'vitest'
import { strangersAmong } from './strangers.ts'

const HOUR = 3600_000
const noon = Date.UTC(2025, 4, 3, 12)
const changed = (path: string, change: object) => ({
  path,
  wasGone: false,
  before: [noon],
  now: noon + 5 * HOUR + 7000,
  written: noon + 3 * HOUR + 7400, // two hours from Greenwich
  ...change,
})
test.each([
  ['another one, as its camera wrote it', [changed('A', {})], ['A']],
  ['another one that was copied without its time', [changed('A', { wasGone: true, written: noon + 99 * HOUR })], ['A']],
  ['retouched', [changed('A', { now: noon + 120 })], []],
  ['its time was corrected here before it left', [changed('A', { before: [noon, noon + 5 * HOUR + 7000] })], []],
  ['its time was corrected by another program', [changed('A', { written: noon + 99 * HOUR })], []],
  ['all were corrected, and their files got that time too', ['A', 'B', 'C'].map(path => changed(path, {})), []],
  ['it does not tell', [changed('A', { now: undefined })], []],
])('%s', (_, given, expected) => expect(strangersAmong(given)).toEqual(expected))
