/*
 * Collects the hooks, components and functions of the application that the interface kit calls
 * through its UiHost type. The members whose names start with "use" are hooks and have to follow
 * React's rules for them; they read the store through selectors. The remaining functions can be
 * called from event handlers, and some of them pass requests to the main process through
 * tessaryApi.
 */
import { useSelector } from 'react-redux'
import { contactSupport } from '../analytics/supportPack.ts'
import { openInBrowser } from '../clients/signIn/openInBrowser.ts'
import { selectEffectiveShortcuts } from '../commands/select.ts'
import { ThemePillCorner } from '../commands/views/ThemePill.tsx'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { log } from '../core/log.ts'
import { platform } from '../core/platform.ts'
import { isProjectViewRoute } from '../core/routes.ts'
import type { RootState } from '../core/store.ts'
import { selectRoute } from '../core/surroundings.ts'
import { useIpcListener } from '../core/useIpcListener.ts'
import { usePrompt } from '../guidance/usePrompt.ts'
import { useBackupProgressToasts } from '../ingest/useBackupProgressToasts.ts'
import { PrototypeBanner } from '../onboarding/prototypes/PrototypeBanner.tsx'
import { selectShownTheme } from '../preferences/select.ts'
import type { UiHost } from '../ui/host.tsx'
import { formatShortcutForDisplay } from '../ui/keys/shortcuts.ts'
import { useTranslation } from '../ui/locales/useTranslation.ts'
import { toast } from '../ui/toasts/toast.ts'
import { viewerToastHandle } from '../viewer/viewerToast.ts'
import { dialogs } from './dialogs.ts'
import { restartApp } from './leaving.ts'

/** The parts of the application that the interface kit uses. */
export const uiHost: Partial<UiHost> = {
  useTheme: () => useSelector(selectShownTheme),
  ThemeChoice: ThemePillCorner,
  HomeFooter: PrototypeBanner,

  useToastSurroundings() {
    const isProjectView = isProjectViewRoute(useSelector(selectRoute))
    // The selector returns one boolean for four flags, so opening a second panel beside an open
    // one causes no new render here.
    const isSidePanelOpen = useSelector(
      // the navigator of the zoomed view is in the same place
      ({ viewer, zoom }: RootState) =>
        viewer.infoPanelOpen || viewer.cropPanelOpen || viewer.preEditPanelOpen || zoom.zoomActive,
    )
    return { isProjectView, isSidePanelOpen }
  },

  useProgressToasts: useBackupProgressToasts,

  useIpcListener: useIpcListener as UiHost['useIpcListener'],
  dialogs,

  useShownPrompt: () => usePrompt().currentlyShowingType,

  useShortcut(command) {
    const { t } = useTranslation()
    // A command without a shortcut gives null, so callers must be ready to show none.
    const combo = useSelector(selectEffectiveShortcuts)[command]
    return combo ? formatShortcutForDisplay(combo, t, platform) : null
  },

  showShortcutToast: viewerToastHandle.showShortcutToast,

  openLink: url => openInBrowser(url),

  // Resolves to the chosen path, or to undefined if there is none.
  async chooseFolder({ buttonLabel, message, startIn }) {
    try {
      const { filePaths } = await tessaryApi.dialog.showOpenDialog({
        buttonLabel,
        title: message,
        defaultPath: startIn,
        properties: ['openDirectory'],
      })
      // An empty list, as after cancelling, gives undefined without a message.
      return filePaths[0]
    } catch (error) {
      // A failure is handled here and also ends in undefined. Callers cannot tell it from
      // cancelling, but the user sees a toast.
      log.error('The folder dialog could not be opened', String(error))
      toast.error({ messageId: 'pathSelector.dialogFailed' })
    }
  },

  showInFileManager: path => tessaryApi.messages.send('open-with-finder', path),
  contactSupport,
  // The promise is dropped, so the kit cannot wait for the restart.
  restartApp: () => void restartApp(),
  trackEvent: (topic, data) => trackAnalyticsEvent({ topic, data: data as Record<string, unknown> }),
}
