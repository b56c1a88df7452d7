import { track } from '../analytics/events/track.ts'
import { appStore } from '../core/store.ts'
import { selectActiveProjectId } from '../projects/select.ts'
import { getPromptManager } from './promptManager.ts'

/** The channel of a bubble that may be shown beside another prompt. */
export const SHOOT_TYPE_CHANNEL = 'shootType'

/** Explains the purpose of the type of a shoot, in the place where it is chosen. */
export function requestTailorPrompt(source: 'panel_opened' | 'correction'): void {
  const onShow = () => {
    const project_id = selectActiveProjectId(appStore.getState())
    if (project_id) track('shoot_type_tailor_prompt_shown', { project_id, source })
  }
  getPromptManager(SHOOT_TYPE_CHANNEL).requestPrompt('shoot-type-tailor', { ignoreCooldown: true, onShow })
}

/** Hides that prompt, because a type has been chosen. */
export const dismissTailorPrompt = (): void =>
  getPromptManager(SHOOT_TYPE_CHANNEL).hidePrompt('shoot-type-tailor', 'prompt-cta-actioned')
