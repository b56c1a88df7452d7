import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { useIpcListener } from '../../core/useIpcListener.ts'
import { useShowModal } from '../../ui/modal/useModal.ts'

/** Asks for the restart when the main process has an update ready, and passes on what the updater reports. */
export function useTessaryUpdateReadyListener(): void {
  const showModal = useShowModal()
  useIpcListener('tessary-update-ready', (hasDeferred, modalShownCount) =>
    showModal({ type: 'update-ready', hasDeferred, modalShownCount, since: Date.now() }),
  )
  useIpcListener('auto-updater-analytics', event => trackAnalyticsEvent(event))
}
