import { dequal } from 'dequal'
import { type RankingInForce, selectRankingInForce } from '../../assessments/select/ranking.ts'
import { engineEventStreamState } from '../../clients/engine/streamState.ts'
import { closeProject, projectActivated } from '../../core/actions.ts'
import { listen } from '../../core/listeners.ts'
import { observe } from '../../core/observe.ts'
import type { Records } from '../../core/records.ts'
import { type AppStore, appStore } from '../../core/store.ts'
import { decisionsRefused, imagesRecalled } from '../../images/images.ts'
import type { Asset } from '../../images/model/image.ts'
import { stage } from '../../pictures/stage.ts'
import { projectUpdatedFromEngine } from '../../projects/state.ts'

const VIEWS_ARE_GONE_MS = 2000
/** Besides those of the open project: about 100 MB. */
const MOST_IMAGES = 100_000

interface Kept {
  images: Records<Asset>
  ranking: RankingInForce
  /** The photograph at which it was left. */
  activeImageId: string | null
  /** The engine may know more by now. */
  isStale: boolean
}
/** The one left last stands last. */
const kept = new Map<string, Kept>()

/** Gives the open project the images that it had when it was left, if they are still at hand, and whether they hold. */
export function recallImages(projectId: string): 'fresh' | 'stale' | undefined {
  const found = kept.get(projectId)
  if (!found) return undefined
  kept.delete(projectId)
  appStore.dispatch(imagesRecalled({ projectId, images: found.images }))
  return found.isStale || !dequal(found.ranking, selectRankingInForce(appStore.getState())) ? 'stale' : 'fresh'
}

/** Keeps the images of the shoots in other tabs, for as long as these are there: the way back to them takes no time. */
export function imagesMemoryWorkflow(store: AppStore): void {
  listen({
    actionCreator: projectActivated,
    effect({ payload: { id } }, { getOriginalState }) {
      const state = getOriginalState()
      const { projectId, isReady, imagesLoading, images } = state.images
      if (!projectId || projectId === id || !isReady) return
      const { activeImageId } = state.viewer
      kept.set(projectId, { images, ranking: selectRankingInForce(state), activeImageId, isStale: imagesLoading })
      let count = 0
      for (const [id, { images }] of [...kept].reverse()) {
        count += images.ids.length
        if (count > MOST_IMAGES) kept.delete(id)
      }
      stage.keep([...kept.values()].flatMap(({ activeImageId }) => activeImageId ?? []))
    },
  })
  const spoil = (id: string) => {
    const found = kept.get(id)
    if (found) found.isStale = true
  }
  listen({ actionCreator: projectUpdatedFromEngine, effect: ({ payload }) => spoil(payload.project.id) })
  listen({ actionCreator: decisionsRefused, effect: ({ payload }) => spoil(payload.projectId) })
  engineEventStreamState.subscribe(() => [...kept.keys()].forEach(spoil)) // nothing is told twice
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
