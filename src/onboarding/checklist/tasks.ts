import type { UnknownAction } from '@reduxjs/toolkit'
import type { RootState } from '../../core/store.ts'
import { imagesMetadataChanged } from '../../images/images.ts'
import { selectZoomState } from '../../images/select.ts'
import { setActiveImageId, setZoomActive } from '../../images/viewer.ts'
import { showModal } from '../../ui/modal/state.ts'

/** The tasks for the first shoot. */
export const ONBOARDING_CHECKLIST_TASKS = [
  'changePhoto',
  'changeScene',
  'rateWithShortcut',
  'zoomToKeySubject',
  'shipAndEdit',
] as const
export type ChecklistTask = (typeof ONBOARDING_CHECKLIST_TASKS)[number]

/** The entries of the card with their tasks. */
export const checklistEntryTasks = {
  keyboardNavigation: ['changePhoto', 'changeScene'],
  rateWithShortcut: ['rateWithShortcut'],
  zoomToKeySubject: ['zoomToKeySubject'],
  shipAndEdit: ['shipAndEdit'],
} as const satisfies Record<string, readonly ChecklistTask[]>
export type ChecklistEntry = keyof typeof checklistEntryTasks

export const checklistTaskIds = (entries: readonly ChecklistEntry[]): ChecklistTask[] =>
  entries.flatMap(entry => checklistEntryTasks[entry])

const photoMoves = ['next_prev', 'in_scene', 'in_selection']
const shipsByItself = ['deep_link', 'project_type_selection']

/**
 * Returns the task that an action completes. It must be fast, because a held arrow key calls it more than a hundred
 * times per second.
 */
export function taskDoneBy(action: UnknownAction, state: RootState): ChecklistTask | undefined {
  if (setActiveImageId.match(action)) {
    const { trigger, navigationType } = action.payload
    if (trigger !== 'key_press') return undefined
    if (navigationType === 'between_scenes') return 'changeScene'
    return photoMoves.includes(navigationType) ? 'changePhoto' : undefined
  }
  if (imagesMetadataChanged.match(action))
    return action.payload.trigger === 'key_press' ? 'rateWithShortcut' : undefined
  if (setZoomActive.match(action)) {
    const isByKey = action.payload && action.meta.trigger === 'key_press'
    return isByKey && selectZoomState(state).type !== 'manual' ? 'zoomToKeySubject' : undefined
  }
  if (showModal.match(action)) {
    const { type, trigger = '' } = action.payload
    return type === 'ship' && !shipsByItself.includes(trigger) ? 'shipAndEdit' : undefined
  }
  return undefined
}

/** The time when each task was first completed, as ISO text. */
export type CompletionTimes = Readonly<Record<string, string>>

/** Returns milliseconds, or null if the value is not a valid time. */
export function parseChecklistTime(value: unknown): number | null {
  const time = typeof value === 'string' ? Date.parse(value) : Number.NaN
  return Number.isNaN(time) ? null : time
}

/** Merges the progress of two machines. The earlier time of each task counts. */
export function mergeChecklistCompletedAt(
  local: Readonly<Record<string, unknown>>,
  incoming: Readonly<Record<string, unknown>>,
): Record<string, string> {
  const merged: Record<string, string> = { ...(local as CompletionTimes) }
  for (const [task, value] of Object.entries(incoming)) {
    const time = parseChecklistTime(value)
    const known = parseChecklistTime(merged[task])
    if (time !== null && (known === null || time < known)) merged[task] = value as string
  }
  return merged
}
