/*
 * Decides whether a feedback question is due and which one, and keeps the record of past questions
 * in persisted values. A pick passes the project threshold, the pause and the check against the
 * current project, then chooses at random among the questions asked least often. It then stores
 * the time, the project and the new counts, which the next pick reads. The definitions table
 * supplies both the id type and the id list, so a new entry there joins the rotation.
 */
import { persistedJson, persistedNumber, persistedText } from '../../core/persistedValue.ts'
import type { PlainMessageId } from '../../ui/locales/messages.ts'

export type FeedbackAnswer =
  | { kind: 'score'; score: number }
  | { kind: 'recommendation'; score: number }
  | { kind: 'yesNo'; answer: 'yes' | 'no' }
  | { kind: 'pmf'; answer: PmfAnswer }
export type PmfAnswer = (typeof PMF_ANSWERS)[number]
export const PMF_ANSWERS = ['very_disappointed', 'somewhat_disappointed', 'not_disappointed'] as const

interface FeedbackQuestion {
  answerKind: FeedbackAnswer['kind']
  title: PlainMessageId
  subtitle: PlainMessageId
}
/**
 * The satisfies clause checks the entries but keeps the literal keys, from which
 * FeedbackQuestionId is derived.
 */
export const feedbackQuestionDefinitions = {
  'last-project': {
    answerKind: 'score',
    title: 'feedback.question.lastProject',
    subtitle: 'feedback.subtitle.lastProject',
  },
  'recommend-orvelle': {
    answerKind: 'recommendation',
    title: 'feedback.question.recommendOrvelle',
    subtitle: 'feedback.subtitle.recommendOrvelle',
  },
  'missing-features': {
    answerKind: 'yesNo',
    title: 'feedback.question.missingFeatures',
    subtitle: 'feedback.subtitle.missingFeatures',
  },
  pmf: { answerKind: 'pmf', title: 'feedback.question.pmf', subtitle: 'feedback.subtitle.pmf' },
} as const satisfies Record<string, FeedbackQuestion>
export type FeedbackQuestionId = keyof typeof feedbackQuestionDefinitions
export const FEEDBACK_QUESTION_IDS = Object.keys(feedbackQuestionDefinitions) as FeedbackQuestionId[]

const FEWEST_PROJECTS = 4
const DAY_MS = 86_400_000
const CADENCE_DAYS = 14

const lastAskedAt = persistedNumber('feedback-tracking-last-question-asked', 0)
const lastAskedProjectId = persistedText('feedback-tracking-last-asked-project-id')
const askCounts = persistedJson<Record<string, unknown>>('feedback-tracking-question-ask-counts', {})

/**
 * Reads a stored count without relying on its form: a missing or non-numeric entry turns into NaN
 * and counts as 0.
 */
function askCountOf(question: FeedbackQuestionId): number {
  const counts = askCounts.get()
  const count = typeof counts === 'object' ? Number(counts[question]) : 0
  return Number.isFinite(count) ? count : 0
}

/** Returns the question to ask now, if any. It counts as asked even if it is not answered. */
export function pickFeedbackQuestion(now: { projectCount: number; currentProjectId: string | null }) {
  if (now.projectCount < FEWEST_PROJECTS || !feedbackCadenceElapsed()) return null
  const eligible = eligibleFeedbackQuestions(now.currentProjectId)
  // With counts 1, 1, 0 and 2 the minimum is 0, so just the third question remains. With no
  // eligible question the minimum is Infinity, the list stays empty and picked is undefined.
  const fewest = Math.min(...eligible.map(askCountOf))
  const rarest = eligible.filter(question => askCountOf(question) === fewest)
  const picked = rarest[Math.floor(Math.random() * rarest.length)]
  if (!picked) return null
  // Stored after a successful pick, so a refused call does not restart the pause.
  lastAskedAt.set(Date.now())
  lastAskedProjectId.set(now.currentProjectId)
  askCounts.set({ ...Object.fromEntries(FEEDBACK_QUESTION_IDS.map(id => [id, askCountOf(id)])), [picked]: fewest + 1 })
  return picked
}

/** Returns the questions that can be asked. Nobody is asked twice about the same project. */
export function eligibleFeedbackQuestions(currentProjectId: string | null): FeedbackQuestionId[] {
  if (currentProjectId === null) return []
  // One project is remembered, the one where a question of whatever kind was last asked. It holds
  // back last-project alone.
  const isSameProject = lastAskedProjectId.get() === currentProjectId
  return FEEDBACK_QUESTION_IDS.filter(question => question !== 'last-project' || !isSameProject)
}

/**
 * The comparison is strict: exactly 14 days after the last question the pause still holds. The
 * default of 0 lets the first question through.
 */
export const feedbackCadenceElapsed = (): boolean => Date.now() - lastAskedAt.get() > CADENCE_DAYS * DAY_MS
/** Returns the conditions for asking questions, for developers. */
export const describeFeedbackCadence = (projectCount: number) => ({
  projectThreshold: FEWEST_PROJECTS,
  projectThresholdMet: projectCount >= FEWEST_PROJECTS,
  lastAskedProjectId: lastAskedProjectId.get(),
  daysSinceLastFeedbackAsk: lastAskedAt.get() ? (Date.now() - lastAskedAt.get()) / DAY_MS : null,
  askCadenceInDays: CADENCE_DAYS,
  cadenceElapsed: feedbackCadenceElapsed(),
})
export const feedbackQuestionEligibility = (eligible: readonly FeedbackQuestionId[]) =>
  Object.fromEntries(
    FEEDBACK_QUESTION_IDS.map(id => [id, { askCount: askCountOf(id), eligible: eligible.includes(id) }]),
  )
export function resetFeedbackTracking(): void {
  for (const value of [lastAskedAt, lastAskedProjectId, askCounts]) value.clear()
}
