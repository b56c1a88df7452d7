/*
 * Copies or moves photographs on disk with the files that belong to them, and sorts them into
 * arrived, succeeded and failed. Those that a move would leave in place are set aside, side files
 * are written, the engine lists the files of each photograph, and one call transfers them. The
 * maps arrived and incomplete collect the outcome by photograph id, and an id can be in both when
 * one of the other files failed. A photograph is removed from the shoot only after a move in which
 * it arrived whole.
 */
import { type AssetFile, deleteAssets, getFilesByAssetList } from '../../clients/engine/files.ts'
import { imagesDeleted } from '../../core/actions.ts'
import { appStore } from '../../core/store.ts'
import { clearUndoHistory } from '../../images/history.ts'
import { whileRemoving } from '../../images/removedImages.ts'
import { writeSideFiles } from '../../images/sideFiles.ts'
import { readImages } from '../../viewer/readImages.ts'
import type { FailedFile, ShipFile, ShipHandler, ShipOutcome, TransferArguments } from '../model/operations.ts'

type Given = Parameters<ShipHandler<TransferArguments>>[0]

/** Transfers photographs out of the shoot, each with all the files that belong to it. */
export async function transferFilesOnDisk(given: Given): Promise<ShipOutcome> {
  const { type, destination, filesToProcess, signal, projectId, projectAction, onProgress } = given
  const { path } = tessaryApi.fileHelper
  // An empty relative path means the same folder, also when one path ends with a slash. A copy
  // into its own folder is not skipped.
  const isThere = (file: ShipFile) => type === 'move' && path.relative(path.dirname(file.path), destination) === ''
  const alreadyThere = filesToProcess.filter(isThere)
  const wanted = filesToProcess.filter(file => !isThere(file))
  // Side files are written before a move, so that a crash cannot separate photographs from their ratings. A copied
  // shoot stays unchanged.
  const written = await writeSideFiles(type === 'move' ? wanted : [], { signal })
  // Photographs whose side file name is taken may still leave, and their side files are written at
  // the destination further down. With any other failure the photograph stays where it is.
  const undecided = new Map([...written.failed].filter(([id]) => !written.nameTaken.has(id)))
  const leaving = wanted.filter(({ id }) => !undecided.has(id))

  const { data, error, changed = [] } = await listFiles(leaving)
  if (error) return [{ type: 'unknown', payload: error }]
  const files = Map.groupBy(data, ({ assetId }) => assetId)
  const roots = new Set(leaving.map(file => file.path))
  // the side file of a missing photograph stays where it is
  const isComplete = ({ id, path }: ShipFile) => files.get(id)?.some(file => file.path === path)
  const complete = signal.aborted ? [] : leaving.filter(isComplete)
  const results = await tessaryApi.fileSystem.transferFiles(
    complete.flatMap(({ id }) =>
      files.get(id)!.map(file => ({
        assetId: id,
        origin: file.path,
        destination: path.join(destination, path.basename(file.path)),
        type: file.type,
        isRootAssetFile: roots.has(file.path),
        stamp: file.stamp,
      })),
    ),
    type,
    {
      // Photographs already in place count as done: with 3 of 10 there, a count of 2 is shown as 5
      // of 10.
      onProgress: ({ count }) => onProgress({ current: alreadyThere.length + count, total: filesToProcess.length }),
      subscribeToAbort: cancel => signal.addEventListener('abort', cancel),
    },
  )

  const arrived = new Map<string, ShipFile>()
  /** The other files that were transferred: the JPEG of a RAW file and side files. */
  const others = new Map<string, string[]>()
  // The key alone marks a photograph as incomplete. Its reason may be undefined, so test with has
  // and not with get.
  const incomplete = new Map<string, FailedFile['reason']>(undecided)
  for (const id of changed) incomplete.set(id, 'changed')
  for (const outcome of results) {
    const { assetId, isRootAssetFile } = outcome.data
    // One failed side file is enough, even if the photograph itself arrives. It is then in both
    // files and failed, and is not removed from the shoot.
    if (outcome.type === 'failure') incomplete.set(assetId, reasonOf(outcome.error))
    else if (isRootAssetFile) arrived.set(assetId, shipItemFromTransfer(outcome.data))
    else others.set(assetId, [...(others.get(assetId) ?? []), outcome.data.destination])
  }
  // Moved photographs have their side files already, except those that shared a name with another photograph until now.
  const unwritten = [...arrived.values()].filter(({ id }) => type === 'copy' || written.nameTaken.has(id))
  const withOthers = unwritten.map(file => ({ ...file, others: others.get(file.id) }))
  for (const [id, why] of (await writeSideFiles(withOthers, { areForOthers: type === 'copy' })).failed) {
    incomplete.set(id, why === 'changed' ? why : 'unrated')
    if (why === 'changed') arrived.delete(id) // another photograph got its name just before the copy
  }
  for (const file of alreadyThere) arrived.set(file.id, file)

  const isWhole = ({ id }: ShipFile) => arrived.has(id) && !incomplete.has(id)
  const there = (file: ShipFile) => arrived.get(file.id) ?? []
  const succeeded = filesToProcess.filter(isWhole).flatMap(there)
  // With changeSourceToDestination or changeSourceToParent the shoot gets a new path instead, so
  // its photographs are not removed from it.
  const leavesProject = type === 'move' && (projectAction === 'create' || projectAction === 'none')
  if (leavesProject) await removeMovedAssets(leaving.filter(isWhole), projectId)
  // intersection accepts the Map because it has size, has and keys. Only ids that arrived are
  // counted.
  const besideOnly = written.beside.intersection(arrived).size
  return [
    null,
    {
      files: filesToProcess.flatMap(there),
      succeeded,
      failed: filesToProcess
        .filter(file => !isWhole(file))
        .map(file => ({ ...file, reason: incomplete.has(file.id) ? incomplete.get(file.id) : 'away' })),
      ...(besideOnly > 0 && { meta: { besideOnly } }),
    },
  ]
}

