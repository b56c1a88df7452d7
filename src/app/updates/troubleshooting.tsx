/*
 * Maps troubleshooting commands to functions that reach support, clear the cache or delete the
 * database. The two that remove data only open a dialog. They are plain functions that cannot use
 * hooks, so they dispatch to appStore directly.
 */
import { useSyncExternalStore } from 'react'
import { contactSupport, requestSupportPackUploadUrl } from '../../analytics/supportPack.ts'
import type { CommandAction } from '../../commands/model/table.ts'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import { unsavedCount, unsavedEdits } from '../../images/unsaved.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { showModal } from '../../ui/modal/state.ts'
import { appStore } from '../store.ts'

function ClearCacheDescription() {
  // The subscription keeps the number current while the dialog is open; the notice disappears once
  // it reaches 0.
  const count = useSyncExternalStore(unsavedCount.subscribe, unsavedCount.getSnapshot)
  return (
    <>
      <p>
        <Message id="systemMenu.clearCache.description" />
      </p>
      {count > 0 && (
        <p className="mt-3 font-semibold">
          <Message id="viewer.unsaved.notice" values={{ count }} />
        </p>
      )}
    </>
  )
}

/** The commands for solving problems. */
export const troubleshootingCommands: Partial<Record<CommandAction, () => void>> = {
  OPEN_SUPPORT: contactSupport,
  SEND_LOGS_TO_SUPPORT: () => void requestSupportPackUploadUrl(false),
  CLEAR_APP_DATA_CACHE: () =>
    appStore.dispatch(
      showModal({
        type: 'confirmation',
        options: {
          title: <Message id="systemMenu.clearCache.title" />,
          description: <ClearCacheDescription />,
          confirmText: <Message id="systemMenu.clearCache.confirm" />,
          // Runs only after the user confirms. The order matters: the unsaved edits are handled
          // first, and the message that clears the data goes last. If securing them throws,
          // nothing is cleared.
          async onConfirm() {
            await unsavedEdits.secure() // this also clears changes that the engine does not have yet
            // this also clears events that have not been sent
            trackAnalyticsEvent({ topic: 'clear_app_cache', optimistic: true })
            tessaryApi.messages.send('clear-app-data-cache')
          },
        },
      }),
    ),
  CLEAR_DATABASE: () => appStore.dispatch(showModal({ type: 'delete-database-confirmation' })),
}
