import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { ErrorScreen } from './ErrorScreen.tsx'

/** A request for projects failed: trying again can help. */
const timeoutErrorCode = 'ERR02'

interface ErrorPageProps {
  /** The page for an engine that answers too late. */
  timeoutPage: (errorCode: string) => ReactNode
}

/** The view of "/error-page". The navigation's state holds the code. */
export function ErrorPage({ timeoutPage }: ErrorPageProps) {
  const { state } = useLocation()
  const errorCode: string | undefined = state?.errorCode
  return errorCode === timeoutErrorCode ? timeoutPage(errorCode) : <ErrorScreen errorCode={errorCode} />
}
