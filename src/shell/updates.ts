import { readSetting } from './settings.ts'

/** Called at the first finished load of the page, when updates are allowed. */
export async function initializeAutoUpdater(): Promise<void> {}

export async function checkForUpdates(_options: { notify?: boolean; waitForInactive?: boolean } = {}): Promise<void> {}

export function getDidBackgroundUpdateGetApplied(): boolean {
  return readSetting('background-update-applied') === true
}
