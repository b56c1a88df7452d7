import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import type { ActiveImageChange } from '../images/viewer.ts'

// What moves tell the lists of images beyond what the store says.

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

/** Where a key has led: it is shown already, and the store hears of it in a moment. */
export const moveAhead = (): ActiveImageChange | null => ahead
export function noteMoveAhead(change: ActiveImageChange | null): void {
  ahead = change
  aheadChanged.send()
}
const onMoveAhead = (changed: () => void) => aheadChanged.subscribe(changed)
export const useMoveAhead = () => useSyncExternalStore(onMoveAhead, moveAhead)

/** The selection has grown or shrunk by key: its changed end is wanted in view. */
export const scrollToIndexTriggered = new Signal<[scrollToIndex: number, scrollToSceneId: string | undefined]>()
export const useScrollToIndexEvent = (callback: (index: number, sceneId: string | undefined) => void) =>
  useSignal(scrollToIndexTriggered, callback)

/** The last two moves between scenes, by the page's clock: lists jump instead of gliding when they follow closely. */
export const sceneTransitionKeypresses = {
  thisTransitionKeypress: null as number | null,
  lastTransitionKeypress: null as number | null,
}
export function noteSceneTransition(): void {
  sceneTransitionKeypresses.lastTransitionKeypress = sceneTransitionKeypresses.thisTransitionKeypress
  sceneTransitionKeypresses.thisTransitionKeypress = performance.now()
}
