/*
 * Registers two listeners for cloud projects: one notes the images whose results have arrived, the
 * other notes that processing is complete. Both look up what is already recorded, so later changes
 * do not report the same image or project again.
 */
import { ImageStatus } from '../../../platform/engine/contract.ts'
import { listen } from '../../core/listeners.ts'
import { isCloudProject, isProjectProcessed, ProjectStatus } from '../model/project.ts'
import { assetDataReturned, projectProcessingComplete, selectCloudTiming } from '../processingState.ts'

/** Records when data of cloud projects arrived, for the diagnostics panel. */
export function cloudTimingListener(): void {
  listen({
    // Comparing references is enough, because reducers replace the objects they change.
    predicate: (_, now, before) => now.images.images !== before.images.images,
    effect(_, { getState, getOriginalState, dispatch }) {
      const { images, projects } = getState()
      const project = projects.projects[images.projectId ?? '']
      if (!project || !isCloudProject(project)) return
      const returned = selectCloudTiming(getState(), project.id)?.assetDataReturnedAt ?? {}
      const before = getOriginalState().images.images.buckets
      // An unchanged bucket is still the same array, so only images in replaced or added buckets
      // are examined.
      const changed = images.images.buckets.filter((bucket, at) => bucket !== before[at]).flat()
      // Either a first pass result or the assessment bit counts as returned data, whichever comes
      // first.
      const assetIds = changed
        .filter(image => !returned[image.id] && (image.firstPassResult || image.status & ImageStatus.Assessments))
        .map(image => image.id)
      if (assetIds.length) dispatch(assetDataReturned({ projectId: project.id, assetIds }))
    },
  })
  listen({
    predicate: (_, now, before) => now.projects.projects !== before.projects.projects,
    effect(_, { getState, dispatch }) {
      for (const project of Object.values(getState().projects.projects)) {
        // A failed project can count as processed, so it is excluded here.
        const isDone =
          isCloudProject(project) && isProjectProcessed(project) && !(project.status & ProjectStatus.Failed)
        if (isDone && !selectCloudTiming(getState(), project.id)?.completedAt)
          dispatch(projectProcessingComplete({ projectId: project.id }))
      }
    },
  })
}
