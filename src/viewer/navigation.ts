import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import type { ActiveImageChange } from '../images/viewer.ts'

// Signals from moves to the lists of images, in addition to the store.

class Signal<Detail extends readonly unknown[]> {
  readonly #listeners = new Set<(...detail: Detail) => void>()

  send(...detail: Detail): void {
    for (const listener of this.#listeners) listener(...detail)
  }
  subscribe(listener: (...detail: Detail) => void): () => void {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }
}

function useSignal<Detail extends readonly unknown[]>(signal: Signal<Detail>, callback: (...detail: Detail) => void) {
  const heard = useEffectEvent(callback)
  useEffect(() => signal.subscribe((...detail) => heard(...detail)), [signal])
}

let ahead: ActiveImageChange | null = null
const aheadChanged = new Signal<[]>()

/** The move of the last key: it is on the screen already, and the store is updated in a moment. */
export const pendingMove = (): ActiveImageChange | null => ahead
export function setPendingMove(change: ActiveImageChange | null): void {
  ahead = change
  aheadChanged.send()
}
const onMoveAhead = (changed: () => void) => aheadChanged.subscribe(changed)
export const usePendingMove = () => useSyncExternalStore(onMoveAhead, pendingMove)

/** Sent after a key has grown or shrunk the selection, so that lists scroll to its changed end. */
export const scrollToIndexTriggered = new Signal<[scrollToIndex: number, scrollToSceneId: string | undefined]>()
export const useScrollToIndexEvent = (callback: (index: number, sceneId: string | undefined) => void) =>
  useSignal(scrollToIndexTriggered, callback)

/** Sent with a photograph that a key or undo changes, so that the grid shows it if it was scrolled out of sight. */
export const decidedWithKey = new Signal<[id: string]>()
export const useDecisionWithKey = (callback: (id: string) => void) => useSignal(decidedWithKey, callback)

/** Times of the last two moves between scenes. If they follow closely, lists jump instead of scrolling smoothly. */
export const sceneTransitionKeypresses = {
  thisTransitionKeypress: null as number | null,
  lastTransitionKeypress: null as number | null,
}
export function noteSceneTransition(): void {
  sceneTransitionKeypresses.lastTransitionKeypress = sceneTransitionKeypresses.thisTransitionKeypress
  sceneTransitionKeypresses.thisTransitionKeypress = performance.now()
}
