import { useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'
import type { Point } from '../../core/geometry.ts'

export type DebugPanelId = 'imageInfo' | 'firstPassValues' | 'duplicateDetection' | 'zoom'

interface DebugPanels {
  pinned: DebugPanelId | null
  /** What the key brings back. */
  last: DebugPanelId | null
  isDimmed: boolean
  showsHotPoint: boolean
  showsHeat: boolean
  /** Pointed at in a table: marked on the photograph, in fractions of it as shown without its crop. */
  pointedAt: Point | null
}

let now: DebugPanels = {
  pinned: null,
  last: null,
  isDimmed: false,
  showsHotPoint: false,
  showsHeat: false,
  pointedAt: null,
}

/** What those who tune the models have on the screen. Gone with the window. */
export const debugPanels = createExternalStore({ getSnapshot: () => now })
export const useDebugPanels = () => useSyncExternalStore(debugPanels.subscribe, debugPanels.getSnapshot)

export function showInDebugPanels(change: Partial<DebugPanels>): void {
  now = { ...now, ...change }
  if (change.pinned) now.last = change.pinned
  debugPanels.notifySubscribers()
}

/** `offered`: the panels that there are, from above. */
export function togglePinned(offered: readonly DebugPanelId[], id?: DebugPanelId): void {
  const { pinned, last } = now
  const next = id ?? (last && offered.includes(last) ? last : offered[0])
  showInDebugPanels({ pinned: id ? (pinned === id ? null : id) : pinned ? null : (next ?? null) })
}
