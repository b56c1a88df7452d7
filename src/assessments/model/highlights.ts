import type { Answer, HighlightGroupResource, Resource } from '../../../platform/engine/contract.ts'
import type { Asset } from '../../images/model/image.ts'
import { FirstPassPlusAssessmentType as Class } from '../../images/model/verdict.ts'
import type { ShootHighlights } from '../state.ts'

/** The promoted images of a shoot, and the scenes that they represent. */
export interface HighlightSets {
  promotedAssetIds: ReadonlySet<string>
  highlightSceneIds: ReadonlySet<string>
}
export const noShootHighlights: HighlightSets = { promotedAssetIds: new Set(), highlightSceneIds: new Set() }

type Assessed = Pick<Asset, 'id' | 'sceneId' | 'firstPassPlusResult'>

/**
 * Returns the class that every view shows. Once a shoot has highlights, the best images of all scenes move down one
 * class, even in scenes without a highlight of their own.
 */
export function effectiveFirstPassPlusAssessment(image: Assessed, highlights: HighlightSets): Class | undefined {
  if (highlights.promotedAssetIds.has(image.id)) return Class.shootHighlight
  const type = image.firstPassPlusResult?.assessmentType
  return type === Class.best && highlights.promotedAssetIds.size ? Class.aboveAverage : type
}

export const isInHighlightScene = ({ sceneId }: Pick<Asset, 'sceneId'>, { highlightSceneIds }: HighlightSets) =>
  sceneId !== undefined && highlightSceneIds.has(sceneId)

export const topTierAssessmentType = (highlightsMode: boolean) => (highlightsMode ? Class.shootHighlight : Class.best)

export const isHighlightGroup = (resource: Resource<string, object>): resource is HighlightGroupResource =>
  resource.type === 'highlight_group'

export const parseHighlightGroup = ({ id, attributes }: HighlightGroupResource) => ({
  id,
  primaryAssetId: attributes.primary_asset_id,
  memberAssetIds: attributes.member_asset_ids,
})

export function normalizeHighlights({ data, included = [] }: Answer<'listHighlights'>): ShootHighlights {
  const { attributes } = data
  return {
    projectId: data.id,
    undesirableFloor: attributes.undesirable_floor,
    enabled: attributes.enabled,
    totalSceneCount: attributes.total_scene_count,
    scoredSceneCount: attributes.scored_scene_count,
    eligibleSceneCount: attributes.eligible_scene_count,
    droppedSceneCount: attributes.dropped_scene_count,
    groups: included.filter(isHighlightGroup).map(parseHighlightGroup),
  }
}
