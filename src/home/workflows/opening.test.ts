/*
 * Opens, leaves and returns to projects on the app's store, and checks which image, filters and
 * order they come back with. Requests to the image worker are caught and queued, and a test
 * answers them by hand, so it decides whether an answer comes early, late or not at all. The tests
 * share one store and depend on their order: the first registers the workflows, and later ones
 * start from the project, tabs and kept images left behind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { type SmallImage, smallDocument } from '../../../test/smallProject.ts'
import { appStore } from '../../app/store.ts'
import { closeProject, imagesDeleted } from '../../core/actions.ts'
import { analytics } from '../../core/analytics.ts'
import { selectSortOption } from '../../filters/order.ts'
import { allFiltersCleared, filtersOpenSet, filterValueAdded } from '../../images/images.ts'
import { selectImage } from '../../images/select.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { preferencesActions } from '../../preferences/state.ts'
import type { Project } from '../../projects/model/project.ts'
import { projectsFetched } from '../../projects/state.ts'
import { setTabBarState } from '../../projects/tabs.ts'
import { showImage } from '../../viewer/moves.ts'
import { addFoundImage, imageUpdates, imageUpdatesWorkflow } from '../../viewer/workflows/engineFindings.ts'
import { keepShownWorkflow } from '../../viewer/workflows/keepShown.ts'
import { projectEvents } from '../engineEvents.ts'
import { imagesMemoryWorkflow } from './imagesMemory.ts'
import { showProject } from './opening.ts'
import { viewMemoryWorkflow } from './viewMemory.ts'

/** Requests for images that have not been answered, with their projects. */
const readings: { project: string; answer(images: Record<string, SmallImage>): void }[] = []

// Must be a function with its own this, because the answer is dispatched on the same worker that
// was asked, under the id of the request.
vi.spyOn(Worker.prototype, 'postMessage').mockImplementation(function (this: Worker, { id, url }) {
  const project = url?.match(/projects\/(\w+)/)?.[1]
  if (!project) return // a request for pictures
  const answer = (images: Record<string, SmallImage>) =>
    this.dispatchEvent(new MessageEvent('message', { data: { id, ...smallDocument(images), isLast: true } }))
  readings.push({ project, answer })
})
// Empties the array in place, since the mock keeps pushing into it. Index 0 is therefore the first
// request of the current test.
beforeEach(() => void readings.splice(0))

const images = { a: {}, b: {}, c: {} }

async function program() {
  const { dispatch, getState } = appStore
  analytics.getState = getState
  const project = (id: string) => ({ id, status: PROJECT_COMPLETE_MASK, available: true }) as Project
  dispatch(projectsFetched({ projects: [project('p'), project('q')] }))
  return {
    ...{ dispatch, getState, showProject, projectEvents, addFoundImage, imageUpdates, closeProject, filterValueAdded },
    start() {
      keepShownWorkflow(appStore, (image, selection) => showImage(image, 'adhoc', 'adhoc', selection))
      viewMemoryWorkflow(appStore)
      imagesMemoryWorkflow(appStore)
      imageUpdatesWorkflow()
    },
    image: (id: string) => selectImage(getState(), id)!,
    show: (id: string) => showImage(selectImage(getState(), id)!, 'click'),
    active: () => getState().viewer.activeImageId,
  }
}

test('a project opens as it was left, even from the list or when it is requested twice', async () => {
  const { start, dispatch, showProject, closeProject, image, show, active } = await program()
  start()
  const opened = showProject('p')
  // Until the request is posted, readings[0] is undefined and the call throws, which makes waitFor
  // try again.
  await vi.waitFor(() => readings[0]!.answer(images))
  await opened
  expect(active()).toBe('a')

  show('b')
  dispatch(closeProject({ id: 'p' }))
  // The images of 'p' are still the loaded ones, so they show without a new request. That is why
  // the next entry, readings[1], belongs to 'q'.
  const again = showProject('p')
  expect(active()).toBe('b')
  await again
  expect(active()).toBe('b')

  const other = showProject('q')
  await vi.waitFor(() => readings[1]!.answer({ d: {} }))
  await other
  // Now the images come from memory and are also read again, because they may be outdated. This is
  // the third request, and its answer brings in 'new' without moving the active image.
  const back = showProject('p')
  expect(active(), 'it is there at once').toBe('b')
  await back
  await vi.waitFor(() => readings[2]!.answer({ ...images, new: {} }))
  await expect.poll(() => image('new')).toBeDefined()
  expect(active()).toBe('b')

  show('c')
  await showProject('p')
  expect([active(), readings.length]).toEqual(['c', 3])
})

