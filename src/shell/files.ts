import { constants } from 'node:fs'
import { access, lstat, readdir, rm, stat } from 'node:fs/promises'
import path from 'node:path'
import type { Result } from './channels.ts'
import { mainMessages } from './messages.ts'
import { transferFiles } from './transfers.ts'

/** What the page may do with files: look, sum up, remove sidecars, copy, move. */
export function initFileSystem(): void {
  const { handle } = mainMessages
  handle('get-file-modified-time', file => result(async () => (await lstat(file)).mtime))
  handle('get-files-from-path', folder => result(() => readdir(folder)))
  handle('check-path', checkPathExists)
  handle('sum-file-sizes', files => result(() => sumFileSizes(files)))
  handle('delete-xmp-files', folder => result(() => deleteXmpFiles(folder)))
  handle('transfer-files', transferFiles)
}

export const checkPathExists = (file: string): Promise<boolean> =>
  access(file, constants.R_OK).then(
    () => true,
    () => false,
  )

async function sumFileSizes(files: string[]): Promise<number> {
  const sizes = await Promise.all(files.map(async file => (await stat(file)).size))
  return sizes.reduce((sum, size) => sum + size, 0)
}

/** At any depth, but not in folders that are only linked here: they belong to something else. */
export async function deleteXmpFiles(folder: string): Promise<number> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const sidecars = entries.filter(entry => !entry.isDirectory() && /\.xmp$/i.test(entry.name))
  await Promise.all(sidecars.map(({ parentPath, name }) => rm(path.join(parentPath, name), { force: true })))
  return sidecars.length
}

async function result<Value>(work: () => Promise<Value>): Promise<Result<Value>> {
  try {
    return [null, await work()]
  } catch (error) {
    return [error as Error, null]
  }
}
