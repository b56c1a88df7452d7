/*
 * Shows the update dialog and starts the restart, either on request or when the countdown ends.
 * Both ways lead to startInstall, which lets one attempt run at a time. The attempt stays locked
 * until the application is gone, or until unlock allows a retry after a refusal, a reported
 * failure or a timeout. If work is under way, a requested restart first goes through quitQuestion,
 * whose answer opens this dialog again with mayGo set.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useStore } from 'react-redux'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { log } from '../../core/log.ts'
import type { RootState } from '../../core/store.ts'
import { useIpcListener } from '../../core/useIpcListener.ts'
import { shipManager } from '../../ship/manager.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { useEnterKey } from '../../ui/keys/useEnterKey.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ModalShell } from '../../ui/modal/ModalShell.tsx'
import { useHideModal, useShowModal } from '../../ui/modal/useModal.ts'
import { quitQuestion } from '../quitting.ts'
import { selectQuitBlockers } from './QuitConfirmation.tsx'
import { useRestartAndInstall } from './useRestartAndInstall.ts'
import { useUpdateCountdown } from './useUpdateCountdown.ts'

const UPDATE_COUNTDOWN_SECONDS = 7200
const INTERNAL_COUNTDOWN_SECONDS = 300
const INSTALL_TIMEOUT = 60_000
/** How often to check whether other work has finished. */
const LOOKS_EVERY = 5000

