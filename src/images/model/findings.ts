import type { EngineEvents, SceneResource } from '../../../platform/engine/contract.ts'
import { stripDashes } from '../../core/ids.ts'
import { sceneFields } from './assets.ts'
import {
  type DuplicateGroup,
  indexDuplicateGroupsByAsset,
  isValidDuplicateGroupResource,
  normalizeDuplicateGroup,
} from './duplicateGroups.ts'
import type { Asset } from './image.ts'

/** What events of the engine say about images, keyed by image id. */
export type Findings = Map<string, Partial<Asset>>

/** Reads the results of scenes. Results without an image or a scene are left out. */
export function sceneFindings(results: readonly SceneResource[]): Findings {
  const found: Findings = new Map()
  for (const { attributes, relationships } of results) {
    const asset = relationships?.asset?.data
    const fields = sceneFields(attributes)
    if (asset && 'id' in asset && fields.sceneId) found.set(stripDashes(asset.id), fields)
  }
  return found
}

/** Reads new duplicate groups, and the images that left theirs. Returns null if a group is invalid. */
export function duplicateFindings(resources: readonly unknown[], removed: readonly unknown[] = []): Findings | null {
  if (!resources.every(isValidDuplicateGroupResource)) return null
  const found: Findings = new Map()
  for (const id of removed) if (typeof id === 'string') found.set(stripDashes(id), outOfGroup)
  for (const [id, fields] of indexDuplicateGroupsByAsset(resources.map(toGroup))) found.set(id, fields)
  return found
}
const outOfGroup = {
  duplicateGroupId: undefined,
  isDuplicatePrimary: undefined,
  duplicateMemberAssetIds: undefined,
}

function toGroup(resource: EngineEvents['duplicate_group_created']['data']): DuplicateGroup {
  const { id, primaryAssetId, memberAssetIds } = normalizeDuplicateGroup(resource)
  return { id, primaryAssetId: stripDashes(primaryAssetId), memberAssetIds: memberAssetIds.map(stripDashes) }
}
