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

/** `starts`: where each line begins, and at last the end of them all. */
export function unevenLines(starts: Float64Array, length: number): Lines {
  const count = starts.length - 1
  return {
    count,
    length,
    startOf: line => starts[clamp(line, 0, count)]!,
    at(offset) {
      let low = 0
      let high = Math.max(0, count - 1)
      while (low < high) {
        const middle = (low + high + 1) >> 1
        if (starts[middle]! <= offset) low = middle
        else high = middle - 1
      }
      return low
    },
    total: starts[count]!,
  }
}

export const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
