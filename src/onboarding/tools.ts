/*
 * Adds console helpers to the shared debug object for replaying the tutorial and for inspecting,
 * resetting or completing its checklist. They work on the store passed in, reading state at the
 * time of each call and changing it through dispatched actions. Resetting can also reach the
 * account in the cloud.
 */
import { cloudApi } from '../clients/cloud/api.ts'
import { authTokenStore } from '../clients/signIn/tokens.ts'
import { debugTools } from '../core/actionLog.ts'
import type { AppStore } from '../core/store.ts'
import { selectSceneCount } from '../filters/scenes.ts'
import {
  checklistActions,
  selectChecklistEntries,
  selectChecklistTasks,
  selectIsChecklistEnabled,
  selectIsChecklistHeldMinimised,
  selectRemainingTaskCount,
} from './checklist/state.ts'
import { type ChecklistTask, ONBOARDING_CHECKLIST_TASKS } from './checklist/tasks.ts'
import { setOnboardingStatus, startOnboarding } from './state.ts'

/** Adds developer tools that restart the tutorial. */
export function provideOnboardingTools({ getState, dispatch }: AppStore): void {
  const { checklistReset, taskCompleted, checklistVideoOpened } = checklistActions
  Object.assign(debugTools, {
    startOnboarding() {
      dispatch(setOnboardingStatus('incomplete'))
      dispatch(startOnboarding())
    },
    checklistStatus() {
      const state = getState()
      // The stamps are taken out so that the remaining fields can be spread as they are, while
      // completedAt also serves to filter the remaining tasks.
      const { completedAt, ...shown } = state.onboardingChecklist
      return {
        flagEnabled: selectIsChecklistEnabled(state),
        entryIds: selectChecklistEntries(state),
        completedAt,
        ...shown,
        sceneCount: selectSceneCount(state),
        isHeldMinimised: selectIsChecklistHeldMinimised(state),
        remainingTaskIds: selectChecklistTasks(state).filter(task => !completedAt[task]),
      }
    },
    // The default of an empty object allows a call without arguments, which leaves the cloud
    // untouched.
    async resetChecklist({ cloud = false } = {}) {
      dispatch(checklistReset())
      if (!cloud)
        return console.warn(
          'dt.resetChecklist: local only — the next login pull merges the cloud stamps back. Pass { cloud: true } to clear those too.',
        )
      const userId = authTokenStore.getUserId()
      const { data } = await cloudApi.getLoggedInUser()
      const preferences = data?.data.attributes.preferences
      // Local state has already been cleared by now, so stopping here leaves the cloud stamps in
      // place.
      if (!userId || !preferences) return console.warn('dt.resetChecklist: the account could not be read.')
      // The patch carries the preferences just read. The empty map comes after the spread, so it
      // replaces the old stamps.
      await cloudApi.patchUserPreferences(userId, { ...preferences, onboardingChecklistCompletedAt: {} })
      console.log(
        'dt.resetChecklist: local state cleared; pushed an empty map to the cloud — check the [SettingsSync] logs to confirm it landed.',
      )
    },
    completeChecklistTask(task: ChecklistTask) {
      // Types don't constrain what is typed into a console, so an unknown id is caught here and
      // answered with the valid ones.
      if (ONBOARDING_CHECKLIST_TASKS.includes(task)) dispatch(taskCompleted(task))
      else console.log('Valid task ids:', ONBOARDING_CHECKLIST_TASKS)
    },
    completeChecklist() {
      for (const task of selectChecklistTasks(getState())) dispatch(taskCompleted(task))
    },
    showChecklistVideo() {
      if (!selectIsChecklistEnabled(getState()))
        console.warn("dt.showChecklistVideo: the 'onboardingChecklist' flag is off, so the popup won't render.")
      else if (selectRemainingTaskCount(getState()))
        console.warn(
          "dt.showChecklistVideo: the checklist isn't complete, so the popup isn't mounted. Run dt.completeChecklist() first.",
        )
      // The warnings above don't stop the call: the action is dispatched even when the popup can't
      // appear yet.
      dispatch(checklistVideoOpened())
    },
  })
}
