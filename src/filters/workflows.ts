import { peopleQueries } from '../assessments/people.ts'
import type { RankingInForce } from '../assessments/select/ranking.ts'
import { selectRankingInForce } from '../assessments/select/ranking.ts'
import { listen } from '../core/listeners.ts'
import { observe } from '../core/observe.ts'
import type { AppStore } from '../core/store.ts'
import type { ImageUpdates } from '../images/imageUpdates.ts'
import { ProjectStatus } from '../projects/model/project.ts'
import { projectUpdatedFromEngine } from '../projects/state.ts'
import { selectEffectiveFilters } from './inForce.ts'
import { allSceneUpdates, stackedSceneUpdates } from './rerank.ts'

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

/** Reads the people of the open project while a filter asks for them, and again when the engine has grouped them anew. */
export function peopleWorkflow(store: AppStore): void {
  let reading: { unsubscribe(): void } | undefined
  observe(
    store,
    state => (selectEffectiveFilters(state).SHOW_BY_PERSON ? state.images.projectId : null),
    projectId => {
      reading?.unsubscribe()
      reading = projectId === null ? undefined : store.dispatch(peopleQueries.endpoints.getPeople.initiate(projectId))
    },
  )
  listen({
    actionCreator: projectUpdatedFromEngine,
    effect({ payload: { project } }, { dispatch }) {
      if (project.status & ProjectStatus.People)
        dispatch(peopleQueries.util.invalidateTags([{ type: 'People', id: project.id }]))
    },
  })
}
