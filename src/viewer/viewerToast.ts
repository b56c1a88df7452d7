import { dequal } from 'dequal'
import { appStore } from '../core/store.ts'
import type { Asset } from '../images/model/image.ts'
import type { RatingStep } from '../images/model/ratingSteps.ts'
import type { Decision } from '../images/unsavedEdits.ts'
import { selectRatingPromptToastsActive } from '../preferences/select.ts'
import type { MessageId, ValuesOf } from '../ui/locales/messages.ts'

type ToastId = Extract<MessageId, `viewer.toast.${string}`>
export type ToastText = { [Id in ToastId]: { id: Id } & ValuesOf<Id> }[ToastId]

/** The words over the large picture. Its view takes the place of this one, which shows nothing. */
export const viewerToastHandle = { showTextToast(_text: ToastText, _duration?: number): void {}, clearToast(): void {} }

/** Says what a key has just done, unless the photographer does without. */
export function tellDecision(text: ToastText): void {
  if (selectRatingPromptToastsActive(appStore.getState())) viewerToastHandle.showTextToast(text, 2000)
}

/** What images have become by undo or redo: what the last key said of them holds no longer. */
export function tellRestored(decisions: readonly Decision[]): void {
  const [first] = decisions
  const fields = Object.keys(first ?? {}) as (keyof Decision)[]
  const isOne = fields.length === 1 && decisions.every(decision => dequal(decision, first))
  const field = isOne && fields[0]! in texts ? (fields[0] as keyof typeof texts) : undefined
  if (field) tellDecision(decisionText(field, first![field]!, decisions.length))
  else viewerToastHandle.clearToast()
}

export const decisionText = <Field extends keyof typeof texts>(field: Field, value: Asset[Field], count: number) =>
  texts[field](value as never, count)
export const stepText = (step: RatingStep, count: number): ToastText => ({ id: stepTexts[step], values: { count } })

const stepTexts = {
  increment: 'viewer.toast.imageRatingIncreased',
  decrement: 'viewer.toast.imageRatingDecreased',
} as const
const tagTexts = {
  tagged: 'viewer.toast.imageTagged',
  rejected: 'viewer.toast.imageRejected',
  untagged: 'viewer.toast.imageUntagged',
} as const

const texts = {
  rating: (rating: Asset['rating'], count: number): ToastText =>
    rating
      ? { id: 'viewer.toast.imageRatedStars', values: { count, rating } }
      : { id: 'viewer.toast.imageStarRatingCleared', values: { count } },
  color: (color: Asset['color'], count: number): ToastText =>
    color
      ? { id: 'viewer.toast.imageRatedColor', values: { count, color } }
      : { id: 'viewer.toast.imageColorRatingCleared', values: { count } },
  tag: (tag: Asset['tag'], count: number): ToastText => ({ id: tagTexts[tag], values: { count } }),
}
