/*
 * Holds the id of the question on screen, or null, and notifies subscribers whenever it is set.
 */
import { ExternalStore } from '../../core/externalStore.ts'
import type { FeedbackQuestionId } from './questions.ts'

class ShownQuestion extends ExternalStore<FeedbackQuestionId | null> {
  private question: FeedbackQuestionId | null = null
  getSnapshot = () => this.question
  set = (question: FeedbackQuestionId | null): void => {
    // Assigned before notifying, so that subscribers read the new value.
    this.question = question
    this.notifySubscribers()
  }
}
export const shownQuestion = new ShownQuestion()
