import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { isUserActive } from '../../core/heldKey.ts'
import { appStore } from '../../core/store.ts'
import { useIpcListener } from '../../core/useIpcListener.ts'
import { type Offer, showModalAtOnce, showModalWhenIdle } from '../../ui/modal/automaticDialogs.ts'

let latest: { hasDeferred?: boolean; modalShownCount?: number } = {}
const offer = { take: () => ({ type: 'update-ready', ...latest, since: Date.now() }) } satisfies Offer

/**
 * Asks to restart when the main process has an update ready, and forwards the updater's usage events. Usually nobody is
 * at the computer then, so it restarts automatically, whatever dialog is open.
 */
export function useTessaryUpdateReadyListener(): void {
  useIpcListener('tessary-update-ready', (hasDeferred, modalShownCount) => {
    latest = { hasDeferred, modalShownCount }
    if (isUserActive()) showModalWhenIdle(appStore, offer)
    else showModalAtOnce(appStore, offer.take())
  })
  useIpcListener('auto-updater-analytics', event => trackAnalyticsEvent(event))
}
