/*
 * Drives the rating, colour, tag and rotation functions against the real app store and compares
 * the fields of all images afterwards. `open` loads a small project under a new id, selects images
 * and returns helpers that read or change the store. Store, preferences and recorded events are
 * shared by the tests, so whoever toggles a preference must toggle it back. Changes to images can
 * be read at once, while outcome events arrive later and are polled for.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { type SmallImage, smallDocument } from '../../test/smallProject.ts'
import { appStore } from '../app/store.ts'
import { projectActivated } from '../core/actions.ts'
import { finishNow } from '../core/afterPaint.ts'
import type { AnalyticsEvent } from '../core/analytics.ts'
import { noteKey } from '../core/heldKey.ts'
import { routes } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { routeChanged } from '../core/surroundings.ts'
import { getPromptManager } from '../guidance/promptManager.ts'
import { undo } from '../images/history.ts'
import { filterValueAdded, imagesFetched } from '../images/images.ts'
import type { Asset, Rating } from '../images/model/image.ts'
import { selectAllImages } from '../images/select.ts'
import { setActiveImageId, setZoomState } from '../images/viewer.ts'
import { preferences } from '../preferences/state.ts'
import { projectsFetched } from '../projects/state.ts'
import { hideModal, showModal } from '../ui/modal/state.ts'
import * as ratings from './ratings.ts'
import { imageUpdates } from './workflows/engineFindings.ts'

const events: AnalyticsEvent[] = []
// Vitest hoists this call above the imports, so the factory must not read `events` while it runs;
// the replaced function reads it only when called. The rest of the module stays real. An event is
// built at once, from the state at the moment of tracking.
vi.mock('../core/analytics.ts', async original => ({
  ...(await original<object>()),
  trackAnalyticsEvent(build: (state: RootState, ...args: unknown[]) => AnalyticsEvent, ...args: unknown[]) {
    events.push(build(appStore.getState(), ...args))
  },
}))

beforeAll(() => {
  // Makes a new response for each request, since a body can be read only once.
  vi.stubGlobal('fetch', async () => Response.json({}))
})

/** Opens a project in which some images are selected and the first of them is active. */
async function open(images: Record<string, SmallImage>, selection: string[]) {
  const { dispatch, getState } = appStore
  const projectId = crypto.randomUUID()
  dispatch(projectsFetched({ projects: [{ id: projectId } as never] }))
  dispatch(projectActivated({ id: projectId }))
  dispatch(imagesFetched({ projectId, images: smallDocument(images) }))
  // The selection must not be empty: its first id becomes the active image.
  dispatch(setActiveImageId({ value: selection[0]!, trigger: 'click', navigationType: 'adhoc', selection }))
  return {
    ratings,
    // Reads the store when called. After a second `open`, the helper of the first one therefore
    // shows the images of the second project.
    all: (field: keyof Asset) => Array.from(selectAllImages(getState()), image => image[field]),
    activeId() {
      finishNow()
      return getState().viewer.activeImageId
    },
    showOnly: (rating: number | null) =>
      dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: rating })),
    openFullScreen: () => dispatch(showModal({ type: 'zen-mode' })),
    closeFullScreen: () => dispatch(hideModal()),
    // A toggle, not a setter: a second call restores the former state.
    switchAutoAdvance: () => dispatch(preferences.actions.toggleRatingAutoAdvance()),
    switchClearOnReRate: () => dispatch(preferences.actions.toggleClearOnReRate()),
  }
}

test('a key changes the selected images that are visible, never those that a filter or full screen hides', async () => {
  const { ratings, all, showOnly } = await open({ a: {}, b: { rating: 4 }, c: {} }, ['a', 'b'])
  // Only images without a rating stay visible, so b leaves the selection. Once a has 2 stars it is
  // hidden as well, and the two calls with 5 find nothing to change.
  showOnly(null)
  ratings.rateSelectedImages(2, 'key_press')
  expect(all('rating')).toEqual([2, 4, null])
  ratings.rateSelectedImages(5, 'key_press')
  ratings.rateActiveImage(5, 'key_press')
  expect(all('rating')).toEqual([2, 4, null])

  const others = await open({ a: {}, b: { rating: 4 }, c: {} }, ['a', 'b'])
  // Full screen leaves only the active image visible, so a alone gets the 3 and the quarter turn,
  // although b is selected too.
  others.openFullScreen()
  ratings.rateSelectedImages(3, 'key_press')
  ratings.rotateSelectedImages('CW', 'key_press')
  others.closeFullScreen()
  expect([all('rating'), all('rotation')]).toEqual([
    [3, 4, null],
    [90, null, null],
  ])
})

