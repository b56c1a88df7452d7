import { MotionConfig } from 'motion/react'
import type { ReactNode } from 'react'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { useIpcListener } from '../core/useIpcListener.ts'
import { LinkButton } from '../ui/buttons/LinkButton.tsx'
import { ErrorBoundaryFallback } from '../ui/errors/ErrorBoundaryFallback.tsx'
import { useUiHost } from '../ui/host.tsx'
import { Message } from '../ui/locales/Message.tsx'
import { ToastHost } from '../ui/toasts/ToastHost.tsx'
import { toast } from '../ui/toasts/toast.ts'
import { AppFrame } from './frame/AppFrame.tsx'
import { AppProviders } from './frame/AppProviders.tsx'
import { AppRoutes } from './frame/AppRoutes.tsx'
import { ErrorBoundary } from './frame/ErrorBoundary.tsx'
import { useActivityTracking } from './frame/useActivityTracking.ts'

export function AppRootElement() {
  return (
    <MotionConfig reducedMotion="user">
      <AppProviders>
        <ErrorBoundary fallback={error => <FailedPage error={error} />}>
          <App />
        </ErrorBoundary>
      </AppProviders>
    </MotionConfig>
  )
}

/** The error page. The button for contacting support stays available, and messages report its progress. */
function FailedPage({ error }: { error: unknown }) {
  useSupportPackToasts()
  return (
    <>
      <ErrorBoundaryFallback error={error} />
      <ErrorBoundary fallback={() => null}>
        <ToastHost />
      </ErrorBoundary>
    </>
  )
}

function useSupportPackToasts(): void {
  useIpcListener('support-pack-lite-upload-finished', (success, folder) => {
    if (!success) toast.error({ messageId: folder ? 'toast.supportPack.failed' : 'supportPack.toast.failed' })
    else if (folder) toast.success(<PacksHere folder={folder} />, { duration: 10_000 })
    else toast.success({ messageId: 'supportPack.toast.success' })
  })
}

function PacksHere({ folder }: { folder: string }) {
  const { showInFileManager } = useUiHost()
  const link = (text: ReactNode) => <LinkButton onClick={() => showInFileManager(folder)}>{text}</LinkButton>
  return (
    <span>
      <Message id="supportPack.toast.here" values={{ link }} />
    </span>
  )
}

function App() {
  useSupportPackToasts()
  useIpcListener('devtools-toggled', visible =>
    trackAnalyticsEvent({ topic: 'toggle_developer_tools', data: { visible } }),
  )
  useActivityTracking()
  return (
    <AppFrame>
      <AppRoutes />
    </AppFrame>
  )
}
