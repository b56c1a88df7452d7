import { observe } from '../core/observe.ts'
import type { AppStore } from '../core/store.ts'
import { selectIsZenModeOpen } from '../ui/modal/state.ts'
import { allPromptManagers } from './promptManager.ts'

/** Hides prompts while a photograph fills the screen. */
export function promptsWorkflow(store: AppStore): void {
  observe(store, selectIsZenModeOpen, isOpen => {
    if (!isOpen) return
    for (const manager of allPromptManagers()) {
      const shown = manager.getSnapshot()
      if (shown) manager.hidePrompt(shown.type, 'zen-mode-opened')
    }
  })
}
