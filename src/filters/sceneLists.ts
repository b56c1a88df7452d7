import { selectShownStacks } from '../assessments/select/stacks.ts'
import { type Groups, type Members, membersOf } from '../core/columns.ts'
import { remember } from '../core/remember.ts'
import type { RootState } from '../core/store.ts'
import type { SortKey } from '../images/model/sort.ts'
import { selectAllImages, selectImagesById, selectSceneGroups } from '../images/select.ts'
import { selectPassing } from './inForce.ts'
import { collapseScenes, groupImagesIntoScenes, rankMembers, type SceneList } from './model/scenes.ts'
import { selectOrderOfAll, selectSceneRanks, selectSortOption } from './order.ts'

// Scenes stand in the order in which their first passing images were taken, whatever their inner order.

const chronological = remember(membersOf)
const ranked = remember(rankMembers)
const inViewOrder = remember(membersOf)
const withoutRanks = remember((ranks: Float64Array, groups: Groups, scene: string | null): Float64Array => {
  const left = groups.numbers.get(scene ?? '')
  return left === undefined
    ? ranks
    : ranks.map((rank, place) => (groups.of[place] === left ? Number.POSITIVE_INFINITY : rank))
})

/** The images of each scene in the order that a sort option gives them. */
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
  const groupAll = remember(groupPassing)
  const groupSome = remember(groupPassing)
  return (state: RootState, key: SortKey): SceneList => {
    const order = selectOrderOfAll(state, 'captureTime')
    const members = selectSceneMembers(state, key)
    const passing = selectPassing(state)
    const group = passing ? groupSome : groupAll // what a filter has hidden is there again at once
    return group(selectImagesById(state).ids, selectSceneGroups(state), order, members, passing)
  }
}
const filteredScenes = sceneListSelector()
const rankedScenes = sceneListSelector()
const sortedScenes = sceneListSelector()
const collapsedScenes = remember(collapseScenes)
const allScenes = remember((ids: readonly string[], groups: Groups, order: Uint32Array) =>
  groupImagesIntoScenes({ ids, scenes: groups, order, members: membersOf(groups, order), passing: null }),
)
/** All images by scene, in the engine's order. */
export const selectAllScenes = (state: RootState): SceneList =>
  allScenes(selectImagesById(state).ids, selectSceneGroups(state), selectAllImages(state).order.places)

/** The passing images by scene, in the order in which they were taken. */
export const selectFilteredScenes = (state: RootState) => filteredScenes(state, 'captureTime')
export const selectRankedFilteredScenes = (state: RootState) => rankedScenes(state, 'sceneRank')
/** What the scenes view shows: sorted within each scene, one image of each stack. */
export const selectSortedScenes = (state: RootState): SceneList =>
  collapsedScenes(sortedScenes(state, selectSortOption(state)), selectShownStacks(state))
