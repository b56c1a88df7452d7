/*
 * Checks in a real store that arrival times are recorded for a cloud project and not for a package
 * project. The actions follow the life of a project: listed, activated, filled with images, given
 * one result, then processed.
 */
import { expect, test } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'
import { configureAppStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { imageAttributesUpdated, imagesFetched } from '../../images/images.ts'
import type { Project } from '../model/project.ts'
import { selectCloudTiming } from '../processingState.ts'
import { projectsFetched } from '../state.ts'
import { cloudTimingListener } from './cloudTiming.ts'

// Registered once for the file, before a test creates its store.
cloudTimingListener()

test.each([
  ['cloud', { returned: ['a'], completed: true }],
  ['package', { returned: [], completed: false }],
] as const)('a %s project: %o', (projectType, expected) => {
  const { dispatch, getState } = configureAppStore()
  dispatch(projectsFetched({ projects: [{ id: 'p', projectType, status: 0 } as Project] }))
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ a: { status: 1 }, b: { status: 1 } }) }))
  // Only `a` gets a result, so `b` must not appear among the returned images.
  dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { firstPassResult: 'potential' } }]))
  dispatch(projectsFetched({ projects: [{ id: 'p', projectType, status: 499 } as Project] }))
  const timing = selectCloudTiming(getState(), 'p')
  // Compares ids and a flag instead of the recorded values.
  expect({ returned: Object.keys(timing?.assetDataReturnedAt ?? {}), completed: !!timing?.completedAt }).toEqual(
    expected,
  )
})
