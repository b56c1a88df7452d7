import type { UnknownAction } from '@reduxjs/toolkit'

type Creator<Payload> = ((...args: never[]) => { type: string; payload: Payload }) & { type: string }
type Change<State> = { type: string; change: (state: State, payload: never) => State }
type On<State> = <Payload>(
  creator: Creator<Payload>,
  change: (state: State, payload: Payload) => State,
) => Change<State>

/**
 * Makes a reducer without drafts, for state that is large or changes with each key press. Every change returns the new
 * state, or the old one when nothing changed.
 */
export function plainReducer<State>(initial: State, list: (on: On<State>) => Change<State>[]) {
  const changes = new Map(list(({ type }, change) => ({ type, change })).map(({ type, change }) => [type, change]))
  return (state: State | undefined = initial, action: UnknownAction): State =>
    changes.get(action.type)?.(state, action.payload as never) ?? state
}
