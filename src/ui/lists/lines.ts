/** From `first` up to, but not including, `last`. */
export interface Span {
  first: number
  last: number
}

/** Where the lines of a list lie along the way it scrolls. A line is a row of a grid, or one thumbnail of a strip. */
export interface Lines {
  readonly count: number
  /** What a usual line takes. */
  readonly length: number
  /** The line after the last begins where the last one ends. */
  startOf(line: number): number
  /** The line that covers an offset, or the nearest. */
  at(offset: number): number
  /** What all take, with the room around them. */
  readonly total: number
}

interface Even {
  /** Of the first and the last line, where they differ. */
  first?: number
  last?: number
  /** Free room before and after all lines. */
  padding?: number
}

export function evenLines(
  count: number,
  length: number,
  { first = length, last = length, padding = 0 }: Even = {},
): Lines {
  const longer = first - length
  const startOf = (line: number) =>
    padding + line * length + (line > 0 ? longer : 0) + (count > 0 && line >= count ? last - length : 0)
  return {
    count,
    length,
    startOf,
    at: offset => clamp(Math.floor((offset - padding - longer) / length), 0, Math.max(0, count - 1)),
    total: startOf(count) + padding,
  }
}

interface Groups {
  /** Room after the first line of each group. */
  border?: number
  /** Room after each group. */
  gap: number
  /** Of one more line, after all groups. */
  end?: number
}

/**
 * Lines that stand together in groups. `firsts`: the first line of each. No place is noted for each line: to fill that
 * much new memory takes longer than all else about a list.
 */
export function groupedLines(count: number, length: number, firsts: readonly number[], options: Groups): Lines {
  const { border = 0, gap, end } = options
  const startOf = (line: number): number => {
    if (line > count) return startOf(count) + (end ?? 0)
    const group = lastAtMost(firsts.length, line, at => firsts[at]!)
    const groupsBefore = line < count ? group : firsts.length
    const isInside = line < count && line > firsts[group]!
    return line * length + groupsBefore * (border + gap) + (isInside ? border : 0)
  }
  const all = end === undefined ? count : count + 1
  return { count: all, length, startOf, at: offset => lastAtMost(all, offset, startOf), total: startOf(all) }
}

/** The last one whose value is not above the given one; the first if all are. */
function lastAtMost(count: number, value: number, valueAt: (at: number) => number): number {
  let low = 0
  let high = Math.max(0, count - 1)
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if (valueAt(middle) <= value) low = middle
    else high = middle - 1
  }
  return low
}

export const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
