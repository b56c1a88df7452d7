import { mainMessages } from './messages.ts'

/** The editing and culling programs installed here. */
export function initPhotoApps(): void {
  mainMessages.handle('installed-photo-apps', () => [null, []])
}
