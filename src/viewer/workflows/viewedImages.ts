import { observe } from '../../core/observe.ts'
import type { AppStore } from '../../core/store.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { imagesViewed } from '../../projects/state.ts'

const REST_MS = 500

/** Notes which images were viewed. This waits for a pause, so that it never delays a step. */
export function viewedImagesWorkflow(store: AppStore): void {
  let seen: { projectId: string; imageIds: string[] } | undefined
  let rest: ReturnType<typeof setTimeout> | undefined
  const note = () => {
    if (seen) store.dispatch(imagesViewed(seen))
    seen = undefined
  }
  observe(store, selectActiveImageId, id => {
    const { projectId } = store.getState().images
    if (id === null || !projectId) return
    if (seen?.projectId !== projectId) note()
    seen ??= { projectId, imageIds: [] }
    seen.imageIds.push(id)
    clearTimeout(rest)
    rest = setTimeout(note, REST_MS)
  })
}
