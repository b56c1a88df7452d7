import type { EngineError, FileProblem, FileResource } from '../../../platform/engine/contract.ts'
import { request } from './request.ts'
import { type RequestError, type RequestResult, toEngineErrorItems } from './result.ts'

export interface AssetFile {
  assetId: string
  path: string
  type: string
  /** Identifies the photograph that was read from the file. */
  stamp?: string
}

/**
 * Returns the files of images, without the application's own files. `changed` lists images whose file names now belong
 * to other photographs; their files are left out.
 */
export async function getFilesByAssetList(
  assetIds: readonly string[],
  check = true,
): Promise<RequestResult<AssetFile[]> & { changed?: string[] }> {
  const body = { data: assetIds.map(id => ({ type: 'asset' as const, id })) }
  const { data, error } = await request('listFiles', { query: { _check: check }, body })
  if (error) return { error }
  const { bundleId } = tessaryApi.environment
  const changed = data.errors?.flatMap(({ id = [] }) => id)
  return { data: data.data.map(toAssetFile).filter(({ path }) => !path.includes(bundleId)), changed }
}

/** The result for a file that was to be deleted. The type is "image" if the image's files are unknown. */
export interface DeletedFile {
  assetId: string
  type: string
  path?: string
  outcome: 'success' | 'failure'
  /** The reason why the file is still there. */
  problem?: FileProblem
}

/**
 * Deletes an image, and with `trash` its files too. Failures are among the outcomes. An image that is already gone is
 * no failure.
 */
export async function deleteAsset(
  assetId: string,
  trash = false,
): Promise<{ type: 'success' | 'failure'; value: DeletedFile[] }> {
  const { data, error } = await request('deleteAsset', {
    params: { asset: assetId },
    query: { _trash: trash || undefined },
  })
  if (!error) return { type: 'success', value: (data?.included ?? []).map(toDeletedFile) }
  if (error.status === 404) return { type: 'success', value: [] }
  return { type: 'failure', value: toFailures(error, [assetId]) }
}

/**
 * Images are deleted in portions. The engine can save ratings in between, and no drive is so slow that a portion takes
 * a minute.
 */
const DELETED_TOGETHER = 250

/**
 * Deletes many images in the given order. Some that failed may be gone all the same, if the engine ended or took too
 * long, so read the project's images again after a failure.
 */
export async function deleteAssets(assetIds: readonly string[], trash = false): Promise<DeletedFile[]> {
  const outcomes: DeletedFile[] = []
  const left = [...assetIds]
  if (trash) runningDeletions.add(left)
  while (left.length) {
    const some = left.slice(0, DELETED_TOGETHER)
    const { data, error } = await request('deleteAssets', { query: { _trash: trash || undefined }, body: bodyOf(some) })
    if (error) outcomes.push(...toFailures(error, some))
    else outcomes.push(...(data.included ?? []).map(toDeletedFile), ...(data.errors ?? []).map(toFailure))
    left.splice(0, some.length)
  }
  runningDeletions.delete(left)
  return outcomes
}
const bodyOf = (ids: readonly string[]) => ({ data: ids.map(id => ({ type: 'asset' as const, id })) })

/** The images that are left of each running deletion. */
const runningDeletions = new Set<string[]>()

/**
 * Hands the rest of running deletions to the engine before the page closes. The engine finishes them even after a
 * restart.
 */
export async function leaveDeletionsToEngine(): Promise<void> {
  const ids = Array.from(runningDeletions, left => left.splice(0)).flat()
  if (ids.length) await request('deleteAssets', { query: { _trash: true, _later: true }, body: bodyOf(ids) })
}

/**
 * Gives images new names or folders: either all of them with all their files, or none. `path` has no extension. After a
 * failure, read the project's images again, because the engine may have finished without an answer.
 */
export async function renameFiles(
  images: readonly { id: string; path: string }[],
): Promise<{ type: 'success' | 'failure'; problem?: FileProblem }> {
  const body = { data: images.map(({ id, path }) => ({ type: 'asset' as const, id, attributes: { path } })) }
  const { error } = await request('renameAssets', { body }, { timeout: 60_000 + images.length * RENAMED_WITHIN_MS })
  return error ? { type: 'failure', problem: toFailures(error, [''])[0]!.problem } : { type: 'success' }
}
/** The time for one image on a slow drive in the middle of a scan. */
const RENAMED_WITHIN_MS = 10

function toDeletedFile(file: FileResource): DeletedFile {
  return { ...toAssetFile(file), outcome: 'success' }
}
function toFailures(error: RequestError, assetIds: readonly string[]): DeletedFile[] {
  const result = toEngineErrorItems(error)
  const errors = 'items' in result ? result.items : []
  return errors.some(({ id }) => id) ? errors.map(toFailure) : assetIds.map(id => toFailure({ ...errors[0], id }))
}
function toFailure({ id = '', meta }: EngineError): DeletedFile {
  const problem = meta?.problem as FileProblem | undefined
  return { assetId: id, type: String(meta?.type ?? 'image'), outcome: 'failure', problem }
}

function toAssetFile({ attributes, relationships }: FileResource): AssetFile {
  const asset = relationships?.asset?.data
  return {
    assetId: asset && 'id' in asset ? asset.id : '',
    path: attributes.path,
    type: attributes.type,
    stamp: attributes.stamp,
  }
}
