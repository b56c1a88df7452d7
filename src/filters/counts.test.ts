/*
 * Checks the counts of the filter options and the numbers of scenes and the status bar on small
 * projects. Each test builds a store from a few images, runs selectors on its state and, where it
 * matters, dispatches an action and selects again.
 */
import { expect, test } from 'vitest'
import { type SmallImage, storeWith } from '../../test/smallProject.ts'
import { filterValueAdded } from '../images/images.ts'
import { setActiveImageId } from '../images/viewer.ts'
import { expandDuplicateGroup } from '../projects/state.ts'
import {
  selectCameraFilterOptions,
  selectDateFilterOptions,
  selectFocusScoreCounts,
  selectHasRatings,
  selectRatingCounts,
  selectToolbarFilterTypes,
} from './counts.ts'
import { selectActiveScene, selectBestFocusInScene, selectSceneMetadataById, selectStatusBarIndices } from './scenes.ts'

/**
 * Drops the values with a count of zero, so that a test names only what it expects to find. The
 * values become text keys, which turns the entry for unrated images into `null`.
 */
const counted = (counts: readonly { value: unknown; count: number }[]) =>
  Object.fromEntries(counts.filter(({ count }) => count).map(({ value, count }) => [String(value), count]))

test('a collapsed stack counts once for each distinct value of its images, an expanded one once for each image', () => {
  // The collapsed stack holds 5, 5 and 3, so it adds one to 5 and one to 3, and `x` adds one to
  // `null`. Once expanded, `p` and `q` count separately and 5 rises to 2.
  const store = storeWith(
    { p: { rating: 5, stack: 'g' }, q: { rating: 5, stack: 'g' }, r: { rating: 3, stack: 'g' }, x: {} },
    { stacked: true },
  )
  expect(counted(selectRatingCounts(store.getState()))).toEqual({ null: 1, 3: 1, 5: 1 })
  store.dispatch(expandDuplicateGroup({ projectId: 'p', groupId: 'g' }))
  expect(counted(selectRatingCounts(store.getState()))).toEqual({ null: 1, 3: 1, 5: 2 })
})

test('the toolbar offers filters for what the project contains', () => {
  // The first three types are offered for any project, so they are cut off here.
  const types = (image: SmallImage) => selectToolbarFilterTypes(storeWith({ image }).getState()).slice(3)
  expect([types({}), types({ rating: 1, tagged: true }), types({ color: 'Red' })]).toEqual([
    [],
    ['SHOW_BY_RATING', 'SHOW_BY_TAG'],
    ['SHOW_BY_COLOR'],
  ])
  expect(selectHasRatings(storeWith({}).getState())).toBe(false)
})

test('focus scores count what each choice would show, with a stack counting once', () => {
  // By default a choice counts scores from its number upwards. The stack passes 5 through `q` with
  // 9, and `x` passes with 5, which makes 2. At 6 only the stack is left, and `y` is the one
  // without a score.
  const images = {
    p: { scene: 'A', focus_score: 4, stack: 'g' },
    q: { scene: 'A', focus_score: 9, stack: 'g' },
    x: { scene: 'A', focus_score: 5 },
    y: {},
  }
  const store = storeWith(images, { stacked: true })
  const { counts, noFocusScoresCount } = selectFocusScoreCounts(store.getState())
  expect([counts[1], counts[4], counts[5], counts[6], counts[9], counts[10], counts.all, noFocusScoresCount]).toEqual([
    2, 2, 2, 1, 1, 0, 2, 1,
  ])
  // In exact mode the stack counts at 4 and again at 9, its two distinct scores, while 6 matches
  // nothing.
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_FOCUS_SCORE', filterParam: 'filter-exact' }))
  const exact = selectFocusScoreCounts(store.getState()).counts
  expect([exact[4], exact[5], exact[6], exact[9]]).toEqual([1, 1, 0, 1])
})

