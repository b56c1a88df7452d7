import { log } from '../core/log.ts'
import type { Asset, ImageUpdate } from './model/image.ts'

/**
 * Collects what the engine finds, for some hundred images a second. It reaches the store in one action every few
 * seconds, and not while the photographer moves fast through the images.
 */
export interface ImageUpdates {
  queue(update: ImageUpdate): void
  /** The waiting attributes, keyed by image id, for code that must see them before they are applied. */
  readonly pending: ReadonlyMap<string, Partial<Asset>>
  /** Returns the ids of the images that wait with this scene. */
  pendingOfScene(sceneId: string): Iterable<string>
  /** Applies updates at once. Waiting updates of the same images cannot bring back an older value. */
  applyNow(updates: readonly ImageUpdate[]): void
  /** Drops waiting values of fields that the photographer has just decided. */
  forget(id: string, fields: Iterable<string>): void
  flush(): void
  /**
   * Call it when a new reading of the images begins and when it ends. Findings that arrive in between are shown at
   * once, and again on top of the reading, which may be older.
   */
  reread(isRunning: boolean): void
  markFastNavigation(ms: number): void
}

const OLDEST_MS = 10_000
const IDLE_TIMEOUT_MS = 3000

export function createImageUpdates(
  apply: (updates: ImageUpdate[]) => void,
  { isSlowMachine = (): boolean => false, now = () => performance.now() } = {},
): ImageUpdates {
  const pending = new Map<string, Partial<Asset>>()
  const byScene = new Map<string, Set<string>>()
  let oldest = 0
  let ticking: ReturnType<typeof setTimeout> | undefined
  let idleFlush = false
  let isReading = false
  const fast = { length: 0, timer: undefined as ReturnType<typeof setTimeout> | undefined }

  const updates: ImageUpdates = {
    pending,
    pendingOfScene: sceneId => byScene.get(sceneId) ?? [],

    queue({ id, attributesToUpdate }) {
      if (!pending.size) oldest = now()
      merge(id, attributesToUpdate)
      if (!ticking) ticking = tickLater()
    },

    applyNow(list) {
      if (!list.length) return
      for (const { id, attributesToUpdate } of list) {
        const waiting = pending.get(id)
        if (isReading) merge(id, attributesToUpdate)
        else if (waiting)
          merge(id, Object.fromEntries(Object.entries(attributesToUpdate).filter(([key]) => key in waiting)))
      }
      apply([...mergedById(list)].map(([id, attributesToUpdate]) => ({ id, attributesToUpdate })))
    },

    forget(id, fields) {
      const waiting = pending.get(id)
      if (!waiting) return
      const kept = { ...waiting }
      for (const field of fields) delete kept[field as keyof Asset]
      if (Object.keys(kept).length) pending.set(id, kept)
      else pending.delete(id)
    },

    flush() {
      if (!pending.size) return
      const batch = [...pending].map(([id, attributesToUpdate]) => ({ id, attributesToUpdate }))
      if (!isReading) {
        pending.clear()
        byScene.clear()
      }
      try {
        apply(batch)
      } catch (error) {
        const assetIds = batch.slice(0, 10).map(({ id }) => id)
        log.error('Dropped a batch of image updates after the dispatch threw', {
          error: String(error),
          dropped: batch.length,
          assetIds,
        })
      }
    },

    reread(isRunning) {
      isReading = false
      updates.flush() // what has waited until now is part of the reading
      isReading = isRunning
    },

    markFastNavigation(ms) {
      if (fast.timer && fast.length > ms) return
      clearTimeout(fast.timer)
      fast.length = ms
      fast.timer = setTimeout(() => {
        fast.timer = undefined
      }, ms)
    },
  }
  return updates

  function merge(id: string, attributes: Partial<Asset>): void {
    const former = pending.get(id)
    const merged = { ...former, ...attributes }
    pending.set(id, merged)
    if (merged.sceneId === former?.sceneId) return
    if (former?.sceneId) byScene.get(former.sceneId)?.delete(id)
    if (!merged.sceneId) return
    const scene = byScene.get(merged.sceneId) ?? new Set()
    byScene.set(merged.sceneId, scene.add(id))
  }

  function tickLater() {
    return setTimeout(tick, isSlowMachine() ? 5000 : 2500)
  }

  function tick(): void {
    ticking = undefined
    const holdBack = fast.timer !== undefined && now() - oldest < OLDEST_MS
    if (!holdBack && isSlowMachine()) flushWhenIdle()
    else if (!holdBack) updates.flush()
    if (pending.size) ticking = tickLater()
  }

  function flushWhenIdle(): void {
    if (idleFlush) return
    idleFlush = true
    const run = () => {
      idleFlush = false
      updates.flush()
    }
    if (typeof requestIdleCallback === 'function') requestIdleCallback(run, { timeout: IDLE_TIMEOUT_MS })
    else run()
  }
}

/** Merges updates of the same image. The later value wins. */
function mergedById(updates: readonly ImageUpdate[]): Map<string, Partial<Asset>> {
  const merged = new Map<string, Partial<Asset>>()
  for (const { id, attributesToUpdate } of updates) merged.set(id, { ...merged.get(id), ...attributesToUpdate })
  return merged
}

export function overlayPendingUpdates(image: Asset, pending?: Partial<Asset>, extra?: Partial<Asset>): Asset {
  return pending || extra ? { ...image, ...pending, ...extra } : image
}
