import { useSyncExternalStore } from 'react'
import { createExternalStore } from '../../core/externalStore.ts'
import type { Point } from '../../core/geometry.ts'

export type DebugPanelId = 'imageInfo' | 'firstPassValues' | 'duplicateDetection' | 'zoom'

interface DebugPanels {
  stickyMenuId: DebugPanelId | null
  /** The panel that the shortcut opens again. */
  last: DebugPanelId | null
  isDimmed: boolean
  showHotPoints: boolean
  showHotPointHeat: boolean
  /**
   * The point to mark on the photograph while the pointer is on its row of a table. Its coordinates are fractions of
   * the uncropped photograph.
   */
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

/** The state of the panels for those who tune the models. It is not saved. */
export const debugPanels = createExternalStore({ getSnapshot: () => now })
export const useDebugPanels = () => useSyncExternalStore(debugPanels.subscribe, debugPanels.getSnapshot)

export function showInDebugPanels(change: Partial<DebugPanels>): void {
  now = { ...now, ...change }
  if (change.stickyMenuId) now.last = change.stickyMenuId
  debugPanels.notifySubscribers()
}

/** Pins or unpins a panel. `offered` lists the available panels from top to bottom. */
export function toggleSticky(offered: readonly DebugPanelId[], id?: DebugPanelId): void {
  const { stickyMenuId, last } = now
  const next = id ?? (last && offered.includes(last) ? last : offered[0])
  showInDebugPanels({ stickyMenuId: id ? (stickyMenuId === id ? null : id) : stickyMenuId ? null : (next ?? null) })
}
