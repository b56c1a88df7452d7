/*
 * Checks that returned assessments and completion are timed for a cloud project and not for a
 * package project. Each case runs the same actions on a fresh store: list the project, activate
 * it, load two images, assess one, then list the project again with a new status.
 */
import { expect, test } from 'vitest'
import { projectActivated } from '../core/actions.ts'
import { configureAppStore } from '../core/store.ts'
import { imageAttributesUpdated, imagesFetched } from '../viewer/images.ts'
import { cloudTimingWorkflow } from './cloudTiming.ts'
import type { Project } from './model/project.ts'
import { selectCloudTiming } from './processingState.ts'
import { projectsFetched } from './state.ts'

cloudTimingWorkflow()

test.each([
  ['cloud', { returned: ['a'], completed: true }],
  ['package', { returned: [], completed: false }],
] as const)('a %s project: %o', (projectType, expected) => {
  const { dispatch, getState } = configureAppStore()
  dispatch(projectsFetched({ projects: [{ id: 'p', projectType, status: 0 } as Project] }))
  dispatch(projectActivated({ id: 'p' }))
  const attributes = {
    path: '/a',
    file_types: ['JPG'],
    rating: 0,
    color: '' as const,
    tagged: false,
    hide: false,
    status: 1,
  }
  const data = ['a', 'b'].map(id => ({ type: 'asset' as const, id, attributes }))
  dispatch(imagesFetched({ projectId: 'p', images: { data } }))
  // Only a gets a result, so b must be missing from `returned`.
  dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { firstPassResult: 'potential' } }]))
  // No scan start was recorded, so `projectsFetched` does not hold the status back.
  dispatch(projectsFetched({ projects: [{ id: 'p', projectType, status: 499 } as Project] }))
  const timing = selectCloudTiming(getState(), 'p')
  expect({ returned: Object.keys(timing?.assetDataReturnedAt ?? {}), completed: !!timing?.completedAt }).toEqual(
    expected,
  )
})
