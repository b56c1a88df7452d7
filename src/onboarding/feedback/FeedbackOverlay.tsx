/*
 * Shows the question held in shownQuestion as a dialog at the bottom of the window and reports its
 * opening and outcome as usage events. The overlay subscribes to the store and mounts a form for
 * the current question; the form keeps the answer, the reason and the step, while the card draws
 * them and calls back. Submitting and dismissing both set the store to null. The form unmounts
 * once its exit animation is over, and its effect cleanup then sends the closing event.
 */
import { dequal } from 'dequal/lite'
import { ArrowLeft, X } from 'lucide-react'
import { AnimatePresence } from 'motion/react'
import * as m from 'motion/react-m'
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react'
import { track } from '../../analytics/events/track.ts'
import { snakeCase } from '../../analytics/values.ts'
import { isCloudHere } from '../../clients/cloud/address.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { useEscapeKey } from '../../ui/keys/useEscapeKey.ts'
import { useCoversPhotographs } from '../../ui/layout/covering.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { usePrefersReducedMotion } from '../../ui/usePrefersReducedMotion.ts'
import { FeedbackAnswerInput, ScoreReceipt } from './FeedbackAnswerInput.tsx'
import { type FeedbackAnswer, type FeedbackQuestionId, feedbackQuestionDefinitions } from './questions.ts'
import { shownQuestion } from './shownQuestion.ts'

const LONGEST_REASON = 2000

/** Asks one short question at the lower edge of the window. */
export function FeedbackOverlay() {
  // When this turns null, AnimatePresence keeps the old form mounted until it has faded out. The
  // wrapper is keyed by question id, so a different question gets a new form with empty state.
  const question = useSyncExternalStore(shownQuestion.subscribe, shownQuestion.getSnapshot)
  const isStill = usePrefersReducedMotion()
  const close = () => shownQuestion.set(null)
  const enter = { duration: isStill ? 0 : 0.2, ease: 'easeOut' } as const
  const leave = { duration: isStill ? 0 : 0.2, ease: 'easeInOut' } as const
  // Used for both entering and leaving. With reduced motion there is no shift and the durations
  // are 0, so the panel does not slide.
  const away = { y: isStill ? 0 : 24, opacity: 0 }
  return (
    <AnimatePresence>
      {question && (
        <div key={question} className="fixed inset-0 z-[900] flex flex-col justify-end">
          <m.div
            aria-hidden
            initial={{ opacity: 0 }}
            animate={{ opacity: 0.7, transition: enter }}
            exit={{ opacity: 0, transition: leave }}
            onClick={close}
            className="absolute inset-0 bg-satansHeart"
          />
          <m.div
            initial={away}
            animate={{ y: 0, opacity: 1, transition: enter }}
            exit={{ ...away, transition: leave }}
            className="relative"
          >
            <FeedbackForm question={question} onClose={close} />
          </m.div>
        </div>
      )}
    </AnimatePresence>
  )
}

/** A single question with its follow-up. The answer is sent only as a usage event. */
function FeedbackForm({ question, onClose }: { question: FeedbackQuestionId; onClose: () => void }) {
  useCoversPhotographs()
  useEscapeKey(onClose)
  const [answer, setAnswer] = useState<FeedbackAnswer | null>(null)
  const [reason, setReason] = useState('')
  const [showFollowUp, setFollowUp] = useState(false)
  // A ref is enough, because the value is read when the form unmounts and nothing on screen
  // depends on it.
  const isSubmitted = useRef(false)
  // The function runs at closing time. An empty reason spreads to nothing and leaves the field
  // out, while a form dismissed halfway still reports the answer and text so far, with submitted
  // false.
  useDialogEvents(question, () => ({
    ...answerFields(answer),
    ...(reason && { reason }),
    submitted: isSubmitted.current,
  }))

  function submit(): void {
    // Must be set before the form unmounts, because the closing event reads it.
    isSubmitted.current = true
    onClose()
    toast.success({ messageId: 'feedback.form.toast.thanks' })
  }
  // Stores the choice, then opens the follow-up or finishes. A yesNo answer of 'no' makes
  // needsReason false and submits at once; 'yes', a score or a pmf answer leads to the reason
  // field.
  function take(next: FeedbackAnswer): void {
    const needsReason = !(next.kind === 'yesNo' && next.answer === 'no')
    // Going back and choosing the same answer keeps the typed reason, and a different answer
    // clears it. The comparison is by content, since equal answers can be separate objects.
    if (!dequal(next, answer)) setReason('')
    setAnswer(next)
    setFollowUp(needsReason)
    if (!needsReason) submit()
  }
  return (
    <FeedbackQuestionCard
      question={question}
      answer={answer}
      showFollowUp={showFollowUp}
      reason={reason}
      onAnswer={take}
      onReasonChange={setReason}
      onSubmit={submit}
      onBack={() => setFollowUp(false)}
      onClose={onClose}
    />
  )
}

