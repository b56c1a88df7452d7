import { mainMessages } from './messages.ts'

/** What the page may do with files: look, sum up, copy, move. */
export function initFileSystem(): void {
  const missing = (): [Error, null] => [new Error('Not available'), null]
  mainMessages.handle('get-file-modified-time', missing)
  mainMessages.handle('get-files-from-path', missing)
  mainMessages.handle('check-path', () => false)
  mainMessages.handle('sum-file-sizes', missing)
  mainMessages.handle('delete-xmp-files', missing)
  mainMessages.handle('transfer-files', transfers =>
    transfers.map(data => ({ type: 'failure', data, error: new Error('Not available') })),
  )
}
