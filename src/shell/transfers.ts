/*
 * Plans free destinations for a list of files, then copies or moves them in chunks and returns one
 * result per file in the given order. A file that fails or is cancelled becomes a failure result,
 * so the others still count. The set of promised destinations is shared by all calls, and each
 * call releases its own at the end.
 */
import path from 'node:path'
import type { FileTransfer, TransferOptions, TransferResult } from './channels.ts'
import { onDrive } from './helpers/helpers.ts'
import { log } from './log.ts'
import { openCallChannel } from './messages.ts'
import { comparable, planDestinations } from './transferPlan.ts'

const words = {
  copy: { doing: 'Copying', done: 'Copied', failed: 'Copy failed' },
  move: { doing: 'Moving', done: 'Moved', failed: 'Move failed' },
}
/** Destinations of all calls that are under way: none is given twice. */
const promised = new Set<string>()

/** Copies or moves files, a few at a time. Nothing that exists is ever written over. */
export async function transferFiles(
  transfers: FileTransfer[],
  operation: 'copy' | 'move',
  options: TransferOptions & { updateChannel?: string } = {},
): Promise<TransferResult[]> {
  const { operationChunkSize = 5, updateChannel, _existingDestinationFiles } = options
  // `hasOwn` also refuses inherited names such as "toString", which a plain lookup would find.
  if (!Object.hasOwn(words, operation)) throw new Error(`Files cannot be "${operation}"`)
  // With zero the loop below would never advance.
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
  const transfer = async (data: FileTransfer) => {
    const result = await transferOne(data, operation)
    if (data.isRootAssetFile) channel?.tell({ count: ++finished })
    return result
  }
  // Only copying leaves the first file where it is: what would be moved onto its like gets a name of its own.
  const isCopy = (origin: string, place: string) =>
    operation === 'copy' ? onDrive('isCopy', origin, place).catch(() => false) : Promise.resolve(false)
  // Stays empty if listing or planning fails, so the `finally` block then has nothing to release.
  let planned: FileTransfer[] = []
  try {
    const existing = _existingDestinationFiles ?? (await listFoldersOf(transfers))
    planned = await planDestinations(transfers, existing, promised, isCopy)
    const results: TransferResult[] = []
    for (let start = 0; start < planned.length; start += chunkSize) {
      const chunk = planned.slice(start, start + chunkSize)
      // Cancelling does not interrupt the chunk under way. With 12 files in chunks of 5,
      // cancelling during the first gives 5 real results and 7 cancelled ones.
      const cancel = (data: FileTransfer): TransferResult => ({ type: 'failure', data, error: 'cancelled' })
      results.push(...(cancelled ? chunk.map(cancel) : await Promise.all(chunk.map(transfer))))
    }
    return results
  } finally {
    for (const { destination } of planned) promised.delete(comparable(destination))
    channel?.close()
  }
}

/**
 * Lists each folder once, however many files go there, and returns full paths to compare with
 * destinations.
 */
async function listFoldersOf(transfers: FileTransfer[]): Promise<string[]> {
  const folders = new Set(transfers.map(({ destination }) => path.dirname(destination)))
  const lists = Array.from(folders, async folder =>
    (await onDrive('listDestination', folder)).map(name => path.join(folder, name)),
  )
  return (await Promise.all(lists)).flat()
}

/**
 * Returns a failure instead of throwing, because a rejection would end the whole chunk's
 * `Promise.all`.
 */
async function transferOne(data: FileTransfer, operation: keyof typeof words): Promise<TransferResult> {
  const { origin, destination } = data
  const { doing, done, failed } = words[operation]
  log.info(`${doing} ${origin} to ${destination}`)
  try {
    await onDrive(operation, origin, destination)
    log.info(`${done} ${origin} to ${destination}`)
    return { type: 'success', data }
  } catch (error) {
    log.error(`${failed} for ${origin}`, error)
    return { type: 'failure', data, error: error as Error }
  }
}
