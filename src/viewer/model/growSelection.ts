export type SelectionStep =
  | 'SELECT_NEXT_IMAGE'
  | 'SELECT_PREVIOUS_IMAGE'
  | 'SELECT_TO_FIRST_IMAGE'
  | 'SELECT_TO_LAST_IMAGE'
  | 'SELECT_NEXT_GRID_ROW'
  | 'SELECT_PREVIOUS_GRID_ROW'

interface View {
  /** How many images the view shows. */
  count: number
  /** The number of columns of the grid, or 0 without a grid. */
  columns: number
}

/**
 * Returns the selection after Shift and an arrow key, as positions in the view. The active image, the anchor, does not
 * move: steps away from it select more images, steps towards it fewer.
 */
export function growSelection(
  step: SelectionStep,
  selected: Uint32Array,
  anchor: number,
  { count, columns }: View,
): Uint32Array {
  if (!selected.length) return growSelection(step, Uint32Array.of(anchor), anchor, { count, columns })
  const first = selected[0]!
  const last = selected.at(-1)!
  const isAnchorLast = selected.length > 1 && last === anchor
  const isAnchorFirst = selected.length > 1 && first === anchor
  const length = step.endsWith('GRID_ROW') ? columns : 1
  switch (step) {
    case 'SELECT_NEXT_IMAGE':
    case 'SELECT_NEXT_GRID_ROW': {
      if (!isAnchorLast) return joined(selected, between(last + 1, Math.min(last + length, count - 1)))
      const from = Math.min(first + length, anchor)
      return selected.subarray(selected.findIndex(position => position >= from))
    }
    case 'SELECT_PREVIOUS_IMAGE':
    case 'SELECT_PREVIOUS_GRID_ROW': {
      if (!isAnchorFirst) return joined(between(Math.max(first - length, 0), first - 1), selected)
      const to = Math.max(last - length, anchor)
      return selected.subarray(0, selected.findLastIndex(position => position <= to) + 1)
    }
    case 'SELECT_TO_FIRST_IMAGE':
      return between(0, anchor)
    case 'SELECT_TO_LAST_IMAGE':
      return between(anchor, count - 1)
  }
}

/** Returns the end of the selection that has changed, which lists scroll to. */
export function changedEnd(before: Uint32Array, after: Uint32Array): number | undefined {
  if (after[0] !== before[0]) return after[0]
  return after.at(-1) === before.at(-1) ? undefined : after.at(-1)
}

function between(from: number, to: number): Uint32Array {
  const positions = new Uint32Array(Math.max(0, to - from + 1))
  for (let at = 0; at < positions.length; at++) positions[at] = from + at
  return positions
}

function joined(a: Uint32Array, b: Uint32Array): Uint32Array {
  const all = new Uint32Array(a.length + b.length)
  all.set(a)
  all.set(b, a.length)
  return all
}
