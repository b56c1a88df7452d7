import { ExternalStore } from '../../../core/externalStore.ts'
import type { PanAndZoom } from '../../../images/viewer.ts'

/** Which part of a photograph is seen and how large; several may share it. Views follow it outside of React, once a frame. */
export interface MovableView {
  getSnapshot(): PanAndZoom
  subscribe(listener: () => void): () => void
  change(change: Partial<PanAndZoom>): void
}

/** One that nobody needs after its views are gone. */
export class PassingView extends ExternalStore<PanAndZoom> implements MovableView {
  #now: PanAndZoom
  constructor(start: PanAndZoom) {
    super()
    this.#now = start
  }
  getSnapshot = (): PanAndZoom => this.#now
  change = (change: Partial<PanAndZoom>): void => {
    this.#now = { ...this.#now, ...change }
    this.notifySubscribers()
  }
}
