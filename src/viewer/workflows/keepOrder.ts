import { memoize } from '../../core/memoize.ts'
import { observe } from '../../core/observe.ts'
import type { AppStore, RootState } from '../../core/store.ts'
import { selectSortOption } from '../../filters/order.ts'
import type { SortKey } from '../../images/model/sort.ts'
import { selectActiveImage } from '../../images/select.ts'
import { sceneKeptUnsorted } from '../../images/viewer.ts'

const lookedAt = memoize((id: string | undefined, scene: string | undefined, sort: SortKey) => ({ id, scene, sort }))
const selectLookedAt = (state: RootState) => {
  const image = selectActiveImage(state)
  return lookedAt(image?.id, image?.sceneId, selectSortOption(state))
}

/** The list is sorted again only after this pause, so that the next key does not wait for it. */
const REST_MS = 500

/**
 * Keeps the order of a scene that is ranked while the photographer looks through it, until they leave it or choose
 * another order. Otherwise some photographs would move to a place before the active one and never be seen.
 */
export function keepOrderWorkflow({ dispatch, getState, subscribe }: AppStore): void {
  let rest: ReturnType<typeof setTimeout> | undefined
  observe({ getState, subscribe }, selectLookedAt, (now, before) => {
    const { unsortedScene } = getState().viewer
    if (now.id && now.id === before.id && !before.scene && now.scene) dispatch(sceneKeptUnsorted(now.scene))
    else if (unsortedScene && now.sort !== before.sort) dispatch(sceneKeptUnsorted(null))
    else if (unsortedScene) {
      clearTimeout(rest)
      rest = setTimeout(() => {
        if (selectLookedAt(getState()).scene !== getState().viewer.unsortedScene) dispatch(sceneKeptUnsorted(null))
      }, REST_MS)
    }
  })
}
