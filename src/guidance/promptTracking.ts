import { persistedFlag, persistedList } from '../core/persistedValue.ts'
import type { PromptType } from './model/promptTypes.ts'

/** Nobody is shown any prompt: for the debug tools. */
export const disablePrompts = persistedFlag('disable-prompts')

const promptShownList = persistedList<PromptType>('prompt-tracking-shown-prompts')
export const hasPromptBeenShown = (type: PromptType): boolean => promptShownList.get().includes(type)
export const markPromptShown = (type: PromptType): void => promptShownList.set(shown => [...shown, type])
