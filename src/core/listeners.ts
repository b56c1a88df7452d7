import { createListenerMiddleware } from '@reduxjs/toolkit'
import type { AppDispatch, RootState } from './store.ts'

/** Workflows listen here: `listen({ actionCreator, effect })`. */
export const listeners = createListenerMiddleware()
export const listen = listeners.startListening.withTypes<RootState, AppDispatch>()
