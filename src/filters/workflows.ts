import { peopleQueries } from '../assessments/people.ts'
import type { RankingSettings } from '../assessments/select/ranking.ts'
import { selectRankingSettings } from '../assessments/select/ranking.ts'
import { request } from '../clients/engine/request.ts'
import { engineEventStreamState } from '../clients/engine/streamState.ts'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { listen, type Workflow } from '../core/listeners.ts'
import { observe } from '../core/observe.ts'
import { placeOf, recordOf } from '../core/records.ts'
import type { AppStore, RootState } from '../core/store.ts'
import { selectIsFlagEnabled } from '../core/surroundings.ts'
import { throttle } from '../core/throttle.ts'
import type { ImageUpdates } from '../images/imageUpdates.ts'
import { selectImagesById } from '../images/select.ts'
import { ProjectStatus } from '../projects/model/project.ts'
import { selectArePeopleReady } from '../projects/select.ts'
import { projectUpdatedFromEngine } from '../projects/state.ts'
import { selectEffectiveFilters } from './activeFilters.ts'
import { allSceneUpdates, recomputeFirstPassPlusForScenes, stackedSceneUpdates } from './rerank.ts'
import { type SortHint, sortHintWorkflow } from './sortHint.ts'

export const filterWorkflows: readonly Workflow[] = [peopleWorkflow, store => sortHintWorkflow(store, hintSortOrder)]

/** Only the request matters, so the answer is ignored. */
const hintSortOrder = ({ projectId, sort }: SortHint) =>
  request('getAssets', { params: { project: projectId }, query: { sort } })

const TUNED_EVERY_MS = 300

/**
 * Keeps the ranks of the open project up to date with everything they depend on: preferences, undo, feature flags that
 * arrive late, the tuning panel and stacks.
 */
export function rankingWorkflow(store: AppStore, updates: ImageUpdates): void {
  const rankAll = () => {
    updates.flush() // waiting changes were ranked with the old settings
    updates.applyNow(allSceneUpdates(store.getState(), updates))
  }
  const rankTuned = throttle(rankAll, TUNED_EVERY_MS)
  observe(store, selectRankingSettings, (now, before) => {
    if (!store.getState().images.images.ids.length) return // images are already ranked when they arrive
    if (!!now.firstPassPlusConfig !== !!before.firstPassPlusConfig) rankAll()
    else if (
      now.firstPassPlusConfig !== before.firstPassPlusConfig ||
      now.firstPassPlusOptions !== before.firstPassPlusOptions
    )
      rankTuned()
    else updates.applyNow(stackedSceneUpdates(store.getState(), changedGroup(now, before), updates))
  })
  // Without this, a scene would have no best photograph after the best one is deleted, and the next filter would hide
  // the scene. It happens before another photograph becomes active, which depends on the new order.
  observe(store, selectImagesById, (images, before) => {
    if (images.ids.length >= before.ids.length || !images.ids.length) return
    const gone = before.ids.filter(id => placeOf(images, id) === undefined)
    const scenes = new Set(gone.flatMap(id => updates.pending.get(id)?.sceneId ?? recordOf(before, id)?.sceneId ?? []))
    updates.applyNow(recomputeFirstPassPlusForScenes(store.getState(), scenes, new Map(), updates))
  })
}

/** Returns the group that was expanded or collapsed, if that is the only change to the stacks. */
function changedGroup({ duplicateGate: now }: RankingSettings, { duplicateGate: before }: RankingSettings) {
  if (!now || !before || now.enabled !== before.enabled || now.mode !== before.mode) return undefined
  const changed = new Set(now.expandedGroupIds).symmetricDifference(new Set(before.expandedGroupIds))
  return changed.size === 1 ? [...changed][0] : undefined
}

/** Gives the first photographs time to appear before up to 100,000 faces are read. */
const PEOPLE_WAIT_MS = 10_000

/**
 * Reads the people of the open project: at once if a filter needs them, otherwise after a pause. Reads them again when
 * the engine has regrouped them or was away.
 */
export function peopleWorkflow(store: AppStore): void {
  readPeople(store, state => (selectEffectiveFilters(state).SHOW_BY_PERSON ? state.images.projectId : null), 0)
  readPeople(store, selectProjectWithPeople, PEOPLE_WAIT_MS)
  listen({
    actionCreator: projectUpdatedFromEngine,
    effect({ payload: { project } }, { dispatch }) {
      if (project.status & ProjectStatus.People)
        dispatch(peopleQueries.util.invalidateTags([{ type: 'People', id: project.id }]))
    },
  })
  engineEventStreamState.subscribe(() => {
    const { projectId } = store.getState().images
    const isMissed = projectId && peopleQueries.endpoints.getPeople.select(projectId)(store.getState()).isError
    if (isMissed) store.dispatch(peopleQueries.util.invalidateTags([{ type: 'People', id: projectId }]))
  })
  const peopleNotFoundReported = new Set<string>()
  listen({
    matcher: peopleQueries.endpoints.getPeople.matchFulfilled,
    effect({ payload, meta }) {
      const projectId = meta.arg.originalArgs
      if (payload.persons.length || peopleNotFoundReported.has(projectId)) return
      peopleNotFoundReported.add(projectId)
      trackAnalyticsEvent({ topic: 'people_filter_no_people_found', data: { project_id: projectId } })
    },
  })
}

const selectProjectWithPeople = (state: RootState): string | null =>
  selectIsFlagEnabled(state, 'faceEmbeddingV2') && selectArePeopleReady(state, state.images.projectId)
    ? state.images.projectId
    : null

/** Reads and keeps the people for as long as `select` returns their project. */
function readPeople(store: AppStore, select: (state: RootState) => string | null, wait: number): void {
  let held: { unsubscribe(): void } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  observe(store, select, projectId => {
    clearTimeout(timer)
    held?.unsubscribe()
    held = undefined
    if (projectId === null) return
    const hold = () => {
      held = store.dispatch(peopleQueries.endpoints.getPeople.initiate(projectId))
    }
    if (wait) timer = setTimeout(hold, wait)
    else hold()
  })
}
