import type { Answer, FileResource, IngestAsset } from '../../../platform/engine/contract.ts'
import { displayFilename, fileExtension } from '../../core/fileNames.ts'
import { camelCased } from '../../projects/model/normalize.ts'

/** A photograph on a card, with the files that belong to it. */
export interface CardImage extends IngestAsset {
  attributes: IngestAsset['attributes'] & { filename: string; rating: null; rotation: null; color: null }
  associatedFiles: readonly FileResource[]
}

/** What was photographed on a card in one go. */
export interface IngestSession {
  id: string
  startTime: string
  endTime: string
  count: number
  timeGapHours: number
  assets: readonly CardImage[]
  previewAssets: readonly CardImage[]
}

export function normalizeIngestSessions({ data, included = [], meta = {} }: Answer<'listIngestSessions'>) {
  const associatedFilesByAssetId = new Map<string, FileResource[]>()
  for (const resource of included) {
    const asset = resource.type === 'file' && resource.relationships?.asset?.data
    if (!asset || !('id' in asset)) continue
    const files = associatedFilesByAssetId.get(asset.id)
    if (files) files.push(resource)
    else associatedFilesByAssetId.set(asset.id, [resource])
  }
  const assetsById = new Map<string, CardImage>()
  for (const resource of included) {
    if (resource.type !== 'asset') continue
    const associatedFiles = associatedFilesByAssetId.get(resource.id) ?? []
    const types = associatedFiles.flatMap(({ attributes }) => fileExtension(attributes.path) ?? [])
    const filename = displayFilename(resource.attributes.path, types, ['SIDECAR'])
    const attributes = { ...resource.attributes, filename, rating: null, rotation: null, color: null }
    assetsById.set(resource.id, { ...resource, attributes, associatedFiles })
  }
  const sessions = data.map(({ id, attributes: session, relationships }): IngestSession => {
    const named = (list: string) =>
      [relationships?.[list]?.data ?? []].flat().flatMap(({ id }) => assetsById.get(id) ?? [])
    return {
      id,
      startTime: session.start_time,
      endTime: session.end_time,
      count: session.count,
      timeGapHours: session.time_gap_hours,
      assets: named('assets'),
      previewAssets: named('preview_assets'),
    }
  })
  return { sessions, meta: camelCased(meta) as Record<string, unknown>, assetsById, associatedFilesByAssetId }
}
