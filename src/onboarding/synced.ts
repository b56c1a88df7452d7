/*
 * Declares two settings for the preference sync: whether the tutorial has been seen, and a record
 * of completed checklist tasks. Each ties a schema and default to the selector that reads local
 * state and the actions for local changes and pulled values.
 */
import { z } from 'zod'
import { type SyncedSetting, synced } from '../preferences/synced.ts'
import { checklistActions, selectChecklistCompletedAt } from './checklist/state.ts'
import { mergeChecklistCompletedAt } from './checklist/tasks.ts'
import { applyCloudOnboardingStatus, selectIsOnboardingComplete, setOnboardingStatus } from './state.ts'

/** Synchronises the tutorial's status, so that it is not shown again on another machine. */
export const syncedOnboarding: Record<string, SyncedSetting> = {
  hasSeenOnboarding: synced({
    schema: z.boolean().default(false),
    standard: false,
    select: selectIsOnboardingComplete,
    changedBy: setOnboardingStatus,
    // The setting is a boolean but local state holds a status, so false, also the schema's
    // default, becomes 'incomplete'.
    pulled: hasSeen => applyCloudOnboardingStatus(hasSeen ? 'complete' : 'incomplete'),
  }),
  onboardingChecklistCompletedAt: synced<Readonly<Record<string, unknown>>>({
    schema: z.record(z.string(), z.unknown()).default({}),
    standard: {},
    select: selectChecklistCompletedAt,
    changedBy: checklistActions.taskCompleted,
    pulled: checklistActions.cloudProgressReceived,
    merge: mergeChecklistCompletedAt,
  }),
}
