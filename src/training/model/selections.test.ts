/*
 * Checks how selections change and which of them reach the training request. The first test passes
 * one selection through selecting all, selecting none and toggling, each step working on an
 * earlier result. The second builds items from two listings and checks their order in both
 * directions.
 */
import { expect, test } from 'vitest'
import { itemsOfCatalog } from './builderCatalogs.ts'
import {
  type BuilderCatalogItem,
  orderByAvailability,
  selectionState,
  selectionsToTrainArgs,
  withAllSelected,
  withItemToggled,
  withNoneSelected,
} from './selections.ts'

const item = (catalogPath: string, id: number, change: Partial<BuilderCatalogItem> = {}): BuilderCatalogItem => ({
  id,
  catalogPath,
  exists: true,
  lastEditedAt: null,
  filteredImageCount: 1,
  availableCount: 1,
  unfilteredCount: 1,
  isInPreviousTraining: false,
  ...change,
})

test('selecting all or none changes only shown items, and learned ones stay', () => {
  const learned = item('a', 5, { isInPreviousTraining: true })
  const shown = [learned, item('a', 6), item('b', 5)]
  const before = {
    a: { folderIds: [5, 9], collectionIds: [1] },
    c: { folderIds: [7], collectionIds: [] },
  }
  // Folder 9 of a is dropped, because the list is replaced by the ids shown, while its collections
  // stay. Ids can repeat between catalogs, so folder 5 is chosen separately in a and in b.
  const all = withAllSelected(before, 'folders', shown)
  expect(all).toEqual({
    a: { folderIds: [5, 6], collectionIds: [1] },
    b: { folderIds: [5], collectionIds: [] },
    c: before.c,
  })
  expect(selectionState(all, 'folders', shown)).toEqual({ isAllSelected: true, isNoneSelected: false })

  const none = withNoneSelected(all, 'folders', shown)
  expect(none).toEqual({
    a: { folderIds: [5], collectionIds: [1] },
    b: { folderIds: [], collectionIds: [] },
    c: before.c,
  })
  // Folder 5 of a is still selected, but learned items are set aside before the check, so this
  // counts as none.
  expect(selectionState(none, 'folders', shown)).toEqual({ isAllSelected: false, isNoneSelected: true })
  expect(withItemToggled(none, 'folders', learned)).toBeUndefined()
  const chosen = { profileId: 's', filters: {}, selections: none }
  const [a, b, c] = ['a', 'b', 'c'].map(catalogPath => ({ catalogPath }))
  const ofA = { ...a, folderIds: [5], collectionIds: [1] }
  // The entry of b now has two empty lists, so it is left out of the request.
  expect(selectionsToTrainArgs(chosen, [a!, b!, c!]).catalogs).toEqual([
    ofA,
    { ...c, folderIds: [7], collectionIds: [] },
  ])
  // The selection still holds c, but a catalog is sent only if it is also among those shown.
  const isDriveOfCAway = selectionsToTrainArgs(chosen, [a!, b!])
  expect(isDriveOfCAway.catalogs).toEqual([ofA])
})

test.each([
  ['desc', [3, 1, 2, 5, 4]],
  ['asc', [2, 1, 3, 4, 5]],
] as const)('%s: those that can be learned from come first, by their last edit', (direction, expected) => {
  const counted = (id: number, lastEditedAt: number | null) => ({
    id,
    lastEditedAt,
    exists: true,
    filteredImageCount: 1,
    absolutePath: '/',
  })
  const filtered = { a: [counted(1, 100), counted(2, null), counted(3, 300), counted(4, 10), counted(5, 20)] }
  // Folders 4 and 5 are not in this listing, so they are expected last in both directions, even
  // after the undated folder 2.
  const available = { a: filtered.a.slice(0, 3) }
  const items = itemsOfCatalog('a', 'folders', { filtered, available }, {}, direction)
  expect(orderByAvailability(items, direction).map(({ id }) => id)).toEqual(expected)
})
