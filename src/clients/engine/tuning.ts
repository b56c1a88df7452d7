import type { Answer, AssetResource } from '../../../platform/engine/contract.ts'
import { displayFilename } from '../../core/fileNames.ts'
import { log } from '../../core/log.ts'
import { request } from './request.ts'
import type { RequestResult } from './result.ts'

/** Groups of settings for how the engine finds duplicates. They are for developers who tune it. */

export const DUPLICATE_DETECTION_CONFIG_GROUPS = ['metadata', 'faces', 'gaze', 'pose', 'segmentation'] as const
type Group = (typeof DUPLICATE_DETECTION_CONFIG_GROUPS)[number]
/** Limits by group and name; null where no limit is set. */
type DuplicateDetectionConfig = Record<Group, Record<string, number | null>>

/** The engine writes this for a limit that is not set: the largest number that it knows. */
const NO_LIMIT = 3.4028234663852886e38

export function normalizeDuplicateDetectionConfig(answer?: Answer<'getDuplicateConfig'>): DuplicateDetectionConfig {
  const groups = DUPLICATE_DETECTION_CONFIG_GROUPS.map(group => {
    const limits = Object.entries(answer?.data?.attributes?.[group] ?? {})
    return [group, Object.fromEntries(limits.map(([name, value]) => [name, value >= NO_LIMIT ? null : value]))]
  })
  return Object.fromEntries(groups)
}

/** Reads the settings. They are empty when the engine does not answer. */
export async function getDuplicateDetectionConfig(): Promise<DuplicateDetectionConfig> {
  const { data, error } = await request('getDuplicateConfig', {})
  if (error) log.warn('The settings of the duplicate detection could not be read', error)
  return normalizeDuplicateDetectionConfig(data)
}

export async function patchDuplicateDetectionConfig(
  attributes: Partial<DuplicateDetectionConfig>,
): Promise<RequestResult<DuplicateDetectionConfig>> {
  const data = { type: 'duplicate-detection-config' as const, id: 'current', attributes }
  const answer = await request('updateDuplicateConfig', { body: { data } })
  return answer.error ? answer : { data: normalizeDuplicateDetectionConfig(answer.data) }
}

/**
 * Returns why an image is or is not a duplicate of others, with those images. It is empty when the engine does not
 * answer.
 */
export async function getDuplicateDiagnostics(assetId: string) {
  const { data, error } = await request('getDuplicateDiagnostics', { params: { asset: assetId } })
  if (error) log.warn('The diagnostics of duplicates could not be read', error)
  const comparators = (data?.included ?? []).map(toComparator)
  return {
    assessments: (data?.data ?? []).map(({ id, attributes }) => ({
      id,
      comparatorAssetId: attributes.comparator_asset_id,
      filteredAtLevel: attributes.filtered_at_level,
      filteredReason: attributes.filtered_reason,
      levels: attributes.levels,
    })),
    comparatorsById: Object.fromEntries(comparators.map(comparator => [comparator.id, comparator])),
  }
}

function toComparator({ id, attributes: { path, file_types, capture_time } }: AssetResource) {
  return {
    id,
    filename: displayFilename(path, file_types),
    captureTimestamp: capture_time ? Date.parse(capture_time) : null,
  }
}
