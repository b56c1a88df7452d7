/*
 * Waits for the window to lose focus and, if it stays away for 30 seconds, puts a picked question
 * into shownQuestion, ready for the photographer's return. Focus cancels the wait, and an active
 * modal closes the question. The debug tools use the same gates and store to show, explain or
 * reset the process by hand.
 */
import { isCloudHere } from '../../clients/cloud/address.ts'
import { debugTools } from '../../core/actionLog.ts'
import { observe } from '../../core/observe.ts'
import { isProjectViewRoute } from '../../core/routes.ts'
import type { AppStore } from '../../core/store.ts'
import { selectRoute } from '../../core/surroundings.ts'
import { selectActiveProjectId, selectProjectCount } from '../../projects/select.ts'
import { arePhotographsCovered } from '../../ui/layout/covering.ts'
import { selectActiveModal } from '../../ui/modal/state.ts'
import {
  describeFeedbackCadence,
  eligibleFeedbackQuestions,
  FEEDBACK_QUESTION_IDS,
  type FeedbackQuestionId,
  feedbackQuestionEligibility,
  pickFeedbackQuestion,
  resetFeedbackTracking,
} from './questions.ts'
import { shownQuestion } from './shownQuestion.ts'

const AWAY_MS = 30_000

/** Occasionally asks a question when a photographer returns after working in another program. */
export function feedbackWorkflow(store: AppStore): void {
  // Reads the state at call time, so a timer that fires later sees the current project. Outside a
  // project view the id is null, which rules out every question.
  const surroundings = () => {
    const state = store.getState()
    const isInProject = isProjectViewRoute(selectRoute(state))
    return {
      projectCount: selectProjectCount(state),
      currentProjectId: isInProject ? (selectActiveProjectId(state) ?? null) : null,
    }
  }
  let timer: ReturnType<typeof setTimeout> | undefined
  tessaryApi.messages.on('window-blurred', (_, { hasOwnDialog }) => {
    // Cleared first so that repeated blur events leave one timer running at most.
    clearTimeout(timer)
    if (!hasOwnDialog) timer = setTimeout(ask, AWAY_MS)
  })
  tessaryApi.messages.on('window-focused', () => clearTimeout(timer))
  function ask(): void {
    // Checked before picking, because a pick counts as asked even if nothing is shown.
    const isBusy = selectActiveModal(store.getState()) || arePhotographsCovered()
    if (!isBusy && !isCloudHere()) shownQuestion.set(pickFeedbackQuestion(surroundings()))
  }
  // Closes the question when a dialog opens, because both would react to Escape.
  observe(store, selectActiveModal, modal => modal && shownQuestion.getSnapshot() && shownQuestion.set(null))

  Object.assign(debugTools, {
    // Skips the gates and leaves the stored record untouched.
    setFeedbackQuestion(id: FeedbackQuestionId | null) {
      if (id === null || FEEDBACK_QUESTION_IDS.includes(id)) shownQuestion.set(id)
      else console.log('Valid question ids:', FEEDBACK_QUESTION_IDS)
    },
    resetFeedbackTracking,
    /** Returns why a question would be asked now, or why not. */
    feedbackGate: () => ({
      ...surroundings(),
      ...describeFeedbackCadence(surroundings().projectCount),
      questions: feedbackQuestionEligibility(eligibleFeedbackQuestions(surroundings().currentProjectId)),
    }),
    // Applies the gates of pickFeedbackQuestion and records the pick, but does not check for open
    // modals or covered photographs.
    askFeedbackQuestion() {
      const question = pickFeedbackQuestion(surroundings())
      if (question) shownQuestion.set(question)
      else
        console.warn('dt.askFeedbackQuestion: the gates held every question back. Run dt.feedbackGate() to see which.')
      return question
    },
  })
}
