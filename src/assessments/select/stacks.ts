import { groupColumn, numberColumn } from '../../core/columns.ts'
import { remember } from '../../core/remember.ts'
import type { RootState } from '../../core/store.ts'
import { selectIsFlagEnabled } from '../../core/surroundings.ts'
import type { Asset } from '../../images/model/image.ts'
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

const stacking = remember(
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
const stacks = remember(
  ({ of, names }: ReturnType<typeof collapsedGroups>, isPrimary: Uint8Array): Stacks => ({
    of,
    count: names.length,
    isPrimary,
  }),
)
/** The collapsed stacks by place; null while the project shows all images beside each other. */
export function selectStacks(state: RootState): Stacks | null {
  const stacking = selectDuplicateStacking(state)
  if (!stacking.enabled || stacking.mode !== 'stack') return null
  const { images } = state.images
  return stacks(collapsedGroups(images, stacking), primaries(images, undefined))
}

export function selectStackPromptSuppressed(state: RootState): boolean {
  const { duplicateStackModalAutoSuppressed, duplicateStackPreferenceRemembered } = state.preferences.import
  return (
    !!duplicateStackModalAutoSuppressed ||
    !!duplicateStackPreferenceRemembered ||
    selectDuplicateStackMode(state) === 'stack'
  )
}
