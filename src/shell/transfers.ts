import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import { chmod, copyFile, mkdir, open, readdir, rename, rm, stat, utimes } from 'node:fs/promises'
import path from 'node:path'
import type { FileTransfer, TransferOptions, TransferResult } from './channels.ts'
import { log } from './log.ts'
import { openCallChannel } from './messages.ts'
import { planDestinations } from './transferPlan.ts'

const operations = {
  copy: { work: copy, doing: 'Copying', done: 'Copied', failed: 'Copy failed' },
  move: { work: move, doing: 'Moving', done: 'Moved', failed: 'Move failed' },
}

/** Copies or moves files, a few at a time. Nothing that exists is ever written over. */
export async function transferFiles(
  transfers: FileTransfer[],
  operation: 'copy' | 'move',
  options: TransferOptions & { updateChannel?: string } = {},
): Promise<TransferResult[]> {
  const { operationChunkSize = 5, updateChannel, _existingDestinationFiles } = options
  if (!Object.hasOwn(operations, operation)) throw new Error(`Files cannot be "${operation}"`)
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
  try {
    const existing = _existingDestinationFiles ?? (await listFoldersOf(transfers))
    const planned = planDestinations(transfers, existing)
    const results: TransferResult[] = []
    for (let start = 0; start < planned.length; start += chunkSize) {
      const chunk = planned.slice(start, start + chunkSize)
      const cancel = (data: FileTransfer): TransferResult => ({ type: 'failure', data, error: 'cancelled' })
      results.push(...(cancelled ? chunk.map(cancel) : await Promise.all(chunk.map(transfer))))
    }
    return results
  } finally {
    channel?.close()
  }
}

/** A folder that cannot be listed holds nothing that we could know of. */
async function listFoldersOf(transfers: FileTransfer[]): Promise<string[]> {
  const folders = new Set(transfers.map(({ destination }) => path.dirname(destination)))
  const lists = Array.from(folders, async folder =>
    (await readdir(folder).catch(() => [])).map(name => path.join(folder, name)),
  )
  return (await Promise.all(lists)).flat()
}

async function transferOne(data: FileTransfer, operation: 'copy' | 'move'): Promise<TransferResult> {
  const { origin, destination } = data
  const { work, doing, done, failed } = operations[operation]
  log.info(`${doing} ${origin} to ${destination}`)
  try {
    await mkdir(path.dirname(destination), { recursive: true })
    await work(origin, destination)
    log.info(`${done} ${origin} to ${destination}`)
    return { type: 'success', data }
  } catch (error) {
    log.error(`${failed} for ${origin}`, error)
    return { type: 'failure', data, error: error as Error }
  }
}

async function copy(origin: string, destination: string): Promise<void> {
  await reserve(destination, () => copyInto(origin, destination))
}

async function move(origin: string, destination: string): Promise<void> {
  await reserve(destination, async () => {
    try {
      await rename(origin, destination)
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
      await copyInto(origin, destination)
      await removeMoved(origin, destination)
    }
  })
}

/** From a locked card nothing can be moved: then no second photograph stays behind. */
async function removeMoved(origin: string, destination: string): Promise<void> {
  try {
    await rm(origin)
  } catch (error) {
    if (await stat(origin).catch(() => null)) await rm(destination)
    throw error
  }
}

/**
 * Takes the name with an empty file, which fails if there is one already, and lets the work put the real one in its
 * place. A name is thus never given twice, and never to half a photograph, on any kind of disk.
 */
async function reserve(destination: string, work: () => Promise<void>): Promise<void> {
  await (await open(destination, 'wx')).close()
  try {
    await work()
  } catch (error) {
    if ((await stat(destination).catch(() => null))?.size === 0) await rm(destination, { force: true })
    throw error
  }
}

async function copyInto(origin: string, destination: string): Promise<void> {
  const part = path.join(path.dirname(destination), `.${randomUUID()}.part`)
  try {
    const { atime, mtime } = await stat(origin)
    await copyFile(origin, part, constants.COPYFILE_FICLONE)
    if (process.platform === 'win32') await chmod(part, 0o666) // photographs locked in the camera are read-only
    await utimes(part, atime, mtime)
    await flush(part)
    await rename(part, destination)
  } catch (error) {
    await rm(part, { force: true })
    throw error
  }
}

/** A copy counts only when it is on the disk: the card may be formatted next. */
async function flush(file: string): Promise<void> {
  const handle = await open(file, process.platform === 'win32' ? 'r+' : 'r')
  try {
    await handle.sync()
  } catch (error) {
    if (!['EINVAL', 'ENOTSUP', 'ENOSYS'].includes((error as NodeJS.ErrnoException).code!)) throw error // a disk without it
  } finally {
    await handle.close()
  }
}
