import { within } from '../../../platform/runtime/within.ts'
import type { Result } from '../channels.ts'
import { onDrive } from '../helpers/helpers.ts'
import { mainMessages } from '../messages.ts'
import { transferFiles } from './transfers.ts'

/** Answers the page's requests about the photographer's files and folders. */
export function initFileSystem(): void {
  const { handle, answer } = mainMessages
  handle('get-file-modified-time', file => result(onDrive('modifiedTime', file)))
  handle('get-files-from-path', folder => result(onDrive('list', folder)))
  handle('files-among', places =>
    within(DISK_WAKES_WITHIN_MS, onDrive('filesAmong', places), 'The disk does not answer').catch(() => []),
  )
  handle('check-path', checkPathExists)
  handle('sum-file-sizes', files => result(onDrive('sumSizes', files)))
  handle('delete-xmp-files', folder => result(onDrive('deleteSidecars', folder)))
  handle('transfer-files', transferFiles)
  answer('is-directory', isDirectory)
}

const DISK_WAKES_WITHIN_MS = 20_000

/** The page is blocked until it gets the answer, so a sleeping disk must not delay it for long. */
const LONGEST_WAIT_MS = 2000

export const isDirectory = (place: string): Promise<boolean> =>
  within(LONGEST_WAIT_MS, onDrive('isDirectory', place), `${place} does not answer`)

export const checkPathExists = (file: string): Promise<boolean> => onDrive('isReadable', file)

const result = <Value>(work: Promise<Value>): Promise<Result<Value>> =>
  work.then(
    value => [null, value],
    error => [error, null],
  )
