import { observe } from '../core/observe.ts'
import type { AppStore } from '../core/store.ts'
import type { ImageUpdates } from '../viewer/imageUpdates.ts'
import type { RankingInForce } from '../viewer/model/assets.ts'
import { allSceneUpdates, stackedSceneUpdates } from './rerank.ts'
import { selectRankingInForce } from './select/ranking.ts'

const PAUSE_MS = 300

/**
 * Keeps the ranks of the open project as its settings have them, whatever changed these: preferences, undo, flags that
 * arrive late, the tuning panel, stacks.
 */
export function rankingWorkflow(store: AppStore, updates: ImageUpdates): void {
  let later: ReturnType<typeof setTimeout> | undefined

  const rankAll = () => {
    updates.flush() // what waits was ranked by the former settings
    updates.applyNow(allSceneUpdates(store.getState(), updates))
  }
  observe(store, selectRankingInForce, (now, before) => {
    if (!store.getState().images.images.ids.length) return clearTimeout(later) // images arrive ranked
    if (!!now.firstPassPlusConfig !== !!before.firstPassPlusConfig) rankAll()
    else if (
      now.firstPassPlusConfig !== before.firstPassPlusConfig ||
      now.firstPassPlusOptions !== before.firstPassPlusOptions
    ) {
      // sliders of the tuning panel change them many times a second
      clearTimeout(later)
      later = setTimeout(rankAll, PAUSE_MS)
    } else updates.applyNow(stackedSceneUpdates(store.getState(), changedGroup(now, before), updates))
  })
}

/** The one group that was opened or closed, when nothing else changed about the stacks. */
function changedGroup({ duplicateGate: now }: RankingInForce, { duplicateGate: before }: RankingInForce) {
  if (!now || !before || now.enabled !== before.enabled || now.mode !== before.mode) return undefined
  const changed = new Set(now.expandedGroupIds).symmetricDifference(new Set(before.expandedGroupIds))
  return changed.size === 1 ? [...changed][0] : undefined
}
