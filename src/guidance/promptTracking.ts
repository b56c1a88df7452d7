import { persistedFlag, persistedList, persistedNumber } from '../core/persistedValue.ts'
import type { PromptType } from './model/promptTypes.ts'

/** Nobody is shown any prompt: for the debug tools. */
export const disablePrompts = persistedFlag('disable-prompts')

const promptShownList = persistedList<PromptType>('prompt-tracking-shown-prompts')
export const hasPromptBeenShown = (type: PromptType): boolean => promptShownList.get().includes(type)
export const markPromptShown = (type: PromptType): void => promptShownList.set(shown => [...shown, type])

// What the photographer has found without being told.
export const zoomedToFaceOnce = persistedFlag('prompt-tracking-zoomed-to-face-once')
export const manualZoomCount = persistedNumber('prompt-tracking-manual-zoom-count', 0)
export const sceneShortcutsUsedOnce = persistedFlag('prompt-scene-shortcuts-used-once')
/** Where photographs from a card are to go. */
export const ingestDestinationSelectedOnce = persistedFlag('prompt-tracking-ingest-destination-selected')
/** How often a key gave a star, a colour or a tag. */
export const imageRatedCount = persistedNumber('prompt-tracking-image-rated-count', 0)
