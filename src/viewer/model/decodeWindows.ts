import { type ImageList, resolveNavigationTarget } from './navigation.ts'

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

/** Onwards, unless the last step led back. */
export const directionOf = (index: number, previousIndex: number | null) =>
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

/** Where the next jumps between scenes lead, the most likely one first. */
export function sceneNeighbours(images: ImageList, index: number, previousIndex: number | null): number[] {
  const onwards = directionOf(index, previousIndex) === 1
  const jump = (from: number | null, forwards: boolean) =>
    from === null ? null : resolveNavigationTarget(forwards ? 'NEXT_SCENE' : 'PREVIOUS_SCENE', images, from, false)
  const next = jump(index, onwards)
  const found = [next, jump(next, onwards), jump(index, !onwards)]
  return found.filter(at => at !== null)
}

/**
 * While a key is held, `lead` images pass until a picture is made: begun now, the nearer ones would come too late. They
 * stand last, for those that are being made already.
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
/** What a list shows, then two screens in the direction in which it is scrolled, then one on the other side. */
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
 * Thumbnails are small: hundreds lie ready, so that whoever hurries through a shoot sees each photograph. First come those
 * that the next keys reach, both ends of the list among them, then what the lists show (`listed`), wherever they have been
 * scrolled to, then what lies next to the ends, then all others by distance. The first `exact` ones can be seen or soon
 * will be. `isOver`: somebody looks over all of them, and at no large picture: the list comes first.
 */
export function thumbnailOrder(
  index: number,
  previousIndex: number | null,
  length: number,
  listed: readonly number[],
  depth: DecodeDepth,
  isOver = false,
): { order: number[]; exact: number } {
  const around = decodeOrder(index, previousIndex, length, depth)
  const next = [...around.slice(0, 4), 0, length - 1, ...around.slice(0, NEXT)]
  const inList = listed.filter(at => at >= 0 && at < length)
  const order = new Set(isOver ? [...inList, ...next] : [...next, ...inList])
  const exact = order.size
  for (let step = 0; step < Math.min(ENDS, length); step++) {
    order.add(step)
    order.add(length - 1 - step)
  }
  for (const at of around) order.add(at)
  return { order: [...order], exact }
}
