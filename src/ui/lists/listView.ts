import { clamp, type Lines, type Span } from './lines.ts'

/** The items of a list, in order. Each photograph or file has an id. */
export interface ListItems {
  readonly length: number
  idAt(position: number): string | undefined
  /** Returns -1 for an item that is not in the list. */
  indexOf(id: string): number
}

export interface ListLayout {
  items: ListItems
  lines: Lines
  /** The number of items side by side in a line. */
  columns: number
  /** The visible length of the list, in the direction in which it scrolls. */
  room: number
  /** The active item; `items.length` stands for what comes after the last. */
  active: number | null
  /** Where the active line is brought: to the middle, or to this distance from the start. */
  aim: 'middle' | number
  /** The number of lines that are mounted on both sides of the visible ones. */
  overscan: number
}

/**
 * How a list goes to the item that has become active. After a click the list stays, because the item was already
 * visible.
 */
export type Following = 'stay' | 'jump' | 'glide'

interface ListView {
  layout: ListLayout
  /** The scroll position of the list. */
  start: number
  /** The lines that are mounted. */
  drawn: Span
  /** The position to scroll to. With `near`, the list scrolls smoothly, and positions nearer than that all the way. */
  move: { to: number; near?: number } | null
}

const nothing: Span = { first: 0, last: 0 }
export const initialView = (layout: ListLayout): ListView => ({
  layout: { ...layout, room: 0 },
  start: 0,
  drawn: nothing,
  move: null,
})

/** Updates the view after the photographer has scrolled. Visible lines are mounted at once. */
export const scrolled = (view: ListView, start: number): ListView =>
  start === view.start ? view : { ...view, start, drawn: covering(view.drawn, linesInSight(view.layout, start)) }

/**
 * Updates the view when the list, its size or the active item has changed. The list follows the active item, and keeps
 * it visible when the size changes. Otherwise the visible items stay where they are, whatever is added or removed
 * before them.
 */
export function withLayout(view: ListView, layout: ListLayout, following: Following): ListView {
  const before = view.layout
  if (!layout.room) return { ...view, layout }
  const held = before.room ? startKeepingItems(view, layout) : undefined
  const isResized =
    before.room !== layout.room || before.columns !== layout.columns || before.lines.length !== layout.lines.length
  const isOther = activeId(before) !== activeId(layout)
  const isLost = held === undefined || isResized
  if (layout.active === null || !(isOther || isLost)) return scrolledTo(view, layout, held ?? view.start)
  if (!isLost && following === 'stay' && isInSight(layout, held, layout.active)) return scrolledTo(view, layout, held)
  const to = startFor(layout, layout.active)
  if (isLost || following !== 'glide') return scrolledTo(view, layout, to, true)
  return {
    ...scrolledTo(view, layout, held),
    move: { to: inside(layout, to), near: layout.room / 2 + 2 * layout.lines.length },
  }
}

/** Scrolls an item to the middle. */
export const scrolledToItem = (view: ListView, position: number): ListView =>
  scrolledTo(view, view.layout, startFor({ ...view.layout, aim: 'middle' }, position), true)

/** Mounts one more of the lines that are not visible yet. Several at once would delay the frame. */
export function withNextLine(view: ListView): ListView {
  const { first, last } = linesToDraw(view)
  const drawn = { first: Math.max(first, view.drawn.first), last: Math.min(last, view.drawn.last) }
  if (drawn.last < last) drawn.last++
  else if (drawn.first > first) drawn.first--
  return { ...view, drawn }
}
export function isComplete(view: ListView): boolean {
  const { first, last } = linesToDraw(view)
  return view.drawn.first === first && view.drawn.last === last
}

/** Returns the positions of the items in some lines. */
export const itemsIn = ({ items, columns }: ListLayout, { first, last }: Span): Span => ({
  first: Math.min(items.length, first * columns),
  last: Math.min(items.length, last * columns),
})

export function linesInSight({ lines, room }: ListLayout, start: number): Span {
  if (!room || !lines.count) return nothing
  return { first: lines.at(start), last: lines.at(start + room - 1) + 1 }
}

function linesToDraw({ layout, start }: ListView): Span {
  const { first, last } = linesInSight(layout, start)
  return { first: Math.max(0, first - layout.overscan), last: Math.min(layout.lines.count, last + layout.overscan) }
}

/** Places the list at a scroll position. With `isMove`, a running glide ends. */
function scrolledTo(view: ListView, layout: ListLayout, wanted: number, isMove = false): ListView {
  const start = inside(layout, wanted)
  const known = { first: view.drawn.first, last: Math.min(view.drawn.last, layout.lines.count) }
  const isThere = start === view.start && !(isMove && view.move?.near)
  const move = isThere ? view.move : { to: start }
  return { layout, start, drawn: covering(known, linesInSight(layout, start)), move }
}
const inside = ({ lines, room }: ListLayout, start: number) =>
  clamp(Math.round(start), 0, Math.max(0, lines.total - room))

/** Returns the lines to mount. Those that are already mounted stay as long as they touch the visible ones. */
function covering(drawn: Span, seen: Span): Span {
  if (drawn.last < seen.first || drawn.first > seen.last) return seen
  return { first: Math.min(drawn.first, seen.first), last: Math.max(drawn.last, seen.last) }
}

const activeId = ({ items, active }: ListLayout) => (active === null ? null : (items.idAt(active) ?? 'end'))
const lineOf = ({ columns }: ListLayout, position: number) => Math.floor(position / columns)

function startFor(layout: ListLayout, position: number): number {
  const { lines, room, aim } = layout
  const line = lineOf(layout, position)
  const start = lines.startOf(line)
  return aim === 'middle' ? (start + lines.startOf(line + 1) - room) / 2 : start - aim
}

function isInSight(layout: ListLayout, start: number, position: number): boolean {
  const line = lineOf(layout, position)
  return layout.lines.startOf(line) < start + layout.room && layout.lines.startOf(line + 1) > start
}

/** Returns the scroll position at which the visible items keep their place, or undefined when none of them is left. */
function startKeepingItems({ layout: before, start }: ListView, layout: ListLayout): number | undefined {
  if (before.items === layout.items && before.lines === layout.lines) return start
  const seen = itemsIn(before, linesInSight(before, start))
  const isActiveSeen = before.active !== null && before.active >= seen.first && before.active < seen.last
  const positions = isActiveSeen ? [before.active!] : []
  for (let position = seen.first; position < seen.last; position++) positions.push(position)
  for (const position of positions) {
    const now = layout.items.indexOf(before.items.idAt(position)!)
    if (now < 0) continue
    return start + layout.lines.startOf(lineOf(layout, now)) - before.lines.startOf(lineOf(before, position))
  }
}
