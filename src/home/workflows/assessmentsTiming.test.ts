import { beforeAll, expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { smallDocument } from '../../../test/smallProject.ts'

beforeAll(() => {
  vi.stubGlobal('Worker', EventTarget) // no picture is decoded here
  vi.stubGlobal('window', { tessaryApi: { environment: { quorrinPort: 0 } } })
})

test('the end of a scan is told with the scenes that were found last', async () => {
  const { appStore } = await import('../../app/store.ts')
  const { projectActivated } = await import('../../core/actions.ts')
  const { listen } = await import('../../core/listeners.ts')
  const { imagesFetched } = await import('../../images/images.ts')
  const { ProjectStatus } = await import('../../projects/model/project.ts')
  const { assessmentsTimingRecorded, projectUpdatedFromEngine } = await import('../../projects/state.ts')
  const { imageUpdates } = await import('../../viewer/workflows/engineFindings.ts')
  const { assessmentsTimingWorkflow } = await import('./assessmentsTiming.ts')
  const told = vi.fn()
  listen({ actionCreator: assessmentsTimingRecorded, effect: ({ payload }) => told(payload.scene_to_image_ids) })
  assessmentsTimingWorkflow()
  const { dispatch } = appStore
  const report = (status: number) =>
    dispatch(
      projectUpdatedFromEngine({ project: { id: 'p', status } } as Parameters<typeof projectUpdatedFromEngine>[0]),
    )
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ a: {}, b: {} }) }))
  report(ProjectStatus.Assessments)
  for (const id of ['a', 'b']) imageUpdates.queue({ id, attributesToUpdate: { sceneId: 's' } })
  report(PROJECT_COMPLETE_MASK)
  imageUpdates.flush()
  await vi.waitFor(() => expect(told.mock.calls).toEqual([[{ s: ['a', 'b'] }]]))
})
