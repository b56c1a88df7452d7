import { expect, test, vi } from 'vitest'
import { storeWith } from '../../../test/smallProject.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { projectUpdatedFromEngine, unstackAllDuplicates } from '../../projects/state.ts'
import { isMenuOpen } from '../../ui/keys/nextKey.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'
import { stackOfferWorkflow } from './workflows.ts'

vi.mock('../../ui/keys/nextKey.ts', () => ({ isMenuOpen: vi.fn(() => true) }))

test('the question about stacks waits for an open menu', () => {
  vi.useFakeTimers()
  const store = storeWith({ a: { stack: 'g' }, b: { stack: 'g' } }, { stacked: true })
  const project = store.getState().projects.projects.p!
  store.dispatch(unstackAllDuplicates({ projectId: 'p' }))
  store.dispatch(routeChanged('/project/loupe'))
  stackOfferWorkflow(store)
  for (const status of [0, project.status])
    store.dispatch(projectUpdatedFromEngine({ project: { ...project, status } }))
  vi.advanceTimersByTime(10_000)
  expect(selectActiveModal(store.getState())).toBeUndefined()
  vi.mocked(isMenuOpen).mockReturnValue(false)
  vi.advanceTimersByTime(10_000)
  expect(selectActiveModal(store.getState())?.type).toBe('stack-duplicates')
})
