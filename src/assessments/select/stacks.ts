import { dequal } from 'dequal'
import { allPlaces, filledAt, type Groups, groupColumn, membersOf, numberColumn } from '../../core/columns.ts'
import { memoize } from '../../core/memoize.ts'
import { placeOf, type Records, recordAt } from '../../core/records.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectKeptPlaces } from '../../images/select.ts'
import { selectDuplicateStackModePreference } from '../../preferences/select.ts'
import { type DuplicateStacking, isCollapsedDuplicateGroup, type Stacks } from '../model/stacks.ts'

// ------------------------------------------------------------------------------------------- duplicate stacks

const noGroupIds: readonly string[] = []
const selectOpenProjectUi = (state: RootState) => state.projects.projectsUI[state.projects.activeProjectId ?? '']

export const isDuplicateDetectionEnabled = (state: RootState) => selectIsFlagEnabled(state, 'duplicateDetection')
export const selectDuplicateStackMode = (state: RootState): DuplicateStacking['mode'] =>
  state.projects.activeProjectId === null
    ? 'dont-stack'
    : (selectOpenProjectUi(state)?.duplicateStackMode ?? selectDuplicateStackModePreference(state))
export const selectExpandedDuplicateGroupIds = (state: RootState): readonly string[] =>
  selectOpenProjectUi(state)?.expandedDuplicateGroupIds ?? noGroupIds

const stacking = memoize(
  (enabled: boolean, mode: DuplicateStacking['mode'], expandedGroupIds: readonly string[]): DuplicateStacking => ({
    enabled,
    mode,
    expandedGroupIds,
  }),
)
export const selectDuplicateStacking = (state: RootState): DuplicateStacking =>
  stacking(isDuplicateDetectionEnabled(state), selectDuplicateStackMode(state), selectExpandedDuplicateGroupIds(state))

const collapsedGroups = groupColumn((image: Asset, stacking: DuplicateStacking) =>
  isCollapsedDuplicateGroup(image.duplicateGroupId, stacking) ? image.duplicateGroupId : undefined,
)
const primaries = numberColumn<Asset, undefined, Uint8Array>(Uint8Array, image => (image.isDuplicatePrimary ? 1 : 0))
const stacksOf = ({ of, names }: Groups, isPrimary: Uint8Array): Stacks => ({ of, count: names.length, isPrimary })
const stacks = memoize(stacksOf)
/** Returns the collapsed stacks, indexed by place, or null while the project shows all images side by side. */
export function selectStacks(state: RootState): Stacks | null {
  const stacking = selectDuplicateStacking(state)
  if (!stacking.enabled || stacking.mode !== 'stack') return null
  const { images } = state.images
  return stacks(collapsedGroups(images, stacking), primaries(images, undefined))
}

const shownStacks = memoize((stacks: Stacks, kept: readonly number[]): Stacks => {
  if (kept.length > 1) {
    const of = stacks.of.slice()
    for (const place of kept) of[place] = -1
    return { ...stacks, of }
  }
  const isPrimary = filledAt(stacks.isPrimary, kept, 2)
  return isPrimary === stacks.isPrimary ? stacks : { ...stacks, isPrimary }
})
/**
 * Returns the stacks as lists show them. If the viewed image becomes part of a stack, it represents that stack for now.
 * Members that are being compared are all shown.
 */
export function selectShownStacks(state: RootState): Stacks | null {
  const stacks = selectStacks(state)
  return stacks && shownStacks(stacks, selectKeptPlaces(state))
}

/**
 * Whether to leave out the question about stacking duplicates. A shoot with its own setting is not asked about again,
 * whatever that setting is.
 */
export function selectStackPromptSuppressed(state: RootState): boolean {
  const { duplicateStackModalAutoSuppressed, duplicateStackPreferenceRemembered } = state.preferences.import
  return (
    !!duplicateStackModalAutoSuppressed ||
    !!duplicateStackPreferenceRemembered ||
    selectOpenProjectUi(state)?.duplicateStackMode !== undefined ||
    selectDuplicateStackMode(state) === 'stack'
  )
}

// ------------------------------------------------------------------------------------------- the group of the active image

export interface DuplicateGroupInfo {
  groupId: string
  primaryAssetId: string
  /** The members that are loaded. */
  memberAssetIds: readonly string[]
  /** The position among all members, starting at 1. */
  positionInGroup: number
  groupSize: number
}

const groups = groupColumn((image: Asset, _: undefined) => image.duplicateGroupId)
/** Recomputed only when groups change, because the status bar reads it at each key press. */
const members = memoize((groups: Groups) => membersOf(groups, allPlaces(groups.of.length)))
const placesOfGroup = memoize((groups: Groups, groupId: string) => {
  const { places, starts } = members(groups)
  const group = groups.numbers.get(groupId)!
  return places.subarray(starts[group], starts[group + 1])
})
const groupInfo = memoize((active: Asset, images: Records<Asset>, places: Uint32Array): DuplicateGroupInfo | null => {
  const group = Array.from(places, place => recordAt(images, place)!)
  const primary = active.isDuplicatePrimary ? active : group.find(image => image.isDuplicatePrimary)
  if (!primary) return null
  const others = group.filter(image => image !== primary).map(({ id }) => id)
  const members = primary.duplicateMemberAssetIds ?? [primary.id, ...others.sort()]
  const position = members.indexOf(active.id)
  if (position < 0 || members.length < 2) return null
  return {
    groupId: active.duplicateGroupId!,
    primaryAssetId: primary.id,
    memberAssetIds: members.filter(id => placeOf(images, id) !== undefined),
    positionInGroup: position + 1,
    groupSize: members.length,
  }
}, dequal)

/** Returns null if the active image has no duplicates, or if the primary image of its group is not loaded. */
export const selectDuplicateGroupInfo = (state: RootState) => selectDuplicateGroupOf(state, selectActiveImage(state))
export function selectDuplicateGroupOf(state: RootState, image: Asset | null | undefined): DuplicateGroupInfo | null {
  const { images } = state.images
  if (!image?.duplicateGroupId) return null
  return groupInfo(image, images, placesOfGroup(groups(images, undefined), image.duplicateGroupId))
}

const memberCounts = numberColumn<Asset, undefined, Int32Array>(Int32Array, image =>
  image.duplicateGroupId && image.isDuplicatePrimary ? (image.duplicateMemberAssetIds?.length ?? 0) : 0,
)
const totals = memoize((counts: Int32Array) => {
  const total = { groupCount: 0, photoCount: 0 }
  for (const count of counts) {
    if (count) total.groupCount++
    total.photoCount += count
  }
  return total
})
/** Returns the number of near-duplicates in the open project, stacked or not. */
export const selectDuplicateTotals = (state: RootState): { groupCount: number; photoCount: number } =>
  totals(memberCounts(state.images.images, undefined))
