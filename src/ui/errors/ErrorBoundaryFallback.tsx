import { useEffect } from 'react'
import { CustomerChatWidgetMount } from '../chat/CustomerChatWidgetMount.tsx'
import { ErrorScreen } from './ErrorScreen.tsx'

/** In place of the whole page when a view has thrown. */
export function ErrorBoundaryFallback({ error }: { error: unknown }) {
  useEffect(() => {
    console.error(error)
    globalThis.tessaryApi?.log.error('A view failed', error instanceof Error ? error.stack : String(error))
  }, [error])
  return (
    <>
      <CustomerChatWidgetMount />
      <ErrorScreen />
    </>
  )
}
