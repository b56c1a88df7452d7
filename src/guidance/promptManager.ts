import { trackInProject } from '../analytics/events/track.ts'
import { snakeCase } from '../analytics/values.ts'
import { ExternalStore } from '../core/externalStore.ts'
import { appStore } from '../core/store.ts'
import { selectIsZenModeOpen } from '../ui/modal/state.ts'
import { PROMPT_DISPLAY_MS, type PromptType } from './model/promptTypes.ts'
import { disablePrompts, hasPromptBeenShown, markPromptShown } from './promptTracking.ts'

/** A prompt, with what its bubble needs to know. */
export type PromptRequest = { type: PlainPromptType } | { type: 'background-faces'; hoveredFaceId: string }
type PlainPromptType = Exclude<PromptType, 'background-faces'>

export interface PromptRequestOptions {
  /** Milliseconds until the manager decides whether to show the prompt. */
  delay?: number
  /** Called after the delay, because the right moment may have passed. */
  delayTest?: () => boolean
  /** Shows the prompt even if it was shown before. */
  allowMultiple?: boolean
  /** Shows the prompt even right after another one. */
  ignoreCooldown?: boolean
  onShow?: () => void
  showUntilExplicitlyClosed?: boolean
  countAsShownOnlyWhenExplicitlyClosed?: boolean
}
export type PromptCloseReason =
  'timeout' | 'user-dismiss' | 'prompt-cta-actioned' | 'user-other-action' | 'zen-mode-opened'

const PROMPT_COOLDOWN_MS = 15_000
const COUNTS_AS_SHOWN_MS = 2000

type Timer = ReturnType<typeof setTimeout>

/**
 * Decides which guidance prompt shows: one at a time, each only once and for a while, with a pause between them. A
 * refused request is forgotten, so request the prompt again at the next occasion.
 */
export class PromptManager extends ExternalStore<PromptRequest | null> {
  /** How long the prompt had been on the screen when its clock last stopped. */
  displayTimeElapsed = 0
  private shown: PromptRequest | null = null
  private openedAt = 0
  private clockStartedAt = 0
  private cooldownEnd = 0
  private isPaused = false
  private displayTimer?: Timer
  private shownTimer?: Timer
  private readonly delayed = new Map<PromptType, Timer>()

  getSnapshot = (): PromptRequest | null => this.stabiliseSnapshot(this.shown)

  requestPrompt = (type: PlainPromptType, options?: PromptRequestOptions): void =>
    this.requestPromptWithData({ type }, options)

  requestPromptWithData = (
    request: PromptRequest,
    { delay, delayTest, ...options }: PromptRequestOptions = {},
  ): void => {
    if (selectIsZenModeOpen(appStore.getState())) return
    if (!delay) {
      if (this.mayShow(request.type, options)) this.show(request, options)
      return
    }
    this.cancelDelayedPrompt(request.type)
    const decide = () => {
      this.delayed.delete(request.type)
      if (!delayTest || delayTest()) this.requestPromptWithData(request, options)
    }
    this.delayed.set(request.type, setTimeout(decide, delay))
  }

  /** Hides the prompt if it is on the screen, and drops a waiting request for it. */
  hidePrompt = (type: PromptType, reason: PromptCloseReason, { explicitClose = false } = {}): void => {
    this.cancelDelayedPrompt(type)
    if (this.shown?.type !== type) return
    const isNoticed = this.shownTimer && (reason === 'user-dismiss' || reason === 'prompt-cta-actioned')
    if (explicitClose || isNoticed) markPromptShown(type)
    trackInProject('onboarding_prompt_closed', {
      prompt_type: snakeCase(type),
      closed_reason: snakeCase(reason),
      duration_ms: Math.round(performance.now() - this.openedAt),
    })
    this.clear()
    this.cooldownEnd = performance.now() + PROMPT_COOLDOWN_MS
  }

  cancelDelayedPrompt = (type: PromptType): void => {
    clearTimeout(this.delayed.get(type))
    this.delayed.delete(type)
  }

  /** Stops the prompt's clock while the pointer rests on the bubble. */
  pausePromptTimer = (): void => {
    if (!this.displayTimer) return
    this.stopClock()
    this.isPaused = true
    this.displayTimeElapsed += performance.now() - this.clockStartedAt
  }
  resumePromptTimer = (): void => {
    if (this.isPaused) this.startClock()
  }

  /** Resets everything, as if no prompt had ever been requested. */
  reset = (): void => {
    for (const type of [...this.delayed.keys()]) this.cancelDelayedPrompt(type)
    this.clear()
    this.cooldownEnd = 0
  }

  private mayShow(type: PromptType, { allowMultiple, ignoreCooldown }: PromptRequestOptions): boolean {
    return (
      !this.shown &&
      (allowMultiple || !hasPromptBeenShown(type)) &&
      (ignoreCooldown || performance.now() >= this.cooldownEnd) &&
      !tessaryApi.environment.isBenchmarkTest &&
      !disablePrompts.get()
    )
  }

  private show(request: PromptRequest, options: PromptRequestOptions): void {
    this.shown = request
    this.openedAt = performance.now()
    if (!options.showUntilExplicitlyClosed) this.startClock()
    if (!options.countAsShownOnlyWhenExplicitlyClosed)
      this.shownTimer = setTimeout(() => {
        this.shownTimer = undefined
        markPromptShown(request.type)
      }, COUNTS_AS_SHOWN_MS)
    this.notifySubscribers()
    trackInProject('onboarding_prompt_opened', { prompt_type: snakeCase(request.type) })
    options.onShow?.()
  }

  private clear(): void {
    this.stopClock()
    clearTimeout(this.shownTimer)
    this.shownTimer = undefined
    this.displayTimeElapsed = 0
    this.shown = null
    this.notifySubscribers()
  }

  private startClock(): void {
    this.isPaused = false
    this.clockStartedAt = performance.now()
    const hide = () => this.shown && this.hidePrompt(this.shown.type, 'timeout')
    this.displayTimer = setTimeout(hide, PROMPT_DISPLAY_MS - this.displayTimeElapsed)
  }
  private stopClock(): void {
    clearTimeout(this.displayTimer)
    this.displayTimer = undefined
    this.isPaused = false
  }
}

const promptManagerRegistry = new Map<string, PromptManager>()

/** Returns the manager of a channel. Prompts of different channels can be shown together. */
export function getPromptManager(channel = 'default'): PromptManager {
  const manager = promptManagerRegistry.get(channel) ?? new PromptManager()
  promptManagerRegistry.set(channel, manager)
  return manager
}
export const allPromptManagers = (): PromptManager[] => [...promptManagerRegistry.values()]

/** Returns the part of its time that a prompt had used when its clock last stopped. */
export const promptTimerProgress = (channel?: string): number =>
  getPromptManager(channel).displayTimeElapsed / PROMPT_DISPLAY_MS
