/*
 * Renders the input that fits the kind of a feedback question and reports each click as a complete
 * answer object, tagged with its kind. Nothing is stored here: the parent keeps the answer and
 * passes it back, which is how a chosen score gets highlighted. The faces and their fading are
 * shared with a read-only row that repeats the answer.
 */
import { Fragment } from 'react'
import { Button } from '../../ui/buttons/Button.tsx'
import { cn } from '../../ui/cn.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { type FeedbackAnswer, PMF_ANSWERS, type PmfAnswer } from './questions.ts'

interface FeedbackAnswerInputProps {
  /**
   * The question decides which input appears, as `answer` is null until something has been chosen.
   */
  answerKind: FeedbackAnswer['kind']
  answer: FeedbackAnswer | null
  onChange: (answer: FeedbackAnswer) => void
}

export function FeedbackAnswerInput({ answerKind, answer, onChange }: FeedbackAnswerInputProps) {
  // Yes/no and `pmf` answers carry no score, so the value stays undefined for them. A score of 0
  // is kept, because the test is for the property and not for its value.
  const score = answer && 'score' in answer ? answer.score : undefined
  switch (answerKind) {
    case 'score':
      return <ScorePicker score={score} onChange={score => onChange({ kind: 'score', score })} />
    case 'recommendation':
      return <RecommendationScale value={score} onChange={score => onChange({ kind: 'recommendation', score })} />
    // These buttons report the answer but do not mark an earlier choice, and the same holds for
    // the `pmf` buttons below.
    case 'yesNo':
      return (
        <div className="flex gap-4">
          <Button variant="secondary" onClick={() => onChange({ kind: 'yesNo', answer: 'no' })}>
            <Message id="feedback.answer.no" />
          </Button>
          <Button onClick={() => onChange({ kind: 'yesNo', answer: 'yes' })}>
            <Message id="feedback.answer.yes" />
          </Button>
        </div>
      )
    case 'pmf':
      // Inside the callback `answer` is the option being drawn and hides the prop of the same
      // name.
      return (
        <div className="flex flex-wrap justify-center gap-4">
          {PMF_ANSWERS.map(answer => (
            <Button key={answer} uppercase={false} onClick={() => onChange({ kind: 'pmf', answer })}>
              <Message id={pmfLabels[answer]} />
            </Button>
          ))}
        </div>
      )
  }
}

/**
 * The type check requires a label for each possible answer, so adding an answer without one fails
 * to compile. `as const` keeps the ids as literal types.
 */
const pmfLabels = {
  very_disappointed: 'feedback.answer.veryDisappointed',
  somewhat_disappointed: 'feedback.answer.somewhatDisappointed',
  not_disappointed: 'feedback.answer.notDisappointed',
} as const satisfies Record<PmfAnswer, string>

/** The colour and the mouth of each face, from unhappy to happy. */
const faces = [
  { colour: 'text-voltorb', mouth: 'M13 29q7-9 14 0' },
  { colour: 'text-charizard', mouth: 'M13 28q7-4 14 0' },
  { colour: 'text-abra', mouth: 'M13 27h14' },
  { colour: 'text-bulbasaur', mouth: 'M13 25q7 5 14 0' },
  { colour: 'text-metapod', mouth: 'M12 24q8 10 16 0' },
]
/**
 * Scores start at 1 and the array at 0, so a score of 4 uses `faces[3]`. A score outside 1 to 5
 * finds no face and throws. The circle takes its fill from the text colour class.
 */
const ScoreFace = ({ score }: { score: number }) => (
  <svg viewBox="0 0 40 40" className={cn('size-12', faces[score - 1]!.colour)} aria-hidden="true">
    <circle cx="20" cy="20" r="19" fill="currentColor" />
    <g fill="none" stroke="#1c1c1c" strokeWidth="2.500" strokeLinecap="round">
      <path d="M14 15v2M26 15v2" />
      <path d={faces[score - 1]!.mouth} />
    </g>
  </svg>
)
/**
 * The picker and the receipt both draw from this list, so the faces keep the same order. It must
 * not hold more scores than there are faces.
 */
const scores = [1, 2, 3, 4, 5]
/**
 * Before a choice no face is faded. With 4 chosen, the faces for 1, 2, 3 and 5 get the class, and
 * the chosen one gets false, which adds no class.
 */
const faded = (score: number, chosen: number | undefined) => chosen !== undefined && chosen !== score && 'opacity-30'

/**
 * The drawing is hidden from assistive technology, so each button needs the score as its label and
 * reports the choice through `aria-pressed`.
 */
const ScorePicker = ({ score: chosen, onChange }: { score?: number; onChange: (score: number) => void }) => (
  <div className="flex gap-4">
    {scores.map(score => (
      <button
        key={score}
        type="button"
        aria-label={String(score)}
        aria-pressed={score === chosen}
        data-testid={`feedback-score-button-${score}`}
        onClick={() => onChange(score)}
        className={cn('rounded-full transition-transform hover:scale-110', faded(score, chosen))}
      >
        <ScoreFace score={score} />
      </button>
    ))}
  </div>
)

/** Shows the given answer while the reason is requested. */
export const ScoreReceipt = ({ score: chosen }: { score: number }) => (
  <div role="img" aria-label={String(chosen)} className="flex gap-4">
    {scores.map(score => (
      <span key={score} data-testid={`feedback-receipt-face-${score}`} className={cn(faded(score, chosen))}>
        <ScoreFace score={score} />
      </span>
    ))}
  </div>
)

/**
 * The index is the score itself, so eleven items give 0 to 10. A connector precedes each button
 * except the first, which makes ten lines. The strict comparison lets 0 be highlighted while an
 * undefined value highlights nothing.
 */
const RecommendationScale = ({ value, onChange }: { value?: number; onChange: (score: number) => void }) => (
  <div className="flex items-center">
    {Array.from({ length: 11 }, (_, score) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: it is the answer
      <Fragment key={score}>
        {score > 0 && <span data-testid="scale-connector" className="h-px w-3 bg-robotFriend" />}
        <button
          type="button"
          aria-pressed={score === value}
          onClick={() => onChange(score)}
          className={cn(
            'flex size-10 items-center justify-center rounded-full border border-pukeko font-semibold text-14',
            score === value ? 'bg-pukeko text-white' : 'hover:bg-puweto dark:hover:bg-kahu',
          )}
        >
          {score}
        </button>
      </Fragment>
    ))}
  </div>
)
