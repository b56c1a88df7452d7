/*
 * Runs the timing workflow against the real store and checks which scenes it reports when a scan
 * ends. The scene ids are still waiting in the queue of imageUpdates when the completed status
 * arrives, and are flushed only afterwards.
 */
import { expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { smallDocument } from '../../../test/smallProject.ts'
import { appStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { imagesFetched } from '../../images/images.ts'
import { ProjectStatus } from '../../projects/model/project.ts'
import { assessmentsTimingRecorded, projectUpdatedFromEngine } from '../../projects/state.ts'
import { imageUpdates } from '../../viewer/workflows/engineFindings.ts'
import { assessmentsTimingWorkflow } from './assessmentsTiming.ts'

test('the end of a scan is reported with the latest scenes', async () => {
  const told = vi.fn()
  // Both the listener and the workflow have to be in place before the first dispatch, or they
  // would miss it.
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
  // Comes before the flush on purpose: a report made at once from the store would lack the scenes.
  report(PROJECT_COMPLETE_MASK)
  imageUpdates.flush()
  // Polls because the report need not be there right after the flush. The nested array stands for
  // exactly one call with one argument, in which scene s holds both images.
  await expect.poll(() => told.mock.calls).toEqual([[{ s: ['a', 'b'] }]])
})
