/*
 * Checks how a list view moves and which lines it mounts, without a browser: each step takes a
 * view and returns the next one. Most tests build a view at a known scroll position, apply a new
 * layout or scroll position, and compare the result. The last one checks the line positions on
 * which all this rests.
 */
import { expect, test } from 'vitest'
import { evenLines } from './lines.ts'
import {
  type Following,
  initialView,
  isComplete,
  type ListLayout,
  scrolled,
  withLayout,
  withNextLine,
} from './listView.ts'

/** Makes a list of items with 100 pixels each, of which five are visible. */
const list = (names: string[], active: string | null): ListLayout => ({
  items: { length: names.length, idAt: at => names[at], indexOf: id => names.indexOf(id) },
  lines: evenLines(names.length, 100),
  columns: 1,
  room: 500,
  active: active === null ? null : names.indexOf(active),
  aim: 'middle',
  overscan: 2,
})
/**
 * Fifty items make 5000 pixels. With 500 visible, the list can't scroll beyond 4500.
 */
const names = Array.from({ length: 50 }, (_, at) => `a${at}`)
/**
 * The initial view has no room, so the first layout brings the active item to the middle.
 * Scrolling afterwards sets the exact start that a test needs.
 */
const shown = (active: string | null, start: number) =>
  scrolled(withLayout(initialView(list(names, active)), list(names, active), 'jump'), start)

// The middle for a21 is (2100 + 2200 - 500) / 2 = 1900. For a49 it would be 4700, which is cut to
// 4500. A glide leaves `start` alone and puts its aim into `move`.
test.each<[string, string, Following, { start: number; glidesTo?: number }]>([
  ['a key brings the next item to the middle', 'a21', 'jump', { start: 1900 }],
  ['a click leaves the list where it is', 'a23', 'stay', { start: 2000 }],
  ['a click in another view brings an item that is not visible here', 'a40', 'stay', { start: 3800 }],
  ['at the end, the list just stops', 'a49', 'jump', { start: 4500 }],
  ['a jump to another scene glides', 'a30', 'glide', { start: 2000, glidesTo: 2800 }],
])('%s', (_, active, following, { start, glidesTo }) => {
  const view = withLayout(shown('a20', 2000), list(names, active), following)
  expect(view.start).toBe(start)
  if (glidesTo) expect(view.move).toMatchObject({ to: glidesTo, near: expect.any(Number) })
})

// The active item is held if it was visible, otherwise the first visible one that is left. When
// a3, a20 and a21 go, that is a22: it moves from 2200 to 1900, so the start falls by 300.
test.each<[string, string[], string | null, number, number]>([
  ['others are added before the active one', ['new', ...names], 'a20', 2000, 2100],
  ['the active one is not visible: the visible ones stay', ['new', 'newer', ...names], 'a2', 2030, 2230],
  ['some visible items are removed', names.filter(name => !['a3', 'a20', 'a21'].includes(name)), 'a2', 2000, 1700],
  ['no visible item is left: the active one is shown', names.slice(0, 15), 'a7', 2000, 500],
  ['nothing is active', ['new', ...names], null, 2000, 2100],
])('nothing jumps when %s', (_, now, active, before, after) => {
  const view = withLayout(shown(active, before), list(now, active), 'jump')
  expect(view.start).toBe(after)
})

test('the active item stays visible when the size of the list or its items changes', () => {
  const seen = shown('a2', 2000)
  expect(withLayout(seen, { ...list(names, 'a2'), room: 300 }, 'jump').start).toBe(100)
  const larger = { ...list(names, 'a30'), lines: evenLines(10, 200), columns: 5 }
  expect(withLayout(shown('a30', 0), larger, 'jump').start).toBe(1050)
})

test('visible lines are mounted at once, the rest line by line', () => {
  let view = shown('a20', 1800)
  const drawn = () => [view.drawn.first, view.drawn.last]
  expect(drawn()).toEqual([18, 23])
  for (let frame = 0; !isComplete(view); frame++) {
    view = withNextLine(view)
    expect(frame).toBeLessThan(4)
  }
  expect(drawn()).toEqual([16, 25])
  view = scrolled(view, 2100)
  expect(drawn()).toEqual([16, 26])
  expect(withNextLine(view).drawn).toEqual({ first: 19, last: 27 })
  view = scrolled(view, 0)
  expect(drawn()).toEqual([0, 5])
})

test('a glide ends when a key leads back to where the list still is', () => {
  const gliding = withLayout(shown('a20', 1800), list(names, 'a40'), 'glide')
  // The start is 1800 already, but the glide to 3800 is still under way. A new move without `near`
  // must replace it.
  expect(withLayout(gliding, list(names, 'a20'), 'jump').move).toEqual({ to: 1800 })
})

test('lines of different lengths are found by their position', () => {
  const even = evenLines(4, 100, { first: 95, last: 56, padding: 40 })
  expect([0, 1, 2, 3, 4].map(even.startOf)).toEqual([40, 135, 235, 335, 391])
  expect([0, 134, 135, 390, 999].map(even.at)).toEqual([0, 0, 1, 3, 3])
  expect(even.total).toBe(431)
  expect(evenLines(0, 100).total).toBe(0)
})
