/*
 * Checks which images are displayed and in what order, by building a small store, dispatching
 * actions and reading the selectors. Most tests compare the displayed ids as one string, so a
 * single expectation covers both order and omissions. The cases cover sort options, scenes,
 * stacks, the scenes view and the active image. The last two guard stability: the order must not
 * change needlessly after a rating or while capture times are incomplete.
 */
import { describe, expect, test } from 'vitest'
import { type SmallImage, storeWith } from '../../test/smallProject.ts'
import { routeChanged } from '../core/surroundings.ts'
import { filterValueAdded, imagesMetadataChanged, setSortOption } from '../images/images.ts'
import type { SortKey } from '../images/model/sort.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { preferencesActions } from '../preferences/state.ts'
import { projectUpdatedFromEngine } from '../projects/state.ts'
import {
  selectActiveImageIndex,
  selectDisplayedImageIds,
  selectDisplayedOrder,
  selectImageIndexRanges,
  selectUnfilteredDisplayedImageIds,
} from './select.ts'

type Images = Record<string, SmallImage>
/**
 * Gives a capture time in whole seconds after the epoch, so at(2) is one second later than at(1).
 */
const at = (second: number) => ({ capture_time: new Date(second * 1000).toISOString() })
/**
 * In these tests images with a rating of 3 pass this filter, and images without a rating do not.
 */
const onlyStars = filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 })
const shown = (store: ReturnType<typeof storeWith>) => selectDisplayedImageIds(store.getState()).join(' ')

// In reverse, the whole order is turned round, ties included: c a b becomes b a c. In the scene
// case, B starts with b1 at second 2 and so precedes x at second 3, although b2, which is ranked
// first, was taken at second 5. In the last case b stays in the middle, and c and a share the
// outer places by rank.
test.each<[string, SortKey, Images, expected: string]>([
  [
    'equal times are sorted by name, with numbers as numbers and regardless of case',
    'captureTime',
    { img10: at(1), IMG2: at(1), img1: at(2) },
    'IMG2 img10 img1',
  ],
  ['images without a time come last', 'captureTime', { b: {}, a: {}, c: at(5) }, 'c a b'],
  ['images without a time come first in reverse order', 'captureTimeReverse', { b: {}, a: {}, c: at(5) }, 'b a c'],
  ['sorted by name', 'filename', { b: at(1), a10: at(2), a9: at(3) }, 'a9 a10 b'],
  [
    'scenes are sorted by their first image and ranked within, with other images between them',
    'sceneRank',
    {
      b2: { ...at(5), scene: 'B', distill_rank: 0 },
      b1: { ...at(2), scene: 'B', distill_rank: 1 },
      x: at(3),
      a: { ...at(1), scene: 'A' },
    },
    'a b2 b1 x',
  ],
  [
    'an image without a rank keeps its place among ranked ones',
    'sceneRank',
    {
      a: { ...at(1), scene: 'A', distill_rank: 2 },
      b: { ...at(2), scene: 'A' },
      c: { ...at(3), scene: 'A', distill_rank: 0 },
    },
    'c b a',
  ],
])('%s', (_, option, images, expected) => {
  const store = storeWith(images)
  store.dispatch(setSortOption(option))
  expect(shown(store)).toBe(expected)
})

test('a sort option from a later version is replaced by the default', () => {
  const store = storeWith({ b: at(1), a: at(2) })
  store.dispatch(preferencesActions.setDefaultSortOrder('filename'))
  // The cast is needed because the type does not admit an unknown option. The stored value is
  // passed over and the preference, filename, applies.
  store.dispatch(setSortOption('byMood' as SortKey))
  expect(shown(store)).toBe('a b')
  // Now neither value is known, so sceneRank is used. Without scenes that leaves the order of
  // capture, with b at second 1 before a at second 2.
  store.dispatch(preferencesActions.setDefaultSortOrder('byMood' as 'filename'))
  expect(shown(store)).toBe('b a')
})

