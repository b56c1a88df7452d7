import { type ImageList, resolveNavigationTarget } from './navigation.ts'

/** How many pictures to prepare around the active one. */
interface DecodeDepth {
  ahead: number
  behind: number
}

/** Returns up to `count` indices of a list beside the given one, nearest first. */
export function stepIndices(index: number, count: number, direction: 1 | -1, length: number): number[] {
  const steps: number[] = []
  for (let step = 1; step <= count; step++) {
    const at = index + step * direction
    if (at >= 0 && at < length) steps.push(at)
  }
  return steps
}

/** Returns 1 for forward, or -1 if the last step went back. */
export const directionOf = (index: number, previousIndex: number | null) =>
  previousIndex !== null && previousIndex > index ? -1 : 1

/**
 * Returns the active image first, then its neighbours by distance, those in the direction of travel before the others.
 */
export function decodeOrder(index: number, previousIndex: number | null, length: number, depth: DecodeDepth): number[] {
  const direction = directionOf(index, previousIndex)
  const ahead = stepIndices(index, depth.ahead, direction, length)
  const behind = stepIndices(index, depth.behind, direction === 1 ? -1 : 1, length)
  // One step back for every two ahead, so that turning round does not wait either.
  const order = [index]
  for (let at = 0, back = 0; at < ahead.length || back < behind.length; at++) {
    if (at < ahead.length) order.push(ahead[at]!)
    if ((at % 2 === 1 || at >= ahead.length) && back < behind.length) order.push(behind[back++]!)
  }
  return order
}

/** Returns where the next jumps between scenes lead, the most likely one first. */
export function sceneNeighbours(images: ImageList, index: number, previousIndex: number | null): number[] {
  const onwards = directionOf(index, previousIndex) === 1
  const jump = (from: number | null, forwards: boolean) =>
    from === null ? null : resolveNavigationTarget(forwards ? 'NEXT_SCENE' : 'PREVIOUS_SCENE', images, from, false)
  const next = jump(index, onwards)
  const found = [next, jump(next, onwards), jump(index, !onwards)]
  return found.filter(at => at !== null)
}

/**
 * Returns the pictures to prepare while a key is held. `lead` images pass until a picture is ready, so nearer ones
 * would be late if they were begun now. They come last, so that those already in progress are still finished.
 */
export function passingOrder(index: number, previousIndex: number | null, length: number, lead: number, count: number) {
  const direction = directionOf(index, previousIndex)
  const left = direction === 1 ? length - 1 - index : index
  const first = Math.min(lead, left)
  const inTime = stepIndices(index + (first - 1) * direction, count, direction, length)
  return [...inTime, ...stepIndices(index, first - 1, direction, length).reverse()]
}

/** Positions from `first` up to, but not including, `last`. */
export interface Span {
  first: number
  last: number
}
/**
 * Returns the positions that a list shows, then two screens in the direction of scrolling, then one on the other side.
 */
export function listOrder({ first, last }: Span, direction: 1 | -1): number[] {
  const count = last - first
  const from = (start: number, length: number, step: 1 | -1) => Array.from({ length }, (_, at) => start + at * step)
  const ahead = direction === 1 ? from(last, 2 * count, 1) : from(first - 1, 2 * count, -1)
  const behind = direction === 1 ? from(first - 1, count, -1) : from(last, count, 1)
  return [...from(first, count, 1), ...ahead, ...behind]
}

const NEXT = 24
const ENDS = 12

/**
 * Returns the order in which to prepare thumbnails. They are small, so hundreds can be ready, and each photograph is
 * seen even at high speed. First come those that the next keys reach, with both ends of the list, then those in the
 * visible lists (`listed`), wherever they are scrolled, then the neighbours of both ends, then all others by distance.
 * The first `exact` ones are visible or soon will be. With `hasOnlyThumbnails`, the view shows only thumbnails, and the
 * lists come first.
 */
export function thumbnailOrder(
  index: number,
  previousIndex: number | null,
  length: number,
  listed: readonly number[],
  depth: DecodeDepth,
  hasOnlyThumbnails = false,
): { order: number[]; exact: number } {
  const around = decodeOrder(index, previousIndex, length, depth)
  const next = [...around.slice(0, 4), 0, length - 1, ...around.slice(0, NEXT)]
  const inList = listed.filter(at => at >= 0 && at < length)
  const order = new Set(hasOnlyThumbnails ? [...inList, ...next] : [...next, ...inList])
  const exact = order.size
  for (let step = 0; step < Math.min(ENDS, length); step++) {
    order.add(step)
    order.add(length - 1 - step)
  }
  for (const at of around) order.add(at)
  return { order: [...order], exact }
}
