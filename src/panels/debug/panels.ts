import { useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'
import type { Point } from '../../core/geometry.ts'

export type DebugPanelId = 'imageInfo' | 'firstPassValues' | 'duplicateDetection' | 'zoom'

interface DebugPanels {
  stickyMenuId: DebugPanelId | null
  /** What the key brings back. */
  last: DebugPanelId | null
  isDimmed: boolean
  showHotPoints: boolean
  showHotPointHeat: boolean
  /** Pointed at in a table: marked on the photograph, in fractions of it as shown without its crop. */
  pointedAt: Point | null
}

let now: DebugPanels = {
  stickyMenuId: null,
  last: null,
  isDimmed: false,
  showHotPoints: false,
  showHotPointHeat: false,
  pointedAt: null,
}

/** What those who tune the models have on the screen. Gone with the window. */
export const debugPanels = createExternalStore({ getSnapshot: () => now })
export const useDebugPanels = () => useSyncExternalStore(debugPanels.subscribe, debugPanels.getSnapshot)

export function showInDebugPanels(change: Partial<DebugPanels>): void {
  now = { ...now, ...change }
  if (change.stickyMenuId) now.last = change.stickyMenuId
  debugPanels.notifySubscribers()
}

/** `offered`: the panels that there are, from above. */
export function toggleSticky(offered: readonly DebugPanelId[], id?: DebugPanelId): void {
  const { stickyMenuId, last } = now
  const next = id ?? (last && offered.includes(last) ? last : offered[0])
  showInDebugPanels({ stickyMenuId: id ? (stickyMenuId === id ? null : id) : stickyMenuId ? null : (next ?? null) })
}
