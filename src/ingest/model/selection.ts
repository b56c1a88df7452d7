import type { ListItems } from '../../ui/lists/listView.ts'
import type { IngestState } from '../state.ts'
import type { CardImage } from './cardImages.ts'
import { imagesOfFolders } from './folders.ts'

/** The photographs of all chosen folders, each once: a folder and a card that it lies on can both be origins. */
export function activeImages(origins: IngestState['origins']): CardImage[] {
  const lists = origins.map(({ folders, chosenFolders, includeSubfolders }) =>
    imagesOfFolders(folders, chosenFolders, includeSubfolders),
  )
  if (lists.filter(({ length }) => length).length < 2) return lists.flat()
  return [...new Map(lists.flat().map(image => [image.path, image])).values()]
}

export type SortedImages = ListItems & { at(position: number): CardImage | undefined }

/** As the grid shows them: by their names, whatever card they lie on. */
export function sortedImages(images: readonly CardImage[], direction: IngestState['sortDirection']): SortedImages {
  const sign = direction === 'asc' ? 1 : -1
  const sorted = images.toSorted(({ filename: one }, { filename: other }) =>
    one < other ? -sign : one > other ? sign : 0,
  )
  let places: Map<string, number> | undefined
  return {
    length: sorted.length,
    at: position => sorted[position],
    idAt: position => sorted[position]?.path,
    indexOf(path) {
      places ??= new Map(sorted.map(({ path }, place) => [path, place]))
      return places.get(path) ?? -1
    },
  }
}

/**
 * The selection after a click. With Shift all from the nearest selected photograph up to this one are selected too; where
 * two are equally near, the earlier one counts.
 */
export function selectionAfterClick(
  selected: ReadonlySet<string>,
  position: number,
  images: SortedImages,
  isRange: boolean,
): ReadonlySet<string> {
  const path = images.idAt(position)
  if (path === undefined) return selected
  if (!isRange) return selected.has(path) ? selected.difference(new Set([path])) : new Set(selected).add(path)
  if (selected.has(path)) return selected
  const next = new Set(selected)
  const nearest = nearestSelected(selected, position, images) ?? position
  for (let at = Math.min(nearest, position); at <= Math.max(nearest, position); at++) next.add(images.idAt(at)!)
  return next
}

function nearestSelected(selected: ReadonlySet<string>, position: number, images: ListItems): number | undefined {
  if (!selected.size) return undefined
  for (let far = 1; far < images.length; far++)
    for (const at of [position - far, position + far]) if (selected.has(images.idAt(at) ?? '')) return at
  return undefined
}
