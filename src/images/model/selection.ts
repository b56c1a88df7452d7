import { type Order, placeOf, type Records, recordAt, recordOf } from '../../core/records.ts'
import type { Asset } from './image.ts'

/** The images that a view shows, in its order, and the one that is looked at. */
export interface Shown {
  ids: readonly string[]
  order: Order
  activeId: string | null
}
const indexIn = ({ ids, order }: Shown, id: string | null) =>
  id === null ? -1 : order.positionOf(placeOf({ ids }, id) ?? -1)
const idAt = ({ ids, order }: Shown, index: number) => ids[order.places[index] ?? -1]

/**
 * What becomes active and selected when the active image is no longer shown; null when all is well. `images`: where the
 * active one belongs to a collapsed stack, which another image stands for then.
 */
export function fixUpSelection(
  shown: Shown,
  before: Shown,
  selectedIds: readonly string[],
  images: Records<Asset> | null,
): { value: string; selection: string[] } | null {
  const { activeId } = shown
  if (indexIn(shown, activeId) >= 0) return null
  const first = idAt(shown, 0)
  if (first === undefined) return null
  const stillSelected = selectedIds.filter(id => indexIn(shown, id) >= 0)
  const value =
    (activeId !== null &&
      ((selectedIds.at(-1) === activeId && stillSelected.at(-1)) ||
        (images && fromStack(images, shown, activeId)) ||
        nearestVisibleNeighbour(shown, before, activeId))) ||
    first
  return { value, selection: stillSelected.length > 1 ? [...new Set([...stillSelected, value])] : [value] }
}

function fromStack(images: Records<Asset>, shown: Shown, activeId: string): string | undefined {
  const group = recordOf(images, activeId)?.duplicateGroupId
  if (!group) return undefined
  let first: string | undefined
  for (const place of shown.order.places) {
    const image = recordAt(images, place)!
    if (image.duplicateGroupId !== group) continue
    if (image.isDuplicatePrimary) return image.id
    first ??= image.id
  }
  return first
}

/**
 * The image that stood closest and is still shown; at the same distance the one after it. One that did not stand there
 * came back by undo: what was looked at until then stays.
 */
function nearestVisibleNeighbour(shown: Shown, before: Shown, activeId: string): string | undefined {
  const former = indexIn(before, activeId)
  const index = former < 0 ? indexIn(before, before.activeId) : former
  if (index < 0) return undefined
  for (let distance = 0; distance < before.order.places.length; distance++)
    for (const neighbour of [idAt(before, index + distance), idAt(before, index - distance)])
      if (neighbour !== undefined && indexIn(shown, neighbour) >= 0) return neighbour
  return undefined
}
