/*
 * Watches store actions in two stages. The first listener turns an action into a completed task,
 * and the second reacts to that completion when it was the last one on the card, opening the
 * video. Progress merged from another machine bypasses both.
 */
import { trackInProject } from '../../analytics/events/track.ts'
import { snakeCase } from '../../analytics/values.ts'
import { listen } from '../../core/listeners.ts'
import type { AppStore } from '../../core/store.ts'
import {
  checklistActions,
  selectChecklistCompletedAt,
  selectIsChecklistEnabled,
  selectRemainingTaskCount,
} from './state.ts'
import { taskDoneBy } from './tasks.ts'

const { taskCompleted, checklistCompleted } = checklistActions

/** Marks tasks as completed when the photographer has done them with the keys. */
export function checklistTaskListener({ dispatch, getState }: AppStore): void {
  listen({
    predicate(action, state) {
      const task = taskDoneBy(action, state)
      // An action that completes no task stops at the first check, which keeps repeated key
      // presses cheap.
      return !!task && !selectChecklistCompletedAt(state)[task] && selectIsChecklistEnabled(state)
    },
    effect(action) {
      const task = taskDoneBy(action, getState())
      // The state is read again here, so a task completed since the predicate ran is neither
      // stored nor tracked twice.
      if (!task || selectChecklistCompletedAt(getState())[task]) return
      dispatch(taskCompleted(task))
      trackInProject('onboarding_checklist_task_completed', { task_id: snakeCase(task) })
    },
  })
  listen({
    // Comparing both states catches the step from one remaining task to none. A completed task
    // that is not on the card leaves the two counts equal and does not open the video.
    predicate: (action, now, before) =>
      taskCompleted.match(action) &&
      selectIsChecklistEnabled(now) &&
      !selectRemainingTaskCount(now) &&
      selectRemainingTaskCount(before) > 0,
    effect() {
      dispatch(checklistCompleted())
      trackInProject('onboarding_checklist_completed', {})
      trackInProject('onboarding_checklist_video_opened', { trigger: 'checklist_completed' })
    },
  })
}
