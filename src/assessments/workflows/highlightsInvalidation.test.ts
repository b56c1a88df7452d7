/*
 * Checks which actions lead to new highlights, how long that takes, and that a series leads to
 * just one request. The listener is registered once for the whole file, and each test opens its
 * own store. The store's invalidation count is the only thing measured.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'
import { configureAppStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { undo } from '../../images/history.ts'
import { imageAttributesUpdated, imagesFetched, imagesMetadataChanged } from '../../images/images.ts'
import { unstackAllDuplicates } from '../../projects/state.ts'
import { shootHighlightsInvalidationListener } from './highlightsInvalidation.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())
// Stands in for the feature check: highlights apply to this one project id.
shootHighlightsInvalidationListener((_, projectId) => projectId === 'wedding')

/**
 * Five more than the 20 moved images that still count as a small change.
 */
const ids = Array.from({ length: 25 }, (_, at) => `i${at}`)
const move = (count: number, sceneId = 's') =>
  imageAttributesUpdated(ids.slice(0, count).map(id => ({ id, attributesToUpdate: { sceneId } })))
/**
 * Used alone and followed by an undo, which turns the picture a second time.
 */
const turn = imagesMetadataChanged({ update: [{ id: 'i0', rotation: 90 }] })

/**
 * The project is activated before its images arrive, as the listener looks for the active project
 * in the state.
 */
function opened(id: string) {
  const store = configureAppStore()
  store.dispatch(projectActivated({ id }))
  store.dispatch(imagesFetched({ projectId: id, images: smallDocument(Object.fromEntries(ids.map(id => [id, {}]))) }))
  return { ...store, count: () => store.getState().shootHighlights.invalidationCount }
}

// The last column is the expected delay in milliseconds. Only the small move gets the short one;
// in the row with two actions, both would ask, and the second replaces the first.
test.each([
  ['a few images in other scenes', [move(3)], 300],
  ['many images in other scenes', [move(25)], 3000],
  ['a turned picture', [turn], 3000],
  ['a picture turned back', [turn, undo()], 3000],
  ['other stacks', [unstackAllDuplicates({ projectId: 'wedding' })], 3000],
])('%s ask for new highlights, once', async (_, actions, wait) => {
  const { dispatch, count } = opened('wedding')
  for (const action of actions) dispatch(action)
  // One millisecond before the delay ends, nothing may have happened. The next 5000 cover the
  // request itself and would also reveal a second one.
  await vi.advanceTimersByTimeAsync(wait - 1)
  expect(count()).toBe(0)
  await vi.advanceTimersByTimeAsync(5000)
  expect(count()).toBe(1)
})

// The first case changes an image in a way that does not matter, the second changes scenes in a
// project without highlights.
test.each([
  ['a star', 'wedding', imagesMetadataChanged({ update: [{ id: 'i0', rating: 1 }] })],
  ['a shoot without highlights', 'portraits', move(3)],
])('%s asks for none', async (_, project, action) => {
  const { dispatch, count } = opened(project)
  dispatch(action)
  // Longer than the longest delay, so a request that was merely late would be noticed.
  await vi.advanceTimersByTimeAsync(5000)
  expect(count()).toBe(0)
})
