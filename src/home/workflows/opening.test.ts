import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { type SmallImage, smallDocument } from '../../../test/smallProject.ts'
import type { Project } from '../../projects/model/project.ts'
import { setTabBarState } from '../../projects/tabs.ts'

/** Readings that wait to be answered, by project. */
const readings: { project: string; answer(images: Record<string, SmallImage>): void }[] = []

class Reader extends EventTarget {
  postMessage({ id, url }: { id: number; url?: string }) {
    const project = url?.match(/projects\/(\w+)/)?.[1]
    if (!project) return // pictures
    const answer = (images: Record<string, SmallImage>) =>
      this.dispatchEvent(new MessageEvent('message', { data: { id, ...smallDocument(images), isLast: true } }))
    readings.push({ project, answer })
  }
}

beforeAll(() => {
  vi.stubGlobal('Worker', Reader)
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
  vi.stubGlobal('tessaryApi', { environment: { platform: 'windows' }, log: console })
})
beforeEach(() => void readings.splice(0))

const images = { a: {}, b: {}, c: {} }

async function program() {
  const { appStore } = await import('../../app/store.ts')
  const { closeProject } = await import('../../core/actions.ts')
  const { projectsFetched } = await import('../../projects/state.ts')
  const { showProject } = await import('./opening.ts')
  const { projectEvents } = await import('../engineEvents.ts')
  const { addFoundImage, imageUpdates, imageUpdatesWorkflow } = await import('../../viewer/workflows/engineFindings.ts')
  const { filterValueAdded } = await import('../../images/images.ts')
  const { showImage } = await import('../../viewer/moves.ts')
  const { selectImage } = await import('../../images/select.ts')
  const { keepShownWorkflow } = await import('../../viewer/workflows/keepShown.ts')
  const { viewMemoryWorkflow } = await import('./viewMemory.ts')
  const { imagesMemoryWorkflow } = await import('./imagesMemory.ts')
  const { dispatch, getState } = appStore
  const { analytics } = await import('../../core/analytics.ts')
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

test('a project shows as it was left, also when the photographer comes back to it from the list, or asks for it twice', async () => {
  const { start, dispatch, showProject, closeProject, projectEvents, image, show, active } = await program()
  start()
  const opened = showProject('p')
  await vi.waitFor(() => readings[0]!.answer(images))
  await opened
  expect(active()).toBe('a')

  show('b')
  dispatch(closeProject({ id: 'p' }))
  const again = showProject('p')
  expect(active()).toBe('b')
  await again
  expect(active()).toBe('b')

  const other = showProject('q')
  await vi.waitFor(() => readings[1]!.answer({ d: {} }))
  await other
  void showProject('p')
  expect([active(), readings.length]).toEqual(['b', 2])

  await showProject('q')
  projectEvents.project_status_changed!({ data: { id: 'p', type: 'project', attributes: { status: 1 } } } as never)
  const changed = showProject('p')
  expect(active()).toBe('b')
  await vi.waitFor(() => readings[2]!.answer({ ...images, new: {} }))
  await changed
  expect(image('new')).toBeDefined()

  show('c')
  await showProject('p')
  expect([active(), readings.length]).toEqual(['c', 3])
})

test('the usual order for new shoots leaves those in peace that were seen before', async () => {
  const { dispatch, getState, showProject } = await program()
  const { selectSortOption } = await import('../../filters/order.ts')
  const { preferencesActions } = await import('../../preferences/state.ts')
  await showProject('p')
  dispatch(preferencesActions.setDefaultSortOrder('filename'))
  expect(selectSortOption(getState())).toBe('sceneRank')
  void showProject('new')
  expect(selectSortOption(getState())).toBe('filename')
  await showProject('q')
  expect(selectSortOption(getState())).toBe('sceneRank')
})

test('a filter set after coming back is not undone by the first, late opening', async () => {
  const { dispatch, getState, showProject, filterValueAdded, closeProject } = await program()
  dispatch(closeProject({ id: 'p' }))
  dispatch(setTabBarState({ tabs: [], activeTabId: null })) // whose tab is gone is read anew
  const openings: Promise<unknown>[] = []
  for (const id of ['q', 'p', 'q']) {
    openings.push(showProject(id))
    await vi.waitFor(() => expect(readings).toHaveLength(openings.length))
  }
  readings[2]!.answer(images)
  await openings[2]
  dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: null }))
  readings[0]!.answer(images)
  readings[1]!.answer(images)
  await Promise.all(openings)
  expect(Object.keys(getState().images.filters)).toEqual(['SHOW_BY_RATING'])
})

test('what the engine finds while the images are read anew lies over that reading, which may be older', async () => {
  const { image, imageUpdates, addFoundImage, projectEvents, getState } = await program()
  const projectId = getState().images.projectId!
  const read = projectEvents.project_metadata_read!({
    data: { id: projectId, type: 'project' },
    meta: { processing_time_ms: 1 },
  })
  imageUpdates.queue({ id: 'a', attributesToUpdate: { sceneId: 's' } })
  imageUpdates.flush()
  imageUpdates.queue({ id: 'new', attributesToUpdate: { sceneId: 's' } })
  imageUpdates.flush()
  addFoundImage(projectId, smallDocument({ copied: {} }).data[0]!)
  await vi.waitFor(() => expect(image('copied')).toBeDefined())
  readings[0]!.answer({ ...images, new: {} })
  await read
  expect(['a', 'b', 'new', 'copied'].map(id => image(id).sceneId)).toEqual(['s', undefined, 's', undefined])
  imageUpdates.queue({ id: 'a', attributesToUpdate: { sceneId: 't' } })
  imageUpdates.flush()
  expect(imageUpdates.pending.size).toBe(0)
})
