import { useSyncExternalStore } from 'react'
import { getPromptManager } from './promptManager.ts'
import { hasPromptBeenShown } from './promptTracking.ts'

/** Returns the prompt that a channel shows, and functions to request and hide prompts. */
export function usePrompt(channel?: string) {
  const manager = getPromptManager(channel)
  const shown = useSyncExternalStore(manager.subscribe, manager.getSnapshot)
  const { requestPrompt, requestPromptWithData, hidePrompt, cancelDelayedPrompt } = manager
  const { pausePromptTimer, resumePromptTimer } = manager
  return {
    requestPrompt,
    requestPromptWithData,
    hidePrompt,
    cancelDelayedPrompt,
    pausePromptTimer,
    resumePromptTimer,
    hasPromptBeenShown,
    currentlyShowingType: shown?.type ?? null,
    /** The face that the prompt is about, if it is about one. */
    hoveredFaceId: shown?.type === 'background-faces' ? shown.hoveredFaceId : undefined,
  }
}
