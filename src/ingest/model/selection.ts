import type { ListItems } from '../../ui/lists/listView.ts'
import type { IngestState } from '../state.ts'
import type { MarkedImage, Marks } from './cardImages.ts'
import { imagesOfFolders } from './folders.ts'

/**
 * Returns the photographs of all chosen folders, each only once: a folder and the card that contains it can both be
 * listed.
 */
export function activeImages(origins: IngestState['origins']): MarkedImage[] {
  const all = origins.flatMap(({ folders, chosenFolders, includeSubfolders }) =>
    imagesOfFolders(folders, chosenFolders, includeSubfolders),
  )
  if (origins.length < 2) return all
  const seen = new Set<number>()
  return all.filter(({ mark }) => seen.size < seen.add(mark).size)
}

export function countMarked(images: readonly MarkedImage[], marks: Marks): number {
  let count = 0
  for (const { mark } of images) count += marks[mark]!
  return count
}

/** Marks only these photographs. */
export function onlyMarked(images: readonly MarkedImage[], marks: Marks): Marks {
  const next = new Uint8Array(marks.length)
  for (const { mark } of images) next[mark] = 1
  return next
}

export type SortedImages = ListItems & { readonly all: readonly MarkedImage[] }

/** Sorts photographs for the grid by name, regardless of their card. */
export function sortedImages(images: readonly MarkedImage[], direction: IngestState['sortDirection']): SortedImages {
  const sign = direction === 'asc' ? 1 : -1
  const all = images.toSorted(({ filename: one }, { filename: other }) =>
    one < other ? -sign : one > other ? sign : 0,
  )
  let places: Map<string, number> | undefined
  return {
    all,
    length: all.length,
    idAt: position => all[position]?.path,
    indexOf(path) {
      places ??= new Map(all.map(({ path }, place) => [path, place]))
      return places.get(path) ?? -1
    },
  }
}

/**
 * Returns the marks after a click on a photograph. With Shift, all photographs between it and the nearest marked one
 * are marked too. If two are equally near, the earlier one counts.
 */
export function marksAfterClick(marks: Marks, position: number, { all }: SortedImages, isRange: boolean): Marks {
  const { mark } = all[position]!
  if (isRange && marks[mark]) return marks
  const next = marks.slice()
  next[mark] = marks[mark] ? 0 : 1
  if (!isRange) return next
  const nearest = nearestMarked(marks, position, all) ?? position
  for (let at = Math.min(nearest, position); at <= Math.max(nearest, position); at++) next[all[at]!.mark] = 1
  return next
}

function nearestMarked(marks: Marks, position: number, all: readonly MarkedImage[]): number | undefined {
  for (let far = 1; far < all.length; far++)
    for (const at of [position - far, position + far]) if (all[at] && marks[all[at].mark]) return at
  return undefined
}
