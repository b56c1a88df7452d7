/*
 * Compares the translations with the en-US source, and the generated `values.ts` with what
 * describeValues writes now. Any difference in that file fails, even in white space.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { loadTables, sourceTable } from './catalogue.ts'
import { describeValues, valuesOf } from './describeValues.ts'
import { selectableLocales } from './locale.ts'

test('the types of the texts are up to date (node script/messages.ts)', () => {
  expect(readFileSync(new URL('./values.ts', import.meta.url), 'utf8')).toBe(describeValues(sourceTable))
})

const translated = selectableLocales.filter(locale => locale !== 'en-US')
test.each(translated)('%s translates every text with the same values and tags', async locale => {
  const table = (await loadTables(locale))[locale]!
  expect(Object.keys(table).sort()).toEqual(Object.keys(sourceTable).sort())
  for (const [id, text] of Object.entries(sourceTable)) expect(namesIn(table[id]!), id).toEqual(namesIn(text))
})

test('British texts replace American ones with the same values and tags', async () => {
  // The British table may be partial, so only the ids that it has are checked.
  const british = (await loadTables('en-GB')).enGB!
  for (const [id, text] of Object.entries(british))
    expect(namesIn(text), id).toEqual(namesIn(sourceTable[id as keyof typeof sourceTable]))
})

/**
 * Sorted, because a translation may use the values in another order. Kinds are not compared, only
 * names.
 */
function namesIn(text: string): string[] {
  expect(text.trim()).not.toBe('')
  return [...valuesOf(text).keys()].sort()
}
