import { mainMessages } from './messages.ts'

/** The install id, which versions have run here, and what the machine is. */
export function initInstallation(): void {
  mainMessages.handle('get-install-id', () => '')
  mainMessages.handle('run-information-exists', () => false)
  mainMessages.handle('run-information-read', () => ({}))
  mainMessages.handle('run-information-add', () => {})
  mainMessages.handle('system-info', () => null)
  mainMessages.handle('is-low-end-machine', () => false)
}
