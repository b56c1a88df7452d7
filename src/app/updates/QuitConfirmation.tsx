/*
 * Finds the work that quitting or reloading would interrupt and asks the user about it. While the
 * listener is mounted, its two functions are in quitQuestion, where other code, such as the update
 * dialog, calls them. A question reads the state at that moment, turns it into blockers and shows
 * one dialog for all of them. The answer goes to the caller's callback or, without one, to
 * confirmQuit; before a yes is passed on, the blockers may give up their work.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { useStore } from 'react-redux'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { RootState } from '../../core/store.ts'
import { shipManager } from '../../ship/manager.ts'
import { styleQueries } from '../../styles/profiles.ts'
import { forgetSubmissions, trainingsUnderWay } from '../../training/underWay.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { confirmQuit, type Go, quitQuestion } from '../quitting.ts'
import { appStore } from '../store.ts'

/** How long to wait for an engine that does not answer. */
const LONGEST_MS = 3000

/** Must be used only once. */
export function QuitConfirmationListener() {
  useQuitConfirmation()
  return null
}

/** Asks before the program quits while files are being copied or moved, or while it is needed to create presets. */
function useQuitConfirmation(): void {
  // The store itself, not a selector: the state matters only when someone asks, and the listener
  // need not render on each change.
  const store = useStore<RootState>()
  const showModal = useShowModal()
  // The fields that are not texts are taken out here, so that the rest can be spread into the
  // options of the dialog.
  const warn = ({ condition, giveUp: _, isOfPage: __, ...texts }: QuitBlocker, count: number, answer: Go) => {
    const onConfirm = () => {
      trackQuitConfirmed(condition)
      answer(true)
    }
    const onCancel = () => {
      trackQuitCancelled(condition)
      answer(false)
    }
    showModal({ type: 'confirmation', options: { ...texts, type: 'warning', onConfirm, onCancel } })
    trackQuitWarningShown(condition, count)
  }
  // The default callback quits after a yes and does nothing after a no.
  const ask = useEffectEvent((how?: 'reload', go: Go = mayGo => mayGo && void confirmQuit(how)) => {
    const all = selectQuitBlockers(store.getState())
    // A reload leaves the engine running, so only the work of the page counts. With an ingestion
    // and a file transfer under way, a reload asks about the transfer alone.
    const blockers = how === 'reload' ? all.filter(({ isOfPage }) => isOfPage) : all
    const [first] = blockers
    // Nothing is in the way, so the answer is yes without a dialog.
    if (!first) return go(true)
    // A single blocker shows its own texts. Two or more share one general text, and the analytics
    // event gets their number.
    warn(blockers.length > 1 ? severalActivities : first, blockers.length, async mayGo => {
      if (mayGo) {
        // Every blocker gives up its work, even if the dialog showed the general text. Those
        // without giveUp add undefined, which Promise.all accepts.
        const givenUp = Promise.all(blockers.map(({ giveUp }) => giveUp?.()))
        // Goes on after 3000 ms at the latest, even if giving up has not finished by then.
        await Promise.race([givenUp, new Promise(resolve => setTimeout(resolve, LONGEST_MS))])
      }
      // A no is passed on as well, because the caller may have to restore its own dialog.
      go(mayGo)
    })
  })
  // Does not look at the blockers: the caller already knows that decisions are unsaved. A yes goes
  // straight to the main process.
  const askUnsaved = useEffectEvent((how?: 'reload') =>
    warn(unsavedDecisions, 1, mayGo => mayGo && tessaryApi.messages.send('confirm-app-quit', how)),
  )
  // Registering once is enough, because effect events see the values of the latest render.
  // Unmounting empties both places, so a second listener would lose its functions when the first
  // one goes.
  useEffect(() => {
    quitQuestion.ask = (how, go) => ask(how, go)
    quitQuestion.askUnsaved = how => askUnsaved(how)
    return () => {
      quitQuestion.ask = undefined
      quitQuestion.askUnsaved = undefined
    }
  }, [])
}

