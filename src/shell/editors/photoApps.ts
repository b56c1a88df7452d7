/*
 * Looks for installed photo programs in a separate utility script and answers with a pair of error
 * and list. A failure is logged and returned beside an empty list, not thrown.
 */
import type { InstalledPhotoApp } from '../channels.ts'
import { runUtility } from '../helpers/helpers.ts'
import { mainMessages } from '../messages.ts'
import { log } from '../support/log.ts'

/** Answers requests for the installed editing and culling programs. */
export function initPhotoApps(): void {
  mainMessages.handle('installed-photo-apps', async () => {
    try {
      return [null, await runUtility<InstalledPhotoApp[]>('installedPhotoApps.ts')]
    } catch (error) {
      log.error('The installed photo applications cannot be found', error)
      return [error as Error, []]
    }
  })
}
