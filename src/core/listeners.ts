import { createListenerMiddleware } from '@reduxjs/toolkit'
import { log, reportError } from './log.ts'
import type { AppDispatch, AppStore, RootState } from './store.ts'

/** Sets up what happens after actions, for as long as the page lives. */
export type Workflow = (store: AppStore) => unknown

/** Workflows listen here: `listen({ actionCreator, effect })`. */
export const listeners = createListenerMiddleware({ onError: reportWorkflowError })
export const listen = listeners.startListening.withTypes<RootState, AppDispatch>()

/** Logs and reports the error. The store and the other workflows go on. */
export function reportWorkflowError(error: unknown): void {
  log.error('A workflow failed', error instanceof Error ? (error.stack ?? error.message) : String(error))
  reportError(error)
}