const LOCKED = ['EACCES', 'EEXIST', 'ENOTDIR', 'EPERM', 'EROFS']
const AWAY = ['EIO', 'ENODEV', 'ENOENT', 'ENXIO']
function reasonOf(error: unknown): FailedFile['reason'] {
  // Object turns null and undefined into an empty object, so whatever was thrown can be read.
  // Without a known code the reason is undefined.
  const { code = '' } = Object(error) as { code?: string }
  if (code === 'ECHANGED') return 'changed'
  return LOCKED.includes(code) ? 'locked' : AWAY.includes(code) ? 'away' : undefined
}

async function listFiles(images: readonly ShipFile[]): Promise<Awaited<ReturnType<typeof getFilesByAssetList>>> {
  return images.length ? await getFilesByAssetList(images.map(({ id }) => id)) : { data: [] as AssetFile[] }
}

const shipItemFromTransfer = (file: { assetId: string; destination: string; type: string }): ShipFile => ({
  id: file.assetId,
  path: file.destination,
  isRaw: file.type === 'RAW',
})

/** Removes the photographs from the shoot, because their files are now elsewhere. */
async function removeMovedAssets(images: readonly ShipFile[], projectId: string): Promise<void> {
  if (!images.length) return
  const ids = images.map(({ id }) => id)
  appStore.dispatch(clearUndoHistory())
  // The deletion starts first but is awaited only after the photographs have left the state, so
  // the screen need not wait for the engine. If some could not be deleted or are back, the images
  // are read again, provided that the same shoot is still open.
  const forgetting = whileRemoving(ids, deleteAssets(ids))
  appStore.dispatch(imagesDeleted({ activeProjectId: projectId, assetIds: ids }))
  const { result, areBack } = await forgetting
  const areLeft = result.some(({ outcome }) => outcome === 'failure')
  if ((areLeft || areBack) && appStore.getState().images.projectId === projectId) await readImages(projectId)
}