test('rating one of several compared photographs does not change the comparison', async () => {
  const { ratings, all, activeId, switchAutoAdvance } = await open({ a: { rating: 2 }, b: { rating: 3 } }, ['a', 'b'])
  // Auto-advance is on to prove that functions for the active image never advance: a stays active,
  // and b keeps its 3.
  switchAutoAdvance()
  ratings.tagActiveImage('tagged', 'key_press')
  ratings.clearActiveStarAndColorRatings('key_press')
  switchAutoAdvance()
  expect([all('rating'), activeId()]).toEqual([[null, 3], 'a'])
})

test('giving the same value again clears it only if all images have it and the preference is on', async () => {
  const three = { rating: 3 }
  const { ratings, all, switchClearOnReRate } = await open({ a: three, b: three, c: { rating: 2 } }, ['a', 'b', 'c'])
  events.length = 0
  ratings.rateSelectedImages(3, 'key_press')
  ratings.rateSelectedImages(3, 'key_press') // nothing to store, and no outcome
  ratings.colorImage('c', 'Red')
  const outcomes = () => events.flatMap(({ topic }) => (topic.endsWith('_outcome') ? topic : []))
  // The list must match exactly, so an outcome from the second, unchanged rating would fail here.
  await expect.poll(outcomes).toEqual(['rate_images_outcome', 'color_images_outcome'])
  expect(all('rating')).toEqual([3, 3, 3])
  switchClearOnReRate()
  ratings.tagSelectedImages('tagged', 'key_press')
  // The control of one image sets the value as given. The ratings are now 3, 3, 2, so the next key
  // sets all to 3 instead of clearing; only the key after that finds 3 everywhere and clears. A
  // repeated tag becomes 'untagged', not null.
  ratings.rateImage('c', 2)
  ratings.rateSelectedImages(3, 'key_press')
  expect(all('rating')).toEqual([3, 3, 3])
  ratings.rateSelectedImages(3, 'key_press')
  ratings.tagSelectedImages('tagged', 'key_press')
  expect([all('rating'), all('tag')]).toEqual([Array(3).fill(null), Array(3).fill('untagged')])
  switchClearOnReRate()
})

test('the controls of an image change only that image; its context menu changes the whole selection', async () => {
  const { ratings, all, activeId, switchAutoAdvance } = await open({ a: {}, b: {}, c: {}, d: {} }, ['a', 'b'])
  switchAutoAdvance()
  ratings.colorImage('b', 'Red')
  ratings.setImageRejected('c', true)
  // c is outside the selection, so its menu turns c alone, from no rotation to 270. Below, b
  // belongs to the selection: a and b both get 4, and auto-advance goes on from b, the last of
  // them, to c.
  ratings.rotateViaContextMenu('c', 'CCW')
  expect([all('color'), all('tag'), all('rotation'), activeId()]).toEqual([
    [null, 'Red', null, null],
    ['untagged', 'untagged', 'rejected', 'untagged'],
    [null, null, 270, null],
    'a',
  ])
  ratings.rateViaContextMenu('b', 4)
  expect([all('rating'), activeId()]).toEqual([[4, 4, null, null], 'c'])
  await expect
    .poll(() => events)
    .toContainEqual({
      topic: 'rate_images',
      data: expect.objectContaining({ rating: '4', image_ids: ['a', 'b'], scene_ids: [null], trigger: 'context_menu' }),
    })
  await expect
    .poll(() => events)
    .toContainEqual({
      topic: 'tag_images_outcome',
      data: expect.objectContaining({ success: true, error: null, attempted_count: 1, success_count: 1 }),
    })
  ratings.rateSelectedImages(1, 'key_press')
  expect(activeId()).toBe('d')
  ratings.rateSelectedImages(1, 'key_press') // there is nothing after it
  expect(activeId()).toBe('d')
  switchAutoAdvance()
})