const trackQuitWarningShown = (condition: string, blocker_count: number) =>
  trackAnalyticsEvent({ topic: 'quit_warning_modal_shown', data: { condition, blocker_count } })
const trackQuitConfirmed = (condition: string) =>
  trackAnalyticsEvent({ topic: 'quit_warning_modal_quit_confirmed', data: { condition } })
const trackQuitCancelled = (condition: string) =>
  trackAnalyticsEvent({ topic: 'quit_warning_modal_quit_cancelled', data: { condition } })

interface QuitBlocker {
  /**
   * Names the work in analytics events; the dialog does not receive it.
   */
  condition: string
  title: ReactNode
  description: ReactNode
  confirmText: ReactNode
  cancelText: ReactNode
  /** Ends the work that quitting would abandon. */
  giveUp?: () => unknown
  /** Whether the work stops with the page, even if the engine continues. */
  isOfPage?: boolean
}

/** Returns the work that quitting would interrupt. */
export function selectQuitBlockers(state: RootState): QuitBlocker[] {
  const { projects, viewer } = state
  // An incomplete ingestion with another status does not hold up quitting.
  const isIngesting = Object.values(projects.incompleteIngestions).some(({ status }) => status === 'Copying')
  const { inProgress, transferType } = viewer.fileTransfer
  // Other types of operation do not count here, though the update countdown waits for them too.
  const isEditing = shipManager.getSnapshot()?.currentOperation?.type === 'edit'
  const { preparingNew, preparingChanged, uploading, isAutomatic } = trainingsUnderWay(state)
  // Each entry is either false or a blocker, and the filter removes the false ones. An idle
  // program gives an empty list.
  return [
    isIngesting && blocker('ingestion', 'ingestion'),
    (inProgress || isEditing) && fileTransfer(String(transferType)),
    preparingNew.length > 0 && {
      ...blocker('new_profile_preprocessing', 'newProfilePreprocessing'),
      // New profiles are deleted, whereas for changed ones below only the submissions are
      // forgotten.
      giveUp: () => appStore.dispatch(styleQueries.endpoints.deleteProfiles.initiate(preparingNew)),
    },
    preparingChanged.length > 0 && {
      ...blocker('modifying_profile_preprocessing', 'modifiedProfilePreprocessing'),
      giveUp: () => forgetSubmissions(preparingChanged),
    },
    uploading.length > 0 && blocker('profile_uploading', 'profileUploading'),
    isAutomatic && blocker('apc_in_progress', 'apcInProgress'),
  ].filter(blocker => !!blocker)
}

const blocker = (
  condition: string,
  text:
    | 'ingestion'
    | 'newProfilePreprocessing'
    | 'modifiedProfilePreprocessing'
    | 'profileUploading'
    | 'apcInProgress'
    | 'multipleActivitiesInProgress'
    | 'unsavedDecisions',
): QuitBlocker => ({
  condition,
  title: <Message id={`quitting.alertModal.${text}.title`} />,
  description: <Message id={`quitting.alertModal.${text}.description`} />,
  confirmText: <Message id={`quitting.alertModal.${text}.confirmText`} />,
  cancelText: <Message id={`quitting.alertModal.${text}.cancelText`} />,
})
const severalActivities = blocker('multiple_activities', 'multipleActivitiesInProgress')
/** Neither the engine nor the page could save these decisions. */
const unsavedDecisions = blocker('unsaved_decisions', 'unsavedDecisions')

/**
 * Built separately because its texts need the operation. It is the only blocker that also counts
 * for a reload.
 */
const fileTransfer = (operation: string): QuitBlocker => ({
  condition: 'file_transfer',
  isOfPage: true,
  title: <Message id="quitting.alertModal.fileTransfer.title" values={{ operation }} />,
  description: <Message id="quitting.alertModal.fileTransfer.description" values={{ operation }} />,
  confirmText: <Message id="quitting.alertModal.fileTransfer.confirmText" values={{ operation }} />,
  cancelText: <Message id="quitting.alertModal.fileTransfer.cancelText" />,
})
