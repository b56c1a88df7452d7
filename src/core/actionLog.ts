import type { Middleware, UnknownAction } from '@reduxjs/toolkit'
import { crashReports } from './log.ts'

const REMOVED = '[REMOVED FOR PRIVACY]'
const PRIVATE = ['password', 'email']
const REMEMBERED = 20

/** Tools for developers, available in the console as `dt`. Several rooms add to it. */
export const debugTools: Record<string, unknown> & { logActions?: boolean } = ((
  globalThis as { dt?: Record<string, unknown> }
).dt ??= {})

/** The last actions, without private data, for crash reports. */
export const lastActions: UnknownAction[] = []

/** Prints actions and states while `dt.logActions` is set, and remembers actions while crash reports are sent. */
export const actionLog: Middleware = store => next => action => {
  if (!debugTools.logActions && !crashReports.send) return next(action)
  const shown = redactAction(action as UnknownAction)
  lastActions.push(shown)
  if (lastActions.length > REMEMBERED) lastActions.shift()
  if (!debugTools.logActions) return next(action)
  console.log('dispatching:', shown)
  console.log('previous state:', redactState(store.getState()))
  const result = next(action)
  console.log('next state:', redactState(store.getState()))
  return result
}

function redactAction(action: UnknownAction): UnknownAction {
  const { payload } = action
  if (!isRecord(payload)) return action
  const inner = Object.entries(payload).map(([key, value]) => [key, isRecord(value) ? redact(value) : value])
  return { ...action, payload: redact(Object.fromEntries(inner)) }
}

/** Removes the address from the user's record, the only place in the state that holds one. */
export function redactState<State>(state: State): State {
  const { user } = state as { user?: { user?: unknown } }
  return isRecord(user?.user) ? { ...state, user: { ...user, user: redact(user.user) } } : state
}

function redact(record: Record<string, unknown>): Record<string, unknown> {
  const found = PRIVATE.filter(key => key in record)
  return found.length ? { ...record, ...Object.fromEntries(found.map(key => [key, REMOVED])) } : record
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
