import { debugTools } from '../../core/actionLog.ts'
import { ExternalStore } from '../../core/externalStore.ts'

export type ApcStatus = 'idle' | 'progress' | 'errorInsufficientImages' | 'errorCouldNotCreatePresets'

const SHOW_INSUFFICIENT_IMAGES_AFTER_MS = 300_000
const TIMEOUT_INSUFFICIENT_IMAGES_AFTER_MS = 600_000

/** Holds the status of an automatic run, and whether it has waited too long for images. */
class ApcStatusStore extends ExternalStore<{ currentStatus: ApcStatus; hasBeenFiveMinutesSinceProgress: boolean }> {
  private currentStatus: ApcStatus = 'idle'
  private hasBeenFiveMinutesSinceProgress = false
  /** Continues while images are missing, so that another attempt does not start a second wait. */
  private patience: ReturnType<typeof setTimeout> | undefined
  private givingUp: ReturnType<typeof setTimeout> | undefined
  private whenGivenUp = () => {}

  getSnapshot = () => {
    const { currentStatus, hasBeenFiveMinutesSinceProgress } = this
    return this.stabiliseSnapshot({ currentStatus, hasBeenFiveMinutesSinceProgress })
  }

  setInsufficientImagesTimeoutCallback = (callback: () => void): void => void (this.whenGivenUp = callback)

  setStatus = (status: ApcStatus): void => {
    if (status === this.currentStatus) return
    this.currentStatus = status
    clearTimeout(this.givingUp)
    if (status === 'progress')
      this.patience ??= setTimeout(
        () => {
          this.hasBeenFiveMinutesSinceProgress = true
          this.notifySubscribers()
        },
        waitOf('showInsufficientImagesAfterMs', SHOW_INSUFFICIENT_IMAGES_AFTER_MS),
      )
    else if (status === 'errorInsufficientImages')
      this.givingUp = setTimeout(
        () => this.whenGivenUp(),
        waitOf('timeoutInsufficientImagesAfterMs', TIMEOUT_INSUFFICIENT_IMAGES_AFTER_MS),
      )
    else {
      clearTimeout(this.patience)
      this.patience = undefined
      this.hasBeenFiveMinutesSinceProgress = false
    }
    this.notifySubscribers()
  }
}
export const apcStatusStore = new ApcStatusStore()

/** Developers can shorten the waits for testing by hand. */
function waitOf(name: 'showInsufficientImagesAfterMs' | 'timeoutInsufficientImagesAfterMs', standard: number): number {
  const given = (debugTools as Record<string, unknown>)[name]
  return typeof given === 'number' ? given : standard
}