// The columns are the moved images, those rated 3, and the image expected to be active. In the
// last row 'b' leaves, 'c' is hidden by the filter, and so 'd' follows.
test.each([
  ['the next one', 'bcd', '', 'e'],
  ['the one before the last ones', 'ef', '', 'd'],
  ['the next one that passes the filter', 'b', 'abd', 'd'],
])(
  'after photographs were moved out of a project in another tab, it opens at %s',
  async (_, moved, passing, expected) => {
    const { dispatch, showProject, active, filterValueAdded } = await program()
    // 'p' may still be open from the test before, and without isChanged no request would be sent
    // that could be answered.
    const opened = showProject('p', { isChanged: true })
    const rated = [...'abcdef'].map(id => [id, { rating: passing.includes(id) ? 3 : 0 }])
    await vi.waitFor(() => readings[0]!.answer(Object.fromEntries(rated)))
    await opened
    const selection = [...moved]
    dispatch(setActiveImageId({ value: selection[0]!, selection, trigger: 'click', navigationType: 'adhoc' }))
    // Filters are restored on return only if they were open when the project was left.
    dispatch(filtersOpenSet(true))
    if (passing) dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: 3 }))
    // Not awaited, because activating 'q' already puts the images of 'p' into memory. The deletion
    // that follows is noted there and applied when 'p' is shown again.
    void showProject('q')
    dispatch(imagesDeleted({ activeProjectId: 'p', assetIds: selection }))
    void showProject('p')
    expect(active()).toBe(expected)
    dispatch(allFiltersCleared())
  },
)

test('a new default order for shoots does not affect those that were opened before', async () => {
  const { dispatch, getState, showProject } = await program()
  await showProject('p')
  dispatch(preferencesActions.setDefaultSortOrder('filename'))
  expect(selectSortOption(getState())).toBe('sceneRank')
  // This project has no earlier view, so it takes the new default at once. Its images do not
  // matter here, so the opening is not awaited.
  void showProject('new')
  expect(selectSortOption(getState())).toBe('filename')
  await showProject('q')
  expect(selectSortOption(getState())).toBe('sceneRank')
})

test('a late answer to the first opening does not undo a filter that was set later', async () => {
  const { dispatch, getState, showProject, filterValueAdded, closeProject } = await program()
  dispatch(closeProject({ id: 'p' }))
  dispatch(setTabBarState({ tabs: [], activeTabId: null })) // a project without a tab is read again
  const openings: Promise<unknown>[] = []
  // Waiting for each request ensures that the earlier openings are already past their first check
  // and hang in the reading. 'q' comes twice, so comparing project ids would not reveal that its
  // first opening is outdated.
  for (const id of ['q', 'p', 'q']) {
    openings.push(showProject(id))
    await expect.poll(() => readings).toHaveLength(openings.length)
  }
  readings[2]!.answer(images)
  await openings[2]
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: null }))
  readings[0]!.answer(images)
  readings[1]!.answer(images)
  await Promise.all(openings)
  expect(Object.keys(getState().images.filters)).toEqual(['SHOW_BY_RATING'])
})

test('results that arrive while images are read again are kept, because the answer may be older', async () => {
  const { image, imageUpdates, addFoundImage, projectEvents, getState } = await program()
  const projectId = getState().images.projectId!
  const read = projectEvents.project_metadata_read!({
    data: { id: projectId, type: 'project' },
    meta: { processing_time_ms: 1 },
  })
  // 'a' is loaded and can be updated now, while 'new' is known only from the answer below, so its
  // update has to wait for that.
  imageUpdates.queue({ id: 'a', attributesToUpdate: { sceneId: 's' } })
  imageUpdates.flush()
  imageUpdates.queue({ id: 'new', attributesToUpdate: { sceneId: 's' } })
  imageUpdates.flush()
  addFoundImage(projectId, smallDocument({ copied: {} }).data[0]!)
  await expect.poll(() => image('copied')).toBeDefined()
  readings[0]!.answer({ ...images, new: {} })
  await read
  // The answer contains neither the scene of 'a' nor the image 'copied', yet both must survive it.
  // If 'copied' were gone, reading its sceneId would throw.
  expect(['a', 'b', 'new', 'copied'].map(id => image(id).sceneId)).toEqual(['s', undefined, 's', undefined])
  imageUpdates.queue({ id: 'a', attributesToUpdate: { sceneId: 't' } })
  imageUpdates.flush()
  expect(imageUpdates.pending.size).toBe(0)
})
