import path from 'node:path'
import type { FileTransfer, TransferOptions, TransferResult } from '../channels.ts'
import { onDrive } from '../helpers/helpers.ts'
import { openCallChannel } from '../messages.ts'
import { log } from '../support/log.ts'
import { isSideFile, namesOf, planDestinations } from './transferPlan.ts'

const words = {
  copy: { doing: 'Copying', done: 'Copied', failed: 'Copy failed' },
  move: { doing: 'Moving', done: 'Moved', failed: 'Move failed' },
}
/** The names that running calls use (see `planDestinations`), so that no other call uses them, too. */
const promised = new Map<string, string>()

/** Copies or moves files, a few at a time. Never overwrites another file. */
export async function transferFiles(
  transfers: FileTransfer[],
  operation: 'copy' | 'move',
  options: TransferOptions & { updateChannel?: string } = {},
): Promise<TransferResult[]> {
  const { operationChunkSize = 5, updateChannel, _existingDestinationFiles } = options
  if (!Object.hasOwn(words, operation)) throw new Error(`Files cannot be "${operation}"`)
  const chunkSize = Math.max(1, operationChunkSize)
  let cancelled = false
  let finished = 0
  const channel =
    updateChannel === undefined
      ? undefined
      : openCallChannel('transfer-files-progress', updateChannel, () => {
          log.info(
            `Transfer files operation cancelled after ${finished} of ${transfers.length} to process were completed. An upper bound of 5 more may still be in progress.`,
          )
          cancelled = true
        })
  const disks = new Map<string, number | undefined>()
  const transfer = async (data: FileTransfer, how = operation) => {
    const result = await transferOne(data, how, disks.get(path.dirname(data.destination)))
    if (data.isRootAssetFile) channel?.tell({ count: ++finished })
    return result
  }
  // If a photograph is already at its destination, a move only deletes the original. So all bytes must be equal.
  const isCopy = (origin: string, place: string) =>
    onDrive(operation === 'copy' || isSideFile(origin) ? 'isCopy' : 'isAtBoth', origin, place).catch(() => false)
  const isOneShot = (one: string, other: string) => onDrive('isOneShot', one, other).catch(() => false)
  const folders = new Set(transfers.map(({ destination }) => path.dirname(destination)))
  let planned: FileTransfer[] = []
  try {
    for (const folder of folders) disks.set(folder, await onDrive('diskOf', folder))
    const existing = _existingDestinationFiles ?? (await listAll(folders))
    planned = await planDestinations(transfers, existing, promised, { isCopy, isOneShot }, operation === 'move')
    const results = new Map<FileTransfer, TransferResult>()
    for (const group of groupsOf(planned, chunkSize)) {
      const done = cancelled
        ? group.flat().map((data): TransferResult => ({ type: 'failure', data, error: 'cancelled' }))
        : (await Promise.all(group.map(shot => transferShot(shot, operation, transfer)))).flat()
      for (const result of done) results.set(result.data, result)
    }
    return planned.map(data => results.get(data)!)
  } finally {
    for (const name of planned.flatMap(({ destination }) => namesOf(destination))) promised.delete(name)
    channel?.close()
  }
}

/**
 * Splits files into groups of about `size`. All files of a photograph are in one group, so cancelling never separates
 * them.
 */
function* groupsOf(planned: readonly FileTransfer[], size: number): Generator<FileTransfer[][]> {
  const shots = Map.groupBy(planned, (data, index) => data.assetId || index)
  let group: FileTransfer[][] = []
  for (const shot of shots.values()) {
    group.push(shot)
    if (group.flat().length < size) continue
    yield group
    group = []
  }
  if (group.length) yield group
}

/**
 * Transfers all files of a photograph. Before a move, its side files are copied, and they are deleted from the old
 * place only afterwards. So the photograph keeps its edits even if the program ends in between.
 */
async function transferShot(
  files: FileTransfer[],
  operation: keyof typeof words,
  transfer: (data: FileTransfer, how: keyof typeof words) => Promise<TransferResult>,
): Promise<TransferResult[]> {
  const isLate = ({ origin }: FileTransfer) => operation === 'move' && isSideFile(origin)
  const others = files.filter(file => !isLate(file))
  if (!others.length) return await Promise.all(files.map(file => transfer(file, operation)))
  const sides = await Promise.all(files.filter(isLate).map(file => transfer(file, 'copy')))
  const arrived = sides.filter(({ type }) => type === 'success')
  if (arrived.length < sides.length) {
    const error = new Error('Its side file cannot be moved')
    await Promise.all(arrived.map(({ data }) => onDrive('removeSideFile', data.destination, data.origin)))
    return [...sides, ...others.map((data): TransferResult => ({ type: 'failure', data, error }))]
  }
  const photographs = await Promise.all(others.map(file => transfer(file, operation)))
  const hasGone = photographs.some(({ type }) => type === 'success')
  const hasStayed = photographs.some(({ type }) => type === 'failure')
  for (const { data } of sides) {
    if (!hasGone) await onDrive('removeSideFile', data.destination, data.origin)
    else if (!hasStayed) await onDrive('removeSideFile', data.origin, data.destination)
  }
  return [...sides, ...photographs]
}

async function listAll(folders: ReadonlySet<string>): Promise<string[]> {
  const lists = Array.from(folders, async folder =>
    (await onDrive('listDestination', folder)).map(name => path.join(folder, name)),
  )
  return (await Promise.all(lists)).flat()
}

async function transferOne(
  data: FileTransfer,
  operation: keyof typeof words,
  disk: number | undefined,
): Promise<TransferResult> {
  const { origin, destination } = data
  const { doing, done, failed } = words[operation]
  log.info(`${doing} ${origin} to ${destination}`)
  try {
    await onDrive(operation, origin, destination, disk, data.stamp)
    log.info(`${done} ${origin} to ${destination}`)
    return { type: 'success', data }
  } catch (error) {
    // The photograph's copy already has a side file, which may contain newer work.
    if (operation === 'copy' && isSideFile(destination) && (error as NodeJS.ErrnoException).code === 'EEXIST')
      return { type: 'success', data }
    log.error(`${failed} for ${origin}`, error)
    return { type: 'failure', data, error: error as Error }
  }
}
