/*
 * Holds the state of the quick dialog: the folders, the sessions chosen and whether a start is
 * pending. Each change goes through a function returned here, which updates the state and sends
 * the matching usage event. start gathers the paths of the chosen sessions, hands them to
 * startIngest and waits: success closes the dialog, while a failure unlocks it again and tells the
 * user why. The preferences are not kept here but read from the store at the moment of starting.
 */
import { useContext, useState } from 'react'
import { useStore } from 'react-redux'
import type { MissingSpace } from '../../../../platform/engine/contract.ts'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { lastPathSegment } from '../../../core/fileNames.ts'
import { type AppStore, appStore } from '../../../core/store.ts'
import { selectDontIncludeDuplicates, selectRenameFilesOnIngest } from '../../../preferences/select.ts'
import { tabManager } from '../../../projects/tabManager.ts'
import { selectActiveModal } from '../../../ui/modal/state.ts'
import { OwnModalContext, useHideModal } from '../../../ui/modal/useModal.ts'
import { toast } from '../../../ui/toasts/toast.ts'
import { countPhotos } from '../../model/sessions.ts'
import { volumeLabel } from '../../model/volumes.ts'
import { NEW_PROJECT_TAB_ID } from '../../remembered.ts'
import { showNoRoom } from '../../running.tsx'
import { startIngest } from '../../starting.ts'
import { useCardSessions } from '../../useCardSessions.ts'
import { useQuickIngestEvents } from './useQuickIngestEvents.ts'

export type QuickIngest = ReturnType<typeof useQuickIngest>

/**
 * Returns the choices in the dialog, and a function that starts copying. `tellNoRoom` is called if there is not enough
 * space and the dialog is still open.
 */
export function useQuickIngest(mountPoint: string, entrypoint: string, tellNoRoom: (space: MissingSpace) => void) {
  const store = useStore() as AppStore
  const hideModal = useHideModal()
  // Identifies the dialog this hook runs in, so that start can tell later whether it is still the
  // active one.
  const own = useContext(OwnModalContext)
  const { enabled: hasBackups } = useFeatureFlag('ingestBackup')
  const { sessions, chosenIds, toggle, drive } = useCardSessions(mountPoint)
  const [destination, setDestination] = useState<string | null>(null)
  const [backups, setBackups] = useState<readonly string[]>([])
  const [isStarting, setStarting] = useState(false)

  // Before the sessions are loaded this is empty, which makes count 0 and canStart false.
  const chosen = sessions?.filter(({ id }) => chosenIds.has(id)) ?? []
  const count = countPhotos(chosen)
  const canStart = !!count && !!destination && !isStarting
  const cardName = drive ? volumeLabel({ drive }) : mountPoint
  const events = useQuickIngestEvents({ entrypoint, cardName, sessions, chosenIds, hasDestination: !!destination })

  async function start(): Promise<void> {
    // The disabled button is not the only way in: the Enter key calls this as well, so the
    // condition is checked again.
    if (!canStart) return
    const settings = store.getState()
    const renameFiles = selectRenameFilesOnIngest(settings)
    const dontIncludeDuplicates = selectDontIncludeDuplicates(settings)
    // Set before the first await, so the panels are locked while the request runs.
    setStarting(true)
    // Called before the request, because the time until a failure is measured from here. The
    // function it returns is used only if the start fails.
    const failed = events.started(destination, { renameFiles, dontIncludeDuplicates })
    const paths = chosen.flatMap(({ images }) => images.map(({ path }) => path))
    const started = await startIngest({
      payload: {
        orders: [{ source: mountPoint, destination, flatten: true, paths }],
        backups: hasBackups ? backups : [],
        copyDuplicates: !dontIncludeDuplicates,
        renameFiles,
      },
      projectName: lastPathSegment(destination),
      generatePreviews: false,
      quickIngest: { modalId: events.modalId, cardName },
      onStart: showIngestion,
    })
    // isStarting stays true here, so nothing can be clicked again while the dialog goes away.
    if (started.type === 'started') return hideModal()
    setStarting(false)
    // Not awaited: this report looks up the drives first, and the message to the user shouldn't
    // wait for that.
    void failed(started, backups)
    // The user may have closed the dialog during the wait, or another may have taken its place. A
    // layer in it would then not be seen, so showNoRoom tells them instead.
    if (started.type === 'noRoom')
      (selectActiveModal(store.getState()) === own ? tellNoRoom : showNoRoom)(started.space)
    else if (started.type === 'alreadyRunning') toast.error({ messageId: 'ingest.alreadyRunning' })
    else toast.error({ messageId: 'ingest.toast.failedToStart' })
  }

  return {
    ...{ mountPoint, drive, sessions, chosenIds, destination, backups, hasBackups, count, isStarting, canStart },
    ...{ events, start },
    // An id that is not among the loaded sessions is ignored, without a toggle or an event.
    toggleSession(id: string) {
      const session = sessions?.find(session => session.id === id)
      if (!session) return
      toggle(id)
      events.sessionToggled(session)
    },
    // Another folder empties the backups, since they were chosen for the former one; picking the
    // same folder again keeps them. Clearing reports the folder that was removed, and sends
    // nothing if there was none.
    changeDestination(path: string | null) {
      if (path !== destination) setBackups([])
      setDestination(path)
      if (path) events.destinationSelected(path)
      else if (destination) events.destinationUnselected(destination)
    },
    addBackup(path: string) {
      setBackups([...backups, path])
      // backups is still the list before the change, hence the added one: with one backup present,
      // the event says 2.
      events.backupSelected(path, backups.length + 1)
    },
    removeBackup(path: string) {
      setBackups(backups.filter(other => other !== path))
      // Counts down from the old list in the same way, 3 to 2, and so expects the path to be in it
      // once.
      events.backupUnselected(path, backups.length - 1)
    },
  }
}

/**
 * Opens the tab of the copies: in the background while another dialog than a card's is open, because it may be about the shoot
 * on the screen.
 */
function showIngestion(projectId: string): void {
  const meta = { trigger: 'ingest_builder_cta_clicked' }
  const dialog = selectActiveModal(appStore.getState())
  // A dialog with a mountPoint is about a card, such as this one, and doesn't keep the new tab in
  // the background.
  const activate = !dialog || 'mountPoint' in dialog
  tabManager.open({ entityType: 'projectWithIngestions', entityId: projectId, activate }, meta)
  tabManager.closeEntity('draft-project', NEW_PROJECT_TAB_ID, meta)
}
