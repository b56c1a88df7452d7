import { ExternalStore } from '../../../core/externalStore.ts'
import type { PanAndZoom } from '../../../images/viewer.ts'

/**
 * The position and zoom of a photograph, which several photographs can share. Views follow it outside of React, once a
 * frame.
 */
export interface MovableView {
  getSnapshot(): PanAndZoom
  subscribe(listener: () => void): () => void
  change(change: Partial<PanAndZoom>): void
}

/** A view that is not kept after the components that show it are gone. */
export class TemporaryView extends ExternalStore<PanAndZoom> implements MovableView {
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
