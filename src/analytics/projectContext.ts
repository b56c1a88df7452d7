import type { RootState } from '../core/store.ts'
import { selectSceneCount } from '../filters/scenes.ts'
import { selectActiveImage, selectOrderedImageIds } from '../images/select.ts'
import { createdProjects } from '../projects/creation.ts'
import { selectActiveProjectId } from '../projects/select.ts'

/**
 * Returns the project's number among those created on this machine in the same month. Projects from elsewhere have
 * none.
 */
export function projectCreationOrdinal(projectId: string | null) {
  if (projectId === null) return {}
  const created = createdProjects.get()
  const project = created.find(project => project.projectId === projectId)
  if (!project) return {}
  const { yearCreated, monthCreated, timeCreated } = project
  const before = created.filter(
    other =>
      other.yearCreated === yearCreated && other.monthCreated === monthCreated && other.timeCreated < timeCreated,
  )
  return {
    project_creation_year: yearCreated,
    project_creation_month: monthCreated,
    project_creation_number: before.length + 1,
  }
}

/** Returns where the photographer was. Most events include it. */
export function selectAnalyticsProjectContext(state: RootState) {
  const image = selectActiveImage(state)
  const projectId = selectActiveProjectId(state)
  return {
    project_id: projectId,
    project_image_count: selectOrderedImageIds(state).length,
    project_scene_count: selectSceneCount(state),
    ...(image && { image_id: image.id, scene_id: image.sceneId }),
    ...projectCreationOrdinal(projectId),
  }
}
