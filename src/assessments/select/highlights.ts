import { selectCapabilityAvailable } from '../../clients/capabilities/state.ts'
import {
  checkPayload,
  type ShootTypeFeatures,
  shootTypeFeaturesFor,
  shootTypeFeaturesSchema,
} from '../../clients/flags/payloads.ts'
import { memoize } from '../../core/memoize.ts'
import type { RootState } from '../../core/store.ts'
import { type Flag, selectFlag, selectIsFlagEnabled } from '../../core/surroundings.ts'
import { type SceneIds, selectSceneIdByImageId } from '../../images/select.ts'
import { isProjectArchived, isProjectComplete, isProjectProcessed } from '../../projects/model/project.ts'
import { type HighlightSets, noShootHighlights } from '../model/highlights.ts'
import type { ShootHighlights } from '../state.ts'

const shootTypeFeatures = memoize((flag: Flag | undefined) =>
  checkPayload(shootTypeFeaturesSchema, flag?.enabled ? flag.payload : null),
)
/** Returns the features for a type of shoot. */
export const selectShootTypeFeatures = (state: RootState, shootType?: string | null): ShootTypeFeatures | undefined =>
  shootTypeFeaturesFor(shootTypeFeatures(selectFlag(state, 'shootTypeFeatures')), shootType)

type ProjectId = string | null | undefined
const projectOf = (state: RootState, id: ProjectId) => state.projects.projects[id ?? '']
const projectUiOf = (state: RootState, id: ProjectId) => state.projects.projectsUI[id ?? '']

export function selectShootHighlightsStatus(state: RootState, id: ProjectId): 'unavailable' | 'ready' | 'scan_pending' {
  if (!id || !selectCapabilityAvailable(state, 'shoot_highlights')) return 'unavailable'
  const project = projectOf(state, id)
  if (!project) return 'scan_pending'
  if (isProjectArchived(project)) return 'unavailable'
  const isReady = isProjectProcessed(project) || state.shootHighlights.highlights?.projectId === id
  return isReady ? 'ready' : 'scan_pending'
}

export const selectShootHighlightsFeatureOn = (state: RootState, id: ProjectId): boolean =>
  selectIsFlagEnabled(state, 'shootHighlights') &&
  (selectShootTypeFeatures(state, projectOf(state, id)?.shootType)?.shootHighlights ?? false)

export const selectShootHighlightsUsable = (state: RootState, id: ProjectId): boolean =>
  selectShootHighlightsFeatureOn(state, id) && selectShootHighlightsStatus(state, id) === 'ready'

/** Whether the photographer wants highlights in a project. If the type of shoot is unknown, they are off by default. */
export const selectShootHighlightsMode = (state: RootState, id: ProjectId): boolean =>
  projectUiOf(state, id)?.shootHighlightsMode ?? projectOf(state, id)?.shootType !== 'unknown'
export const selectActiveShootHighlightsMode = (state: RootState): boolean =>
  selectShootHighlightsMode(state, state.projects.activeProjectId)

export function selectShootHighlightsRefreshing(state: RootState): boolean {
  const project = projectOf(state, state.projects.activeProjectId)
  const { highlights, refreshing } = state.shootHighlights
  return !!project && highlights?.projectId === project.id && (refreshing || !isProjectComplete(project))
}

const promoted = memoize(
  (highlights: ShootHighlights | null, projectId: string | null): ReadonlySet<string> =>
    highlights?.enabled && highlights.projectId === projectId && highlights.groups.length
      ? new Set(highlights.groups.map(group => group.primaryAssetId))
      : noShootHighlights.promotedAssetIds,
)
export const selectPromotedAssetIds = (state: RootState): ReadonlySet<string> =>
  promoted(state.shootHighlights.highlights, state.projects.activeProjectId)

export const selectCanSwitchHighlightsMode = (state: RootState): boolean =>
  selectShootHighlightsUsable(state, state.projects.activeProjectId)
/** Whether highlights are the top class. Without a promoted image, the best images of each scene stay on top. */
export const selectIsHighlightsMode = (state: RootState): boolean =>
  selectPromotedAssetIds(state).size > 0 &&
  selectActiveShootHighlightsMode(state) &&
  selectCanSwitchHighlightsMode(state)

const highlightSets = memoize((promotedAssetIds: ReadonlySet<string>, sceneIds: SceneIds): HighlightSets => {
  const scenes = [...promotedAssetIds].map(id => sceneIds.get(id)).filter(id => id !== undefined)
  return { promotedAssetIds, highlightSceneIds: new Set(scenes) }
})
export const selectShootHighlightSets = (state: RootState): HighlightSets =>
  selectIsHighlightsMode(state)
    ? highlightSets(selectPromotedAssetIds(state), selectSceneIdByImageId(state))
    : noShootHighlights
