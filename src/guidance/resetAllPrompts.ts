import { appStore } from '../core/store.ts'
import { resetImagesRatedWithKeys } from '../images/images.ts'
import { resetAllImagesViewed } from '../projects/state.ts'
import { allPromptManagers } from './promptManager.ts'
import { clearPromptTracking } from './promptTracking.ts'

/** Shows all guidance again, as on the first day. */
export function resetAllPrompts(): void {
  clearPromptTracking()
  appStore.dispatch(resetAllImagesViewed())
  appStore.dispatch(resetImagesRatedWithKeys())
  for (const manager of allPromptManagers()) manager.reset()
}
