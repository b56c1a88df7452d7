/*
 * Keeps the status of an automatic run and runs two clocks beside it. Work in progress starts the
 * five-minute clock, and missing images start the ten-minute clock that ends in the registered
 * callback. Switching between these two statuses leaves the first clock alone, while idling or
 * failing clears both.
 */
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
  private longWaitTimer: ReturnType<typeof setTimeout> | undefined
  private timeoutTimer: ReturnType<typeof setTimeout> | undefined
  private whenGivenUp = () => {}

  getSnapshot = () => {
    const { currentStatus, hasBeenFiveMinutesSinceProgress } = this
    return this.stabiliseSnapshot({ currentStatus, hasBeenFiveMinutesSinceProgress })
  }

  setInsufficientImagesTimeoutCallback = (callback: () => void): void => void (this.whenGivenUp = callback)

  setStatus = (status: ApcStatus): void => {
    // Reporting missing images again must not restart the wait for giving up.
    if (status === this.currentStatus) return
    this.currentStatus = status
    // A change of status ends this wait. If a new attempt also lacks images, it gets the full time
    // again.
    clearTimeout(this.timeoutTimer)
    if (status === 'progress')
      this.longWaitTimer ??= setTimeout(
        () => {
          // The timer's handle stays set after it fires, so the flag holds through further
          // attempts until the run idles or fails.
          this.hasBeenFiveMinutesSinceProgress = true
          this.notifySubscribers()
        },
        waitingTime('showInsufficientImagesAfterMs', SHOW_INSUFFICIENT_IMAGES_AFTER_MS),
      )
    else if (status === 'errorInsufficientImages')
      this.timeoutTimer = setTimeout(
        () => this.whenGivenUp(),
        waitingTime('timeoutInsufficientImagesAfterMs', TIMEOUT_INSUFFICIENT_IMAGES_AFTER_MS),
      )
    else {
      clearTimeout(this.longWaitTimer)
      this.longWaitTimer = undefined
      this.hasBeenFiveMinutesSinceProgress = false
    }
    this.notifySubscribers()
  }
}
export const apcStatusStore = new ApcStatusStore()

/** Developers can shorten the waits for testing by hand. */
function waitingTime(
  name: 'showInsufficientImagesAfterMs' | 'timeoutInsufficientImagesAfterMs',
  standard: number,
): number {
  // Read each time a wait starts, so a changed value applies from the next wait. Anything but a
  // number is ignored.
  const given = (debugTools as Record<string, unknown>)[name]
  return typeof given === 'number' ? given : standard
}