/** Says that an update is ready and needs a restart, which happens automatically after a while. */
export function UpdateReadyModal({
  hasDeferred,
  modalShownCount,
  since,
  mayGo,
}: {
  /**
   * Hides the button for postponing, which leaves restarting as the only choice.
   */
  hasDeferred?: boolean
  modalShownCount?: number
  /**
   * Start of the countdown in milliseconds; without it, the countdown starts when the dialog
   * opens.
   */
  since?: number
  /**
   * Has three meanings: undefined is a first opening, true starts the install at once, and false
   * shows the dialog again after the user declined to interrupt the work.
   */
  mayGo?: boolean
}) {
  const hideModal = useHideModal()
  const showModal = useShowModal()
  const store = useStore<RootState>()
  // Kept in state, so that later renders do not move the start of the countdown.
  const [begun] = useState(() => since ?? Date.now())
  const restartAndInstall = useRestartAndInstall()
  const [isInstalling, setIsInstalling] = useState(false)
  const [hasInstallFailed, setHasInstallFailed] = useState(false)
  const installing = useRef(false) // a ref, because two requests can arrive at the same moment
  const shown = modalShownCount === undefined ? undefined : { modal_shown_count: modalShownCount }

  function startInstall(trigger: 'countdown' | 'restart_now') {
    if (installing.current) return log.info('[Update] install request ignored - already installing', { trigger })
    installing.current = true
    log.info('[Update] starting install', { trigger })
    setIsInstalling(true)
    setHasInstallFailed(false)
    // False means that decisions would be lost, so the dialog is unlocked. True means only that
    // the request was sent; the lock stays, and the timeout covers a restart that never comes.
    void restartAndInstall().then(isOnItsWay => isOnItsWay || unlock())
  }

  function unlock() {
    installing.current = false
    setIsInstalling(false)
    setHasInstallFailed(true)
  }

  function restartNow() {
    if (installing.current) {
      log.info('[Update] Restart now activated but ignored - install already in progress')
      trackAnalyticsEvent({ topic: 'auto_update_restart_click_ignored', data: shown })
      return
    }
    log.info('[Update] Restart now activated by user (button or Enter)')
    trackAnalyticsEvent({ topic: 'new_version_available_dialog_closed', data: { choice: 'restart_now', ...shown } })
    const isBusy = selectQuitBlockers(store.getState()).length > 0
    // Without a mounted quit listener there is nobody to ask, so the install starts directly.
    if (!isBusy || !quitQuestion.ask) return startInstall('restart_now')
    // Passing on the start time keeps the countdown running across the question: after 600 of 7200
    // seconds, the reopened dialog continues near 6600.
    const back = (mayGo: boolean) =>
      showModal({ type: 'update-ready', hasDeferred, modalShownCount, since: begun, mayGo })
    quitQuestion.ask(undefined, back)
  }

  function askLater() {
    trackAnalyticsEvent({ topic: 'new_version_available_dialog_closed', data: { choice: 'ask_me_later', ...shown } })
    tessaryApi.messages.send('deferrer-update')
    hideModal()
  }

  const onOpened = useEffectEvent(() => {
    // Only a first opening is tracked; coming back from the question is not counted again.
    if (mayGo) startInstall('restart_now')
    else if (mayGo === undefined) trackAnalyticsEvent({ topic: 'new_version_available_dialog_opened', data: shown })
  })
  useEffect(() => onOpened(), [])

  const onTimeout = useEffectEvent(() => {
    const timeoutMs = INSTALL_TIMEOUT
    log.error('[Update] install timed out - app did not relaunch after restart request', { timeoutMs })
    trackAnalyticsEvent({ topic: 'auto_update_install_timed_out', data: shown })
    unlock()
  })
  // The time limit begins with the attempt, so it includes saving pending work. Unlocking or
  // closing the dialog clears the timer.
  useEffect(() => {
    if (!isInstalling) return
    const timer = setTimeout(() => onTimeout(), INSTALL_TIMEOUT)
    return () => clearTimeout(timer)
  }, [isInstalling])

  useIpcListener('auto-updater-analytics', ({ topic }) => {
    // A failure reported while no install is running here changes nothing.
    if (topic !== 'auto_update_install_failed' || !installing.current) return
    log.error('[Update] main reported install failed - unlocking actions for retry')
    unlock()
  })
  useEnterKey(restartNow)

  const isInternalBuild = tessaryApi.environment.bundleId.endsWith('.internal')
  const seconds = isInternalBuild ? INTERNAL_COUNTDOWN_SECONDS : UPDATE_COUNTDOWN_SECONDS
  const [isDue, setDue] = useState(false)
  // The start is in milliseconds and the length in seconds, hence the factor. Reaching the end
  // only marks the restart as due.
  const timeRemaining = useUpdateCountdown(begun + seconds * 1000, () => setDue(true))
  // The restart happens while nobody is at the computer, so it waits for running work, such as copying a card.
  const goOn = useEffectEvent(() => {
    // Stricter than the check in restartNow: any current operation of shipManager counts, not only
    // an edit, because nobody is there to be asked.
    const isBusy = selectQuitBlockers(store.getState()).length > 0 || !!shipManager.getSnapshot()?.currentOperation
    if (!isBusy) startInstall('countdown')
    // Tells the effect below whether it can stop looking.
    return !isBusy
  })
  // Tries at once and then every five seconds. If the work ends 12 seconds after the countdown,
  // the third look, at 15 seconds, starts the install. Looking stops after that start, even if the
  // install fails.
  useEffect(() => {
    if (!isDue || goOn()) return
    const looking = setInterval(() => goOn() && clearInterval(looking), LOOKS_EVERY)
    return () => clearInterval(looking)
  }, [isDue])
  return (
    <ModalShell
      testId="updating-modal"
      width={660}
      title={<Message id="update.modal.title" />}
      footerStart={
        hasInstallFailed ? (
          <span data-testid="install-failed-message" role="alert" className="text-14 text-voltorb">
            <Message id="updating.updateModal.installFailed" />
          </span>
        ) : (
          <span className="text-14 tabular-nums">
            <Message id="update.modal.autoRestart" values={{ timeRemaining }} />
          </span>
        )
      }
      actions={
        <>
          {!hasDeferred && (
            <Button variant="secondary" minWidth="9rem" data-closes-dialog disabled={isInstalling} onClick={askLater}>
              <Message id="common.askMeLater" />
            </Button>
          )}
          <Button
            data-testid="trigger-update"
            minWidth={hasDeferred ? '14rem' : '9rem'}
            loading={isInstalling}
            onClick={restartNow}
          >
            <Message id="update.modal.restartNow" />
          </Button>
        </>
      }
    >
      <Message id="update.modal.body" />
    </ModalShell>
  )
}
