import type { EngineError, FileResource } from '../../../platform/engine/contract.ts'
import { request } from './request.ts'
import { type RequestResult, toEngineErrorItems } from './result.ts'

export interface AssetFile {
  assetId: string
  path: string
  type: string
}

/** The files of images, without those that are the application's own. */
export async function getFilesByAssetList(
  assetIds: readonly string[],
  check = true,
): Promise<RequestResult<AssetFile[]>> {
  const body = { data: assetIds.map(id => ({ type: 'asset' as const, id })) }
  const { data, error } = await request('listFiles', { query: { _check: check }, body })
  if (error) return { error }
  const { bundleId } = tessaryApi.environment
  return { data: data.data.map(toAssetFile).filter(({ path }) => !path.includes(bundleId)) }
}

interface DeletedFile {
  assetId: string
  type: string
  path?: string
  outcome: 'success' | 'failure'
}

/** Deletes an image, with `trash` its files too. Each failure is among the outcomes; one that is gone already is none. */
export async function deleteAsset(
  assetId: string,
  trash = false,
): Promise<{ type: 'success' | 'failure'; value: DeletedFile[] }> {
  const { data, error } = await request('deleteAsset', {
    params: { asset: assetId },
    query: { _trash: trash || undefined },
  })
  if (!error) {
    const files = data?.included ?? []
    return { type: 'success', value: files.map(file => ({ ...toAssetFile(file), outcome: 'success' })) }
  }
  if (error.status === 404) return { type: 'success', value: [] }
  const told = toEngineErrorItems(error)
  const errors: EngineError[] = 'items' in told ? told.items : [{}]
  return {
    type: 'failure',
    value: errors.map(({ id = assetId, meta }) => ({
      assetId: id,
      type: String(meta?.type ?? 'image'),
      outcome: 'failure',
    })),
  }
}

function toAssetFile({ attributes, relationships }: FileResource): AssetFile {
  const asset = relationships?.asset?.data
  return { assetId: asset && 'id' in asset ? asset.id : '', path: attributes.path, type: attributes.type }
}
