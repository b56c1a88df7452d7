import type { RootState } from '../core/store.ts'
import { selectSceneCount } from '../filters/scenes.ts'
import { selectActiveImage, selectOrderedImageIds } from '../images/select.ts'
import { selectActiveProjectId } from '../projects/select.ts'

/** Where the photographer was: most events tell it. */
export function selectAnalyticsProjectContext(state: RootState) {
  const image = selectActiveImage(state)
  return {
    project_id: selectActiveProjectId(state),
    project_image_count: selectOrderedImageIds(state).length,
    project_scene_count: selectSceneCount(state),
    ...(image && { image_id: image.id, scene_id: image.sceneId }),
  }
}
