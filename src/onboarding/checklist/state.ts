/*
 * Stores the checklist progress and derives from it what the card needs. Completion times enter
 * the slice either one at a time, when a task is done here, or merged from another machine. The
 * entries come from the payload of the feature flag, the tasks follow from the entries, and the
 * remaining count compares those tasks with the stored times. Reaching zero does not change the
 * slice by itself; the video opens through a separate action.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit'
import { checkPayload, onboardingChecklistSchema } from '../../clients/flags/payloads.ts'
import { memoize } from '../../core/memoize.ts'
import type { RootState } from '../../core/store.ts'
import { selectFlag, selectIsFlagEnabled } from '../../core/surroundings.ts'
import { selectSceneCount } from '../../filters/scenes.ts'
import { selectImagesLoading } from '../../images/select.ts'
import { isProjectProcessed } from '../../projects/model/project.ts'
import { selectActiveProjectId, selectProjectById } from '../../projects/select.ts'
import {
  type ChecklistEntry,
  type ChecklistTask,
  type CompletionTimes,
  checklistTaskIds,
  mergeChecklistCompletedAt,
  ONBOARDING_CHECKLIST_TASKS,
} from './tasks.ts'

/**
 * Declaration merging adds the key of this slice to the shared state type, so selectors can read
 * it without a cast.
 */
declare module '../../core/store.ts' {
  interface RootState {
    onboardingChecklist: ChecklistState
  }
}

interface ChecklistState {
  completedAt: CompletionTimes
  /** Whether the photographer has closed the card. */
  dismissed: boolean
  /** Whether the card has been shown once. */
  hasAutoOpened: boolean
  /**
   * This is independent of `dismissed`: closing the panel leaves the video as it is, and closing
   * the video leaves the panel as it is.
   */
  videoOpen: boolean
}
const initialState: ChecklistState = { completedAt: {}, dismissed: false, hasAutoOpened: false, videoOpen: false }

export const onboardingChecklist = createSlice({
  name: 'onboardingChecklist',
  initialState,
  reducers: {
    taskCompleted: {
      // The clock is read in `prepare`, which keeps the reducer free of side effects.
      prepare: (task: ChecklistTask) => ({ payload: { task, at: new Date().toISOString() } }),
      reducer(state, { payload: { task, at } }: PayloadAction<{ task: ChecklistTask; at: string }>) {
        // The existing times are spread last and win, so completing a task a second time keeps its
        // first time.
        state.completedAt = { [task]: at, ...state.completedAt }
      },
    },
    /** Merges the progress from another machine. */
    cloudProgressReceived(state, { payload }: PayloadAction<Record<string, unknown>>) {
      // Keys that are not known tasks are dropped. A task missing from the payload becomes
      // undefined, which the merge ignores as an invalid time.
      const known = ONBOARDING_CHECKLIST_TASKS.map(task => [task, payload[task]])
      state.completedAt = mergeChecklistCompletedAt(state.completedAt, Object.fromEntries(known))
    },
    // Immer rejects a reducer that changes the draft and also returns another value. `void`
    // discards the result of the assignment here and in the reducers below.
    checklistDismissed: state => void (state.dismissed = true),
    checklistOpened: state => void Object.assign(state, { dismissed: false, hasAutoOpened: true }),
    checklistAutoOpened: state => void (state.hasAutoOpened = true),
    checklistCompleted: state => void (state.videoOpen = true),
    // Setting `hasAutoOpened` as well ends the initial hold, which would otherwise keep the video
    // hidden too.
    checklistVideoOpened: state => void Object.assign(state, { videoOpen: true, hasAutoOpened: true }),
    checklistVideoClosed: state => void (state.videoOpen = false),
    checklistReset: () => initialState,
  },
})
export const checklistActions = onboardingChecklist.actions

export const selectChecklistCompletedAt = ({ onboardingChecklist }: RootState) => onboardingChecklist.completedAt
const selectPayload = (state: RootState) => selectFlag(state, 'onboardingChecklist')?.payload
export const selectIsChecklistEnabled = (state: RootState) => selectIsFlagEnabled(state, 'onboardingChecklist')

/**
 * Selectors run on every store change. The memo lets an unchanged payload reuse its entries
 * without being checked again.
 */
const checklistEntryIds = memoize(
  (payload: unknown): readonly ChecklistEntry[] => checkPayload(onboardingChecklistSchema, payload).entryIds,
)
export const selectChecklistEntries = (state: RootState) => checklistEntryIds(selectPayload(state))
const checklistTasks = memoize(checklistTaskIds)
/** Returns the tasks on the checklist. */
export const selectChecklistTasks = (state: RootState) => checklistTasks(selectChecklistEntries(state))

/**
 * Counts just the tasks on the card. With three tasks listed and times for two of them the result
 * is 1, and a time for an unlisted task changes nothing.
 */
const remaining = memoize(
  (tasks: readonly ChecklistTask[], times: CompletionTimes) => tasks.filter(task => !times[task]).length,
)
export const selectRemainingTaskCount = (state: RootState) =>
  remaining(selectChecklistTasks(state), selectChecklistCompletedAt(state))

/** Whether the card still waits to be shown for the first time, because there are no scenes to move between yet. */
export function selectIsChecklistHeldMinimised(state: RootState): boolean {
  // Once the card has been shown or opened it is never held back again, even if the scene count
  // falls.
  if (!selectIsChecklistEnabled(state) || state.onboardingChecklist.hasAutoOpened) return false
  const project = selectProjectById(state, selectActiveProjectId(state))
  // All three conditions must hold. An unprocessed project with one scene keeps the card back; a
  // second scene, once the images have loaded, releases it, and so does the end of processing.
  return (
    selectChecklistEntries(state).includes('keyboardNavigation') &&
    !(project && isProjectProcessed(project)) &&
    (selectImagesLoading(state) || selectSceneCount(state) < 2)
  )
}
