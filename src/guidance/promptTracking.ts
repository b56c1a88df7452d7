import { type PersistedValue, persistedFlag, persistedList, persistedNumber } from '../core/persistedValue.ts'
import type { PromptType } from './model/promptTypes.ts'

/** Hides all prompts. This is for the debug tools. */
export const disablePrompts = persistedFlag('disable-prompts')

const clearableValues: Pick<PersistedValue<unknown>, 'clear'>[] = []
/**
 * Registers a value that is known about the photographer, so that it can be cleared when all prompts are to show again.
 */
function clearable<Value>(value: PersistedValue<Value>): PersistedValue<Value> {
  clearableValues.push(value)
  return value
}

const promptShownList = clearable(persistedList<PromptType>('prompt-tracking-shown-prompts'))
export const hasPromptBeenShown = (type: PromptType): boolean => promptShownList.get().includes(type)
export const markPromptShown = (type: PromptType): void =>
  promptShownList.set(shown => (shown.includes(type) ? shown : [...shown, type]))
export const forgetPromptShown = (type: PromptType): void =>
  promptShownList.set(shown => shown.filter(other => other !== type))

// These values note what the photographer has found without a prompt.
export const zoomedToFaceOnce = clearable(persistedFlag('prompt-tracking-zoomed-to-face-once'))
export const closeupsPanelOpenedOnce = clearable(persistedFlag('prompt-tracking-closeups-panel-opened-once'))
export const manualZoomCount = clearable(persistedNumber('prompt-tracking-manual-zoom-count', 0))
export const sceneShortcutsUsedOnce = clearable(persistedFlag('prompt-scene-shortcuts-used-once'))
/** Whether the folder for photographs from a card has been chosen. */
export const ingestDestinationSelectedOnce = clearable(persistedFlag('prompt-tracking-ingest-destination-selected'))
/** Whether the scenes view has been used, so that its button need not draw attention any more. */
export const hasEngagedWithScenesView = clearable(persistedFlag('has-engaged-with-scenes-view'))
/** How many times a key has set a star, a colour or a tag. */
export const imageRatedCount = clearable(persistedNumber('prompt-tracking-image-rated-count', 0))

/** Counters that last as long as the window. */
export const promptSessionCounters = {
  /** How many times in a row the same photograph was given the same tag. */
  tagged: 0,
  rejected: 0,
  /** When the open project became complete, in milliseconds. */
  scenesCompleteAt: 0,
}

export function clearPromptTracking(): void {
  for (const value of clearableValues) value.clear()
  Object.assign(promptSessionCounters, { tagged: 0, rejected: 0, scenesCompleteAt: 0 })
}
