import { dequal } from 'dequal'
import type { ReactNode } from 'react'
import type { CommandId } from '../commands/model/table.ts'
import { appStore } from '../core/store.ts'
import type { Asset, ColorLabel, ImageTag, Rating } from '../images/model/image.ts'
import { isRatingStep, type RatingStep } from '../images/model/ratingSteps.ts'
import type { Decision } from '../images/unsavedEdits.ts'
import {
  selectRatingPromptToastsActive,
  selectTutorialPromptToastsActive,
  selectZoomPromptToastsActive,
} from '../preferences/select.ts'
import type { MessageId, ValuesOf } from '../ui/locales/messages.ts'
import type { SingleToast } from '../ui/toasts/singleToast.tsx'

type ToastId = Extract<MessageId, `viewer.toast.${string}`>
type ToastText = { [Id in ToastId]: { id: Id } & ValuesOf<Id> }[ToastId]

/** The command whose key does the same, and the characters between it and the text. */
interface KeyHint {
  shortcut: CommandId
  joint: ' - ' | '. '
}
/** A short text over the large picture. Only one is shown at a time. */
export type ViewerToast = SingleToast &
  (
    | { type: 'zoom' }
    | { type: 'text'; text: ToastText }
    | { type: 'rating'; text: ToastText; hint?: KeyHint; isOnlySpoken?: boolean }
    | { type: 'shortcut'; shortcut: string; suffix?: ReactNode }
  )

interface Controls {
  showToast(toast: ViewerToast): void
  clearToast(isMeant?: (toast: ViewerToast) => boolean): void
}
let view: Controls = { showToast() {}, clearToast() {} }
/** Sets the view that shows the toasts. Without one, they are dropped. */
export const connectViewerToast = (controls: Controls): void => {
  view = controls
}

const isActive = (select: typeof selectRatingPromptToastsActive) => select(appStore.getState())

export const viewerToastHandle = {
  /**
   * Shows what was just rated. If these toasts are turned off, it is only spoken after a key press. After a click it
   * always shows, with the key that does the same.
   */
  showRatingToast(text: ToastText, hint: KeyHint | undefined, isKeyPress: boolean): void {
    const isOnlySpoken = isKeyPress && !isActive(selectRatingPromptToastsActive)
    view.showToast({ type: 'rating', text, hint, isOnlySpoken, duration: 2000 })
  },
  showTextToast: (text: ToastText, duration?: number): void => view.showToast({ type: 'text', text, duration }),
  /** Shows the key that leaves the zoom. */
  showZoomToast(): void {
    if (isActive(selectZoomPromptToastsActive)) view.showToast({ type: 'zoom', duration: 7000 })
  },
  /** Shows the key that does the same as the button that was clicked. */
  showShortcutToast(shortcut: string, suffix?: ReactNode): void {
    if (isActive(selectTutorialPromptToastsActive)) view.showToast({ type: 'shortcut', shortcut, suffix })
  },
  clearToast: (): void => view.clearToast(),
  clearRatingToast: (): void => view.clearToast(({ type }) => type === 'rating'),
  clearZoomToast: (): void => view.clearToast(({ type }) => type === 'zoom'),
}

// ------------------------------------------------------------------------------------------- ratings, colours and tags

/** With `hint`, the toast also names the key that does the same. */
export function showStarToast(
  { ratings, method }: { ratings: readonly (Rating | null)[]; method: RatingStep | 'set' },
  count: number,
  hint: boolean,
): void {
  const [rating] = ratings
  if (isRatingStep(method)) tell({ id: stepTexts[method], values: { count } }, `${method}-star-rating`, hint)
  else tell(texts.rating(rating ?? null, count), rating ? starShortcut(rating) : 'clear-star-rating', hint)
}
export const showColorToast = (color: ColorLabel | null, count: number, hint: boolean): void =>
  tell(texts.color(color, count), colorShortcut(color), hint)
export const showTagToast = (tag: ImageTag, count: number, hint: boolean): void =>
  tell(texts.tag(tag, count), tagShortcuts[tag], hint, '. ')
export const showRatingsClearedToast = (count: number): void =>
  viewerToastHandle.showRatingToast({ id: 'viewer.toast.imageRatingCleared', values: { count } }, undefined, false)

const tell = (text: ToastText, shortcut: CommandId, hint: boolean, joint: KeyHint['joint'] = ' - ') =>
  viewerToastHandle.showRatingToast(text, hint ? { shortcut, joint } : undefined, !hint)

/**
 * Shows what undo or redo has changed. If one text cannot say it, the last toast is only cleared, since it is no longer
 * true.
 */
export function showUndoToast(decisions: readonly Decision[]): void {
  const [first] = decisions
  const fields = Object.keys(first ?? {}) as (keyof Decision)[]
  const isOne = fields.length === 1 && decisions.every(decision => dequal(decision, first))
  const field = isOne && fields[0]! in texts ? (fields[0] as keyof typeof texts) : undefined
  if (field) viewerToastHandle.showRatingToast(texts[field](first![field] as never, decisions.length), undefined, true)
  else viewerToastHandle.clearToast()
}

// ------------------------------------------------------------------------------------------- texts and keys

const starShortcut = (stars: Rating): CommandId => `rate-${stars}-star`
const colorShortcut = (color: ColorLabel | null): CommandId =>
  color ? `rate-${color.toLowerCase() as Lowercase<ColorLabel>}` : 'clear-color-rating'
const tagShortcuts: Record<ImageTag, CommandId> = {
  tagged: 'tag-image',
  rejected: 'reject-image',
  untagged: 'untag-image',
}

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