function useDialogEvents(question: FeedbackQuestionId, outcome: () => { submitted: boolean }): void {
  // The effect event sees the latest render, so the cleanup reports the final answer. With the
  // answer as a dependency, changing it would send a closing and a new opening event.
  const read = useEffectEvent(outcome)
  useEffect(() => {
    const dialog = { dialog_id: crypto.randomUUID(), question: snakeCase(question) }
    track('feedback_dialog_opened', dialog)
    return () => track('feedback_dialog_closed', { ...dialog, ...read() })
  }, [question])
}

/**
 * Flattens an answer into event fields and keeps the two kinds of score apart: a score of 4
 * becomes score: 4, a recommendation of 4 becomes recommend_score: 4. Without an answer no field
 * is added.
 */
function answerFields(answer: FeedbackAnswer | null) {
  if (!answer) return {}
  if ('answer' in answer) return { answer: answer.answer }
  return answer.kind === 'score' ? { score: answer.score } : { recommend_score: answer.score }
}

interface FeedbackQuestionCardProps {
  question: FeedbackQuestionId
  answer: FeedbackAnswer | null
  showFollowUp: boolean
  reason: string
  onAnswer: (answer: FeedbackAnswer) => void
  onReasonChange: (reason: string) => void
  onSubmit: () => void
  onBack: () => void
  onClose: () => void
}

/**
 * Draws either step and holds no state. The follow-up needs an answer as well as showFollowUp,
 * because its title is built from the answer. The step is the animation key, so the old content
 * fades out before the new content fades in.
 */
function FeedbackQuestionCard(props: FeedbackQuestionCardProps) {
  const { question, answer, showFollowUp, reason, onAnswer, onReasonChange, onSubmit, onBack, onClose } = props
  const { t } = useTranslation()
  const { title, subtitle, answerKind } = feedbackQuestionDefinitions[question]
  const corner =
    'absolute top-4 flex size-9 items-center justify-center rounded-full hover:bg-ballBearing dark:hover:bg-white/10'
  return (
    <section
      role="dialog"
      aria-modal="true"
      aria-label={t(title)}
      className="relative flex min-h-[260px] w-full flex-col items-center justify-center gap-6 bg-white px-16 py-10 text-center dark:bg-tui"
    >
      {showFollowUp && (
        <button
          type="button"
          aria-label={t('prompts.tourButtons.back')}
          onClick={onBack}
          className={`${corner} left-4`}
        >
          <ArrowLeft size={18} strokeWidth={1.5} />
        </button>
      )}
      <button type="button" aria-label={t('sidenav.close')} onClick={onClose} className={`${corner} right-4`}>
        <X size={18} strokeWidth={1.5} />
      </button>
      <AnimatePresence mode="wait" initial={false}>
        <m.div
          key={String(showFollowUp)}
          initial={{ opacity: 0 }}
          animate={{ opacity: 1, transition: { duration: 0.18, delay: 0.12, ease: 'easeOut' } }}
          exit={{ opacity: 0, transition: { duration: 0.1, ease: 'easeOut' } }}
          className="flex w-full flex-col items-center gap-6"
        >
          {showFollowUp && answer ? (
            <>
              {answer.kind === 'score' && <ScoreReceipt score={answer.score} />}
              <h2 className="font-light text-26">
                <FollowUpTitle question={question} answer={answer} />
              </h2>
              <textarea
                // biome-ignore lint/a11y/noAutofocus: it is what is asked now
                autoFocus
                value={reason}
                maxLength={LONGEST_REASON}
                placeholder={t('feedback.form.placeholder')}
                aria-label={t('feedback.form.placeholder')}
                onChange={event => onReasonChange(event.target.value)}
                className="h-24 w-full max-w-[560px] resize-none rounded-sm border border-robotFriend bg-transparent p-3 text-14"
              />
              <Button onClick={onSubmit}>
                <Message id="feedback.form.submit" />
              </Button>
            </>
          ) : (
            <>
              <div>
                <h2 className="font-light text-26">{t(title)}</h2>
                {(answerKind === 'recommendation' || !isCloudHere()) && (
                  <p className="mt-2 text-14 italic">{t(subtitle)}</p>
                )}
              </div>
              <FeedbackAnswerInput answerKind={answerKind} answer={answer} onChange={onAnswer} />
            </>
          )}
        </m.div>
      </AnimatePresence>
    </section>
  )
}

/**
 * Chooses by answer kind first. A score or yesNo answer falls through to the last return, where
 * the question id decides between the two remaining texts.
 */
function FollowUpTitle({ question, answer }: { question: FeedbackQuestionId; answer: FeedbackAnswer }) {
  if (answer.kind === 'recommendation')
    return <Message id="feedback.reason.recommendOrvelle" values={{ score: answer.score }} />
  if (answer.kind === 'pmf') return <Message id={pmfReasons[answer.answer]} />
  return (
    <Message id={question === 'missing-features' ? 'feedback.reason.missingFeatures' : 'feedback.reason.lastProject'} />
  )
}
/**
 * Needs a key for each entry of PMF_ANSWERS; a missing one fails type checking where FollowUpTitle
 * looks it up.
 */
const pmfReasons = {
  very_disappointed: 'feedback.reason.pmf.veryDisappointed',
  somewhat_disappointed: 'feedback.reason.pmf.somewhatDisappointed',
  not_disappointed: 'feedback.reason.pmf.notDisappointed',
} as const
