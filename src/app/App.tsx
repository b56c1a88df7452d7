import { MotionConfig } from 'motion/react'
import { trackAnalyticsEvent } from '../core/analytics.ts'
import { useIpcListener } from '../core/useIpcListener.ts'
import { ErrorBoundaryFallback } from '../ui/errors/ErrorBoundaryFallback.tsx'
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

/** The way to support stays, and says what becomes of it. */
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
  useIpcListener('support-pack-lite-upload-finished', success => {
    if (success) toast.success({ messageId: 'supportPack.toast.success' })
    else toast.error({ messageId: 'supportPack.toast.failed' })
  })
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
