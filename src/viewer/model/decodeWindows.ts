/** How many pictures lie ready around the active one. */
export interface DecodeDepth {
  ahead: number
  behind: number
}

/** The indices next to one, nearest first, that lie in a list. */
export function stepIndices(index: number, count: number, direction: 1 | -1, length: number): number[] {
  const steps: number[] = []
  for (let step = 1; step <= count; step++) {
    const at = index + step * direction
    if (at >= 0 && at < length) steps.push(at)
  }
  return steps
}

/** The indices in the direction of travel, nearest first. */
export function stepsAhead(index: number, previousIndex: number | null, length: number, { ahead }: DecodeDepth) {
  return stepIndices(index, ahead, directionOf(index, previousIndex), length)
}
const directionOf = (index: number, previousIndex: number | null) =>
  previousIndex !== null && previousIndex > index ? -1 : 1

/** The active image first, then its neighbours by distance, those in the direction of travel before the others. */
export function decodeOrder(index: number, previousIndex: number | null, length: number, depth: DecodeDepth): number[] {
  const direction = directionOf(index, previousIndex)
  const ahead = stepIndices(index, depth.ahead, direction, length)
  const behind = stepIndices(index, depth.behind, direction === 1 ? -1 : 1, length)
  // One step back for every two ahead: turning round must not wait either.
  const order = [index]
  for (let at = 0, back = 0; at < ahead.length || back < behind.length; at++) {
    if (at < ahead.length) order.push(ahead[at]!)
    if ((at % 2 === 1 || at >= ahead.length) && back < behind.length) order.push(behind[back++]!)
  }
  return order
}
