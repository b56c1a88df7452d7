/*
 * Plays the opening of a shoot step by step and checks which photograph ends up active. The
 * workflow is started before the project is activated, because it decides at that moment whether
 * the shoot is new. After that, image lists, scene ranks and key presses are sent in by hand, and
 * the active image in the store shows whether the workflow stepped in.
 */
import { expect, test, vi } from 'vitest'
import { smallDocument, storeWith } from '../../../test/smallProject.ts'
import { openProjectReady, projectActivated } from '../../core/actions.ts'
import { imageAttributesUpdated, imagesFetched } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { projectsFetched, saveOpenProjectState } from '../../projects/state.ts'
import { hideModal, showModal } from '../../ui/modal/state.ts'
import { firstPhotographWorkflow } from './firstPhotograph.ts'

type Store = ReturnType<typeof storeWith>
const page = new EventTarget()
// Must be in place before a workflow starts, since that is when it adds its listeners for key
// presses. Each started workflow listens on this one target but looks at its own store.
vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
const press = () => page.dispatchEvent(new Event('keydown'))

function reach(store: Store, status: number): void {
  const project = { ...store.getState().projects.projects.p!, status }
  store.dispatch(projectsFetched({ projects: [project] }))
}
/** Sorted by file time, the order is b, a. Sorted by capture time, it is a, b. */
const read = (store: Store) =>
  store.dispatch(
    imagesFetched({
      projectId: 'p',
      images: smallDocument({
        a: { pseudo_capture_index: 2, capture_time: '2026-05-01T10:00:00' },
        b: { pseudo_capture_index: 1, capture_time: '2026-05-01T11:00:00' },
      }),
    }),
  )

test.each<[string, { before?: (store: Store) => void; meanwhile?: (store: Store) => void }, string]>([
  ['is shown', {}, 'a'],
  ['is not shown after a key press', { meanwhile: press }, 'b'],
  [
    'is shown even if the shoot was renamed meanwhile',
    {
      meanwhile(store) {
        store.dispatch(showModal({ type: 'rename-project', project: { id: 'p', name: 'p' } }))
        // The dialog is still open at this key press, so the shoot continues to count as
        // untouched.
        press()
        store.dispatch(hideModal())
      },
    },
    'a',
  ],
  [
    'is not shown if the shoot was open before',
    { before: store => store.dispatch(saveOpenProjectState({ projectId: 'p', payload: {} as never })) },
    'b',
  ],
])('once the capture times are known, the first photograph of a new shoot %s', (_, { before, meanwhile }, expected) => {
  const store = storeWith({ a: {}, b: {} })
  const show = (value: string) => store.dispatch(setActiveImageId({ value, trigger: 'adhoc', navigationType: 'adhoc' }))
  firstPhotographWorkflow(store, ({ id }) => show(id))
  // Has to come before the activation, which looks up whether the project already had a saved
  // state.
  before?.(store)
  reach(store, ProjectStatus.Discovered)
  store.dispatch(projectActivated({ id: 'p' }))
  read(store)
  store.dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  // By file time b comes first, so this is the photograph on the screen until the capture times
  // are known.
  show('b')
  meanwhile?.(store)
  // With the metadata read, the next list is sorted by capture time, which puts a first.
  reach(store, ProjectStatus.Discovered | ProjectStatus.MetadataRead)
  read(store)
  expect(store.getState().viewer.activeImageId).toBe(expected)
  // The first photograph has been shown once by now. Going back to b and reading again must not
  // pull the photographer away from it.
  show('b')
  read(store)
  expect(store.getState().viewer.activeImageId).toBe('b')
})

test('when the best of each scene come first, the new first photograph is shown, unless a key was pressed', () => {
  const store = storeWith({ a: {}, b: {} })
  const show = (value: string) => store.dispatch(setActiveImageId({ value, trigger: 'adhoc', navigationType: 'adhoc' }))
  firstPhotographWorkflow(store, ({ id }) => show(id))
  store.dispatch(projectActivated({ id: 'p' }))
  read(store)
  store.dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  // The list is read again because the first reading came before the project was ready, and the
  // workflow passes over such a list.
  read(store)
  const active = () => store.getState().viewer.activeImageId
  // The rank follows the order of the arguments: rank('b', 'a') gives b rank 1 and a rank 2.
  const rank = (...ids: string[]) =>
    store.dispatch(
      imageAttributesUpdated(ids.map((id, at) => ({ id, attributesToUpdate: { sceneId: 's', sceneRank: at + 1 } }))),
    )
  expect(active()).toBe('a')
  rank('b', 'a')
  // The active image was the former first one, so the workflow moves along with the new order.
  expect(active()).toBe('b')
  press()
  rank('a', 'b')
  expect(active()).toBe('b')
})
