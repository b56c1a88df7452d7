/*
 * Plays short click scripts through selectByClick, feeding each result into the next click, and
 * compares the sorted ids and the anchor at the end. Item b is not selectable in the table, which
 * only ranges respect: "a ⇧d" gives acd, while a plain click on b still selects it.
 */
import { expect, test } from 'vitest'
import { type ListClick, selectByClick } from './selection.ts'

const items = [...'abcdef']
/** Reads clicks on letters: ⇧ selects a range, + adds or removes one, ≡ is the secondary button. */
const clicks = (text: string): ListClick[] =>
  text.split(' ').map(click => ({
    id: click.at(-1)!,
    range: click.includes('⇧'),
    multi: click.includes('+'),
    opensMenu: click.includes('≡'),
  }))

test.each([
  ['a b', 'b', 'b'],
  ['a a', '', null],
  ['a +c +e', 'ace', 'e'],
  ['a +c +a', 'c', 'c'],
  ['a +c a', 'a', 'a'],
  ['a ⇧d', 'acd', 'd'], // b is being copied
  ['d ⇧a', 'acd', 'a'],
  ['a ⇧d ⇧f', 'acdef', 'f'],
  ['a +d +e ⇧a', 'ade', 'e'],
  ['⇧c', 'c', 'c'],
  ['a +c ≡a', 'ac', 'c'],
  ['a +c ≡e', 'e', 'e'],
  ['a ≡a', 'a', 'a'],
])('%s selects "%s"', (text, selected, anchor) => {
  let selection = { selected: new Set<string>() as ReadonlySet<string>, anchor: null as string | null }
  for (const click of clicks(text)) selection = selectByClick(selection, click, items, id => id !== 'b')
  expect([[...selection.selected].sort().join(''), selection.anchor]).toEqual([selected, anchor])
})

test('items that have left the list are forgotten, even as the start of a range', () => {
  // The anchor "gone" is not in `items`, so its index is -1 and the range click is handled as a
  // plain click on c.
  const before = { selected: new Set(['gone']), anchor: 'gone' }
  expect(selectByClick(before, { id: 'c', range: true }, items)).toEqual({ selected: new Set(['c']), anchor: 'c' })
  expect(selectByClick(before, { id: 'c', multi: true }, items).selected).toEqual(new Set(['c']))
})