test('a key that is held too long rates once, and no other photograph; steps on one photograph add up', async () => {
  const { ratings, all, activeId, ...switches } = await open({ a: {}, b: { rating: 2 } }, ['a'])
  const hold = (decide: () => void) => {
    // One press and three repeats. The plain key after the loop ends the repetition for the next
    // caller.
    for (const repeat of [false, true, true, true]) {
      noteKey({ key: '3', repeat })
      activeId() // the store knows the last change
      decide()
    }
    noteKey({ key: '3' })
  }
  // Steps may repeat while auto-advance is off: from no rating, four calls lead to 4.
  hold(() => ratings.incrementImageRating('key_press'))
  expect(all('rating')).toEqual([4, 2])
  switches.switchClearOnReRate()
  // If repeats counted, four calls would tag, clear, tag and clear again, leaving a untagged.
  hold(() => ratings.tagSelectedImages('tagged', 'key_press'))
  switches.switchClearOnReRate()
  switches.switchAutoAdvance()
  // The first call clears a and advances to b; a repeat that counted would take the 2 stars from
  // b.
  hold(() => ratings.clearSelectedStarAndColorRatings('key_press'))
  switches.switchAutoAdvance()
  expect([all('rating'), all('tag')]).toEqual([
    [null, 2],
    ['tagged', 'untagged'],
  ])
})

test('while scenes are still to come, no rating advances past them, and the next key overwrites none', async () => {
  appStore.dispatch(routeChanged(routes.projectOpenScenesView))
  const unseen = { picture: 1 }
  const images = { a: { scene: '1' }, b: unseen, c: { scene: '3' }, d: unseen }
  const { ratings, all, activeId, switchAutoAdvance } = await open(images, ['a'])
  switchAutoAdvance()
  // A fixed clock decides whether a key falls within the 1000 ms in which it is still meant for
  // the next image.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(10_000)
  onTestFinished(() => {
    clock.mockRestore()
    switchAutoAdvance()
    appStore.dispatch(routeChanged(routes.projectOpenLoupeView))
  })
  const press = (rating: Rating) => {
    noteKey({ key: String(rating) })
    ratings.rateSelectedImages(rating, 'key_press')
    return [activeId(), ...all('rating')]
  }
  expect(press(1)).toEqual(['a', 1, null, null, null])
  // 900 ms after the image was held up: the 2 only tries to advance again, and a keeps its 1.
  clock.mockReturnValue(10_900)
  appStore.dispatch(setZoomState({ type: 'face', faceId: 'found by the engine' }))
  noteKey({ key: 'AltGraph' }) // some keyboards need it to type the brackets, which step through the stars
  expect(press(2)).toEqual(['a', 1, null, null, null])
  // Another key in between ends the waiting, so the next 2 is stored on a.
  noteKey({ key: 'z' })
  appStore.dispatch(undo())
  expect(press(2)).toEqual(['a', 2, null, null, null]) // meant for the photograph whose rating was taken back
  // Without auto-advance no key is meant for a next image, so the 1 is stored although no time has
  // passed.
  switchAutoAdvance()
  expect(press(1)).toEqual(['a', 1, null, null, null])
  switchAutoAdvance()
  clock.mockReturnValue(12_000) // long enough to notice that the photograph stayed
  expect(press(3)).toEqual(['a', 3, null, null, null])
  // Now that b has its scene, the first 4 only leads to it and leaves a at 3. The second 4 rates b
  // and moves on to c, where the 5 is stored and d is awaited in turn.
  imageUpdates.queue({ id: 'b', attributesToUpdate: { sceneId: '2' } })
  expect(press(4)).toEqual(['b', 3, null, null, null])
  expect(press(4)).toEqual(['c', 3, 4, null, null])
  expect(press(5)).toEqual(['c', 3, 4, 5, null])
})

test('tagging the same image again and again shows how to clear the tag', async () => {
  const { ratings } = await open({ a: {}, b: {} }, ['a'])
  const press = (...tags: ('tagged' | 'rejected')[]) => {
    for (const tag of tags) ratings.tagSelectedImages(tag, 'key_press')
    return getPromptManager().getSnapshot()?.type
  }
  // 'tagged' interrupts the run, so there are only three equal tags in a row at the end. The next
  // call makes the fourth and brings the prompt.
  expect(press('rejected', 'rejected', 'rejected', 'tagged', 'rejected', 'rejected', 'rejected')).toBeUndefined()
  expect(press('rejected')).toBe('trying-to-untag')
  // The prompt manager outlives the test, so its prompt must be removed.
  getPromptManager().reset()
})
