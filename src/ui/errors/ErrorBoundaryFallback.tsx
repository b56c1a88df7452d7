import { useEffect } from 'react'
import { CustomerChatWidgetMount } from '../chat/CustomerChatWidgetMount.tsx'
import { useCoversPhotographs } from '../layout/covering.ts'
import { ErrorScreen } from './ErrorScreen.tsx'

/** Replaces the whole page when a view has thrown an error. */
export function ErrorBoundaryFallback({ error }: { error: unknown }) {
  useCoversPhotographs()
  useEffect(() => {
    console.error(error)
    globalThis.tessaryApi?.log.error('A view failed', error instanceof Error ? error.stack : String(error))
  }, [error])
  return (
    <div data-theme={themeOfWindow()}>
      <CustomerChatWidgetMount />
      <ErrorScreen />
    </div>
  )
}

/** Returns the theme of the empty window, because the code that knows the current one may have failed. */
function themeOfWindow(): 'light' | 'dark' {
  const { ground } = document.documentElement.dataset
  if (ground === 'light' || ground === 'dark') return ground
  return matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light'
}
