import { closeProject, imagesDeleted, projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import { keepRecords, type Records } from '../../core/records.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { imagesRecalled } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'
import { stage } from '../../pictures/stage.ts'

const VIEWS_ARE_GONE_MS = 2000
/** Besides those of the open project: about 100 MB. */
const MOST_IMAGES = 100_000

interface Kept {
  images: Records<Asset>
  /** The photograph at which it was left. */
  activeImageId: string | null
}
/** The one left last stands last. */
const kept = new Map<string, Kept>()

/**
 * Gives the open project the images that it had when it was left, if they are still at hand. They are there at once, and
 * to be read anew: nobody has told them what has happened since.
 */
export function recallImages(projectId: string): boolean {
  const found = kept.get(projectId)
  if (!found) return false
  kept.delete(projectId)
  appStore.dispatch(imagesRecalled({ projectId, images: found.images }))
  return true
}

/** Keeps the images of the shoots in other tabs, for as long as these are there: the way back to them takes no time. */
export function imagesMemoryWorkflow(store: AppStore): void {
  listen({
    actionCreator: projectActivated,
    effect({ payload: { id } }, { getOriginalState }) {
      const state = getOriginalState()
      const { projectId, isReady, images } = state.images
      if (!projectId || projectId === id || !isReady) return
      const { activeImageId } = state.viewer
      kept.set(projectId, { images, activeImageId })
      let count = 0
      for (const [id, { images }] of [...kept].reverse()) {
        count += images.ids.length
        if (count > MOST_IMAGES) kept.delete(id)
      }
      stage.keep([...kept.values()].flatMap(({ activeImageId }) => activeImageId ?? []))
    },
  })
  listen({
    actionCreator: imagesDeleted,
    effect({ payload: { activeProjectId, assetIds } }) {
      const found = kept.get(activeProjectId)
      const gone = new Set(assetIds)
      if (found) found.images = keepRecords(found.images, ({ id }) => !gone.has(id))
    },
  })
  observe(
    store,
    ({ tabBar }) => tabBar.tabs,
    tabs => {
      const hasTab = (id: string) => tabs.some(({ entityId }) => entityId === id)
      for (const id of kept.keys()) if (!hasTab(id)) kept.delete(id)
      const { images, projects } = store.getState()
      if (images.projectId && !projects.activeProjectId && !hasTab(images.projectId))
        store.dispatch(closeProject({ id: images.projectId, isTabGone: true }))
      if (!tabs.length) setTimeout(() => !store.getState().tabBar.tabs.length && stage.release(), VIEWS_ARE_GONE_MS)
    },
  )
}
