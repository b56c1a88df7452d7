/*
 * Builds the layer that surrounds the current screen: three hooks run for as long as the frame is
 * mounted, and the JSX places the title bar, the screen, the overlays and the listeners. The title
 * bar and `children` are inside ZenModeGate; the other views follow it as siblings, so the gate
 * does not wrap them, though ThemeRoot and MlDebugModeProvider still do. The screen starts at
 * `--title-bar-height`, the same CSS variable that gives TitleBar its height, so the two stay
 * flush.
 */
import { type ReactNode, useEffect } from 'react'
import { useDispatch } from 'react-redux'
import { fetchUser } from '../../clients/signIn/account.ts'
import { ShortcutOverlay } from '../../commands/views/ShortcutOverlay.tsx'
import { SystemMenuSync } from '../../commands/views/SystemMenuSync.tsx'
import { trackAnalyticsEvent } from '../../core/analytics.ts'
import type { AppDispatch } from '../../core/store.ts'
import { useFolderQuestion } from '../../home/useFolderQuestion.ts'
import { ProjectDropZone } from '../../home/views/create/ProjectDropZone.tsx'
import { FeedbackOverlay } from '../../onboarding/feedback/FeedbackOverlay.tsx'
import { CustomerChatWidget } from '../../onboarding/help/CustomerChatWidget.tsx'
import { PrototypeSplashGate } from '../../onboarding/prototypes/PrototypeSplash.tsx'
import { selectEffectiveTheme, selectThemePreference } from '../../preferences/select.ts'
import { ModalHost } from '../../ui/modal/ModalHost.tsx'
import { ThemeRoot } from '../../ui/ThemeRoot.tsx'
import { ToastIpcBridge } from '../../ui/toasts/ToastIpcBridge.tsx'
import { useRunOnce } from '../../ui/useRunOnce.ts'
import { MlDebugModeProvider } from '../../viewer/mlDebugMode.tsx'
import { PhotographAnnouncements } from '../../viewer/views/PhotographAnnouncements.tsx'
import { ZenModeGate, ZenModeToastLayer } from '../../viewer/views/zen/ZenModeGate.tsx'
import { QuitConfirmationListener } from '../updates/QuitConfirmation.tsx'
import { UpdateReadyListener } from '../updates/UpdateReadyListener.tsx'
import { TitleBar } from './TitleBar.tsx'

/**
 * Five hours: 5 × 3,600,000 ms = 18,000,000 ms.
 */
const USER_REFRESH_INTERVAL_MS = 5 * 3600_000

/** The frame around every screen. */
export function AppFrame({ children }: { children: ReactNode }) {
  useUserRefresh()
  useThemePreferenceReport()
  useFolderQuestion()
  return (
    <ThemeRoot>
      <MlDebugModeProvider>
        <ZenModeGate>
          <TitleBar />
          <div
            className={`fixed inset-x-0 top-(--title-bar-height) bottom-0 bg-backgroundGray text-gumboot dark:bg-tui dark:text-arcticFox ${platformMarker()}`}
          >
            {children}
          </div>
        </ZenModeGate>
        <ProjectDropZone />
        <ToastIpcBridge />
        <ModalHost />
        <ZenModeToastLayer />
        <PhotographAnnouncements />
        <PrototypeSplashGate />
        <FeedbackOverlay />
        <CustomerChatWidget />
        <UpdateReadyListener />
        <QuitConfirmationListener />
        <SystemMenuSync />
        <ShortcutOverlay />
      </MlDebugModeProvider>
    </ThemeRoot>
  )
}

/**
 * Puts one of two class names on the screen's container; whatever is not a Mac counts as Windows.
 */
const platformMarker = () => (tessaryApi.environment.isMac ? 'is-mac' : 'is-windows')

/** Loads preferences that were changed on another machine. */
function useUserRefresh(): void {
  const dispatch = useDispatch<AppDispatch>()
  // The interval fires first after a full five hours, so mounting loads nothing by itself.
  // `dispatch` stays the same while the store does, so one timer lasts for the whole mount. The
  // cleanup stops it; without that, a remount would leave two running.
  useEffect(() => {
    const timer = setInterval(() => fetchUser(dispatch), USER_REFRESH_INTERVAL_MS)
    return () => clearInterval(timer)
  }, [dispatch])
}

function useThemePreferenceReport(): void {
  // The event is built by a function of the state, so this hook subscribes to nothing and a later
  // theme change does not render the frame again on its account.
  useRunOnce(() =>
    trackAnalyticsEvent(state => ({
      topic: 'theme_system_preference',
      data: {
        system_theme: state.systemTheme,
        app_theme: selectEffectiveTheme(state),
        theme_preference: selectThemePreference(state),
      },
    })),
  )
}