test('a scene is sorted by its first passing image', () => {
  const store = storeWith({
    a1: { ...at(1), scene: 'A' },
    b1: { ...at(2), scene: 'B', rating: 3 },
    a2: { ...at(3), scene: 'A', rating: 3 },
  })
  expect(shown(store)).toBe('a1 a2 b1')
  // The filter removes a1, so A now starts with a2 at second 3, behind b1 at second 2.
  store.dispatch(onlyStars)
  expect(shown(store)).toBe('b1 a2')
})

describe('stacks', () => {
  const images = {
    a: at(1),
    p: { ...at(2), stack: 'g' },
    q: { ...at(3), stack: 'g', rating: 3 },
    r: { ...at(4), stack: 'g', rating: 3 },
    b: { ...at(5), rating: 3 },
  }

  test('show their primary, or the first image that passes', () => {
    const store = storeWith(images, { stacked: true })
    expect(shown(store)).toBe('a p b')
    // Ranges count from 1 and include the images hidden in a stack: p stands for p, q and r, hence
    // 2 to 4, and b follows at 5.
    expect([0, 1, 2].map(selectImageIndexRanges(store.getState()).at)).toEqual([
      { startIndex: 1, endIndex: 1 },
      { startIndex: 2, endIndex: 4 },
      { startIndex: 5, endIndex: 5 },
    ])
    // The primary p has no rating, so q represents the stack. Since q and r both pass, b becomes
    // number 3.
    store.dispatch(onlyStars)
    expect(shown(store)).toBe('q b')
    expect(selectImageIndexRanges(store.getState()).at(1)).toEqual({ startIndex: 3, endIndex: 3 })
  })

  test('are expanded while duplicate detection is turned off', () => {
    expect(shown(storeWith(images))).toBe('a p q r b')
  })
})

// In the second case no image has a scene, and leaving out such images would empty the view.
test.each([
  ['only images in scenes', { a: { ...at(1), scene: 'A' }, x: at(2), b: { ...at(3), scene: 'B' } }, 'a b'],
  ['all while no scene is found', { a: at(1), x: at(2) }, 'a x'],
])('the scenes view shows %s', (_, images, expected) => {
  const store = storeWith(images)
  store.dispatch(routeChanged('/project/scenes'))
  expect(shown(store)).toBe(expected)
  expect(selectUnfilteredDisplayedImageIds(store.getState()).join(' ')).toBe(expected)
})

test('the active image has an index only while it is shown', () => {
  const store = storeWith({ a: at(1), b: at(2), c: at(3) })
  store.dispatch(setActiveImageId({ value: 'c', trigger: 'click', navigationType: 'adhoc' }))
  expect(selectActiveImageIndex(store.getState())).toBe(2)
  // No image here has a rating, so the filter hides c while it is still the active image.
  store.dispatch(onlyStars)
  expect(selectActiveImageIndex(store.getState())).toBeNull()
})

test('a rating moves nothing if no filter depends on it', () => {
  const store = storeWith({ a: at(1), b: at(2) })
  const before = selectDisplayedOrder(store.getState())
  store.dispatch(imagesMetadataChanged({ update: [{ id: 'b', rating: 5 }] }))
  // Compares identity, not content: the same object has to come back, so that whatever is memoized
  // on the order is not computed again.
  expect(selectDisplayedOrder(store.getState())).toBe(before)
})

test('scenes keep their places while capture times are being read', () => {
  const store = storeWith({ a: { scene: 'A' }, b: { ...at(2), scene: 'B' } })
  const project = store.getState().projects.projects.p!
  // Status 0 clears the MetadataRead flag, so a substitute order applies and a stays first. Once
  // the original status is back, real times count and a, which has none, goes last.
  store.dispatch(projectUpdatedFromEngine({ project: { ...project, status: 0 } }))
  expect(shown(store)).toBe('a b')
  store.dispatch(projectUpdatedFromEngine({ project }))
  expect(shown(store)).toBe('b a')
})
