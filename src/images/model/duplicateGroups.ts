/*
 * Turns duplicate groups of the engine into fields for single images. A resource must pass the
 * check before it is normalized, since normalizing reads its attributes unguarded; the index is
 * then built from the normalized groups.
 */
import type { DuplicateGroupResource, Resource } from '../../../platform/engine/contract.ts'
import type { Asset } from './image.ts'

export interface DuplicateGroup {
  id: string
  primaryAssetId: string
  memberAssetIds: readonly string[]
}
export type DuplicateFields = Pick<Asset, 'duplicateGroupId' | 'isDuplicatePrimary' | 'duplicateMemberAssetIds'>

/**
 * Checks only that the members are an array. Entries that are not strings pass here and are
 * dropped when the group is normalized.
 */
export function isValidDuplicateGroupResource(value: unknown): value is DuplicateGroupResource {
  const resource = value as Partial<Resource> | null | undefined
  return (
    resource?.type === 'duplicate_group' &&
    typeof resource.id === 'string' &&
    typeof resource.attributes?.primary_asset_id === 'string' &&
    Array.isArray(resource.attributes.member_asset_ids)
  )
}

export function normalizeDuplicateGroup({ id, attributes }: DuplicateGroupResource): DuplicateGroup {
  return {
    id,
    primaryAssetId: attributes.primary_asset_id,
    memberAssetIds: attributes.member_asset_ids.filter(member => typeof member === 'string'),
  }
}

/** Returns the group fields of each member, keyed by image id. A member of two groups gets those of the later one. */
export function indexDuplicateGroupsByAsset(groups: readonly DuplicateGroup[]): Map<string, DuplicateFields> {
  const fields = new Map<string, DuplicateFields>()
  for (const { id, primaryAssetId, memberAssetIds } of groups)
    for (const member of memberAssetIds) {
      // Only the primary image carries the member list. The others get an explicit undefined,
      // which clears an older list when the fields are spread over an image.
      const isDuplicatePrimary = member === primaryAssetId
      fields.set(member, {
        duplicateGroupId: id,
        isDuplicatePrimary,
        duplicateMemberAssetIds: isDuplicatePrimary ? memberAssetIds : undefined,
      })
    }
  return fields
}
