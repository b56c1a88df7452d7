/*
 * Turns what is known about the observed presets into a step and a percentage for the display of
 * an automatic run. Callers first move to a step and then recalculate, because the recalculation
 * looks at the current step. Counted progress and timers both raise the percentage through one
 * guarded method, which tells subscribers only when the number has grown. Just a reset lowers it.
 */
import { ExternalStore } from '../../core/externalStore.ts'
import { toast } from '../../ui/toasts/toast.ts'
import { trackTraining } from '../events.ts'
import {
  type ApcProgressStep,
  aggregateProfilesProgress,
  nextProgressStep,
  type ObservedProfile,
  partOf,
} from '../model/progress.ts'

/**
 * Start and end of the percentages for a step. Uploading starts at 50, where preprocessing ends,
 * so the change of step causes no jump.
 */
const PREPROCESSING = [25, 50] as const
const UPLOADING = [50, 75] as const
const TRAINING_FROM = 75
/** Without any counts, the percentage grows by itself: the milliseconds for each percent, and the limit. */
const ANALYZING_CREEP = [600_000 / 25, 25] as const
/**
 * About 109 seconds for each percent. From 75, the 24 percents up to 99 take about 44 minutes.
 */
const TRAINING_CREEP = [10_800_000 / 99, 99] as const
const TOAST_MS = 7000

/** Combines all steps of an automatic run into one percentage that never goes down. */
class ApcProgressTracker extends ExternalStore<{
  currentProgressStep: ApcProgressStep | null
  progressPercentage: number
}> {
  private currentProgressStep: ApcProgressStep | null = null
  private progressPercentage = 1
  private creeping: ReturnType<typeof setInterval> | undefined

  getSnapshot = () => {
    const { currentProgressStep, progressPercentage } = this
    return this.stabiliseSnapshot({ currentProgressStep, progressPercentage })
  }

  setCurrentProgressStep = (step: ApcProgressStep | null): void => {
    // The old timer must go first: it carries the limit of the old step, and creep() would keep it
    // instead of starting another.
    clearInterval(this.creeping)
    this.creeping = undefined
    this.currentProgressStep = step
    this.notifySubscribers()
  }

  moveThroughProgressSteps = (
    profiles: readonly ObservedProfile[],
    style_ids: readonly string[],
    style_creation_id: string | undefined,
  ): void => {
    const next = nextProgressStep(profiles, this.currentProgressStep)
    // Without a next step, the current step and its timer go on untouched.
    if (!next) return
    this.setCurrentProgressStep(next)
    if (next === 'analyzing') {
      trackTraining('asc_start_analyzing', { style_creation_id })
      this.recalculateProgressPercentage()
      return
    }
    trackTraining(`asc_start_${next}`, { style_creation_id, style_ids })
    if (next === 'training') toast.success({ messageId: 'apc.toast.unplugDrives' }, { duration: TOAST_MS })
  }

  recalculateProgressPercentage = (profiles: readonly ObservedProfile[] = []): void => {
    const { aggregatePreprocessingProgress, aggregateUploadProgress } = aggregateProfilesProgress(profiles)
    if (this.currentProgressStep === 'analyzing') this.creep(ANALYZING_CREEP)
    if (this.currentProgressStep === 'preprocessing') this.offer(partOf(PREPROCESSING, aggregatePreprocessingProgress))
    if (this.currentProgressStep === 'uploading') this.offer(partOf(UPLOADING, aggregateUploadProgress))
    if (this.currentProgressStep === 'training') {
      this.offer(TRAINING_FROM)
      this.creep(TRAINING_CREEP)
    }
  }

  reset = (): void => {
    // Set directly, because offer() refuses a lower number. The call below stops the timer and
    // tells subscribers.
    this.progressPercentage = 1
    this.setCurrentProgressStep(null)
  }

  /** A running timer continues when the same step is reported again. */
  private creep([every, upTo]: readonly [number, number]): void {
    // At the limit the timer keeps ticking, but offer() ignores the unchanged number.
    this.creeping ??= setInterval(() => this.offer(Math.min(this.progressPercentage + 1, upTo)), every)
  }
  private offer(percentage: number): void {
    if (percentage <= this.progressPercentage) return
    this.progressPercentage = percentage
    this.notifySubscribers()
  }
}
export const apcProgressTracker = new ApcProgressTracker()
