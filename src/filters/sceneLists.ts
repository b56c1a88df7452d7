import { selectShownStacks } from '../assessments/select/stacks.ts'
import { type Groups, type Members, membersOf } from '../core/columns.ts'
import { memoize } from '../core/memoize.ts'
import type { RootState } from '../core/store.ts'
import type { SortKey } from '../images/model/sort.ts'
import { selectAllImages, selectImagesById, selectSceneGroups } from '../images/select.ts'
import { selectPassing } from './activeFilters.ts'
import { collapseScenes, groupImagesIntoScenes, rankMembers, type SceneList } from './model/scenes.ts'
import { selectOrderOfAll, selectSceneRanks, selectSortOption } from './order.ts'

// Scenes are sorted by the capture time of their first passing image, regardless of the order within them.

const chronological = memoize(membersOf)
const ranked = memoize(rankMembers)
const inViewOrder = memoize(membersOf)
const withoutRanks = memoize((ranks: Float64Array, groups: Groups, scene: string | null): Float64Array => {
  const left = groups.numbers.get(scene ?? '')
  return left === undefined
    ? ranks
    : ranks.map((rank, place) => (groups.of[place] === left ? Number.POSITIVE_INFINITY : rank))
})

/** Returns the images of each scene in the order of a sort option. */
function selectSceneMembers(state: RootState, key: SortKey): Members {
  const groups = selectSceneGroups(state)
  const inTime = chronological(groups, selectOrderOfAll(state, 'captureTime'))
  if (key === 'captureTime') return inTime
  return key === 'sceneRank'
    ? ranked(groups, inTime, withoutRanks(selectSceneRanks(state), groups, state.viewer.unsortedScene))
    : inViewOrder(groups, selectOrderOfAll(state, key))
}

const groupPassing = (
  ids: readonly string[],
  groups: Groups,
  order: Uint32Array,
  members: Members,
  passing: Uint8Array | null,
) => groupImagesIntoScenes({ ids, scenes: groups, order, members, passing })

function sceneListSelector() {
  const groupAll = memoize(groupPassing)
  const groupSome = memoize(groupPassing)
  return (state: RootState, key: SortKey): SceneList => {
    const order = selectOrderOfAll(state, 'captureTime')
    const members = selectSceneMembers(state, key)
    const passing = selectPassing(state)
    const group = passing ? groupSome : groupAll // so that images return at once when a filter is removed
    return group(selectImagesById(state).ids, selectSceneGroups(state), order, members, passing)
  }
}
const filteredScenes = sceneListSelector()
const rankedScenes = sceneListSelector()
const sortedScenes = sceneListSelector()
const collapsedScenes = memoize(collapseScenes)
const allScenes = memoize((ids: readonly string[], groups: Groups, order: Uint32Array) =>
  groupImagesIntoScenes({ ids, scenes: groups, order, members: membersOf(groups, order), passing: null }),
)
/** Returns all images grouped by scene, in the engine's order. */
export const selectAllScenes = (state: RootState): SceneList =>
  allScenes(selectImagesById(state).ids, selectSceneGroups(state), selectAllImages(state).order.places)

/** Returns the passing images grouped by scene, in the order in which they were taken. */
export const selectFilteredScenes = (state: RootState) => filteredScenes(state, 'captureTime')
export const selectRankedFilteredScenes = (state: RootState) => rankedScenes(state, 'sceneRank')
/** Returns what the scenes view shows: images sorted within each scene, with one image of each stack. */
export const selectSortedScenes = (state: RootState): SceneList =>
  collapsedScenes(sortedScenes(state, selectSortOption(state)), selectShownStacks(state))
