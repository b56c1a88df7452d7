import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { appStore } from '../../core/store.ts'
import { useIpcListener } from '../../core/useIpcListener.ts'
import { selectActiveModal, showModal } from '../../ui/modal/state.ts'
import { type Offer, offerModal } from '../../ui/modal/unasked.ts'

let latest: { hasDeferred?: boolean; modalShownCount?: number } = {}
const offer = { take: () => ({ type: 'update-ready', ...latest, since: Date.now() }) } satisfies Offer

/** Asks for the restart when the main process has an update ready, and passes on what the updater reports. */
export function useTessaryUpdateReadyListener(): void {
  useIpcListener('tessary-update-ready', (hasDeferred, modalShownCount) => {
    latest = { hasDeferred, modalShownCount }
    const isAsking = selectActiveModal(appStore.getState())?.type === 'update-ready'
    if (isAsking) appStore.dispatch(showModal(offer.take()))
    else offerModal(appStore, offer)
  })
  useIpcListener('auto-updater-analytics', event => trackAnalyticsEvent(event))
}
