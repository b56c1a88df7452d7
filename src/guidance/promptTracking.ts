import { type PersistedValue, persistedFlag, persistedList, persistedNumber } from '../core/persistedValue.ts'
import type { PromptType } from './model/promptTypes.ts'

/** Nobody is shown any prompt: for the debug tools. */
export const disablePrompts = persistedFlag('disable-prompts')

const learnt: Pick<PersistedValue<unknown>, 'clear'>[] = []
/** What is known of the photographer, until all prompts are to come again. */
function learn<Value>(value: PersistedValue<Value>): PersistedValue<Value> {
  learnt.push(value)
  return value
}

const promptShownList = learn(persistedList<PromptType>('prompt-tracking-shown-prompts'))
export const hasPromptBeenShown = (type: PromptType): boolean => promptShownList.get().includes(type)
export const markPromptShown = (type: PromptType): void =>
  promptShownList.set(shown => (shown.includes(type) ? shown : [...shown, type]))
export const forgetPromptShown = (type: PromptType): void =>
  promptShownList.set(shown => shown.filter(other => other !== type))

// What the photographer has found without being told.
export const zoomedToFaceOnce = learn(persistedFlag('prompt-tracking-zoomed-to-face-once'))
export const closeupsPanelOpenedOnce = learn(persistedFlag('prompt-tracking-closeups-panel-opened-once'))
export const manualZoomCount = learn(persistedNumber('prompt-tracking-manual-zoom-count', 0))
export const sceneShortcutsUsedOnce = learn(persistedFlag('prompt-scene-shortcuts-used-once'))
/** Where photographs from a card are to go. */
export const ingestDestinationSelectedOnce = learn(persistedFlag('prompt-tracking-ingest-destination-selected'))
/** Its button draws no attention any more. */
export const hasEngagedWithScenesView = learn(persistedFlag('has-engaged-with-scenes-view'))
/** How often a key gave a star, a colour or a tag. */
export const imageRatedCount = learn(persistedNumber('prompt-tracking-image-rated-count', 0))

/** For as long as the window lives. */
export const promptSessionCounters = {
  /** How often the same tag was given to the same photograph in a row. */
  tagged: 0,
  rejected: 0,
  /** Since when the open project has been complete, in milliseconds. */
  scenesCompleteAt: 0,
}

export function forgetWhatPromptsLearnt(): void {
  for (const value of learnt) value.clear()
  Object.assign(promptSessionCounters, { tagged: 0, rejected: 0, scenesCompleteAt: 0 })
}
