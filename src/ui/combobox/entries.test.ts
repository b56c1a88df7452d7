/*
 * Checks how lists of suggestions are cut, put under headings and sorted. Short strings stand for
 * lists, and `written` turns the result back into such a string for comparing.
 */
import { expect, test } from 'vitest'
import { type ComboboxEntry, compareItemLabels, limitMenuItems, sectionWithHeading } from './entries.tsx'

/** Builds a list: "H" is a heading, "-" a divider, anything else an item. */
const list = (text: string): ComboboxEntry[] =>
  [...text].map(label => ({ type: label === 'H' ? 'section-heading' : label === '-' ? 'divider' : 'item', label }))
const written = (entries: ComboboxEntry[]) =>
  entries.map(({ type, label }) => (type === 'divider' ? '-' : label)).join('')

// Only letters other than "H" count towards the limit. In the last case "c" is the third, so the
// divider, the heading and "d" after it go. A heading with nothing selectable after it goes too,
// as "H-" shows.
test.each([
  ['Habcdefg-', 6, 'Habcdef'],
  ['Habc-H', 5, 'Habc'],
  ['H-', 6, ''],
  ['Hab-Hcdefg', 5, 'Hab-Hcde'],
  ['Habc-Hd', 3, 'Habc'],
])('%s cut to %i', (entries, limit, kept) => expect(written(limitMenuItems(list(entries), limit))).toBe(kept))

test('a section has a heading only when it is named', () => {
  expect(written(sectionWithHeading('H', list('ab'), false))).toBe('Hab')
  expect(written(sectionWithHeading('', list('a')))).toBe('a-')
})

test('items are sorted by their displayed text', () => {
  const zebra: ComboboxEntry = { type: 'item', label: 'Zebra', displayLabel: 'Apple' }
  const banana: ComboboxEntry = { type: 'item', label: 'Banana' }
  expect([banana, zebra].sort(compareItemLabels)).toEqual([zebra, banana])
})
