import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { ErrorScreen } from './ErrorScreen.tsx'

/** Means that a request for projects failed, so trying again can help. */
const timeoutErrorCode = 'ERR02'

interface ErrorPageProps {
  /** Shows the page for an engine that answers too late. */
  timeoutPage: (errorCode: string) => ReactNode
}

/** The view of "/error-page". The navigation's state holds the error code. */
export function ErrorPage({ timeoutPage }: ErrorPageProps) {
  const { state } = useLocation()
  const errorCode: string | undefined = state?.errorCode
  return errorCode === timeoutErrorCode ? timeoutPage(errorCode) : <ErrorScreen errorCode={errorCode} />
}