test("cameras are distinguished by serial number, and days follow the camera's clock", () => {
  // The two times lie twenty minutes apart around midnight, so a conversion to another time zone
  // could put both on one day. `c` has no capture time and is missing from the dates, though it
  // counts for its camera.
  const images = {
    a: { model: 'R5', serial: '2', capture_time: '2026-07-01T00:10:00.00+00:00' },
    b: { model: 'R5', serial: '1', capture_time: '2026-06-30T23:50:00.00+00:00' },
    c: { model: 'R5', serial: '1' },
  }
  const state = storeWith(images).getState()
  expect(selectCameraFilterOptions(state)).toEqual([
    { model: 'R5', serial: '1', count: 2 },
    { model: 'R5', serial: '2', count: 1 },
  ])
  expect(selectDateFilterOptions(state)).toEqual([
    { date: '30/06/2026', count: 1 },
    { date: '01/07/2026', count: 1 },
  ])
})

test('a stack whose primary is filtered out still counts once in its scene if another member passes', () => {
  // `p` has no rating and fails the filter, while `q` and `r` pass. The stack still counts once,
  // and the warning stays although `p`, the only image given a result here, is filtered out.
  const store = storeWith(
    {
      p: { scene: 'A', stack: 'g', distill_result: 'unlikely' },
      q: { scene: 'A', stack: 'g', rating: 3, distill_rank: 2 },
      r: { scene: 'A', stack: 'g', rating: 3 },
      x: {},
    },
    { stacked: true },
  )
  store.dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 }))
  expect(selectSceneMetadataById(store.getState()).get('A')).toEqual({
    totalSize: 1,
    filteredSize: 1,
    anyImageAssessmentWarnings: true,
  })
  // The rank of `q` is 2, counted from zero, which would read as 3 in a scene of size 1.
  store.dispatch(setActiveImageId({ value: 'q', trigger: 'click', navigationType: 'adhoc' }))
  expect(selectStatusBarIndices(store.getState()), 'not 3 of 1').toMatchObject({ rankDisplayIndex: 1, sceneSize: 1 })
})

test('a scene has a sharpest image only if there are others to compare', () => {
  const scene = (...scores: number[]) =>
    Object.fromEntries(scores.map((focus_score, n) => [`i${n}`, { scene: 'A', focus_score }]))
  const best = (...scores: number[]) => selectBestFocusInScene(storeWith(scene(...scores)).getState(), 'A')
  // Images that tie for the best score are all returned, and the image with score 0 still counts
  // in the total.
  expect(best(8, 8, 5, 0)).toEqual({ ids: ['i0', 'i1'], total: 4 })
  expect(best(8)).toEqual({ ids: [], total: 1 })
  // Having others to compare is not enough: with scores as low as 2 and 1, no image is named.
  expect(best(2, 1).ids).toEqual([])
})

test('the status bar shows the numbers of the active image, its scene and its rank', () => {
  const store = storeWith({
    a: { scene: 'A' },
    ax: {},
    b1: { scene: 'B', distill_rank: 0 },
    b2: { scene: 'B', distill_rank: 1 },
  })
  // `ax` belongs to no scene but counts as one of its own, which makes three with A and B. The
  // totals are known even before an image is active.
  const empty = {
    imageDisplayIndex: null,
    imageCount: 4,
    sceneDisplayIndex: null,
    sceneCount: 3,
    rankDisplayIndex: null,
    sceneSize: null,
  }
  expect(selectStatusBarIndices(store.getState())).toEqual(empty)
  store.dispatch(setActiveImageId({ value: 'b2', trigger: 'click', navigationType: 'adhoc' }))
  expect(selectStatusBarIndices(store.getState())).toEqual({
    ...empty,
    imageDisplayIndex: 4,
    sceneDisplayIndex: 3,
    rankDisplayIndex: 2,
    sceneSize: 2,
  })
  expect(selectActiveScene(store.getState())).toEqual({ type: 'images', sceneId: 'B', imageIds: ['b1', 'b2'] })
})
