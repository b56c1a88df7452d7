/** A range from `first` up to, but not including, `last`. */
export interface Span {
  first: number
  last: number
}

/**
 * The position of each line in the direction in which a list scrolls. A line is a row of a grid, or one thumbnail of a
 * strip.
 */
export interface Lines {
  readonly count: number
  /** The length of an ordinary line. */
  readonly length: number
  /** Returns where a line begins. The line after the last one begins where the last one ends. */
  startOf(line: number): number
  /** Returns the line at an offset, or the nearest one. */
  at(offset: number): number
  /** The length of all lines, with the padding around them. */
  readonly total: number
}

interface Even {
  /** The lengths of the first and the last line, if they differ. */
  first?: number
  last?: number
  /** The space before and after all lines. */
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
  /** The space after the first line of each group. */
  border?: number
  /** The space after each group. */
  gap: number
  /** The length of one more line after all groups. */
  end?: number
}

/**
 * Returns lines that stand in groups. `firsts` holds the first line of each. Positions are computed when needed:
 * storing one for each line would take longer than everything else about a list, because so much memory would be new.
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

/** Returns the last index whose value is not above the given one, or the first if all are. */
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
