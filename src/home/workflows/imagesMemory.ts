import { closeProject, imagesDeleted, projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import { keepRecords, type Records } from '../../core/records.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { imagesRecalled } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'
import { stage } from '../../pictures/stage.ts'

const VIEWS_ARE_GONE_MS = 2000
/** In addition to the images of the open project. This is about 100 MB. */
const MOST_IMAGES = 100_000

interface Kept {
  images: Records<Asset>
  /** The photograph that was active when the project was left. */
  activeImageId: string | null
  selectedImageIds: readonly string[]
  /** The photographs that were moved away since. */
  gone: Set<string>
}
/** The images of each project, with the one left most recently at the end. */
const kept = new Map<string, Kept>()

/**
 * Shows the open project with the images it had when it was left, if they are still in memory. They appear at once but
 * must be read again, because no event has updated them since. Those that were moved away go only when the project
 * shows, so that the neighbour of the active one becomes active.
 */
export function recallImages(projectId: string, show: (selection: readonly string[]) => void): boolean {
  const found = kept.get(projectId)
  if (!found) return false
  kept.delete(projectId)
  const { images, selectedImageIds, gone } = found
  appStore.dispatch(imagesRecalled({ projectId, images }))
  show(selectedImageIds.filter(id => gone.has(id)))
  if (gone.size)
    appStore.dispatch(imagesRecalled({ projectId, images: keepRecords(images, ({ id }) => !gone.has(id)) }))
  return true
}

/**
 * Keeps the images of shoots in other tabs in memory while these tabs are open, so that switching back takes no time.
 */
export function imagesMemoryWorkflow(store: AppStore): void {
  listen({
    actionCreator: projectActivated,
    effect({ payload: { id } }, { getOriginalState }) {
      const state = getOriginalState()
      const { projectId, isReady, images } = state.images
      if (!projectId || projectId === id || !isReady) return
      const { activeImageId, selectedImageIds } = state.viewer
      kept.set(projectId, { images, activeImageId, selectedImageIds, gone: new Set() })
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
      for (const id of assetIds) kept.get(activeProjectId)?.gone.add(id)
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
