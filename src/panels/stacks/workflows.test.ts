import { expect, test, vi } from 'vitest'
import { smallDocument, storeWith } from '../../../test/smallProject.ts'
import { projectActivated } from '../../core/actions.ts'
import { flagsChanged, routeChanged } from '../../core/surroundings.ts'
import { imagesFetched } from '../../images/images.ts'
import { projectUpdatedFromEngine, unstackAllDuplicates } from '../../projects/state.ts'
import { isMenuOpen } from '../../ui/keys/focusReturn.ts'
import { coverPhotographs } from '../../ui/layout/covering.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { stackOfferWorkflow } from './workflows.ts'

vi.mock('../../ui/keys/focusReturn.ts', () => ({ isMenuOpen: vi.fn() }))

/** Reports that the engine has finished a shoot with duplicates. */
function finish(answer?: Parameters<typeof unstackAllDuplicates>[0]) {
  const store = storeWith({ a: { stack: 'g' }, b: { stack: 'g' } })
  const project = store.getState().projects.projects.p!
  store.dispatch(flagsChanged({ duplicateDetection: { enabled: true } }))
  if (answer) store.dispatch(unstackAllDuplicates(answer))
  store.dispatch(routeChanged('/project/loupe'))
  stackOfferWorkflow(store)
  for (const status of [0, project.status])
    store.dispatch(projectUpdatedFromEngine({ project: { ...project, status } }))
  vi.advanceTimersByTime(10_000)
  return () => selectActiveModal(store.getState())?.type
}

test('the question about stacks is not asked if it was answered before, and waits for open menus and progress', () => {
  vi.useFakeTimers()
  vi.mocked(isMenuOpen).mockReturnValue(false)
  expect(finish({ projectId: 'p' })()).toBeUndefined()
  vi.mocked(isMenuOpen).mockReturnValue(true)
  const asked = finish()
  expect(asked()).toBeUndefined()
  const uncover = coverPhotographs()
  vi.mocked(isMenuOpen).mockReturnValue(false)
  vi.advanceTimersByTime(10_000)
  expect(asked()).toBeUndefined()
  uncover()
  vi.advanceTimersByTime(10_000)
  expect(asked()).toBe('stack-duplicates')
})

test.each<[string, string, isDone: boolean[], question: string | undefined]>([
  [
    'is also asked for a new shoot that was finished while another one was open',
    'new',
    [false, true],
    'stack-duplicates',
  ],
  ['is not asked for an older shoot that was only read again meanwhile', 'old', [true, false, true], undefined],
])('the question about stacks %s', (_, id, isDone, question) => {
  vi.useFakeTimers()
  vi.mocked(isMenuOpen).mockReturnValue(false)
  const store = storeWith({})
  const { p } = store.getState().projects.projects
  store.dispatch(flagsChanged({ duplicateDetection: { enabled: true } }))
  store.dispatch(routeChanged('/project/loupe'))
  stackOfferWorkflow(store)
  for (const done of isDone)
    store.dispatch(projectUpdatedFromEngine({ project: { ...p!, id, status: done ? p!.status : 0 } }))
  store.dispatch(projectActivated({ id }))
  store.dispatch(imagesFetched({ projectId: id, images: smallDocument({ a: { stack: 'g' }, b: { stack: 'g' } }) }))
  vi.advanceTimersByTime(10_000)
  expect(selectActiveModal(store.getState())?.type).toBe(question)
})
